/*
 * Serves the staff side of the gift shops: products with their stock, categories, banners and shop
 * settings. Calls read through own, which narrows a collection to the caller's shop, and write
 * through save and remove, which go by the same shop. Products carry their SKUs inside them, so
 * prices, stock and sales in the list are summed up from there, and locked stock comes from the
 * orders module.
 */
import { on, paged, records, Refusal, type Call } from '../core.ts'
import { pathOfFile } from '../media/files.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { finds, idsOf, oneOf } from '../keep.ts'
import { categories, own, products, shopOf, type Owned, type Product, type Sku } from './mallGoods.ts'
import { lockedOf, sum } from './mallOrders.ts'
import { HAIJIA, YUNSHAN } from '../world.ts'

/** The gift shops as their staff run them: goods and stock, categories, banners, settings. */

const listed = ({ skus, detailHtml: _, ...one }: Product) => {
  const prices = skus.map(({ price }) => price)
  // A SKU without a member price drops out here, so it can't pull the minimum to 0; if none has
  // one, the minimum is null.
  const memberPrices = skus.flatMap(({ memberPrice }) => memberPrice ?? [])
  return {
    ...one,
    priceMin: Math.min(...prices),
    priceMax: Math.max(...prices),
    memberPriceMin: memberPrices.length ? Math.min(...memberPrices) : null,
    totalStock: sum(skus.map(({ stock }) => stock)),
    salesCount: sum(skus.map((s) => s.salesCount)),
  }
}

/**
 * One counter for products, SKUs, categories and banners, so new ids never clash across them.
 */
let lastId = 800_000
/** Sent without an id it's new. */
function save<One extends Owned>(kept: { value: One[] }, call: Call, fields: object = call.body): One {
  const known = call.body.id && oneOf(own(kept, call), call.body.id)
  // The id is set back from the stored record, because the one sent may be text and would replace
  // the number.
  if (known) return Object.assign(known, fields, { id: known.id })
  // Id and appid come after the fields, so the body can't choose either of them for a new record.
  const made = { ...fields, id: ++lastId, appid: shopOf(call) } as One
  kept.value.push(made)
  return made
}
function remove<One extends Owned>(kept: { value: One[] }, call: Call) {
  const gone = idsOf(call)
  // A record stays if it belongs to another shop, even when its id is among those named.
  kept.value = kept.value.filter((one) => one.appid !== shopOf(call) || !gone.includes(String(one.id)))
}

on('GET /mall/product/list', (call) => {
  const { key } = call.query
  return paged(
    own(products, call)
      .filter(({ name }) => finds(key, name))
      .map(listed),
    call.query,
  )
})
on('GET /mall/product/info/:id', (call, id) => {
  const { skus, ...rest } = oneOf(own(products, call), id, '商品不存在')
  return { result: { product: rest, skus: skus.map((one) => ({ ...one, lockedStock: lockedOf(one) })) } }
})
on('POST /mall/product/save', (call) => {
  const before = products.value.find(({ id }) => String(id) === String(call.body.id))?.skus ?? []
  // The list sent replaces the old one, so a SKU left out is dropped. A known SKU keeps its id,
  // its sales count and any field not sent; a new one starts with 0 sales.
  const skus = (call.body.skus as Sku[]).map((sent) => {
    const known = before.find(({ id }) => String(id) === String(sent.id))
    return { ...known, ...sent, id: known?.id ?? ++lastId, salesCount: known?.salesCount ?? 0 }
  })
  save(products, call, { ...call.body, categoryId: Number(call.body.categoryId), skus })
})
on('POST /mall/product/status', (call) => {
  oneOf(own(products, call), call.query.id, '商品不存在').status = Number(call.query.status)
})
on('POST /mall/product/delete', (call) => remove(products, call))
on('POST /mall/sku/adjust-stock', (call) => {
  const { skuId, amount } = call.body
  const one = oneOf(
    own(products, call).flatMap(({ skus }) => skus),
    skuId,
    '规格不存在',
  )
  // The amount is a change and may be negative. With 10 in stock and 4 locked, -6 is accepted and
  // -7 refused.
  if (one.stock + amount < lockedOf(one)) throw new Refusal('调整后库存不能小于已锁定库存')
  one.stock += amount
})

on('GET /mall/category/list', (call) => ({ list: own(categories, call) }))
on('POST /mall/category/save', (call) => void save(categories, call))
on('POST /mall/category/delete', (call) => {
  // A category in use can't go, or its products would point at nothing. Named ids are text, hence
  // the conversion.
  const used = own(products, call).some(({ categoryId }) => idsOf(call).includes(String(categoryId)))
  if (used) throw new Refusal('该分类下仍有商品，无法删除')
  remove(categories, call)
})

const banners = records(() => [
  {
    id: 1,
    appid: YUNSHAN,
    title: '年会纪念套装上新',
    imageUrl: pictureOf('年会纪念套装'),
    sort: 0,
    linkType: 'product',
    linkId: 501 as number | null,
    status: 1,
  },
  {
    id: 2,
    appid: YUNSHAN,
    title: '会场导览',
    imageUrl: pictureOf('会场导览'),
    sort: 10,
    linkType: 'article',
    linkId: 77,
    status: 1,
  },
])
on('GET /mall/banner/list', (call) => ({ list: own(banners, call) }))
on('POST /mall/banner/save', (call) => void save(banners, call))
on('POST /mall/banner/delete', (call) => remove(banners, call))

/**
 * The second shop starts unconfigured: disabled, with blank texts and no threshold for free
 * freight.
 */
const shops = records(() =>
  [YUNSHAN, HAIJIA].map((appid, n) => ({
    id: n + 1,
    appid,
    shopName: n ? '' : '云杉年会伴手礼',
    logoUrl: n ? '' : pathOfFile('logo-云杉医学会.svg'),
    notice: n ? '' : '会期下单，当日发货',
    contactPhone: n ? '' : '0571-88000000',
    freightAmount: 12,
    freeFreightAmount: n ? null : 199,
    orderExpireMinutes: 30,
    autoCompleteDays: 15,
    showSales: 1,
    enabled: n ? 0 : 1,
    theme: 'spring',
  })),
)
on('GET /mall/config/info', (call) => ({ result: own(shops, call)[0] }))
on('POST /mall/config/save', (call) => {
  // The appid is written last so that the settings stay with the caller's shop whatever the body
  // says.
  Object.assign(own(shops, call)[0]!, call.body, { appid: shopOf(call) })
})
