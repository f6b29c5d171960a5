/*
 * Tests the plain functions behind the shop's product and settings forms. They follow a record on
 * its way through the console: server rows become view models or typed forms, the forms are
 * checked for faults and for clashes with newer records, and request bodies are built from them.
 * Nothing is mocked and no request is made, so each case is input against expected output. The
 * fault texts are compared in full, so changing their wording breaks these tests.
 */
import { expect, it } from 'vitest'
import { keyOfSku, makeSkuCode, newProductForm, newSkuForm, parseImageUrlList } from './productForm.ts'
import {
  productBody,
  productFault,
  skuClash,
  toProductForm,
  type ProductForm,
  type SkuForm,
} from './productForm.ts'
import { mallProductPriceText, mallProductStockText, toMallProduct, toMallSku, withSkus } from './products.ts'
import { shopBody, shopFault, toShopForm } from './shop.ts'

it('prices and stock of a product: what its SKUs say stands in for the list’s figures', () => {
  const product = toMallProduct({ id: 1, priceMin: 10, priceMax: 30 })
  expect([mallProductPriceText(product), mallProductStockText(product)]).toEqual([
    '¥10.00 ~ ¥30.00',
    '点查 SKU 库存',
  ])
  // Without a `priceMax` the low price stands for the high one too, and a range of one price is
  // shown as a single figure.
  expect(mallProductPriceText(toMallProduct({ priceMin: 10 }))).toBe('¥10.00')
  const skus = [{ price: 20, stock: 3, lockedStock: 5 }, { stock: -1 }].map(toMallSku)
  // 3 in stock with 5 locked would leave -2, which is held at 0.
  expect(skus[0]!.free).toBe(0)
  // The second SKU has no price and a stock of -1. Both are read as 0, hence the low of 0 and a
  // total of 3 rather than 2.
  expect(withSkus(product, skus)).toMatchObject({ low: 0, high: 20, stock: 3, skuCount: 2 })
  expect(withSkus(product, [])).toBe(product)
})

// Pictures come as an array, as JSON text or as text with commas. Blanks, doubles and entries that
// aren't text drop out. Text that starts like JSON but doesn't parse is split at its commas, so
// its bracket stays in the first name.
it.each([
  [' a.jpg , b.jpg,a.jpg, ', ['a.jpg', 'b.jpg']],
  ['["a.jpg", null, 0, " b.jpg"]', ['a.jpg', 'b.jpg']],
  [['b.jpg', 'b.jpg'], ['b.jpg']],
  ['[a.jpg,b.jpg', ['[a.jpg', 'b.jpg']],
  ['  ', []],
  [{ url: 'a.jpg' }, []],
])('reads the pictures in %o', (value, urls) => expect(parseImageUrlList(value)).toEqual(urls))

// The place counts from 1, so index 11 gives 12. Of the seed `ab-12x9` the last four letters or
// digits are taken in capitals, 12X9, which makes SKU12X912. A negative index counts as the first
// place.
it('names SKUs: a place of two digits, after the end of a seed', () => {
  expect([makeSkuCode(0), makeSkuCode(11, 'ab-12x9'), makeSkuCode(-3)]).toEqual([
    'SKU01',
    'SKU12X912',
    'SKU01',
  ])
})

/**
 * A form that passes `productFault` unless a case spoils it. `change` is spread last, so `skus:
 * []` in it wins. Where no SKUs are passed, those of `newProductForm` stay, because spreading the
 * 0 of `skus.length` adds nothing.
 */
const ready = (change: Partial<ProductForm> = {}, ...skus: Partial<SkuForm>[]): ProductForm => ({
  ...newProductForm('1'),
  name: '徽章',
  coverUrl: 'a.jpg',
  ...(skus.length && {
    skus: skus.map((sku, n) => ({ ...newSkuForm(n), specName: '款', price: '59', ...sku })),
  }),
  ...change,
})

