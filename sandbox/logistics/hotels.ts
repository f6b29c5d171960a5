/*
 * Holds the hotels and room types of the conferences as in-memory records, with the lookups that
 * other modules use to read them. Three layers hang together by id: a conference's hotel points at
 * a library entry through `hotelId`, and a room type points at the conference's hotel through
 * `hotelActivityId`. The lists are built from factories that fill in defaults, so an entry spells
 * out just what differs. Readers go through the finders at the end, which filter, sort and join
 * the layers on each call.
 */
import { records } from '../core.ts'
import { oneOf } from '../keep.ts'
import { pictureOf } from '../stage-academic/experts.ts'

/** The hotels of the conferences, and what they have to offer. Who sleeps there, `hotelRooms.ts` says. */
interface LibraryHotel {
  id: number
  name: string
  star: number
  address: string
  mobile: string
  longitude: string
  latitude: string
  imageUrl: string
}

/**
 * Phone and coordinates are derived from the id, so entries stay distinct without being typed out:
 * 5501 gives `0571-88005501`, longitude `120.5501` and latitude `30.5501`.
 */
const libraryHotel = (id: number, name: string, star: number, address: string): LibraryHotel => ({
  id,
  name,
  star,
  address,
  mobile: `0571-8800${id}`,
  imageUrl: pictureOf(name),
  longitude: `120.${id}`,
  latitude: `30.${id}`,
})

/** All hotels that the platform knows */
export const library = records(() => [
  libraryHotel(5501, '云杉宾馆', 4, '云杉市会展路 1 号'),
  libraryHotel(5502, '湖畔酒店', 5, '云杉市湖滨路 18 号'),
  libraryHotel(5503, '松岭酒店', 3, '云杉市松岭路 66 号'),
  libraryHotel(5504, '临江国际酒店', 5, '临江市江滨大道 9 号'),
])

/** A hotel in a conference: its `id` is the `hotelActivityId` of all other records. */
export interface Hotel {
  id: number
  activityId: string
  hotelId: number
  status: number
  /**
   * Settings beyond the named ones, such as `orderBy`, are typed `unknown`; that is why the sorts
   * below wrap them in `Number`.
   */
  [field: string]: unknown
}

/**
 * The given fields are spread last and win over the defaults. A field passed as an explicit
 * `undefined` wins too and wipes its default.
 */
export const newHotel = (fields: Partial<Hotel>): Hotel => ({
  id: 0,
  activityId: '',
  hotelId: 0,
  status: 1,
  orderBy: 0,
  maxNumberPerOrder: 0,
  brief: '',
  hotelNotify: '',
  isMobile: 1,
  isDetail: 1,
  hotelNavigationMapImage: '',
  isInvoice: 1,
  isInvoiceRequired: 0,
  invoiceTypes: '普通发票,增值税专票',
  invoiceContents: '住宿费',
  whitelistStockMode: 0,
  whitelistMatchRule: 1,
  whitelistPayMode: 1,
  ...fields,
})

/**
 * Shared by the hotels and their room types, so that the `hotelActivityId` of a type matches an
 * existing hotel.
 */
export const YUNSHAN_HOTEL = 8101
export const LAKE_HOTEL = 8102
const FORUM_HOTEL = 8103

export const hotels = records(() => [
  newHotel({
    id: YUNSHAN_HOTEL,
    activityId: '1001',
    hotelId: 5501,
    orderBy: 1,
    brief: '会场步行 3 分钟',
    hotelNotify: '入住前一天 18:00 前可免费取消',
    hotelNavigationMapImage: pictureOf('云杉宾馆位置图'),
  }),
  newHotel({ id: LAKE_HOTEL, activityId: '1001', hotelId: 5502, status: 0, orderBy: 2 }),
  newHotel({ id: FORUM_HOTEL, activityId: '1003', hotelId: 5504 }),
])

export interface RoomType {
  id: number
  activityId: string
  hotelActivityId: number
  name: string
  bedNumber: number
  price: number
  bedPrice: number | null
  [field: string]: unknown
}

/**
 * Works like `newHotel`. The default `hotelActivityId` of 0 matches none of the hotels below, so a
 * type without one turns up under none of them.
 */
