/*
 * Checks the conversions of this folder with tables of cases: stock days, typed room numbers, a
 * room's state and floor, and which orders still need rooms. The rows carry just the fields in
 * question, so the cases also pin down the defaults for whatever is absent. They call the
 * converters directly and need no page or server.
 */
import { expect, test } from 'vitest'
import {
  orderNeedsAssignment,
  pendingAssignItemOf,
  pendingAssignItemsOf,
  toHotelOrder,
} from './hotelOrders.ts'
import { parseRoomNumbers, toRoomNumber, toRoomOnOffer } from './hotelRooms.ts'
import { toHotelRoomStock } from './hotelStock.ts'

test.each(['2027-01-03', '2027/01/03', '2027-01-03 00:00:00', '2027/1/3'])(
  'rooms on sale on %s are found by their day',
  (stockDate) => expect(toHotelRoomStock({ stockDate }).stockDate).toBe('2027-01-03'),
)

// 10 lies in both 08-10 and 8至10 but comes out once. 801-1001 would make 201 numbers, over the
// limit, so it stays as typed.
test.each([
  ['801-803', '801 802 803'],
  ['A101~103', 'A101 A102 A103'],
  ['a101~A103', 'a101 a102 a103'],
  ['08-10; 8至10', '08 09 10 8 9'],
  ['801 - 803', '801 802 803'],
  ['810-801 A101-B105、801-1001', '810-801 A101-B105 801-1001'],
  ['801，802、803;804\n805 806\t801', '801 802 803 804 805 806'],
  ['１２０１、Ａ１０１～１０３', '1201 A101 A102 A103'],
  [' ，', ''],
])('the room numbers in %j', (text, numbers) => {
  expect(parseRoomNumbers(text).join(' ')).toBe(numbers)
})

test.each([
  [{}, 'vacant', '空闲可分'],
  [{ roomStatus: 'NORMAL', capacityUnits: 2, occupiedUnits: 1 }, 'partial', '部分入住'],
  [{ roomStatus: 'NORMAL', bedNumber: 2, occupiedUnits: 2 }, 'full', '已占用'],
  [{ effectiveStatus: 'FULL' }, 'full', '已满房'],
  [{ effectiveStatus: '', roomStatus: 'LOCKED' }, 'blocked', '已锁房'],
  [{ effectiveStatus: 'AVAILABLE', roomStatus: 'MAINTENANCE' }, 'vacant', '空闲可分'],
  [{ status: 0 }, 'blocked', '不可用'],
  [{ status: 2 }, 'full', '已占用'],
])('the state of a room with %j', (row, occupancy, label) => {
  expect(toRoomNumber(row)).toMatchObject({ occupancy, label })
})

// The first row is vacant for `toRoomNumber` above; here its MAINTENANCE wins over AVAILABLE.
test.each([
  [{ effectiveStatus: 'AVAILABLE', roomStatus: 'MAINTENANCE' }, 'blocked'],
  [{ roomStatus: 'normal', occupancyType: 'full' }, 'full'],
  [{ effectiveStatus: 'AVAILABLE', occupancyType: 'BLOCKED' }, 'blocked'],
  [{ effectiveStatus: 'CLEANING', occupancyType: 'EMPTY' }, 'blocked'],
  [{ occupancyType: 'PARTIAL', capacityUnits: 2, occupiedUnits: 1 }, 'partial'],
])('a room with %j is on offer as %s', (row, occupancy) => {
  expect(toRoomOnOffer(row).occupancy).toBe(occupancy)
})

test.each([
  [{ floor: 5 }, '5层'],
  [{ floor: '5F' }, '5F'],
  [{ number: '1203' }, '12层'],
  [{ roomNumber: 'A0805' }, '8层'],
  [{ number: '012' }, '其他楼层'],
])('the floor of %j', (row, floor) => {
  expect(toRoomNumber(row).floor).toBe(floor)
})

// `queue` holds the rooms left for each pending line, `asked` what `pendingAssignItemOf` gives.
// With all rooms assigned the queue is empty, yet `asked` is 1: the function falls back to the
// order's own line, and `remainingCount` is at least 1.
test.each([
  ['half of its rooms', { hotelOrderDetailEntities: [{ id: 7, number: 2, assignNumber: 1 }] }, [1], 1],
  ['all of them', { hotelOrderDetailEntities: [{ id: 7, number: 2, assignNumber: 2 }] }, [], 1],
  ['none, no number', { hotelOrderDetailEntities: [{ id: 7 }, { id: 8, number: 0 }] }, [1, 1], 1],
  ['none, and no lines', { orderDetailId: 7 }, [1], 1],
  ['a room, and no lines', { orderDetailId: 7, roomNumber: '801' }, [], 1],
  ['nothing that names a line', {}, [], undefined],
])('a paid order with %s', (_case, fields, queue, asked) => {
  // The status goes in as text; `toHotelOrder` makes it the number that is compared with `PAID`.
  const order = toHotelOrder({ id: 1, status: '1', ...fields })
  expect(pendingAssignItemsOf([order]).map(({ remainingCount }) => remainingCount)).toEqual(queue)
  expect(orderNeedsAssignment(order)).toBe(queue.length > 0)
  expect(pendingAssignItemOf(order)?.remainingCount).toBe(asked)
  // The same fields under another status queue nothing, whatever rooms are left.
  expect(orderNeedsAssignment(toHotelOrder({ id: 1, status: 3, ...fields }))).toBe(false)
})
