/*
 * Drives the updater store and its actions against a faked backend, package installer and clock. A
 * test sets `offer`, calls the store as the app would, and then reads what the fakes noted:
 * `checks`, `events` and `opened`. These live at module level and are reset before each test.
 * `localStorage` is cleared there too, but not by `start()`, so calling `start()` twice in one
 * test plays a restart of the app on the same device.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bridge, type PackageInstaller } from '@/platform/bridge.ts'
import { recordPrivacyConsent } from '@/services/privacy.ts'
import { sessionKeys, writeSession } from '@/services/session.ts'
import { useUpdaterStore } from './updater.ts'
import { performUpdateAction } from './updaterActions.ts'

/**
 * 64 hex digits, the length of a SHA-256. The faked installer answers with the same value, so a
 * package passes unless a test overrides one of the two.
 */
const digest = 'a1'.repeat(32)
const patch = { packageType: 'WGT', downloadUrl: 'https://files.example/p', fileSha256: digest }
const apk = { ...patch, packageType: 'APK' }

/** What the backend offers, and what it was told */
let offer: Record<string, unknown> | 'outage' = {}
/**
 * Counts requests that were answered and weren't reports. In an outage the backend throws before
 * it counts.
 */
let checks = 0
let events: string[] = []
let opened: string[] = []

async function backend(url: string, { body }: RequestInit) {
  if (offer === 'outage') throw new TypeError('Failed to fetch')
  if (url.includes('/version/report')) {
    const { eventType, errorMsg = '' } = JSON.parse(body as string)
    // Without an error message the trim leaves the bare type, such as 'DISMISS'.
    events.push(`${eventType} ${errorMsg}`.trim())
  } else checks++
  // An offer is laid over this ordinary release, so `{}` offers 1.1.3 as it stands. One that names
  // `hasUpdate` is sent alone instead, to say that there is nothing new.
  const data = { releaseId: 'r1', versionCode: 113, versionName: '1.1.3', ...offer }
  return Response.json({ code: 200, data: 'hasUpdate' in offer ? offer : data })
}

const installer = (parts: Partial<PackageInstaller> = {}): PackageInstaller => ({
  download: async () => ({ status: 200, path: '/package' }),
  sha256: async () => digest,
  install: vi.fn(async () => {}),
  ...parts,
})

/** The app starts: memory is new, the device's storage isn't. */
function start() {
  // With a new Pinia the store's setup runs again, so its remembered start and any running launch
  // check are gone as well.
  setActivePinia(createPinia())
  return useUpdaterStore()
}

beforeEach(() => {
  // Clearing comes before the consent, which would otherwise be wiped with the rest.
  localStorage.clear()
  recordPrivacyConsent()
  vi.useFakeTimers({ now: Date.UTC(2026, 3, 17) })
  vi.stubGlobal('fetch', backend)
  bridge.packages = installer()
  bridge.openUrl = async (url) => void opened.push(url)
  offer = {}
  checks = 0
  events = []
  opened = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  delete bridge.packages
  delete bridge.openUrl
})

it('automatic checks wait for consent and for half an hour; one that the user asks for does not', async () => {
  offer = { hasUpdate: false }
  // Takes back the consent that was given before the test.
  localStorage.clear()
  const updater = start()
  await updater.initAndCheckOnLaunch()
  expect(checks).toBe(0)

  recordPrivacyConsent()
  await updater.checkForUpdate()
  await updater.checkThrottledOnShow()
  // The check after the consent is the first. The return right after it and the one at 29 minutes
  // fall within the half hour and ask nothing, so the count stays at 1 until the user asks.
  vi.advanceTimersByTime(29 * 60_000)
  await updater.checkThrottledOnShow()
  expect(checks).toBe(1)
  await updater.checkForUpdate({ manual: true })
  expect(checks).toBe(2)

  // The last check now lies a day ahead. Its age is negative, thus less than half an hour, and
  // must still not hold checks back until the clock has caught up.
  vi.setSystemTime(Date.now() - 86_400_000) // the clock was wrong and has been set right
  await updater.checkThrottledOnShow()
  expect(checks).toBe(3)
})

