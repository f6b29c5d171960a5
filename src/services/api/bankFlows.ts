import type { Row } from '../format/record.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, read } from './options.ts'

// What moved on an account's bank accounts, and the settle sheets and transfers it's booked on. "ALL" stands for all
// accounts; whatever concerns one flow takes that flow's own

export const listPriceWaters = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/price/pricewater/list', inTenant(query, at), exactTenant(at))
export const listSettlePriceLogsByWater = (priceWaterId: string, at: At) =>
  read<{ result?: Row[] }>(
    '/activity/activitysettlepricelog/findByPriceWaterId',
    { priceWaterId },
    exactTenant(at),
  )
export const listTransformLogsByWater = (priceWaterId: string, at: At) =>
  read<{ result?: Row[] }>('/price/pricetransformlog/findByPriceWaterId', { priceWaterId }, exactTenant(at))
/** The settle sheet that a flow most likely pays */
export const suggestPriceWaterMatch = (id: string, at: At) =>
  read<{ hasMatch?: boolean; match?: Row }>('/price/pricewater/suggestMatch', { id }, exactTenant(at))
/** Registers a receipt or a payment. */
export const quickConfirmPriceWaterMatch = (data: Params, at: At) =>
  apiPost('/price/pricewater/quickConfirmMatch', data, undefined, exactTenant(at))
