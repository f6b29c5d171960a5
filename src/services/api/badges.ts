import { apiGet, apiPost, p, type At, type Params } from '../request.ts'

// Badge templates, records of what was printed, and PDF exports

export const listBadgePrintTemplates = (activityId: string, at?: At) =>
  apiGet('/activity/activitybadgeprinttemplate/all', { activityId }, at)
export const setDefaultBadgePrintTemplate = (id: string, at?: At) =>
  apiPost(p`/activity/activitybadgeprinttemplate/default/${id}`, {}, undefined, at)
export const publishBadgePrintTemplate = (id: string, at?: At) =>
  apiPost(p`/activity/activitybadgeprinttemplate/${id}/publish`, {}, undefined, at)
export const listBadgePrintRecords = (query: Params, at?: At) =>
  apiGet('/activity/activitybadgeprintrecord/list', query, at)
export const saveBadgePrintRecord = (data: Params, at?: At) =>
  apiPost('/activity/activitybadgeprintrecord/save', data, undefined, at)
export const listBadgePrintExports = (query: Params, at?: At) =>
  apiGet('/activity/activitybadgeprintexport/list', query, at)
export const getBadgePrintExport = (id: string, at?: At) =>
  apiGet(p`/activity/activitybadgeprintexport/info/${id}`, undefined, at)
export const retryBadgePrintExport = (id: string, at?: At) =>
  apiPost(p`/activity/activitybadgeprintexport/${id}/retry`, {}, undefined, at)
export const cancelBadgePrintExport = (id: string, at?: At) =>
  apiPost(p`/activity/activitybadgeprintexport/${id}/cancel`, {}, undefined, at)
