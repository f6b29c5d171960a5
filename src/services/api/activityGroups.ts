import { apiPost, type At, type Params } from '../request.ts'
import { read, tenantOf } from './options.ts'

// Conferences of one series. A group belongs to a tenant

const family = '/activity/activitygroup'

interface GroupList {
  list?: Params[]
}
/** All of them, those out of use too */
export const listActivityGroups = (at: At) => read<GroupList>(`${family}/list`, { appid: tenantOf(at) }, at)
/** Those that a conference can join */
export const selectActivityGroups = (at: At) =>
  read<GroupList>(`${family}/select`, { appid: tenantOf(at) }, at)
export const saveActivityGroup = (data: Params, at: At) =>
  apiPost<{ group?: Params }>(`${family}/save`, data, { appid: tenantOf(at) }, at)
export const updateActivityGroup = (data: Params, at: At) =>
  apiPost(`${family}/update`, data, { appid: tenantOf(at) }, at)
export const deleteActivityGroups = (ids: string[], at: At) =>
  apiPost(`${family}/delete`, ids, { appid: tenantOf(at) }, at)
