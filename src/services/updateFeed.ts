import { readText, removeText, writeText } from '@/platform/storage.ts'
import { checkAppVersion, reportAppVersionEvent, type VersionReply } from './api/version.ts'
import type { AppVersionInfo } from './appVersion.ts'
import { normalizeId } from './format/id.ts'
import { isOne } from './format/record.ts'
import { isPrivacyAgreed } from './privacy.ts'
import { getDeviceId, getStoredAppid } from './session.ts'

/** Asks for a newer release, keeps what the user put off, and tells the backend how an update went. */
const packageTypes = ['WGT', 'APK', 'STORE', 'WEB'] as const
/** WGT: a hot patch of the app's resources. APK: a full Android package. STORE: a page in an app store. */
export type UpdatePackageType = (typeof packageTypes)[number]
type UpdateMode = 'FORCE' | 'SILENT' | 'PROMPT'

export interface UpdateRelease {
  releaseId: string
  packageType: UpdatePackageType
  updateMode: UpdateMode
  versionName: string
  versionCode: number
  latestVersionName: string
  latestVersionCode: number
  downloadUrl: string
  fallbackUrl: string
  /** Bytes; 0 when not given */
  fileSize: number
  /** Lower-case hex; empty when none was published */
  fileSha256: string
  /** One item a line */
  releaseNotes: string
}

const LAST_CHECK = 'kzn_updater_last_check_at'
const dismissedKey = (releaseId: string) => `kzn_update_dismissed_${releaseId}`

const HALF_HOUR = 1_800_000
const DAY = 86_400_000

/** A stamp from the future comes from a clock that was set wrong: it counts as absent. */
function isRecent(key: string, span: number) {
  const stamp = Number(readText(key))
  const age = Date.now() - stamp
  return stamp > 0 && age >= 0 && age < span
}

const isOneOf = <T extends string>(list: readonly T[], value: string): value is T =>
  (list as readonly string[]).includes(value)

const trimmed = (value: unknown) => String(value ?? '').trim()

export function toRelease(
  data: VersionReply | undefined,
  platform: AppVersionInfo['platform'],
): UpdateRelease | null {
  if (!data || !isOne(data.hasUpdate, 1)) return null
  const packageType = trimmed(data.packageType).toUpperCase()
  const updateMode = trimmed(data.updateMode).toUpperCase()
  const versionCode = Number(data.versionCode ?? data.latestVersionCode) || 0
  const versionName = trimmed(data.versionName ?? data.latestVersionName) || String(versionCode || '')
  return {
    releaseId: normalizeId(data.releaseId) || `${platform}_${versionCode || Date.now()}`,
    packageType: isOneOf(packageTypes, packageType)
      ? packageType
      : ({ h5: 'WEB', ios: 'STORE', android: 'APK' } as const)[platform],
    updateMode: isOneOf(['FORCE', 'SILENT'] as const, updateMode) ? updateMode : 'PROMPT',
    versionName,
    versionCode,
    latestVersionName: trimmed(data.latestVersionName) || versionName,
    latestVersionCode: Number(data.latestVersionCode) || versionCode,
    downloadUrl: trimmed(data.downloadUrl),
    fallbackUrl: trimmed(data.fallbackUrl),
    fileSize: Number(data.fileSize) || 0,
    fileSha256: trimmed(data.fileSha256).toLowerCase(),
    releaseNotes: trimmed(data.releaseNotes),
  }
}

interface VersionCheck {
  localVersion: AppVersionInfo
  /** Asked for by the user: neither consent nor the last check holds it back */
  manual?: boolean
  bypassThrottle?: boolean
}

export const forgetLastCheck = () => removeText(LAST_CHECK)

/** The release on offer, null when this version is the newest; undefined when it isn't time to ask. */
export async function checkRemoteVersion({ localVersion, manual = false, bypassThrottle }: VersionCheck) {
  if (!manual && !isPrivacyAgreed()) return undefined
  if (!manual && !bypassThrottle && isRecent(LAST_CHECK, HALF_HOUR)) return undefined
  writeText(LAST_CHECK, String(Date.now()))
  const { platform, versionCode, nativeVersionCode, versionName } = localVersion
  const { data } = await checkAppVersion({
    platform,
    versionCode,
    nativeVersionCode,
    versionName,
    deviceId: getDeviceId(),
    appid: getStoredAppid(),
    manual,
  })
  const release = toRelease(data, platform)
  // The next start asks again, so that a reload is no way round it
  if (release?.updateMode === 'FORCE') forgetLastCheck()
  return release
}

/** The user put it off less than a day ago. */
export function isReleaseDismissed(releaseId: string): boolean {
  const key = dismissedKey(releaseId)
  if (isRecent(key, DAY)) return true
  removeText(key)
  return false
}

export const markReleaseDismissed = (releaseId: string) =>
  writeText(dismissedKey(releaseId), String(Date.now()))

export type UpdateEventType = 'DOWNLOAD_OK' | 'INSTALL_OK' | 'INSTALL_FAIL' | 'DISMISS'

/** Nobody waits for the answer, and nothing is sent again. */
export async function reportUpdateEvent(
  { platform, versionCode, nativeVersionCode }: AppVersionInfo,
  release: Pick<UpdateRelease, 'releaseId' | 'versionCode'>,
  eventType: UpdateEventType,
  errorMsg = '',
) {
  if (!isPrivacyAgreed()) return
  await reportAppVersionEvent({
    deviceId: getDeviceId(),
    appid: getStoredAppid() || undefined,
    platform,
    currentVersionCode: versionCode,
    nativeVersionCode,
    targetReleaseId: release.releaseId,
    targetVersionCode: release.versionCode,
    eventType,
    errorMsg: errorMsg.slice(0, 300) || undefined,
  }).catch(() => undefined)
}
