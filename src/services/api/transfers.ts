/*
 * Lists, saves and pays transfers, and keeps the counterparties they refer to. The two
 * account-wide lists use `at` twice: `inTenant` works it into the query, `exactTenant` into the
 * request's options. Calls about a single transfer pass it through `exactTenant` alone, so the
 * caller must hand over that transfer's account, not the one chosen for the list.
 */
import type { Row } from '../format/record.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, read } from './options.ts'

// Money advanced for a counterparty, or held for it. "ALL" stands for all accounts; whatever concerns one transfer takes
// that transfer's own

export const listPriceTransforms = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/price/pricetransform/list', inTenant(query, at), exactTenant(at))
export const listTransformLogs = (priceTransformId: string, at: At) =>
  read<{ result?: Row[] }>(
    '/price/pricetransformlog/findByPriceTransformId',
    { priceTransformId },
    exactTenant(at),
  )
export const savePriceTransform = (data: Params, at: At) =>
  apiPost('/price/pricetransform/save', data, undefined, exactTenant(at))
export const updatePriceTransform = (data: Params, at: At) =>
  apiPost('/price/pricetransform/update', data, undefined, exactTenant(at))

/**
 * The direction of the money lies in `type`, not in the name `pay`: a receipt is posted through
 * the same call with 1.
 */
interface TransformPayment {
  repeatToken: string
  id: string
  /** 0: paid out, 1: received */
  type: 0 | 1
  price: number
  priceBankId: string
  payTime: string
  remarks: string
}
export const payPriceTransform = (data: TransformPayment, at: At) =>
  apiPost('/price/pricetransform/pay', data, undefined, exactTenant(at))

/**
 * There is no filter to pass, but `inTenant` still needs a query to work on, hence the empty
 * object.
 */
export const listTransformUnits = (at: At) =>
  read<{ result?: Row[] }>('/price/pricetransformunit/findAll', inTenant({}, at), exactTenant(at))
/** `result`: the new counterparty's id */
export const saveTransformUnit = (data: { repeatToken: string; name: string; appid: string }, at: At) =>
  apiPost<{ result?: unknown }>('/price/pricetransformunit/save', data, undefined, exactTenant(at))
