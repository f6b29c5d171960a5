import type { Row } from '../format/record.ts'
import { apiGet, apiPost, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, silent } from './options.ts'

// What moved on an account's bank accounts, and the settle sheets and transfers it's booked on. "ALL" stands for all
// accounts; whatever concerns one flow takes that flow's own

export const listPriceWaters = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>('/price/pricewater/list', inTenant(query, at), silent, exactTenant(at))
export const listSettlePriceLogsByWater = (priceWaterId: string, at?: At) =>
  apiGet<{ result?: Row[] }>(
    '/activity/activitysettlepricelog/findByPriceWaterId',
    { priceWaterId },
    silent,
    exactTenant(at),
  )
export const listTransformLogsByWater = (priceWaterId: string, at?: At) =>
  apiGet<{ result?: Row[] }>(
    '/price/pricetransformlog/findByPriceWaterId',
    { priceWaterId },
    silent,
    exactTenant(at),
  )
/** The settle sheet that a flow most likely pays */
export const suggestPriceWaterMatch = (id: string, at?: At) =>
  apiGet<{ hasMatch?: boolean; match?: Row }>(
    '/price/pricewater/suggestMatch',
    { id },
    silent,
    exactTenant(at),
  )
/** Registers a receipt or a payment. */
export const quickConfirmPriceWaterMatch = (data: Params, at?: At) =>
  apiPost('/price/pricewater/quickConfirmMatch', data, undefined, exactTenant(at))
