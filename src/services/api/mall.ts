import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// The gift mall of a tenant

export const listMallOrders = (query: Params, at?: At) => apiGet('/mall/order/list', query, silent, at)
export const getMallOrderStats = (at?: At) => apiGet('/mall/order/stats', undefined, silent, at)
export const getMallOrder = (id: string, at?: At) => apiGet(p`/mall/order/info/${id}`, undefined, silent, at)
export const shipMallOrder = (data: Params, at?: At) => apiPost('/mall/order/ship', data, undefined, at)
export const updateMallOrderShipping = (data: Params, at?: At) =>
  apiPost('/mall/order/update-shipping', data, undefined, at)
export const closeMallOrder = (id: string, at?: At) => apiPost('/mall/order/close', {}, { id }, at)
export const remarkMallOrder = (data: Params, at?: At) => apiPost('/mall/order/remark', data, undefined, at)

export const listMallProducts = (query: Params, at?: At) => apiGet('/mall/product/list', query, silent, at)
export const getMallProduct = (id: string, at?: At) =>
  apiGet(p`/mall/product/info/${id}`, undefined, silent, at)
export const updateMallProductStatus = (id: string, status: number, at?: At) =>
  apiPost('/mall/product/status', {}, { id, status }, at)
export const adjustMallSkuStock = (data: Params, at?: At) =>
  apiPost('/mall/sku/adjust-stock', data, undefined, at)

export const getMallConfig = (at?: At) => apiGet('/mall/config/info', undefined, silent, at)
export const saveMallConfig = (data: Params, at?: At) => apiPost('/mall/config/save', data, undefined, at)
