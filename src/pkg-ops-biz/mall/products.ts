import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr, yuan } from '@/services/format/number.ts'
import { countOf, isOne, textOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'

/** What the shop sells, as its list shows it. Prices in yuan. */
export type MallProduct = ReturnType<typeof toMallProduct>

export function toMallProduct(row: Row) {
  // Also stands in for a missing `priceMax`, so a row with just a `priceMin` of 10 reads ¥10.00
  // and not a range.
  const low = toNumberOr(row.priceMin, 0)
  return {
    id: normalizeId(row.id),
    categoryId: normalizeId(row.categoryId),
    name: textOf(row.name) || '未命名商品',
    subtitle: textOf(row.subtitle),
    coverUrl: forceHttpsOss(textOf(row.coverUrl)),
    isOnSale: isOne(row.status),
    low,
    high: toNumberOr(row.priceMax, low),
    memberPrice: toNumberOr(row.memberPriceMin, undefined),
    /** Undefined where the list doesn't tell: the SKUs do */
    stock: toNumberOr(row.totalStock ?? row.stock, undefined),
    sales: countOf(row.displaySalesCount ?? row.salesCount),
    skuCount: undefined as number | undefined,
  }
}

export type MallSku = ReturnType<typeof toMallSku>

export function toMallSku(row: Row) {
  const [stock, locked] = [countOf(row.stock), countOf(row.lockedStock)]
  return {
    id: normalizeId(row.id),
    name: textOf(row.specName) || textOf(row.skuCode) || '默认规格',
    code: textOf(row.skuCode),
    price: countOf(row.price),
    isOn: isOne(row.status),
    stock,
    locked,
    free: Math.max(0, stock - locked),
    sales: countOf(row.salesCount),
  }
}

export const sumOf = (skus: readonly MallSku[], name: 'stock' | 'locked') =>
  skus.reduce((sum, sku) => sum + sku[name], 0)

/** Its SKUs know better than the list did. */
export function withSkus(product: MallProduct, skus: readonly MallSku[]): MallProduct {
  // Without SKUs the list's figures stay. `Math.min()` of nothing would give Infinity as the low
  // price.
  if (!skus.length) return product
  // SKUs that are off sale count too: neither the range nor the stock looks at `isOn`.
  const prices = skus.map(({ price }) => price)
  const [low, high] = [Math.min(...prices), Math.max(...prices)]
  return { ...product, low, high, stock: sumOf(skus, 'stock'), skuCount: skus.length }
}

export const mallProductPriceText = ({ low, high }: MallProduct) =>
  `${yuan(low)}${high > low ? ` ~ ${yuan(high)}` : ''}`

/**
 * A stock of 0 is a known figure and is shown; just undefined asks staff to look at the SKUs.
 */
export const mallProductStockText = ({ stock }: MallProduct) =>
  stock === undefined ? '点查 SKU 库存' : `总库存 ${stock}`

// ---------- Categories ----------

export type MallCategory = ReturnType<typeof toMallCategory>

export const toMallCategory = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name) || '未命名分类',
  imageUrl: forceHttpsOss(textOf(row.iconUrl)),
  sort: toNumberOr(row.sort, 0),
  isOn: isOne(row.status, 1),
})
