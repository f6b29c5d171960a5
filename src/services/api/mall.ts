import type { Row } from '../format/record.ts'
import { apiGet, apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { silent } from './options.ts'

// The gift mall of a tenant

interface Rows {
  page?: PageResult<Row>
}
interface One {
  result?: Row
  data?: Row
}
interface Few {
  list?: Row[]
  data?: Row[]
}

export const listMallOrders = (query: Params, at?: At) => apiGet<Rows>('/mall/order/list', query, silent, at)
export const getMallOrderStats = (at?: At) =>
  apiGet<One & { stats?: Row }>('/mall/order/stats', undefined, silent, at)
/** The order alone, or as `order` beside its `items` and `logs` */
export const getMallOrder = (id: string, at?: At) =>
  apiGet<One>(p`/mall/order/info/${id}`, undefined, silent, at)
export const shipMallOrder = (data: Params, at?: At) => apiPost('/mall/order/ship', data, undefined, at)
export const updateMallOrderShipping = (data: Params, at?: At) =>
  apiPost('/mall/order/update-shipping', data, undefined, at)
export const closeMallOrder = (id: string, at?: At) => apiPost('/mall/order/close', {}, { id }, at)
export const remarkMallOrder = (data: Params, at?: At) => apiPost('/mall/order/remark', data, undefined, at)
export const buildMallOrderExportUrl = ({ status, key }: { status?: string; key?: string }) =>
  buildApiUrl('/mall/order/export', { status, key })

export const listMallProducts = (query: Params, at?: At) =>
  apiGet<Rows>('/mall/product/list', query, silent, at)
/** `product` beside its `skus` */
export const getMallProduct = (id: string, at?: At) =>
  apiGet<One>(p`/mall/product/info/${id}`, undefined, silent, at)
export const saveMallProduct = (data: Params, at?: At) => apiPost('/mall/product/save', data, undefined, at)
export const deleteMallProducts = (ids: string[], at?: At) =>
  apiPost('/mall/product/delete', ids, undefined, at)
export const updateMallProductStatus = (id: string, status: number, at?: At) =>
  apiPost('/mall/product/status', {}, { id, status }, at)
export const adjustMallSkuStock = (data: Params, at?: At) =>
  apiPost('/mall/sku/adjust-stock', data, undefined, at)

export const listMallCategories = (at?: At) => apiGet<Few>('/mall/category/list', undefined, silent, at)
export const saveMallCategory = (data: Params, at?: At) => apiPost('/mall/category/save', data, undefined, at)
export const deleteMallCategories = (ids: string[], at?: At) =>
  apiPost('/mall/category/delete', ids, undefined, at)

export const getMallConfig = (at?: At) => apiGet<One>('/mall/config/info', undefined, silent, at)
export const saveMallConfig = (data: Params, at?: At) => apiPost('/mall/config/save', data, undefined, at)
export const listMallBanners = (at?: At) => apiGet<Few>('/mall/banner/list', undefined, silent, at)
export const saveMallBanner = (data: Params, at?: At) => apiPost('/mall/banner/save', data, undefined, at)
export const deleteMallBanners = (ids: string[], at?: At) =>
  apiPost('/mall/banner/delete', ids, undefined, at)
