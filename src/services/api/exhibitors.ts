import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

export const listMerchants = (query: Params, at?: At) => apiGet('/merchant/merchant/list', query, silent, at)
export const getMerchant = (id: string, at?: At) =>
  apiGet(p`/merchant/merchant/info/${id}`, undefined, silent, at)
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
  apiPost('/merchant/merchant/updateMerchantTemplate', { activityId, merchantTemplate }, undefined, at)
