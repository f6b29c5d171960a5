import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { read, slow, tenantOf } from './options.ts'

// Invited experts, and the archive of all experts

export const guestList = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityguest/list', query, at)
export const guestInfo = (id: string, at: At) =>
  read<{ activityGuest?: Row; data?: Row }>(p`/activity/activityguest/info/${id}`, undefined, at)
export const guestSave = (data: Params, at: At) =>
  apiPost('/activity/activityguest/save', data, undefined, at)
/** Changes only the fields sent, beside `id` and `activityId`. */
export const guestUpdate = (data: Params, at: At) =>
  apiPost('/activity/activityguest/update', data, undefined, at)
export const guestUpdateStatus = (data: Params, at: At) =>
  apiPost('/activity/activityguest/updateStatus', data, undefined, at)
/** A personal letter of invitation, a picture or a document; empty: the conference's own one counts again */
export const updateGuestInvitationUrl = (
  { id, activityId }: { id: string; activityId: string },
  invitationUrl: string,
  at: At,
) => guestUpdate({ id, activityId, invitationUrl, collectFieldArea: 'info' }, at)
export const guestDelete = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/delete', ids, undefined, at)

/** Who of them is still on the agenda */
export const guestCheckScheduleTasks = (ids: string[], at: At) =>
  apiPost<{ data?: Row } & Row>('/activity/activityguest/checkScheduleTasks', ids, undefined, at)

/** Counters for the list of experts, or for that of their fees */
export const guestWorkbenchSummary = (
  activityId: string,
  scene: 'guest' | 'service_fee_sign' = 'guest',
  at: At,
) =>
  read<{ summary?: Row; data?: Row }>('/activity/activityguest/workbench-summary', { activityId, scene }, at)
/** What an expert does in the agenda: a list, or an object with a list for each role */
export const guestTopicAndSchedule = (id: string, at: At) =>
  read<{ result?: unknown; data?: unknown }>(
    p`/activity/activityguest/getTopicAndSchedule/${id}`,
    undefined,
    at,
  )
export const expertDashboardOverview = (query: Params, at: At) =>
  read<{ data?: Row; result?: Row }>(
    '/activity/expertdashboard/overview',
    query,
    { timeout: 30_000 },
    normalizeAppid(query.appid),
    at,
  )

// The archive knows experts of every conference
export const archiveFindByName = (name: string, activityId: string | undefined, at: At) =>
  read<{ result?: Row[] }>('/activity/guest/findByName', { name, activityId, appid: tenantOf(at) }, at)
export const archiveList = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/guest/list', query, at)
export const archiveSyncFromHistory = (at: At) =>
  apiPost('/activity/guest/syncFromHistory', {}, { appid: tenantOf(at) }, slow, at)
