import { readJson, removeText, writeJson } from '@/platform/storage.ts'
import type { AppVersionInfo } from './appVersion.ts'
import { reportUpdateEvent, type UpdateRelease } from './updateFeed.ts'

/**
 * Notices a hot patch with which the app doesn't start. The patch is on record from its installation until a start
 * has lived for a moment; a start that still finds the count of an earlier one blocks the patch for a week.
 */
const PENDING = 'kzn_updater_wgt_pending'
const BLOCKED = 'kzn_updater_wgt_blocked'
const WEEK = 604_800_000
const UNCONFIRMED = 'WGT_WATCHDOG_BOOT_UNCONFIRMED'

interface WgtPendingRecord {
  releaseId: string
  targetVersionCode: number
  prevVersionCode: number
  installedAt: number
  bootAttempts: number
}

interface BlockedRelease {
  releaseId: string
  versionCode: number
  reason: string
  failedAt: number
}

function readPending() {
  const record = readJson(PENDING) as WgtPendingRecord | null
  return record?.releaseId ? record : null
}

function readBlockedReleases(): BlockedRelease[] {
  const kept = readJson(BLOCKED)
  return Array.isArray(kept) ? kept.filter((entry) => Date.now() - entry?.failedAt < WEEK) : []
}

export const isReleaseBlocked = (releaseId: string) =>
  readBlockedReleases().some((entry) => entry.releaseId === releaseId)

/** Installed and waiting for the next start. */
export const isWgtPending = (releaseId: string) => readPending()?.releaseId === releaseId

export const writeWgtPending = (release: UpdateRelease, prevVersionCode: number) =>
  writeJson(PENDING, {
    releaseId: release.releaseId,
    targetVersionCode: release.versionCode,
    prevVersionCode,
    installedAt: Date.now(),
    bootAttempts: 0,
  } satisfies WgtPendingRecord)

export const clearWgtPending = () => removeText(PENDING)

/** Once a start. Answers with a warning for the user, or nothing. */
export function runWgtBootWatchdog(localVersion: AppVersionInfo, confirmAfter = 2500): string {
  const record = readPending()
  if (!record) return ''
  const { releaseId, targetVersionCode, bootAttempts } = record
  if (!(bootAttempts >= 1)) {
    writeJson(PENDING, { ...record, bootAttempts: 1 })
    setTimeout(() => isWgtPending(releaseId) && clearWgtPending(), confirmAfter)
    return ''
  }
  const patch = { releaseId, versionCode: targetVersionCode }
  const others = readBlockedReleases().filter((entry) => entry.releaseId !== releaseId)
  const blocked: BlockedRelease = { ...patch, reason: UNCONFIRMED, failedAt: Date.now() }
  writeJson(BLOCKED, [...others, blocked].slice(-10))
  clearWgtPending()
  void reportUpdateEvent(localVersion, patch, 'INSTALL_FAIL', UNCONFIRMED)
  return '检测到上次热更新启动异常，已自动跳过该异常补丁的静默安装'
}
