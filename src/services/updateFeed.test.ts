/*
 * Checks how update data is filled in and shown: which version counts as running, what toRelease
 * supplies where the backend is silent, and how sizes and notes become text. The tests put
 * abilities on one shared bridge and fake the clock, so afterEach takes both back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { bridge } from '@/platform/bridge.ts'
import { resolveRuntimeVersionInfo } from './appVersion.ts'
import { formatByteSize, splitReleaseNotes } from './format/release.ts'
import { toRelease } from './updateFeed.ts'

afterEach(async () => {
  vi.useRealTimers()
  for (const ability of ['platform', 'version', 'patch'] as const) delete bridge[ability]
  await resolveRuntimeVersionInfo() // what it finds is kept, for other tests too
})

it('a hot patch is the version that runs, when the shell tells it in time', async () => {
  vi.useFakeTimers()
  Object.assign(bridge, { platform: 'android', version: { name: '1.2.0', code: 120 } })
  bridge.patch = async () => ({ name: ' 1.2.4 ', code: 124 })
  const patched = {
    versionName: '1.2.4',
    versionCode: 124,
    nativeVersionName: '1.2.0',
    nativeVersionCode: 120,
  }
  expect(await resolveRuntimeVersionInfo()).toMatchObject(patched)

  bridge.patch = () => new Promise(() => {})
  // Not awaited yet: the patch above never answers, so the fake clock must first move 1500 ms
  // before the native version comes back.
  const asked = resolveRuntimeVersionInfo()
  await vi.advanceTimersByTimeAsync(1500)
  expect(await asked).toMatchObject({ versionName: '1.2.0', versionCode: 120 })
})

it('a release is completed from what the backend leaves out', () => {
  vi.useFakeTimers({ now: 5000 })
  for (const hasUpdate of [false, 0, '0'] as never[])
    expect(toRelease({ hasUpdate, versionCode: 113 }, 'h5')).toBeNull()
  // A missing hasUpdate counts as an update; with version code 0 the id falls back to the frozen
  // clock, 5000.
  expect(toRelease({ versionCode: 0 }, 'ios')).toMatchObject({
    releaseId: 'ios_5000',
    packageType: 'STORE',
    updateMode: 'PROMPT',
    versionName: '',
  })
  expect(toRelease({ latestVersionCode: 113, updateMode: 'later' }, 'android')).toMatchObject({
    releaseId: 'android_113',
    packageType: 'APK',
    updateMode: 'PROMPT',
    versionName: '113',
  })
})

it('sizes and notes read well', () => {
  // 25e6 / 1024 / 1024 is 23.84, hence 23.8 MB; NaN and 0 give no text.
  expect([NaN, 0, 900, 2048, 25e6].map(formatByteSize)).toEqual(['', '', '900 B', '2.0 KB', '23.8 MB'])
  // A mark goes only at the start of a line, so 3-4 keeps its hyphen.
  expect(splitReleaseNotes(' - 一\r\n\n•二\n3-4 月')).toEqual(['一', '二', '3-4 月'])
  expect(splitReleaseNotes(' - ')).toEqual(['优化系统性能与稳定性，提升会场现场执行体验。'])
})
