/*
 * Checks the version line for plain installs, patched shells and h5, with small changes over one
 * installed version.
 */
import { expect, it } from 'vitest'
import { readAppVersionInfo } from '@/services/appVersion.ts'
import { versionLine } from './mineRules.ts'

const installed = {
  platform: 'android',
  versionName: '1.2.0',
  versionCode: 120,
  nativeVersionCode: 120,
} as const

it.each([
  [{}, '当前版本 v1.2.0 (#120)'],
  [{ nativeVersionName: '1.2.0' }, '当前版本 v1.2.0 (#120)'],
  [{ nativeVersionName: '1.1.0', nativeVersionCode: 110 }, 'v1.2.0 (热更 #120 · 壳版本 v1.1.0)'],
  [{ nativeVersionName: '', nativeVersionCode: 110 }, 'v1.2.0 (热更 #120 · 壳版本 #110)'],
  [{ platform: 'h5', nativeVersionCode: 110 }, '当前版本 v1.2.0 (#120)'],
] as const)('names the shell when a patch runs in its place: %o', (version, line) => {
  // Later spreads win: the fixed version hides what the test machine reports, and the case's
  // changes go over both.
  expect(versionLine({ ...readAppVersionInfo(), ...installed, ...version })).toBe(line)
})
