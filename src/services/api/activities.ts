import { apiGet, apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, silent } from './options.ts'

// The record of a conference, and its settings

interface ActivityReply {
  activity?: Params
  data?: Params
  /** The tenant lets nobody book a room without a registration */
  forceHotelNeedApply?: boolean
  hotelAccessModeOptions?: Params[]
}
export const getActivity = (id: string, at?: At) =>
  apiGet<ActivityReply>(p`/activity/activity/info/${id}`, undefined, at)
/** The conferences of a tenant. Some servers send the rows beside `code`. */
export const listActivities = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Params>; list?: Params[] }>('/activity/activity/list', query, exactTenant(at))
/** All conferences of a tenant, by name and code. */
export const findActivitiesByAppid = (at?: At) =>
  apiGet<{ result?: Params[] }>('/activity/activity/findByAppid', undefined, silent, exactTenant(at))
/** The days of a conference. */
export const dateBetween = (activityId: string, at?: At) =>
  apiGet<{ result?: unknown[]; list?: unknown[]; data?: unknown[] }>(
    p`/activity/activity/dateBetween/${activityId}`,
    undefined,
    at,
  )
/** Changes only the fields sent. */
export const updateActivityQuickConfig = (data: Params, at?: At) =>
  apiPost('/activity/activity/updateQuickConfig', data, undefined, at)
export const updateActivityVisual = (data: Params, at?: At) =>
  apiPost('/activity/activity/updateVisual', data, undefined, at)
export const updateActivityTemplateId = (id: string, templateId: string, at?: At) =>
  apiPost('/activity/activity/updateTemplateId', {}, { id, templateId }, at)
export const updateActivityLogo = (id: string, logo: string, at?: At) =>
  apiPost('/activity/activity/updateLogo', {}, { id, logo }, at)
export const analyzeActivityTheme = (imageUrl: string, at?: At) =>
  apiPost<{ result?: { hue?: number; sampleColor?: string } }>(
    '/activity/activity/analyzeTheme',
    { imageUrl },
    undefined,
    { reads: true },
    at,
  )

/** Beside the conference's record: what several pages set. None until somebody has */
export const activityConfigFindByActivityId = (activityId: string, at?: At) =>
  apiGet<Partial<Record<'activityConfig' | 'result' | 'data', Params | null>>>(
    p`/activity/activityconfig/findByActivityId/${activityId}`,
    undefined,
    silent,
    at,
  )
export const activityConfigSaveOrUpdate = (data: Params, exists: boolean, at?: At) =>
  apiPost(`/activity/activityconfig/${exists ? 'update' : 'save'}`, data, undefined, at)
