import { appOrigin } from '@/platform/http.ts'

/** What a deployment decides at build time, in its environment or a .env file. Every default is neutral. */
const env = import.meta.env

const text = (name: string, fallback = ''): string => env[`VITE_${name}`] ?? fallback
const list = (name: string, fallback: string[] = []) =>
  text(name)
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean)
    .concat(text(name) ? [] : fallback)

/** Backend without a trailing "/". Empty: the origin that the app came from */
export const defaultServerBaseUrl = text('SERVER_BASE_URL').replace(/\/+$/, '')
export const defaultServerAddress = defaultServerBaseUrl || appOrigin

/** Where links to exhibitors lead for tenants without an attendee site; the default one unless given */
export const exhibitorDefaultSiteBase = text('EXHIBITOR_DEFAULT_SITE_BASE')

/** The two hosts that serve the same object storage */
export const platformOssHost = text('PLATFORM_OSS_HOST', 'oss.velmora.example')
export const legacyOssHost = text('LEGACY_OSS_HOST', 'files.velmora.example')
/** How the hosts end where the storage's own provider serves files, which can draw a watermark too; none unless given */
export const ossEndpointDomainSuffix = text('OSS_ENDPOINT_DOMAIN_SUFFIX')
/** Shows what a watermark looks like where an album has no picture yet; none unless given */
export const defaultWatermarkSamplePhotoUrl = text('DEFAULT_WATERMARK_SAMPLE_PHOTO_URL')
/** Where the icons of microsite tiles lie */
export const ossBaseUrl = text('OSS_BASE_URL', `https://${platformOssHost}`).replace(/\/+$/, '')

/** Storage hosts never get the session's credentials */
export const objectStorageHosts = list('OBJECT_STORAGE_HOSTS', [platformOssHost, legacyOssHost, 'cos.'])

/** The tenant whose staff list shows review lines; none unless given */
export const staffReviewAccountAppid = text('STAFF_REVIEW_ACCOUNT_APPID')

/** What a new reviewer of papers signs in with, unless staff type another one; none unless given */
export const reviewerDefaultPassword = text('REVIEWER_DEFAULT_PASSWORD').trim()

/** Hosts of the links by which people join an online meeting; in the order in which the platforms are offered */
export const meetingPlatformDomains = {
  腾讯会议: list('TENCENT_MEETING_DOMAINS', ['meeting.tencent.com', 'voovmeeting.com']),
  Zoom: list('ZOOM_DOMAINS', ['zoom.us', 'zoom.com.cn']),
  钉钉会议: list('DINGTALK_DOMAINS', ['dingtalk.com']),
  飞书会议: list('FEISHU_DOMAINS', ['feishu.cn', 'larksuite.com']),
}

/** Bluetooth services of common label printers; a browser lets a page use no others */
export const printerServices = list('PRINTER_SERVICES', [
  '000018f0-0000-1000-8000-00805f9b34fb',
  '0000ff00-0000-1000-8000-00805f9b34fb',
  '0000ffe0-0000-1000-8000-00805f9b34fb',
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
])
