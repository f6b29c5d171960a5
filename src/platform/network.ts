import { ref } from 'vue'

/**
 * False: no network. True: perhaps; only a reply tells. Once it's true again, whatever waits for the network goes on:
 * what loads, and scans that go out.
 */
export const online = ref(navigator.onLine)
const refresh = () => (online.value = navigator.onLine)
addEventListener('online', refresh)
addEventListener('offline', refresh)

const MISSES = 3 // in a row: on a crowded Wi-Fi, one or two say nothing

let seeking = false
let heard = true
let misses = 0

/** Somebody has answered, whatever they said. */
export function noteReply() {
  heard = true
  misses = 0
  refresh()
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 2000 + Math.random() * 3000))

/**
 * Behind a dead router the browser goes on calling itself online, and doesn't notice when the network is back. So after
 * a call without any reply, the start page is asked for a sign of life, until it or any other call is answered.
 */
export async function seekNetwork() {
  heard = false
  if (seeking) return
  seeking = true
  await pause() // most often, the next call is answered
  while (!heard && navigator.onLine) {
    const next = pause()
    // The service worker leaves a HEAD to the network
    const call = { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(5000) } as const
    await fetch('/', call).then(noteReply, () => misses++)
    if (!heard && misses >= MISSES) online.value = false
    await next
  }
  seeking = false
}
