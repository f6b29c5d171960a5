import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// Who works at a conference, and in which role

export const listActivityRoles = (query: Params, at?: At) => apiGet('/web/activityrole/list', query, at)
export const getActivityRole = (id: string, at?: At) => apiGet(p`/web/activityrole/info/${id}`, undefined, at)
export const listActivityRoleModules = (activityId: string, at?: At) =>
  apiGet('/web/activityrole/allModules', { activityId }, silent, at)
export const updateActivityRole = (data: Params, at?: At) =>
  apiPost('/web/activityrole/update', data, undefined, at)
export const deleteActivityRole = (ids: string[], at?: At) =>
  apiPost('/web/activityrole/delete', ids, undefined, at)
export const batchInviteStaff = (data: Params, at?: At) =>
  apiPost('/web/activityrole/batchInviteStaff', data, undefined, at)
