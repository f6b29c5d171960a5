/*
 * Holds what the other lodging records build on: converters for hotels and room types, the common
 * form of a day, and the lists of codes with their labels. The converters settle absent fields by
 * defaults, so later code can compare plain numbers and text. Orders, handovers, rooms and stock
 * take `dayOf` from here, which lets their days be compared as text. The label functions search
 * the lists by `value` and add a fallback for codes they don't find.
 */
import { splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { paidWord, type Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** A hotel that takes guests of the conference. Its `id` is the `hotelActivityId` of all other records. */
export interface Hotel {
  id: string
  hotelId: string
  name: string
  address: string
  mobile: string
  star: number
  image: string
  /** 1 on sale */
  status: number
  orderBy: number
  /** Rooms or beds in one order; 0: no limit */
  maxNumberPerOrder: number
  /**
   * One of the values in `whitelistStockModes`; 0 where the row says nothing.
   */
  whitelistStockMode: number
}

/** "2026-05-12", by which nights are compared, however the day is sent */
export const dayOf = (value: unknown) => splitDateTime(textOf(value)).date

/**
 * Empty text falls through like absent text: a `hotelName` of '' tries `name`, then ends as 合作酒店.
 * A hotel without a status counts as on sale.
 */
export const toHotel = (row: Row): Hotel => ({
  id: normalizeId(row.id),
  hotelId: normalizeId(row.hotelId),
  name: textOf(row.hotelName || row.name) || '合作酒店',
  address: textOf(row.address || row.hotelAddress),
  mobile: textOf(row.mobile),
  star: countOf(row.hotelStar),
  image: textOf(row.hotelImg),
  status: toNumberOr(row.status, 1),
  orderBy: countOf(row.orderBy),
  maxNumberPerOrder: countOf(row.maxNumberPerOrder),
  whitelistStockMode: toNumberOr(row.whitelistStockMode, 0),
})

/** Null where the room type has no price of its own: 0 is free of charge. */
const priceOf = (value: unknown) => toNumberOr(value, null)

/**
 * A row that gives neither status sells whole rooms but no beds, and one that names no way to pay
 * takes WeChat Pay alone. A bed count of 0 or none becomes 2.
 */
export const toHotelRoom = (row: Row) => ({
  ...textsOf(row, 'imageUrl', 'roomRemarks', 'bedRemarks'),
  id: normalizeId(row.id),
  name: textOf(row.name) || '房型',
  bedNumber: countOf(row.bedNumber) || 2,
  /** Whole rooms are on sale */
  status: toNumberOr(row.status, 1),
  /** So are single beds */
  bedStatus: toNumberOr(row.bedStatus, 0),
  price: priceOf(row.price),
  bedPrice: priceOf(row.bedPrice),
  whitelistStockMode: toNumberOr(row.whitelistStockMode, 0),
  whitelistPrice: priceOf(row.whitelistPrice),
  isWechatPay: toNumberOr(row.isWechatPay, 1),
  isAliPay: toNumberOr(row.isAliPay, 0),
  isBankTransfer: toNumberOr(row.isBankTransfer, 0),
})
/**
 * Judges whole rooms only: `bedStatus` has no say here, and any code but 1 reads 停售.
 */
export const roomSaleState = ({ status }: Pick<HotelRoom, 'status'>): Lamp =>
  status === 1 ? { label: '在售', tone: 'ok' } : { label: '停售', tone: 'slate' }

/** A room type */
export type HotelRoom = ReturnType<typeof toHotelRoom>

// ---------- What codes are called ----------

export const whitelistStockModes = [
  { value: 0, label: '不启用', desc: '全部用户统一按普通库存校验' },
  { value: 1, label: '免校验免扣', desc: '命中白名单不占普通房池，不限房量直订' },
  { value: 2, label: '免校验仍扣(可负)', desc: '命中白名单无库存也可订，仍记入占用数' },
  { value: 3, label: '有库扣库/无库免扣', desc: '优先扣普通或白名单配额，售罄后仍放行' },
]
export const whitelistMatchRules = [
  { value: 1, label: '手机号匹配', desc: '按 11 位手机号精确比对（默认推荐）' },
  { value: 2, label: '姓名匹配', desc: '按姓名精确比对（适合未收集手机号的专家）' },
  { value: 3, label: '姓名+手机号双匹配', desc: '姓名与手机号同时一致才放行' },
]
export const whitelistPayModes = [
  { value: 1, label: '白名单优惠自费', desc: '按白名单价在线支付（默认）' },
  { value: 0, label: '特邀免在线缴费', desc: `下单即确认${paidWord}，会务组统一结算` },
]
/**
 * Matched by `value`, not by position. `toHotelOrder` takes 3 where an order names no source.
 */
export const hotelPaySources = [
  { value: 3, label: '现场支付/协议代订' },
  { value: 2, label: '公对公银行转账' },
  { value: 0, label: '微信支付' },
  { value: 1, label: '支付宝' },
]
/**
 * 0 has to stay the whole room: `unitOf` tests for zero, so 1 and 2 are both counted in 床.
 */
export const roomBookingTypes = [
  { value: 0, label: '整间' },
  { value: 1, label: '男床位' },
  { value: 2, label: '女床位' },
]
/**
 * `toRoomNumber` puts a room's status in upper case and fills in NORMAL, so these values must stay
 * in capitals to match.
 */
export const roomStatusOptions = [
  { value: 'NORMAL', label: '正常可用' },
  { value: 'LOCKED', label: '锁定保留' },
  { value: 'MAINTENANCE', label: '维修停用' },
]
/** Sent as absent, 0 or 1 */
export const payProviderOptions = [
  { value: '', label: '自动(优先富友)' },
  { value: '0', label: '官方直连' },
  { value: '1', label: '富友聚合支付' },
]

/**
 * Undefined for a code outside the list; the callers add their own fallback.
 */
const labelIn = (options: readonly { value: number; label: string }[], code: number) =>
  options.find(({ value }) => value === code)?.label

export const whitelistStockModeLabel = (mode: number) => labelIn(whitelistStockModes, mode) ?? '不启用'
export const roomBookingTypeLabel = (type: number) => labelIn(roomBookingTypes, type) ?? '整间'
/** Rooms or beds */
export const unitOf = (roomType: number) => (roomType ? '床' : '间')
/**
 * The fallback isn't among the options: an unknown source such as 9 reads 后台代订.
 */
export const hotelPaySourceLabel = (source: number) => labelIn(hotelPaySources, source) ?? '后台代订'
