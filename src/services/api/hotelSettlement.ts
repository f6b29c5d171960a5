/*
 * Handles a hotel's handovers and its settlements with two parallel sets of calls: preview,
 * create, list, look up, then act on one by its id. Both create calls pass their data through
 * `withRequestId` and add the `slow` option, which the other calls here do without. Exports return
 * URLs for the caller to use.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'
import { withRequestId } from './requestId.ts'

// Handover to a hotel, and settlement with it

export const previewHotelHandover = (query: Params, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>('/hotel/handover/preview', query, at)
/**
 * `slow` takes the options place before `at`; the third argument must stay `undefined` so that
 * both land where `apiPost` expects them.
 */
export const createHotelHandover = (data: Params, at: At) =>
  apiPost('/hotel/handover/create', withRequestId('mob_ho', data), undefined, slow, at)
export const listHotelHandovers = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>('/hotel/handover/list', query, at)
export const getHotelHandover = (id: string, at: At) =>
  read<{ result?: Row; data?: Row }>(p`/hotel/handover/info/${id}`, undefined, at)
/**
 * The id stands in the middle of this path, not at its end as in the info call.
 */
export const listHotelHandoverChanges = (id: string, at: At) =>
  read<{ list?: Row[]; result?: Row[]; changes?: Row[] }>(p`/hotel/handover/${id}/changes`, undefined, at)
/**
 * Sends the id alone; nothing else about the handover can be changed through this call.
 */
export const markHotelHandoverSent = (id: string, at: At) =>
  apiPost('/hotel/handover/markSent', {}, { id }, at)
export const acknowledgeHotelHandover = (id: string, at: At) =>
  apiPost('/hotel/handover/acknowledge', {}, { id }, at)

export const previewHotelSettlement = (query: Params, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>('/hotel/settlement/preview', query, at)
export const createHotelSettlement = (data: Params, at: At) =>
  apiPost('/hotel/settlement/create', withRequestId('mob_st', data), undefined, slow, at)
export const listHotelSettlements = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>('/hotel/settlement/list', query, at)
export const getHotelSettlement = (id: string, at: At) =>
  read<{ result?: Row; data?: Row }>(p`/hotel/settlement/info/${id}`, undefined, at)
export const resolveHotelSettlementDifference = (data: Params, at: At) =>
  apiPost('/hotel/settlement/resolveDifference', data, undefined, at)
export const reconcileHotelSettlement = (id: string, at: At) =>
  apiPost('/hotel/settlement/reconcile', {}, { id }, at)
export const confirmHotelSettlement = (id: string, at: At) =>
  apiPost('/hotel/settlement/confirm', {}, { id }, at)

/**
 * These strings are the last segment of the path itself, so renaming one changes the address that
 * is requested.
 */
type HandoverExport = 'exportRoster' | 'exportRoomLedger' | 'exportChanges'
/**
 * For id 7 and `exportRoster` the path is /hotel/handover/7/exportRoster.
 */
export const handoverExportUrl = (id: string, what: HandoverExport) =>
  buildApiUrl(p`/hotel/handover/${id}/${what}`)
/**
 * Passes through `buildApiUrl`, while the bill's address below stays a bare path.
 */
export const settlementExportUrl = (id: string) => buildApiUrl(p`/hotel/settlement/${id}/export`)
/** Takes the hotel's bill, and compares it room by room. */
export const settlementBillUrl = (id: string) => p`/hotel/settlement/importBill?id=${id}`
