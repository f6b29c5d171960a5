/*
 * Turns an order and its whole dossier into display data for transfers, stays, meal tickets and a
 * seat. `toServices` takes the two sources separately, since either may be absent, and its result
 * type is what `servicesSummary` condenses into one line. Transfers become label and value pairs
 * through `shuttleFacts`; the other three become items of one common shape, so they can be drawn
 * alike. Nothing is kept between calls: the output depends on the rows passed in alone.
 */
import type { Fact } from '@/components/kit/FactPairs.vue'
import type { Tone } from '@/components/kit/tone.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { guestMealStatuses, payStatusLabel, payStatusTone } from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'
import { paidOrDue } from '@/services/format/orderMoney.ts'
import { firstTextOf, isOne, rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** What else the conference does for an attendee: cars, a bed, meals, a seat. */
export type RelatedServices = ReturnType<typeof toServices>

/**
 * The common shape of stay, meal and seat. `note` may be empty; `title` has a fallback in each of
 * the three builders.
 */
interface ServiceItem {
  title: string
  state: string
  tone: Tone
  note: string
}

/** Cars stand on the order, the others in the whole dossier only: what isn't loaded is undefined, which isn't "none". */
export function toServices(order?: Row, gathered?: Row) {
  // `&&` hands an absent source on as undefined, while a loaded dossier yields lists, possibly
  // empty. The seat is a single object, so it is wrapped in a list of one to be counted like the
  // others.
  return {
    shuttle: order && shuttleFacts(order),
    hotels: gathered && rowsOf(gathered.hotelOrders).map(toHotelStay),
    meals: gathered && rowsOf(gathered.mealTickets).map(toMeal),
    seats: gathered && (gathered.seatInfo ? [toSeat(gathered.seatInfo as Row)] : []),
  }
}

/**
 * Takes the result of `toServices`. An empty list has length 0 and so adds no words: two stays and
 * no meals give just "酒店 2".
 */
export function servicesSummary({ shuttle, hotels, meals, seats }: RelatedServices): string {
  const found = joined(
    shuttle?.length && '接送站',
    hotels?.length && `酒店 ${hotels.length}`,
    meals?.length && `餐票 ${meals.length}`,
    seats?.length && '已排座',
  )
  // `hotels` stands in for meals and seats too, as all three come from the same dossier. With only
  // an order that has car facts, the text is "接送站" followed by "其他未加载"; with an empty car list it
  // is "未加载", because nothing can be said about the rest.
  if (shuttle && hotels) return found || '暂无关联项'
  return found ? joined(found, '其他未加载') : '未加载'
}

// ---------- Cars ----------

const wishes = (wanted: unknown, status: unknown, [yes, no]: readonly [string, string]) =>
  textOf(status) || [no, yes][Number(wanted)] || '未登记'

/** Empty while nobody has said anything about cars */
export function shuttleFacts(order: Row): Fact[] {
  const has = (...names: string[]) => !!firstTextOf(order, ...names)
  // Number(null) and Number('') are 0, so an empty code counts as a "no". An absent one becomes
  // NaN and matches neither.
  const isSaid = (wanted: unknown) => [0, 1].includes(Number(wanted))
  const { isPickup, isDropoff } = order
  const isKnown = isSaid(isPickup) || isSaid(isDropoff)
  if (!isKnown && !has('trafficNo', 'dropoffTrafficNo', 'pickupPlace', 'dropoffDestinationPlace')) return []

  // Empty parts go before joining, so a date without a time leaves no dangling sign, and a line
  // with no parts is "".
  const inOne = (sign: string, ...names: string[]) =>
    names
      .map((name) => textOf(order[name]))
      .filter(Boolean)
      .join(sign)
  const arrival = [
    { label: '来程班次', value: inOne(' · ', 'trafficType', 'trafficNo') },
    { label: '接站地点', value: inOne('', 'pickupPlace') },
    { label: '到达时间', value: inOne(' ', 'arriveDate', 'arriveTime') },
    { label: '接站备注', value: inOne('', 'pickupRemark') },
  ]
  const departure = [
    { label: '返程班次', value: inOne(' · ', 'dropoffTrafficType', 'dropoffTrafficNo') },
    { label: '出发/目的', value: inOne(' → ', 'dropoffDepartPlace', 'dropoffDestinationPlace') },
    { label: '出发时间', value: inOne(' ', 'dropoffDepartDate', 'dropoffDepartTime') },
    { label: '送站备注', value: inOne('', 'dropoffRemark') },
  ]
  // Travel details count as much as the wish: with `isPickup` 0 but a `trafficNo` filled in, the
  // arrival lines still appear.
  const comes = isOne(isPickup) || has('trafficNo', 'pickupPlace')
  const leaves = isOne(isDropoff) || has('dropoffTrafficNo', 'dropoffDestinationPlace')
  // The final filter removes lines without a value. Both wish lines survive it, since `wishes`
  // falls back to "未登记".
  return [
    { label: '接站意愿', value: wishes(isPickup, order.pickupStatus, ['需要接站', '无需接站']) },
    ...(comes ? arrival : []),
    { label: '送站意愿', value: wishes(isDropoff, order.dropoffStatus, ['需要送站', '无需送站']) },
    ...(leaves ? departure : []),
  ].filter(({ value }) => value)
}

// ---------- Hotel, meals, seat ----------

export function hotelOrderSummary(order: Row): string {
  // Both places are kept, even when empty, so that a lone check-out date reads "- 至" and the date,
  // not as if it were the check-in.
  const dates = ['checkInDate', 'checkOutDate'].map((name) => textOf(order[name]))
  const number = firstTextOf(order, 'roomNumber', 'roomNo')
  const { payAmount, totalAmount } = order
  // Tests for undefined, not for falsy: an amount of 0 still shows a price. The price is left out
  // only when both fields are absent.
  const isPriced = payAmount !== undefined || totalAmount !== undefined
  const facts = joined(
    firstTextOf(order, 'roomName', 'roomTypeName'),
    dates.some(Boolean) && dates.map((date) => date || '-').join(' 至 '),
    number && `房号 ${number}`,
    isPriced && yuan(paidOrDue(order)),
  )
  return facts || '已关联酒店预订'
}

/**
 * The id serves as title when the order carries neither name; all details are left to
 * `hotelOrderSummary`.
 */
const toHotelStay = (order: Row): ServiceItem => ({
  title: firstTextOf(order, 'hotelName', 'name') || `酒店单 #${normalizeId(order.id)}`,
  state: payStatusLabel(order.status),
  tone: payStatusTone(order.status),
  note: hotelOrderSummary(order),
})

function toMeal(ticket: Row): ServiceItem {
  // The code is used as an index. An absent one gives NaN and an unknown one finds no entry; both
  // fall back to entry 0, without which the destructuring would throw.
  const { label, tone } = guestMealStatuses[Number(ticket.status)] ?? guestMealStatuses[0]!
  const verified = textOf(ticket.verifyTime)
  return {
    title: firstTextOf(ticket, 'ticketName', 'mealName', 'name') || '会议餐票',
    state: label,
    tone,
    note: joined(textOf(ticket.mealDate), verified && `核销：${formatDateTime(verified)}`),
  }
}

const toSeat = (seat: Row): ServiceItem => ({
  title: textOf(seat.venueName) || '主会场',
  state: textOf(seat.displayLabel) || '已排座',
  tone: 'info',
  note: textOf(seat.zoneName) && `分区：${textOf(seat.zoneName)}`,
})
