import { apiUpload } from '../files.ts'
import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { exactTenant, silent } from './options.ts'

// Exception work orders and their photos

export const listExceptionEvents = (query: Params, at?: At) =>
  apiGet('/web/activityexceptionevent/list', query, at)
/** Asks for one record only: the figures beside it count. */
export const countExceptionEvents = (activityId: string, at?: At) =>
  apiGet('/activity/activityexceptionevent/list', { activityId, page: 1, limit: 1 }, silent, at)
export const saveExceptionEvent = (data: Params, at?: At) =>
  apiPost('/web/activityexceptionevent/save', data, undefined, at)
export const handleExceptionEvent = (data: Params, at?: At) =>
  apiPost('/web/activityexceptionevent/handle', data, undefined, at)
export const uploadWebFile = (file: File, at?: At) =>
  apiUpload('/web/upload', file, undefined, undefined, exactTenant(at))
