import { apiPost, type At, type Params } from '../request.ts'
import { read } from './options.ts'

/** Updates of the console itself. They run behind the user's back: no toast, and a 401 ends no session. */
const appKey = 'kzn-admin-mobile'
const quiet = { silentError: true, skipAuthRedirect: true }

/** The release on offer, as the backend words it. */
export interface VersionReply {
  hasUpdate?: boolean
  releaseId?: string | number
  packageType?: string
  updateMode?: string
  versionCode?: number
  versionName?: string
  latestVersionCode?: number
  latestVersionName?: string
  downloadUrl?: string
  fallbackUrl?: string
  fileSize?: number
  fileSha256?: string
  releaseNotes?: string
}

export const checkAppVersion = (query: Params, at?: At) =>
  read<{ data?: VersionReply }>(
    '/mobile/admin/version/check',
    { appKey, ...query },
    { ...quiet, retry: 0, timeout: 10_000 },
    at,
  )
export const reportAppVersionEvent = (event: Params, at?: At) =>
  apiPost('/mobile/admin/version/report', { appKey, ...event }, undefined, { ...quiet, timeout: 8000 }, at)
