import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, read, tenantOf } from './options.ts'

// The record of a conference, and its settings

interface ActivityReply {
  activity?: Params
  data?: Params
  /** The tenant lets nobody book a room without a registration */
  forceHotelNeedApply?: boolean
  hotelAccessModeOptions?: Params[]
}
export const getActivity = (id: string, at: At) =>
  read<ActivityReply>(p`/activity/activity/info/${id}`, undefined, at)
/** The conferences of a tenant. Some servers send the rows beside `code`. */
export const listActivities = (query: Params, at: At) =>
  read<{ page?: PageResult<Params>; list?: Params[] }>('/activity/activity/list', query, exactTenant(at))
/** All conferences of a tenant, by name and code. */
export const findActivitiesByAppid = (at: At) =>
  read<{ result?: Params[] }>('/activity/activity/findByAppid', undefined, exactTenant(at))

/** Every field of it stands in one place or another, or in none */
export interface MadeActivity {
  id?: unknown
  activityId?: unknown
  activity?: Params
  data?: Params
  activityCode?: string
  activityName?: string
}
// The server lays out a whole conference
const lasting = (seconds: number) => ({ timeout: seconds * 1000 })
export const saveActivity = (data: Params, at: At) =>
  apiPost<MadeActivity>('/activity/activity/save', data, undefined, lasting(30), at)
/** With a microsite out of a content template; the server gives the code. */
export const quickSaveActivity = (data: Params, at: At) =>
  apiPost<MadeActivity>('/activity/activity/quickSave', data, undefined, lasting(30), at)
export const copyActivity = (data: Params, at: At) =>
  apiPost<MadeActivity>('/activity/activity/copy', data, undefined, lasting(45), at)
/** Replaces the whole record. */
export const updateActivity = (data: Params, at: At) =>
  apiPost('/activity/activity/update', data, undefined, lasting(25), at)
export const updateActivityAccessStatus = (id: string, accessStatus: number, at: At) =>
  apiPost('/activity/activity/updateAccessStatus', { id, accessStatus }, undefined, at)

/** A code that no conference has yet */
export const generateActivityCode = (at: At) =>
  read<{ generatedCode?: string }>('/activity/activity/generateCode', undefined, at)
/** Refuses a code that another conference has than that of `id`. */
export const checkActivityCodeUnique = (code: string, id: string | undefined, at: At) =>
  read('/activity/activity/checkCodeUnique', { code, id }, at)
/** The categories that a tenant sorts its conferences into */
export const findActivityTypesByAppid = (at: At) =>
  read<{ result?: Params[] }>('/config/configactivitytype/findByAppid', { appid: tenantOf(at) }, at)

/** The days of a conference. */
export const dateBetween = (activityId: string, at: At) =>
  read<{ result?: unknown[]; list?: unknown[]; data?: unknown[] }>(
    p`/activity/activity/dateBetween/${activityId}`,
    undefined,
    at,
  )
/** Changes only the fields sent. */
export const updateActivityQuickConfig = (data: Params, at: At) =>
  apiPost('/activity/activity/updateQuickConfig', data, undefined, at)
export const updateActivityVisual = (data: Params, at: At) =>
  apiPost('/activity/activity/updateVisual', data, undefined, at)
export const updateActivityTemplateId = (id: string, templateId: string, at: At) =>
  apiPost('/activity/activity/updateTemplateId', {}, { id, templateId }, at)
export const updateActivityLogo = (id: string, logo: string, at: At) =>
  apiPost('/activity/activity/updateLogo', {}, { id, logo }, at)
export const analyzeActivityTheme = (imageUrl: string, at: At) =>
  apiPost<{ result?: { hue?: number | null; sampleColor?: string | null } }>(
    '/activity/activity/analyzeTheme',
    { imageUrl },
    undefined,
    { reads: true },
    at,
  )

/** Beside the conference's record: what several pages set. None until somebody has */
export const activityConfigFindByActivityId = (activityId: string, at: At) =>
  read<Partial<Record<'activityConfig' | 'result' | 'data', Params | null>>>(
    p`/activity/activityconfig/findByActivityId/${activityId}`,
    undefined,
    at,
  )
export const activityConfigSaveOrUpdate = (data: Params, exists: boolean, at: At) =>
  apiPost(`/activity/activityconfig/${exists ? 'update' : 'save'}`, data, undefined, at)
