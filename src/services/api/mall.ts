/*
 * Runs a tenant's gift mall: orders, products with their stock, categories, settings and banners.
 * Lookups go through `read` with one of three private reply types, which differ in where the rows
 * may sit. Changes go through `apiPost`, with data as the body or, for small actions on one
 * record, as parameters beside an empty body.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// The gift mall of a tenant

interface Rows {
  page?: PageResult<Row>
}
/**
 * For replies with a single record, under either key. Both are optional, so callers need a
 * fallback.
 */
interface One {
  result?: Row
  data?: Row
}
/**
 * For short lists that come without paging.
 */
interface Few {
  list?: Row[]
  data?: Row[]
}

export const listMallOrders = (query: Params, at: At) => read<Rows>('/mall/order/list', query, at)
/**
 * Adds `stats` to the two usual keys, so there are three places to look.
 */
export const getMallOrderStats = (at: At) => read<One & { stats?: Row }>('/mall/order/stats', undefined, at)
/** The order alone, or as `order` beside its `items` and `logs` */
export const getMallOrder = (id: string, at: At) => read<One>(p`/mall/order/info/${id}`, undefined, at)
export const shipMallOrder = (data: Params, at: At) => apiPost('/mall/order/ship', data, undefined, at)
export const updateMallOrderShipping = (data: Params, at: At) =>
  apiPost('/mall/order/update-shipping', data, undefined, at)
export const closeMallOrder = (id: string, at: At) => apiPost('/mall/order/close', {}, { id }, at)
export const remarkMallOrder = (data: Params, at: At) => apiPost('/mall/order/remark', data, undefined, at)
/**
 * Picks out `status` and `key` alone; other filters must be added both here and in the URL. Unlike
 * the hotel exports, it sets no page or limit.
 */
export const buildMallOrderExportUrl = ({ status, key }: { status?: string; key?: string }) =>
  buildApiUrl('/mall/order/export', { status, key })

export const listMallProducts = (query: Params, at: At) => read<Rows>('/mall/product/list', query, at)
/** `product` beside its `skus` */
export const getMallProduct = (id: string, at: At) => read<One>(p`/mall/product/info/${id}`, undefined, at)
export const saveMallProduct = (data: Params, at: At) => apiPost('/mall/product/save', data, undefined, at)
export const deleteMallProducts = (ids: string[], at: At) =>
  apiPost('/mall/product/delete', ids, undefined, at)
/**
 * Sends id and status as parameters, so product data can't be changed along with them.
 */
export const updateMallProductStatus = (id: string, status: number, at: At) =>
  apiPost('/mall/product/status', {}, { id, status }, at)
/**
 * Addresses a SKU endpoint, not the product's, so a stock change needs no full product save.
 */
export const adjustMallSkuStock = (data: Params, at: At) =>
  apiPost('/mall/sku/adjust-stock', data, undefined, at)

/**
 * Takes no query, so filtering is left to the caller.
 */
export const listMallCategories = (at: At) => read<Few>('/mall/category/list', undefined, at)
export const saveMallCategory = (data: Params, at: At) => apiPost('/mall/category/save', data, undefined, at)
export const deleteMallCategories = (ids: string[], at: At) =>
  apiPost('/mall/category/delete', ids, undefined, at)

export const getMallConfig = (at: At) => read<One>('/mall/config/info', undefined, at)
export const saveMallConfig = (data: Params, at: At) => apiPost('/mall/config/save', data, undefined, at)
export const listMallBanners = (at: At) => read<Few>('/mall/banner/list', undefined, at)
export const saveMallBanner = (data: Params, at: At) => apiPost('/mall/banner/save', data, undefined, at)
export const deleteMallBanners = (ids: string[], at: At) => apiPost('/mall/banner/delete', ids, undefined, at)