it('a release that must be taken comes back after a reload, a return, and cannot be put off', async () => {
  // Lower case on purpose: the store compares with 'FORCE', so the mode has to be normalised on
  // its way there.
  offer = { updateMode: 'force' }
  let updater = start()
  await updater.initAndCheckOnLaunch()
  updater.dismissUpdate()
  expect(updater.modalVisible).toBe(true)

  // No time has passed since the first check, yet the second start asks again: the half hour
  // doesn't hold for a release that must be taken.
  updater = start()
  await updater.initAndCheckOnLaunch()
  expect([updater.modalVisible, checks]).toEqual([true, 2])

  // The check fails, but the release from before stays in the store, and that is enough to bring
  // the dialog back.
  offer = 'outage'
  updater.modalVisible = false
  await updater.checkThrottledOnShow()
  expect(updater.modalVisible).toBe(true)
})

it('another server is asked anew, and what the last one demands holds nobody up', async () => {
  offer = { updateMode: 'FORCE' }
  const updater = start()
  const late = updater.checkForUpdate()
  // Lets pending promises run until the request has reached the backend. Only then is the server
  // changed, so the answer arrives for a server that is no longer set, and has to be dropped.
  while (!checks) await null
  writeSession(sessionKeys.apiBase, 'https://other.example')
  updater.forgetRelease()
  await late
  expect(updater.hasUpdate).toBe(false)
  // No time has passed, but forgetting the release also forgets when it was last asked for. So
  // this check goes out as the second.
  await updater.checkThrottledOnShow()
  expect([updater.modalVisible, checks]).toEqual([true, 2])
  updater.forgetRelease()
  expect(updater.modalVisible).toBe(false)
})

it('a release that was put off rests for a day, unless the user asks', async () => {
  const updater = start()
  await updater.checkForUpdate()
  updater.dismissUpdate()
  // One second short of a day. The check goes out and finds the release, but doesn't open the
  // dialog.
  vi.advanceTimersByTime(86_399_000)
  await updater.checkForUpdate()
  expect([updater.modalVisible, updater.hasUpdate]).toEqual([false, true])
  await updater.checkForUpdate({ manual: true })
  expect(updater.modalVisible).toBe(true)

  // Closed without putting it off, so no second DISMISS is reported. Half an hour later, 88,199 s
  // have passed since the first, more than the 86,400 s of a day, and the dialog opens by itself.
  updater.modalVisible = false
  vi.advanceTimersByTime(1_800_000)
  await updater.checkForUpdate()
  expect(updater.modalVisible).toBe(true)
  expect(events).toEqual(['DISMISS'])
})

/**
 * Never settles, so whatever waits for it can only go on by a time limit of its own.
 */
const never = () => new Promise<never>(() => {})
const refuse = async () => {
  throw new Error('no such file')
}

it.each<[string, object, Partial<PackageInstaller>, string]>([
  ['the published digest', {}, {}, 'installed'],
  ['the published digest in capitals', { fileSha256: digest.toUpperCase() }, {}, 'installed'],
  ['another digest', {}, { sha256: async () => 'b2'.repeat(32) }, 'refused'],
  ['a check that fails', {}, { sha256: refuse }, 'refused'],
  ['a check that never ends', {}, { sha256: never }, 'refused'],
  ['no published digest', { fileSha256: '' }, { sha256: async () => '' }, 'refused'],
])('a package with %s is %s', async (_name, release, parts, outcome) => {
  for (const kind of [patch, apk]) {
    events = []
    offer = { ...kind, ...release }
    const { install } = (bridge.packages = installer(parts))
    const updater = start()
    await updater.checkForUpdate({ manual: true })
    // Not awaited yet: the check that never ends needs the faked clock to move before the action
    // can finish.
    const done = performUpdateAction()
    await vi.advanceTimersByTimeAsync(30_000)
    await done
    const installed = outcome === 'installed'
    expect(install).toHaveBeenCalledTimes(installed ? 1 : 0)
    // An APK without a digest never reaches the installer. The patch, which came first in this
    // loop, is refused instead and opens nothing, hence exactly one address.
    if (kind === apk && !offer.fileSha256) {
      expect(opened, "the system's browser is the only road").toEqual([apk.downloadUrl])
      continue
    }
    expect(events.at(-1)).toBe(installed ? 'INSTALL_OK' : 'INSTALL_FAIL SHA256_MISMATCH')
    expect(updater.phase).toBe(installed ? (kind === apk ? 'available' : 'ready_restart') : 'error')
    expect(updater.showBrowserFallback).toBe(false)
  }
})

