/*
 * Sends the requests behind badge printing. An order can be tested against the rules to see which
 * template it would get, prints are saved as records that are then confirmed or cancelled, and a
 * PDF is made by an export job that can be looked up, retried, cancelled and downloaded. These
 * steps are tied together only by the ids that the caller passes on; nothing here keeps state or
 * checks their order.
 */
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Badges: who gets one, their templates and rules, records of what was printed, and PDF exports
type Rows = { list?: Params[] }
/**
 * Rows one page at a time, under `page`, where `Rows` has them directly under `list`. Both fields
 * are optional, so a reply without them still fits the type.
 */
type Paged = { page?: PageResult<Params> }

/** Orders with the state of their badge. Some servers send the rows beside `code`. */
export const listApplyOrdersForPrint = (query: Params, at: At) =>
  read<Paged & PageResult<Params>>('/activity/activityuserapplyorder/printList', query, at)

export const listBadgePrintTemplates = (activityId: string, at: At) =>
  read<Rows>('/activity/activitybadgeprinttemplate/all', { activityId }, at)
/**
 * The id ends the path here, but for publishing it stands before the verb. Records and exports put
 * it before the verb too, so don't copy one path for another.
 */
export const setDefaultBadgePrintTemplate = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprinttemplate/default/${id}`, {}, undefined, at)
export const publishBadgePrintTemplate = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprinttemplate/${id}/publish`, {}, undefined, at)

export const listBadgePrintRecords = (query: Params, at: At) =>
  read<Paged>('/activity/activitybadgeprintrecord/list', query, at)
export const getBadgePrintRecord = (id: string, at: At) =>
  read<{ record?: Params }>(p`/activity/activitybadgeprintrecord/info/${id}`, undefined, at)
export const saveBadgePrintRecord = (data: Params, at: At) =>
  apiPost('/activity/activitybadgeprintrecord/save', data, undefined, at)
export const confirmBadgePrintRecord = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprintrecord/${id}/confirm`, {}, undefined, at)
export const cancelBadgePrintRecord = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprintrecord/${id}/cancel`, {}, undefined, at)
/**
 * Concerns one item, not a whole record as confirming and cancelling do, and sends its id in the
 * body with the reason.
 */
export const voidBadgePrintItems = (data: { itemId: string; voidReason: string }, at: At) =>
  apiPost('/activity/activitybadgeprintrecord/item/void', data, undefined, at)

/**
 * `object` also accepts values of an interface without an index signature. The reply has no type
 * here; a job's state is read through the list or info call.
 */
export const createBadgePdfExport = (data: object, at: At) =>
  apiPost('/activity/activitybadgeprintexport/pdf', data, undefined, at)
export const listBadgePrintExports = (query: Params, at: At) =>
  read<Paged>('/activity/activitybadgeprintexport/list', query, at)
export const getBadgePrintExport = (id: string, at: At) =>
  read<{ job?: Params }>(p`/activity/activitybadgeprintexport/info/${id}`, undefined, at)
/**
 * Takes the id of an existing job and an empty body, so the export's settings can't be changed on
 * the way.
 */
export const retryBadgePrintExport = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprintexport/${id}/retry`, {}, undefined, at)
export const cancelBadgePrintExport = (id: string, at: At) =>
  apiPost(p`/activity/activitybadgeprintexport/${id}/cancel`, {}, undefined, at)
/** The finished PDF itself, not an address that leads to it */
export const badgePdfDownloadUrl = (id: string) =>
  buildApiUrl(p`/activity/activitybadgeprintexport/download/${id}`, { direct: 0 })

/**
 * Asks by activity alone and expects plain rows, while the list call below takes a free query and
 * may answer with a page or plain rows.
 */
export const listAllBadgePrintRules = (activityId: string, at: At) =>
  read<Rows>('/activity/activitybadgeprintrule/all', { activityId }, at)
export const listBadgePrintRules = (query: Params, at: At) =>
  read<Paged & Rows>('/activity/activitybadgeprintrule/list', query, at)
export const getBadgePrintRule = (id: string, at: At) =>
  read<{ rule?: Params }>(p`/activity/activitybadgeprintrule/info/${id}`, undefined, at)
/**
 * Saving and updating are separate endpoints with the same loose type, so the caller has to pick
 * the right one.
 */
export const saveBadgePrintRule = (data: object, at: At) =>
  apiPost('/activity/activitybadgeprintrule/save', data, undefined, at)
export const updateBadgePrintRule = (data: object, at: At) =>
  apiPost('/activity/activitybadgeprintrule/update', data, undefined, at)
/**
 * The ids are the whole body, as a bare array.
 */
export const deleteBadgePrintRules = (ids: string[], at: At) =>
  apiPost('/activity/activitybadgeprintrule/delete', ids, undefined, at)
/** Which template an order would get */
export const testMatchBadgePrintRule = (query: { activityId: string; applyOrderId: string }, at: At) =>
  read<{ result?: Params }>('/activity/activitybadgeprintrule/test-match', query, at)
