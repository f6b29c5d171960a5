/*
 * Reads and writes the tiles of a conference's microsite, and looks up the templates on offer.
 * Lookups go through `read`, which asks with `silentError`, so the caller has to show a failure;
 * writes go straight to `apiPost` without that option. The reply types have optional fields, so a
 * caller must allow for a missing list or record.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// A tile of the microsite is a "cms" record

export const findCmsByActivity = (activityId: string, at: At) =>
  read<{ result?: Row[] }>(p`/cms/cms/findByActivityId/${activityId}`, undefined, at)
export const listCms = (query: Params, at: At) => read<{ page?: PageResult<Row> }>('/cms/cms/list', query, at)
/**
 * The time in `_t` makes each request differ from earlier ones, so a cached reply to the same
 * address isn't taken for the current record.
 */
export const getCms = (id: string, at: At) =>
  read<{ cms?: Row }>(p`/cms/cms/info/${id}`, { _t: Date.now() }, at)
export const saveCms = (data: Params, at: At) => apiPost('/cms/cms/save', data, undefined, at)
export const updateCms = (data: Params, at: At) => apiPost('/cms/cms/update', data, undefined, at)
export const deleteCms = (ids: string[], at: At) => apiPost('/cms/cms/delete', ids, undefined, at)
export const batchUpdateCmsGradient = (data: Params, at: At) =>
  apiPost('/cms/cms/batchUpdateGradient', data, undefined, at)

export const findAllSysTemplates = (query: Params, at: At) =>
  read<{ result?: Row[] }>('/sys/systemplate/findAll', query, at)
export const listSysTemplateCategories = (at: At) =>
  read<Partial<Record<'result' | 'list' | 'data', Row[]>>>('/sys/systemplatecategory/all', undefined, at)
/** Sets of tiles that a new microsite can begin with */
export const listAvailableCmsTemplates = (at: At) =>
  read<{ templates?: Row[] }>('/cms/cmstemplate/listAvailable', undefined, at)
