import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { silent, slow, tenantOf } from './options.ts'

// Invited experts, and the archive of all experts

export const guestList = (query: Params, at?: At) => apiGet('/activity/activityguest/list', query, at)
export const guestInfo = (id: string, at?: At) => apiGet(p`/activity/activityguest/info/${id}`, undefined, at)
export const guestSave = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/save', data, undefined, at)
export const guestUpdate = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/update', data, undefined, at)
export const guestUpdateStatus = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/updateStatus', data, undefined, at)
export const guestDelete = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/delete', ids, undefined, at)

export const guestCheckScheduleTasks = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/checkScheduleTasks', ids, undefined, at)
export const guestCategories = (activityId: string, at?: At) =>
  apiGet('/activity/activityguestcategory/list', { activityId }, silent, at)
export const guestBatchSetCategory = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/batchSetCategory', data, undefined, at)

export const guestWorkbenchSummary = (
  activityId: string,
  scene: 'guest' | 'service_fee_sign' = 'guest',
  at?: At,
) => apiGet('/activity/activityguest/workbench-summary', { activityId, scene }, silent, at)
export const guestTopicAndSchedule = (id: string, at?: At) =>
  apiGet(p`/activity/activityguest/getTopicAndSchedule/${id}`, undefined, at)
export const expertDashboardOverview = (query: Params, at?: At) =>
  apiGet(
    '/activity/expertdashboard/overview',
    query,
    silent,
    { timeout: 30_000 },
    normalizeAppid(query.appid),
    at,
  )

// The archive knows experts of every conference
export const archiveFindByName = (name: string, activityId?: string, at?: At) =>
  apiGet('/activity/guest/findByName', { name, activityId, appid: tenantOf(at) }, silent, at)
export const archiveList = (query: Params, at?: At) => apiGet('/activity/guest/list', query, silent, at)
export const archiveSyncFromHistory = (at?: At) =>
  apiPost('/activity/guest/syncFromHistory', {}, { appid: tenantOf(at) }, slow, at)
