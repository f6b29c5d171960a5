/*
 * Tests when waiting scans are sent, with the real courier and offline store on a fake clock. A
 * fake fetch asks "fault" what becomes of each call and notes every upload with its second, so a
 * test sets the fault, queues scans, lets time pass and compares. Store and courier are set up
 * anew for each test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, watch, type EffectScope } from 'vue'
import { online } from '@/platform/network.ts'
import { recordPrivacyConsent } from '@/services/privacy.ts'
import { sessionKeys, writeSession } from '@/services/session.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { startCourier } from './courier.ts'

/** What becomes of a call; without one, it's answered */
let fault: (what: { activityId?: string; scanCode?: string }) => 'busy' | 'crowd' | 'lost' | undefined
/** Uploads, as "KZ-05 3 s": seconds since the start */
let sent: string[]
/**
 * Calls without a body; those with one count as uploads.
 */
let signsOfLife: number
let app: EffectScope
let offline: ReturnType<typeof useOfflineCheckinStore>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0.9999) // each pause takes its whole time
  const start = Date.now()
  sent = []
  signsOfLife = 0
  vi.stubGlobal('fetch', async (_: string, { body }: { body?: string }) => {
    const scan = JSON.parse(body ?? '{}')
    if (body) sent.push(`${scan.scanCode} ${Math.round((Date.now() - start) / 1000)} s`)
    else signsOfLife++
    const what = fault(scan)
    if (what === 'lost') throw new TypeError('Failed to fetch')
    if (!what) return Response.json({ code: 200 })
    return new Response('<h1>busy</h1>', { status: what === 'crowd' ? 429 : 500 })
  })
  recordPrivacyConsent()
  writeSession(sessionKeys.token, 'token')
  setActivePinia(createPinia())
  offline = useOfflineCheckinStore()
  // The courier's watchers and timers belong to this scope, so stopping it ends them. That happens
  // before the real timers return, while the fake clock that holds them is still in place.
  app = effectScope()
  app.run(startCourier)
})
afterEach(() => {
  app.stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  localStorage.clear()
})

/**
 * The async variant also lets promises settle between timers, which the chain of fetch, store and
 * courier needs.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

it('sends a scan at once; while nobody answers it asks less and less often, whoever else comes', async () => {
  fault = () => 'busy'
  await offline.enqueue('1001', 'KZ-01')
  await pass(10)
  await offline.enqueue('1001', 'KZ-02')
  await offline.enqueue('1001', 'KZ-03')
  await pass(48)
  // The pauses double from 1 s: 0, 1, 3, 7, 15, 31. The two scans queued at 10 s start no run of
  // their own but take the turns at 15 and 31 s. splice empties the list for the count below.
  expect(sent.splice(0)).toEqual(
    [0, 1, 3, 7].map((time) => `KZ-01 ${time} s`).concat('KZ-03 15 s', 'KZ-02 31 s'),
  )
  fault = () => undefined
  // The clock stands at 58 s. Both the courier's rare run at 60 s and the end of the longest
  // pause, 30 s after 31, fall into these four seconds.
  await pass(4)
  expect([sent.length, offline.pendingCount]).toEqual([3, 0])
  await offline.enqueue('1001', 'KZ-04')
  await pass(0.1)
  expect(offline.pendingCount).toBe(0)
})

it("lets a new guest through at once, though another conference's scans have waited for long", async () => {
  fault = ({ activityId }) => (activityId === '1001' ? 'busy' : undefined)
  for (let n = 10; n < 40; n++) await offline.enqueue('1001', `KZ-${n}`)
  await pass(100)
  sent.length = 0
  await offline.enqueue('2001', 'KZ-05')
  await pass(0.1)
  // Only conference 2001 gets an answer, so the 30 that still wait are those of 1001. Two uploads
  // in all mean that the new guest didn't have to wait behind them.
  expect([offline.pendingCount, sent.length]).toEqual([30, 2])
})

it.each([
  ['all were busy', '2001', () => true],
  ['only the other was', '1001', ({ activityId = '' }) => activityId === '2001'],
])('brings all others home past a guest who never gets an answer, after %s', async (_, where, isBusy) => {
  const isStuck = ({ scanCode = '' }) => scanCode === 'KZ-05'
  // The stuck guest is checked first and gets a 429 in both phases, while a busy conference gets a
  // 500.
  fault = (what) => (isStuck(what) ? 'crowd' : isBusy(what) ? 'busy' : undefined)
  for (const [activityId, code] of [
    ['1001', 'KZ-01'],
    ['1001', 'KZ-02'],
    ['2001', 'KZ-03'],
  ] as const)
    await offline.enqueue(activityId, code)
  await offline.enqueue(where, 'KZ-05')
  await pass(100)
  fault = (what) => (isStuck(what) ? 'crowd' : undefined)
  // No pause is longer than 30 s, so 65 s leave room for several runs even after many failures.
  await pass(65)
  expect(offline.pendingItems.map(({ scanCode }) => scanCode)).toEqual(['KZ-05'])
})

it.each([
  ['the return of a dead router', 60, 5, 1],
  ['two signs of life lost on a crowded Wi-Fi no return', 9, 7, 0],
])('calls %s, and sends what waits soon', async (_, seconds, soon, returns) => {
  const back = vi.fn()
  app.run(() => watch(online, (now) => now && back()))
  fault = () => 'lost'
  await offline.enqueue('1001', 'KZ-05')
  await pass(seconds)
  fault = () => undefined
  // In the second case, runs start at about 0, 1, 3, 7 and 15 s. The fault ends at 9 s, and 7 s
  // more just reach the run at 15.
  await pass(soon)
  expect([offline.pendingCount, back.mock.calls.length]).toEqual([0, returns])
  signsOfLife = 0
  await pass(60)
  // With the network there and nothing waiting, a whole minute passes without a call that has no
  // body.
  expect(signsOfLife).toBe(0)
})