// Each row spoils one thing, so the fault can come from nowhere else. The last row holds the
// limits that still pass: an empty sort, and a member price equal to the price.
it.each([
  [ready({ categoryId: '' }), '请选择商品分类'],
  [ready({ name: '好'.repeat(151) }), '商品名称不能超过 150 字'],
  [ready({ virtualSales: '1.5' }), '虚拟销量须为大于等于 0 的整数'],
  [ready({ skus: [] }), '请至少配置 1 个商品 SKU 规格'],
  [ready({}, {}, { specName: ' ' }), '第 2 个规格缺少规格名称'],
  [ready({}, { skuCode: 'SKU01' }, { skuCode: 'sku01' }), '第 2 个规格规格编码「sku01」重复，请区分编码'],
  [ready({}, { price: '' }), '第 1 个规格售价须为有效非负金额'],
  [ready({}, { memberPrice: '60.5' }), '第 1 个规格会员价（¥60.5）不能高于售价（¥59）'],
  [ready({}, { stock: '' }), '第 1 个规格库存须为大于等于 0 的整数'],
  [ready({}, { stock: '3', lockedStock: 4 }), '第 1 个规格库存（3）不能小于已锁定库存（4）'],
  [ready({}, { isOn: false }), '至少保留 1 个启用状态的商品规格'],
  [ready({ sort: '' }, { memberPrice: '59' }), ''],
])('says what is wrong with a product (%#)', (form, fault) => expect(productFault(form)).toBe(fault))

it('tells of all stocks and prices that colleagues have changed beneath what is typed', () => {
  const record = (...skus: object[]) => ({
    product: {},
    skus: skus.map((sku, n) => ({ id: n + 1, stock: 9, price: 59, ...sku })),
  })
  // SKU 1 was typed as 8 while the record went from 9 to 6, which is a clash. The stock of SKU 2
  // was typed as 7 and the record now says 7 as well, so it isn't told.
  const typed = ready({}, { id: '1', stock: '8' }, { id: '2', stock: '7', price: '65', memberPrice: '50' })
  expect(
    skuClash(typed, record({}, {}), record({ stock: 6 }, { stock: 7, price: 69, memberPrice: 49 })),
  ).toBe(
    '第 1 个规格的库存已由 9 变为 6；第 2 个规格的售价已变为「¥69.00」；第 2 个规格的会员价已变为「¥49.00」，请核对后再保存',
  )
})

it('sends a product as it came; a new SKU has no id, and what is locked never goes back', () => {
  const sku = { id: 5, skuCode: 'A', specName: '款', price: 59, memberPrice: null, stock: 4, status: 0 }
  const form = toProductForm({
    product: { id: 1, categoryId: 2, name: '徽章', coverUrl: 'a.jpg', status: 1, detailHtml: ' <p>1</p>' },
    skus: [{ ...sku, lockedStock: 2 }],
  })
  // The added SKU shows what the body makes of typed text: 9.999 goes out as 10, and the blank
  // code becomes SKU02, after its place in the list.
  form.skus.push({ ...newSkuForm(1), specName: '新', price: '9.999', skuCode: ' ' })
  expect(form.skus.map(keyOfSku)).toEqual(['5', ''])
  expect(productBody(form, '1')).toEqual({
    id: '1',
    categoryId: '2',
    name: '徽章',
    subtitle: '',
    coverUrl: 'a.jpg',
    imageUrls: '[]',
    detailHtml: ' <p>1</p>',
    virtualSalesCount: 0,
    sort: 0,
    status: 1,
    skus: [
      { ...sku, id: '5' },
      { skuCode: 'SKU02', specName: '新', price: 10, memberPrice: null, stock: 100, status: 1 },
    ],
  })
})

it('keeps the shop’s terms within their limits; empty fields have their usual values', () => {
  const form = { ...toShopForm({ enabled: 1 }), shopName: '伴手礼' }
  const changed = (change: object) => shopFault({ ...form, ...change })
  expect([
    changed({}),
    changed({ expireMinutes: '4' }),
    changed({ completeDays: '61' }),
    changed({ freeFrom: '-1' }),
  ]).toEqual([
    '',
    '支付超时须在 5 ~ 120 分钟之间',
    '自动确认收货天数须在 1 ~ 60 天之间',
    '满额包邮门槛须为大于等于 0 的金额，或留空表示不包邮',
  ])
  // The notice is 600 characters long and is cut to 500 without a fault.
  const empty = { freight: '', freeFrom: '', expireMinutes: '', completeDays: '', notice: '长'.repeat(600) }
  const body = shopBody({ ...form, ...empty })
  expect(body.notice).toHaveLength(500)
  expect(body).toMatchObject({
    freightAmount: 0,
    freeFreightAmount: null,
    orderExpireMinutes: 30,
    autoCompleteDays: 15,
    showSales: 1,
    enabled: 1,
  })
  // A typed 0 must stay 0 and not turn into null: null means that shipping is never free, as the
  // empty field above shows.
  expect(shopBody({ ...form, freeFrom: '0' }).freeFreightAmount).toBe(0)
})
