import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Who works at a conference, and in which role

export const listActivityRoles = (query: Params, at: At) =>
  read<{ page?: PageResult<Params> }>('/web/activityrole/list', query, at)

/** Grants that stand beside the record count before its own. */
export interface ActivityRoleReply {
  activityRole?: Params
  data?: Params
  permissionMenuIds?: unknown
  permCodes?: unknown
}
export const getActivityRole = (id: string, at: At) =>
  read<ActivityRoleReply>(p`/web/activityrole/info/${id}`, undefined, at)

/** What can be granted: the modules of today, and the menus of before in groups. */
export const listActivityRoleModules = (activityId: string, at: At) =>
  read<{ list?: { children?: Params[] }[]; catalog?: unknown }>(
    '/web/activityrole/allModules',
    { activityId },
    at,
  )
export const updateActivityRole = (data: Params, at: At) =>
  apiPost('/web/activityrole/update', data, undefined, at)
export const deleteActivityRole = (ids: string[], at: At) =>
  apiPost('/web/activityrole/delete', ids, undefined, at)
export const batchInviteStaff = (data: Params, at: At) =>
  apiPost<{ successList?: Params[]; skippedList?: unknown[]; totalSuccess?: number }>(
    '/web/activityrole/batchInviteStaff',
    data,
    undefined,
    slow,
    at,
  )
/** The staff of one conference, and its modules, for another one too. */
export const copyRoleAuthorization = (data: { sourceActivityId: string; targetActivityId: string }, at: At) =>
  apiPost<{ moduleCount?: number; copiedRoles?: number }>(
    '/activity/activityrole/copyAuthorization',
    data,
    undefined,
    slow,
    at,
  )
/** What the backend refused somebody for want of a right */
export const listRoleDenyLogs = (query: Params, at: At) =>
  read<{ page?: PageResult<Params> }>('/activity/activityrole/denyLogs', query, at)
