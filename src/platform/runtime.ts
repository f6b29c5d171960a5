import { bridge } from './bridge.ts'

/** The running app itself: its start without network, and the change to a newer build. */
const worker = () => navigator.serviceWorker?.getRegistration()
const buildOfPage = () => document.getElementById('app')!.dataset.build

/** Keeps the build's files on the device. Call it once the first page stands: the rest can wait. */
export async function keepOffline() {
  const registration = await navigator.serviceWorker?.register('/sw.js').catch(() => undefined)
  // An earlier build's worker may still run, and knows no names
  for (const message of ['fill up', `fill up ${buildOfPage()}`]) registration?.active?.postMessage(message)
}

/**
 * Brings a newer build onto the device, if there is one, for `startNewBuild`. Fails when the network does, and on a full
 * phone, unless the build must arrive.
 */
export const fetchNewBuild = (mustArrive: boolean) =>
  Promise.race([
    updateWorker(mustArrive),
    new Promise<never>((_resolve, reject) => setTimeout(reject, 60_000)), // a dead Wi-Fi answers nothing at all
  ])

async function updateWorker(mustArrive: boolean) {
  const registration = await worker()
  if (!registration) return void (await fetch('/', { cache: 'reload' })) // fails before a reload would
  await registration.update()
  const arriving = registration.installing
  if (!arriving) return registration.waiting ? undefined : expectOtherPage()
  if (mustArrive) arriving.postMessage('must arrive')
  await new Promise<void>((resolve, reject) => {
    arriving.addEventListener('statechange', () =>
      arriving.state === 'redundant' ? reject(new Error()) : resolve(),
    )
  })
}

/** Fails while the host still has this build: a reload would bring it again, and the release would ask again. */
async function expectOtherPage() {
  const page = await (await fetch('/', { cache: 'no-store' })).text()
  const build = buildOfPage()
  if (build && page.includes(build)) throw new Error()
}

/** Every browser of an iPhone is Safari within. */
export const isSafari = () => navigator.vendor.startsWith('Apple')

// ---------- Leaving ----------

/** Browsers say that the page goes for a call or a map as well, which another app takes */
let unaskedUntil = 0
const leaveUnasked = () => void (unaskedUntil = performance.now() + 1000)

/** A tab isn't closed or reloaded without a question while `isNeeded` says so; what the app does itself is no reason. */
export function askBeforeLeaving(isNeeded: () => boolean) {
  const onClick = ({ target }: MouseEvent) => {
    const link = target instanceof Element && target.closest('a')
    if (link && !/^https?:/.test(link.protocol)) leaveUnasked()
  }
  addEventListener('click', onClick, true)
  addEventListener('beforeunload', (event) => {
    if (performance.now() < unaskedUntil || !isNeeded()) return
    event.preventDefault()
    event.returnValue = true // Chrome before 119 asks for nothing else
  })
}

/** To another app on this device, by an address such as "tel:" or "geo:" */
export function handOver(link: string) {
  leaveUnasked()
  location.href = link
}

function reload() {
  leaveUnasked()
  location.reload()
}

/** Reloads the app, with the newest build that is on the device. */
export async function startNewBuild() {
  const waiting = (await worker())?.waiting
  if (!waiting) return reload()
  navigator.serviceWorker.addEventListener('controllerchange', reload)
  waiting.postMessage('take over')
  setTimeout(reload, 3000) // a worker that is still busy changes later
}

/** Fails without network, unless the build is on the device: a reload would leave nothing at all. */
export async function reloadApp() {
  await fetch('/', { cache: 'no-store' })
  reload()
}

/** Gets the failures of what nobody waited for. */
export const onLostFailure = (listener: (error: unknown) => void) =>
  addEventListener('unhandledrejection', ({ reason }) => listener(reason))

/** Hands a link to the system. False: the shell said no at once. */
export async function openUrl(url: string): Promise<boolean> {
  if (!bridge.openUrl) {
    open(url, '_blank', 'noopener')
    return true
  }
  try {
    await Promise.race([bridge.openUrl(url), new Promise((resolve) => setTimeout(resolve, 300))])
    return true
  } catch {
    return false
  }
}

/** Begins a phone call. False: this device makes none. */
export async function dial(number: string): Promise<boolean> {
  const link = `tel:${number.replaceAll('#', '%23')}`
  if (bridge.openUrl) return openUrl(link)
  if (!/Android|iPhone/.test(navigator.userAgent)) return false
  handOver(link)
  return true
}
