/*
 * Counts orders, beds and open problems of a conference, or of one of its hotels, for the
 * dashboard calls. Nothing is stored: the figures are worked out from the lists of orders, rooms
 * and handovers as they are at the time of the call. The problems are built in one place, so the
 * total above and the list of risks agree, and the same bed count serves the present and the days
 * of the trend.
 */
import { on, paged, type Call } from '../core.ts'
import { handovers } from './hotelHandovers.ts'
import { needsRoom } from './hotelOrderDesk.ts'
import { bookedIn, dayOf, inHotel, nightsIn, ordersOf } from './hotelOrders.ts'
import { leftOf, roomRow, rooms } from './hotelRooms.ts'

/** The figures above the hotels of a conference, and what needs a look. */
function risksOf(query: Call['query']) {
  // Only the first order that still needs a room is taken, so ten of them give one risk, not ten.
  const [waiting] = ordersOf(query).filter(needsRoom)
  const unconfirmed = handovers.value.filter(
    ({ activityId, hotelActivityId, status }) =>
      status === 2 &&
      activityId === query.activityId &&
      (!query.hotelActivityId || String(hotelActivityId) === query.hotelActivityId),
  )
  return [
    ...(waiting
      ? [
          {
            riskType: 'UNASSIGNED_ORDER',
            level: 'HIGH',
            description: '已付款订单尚未分配房号',
            detail: {
              ...bookedIn(waiting.lines.find(leftOf)!),
              contact: waiting.contact,
              orderSn: waiting.orderSn,
            },
          },
        ]
      : []),
    ...unconfirmed.map(({ hotelActivityId, hotelName }) => ({
      riskType: 'UNCONFIRMED_HANDOVER',
      level: 'MEDIUM',
      description: '交接名单已发送，酒店尚未确认',
      detail: { hotelActivityId, hotelName },
    })),
  ]
}

function loadOn(query: Call['query'], day?: string) {
  const found = rooms.value.filter(inHotel(query)).map((room) => roomRow(room, day))
  return {
    occupiedRoomCount: found.filter(({ occupiedUnits }) => occupiedUnits).length,
    occupiedUnits: found.reduce((sum, room) => sum + room.occupiedUnits, 0),
    totalCapacityUnits: found.reduce((sum, room) => sum + room.capacityUnits, 0),
  }
}

on('GET /hotel/dashboard/overview', ({ query }) => {
  const paid = ordersOf(query).filter(({ status }) => status === 1)
  const unassignedCount = paid.filter(needsRoom).length
  return {
    data: {
      orders: { effectiveOrderCount: paid.length, unassignedCount },
      rooms: loadOn(query),
      assignments: { pendingOrderCount: unassignedCount },
      risks: { totalCount: risksOf(query).length },
    },
  }
})
on('GET /hotel/dashboard/trends', ({ query }) => {
  const { startDate: inDate = dayOf(-6), endDate = dayOf() } = query
  // `nightsIn` leaves out the last day, so `endDate` is added: a start on the 1st and an end on
  // the 3rd give three entries.
  return {
    list: [...nightsIn({ inDate, outDate: endDate }), endDate].map((date) => {
      const { occupiedUnits, totalCapacityUnits } = loadOn(query, date)
      // Rounded to one decimal: 10 of 360 units come to 27.8 per mille, so 28, so 2.8 percent.
      // Without any capacity the 0 itself comes out and nothing is divided by it.
      const occupancyRate = totalCapacityUnits && Math.round((occupiedUnits / totalCapacityUnits) * 1000) / 10
      return {
        date,
        occupiedUnits,
        totalCapacityUnits,
        occupancyRate,
        riskCount: date === dayOf() ? risksOf(query).length : 0,
      }
    }),
  }
})
on('GET /hotel/dashboard/risks', ({ query }) => paged(risksOf(query), query))