it('a download that stalls is given up, and goes on from the second address', async () => {
  offer = { ...apk, fallbackUrl: 'https://other.example/p' }
  const asked: string[] = []
  const signals: AbortSignal[] = []
  bridge.packages = installer({
    download: (url, _name, onBytes, signal) => {
      asked.push(url)
      signals.push(signal)
      onBytes(40, 100)
      // Progress was last made at 100 s, and the store gives up between 219 and 221 s, which is
      // 120 s later. If the repeated 50 at 150 s counted as progress, it would wait until 270 s.
      for (const time of [100_000, 150_000]) setTimeout(() => onBytes(50, 100), time) // the second brings nothing
      return never()
    },
  })
  const updater = start()
  await updater.checkForUpdate()
  const done = performUpdateAction()
  await vi.advanceTimersByTimeAsync(219_000)
  expect([updater.progress, updater.usedFallbackUrl, asked.length]).toEqual([50, false, 1])
  await vi.advanceTimersByTimeAsync(2000)
  expect([updater.progress, updater.usedFallbackUrl, signals[0]!.aborted]).toEqual([40, true, true])
  updater.dismissUpdate()
  expect(updater.modalVisible).toBe(true)
  // The second address reports once, at about 220 s, and then stalls for good. The clock now
  // reaches 441 s, past its limit as well.
  await vi.advanceTimersByTimeAsync(220_000)
  await done
  expect(asked).toEqual(['https://files.example/p', 'https://other.example/p'])
  expect([updater.phase, updater.showBrowserFallback]).toEqual(['error', true])
  expect(updater.errorMessage).toContain('长时间无进度')
})

it('a hot patch installs itself once; one with which the app does not start is left alone', async () => {
  offer = { ...patch, updateMode: 'SILENT' }
  const { install } = (bridge.packages = installer())
  // A silent install starts behind a dynamic import that the check doesn't wait for. Without this,
  // a count of installs could be read before a second one had begun.
  const settle = async () => {
    await vi.dynamicImportSettled()
    await vi.waitFor(() => expect(useUpdaterStore().isBusy).toBe(false))
  }

  const updater = start()
  await updater.checkForUpdate()
  await vi.waitFor(() => expect(events).toEqual(['DOWNLOAD_OK', 'INSTALL_OK']))
  await updater.checkForUpdate({ bypassThrottle: true })
  await settle()
  expect(install).toHaveBeenCalledTimes(1)
  expect(updater.modalVisible).toBe(false)

  // The first start after the install never confirms that it went well. The next one finds that
  // out, reports it and blocks the patch.
  await start().initAndCheckOnLaunch() // and dies at once
  const later = start()
  await later.checkForUpdate({ bypassThrottle: true })
  await settle()
  expect(install).toHaveBeenCalledTimes(1)
  expect(events.at(-1)).toBe('INSTALL_FAIL WGT_WATCHDOG_BOOT_UNCONFIRMED')
  expect(later.watchdogWarning).toContain('已跳过')

  // The block ends after seven days, and the same patch is tried again.
  vi.advanceTimersByTime(7 * 86_400_000)
  await later.checkForUpdate()
  await vi.waitFor(() => expect(install).toHaveBeenCalledTimes(2))
})

it('a hot patch from a server that somebody has set waits for a yes', async () => {
  writeSession(sessionKeys.apiBase, 'https://other.example')
  offer = { ...patch, updateMode: 'SILENT' }
  const updater = start()
  await updater.checkForUpdate()
  expect([updater.modalVisible, updater.isBusy, events]).toEqual([true, false, []])
  updater.dismissUpdate()
  // The same release again, within the day: it was put off, so the dialog stays closed.
  await updater.checkForUpdate({ bypassThrottle: true })
  expect(updater.modalVisible).toBe(false)
})

it('only links that a store can own are opened as one', async () => {
  const cases = [
    ['itms-apps://apps.example/1', '', 'available'],
    ['http://plain.example', 'market://details?id=1', 'available'],
    ['http://plain.example', 'javascript:alert(1)', 'error'],
  ]
  // The first link is taken as it is. The second is plain http, so the fallback is used. In the
  // third neither will do, and nothing is opened.
  for (const [downloadUrl, fallbackUrl, phase] of cases) {
    offer = { packageType: 'STORE', downloadUrl, fallbackUrl }
    const updater = start()
    await updater.checkForUpdate({ manual: true })
    const done = performUpdateAction()
    await vi.advanceTimersByTimeAsync(300)
    await done
    expect(updater.phase).toBe(phase)
  }
  expect(opened).toEqual(['itms-apps://apps.example/1', 'market://details?id=1'])
  expect(events).toEqual(['DOWNLOAD_OK', 'DOWNLOAD_OK', 'INSTALL_FAIL INVALID_STORE_URL'])
})
