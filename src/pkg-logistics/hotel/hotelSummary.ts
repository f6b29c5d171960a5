/*
 * Shapes the backend's replies into the figures of the booking summary and the reconciliation.
 * Each figure or list is sought under several field names in a fixed order, and the first usable
 * one wins. Top figures stay undefined when nobody sent them, whereas figures within rows fall
 * back to 0.
 */
import { firstText, rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { toNumberOr } from '@/services/format/number.ts'

export type SummaryTab = 'booking' | 'reconcile'

/** The backend's versions name things apart: the first figure that is there counts, a 0 too. */
const sentFigure = (...values: unknown[]) =>
  values.reduce<number | undefined>((found, value) => found ?? toNumberOr(value, undefined), undefined)
/**
 * For figures within rows, where a missing value may count as 0.
 */
const firstFigure = (...values: unknown[]) => sentFigure(...values) ?? 0
/**
 * An empty list doesn't end the search as a figure of 0 does: `dates: []` gives way to a filled
 * `byDate`. If none holds a row, the result is an empty list.
 */
const firstRows = (...values: unknown[]) => values.map(rowsOf).find((rows) => rows.length) ?? []

/**
 * The order of arguments decides when both replies carry a figure: `statistics` goes first for
 * orders, payments and unpaid orders, `summary` for room nights. Swapping them would change what
 * is shown wherever the two disagree.
 */
export function toBookingSummary(summary: Row, statistics: Row) {
  return {
    // Undefined where nobody has sent one: that isn't 0
    orders: sentFigure(statistics.effectiveOrderCount, summary.effectiveOrderCount),
    paid: sentFigure(statistics.paidAmount, summary.paidAmount),
    nights: sentFigure(summary.totalRoomNights, statistics.totalRoomNights),
    unpaid: sentFigure(statistics.pendingPayCount, summary.unpaidOrderCount),
    hotels: firstRows(summary.hotels, summary.hotelSummaries, summary.byHotel).map((hotel) => ({
      name: firstText(hotel.hotelName, hotel.name, '合作酒店'),
      amount: firstFigure(hotel.paidAmount, hotel.totalAmount),
      orders: firstFigure(hotel.orderCount, hotel.effectiveOrderCount),
      places: firstFigure(hotel.roomCount, hotel.totalNumber),
      nights: firstFigure(hotel.roomNights),
      rooms: rowsOf(hotel.rooms).map((room) => ({
        name: firstText(room.roomName, room.name),
        orders: firstFigure(room.orderCount),
        nights: firstFigure(room.roomNights),
        amount: firstFigure(room.paidAmount, room.amount),
      })),
    })),
    days: firstRows(summary.dates, summary.dailySummaries, summary.byDate).map((day) => ({
      date: firstText(day.date, day.businessDate).slice(0, 10),
      rooms: firstFigure(day.roomCount, day.totalRooms, day.count),
      beds: firstFigure(day.bedCount),
    })),
  }
}

/**
 * Without a counter, the total is the number of listed issues, and the three counts below stay
 * undefined instead of turning into 0.
 */
export function toReconciliation(counters: Row, issues: Row[]) {
  return {
    /** More than are listed: only the first 50 are */
    total: Math.max(issues.length, firstFigure(counters.totalIssueCount, counters.issueCount)),
    unassigned: sentFigure(counters.unassignedCount, counters.pendingOrderCount),
    overAssigned: sentFigure(counters.overAssignedCount),
    mismatched: sentFigure(counters.mismatchCount),
    issues: issues.map((issue) => {
      // Order number, contact and mobile are taken out, so the spread of `place` passes on just
      // the hotel and room fields.
      const { orderSn, contact, mobile, ...place } = textsOf(
        issue,
        'orderSn',
        'contact',
        'mobile',
        'hotelName',
        'roomName',
        'roomNumber',
      )
      // The title prefers the person's name, the search text the order number. An issue with a
      // mobile alone is titled 核对差异 but is still searched for by that mobile.
      return {
        ...place,
        title: contact || orderSn || '核对差异',
        kind: firstText(issue.issueTypeName, issue.issueType, '待核查'),
        reason: firstText(issue.description, issue.reason),
        /** What the orders are searched for */
        order: orderSn || contact || mobile,
      }
    }),
  }
}
