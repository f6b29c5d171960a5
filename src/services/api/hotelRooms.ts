/*
 * Covers room numbers, the assignment of guests to them, assignment tags and stay events. Lookups
 * use `read` and changes use `apiPost`; the status change and the batch assignments first pass
 * their data through `withRequestId`. The export URLs keep the caller's filters but replace the
 * paging.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'
import { withRequestId } from './requestId.ts'

// Room numbers, and who sleeps where

export const listHotelRoomNumbers = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>('/hotel/hotelactivityroomnumber/list', query, at)
export const saveHotelRoomNumbers = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomnumber/save', data, undefined, at)
/**
 * The prefix differs from those of the three batch calls below, so keep it distinct when adding
 * another.
 */
export const updateHotelRoomNumberStatus = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomnumber/status', withRequestId('mob_rn_st', data), undefined, at)
/**
 * The array itself is the body, not an object with an `ids` key.
 */
export const deleteHotelRoomNumbers = (ids: string[], at: At) =>
  apiPost('/hotel/hotelactivityroomnumber/delete', ids, undefined, at)
export const batchAssignHotelRoomNumbers = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomnumber/batchAssign', withRequestId('mob_rnb', data), undefined, at)
export const assignHotelRoomNumbersMultiOrderBatch = (data: Params, at: At) =>
  apiPost(
    '/hotel/hotelactivityroomnumber/assignMultiOrderBatch',
    withRequestId('mob_mo', data),
    undefined,
    at,
  )
export const assignHotelRoomNumberBatch = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomnumber/assignBatch', withRequestId('mob_batch', data), undefined, at)

export const listHotelRoomAssigns = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>('/hotel/hotelactivityroomassign/list', query, at)
/**
 * The id is part of the path here, so it goes through the `p` tag, which receives it apart from
 * the fixed text. A plain template string would merge the two before `p` could treat the value.
 */
export const listHotelRoomAssignsByOrder = (orderId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(
    p`/hotel/hotelactivityroomassign/listByOrderId/${orderId}`,
    undefined,
    at,
  )
export const getHotelRoomAssignReconcile = (query: Params, at: At) =>
  read<{ reconcile?: Row; result?: Row; data?: Row }>('/hotel/hotelactivityroomassign/reconcile', query, at)
/**
 * Rows may come paged under `page` or as a bare array under `list` or `result`, so a caller that
 * reads only `page` can miss them.
 */
export const listHotelRoomAssignReconcileDetails = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[]; result?: Row[] }>(
    '/hotel/hotelactivityroomassign/reconcile/details',
    query,
    at,
  )
export const changeHotelRoomAssign = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomassign/change', data, undefined, at)
/**
 * Cancelling needs just the assignment's id, sent beside an empty body, whereas a change sends its
 * data as the body.
 */
export const cancelHotelRoomAssign = (id: string, at: At) =>
  apiPost('/hotel/hotelactivityroomassign/cancel', {}, { id }, at)

export const findHotelAssignTagsByActivity = (activityId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(
    p`/hotel/hotelassigntag/findByActivityId/${activityId}`,
    undefined,
    at,
  )
export const saveHotelAssignTag = (data: Params, at: At) =>
  apiPost('/hotel/hotelassigntag/save', data, undefined, at)
export const deleteHotelAssignTag = (ids: string[], at: At) =>
  apiPost('/hotel/hotelassigntag/delete', ids, undefined, at)

export const listHotelStayEventsByOrder = (orderId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(p`/hotel/stay-events/byOrder/${orderId}`, undefined, at)
export const listHotelStayEventsByRoomNumber = (roomNumberId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(p`/hotel/stay-events/byRoomNumber/${roomNumberId}`, undefined, at)

/**
 * Order matters in the spread: `page` and `limit` come last and win. A query with page 2 and limit
 * 20 leaves as page 1 and limit 999,999, its other filters intact.
 */
export const hotelRoomNumberExportUrl = (query: Params) =>
  buildApiUrl('/hotel/hotelactivityroomnumber/export', { ...query, page: 1, limit: 999_999 })
export const hotelRoomAssignExportUrl = (query: Params) =>
  buildApiUrl('/hotel/hotelactivityroomassign/export', { ...query, page: 1, limit: 999_999 })
