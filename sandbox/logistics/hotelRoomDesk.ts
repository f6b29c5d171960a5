/*
 * Lists rooms and assignments, gives rooms to guests, moves them, and takes rooms back. The three
 * calls that assign all end in `assignAll`, which finds or makes the room for each number and
 * leaves the checks to `assign`. Lists and exports build their rows the same way, and the events
 * by order or by room are read from the log that assigning, moving and releasing write to.
 */
import { csv } from '../stage-academic/agenda.ts'
import { on, paged, records, Refusal, type Call } from '../core.ts'
import { findLine, findOrder, inHotel } from './hotelOrders.ts'
import {
  allOrNothing,
  assign,
  assignRow,
  assigns,
  findAssign,
  findRoom,
  move,
  newRoom,
  release,
  roomNumbered,
  roomRow,
  rooms,
  stayEvents,
  type Place,
} from './hotelRooms.ts'
import { findRoomType } from './hotels.ts'
import { keep, matching } from '../keep.ts'
import { onceById } from '../settings.ts'

/** Room numbers, who gets which, and what they are tagged with. */
const ofRooms = '/hotel/hotelactivityroomnumber'
const ofAssigns = '/hotel/hotelactivityroomassign'

on(`GET ${ofRooms}/list`, ({ query }) => {
  const { occupancyType = '', number = '', statisticsDate } = query
  // Without `statisticsDate` the occupancy is that of today.
  const found = rooms.value.filter(inHotel(query)).map((room) => roomRow(room, statisticsDate))
  return paged(matching(found, { occupancyType, number }), query)
})

on(`GET ${ofRooms}/export`, ({ query }) =>
  csv([
    ['房号', '房型', '房态', '入住人'],
    ...rooms.value
      .filter(inHotel(query))
      .map((room) => roomRow(room))
      .map((row) => [
        row.number,
        row.roomName,
        row.effectiveStatus,
        row.occupants.map((one) => one.contact).join(' '),
      ]),
  ]),
)

// ---------- Guests get their rooms ----------

interface Wanted extends Place {
  orderDetailId: number
  roomNumber: string[]
  createMissingRoomNumbers?: boolean
}

/** One room for each number; those that nobody has entered yet are made on demand. */
export function assignAll(wanted: Wanted[]) {
  // The items stand or fall together: a refusal at the last one also undoes the rooms made and the
  // guests placed before it.
  allOrNothing(() => {
    for (const { orderDetailId, roomNumber, createMissingRoomNumbers, ...place } of wanted) {
      const { line } = findLine(orderDetailId)
      // Each number uses up one unit of the line, so three numbers for a line of two are refused
      // at the third.
      for (const number of roomNumber) {
        // The search covers the whole hotel. A number that exists under another room type is found
        // here and refused by `assign`, instead of being made a second time.
        let room = roomNumbered(findRoomType(line.hotelActivityRoomId), number)
        if (!room && !createMissingRoomNumbers) throw new Refusal(`房号 ${number} 不存在`)
        if (!room) rooms.value.push((room = newRoom(line.hotelActivityRoomId, number)))
        assign(line, room, place)
      }
    }
  })
}

on(
  `POST ${ofRooms}/assignBatch`,
  onceById(({ body }) => assignAll([body as Wanted])),
)
on(
  `POST ${ofRooms}/assignMultiOrderBatch`,
  onceById(({ body }) => assignAll(body.items)),
)
on(
  `POST ${ofRooms}/batchAssign`,
  onceById(({ body }) => {
    // Turned into a number because `assignAll` works with numbers. Each item then puts one guest
    // into this same room, until its beds are full.
    const { number } = findRoom(body.numberId)
    assignAll(body.items.map((item: Wanted) => ({ ...item, roomNumber: [number] })))
  }),
)

// ---------- Who is where ----------

const assignsIn = (query: Call['query']) =>
  assigns.value.filter(({ orderDetailId }) => inHotel(query)(findLine(orderDetailId).line)).map(assignRow)

on(`GET ${ofAssigns}/list`, ({ query }) => {
  const { status = '', number: roomNumber = '', mobile = '', orderSn = '', contact = '' } = query
  return paged(matching(assignsIn(query), { status, roomNumber, mobile, orderSn, contact }), query)
})
on(`GET ${ofAssigns}/export`, ({ query }) =>
  csv([
    ['房号', '入住人', '手机号', '入住', '退房'],
    ...matching(assignsIn(query), { status: query.status ?? '' }).map((one) => [
      one.roomNumber,
      one.contact,
      one.mobile,
      one.inDate,
      one.outDate,
    ]),
  ]),
)
on(`GET ${ofAssigns}/listByOrderId/:id`, (_call, id) => {
  const lines = findOrder(id).lines.map((line) => line.id)
  // Assignments that were given back are listed too, since their status isn't looked at.
  return { result: assigns.value.filter((one) => lines.includes(one.orderDetailId)).map(assignRow) }
})
on(
  `POST ${ofAssigns}/change`,
  onceById(({ body: { id, roomNumber, ...place } }) => {
    const one = findAssign(id)
    // The type in the body only tells which hotel to search; `move` then compares the type of the
    // room with that of the booked line.
    const room = roomNumbered(findRoomType(place.hotelActivityRoomId), roomNumber)
    if (!room) throw new Refusal(`房号 ${roomNumber} 不存在`)
    move(one, room, place)
  }),
)
on(`POST ${ofAssigns}/cancel`, ({ query }) => release(findAssign(query.id)))

on('GET /hotel/stay-events/byOrder/:id', (_call, id) => ({
  list: stayEvents.value.filter(({ orderId }) => String(orderId) === id),
}))
// Locking and repair are logged with order 0, so they show up under the room and not under an
// order.
on('GET /hotel/stay-events/byRoomNumber/:id', (_call, id) => ({
  list: stayEvents.value.filter(({ roomNumberId }) => String(roomNumberId) === id),
}))

// ---------- Tags ----------

const tags = records(() =>
  ['VIP专家', '无烟楼层', '连住不换房'].map((name, n) => ({
    id: 88_101 + n,
    activityId: '1001',
    name,
    paixu: n + 1,
  })),
)
keep(
  '/hotel/hotelassigntag',
  tags,
  { one: 'hotelAssignTag' },
  {
    'GET /findByActivityId/:id': (_call, id) => ({
      result: tags.value.filter(({ activityId }) => String(activityId) === id),
    }),
  },
)
