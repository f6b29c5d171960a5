/*
 * Checks that calls without a usable reply turn `online` false, and that the search for a sign of
 * life turns it true again. The search's HEAD calls go through the same stubbed `fetch`.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { send } from './http.ts'
import { online } from './network.ts'

afterEach(async () => {
  // Lets the search wake from its last pause and end; still marked as running, it wouldn't start
  // in the next case.
  await vi.runOnlyPendingTimersAsync()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it.each([
  ['nobody answers', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['the Wi-Fi asks for a login', async () => new Response(null, { status: 302 })],
])('notices that the network is gone where %s, and when it is back', async (_, answer) => {
  vi.useFakeTimers()
  let isDead = true
  vi.stubGlobal('fetch', async (_url: string, { method }: RequestInit) => {
    if (!isDead) return Response.json({})
    if (method === 'HEAD') throw new TypeError('Failed to fetch') // it follows redirects
    return answer()
  })
  const ask = () => send({ method: 'GET', url: '/wx/list', headers: {}, timeout: 1000 })
  await expect(ask()).rejects.toThrow()
  // Pauses last 2 to 5 s, so the three misses needed are in after 15 s at the latest.
  await vi.advanceTimersByTimeAsync(20_000)
  await expect(ask()).rejects.toThrow()
  expect(online.value).toBe(false)
  isDead = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(online.value).toBe(true)
})
