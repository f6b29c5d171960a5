/*
 * Stocks two demo gift shops with categories, products and their SKUs, and tells which shop a call
 * belongs to. The lists live in `records`, and the code for orders reads products and lowers their
 * stock through `products.value`. Categories and products carry the appid of their tenant, and
 * `own` narrows such a list to the tenant of the call. The badge and the tea must stay first and
 * second, because the seeded orders pick them by position.
 */
import { records, type Call } from '../core.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { HAIJIA, YUNSHAN } from '../world.ts'

/** What the gift shops of the tenants sell. */

export interface Owned {
  id: number
  appid: string
}
export interface Sku {
  id: number
  skuCode: string
  specName: string
  price: number
  memberPrice: number | null
  stock: number
  status: number
  salesCount: number
  imageUrl?: string
}
export interface Product extends Owned, Record<string, unknown> {
  name: string
  categoryId: number
  status: number
  skus: Sku[]
}
/** A call without a tenant means the first one's shop. */
export const shopOf = ({ appid }: Call) => appid || YUNSHAN
export const own = <One extends Owned>(kept: { value: One[] }, call: Call) =>
  kept.value.filter(({ appid }) => appid === shopOf(call))

const category = (id: number, name: string, appid = YUNSHAN) => ({
  id,
  appid,
  name,
  iconUrl: id === 4 ? '' : pictureOf(name),
  sort: id * 10,
  status: 1,
})
const [BADGES, GIFTS, VOLUMES, BOOKS] = [1, 2, 3, 4]
export const categories = records(() => [
  category(BADGES, '会议文创'),
  category(GIFTS, '特色伴手礼'),
  category(VOLUMES, '论文汇编'),
  category(BOOKS, '学术书籍'),
  category(5, '海岬文创', HAIJIA),
])

/**
 * The code comes from the last digit of the id: 5011 gives SKU01, 5012 gives SKU02. Codes
 * therefore repeat from product to product, and only the id tells SKUs apart. `rest` is spread
 * last so that it can override the defaults.
 */
const sku = (id: number, specName: string, price: number, stock: number, rest: Partial<Sku> = {}): Sku => ({
  id,
  skuCode: `SKU${String(id % 10).padStart(2, '0')}`,
  specName,
  price,
  memberPrice: null,
  stock,
  status: 1,
  salesCount: 0,
  ...rest,
})
const product = (id: number, name: string, categoryId: number, skus: Sku[], rest: object = {}): Product => ({
  id,
  appid: YUNSHAN,
  name,
  categoryId,
  skus,
  status: 1,
  sort: id - 500,
  subtitle: '',
  coverUrl: pictureOf(name),
  imageUrls: '[]',
  detailHtml: `<p>${name}</p>`,
  virtualSalesCount: 0,
  ...rest,
})
const books = [
  '心电图手册',
  '心力衰竭诊疗',
  '冠脉介入图谱',
  '房颤管理',
  '心脏超声入门',
  '高血压病例集',
  '瓣膜病学',
  '心血管药理',
  '重症监护要点',
  '心脏康复',
  '先心病图解',
  '护理操作规范',
]
/**
 * An SKU's id is its product's id times ten plus a counter from 1. The volumes take products 503
 * to 608 and SKUs 5031 to 6081, so the books go on at 609 and 6091. With another number of volumes
 * both starts would have to move.
 */
export const products = records<Product[]>(() => [
  product(
    501,
    '纪念徽章',
    BADGES,
    [
      sku(5011, '经典款', 59, 40, { salesCount: 9 }),
      sku(5012, '珍藏款', 99, 10, { salesCount: 6, memberPrice: 89, imageUrl: pictureOf('珍藏款') }),
    ],
    { subtitle: '珐琅工艺 · 年会限定', imageUrls: JSON.stringify(['正面', '背面'].map(pictureOf)) },
  ),
  product(502, '云杉山茶', GIFTS, [sku(5021, '礼盒装', 128, 60, { salesCount: 2 })], {
    subtitle: '明前手采 · 全国包邮',
  }),
  ...Array.from({ length: 106 }, (_, n) =>
    product(503 + n, `年会论文汇编 第${n + 1}卷`, VOLUMES, [sku(5031 + n * 10, '平装', 30, 20)]),
  ),
  ...books.map((name, n) => product(609 + n, name, BOOKS, [sku(6091 + n * 10, '精装', 68 + n, 15)])),
  product(701, '海岬帆布袋', 5, [sku(7011, '标准规格', 39, 50)], { appid: HAIJIA }),
])
