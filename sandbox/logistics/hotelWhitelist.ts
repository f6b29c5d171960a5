/*
 * Keeps the list of people with special terms at each hotel, fed by forms, pasted text and
 * uploaded files, which all end in add. Replies show each entry with the booking that entryRow
 * finds for it in the orders, so that state is never stored. The last routes read and set the
 * rules that say how the whitelist applies to a hotel.
 */
import { guestsOf } from '../ops-biz/applyOrders.ts'
import { FileReply, on, paged, records, Refusal, type Call } from '../core.ts'
import { inHotel, isLive, orders } from './hotelOrders.ts'
import { findHotel, typesOf, YUNSHAN_HOTEL } from './hotels.ts'
import { idsOf, matching, plain } from '../keep.ts'
import { attendees } from '../world.ts'

/** Who may book a hotel on special terms. */
interface Entry {
  id: number
  /**
   * Text here, so ofHotel turns the id it is given into text before comparing.
   */
  hotelActivityId: string
  contact: string
  mobile: string
  remark: string
}
type Person = Pick<Entry, 'contact' | 'mobile' | 'remark'>

let lastEntry = 0
const entries = records<Entry[]>(() => {
  lastEntry = 895_000
  const hotelActivityId = String(YUNSHAN_HOTEL)
  return attendees.value
    .filter(({ vip }) => vip)
    .map(({ contact, mobile }) => ({ id: ++lastEntry, hotelActivityId, contact, mobile, remark: '特邀嘉宾' }))
})

const ofHotel = (id: unknown) => entries.value.filter(({ hotelActivityId }) => hotelActivityId === String(id))

/**
 * Read by an order's status as the position, so the sequence must match the status numbers from 0
 * on.
 */
const states = ['待付款', '已付款', '已取消', '退款中', '已退款']
function entryRow(entry: Entry) {
  const { hotelActivityId, mobile } = entry
  // An entry counts as booked when a live order has the same mobile number and a line in this
  // hotel. The name isn't compared, and the first such order wins.
  const order = orders.value.find(
    (one) => isLive(one) && one.mobile === mobile && one.lines.some(inHotel({ hotelActivityId })),
  )
  return {
    ...entry,
    bookedStatus: order ? 1 : 0,
    bookedOrderSn: order?.orderSn ?? '',
    bookedOrderStatusText: order ? states[order.status] : '',
  }
}

/** Who is on the list already is skipped. */
function add(hotelActivityId: string, people: Person[]) {
  const known = ofHotel(hotelActivityId)
  // If a mobile number is given, it alone decides, so two people of the same name both get in.
  // Without one, the name decides.
  const fresh = people.filter(
    (one) =>
      !known.some(({ contact, mobile }) => (one.mobile ? mobile === one.mobile : contact === one.contact)),
  )
  entries.value.unshift(
    ...fresh.map(({ contact, mobile, remark }) => ({
      id: ++lastEntry,
      hotelActivityId: String(hotelActivityId),
      contact,
      mobile,
      remark,
    })),
  )
  // Of 5 people with 2 already listed, 3 are added and 2 skipped.
  return { addedCount: fresh.length, skippedCount: people.length - fresh.length }
}

const family = '/hotel/hotelactivitywhitelist'
/**
 * ofHotel has already picked the hotel, so its id is blanked before the query goes to matching.
 */
const list = ({ query }: Call) =>
  matching(ofHotel(query.hotelActivityId).map(entryRow), { ...query, hotelActivityId: '' })

on(`GET ${family}/list`, (call) => paged(list(call), call.query))
on(`GET ${family}/findByHotelActivityId`, (call) => ({ result: list(call) }))
on(`POST ${family}/batchSave`, ({ body }) => {
  // The entries are the values of the body. All go to the hotel named by the first, so there must
  // be at least one.
  const people = Object.values(body) as Entry[]
  add(people[0]!.hotelActivityId, people)
})
on(`POST ${family}/batchTextSave`, ({ body: { hotelActivityId, items } }) => ({
  result: add(hotelActivityId, items),
}))
on(`POST ${family}/matchForDelete`, ({ body: { hotelActivityId, keywords } }) => {
  // Pasted words and stored values both pass through plain, and a whole name or number has to
  // agree, not a part. Nothing is removed here; delete takes ids.
  const pasted = keywords.map(plain)
  const isNamed = ({ contact, mobile }: Entry) =>
    [contact, mobile].map(plain).some((one) => pasted.includes(one))
  return { data: { matched: ofHotel(hotelActivityId).filter(isNamed).map(entryRow) } }
})
on(`POST ${family}/delete`, (call) => {
  const gone = idsOf(call)
  entries.value = entries.value.filter(({ id }) => !gone.includes(String(id)))
})

on(`GET ${family}/candidates`, ({ query }) => {
  // Only the mobile number tells who is already listed.
  const known = new Set(ofHotel(query.hotelActivityId).map(({ mobile }) => mobile))
  const people = guestsOf(findHotel(query.hotelActivityId).activityId)
    .filter(({ mobile }) => !known.has(mobile))
    .map(({ id, contact, mobile, unit }) => ({ userId: id, contact, mobile, unit }))
  return paged(matching(people, { keyword: query.keyword ?? '' }), query)
})

/** A line for each person, below the heading: name, mobile number, remark. */
on(`POST ${family}/import`, ({ body: { file, hotelActivityId } }) => {
  if (!file?.size) throw new Refusal('上传文件不能为空')
  // The first line is dropped as the heading. Trimming beforehand keeps a line break at the end
  // from becoming a person without a name.
  const [, ...lines] = file.content.toString().trim().split(/\r?\n/)
  const people = lines.map((line: string) => {
    // Missing fields become empty, so a line with just a name is later checked by name in add.
    const [contact = '', mobile = '', remark = ''] = line.split(',')
    return { contact, mobile, remark }
  })
  add(hotelActivityId, people)
})
on(`GET ${family}/export`, ({ query }) => {
  // Keeps the column order that import reads.
  const rows = ofHotel(query.hotelActivityId).map(({ contact, mobile, remark }) =>
    [contact, mobile, remark].join(),
  )
  return new FileReply('酒店白名单.csv', `\uFEFF${['姓名,手机号,备注', ...rows].join('\r\n')}`, 'text/csv')
})

// ---------- What applies to them ----------

on(`GET ${family}/modeInfo`, ({ query }) => {
  const { whitelistStockMode, whitelistMatchRule, whitelistPayMode } = findHotel(query.hotelActivityId)
  return { info: { whitelistStockMode, whitelistMatchRule, whitelistPayMode } }
})
on(`POST ${family}/applyMode`, ({ body: { hotelActivityId, whitelistStockMode } }) => {
  const types = typesOf(hotelActivityId)
  // The mode is written to the hotel and to each of its room types, but only the types are
  // counted: three types mean four records written and a reply of 3.
  for (const one of [findHotel(hotelActivityId), ...types]) one.whitelistStockMode = whitelistStockMode
  return { affectedRooms: types.length }
})
// Every field besides the hotel's id is written onto the hotel. `void` keeps the changed hotel,
// which Object.assign returns, out of the reply.
on(
  `POST ${family}/updateMatchRule`,
  ({ body: { hotelActivityId, ...rules } }) => void Object.assign(findHotel(hotelActivityId), rules),
)
