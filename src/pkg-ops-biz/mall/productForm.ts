/*
 * Carries a product between the backend's record, the form and the request. `toProductForm` makes
 * text fields out of the record, `productFault` gives the first thing wrong with them or an empty
 * string, `skuClash` compares them with what has changed on the server, and `productBody` turns
 * them back into numbers. Unsaved SKUs carry a made-up id with a prefix, which `keyOfSku`
 * recognises and `skuBody` leaves out of the request.
 */
import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2, toNumberOr, twoDigits } from '@/services/format/number.ts'
import { countOf, isOne, listOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { figureText } from './shop.ts'

/** A product as it is written: numbers as they are typed. */
export type ProductForm = ReturnType<typeof toProductForm>
export type SkuForm = ReturnType<typeof toSkuForm>

/** As the backend has them */
export interface ProductRecord {
  product: Row
  skus: Row[]
}

/** A list, its JSON text, or addresses between commas: each picture once. */
export function parseImageUrlList(value: unknown): string[] {
  const entries = listOf(value) ?? (typeof value === 'string' ? value.split(',') : [])
  // Duplicates are dropped after the addresses have been rewritten, so two that become the same
  // count once. The order of first appearance is kept.
  return [...new Set(entries.map((entry) => forceHttpsOss(textOf(entry || ''))).filter(Boolean))]
}

/** "SKU01"; the seed keeps codes of different products apart. */
export function makeSkuCode(index: number, seed = '') {
  // Only letters and digits count, and the last four are used: a seed ending in 4321 gives
  // "SKU432101" for the first SKU.
  const mark = seed.replace(/[^a-z\d]/gi, '').slice(-4)
  return `SKU${mark.toUpperCase()}${twoDigits(Math.max(1, index + 1))}`
}

const NEW = 'new-'
/**
 * Kept outside the forms, so that two unsaved SKUs don't share an id, even across products.
 */
let lastNew = 0
/** One that isn't saved yet is known by what it says: saved meanwhile, it's the same. */
export const keyOfSku = ({ id }: { id?: unknown }) => (textOf(id).startsWith(NEW) ? '' : id)

/**
 * A missing code is made from the position, a missing stock becomes "0", and a missing status
 * counts as switched on.
 */
function toSkuForm(row: Row, index: number) {
  const { skuCode, specName, specJson, imageUrl } = textsOf(
    row,
    'skuCode',
    'specName',
    'specJson',
    'imageUrl',
  )
  return {
    id: normalizeId(row.id) || `${NEW}${++lastNew}`,
    skuCode: skuCode || makeSkuCode(index),
    specName,
    specJson,
    imageUrl: forceHttpsOss(imageUrl),
    price: figureText(row.price),
    memberPrice: figureText(row.memberPrice),
    stock: figureText(row.stock, '0'),
    lockedStock: countOf(row.lockedStock),
    isOn: toNumberOr(row.status, 1) !== 0,
  }
}
export const newSkuForm = (index = 0, seed = '') =>
  toSkuForm({ skuCode: makeSkuCode(index, seed), specName: index ? '' : '标准规格', stock: 100 }, index)

/** The last digits of the time */
export const skuSeed = () => String(Date.now())

/**
 * A product without SKUs still gets one to fill in, since `productFault` refuses an empty list.
 */
export function toProductForm({ product, skus }: ProductRecord) {
  return {
    ...textsOf(product, 'name', 'subtitle'),
    categoryId: normalizeId(product.categoryId),
    coverUrl: forceHttpsOss(textOf(product.coverUrl)),
    gallery: parseImageUrlList(product.imageUrls),
    detailHtml: String(product.detailHtml ?? ''),
    virtualSales: figureText(product.virtualSalesCount, '0'),
    sort: figureText(product.sort, '0'),
    isOnSale: isOne(product.status),
    skus: skus.length ? skus.map(toSkuForm) : [newSkuForm()],
  }
}
/**
 * The SKUs are replaced because `toProductForm` makes its own without a seed, and every new
 * product would then start with "SKU01".
 */
export const newProductForm = (categoryId = ''): ProductForm => ({
  ...toProductForm({ product: { categoryId, status: 1 }, skus: [] }),
  skus: [newSkuForm(0, skuSeed())],
})

const wholeOf = (text: string) => readNumber(text, { whole: true })
const isCount = (value: number | null) => value !== null && value >= 0
/** Null when nothing was typed */
const yuanOf = (text: string) => {
  const yuan = readNumber(text)
  return yuan === null ? null : round2(yuan)
}
const skuCodeOf = ({ skuCode }: SkuForm, index: number) => skuCode.trim() || makeSkuCode(index)

/**
 * Price and stock are null when they can't be read, and null compares like 0. The two comparisons
 * below are only reached by `find` after the checks for valid numbers, so the order of the entries
 * matters.
 */
function skuFault(sku: SkuForm, index: number, all: SkuForm[]): string {
  const [price, memberPrice, stock] = [yuanOf(sku.price), yuanOf(sku.memberPrice), wholeOf(sku.stock)]
  const code = skuCodeOf(sku, index)
  // Only earlier SKUs are looked at, so the later of two equals is reported. Codes are compared as
  // they would be sent: a blank second one counts as "SKU02" and clashes with a first one typed
  // "sku02".
  const isTaken = all
    .slice(0, index)
    .some((other, n) => skuCodeOf(other, n).toUpperCase() === code.toUpperCase())
  const problems: [unknown, string][] = [
    [!sku.specName.trim(), '缺少规格名称'],
    [isTaken, `规格编码「${code}」重复，请区分编码`],
    [!isCount(price), '售价须为有效非负金额'],
    [memberPrice !== null && !isCount(memberPrice), '会员价须为有效非负金额'],
    [memberPrice! > price!, `会员价（¥${memberPrice}）不能高于售价（¥${price}）`],
    [!isCount(stock), '库存须为大于等于 0 的整数'],
    [stock! < sku.lockedStock, `库存（${stock}）不能小于已锁定库存（${sku.lockedStock}）`],
  ]
  const found = problems.find(([is]) => is)
  return found ? `第 ${index + 1} 个规格${found[1]}` : ''
}

/**
 * The product's own fields come first, then the SKUs in order, and last the rule that at least one
 * is switched on. A name of 150 characters passes, one of 151 doesn't.
 */
export function productFault(form: ProductForm): string {
  const name = form.name.trim()
  const problems: [unknown, string][] = [
    [!form.categoryId, '请选择商品分类'],
    [!name, '请输入商品名称'],
    [name.length > 150, '商品名称不能超过 150 字'],
    [!form.coverUrl.trim(), '请上传或选择商品封面主图'],
    [!isCount(wholeOf(form.virtualSales) ?? 0), '虚拟销量须为大于等于 0 的整数'],
    [!isCount(wholeOf(form.sort) ?? 0), '排序权重须为大于等于 0 的整数'],
    [!form.skus.length, '请至少配置 1 个商品 SKU 规格'],
  ]
  return (
    problems.find(([is]) => is)?.[1] ??
    (form.skus.map(skuFault).find(Boolean) ||
      (form.skus.some(({ isOn }) => isOn) ? '' : '至少保留 1 个启用状态的商品规格'))
  )
}

/** A stock or price that was typed over one that has changed since: what went out meanwhile would be there again. */
export function skuClash({ skus }: ProductForm, ...records: [seen: ProductRecord, now: ProductRecord]) {
  const newsOfSku = ({ id, stock, price, memberPrice }: SkuForm, index: number) => {
    // An SKU that neither record has, such as a new one, gives the same defaults twice and so no
    // news about its stock.
    const [seen, now] = records.map((record) =>
      toSkuForm(record.skus.find((sku) => normalizeId(sku.id) === id) ?? {}, index),
    ) as [SkuForm, SkuForm]
    const its = `第 ${index + 1} 个规格的`
    // Stock counts as moved only if the server's figure changed and the typed one differs from it.
    // Seen 10, now 8, typed 10 is a clash; typed 8 isn't.
    const isMoved = seen.stock !== now.stock && wholeOf(stock) !== wholeOf(now.stock)
    return [
      isMoved ? `${its}库存已由 ${seen.stock} 变为 ${now.stock}` : '',
      newsOfYuan(`${its}售价`, price, seen.price, now.price),
      newsOfYuan(`${its}会员价`, memberPrice, seen.memberPrice, now.memberPrice),
    ]
  }
  return clashFrom(...skus.flatMap(newsOfSku))
}

/**
 * Nothing is checked here. A blank member price goes out as null, while an empty `specJson` or
 * picture is left out altogether.
 */
const skuBody = (sku: SkuForm, index: number) => ({
  ...(keyOfSku(sku) ? { id: sku.id } : {}),
  skuCode: skuCodeOf(sku, index),
  specName: sku.specName.trim(),
  ...(sku.specJson && { specJson: sku.specJson }),
  ...(sku.imageUrl.trim() && { imageUrl: forceHttpsOss(sku.imageUrl) }),
  price: yuanOf(sku.price),
  memberPrice: yuanOf(sku.memberPrice),
  stock: wholeOf(sku.stock),
  status: Number(sku.isOn),
})

/**
 * The subtitle is cut to 255 characters without a word, unlike the name, which `productFault`
 * refuses when too long. The gallery goes out as JSON text, a form that `parseImageUrlList` reads
 * back.
 */
export const productBody = (form: ProductForm, id = '') => ({
  ...(id && { id }),
  categoryId: form.categoryId,
  name: form.name.trim(),
  subtitle: form.subtitle.trim().slice(0, 255),
  coverUrl: forceHttpsOss(form.coverUrl),
  imageUrls: JSON.stringify(parseImageUrlList(form.gallery)),
  detailHtml: form.detailHtml,
  virtualSalesCount: wholeOf(form.virtualSales) ?? 0,
  sort: wholeOf(form.sort) ?? 0,
  status: Number(form.isOnSale),
  skus: form.skus.map(skuBody),
})
