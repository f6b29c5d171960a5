import type { Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { silent } from './options.ts'

/** Rows may lack the long introductions; the record has them. */
export const listMerchants = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>('/merchant/merchant/list', query, silent, at)
export const getMerchant = (id: string, at?: At) =>
  apiGet<{ merchant?: Row; data?: Row }>(p`/merchant/merchant/info/${id}`, undefined, silent, at)
export const saveMerchant = (data: Params, at?: At) => apiPost('/merchant/merchant/save', data, undefined, at)
export const updateMerchant = (data: Params, at?: At) =>
  apiPost('/merchant/merchant/update', data, undefined, at)
export const deleteMerchant = (ids: string[], at?: At) =>
  apiPost('/merchant/merchant/delete', ids, undefined, at)

// How the list of exhibitors looks on the attendee site
export const getMerchantTemplate = (activityId: string, at?: At) =>
  apiGet<{ merchantTemplate?: string }>(
    p`/merchant/merchant/getMerchantTemplate/${activityId}`,
    undefined,
    silent,
    at,
  )
export const updateMerchantTemplate = (activityId: string, merchantTemplate: string, at?: At) =>
  apiPost<{ merchantTemplate?: string }>(
    '/merchant/merchant/updateMerchantTemplate',
    { activityId, merchantTemplate },
    undefined,
    at,
  )
