import { getWxAccountPublicMeta, type WxAccountPublicMeta } from './api/tenants.ts'
import { normalizeId } from './format/id.ts'
import { getServerName, isMissing, isPermissionDeniedError } from './request.ts'
import { normalizeAppid } from './session.ts'
import { defaultServerAddress } from './settings.ts'

/** Links into a tenant's attendee site. The console never shows that site; staff hand the links on. */
interface TenantPublicMeta {
  appid: string
  name?: string
  /** The attendee site */
  baseUrl?: string
  type?: number
  verified?: boolean
}

const toMeta = (asked: string, reply: WxAccountPublicMeta): TenantPublicMeta => ({
  appid: reply.appid || asked,
  name: reply.name || undefined,
  baseUrl: reply.baseUrl?.trim() || undefined,
  type: reply.type ?? undefined,
  verified: reply.verified === undefined ? undefined : !!reply.verified,
})

/** By server and appid, for as long as the app runs; a failed fetch is forgotten. */
const tenantPublicMetaCache = new Map<string, Promise<TenantPublicMeta | undefined>>()

/** Undefined for a backend that tells nothing of it. Any other "no" is a failure: a tenant may have a site all the same. */
export async function fetchTenantPublicMeta(appid: unknown): Promise<TenantPublicMeta | undefined> {
  const tenant = normalizeAppid(appid)
  if (!tenant) return undefined
  const key = `${getServerName()} ${tenant}`
  const known = tenantPublicMetaCache.get(key)
  if (known) return known
  const fetched = getWxAccountPublicMeta(tenant).then(
    ({ data, wxAccount }) => toMeta(tenant, data ?? wxAccount ?? {}),
    (error: unknown) => {
      tenantPublicMetaCache.delete(key)
      if (isPermissionDeniedError(error) || isMissing(error)) return undefined
      throw error
    },
  )
  tenantPublicMetaCache.set(key, fetched)
  return fetched
}

/** Ends in exactly one "/". Empty: the default site. */
const normalizeSiteBase = (base = '') =>
  `${(base.trim() || defaultServerAddress).replace(/#\/?$/, '').replace(/\/+$/, '')}/`

/** A route that is a whole web address already stays as it is. */
export function buildSiteLink(siteBase: string, route: string): string {
  const wanted = route.trim()
  if (/^https?:\/\//i.test(wanted)) return wanted
  return `${normalizeSiteBase(siteBase)}#/${wanted.replace(/^[#/]+/, '')}`
}

/** The tenant's own site, else the fall-back, else the default one. */
export async function resolveSiteBase(appid: unknown, fallback?: string): Promise<string> {
  const meta = await fetchTenantPublicMeta(appid)
  return normalizeSiteBase(meta?.baseUrl ?? fallback)
}

type Id = string | number | null | undefined
const encodeId = (id: Id) => encodeURIComponent(normalizeId(id))
/** A query part that is left out without its value. */
const optional = (name: string, id: Id) => (normalizeId(id) ? `&${name}=${encodeId(id)}` : '')

export const buildShuttleDriverTaskLink = (siteBase: string, token: string) =>
  buildSiteLink(siteBase, `schedules/shuttle/driverTask?token=${encodeURIComponent(token.trim())}`)

/** Where those who wait at the exits see who comes. */
export const buildShuttleGreeterLink = (siteBase: string, activityId: Id) => {
  const id = encodeId(activityId)
  return buildSiteLink(siteBase, `schedules/shuttle/greeter?activityId=${id}&id=${id}`)
}

export const buildSeatLookupLink = (siteBase: string, activityId: Id, venueId?: Id) =>
  buildSiteLink(siteBase, `seat/lookup?id=${encodeId(activityId)}${optional('venueId', venueId)}`)

/** Self check-in, on one page or another. */
export const buildSignLink = (siteBase: string, activityId: Id, placeId?: Id, route = 'apply/sign') =>
  buildSiteLink(siteBase, `${route}?id=${encodeId(activityId)}${optional('placeId', placeId)}`)

/** Where speakers hand in their slides and sign. */
export const buildStageSubmitLink = (siteBase: string, activityId: Id) =>
  buildSiteLink(siteBase, `stage/submit?activityId=${encodeId(activityId)}`)

/** Where judges give their marks. */
export const buildJudgeScoreLink = (siteBase: string, activityId: Id) =>
  buildSiteLink(siteBase, `meeting/score?activityId=${encodeId(activityId)}`)

export const buildExamLink = (siteBase: string, examId: Id, activityId?: Id) =>
  buildSiteLink(
    siteBase,
    normalizeId(activityId)
      ? `exam/index?id=${encodeId(activityId)}&examId=${encodeId(examId)}`
      : `exam/detail?examId=${encodeId(examId)}`,
  )

/** Where attendees say what is to stand on their invoice. */
export const buildInvoiceLink = (siteBase: string, activityId: Id) =>
  buildSiteLink(siteBase, `apply/invoice?id=${encodeId(activityId)}`)

/** Where authors hand in papers, and where reviewers sign in. */
export const buildPaperLink = (siteBase: string, page: 'index' | 'reviewLogin', activityId: Id) =>
  buildSiteLink(siteBase, `paper/${page}?id=${encodeId(activityId)}`)

/** Where guests book a room: in all of the conference's hotels, or in one. */
export const buildHotelBookingLink = (siteBase: string, activityId: Id, hotelActivityId?: Id) =>
  buildSiteLink(
    siteBase,
    normalizeId(hotelActivityId)
      ? `hotel/detail?id=${encodeId(hotelActivityId)}&activityId=${encodeId(activityId)}`
      : `hotel/index?id=${encodeId(activityId)}`,
  )

/** All companies that exhibit. It looks as the hall's template says. */
export const buildExhibitorHallLink = (siteBase: string, activityId: Id) =>
  buildSiteLink(siteBase, `merchant/index?id=${encodeId(activityId)}`)

/** One company's page: each of the hall's templates has one of its own. */
export const buildExhibitorLink = (siteBase: string, activityId: Id, merchantId: Id, isNew: boolean) =>
  buildSiteLink(
    siteBase,
    `merchant/${isNew ? 'detailNew' : 'detail'}?id=${encodeId(activityId)}&merchantId=${encodeId(merchantId)}`,
  )

/** The way into a tenant's gift mall. */
export const buildMallLink = (siteBase: string) => buildSiteLink(siteBase, 'hotel/comingSoon')

/** A conference's photos: for guests, and where photographers send theirs without signing in. */
export const buildPhotoAlbumLink = (siteBase: string, activityId: Id) =>
  buildSiteLink(siteBase, `photo/index?id=${encodeId(activityId)}`)
export const buildPhotoUploadLink = (siteBase: string, activityId: Id) =>
  `${buildPhotoAlbumLink(siteBase, activityId)}&upload=1`
