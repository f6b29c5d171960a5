/*
 * Checks the hotel page's pure helpers without mounting anything: where a risk leads, which field
 * a search tries first, what passes for a room number, how rooms group by floor and what the
 * check-in note says. Rows go through the same converters that the helpers' input types come from,
 * so a change in those can fail here too.
 */
import { expect, test } from 'vitest'
import { toHotelOrder } from '../lodging/hotelOrders.ts'
import { toRoomAssign, toRoomNumber } from '../lodging/hotelRooms.ts'
import { checkInNote } from './checkInNote.ts'
import { toRisk } from './hotelRisks.ts'
import { assignSearchFields, isRoomNumber } from './roomSearch.ts'
import { groupRooms } from './useRoomGrid.ts'

// A route of `HotelOrder` beats the usual target, whereas the room number route moves the orphaned
// assignment to the grid but leaves the order date risk with the orders.
test.each([
  [{ riskType: 'UNASSIGNED_ORDER' }, '待分房订单积压', 'pending'],
  [{ riskType: 'UNASSIGNED_ORDER', suggestedRoute: 'HotelOrder' }, '待分房订单积压', 'orders'],
  [{ riskType: 'ORPHAN_ASSIGNMENT', suggestedRoute: 'hotelactivityroomnumber' }, '孤立分房记录', 'grid'],
  [{ type: 'invalid_order_date', suggestedRoute: 'hotelactivityroomnumber' }, '订单入住日期异常', 'orders'],
  [{ type: 'UNCONFIRMED_HANDOVER' }, '待确认酒店交接', 'settle'],
  [{ title: '门锁离线', type: 'LOCK' }, '门锁离线', 'assigns'],
  [{}, '房态异常', 'assigns'],
])('the risk %j', (row, title, target) => {
  expect(toRisk(row)).toMatchObject({ title, target })
})

// HT2026081002 has exactly the twelve signs from which a text counts as an order number first.
test.each([
  ['13800000002', 'mobile'],
  ['HT2026081002', 'orderSn'],
  ['A1203', 'number'],
  ['3#', 'number'],
  ['林知远', 'contact'],
  ['Alice', 'contact'],
])('%s is searched for as %s first', (text, field) => {
  expect(assignSearchFields(text)[0]).toBe(field)
})

test('a room number may be as long as twelve signs', () => {
  expect(['1203', 'A-1203#', '123456789012'].every((text) => isRoomNumber(text))).toBe(true)
  // Refused in turn: thirteen signs, a blank with Chinese letters, nothing at all, and letters
  // without a digit.
  expect(['1234567890123', '大床 3', '', 'AB'].some((text) => isRoomNumber(text))).toBe(false)
})

test('floors stand in the order of their numbers, those without one last', () => {
  // Floor 10 holds a vacant room and an occupied bed, hence 1 and 1 below; the locked room on
  // floor 2 counts as neither.
  const rooms = [
    { floor: 10 },
    { floor: 2, roomStatus: 'LOCKED' },
    { floor: 'B1' },
    { floor: 10, bedNumber: 1, occupiedUnits: 1 },
  ]
  const groups = groupRooms(rooms.map(toRoomNumber), 'floor', () => '')
  expect(groups.map(({ title, vacant, occupied }) => [title, vacant, occupied])).toEqual([
    ['2层', 0, 0],
    ['10层', 1, 1],
    ['B1层', 1, 0],
  ])
})

test('the check-in note names the rooms that are still valid', () => {
  const order = toHotelOrder({
    id: 7,
    status: 1,
    contact: '林知远',
    roomName: '标准双床房',
    inDate: '2027-01-01 14:00',
  })
  const rooms = (...rows: object[]) =>
    checkInNote(
      order,
      '云杉宾馆',
      rows.map((row) => toRoomAssign({ ...row })),
    ).split('\n')
  // Index 5 is the line of rooms: 801 has status 0 and gives way to 802, and the row without a
  // number reads 待排.
  expect(rooms({ roomNumber: '801', status: 0 }, { roomNumber: '802' }, {})[5]).toBe('房号：802、待排')
  // With no valid room left, the invalid one is named after all.
  expect(rooms({ roomNumber: '801', status: 0 })[5]).toBe('房号：801')
  expect(rooms()[4]).toBe('入离日期：2027-01-01 至 -')
})
