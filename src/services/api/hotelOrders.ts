/*
 * Turns each action on hotel orders into one request: lookups go through `read`, changes through
 * `apiPost` or `apiUpload`, and the helper's result is handed back untouched. The export sends
 * nothing and only builds a URL. It spreads the caller's query first and then sets page 1 and
 * limit 999,999, so paging left over from a list on screen, say page 3 of 20 rows, doesn't narrow
 * the file.
 */
import type { Row } from '../format/record.ts'
import { apiUpload } from '../files.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { asksChannel, read } from './options.ts'

export const listHotelOrders = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/hotel/hotelorder/list', query, at)
/**
 * The row may sit under any of three optional keys. The type argument checks nothing at run time,
 * so callers look under each and allow for none.
 */
export const getHotelOrderStatistics = (query: Params, at: At) =>
  read<{ statistics?: Row; result?: Row; data?: Row }>('/hotel/hotelorder/statistics', query, at)
export const getHotelOrderBookingSummary = (query: Params, at: At) =>
  read<{ summary?: Row; result?: Row; data?: Row }>('/hotel/hotelorder/bookingSummary', query, at)
export const getHotelOrder = (id: string, at: At) =>
  read<{ hotelOrder?: Row; data?: Row }>(p`/hotel/hotelorder/info/${id}`, undefined, at)

export const createHotelOrder = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/createOrder', data, undefined, at)
export const createAndAssignHotelOrder = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/createAndAssign', data, undefined, at)
export const updateHotelOrderDetail = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/updateDetail', data, undefined, at)
export const updateHotelOrderContact = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/updateContact', data, undefined, at)
export const updateHotelOrderInvoice = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/updateInvoice', data, undefined, at)
/**
 * Posts plain data and takes no `File`, unlike the credit upload below.
 */
export const uploadHotelOrderInvoice = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/uploadInvoice', data, undefined, at)
export const uploadHotelOrderCredit = (id: string, file: File, at: At) =>
  apiUpload('/hotel/hotelorder/uploadCredit', file, undefined, { id }, at)

/**
 * The id goes in the third argument and the body stays empty; the two places aren't
 * interchangeable.
 */
export const cancelHotelOrder = (orderId: string, at: At) =>
  apiPost('/hotel/hotelorder/cancel', {}, { orderId }, at)
export const deleteHotelOrder = (ids: string[], at: At) =>
  apiPost('/hotel/hotelorder/delete', ids, undefined, at)
/**
 * The type accepts either identifier, both or neither, so the caller has to make sure that the
 * order is identified.
 */
export const syncHotelOrderWechatPay = (order: { id?: string; orderSn?: string }, at: At) =>
  apiPost('/hotel/hotelorder/syncWechatPay', {}, order, asksChannel, at)
export const batchSyncHotelOrderWechatPay = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/batchSyncWechatPay', data, undefined, at)
export const refundHotelOrder = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/refundOrder', data, undefined, at)
export const refuseHotelOrderRefund = (data: Params, at: At) =>
  apiPost('/hotel/hotelorder/refuseRefund', data, undefined, at)

/** `plane`: joined with who is picked up and dropped off */
export const hotelOrderExportUrl = (query: Params, plane: boolean) =>
  buildApiUrl(`/hotel/hotelorder/export${plane ? 'plane' : ''}`, { ...query, page: 1, limit: 999_999 })
