import { textOf, rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { toNumberOr } from '@/services/format/number.ts'

export type SummaryTab = 'booking' | 'reconcile'

/** The backend's versions name things apart: the first figure that is there counts, a 0 too. */
const figureOf = (...values: unknown[]) =>
  values.reduce<number | undefined>((found, value) => found ?? toNumberOr(value, undefined), undefined) ?? 0
const listOf = (...values: unknown[]) => values.map(rowsOf).find((rows) => rows.length) ?? []
const wordsOf = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? ''

export function toBookingSummary(summary: Row, statistics: Row) {
  return {
    orders: figureOf(statistics.effectiveOrderCount, summary.effectiveOrderCount),
    paid: figureOf(statistics.paidAmount, summary.paidAmount),
    nights: figureOf(summary.totalRoomNights, statistics.totalRoomNights),
    unpaid: figureOf(statistics.pendingPayCount, summary.unpaidOrderCount),
    hotels: listOf(summary.hotels, summary.hotelSummaries, summary.byHotel).map((hotel) => ({
      name: wordsOf(hotel.hotelName, hotel.name, '合作酒店'),
      amount: figureOf(hotel.paidAmount, hotel.totalAmount),
      orders: figureOf(hotel.orderCount, hotel.effectiveOrderCount),
      places: figureOf(hotel.roomCount, hotel.totalNumber),
      nights: figureOf(hotel.roomNights),
      rooms: rowsOf(hotel.rooms).map((room) => ({
        name: wordsOf(room.roomName, room.name),
        orders: figureOf(room.orderCount),
        nights: figureOf(room.roomNights),
        amount: figureOf(room.paidAmount, room.amount),
      })),
    })),
    days: listOf(summary.dates, summary.dailySummaries, summary.byDate).map((day) => ({
      date: wordsOf(day.date, day.businessDate).slice(0, 10),
      rooms: figureOf(day.roomCount, day.totalRooms, day.count),
      beds: figureOf(day.bedCount),
    })),
  }
}

export function toReconciliation(counters: Row, issues: Row[]) {
  return {
    /** More than are listed: only the first 50 are */
    total: Math.max(issues.length, figureOf(counters.totalIssueCount, counters.issueCount)),
    unassigned: figureOf(counters.unassignedCount, counters.pendingOrderCount),
    overAssigned: figureOf(counters.overAssignedCount),
    mismatched: figureOf(counters.mismatchCount),
    issues: issues.map((issue) => {
      const { orderSn, contact, mobile, ...place } = textsOf(
        issue,
        ...(['orderSn', 'contact', 'mobile', 'hotelName', 'roomName', 'roomNumber'] as const),
      )
      return {
        ...place,
        title: contact || orderSn || '核对差异',
        kind: wordsOf(issue.issueTypeName, issue.issueType, '待核查'),
        reason: wordsOf(issue.description, issue.reason),
        /** What the orders are searched for */
        order: orderSn || contact || mobile,
      }
    }),
  }
}
