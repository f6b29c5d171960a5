/*
 * Adds up a hotel's orders for the statistics and the booking summary, and lists paid orders that
 * still need a room. Money and room nights come from paid orders, those at status 1, while the
 * summary's day by day counts come from live ones. All figures are worked out afresh from the
 * orders at each request.
 */
import { on, paged, type Call } from '../core.ts'
import { needsRoom } from './hotelOrderDesk.ts'
import { bookedIn, isLive, nightsIn, nightsOf, ordersOf, type Order } from './hotelOrders.ts'
import { leftOf } from './hotelRooms.ts'

/** What the orders come to, by hotel and by day, and who paid without getting a room. */
const paidOf = (query: Call['query']) => ordersOf(query).filter(({ status }) => status === 1)
/**
 * Counts places rather than rooms: 2 beds for 3 nights make 6, even if they share one double.
 */
const placeNights = (orders: Order[]) =>
  orders.flatMap(({ lines }) => lines).reduce((sum, line) => sum + nightsOf(line) * line.number, 0)

function figuresOf(orders: Order[]) {
  return {
    orderCount: orders.length,
    roomCount: orders.flatMap(({ lines }) => lines).reduce((sum, { number }) => sum + number, 0),
    roomNights: placeNights(orders),
    paidAmount: orders.reduce((sum, { payAmount }) => sum + payAmount, 0),
  }
}

on('GET /hotel/hotelorder/statistics', ({ query }) => {
  const paid = paidOf(query)
  const { paidAmount, roomNights } = figuresOf(paid)
  // Status 0 is an order awaiting payment. These are counted over all orders of the query, as
  // paidOf has dropped them.
  const pendingPayCount = ordersOf(query).filter(({ status }) => !status).length
  return {
    statistics: {
      effectiveOrderCount: paid.length,
      paidAmount,
      totalRoomNights: roomNights,
      pendingPayCount,
    },
  }
})

on('GET /hotel/hotelorder/bookingSummary', ({ query }) => {
  const paid = paidOf(query)
  // An order belongs to the hotel and room of its first line, so its whole amount is counted
  // there. Every order needs at least one line.
  const places = new Map(paid.map((order) => [order, bookedIn(order.lines[0]!)]))
  // Groups in order of first appearance. It hands back `found` so that a hotel's orders can be
  // grouped again by room; both callers strip it from the reply.
  const by = (name: 'hotelName' | 'roomName', orders: Order[]) =>
    [...new Set(orders.map((order) => places.get(order)![name]))].map((value) => {
      const found = orders.filter((order) => places.get(order)![name] === value)
      return { [name]: value, ...figuresOf(found), found }
    })
  // Chosen by isLive instead of status 1, so the days needn't agree with the hotel figures above.
  const lines = ordersOf(query)
    .filter(isLive)
    .flatMap((order) => order.lines)
  const days = [...new Set(lines.flatMap(nightsIn))].sort()
  return {
    summary: {
      hotels: by('hotelName', paid).map(({ found, ...hotel }) => ({
        ...hotel,
        rooms: by('roomName', found).map(({ found: _, ...room }) => room),
      })),
      dates: days.map((date) => {
        // A line counts on each of its nights. One line of 2 rooms and one of a single bed give
        // roomCount 2 and bedCount 1.
        const sleeping = lines.filter((line) => nightsIn(line).includes(date))
        const count = (beds: boolean) =>
          sleeping.filter(({ roomType }) => !!roomType === beds).reduce((sum, { number }) => sum + number, 0)
        return { date, roomCount: count(false), bedCount: count(true) }
      }),
    },
  }
})

/**
 * Names the first line that still has places left. The `!` holds only as long as needsRoom lets
 * through no order without such a line.
 */
const unassigned = (query: Call['query']) =>
  paidOf(query)
    .filter(needsRoom)
    .map((order) => ({
      orderSn: order.orderSn,
      contact: order.contact,
      mobile: order.mobile,
      issueTypeName: '已付未分房',
      ...bookedIn(order.lines.find(leftOf)!),
      description: '订单已付款，尚未分配房号',
    }))
// Counts the same rows that the details route lists, so the two agree for the same query.
on('GET /hotel/hotelactivityroomassign/reconcile', ({ query }) => {
  const { length } = unassigned(query)
  return {
    reconcile: { totalIssueCount: length, unassignedCount: length, overAssignedCount: 0, mismatchCount: 0 },
  }
})
on('GET /hotel/hotelactivityroomassign/reconcile/details', ({ query }) => paged(unassigned(query), query))