export const newRoomType = (fields: Partial<RoomType>): RoomType => ({
  id: 0,
  activityId: '',
  hotelActivityId: 0,
  name: '',
  imageUrl: '',
  bedNumber: 2,
  price: 0,
  status: 1,
  bedStatus: 0,
  bedPrice: null,
  orderBy: 0,
  whitelistStockMode: 0,
  whitelistPrice: null,
  whitelistStockNumber: null,
  isWechatPay: 1,
  wxPayProvider: null,
  isAliPay: 0,
  aliPayProvider: null,
  isBankTransfer: 0,
  isCreditRequired: 0,
  bankTransferNotify: '',
  roomRemarks: '',
  bedRemarks: '',
  ...fields,
})

export const TWIN = 8201
export const KING = 8202
export const LAKE_TWIN = 8203
/** The first room type of the forum's hotel: more of them than a page holds */
export const FORUM_TWIN = 8301

/**
 * Used twice below, plain and with a prefix, which makes twelve types. Twin and king names
 * alternate, and the number of names is even, so the alternation carries on into the second half.
 */
const forumTypes = ['高级双床房', '高级大床房', '豪华双床房', '豪华大床房', '江景双床房', '江景大床房']

/**
 * The forum's types are computed from their index `n`: ids run from 8301 to 8312, prices from 400
 * to 840 in steps of 40, and odd indexes get one bed to suit the king names. For n = 7 that is id
 * 8308, price 680, one bed and `orderBy` 8.
 */
export const roomTypes = records(() => [
  newRoomType({
    id: TWIN,
    activityId: '1001',
    hotelActivityId: YUNSHAN_HOTEL,
    name: '标准双床房',
    price: 360,
    bedStatus: 1,
    bedPrice: 180,
    imageUrl: pictureOf('标准双床房'),
    roomRemarks: '含双早，可提前至 12:00 入住',
    bedRemarks: '同性拼床，由会务组安排室友',
    orderBy: 1,
  }),
  newRoomType({
    id: KING,
    activityId: '1001',
    hotelActivityId: YUNSHAN_HOTEL,
    name: '行政大床房',
    price: 580,
    whitelistPrice: 480,
    bedNumber: 1,
    imageUrl: pictureOf('行政大床房'),
    isBankTransfer: 1,
    isCreditRequired: 1,
    bankTransferNotify: '转账请备注「订房人姓名+手机号」',
    orderBy: 2,
  }),
  newRoomType({
    id: LAKE_TWIN,
    activityId: '1001',
    hotelActivityId: LAKE_HOTEL,
    name: '湖景双床房',
    price: 420,
    orderBy: 1,
  }),
  ...[...forumTypes, ...forumTypes.map((name) => `行政${name}`)].map((name, n) =>
    newRoomType({
      id: FORUM_TWIN + n,
      activityId: '1003',
      hotelActivityId: FORUM_HOTEL,
      name,
      price: 400 + n * 40,
      bedNumber: n % 2 ? 1 : 2,
      orderBy: n + 1,
    }),
  ),
])

export const findHotel = (id: unknown) => oneOf(hotels.value, id, '合作酒店不存在或已解绑')
export const findRoomType = (id: unknown) => oneOf(roomTypes.value, id, '房型不存在或已删除')
/**
 * Ids are compared as text, so 8101 and '8101' find the same types. `filter` makes a new array,
 * hence the sort leaves the stored order alone.
 */
export const typesOf = (hotelActivityId: unknown) =>
  roomTypes.value
    .filter((type) => String(type.hotelActivityId) === String(hotelActivityId))
    .sort((a, b) => Number(a.orderBy) - Number(b.orderBy))

/** What the library knows of it joins the conference's own settings. */
export function hotelRow(hotel: Hotel) {
  // Spread order decides who wins in the row below: address and phone come before the hotel's own
  // fields, which may replace them, while name, star, image and coordinates come after and are the
  // library's.
  const known = oneOf(library.value, hotel.hotelId)
  return {
    address: known.address,
    mobile: known.mobile,
    ...hotel,
    hotelName: known.name,
    hotelStar: known.star,
    hotelImg: known.imageUrl,
    hotelLongitude: known.longitude,
    hotelLatitude: known.latitude,
  }
}
/**
 * Takes the id of the conference's hotel, not that of the library: 8101 leads to `hotelId` 5501
 * and from there to the name.
 */
export const hotelNameOf = (hotelActivityId: unknown) => hotelRow(findHotel(hotelActivityId)).hotelName

/**
 * Status plays no part here, so conference 1001 yields 8101 and then 8102, whose status is 0. The
 * activity id must be a string, as the comparison is strict.
 */
export const hotelsOf = (activityId = '') =>
  hotels.value
    .filter((hotel) => hotel.activityId === activityId)
    .sort((a, b) => Number(a.orderBy) - Number(b.orderBy))
    .map(hotelRow)
