import { orderNumber, type HotelOrder } from '../lodging/hotelOrders.ts'
import { roomBookingTypeLabel } from '../lodging/hotelRecords.ts'
import type { HotelRoomAssign } from '../lodging/hotelRooms.ts'

/** What a guest is told of their room: staff paste it into a chat. */
export function checkInNote(order: HotelOrder, hotelName: string, assigns: readonly HotelRoomAssign[]) {
  const valid = assigns.filter((one) => one.valid)
  // Valid assignments push out the others; if none is valid, all are named. No assignments at all
  // leave the line empty.
  const numbers = (valid.length ? valid : assigns).map(({ roomNumber }) => roomNumber || '待排')
  const { roomName, roomType, inDate, outDate } = order.line
  return [
    '【酒店入住凭条】',
    `酒店：${hotelName}`,
    `房型：${roomName || '标准房型'}（${roomBookingTypeLabel(roomType)}）`,
    `入住人：${order.contact || '-'} ${order.mobile}`,
    `入离日期：${inDate || '-'} 至 ${outDate || '-'}`,
    `房号：${numbers.join('、')}`,
    `订单号：${orderNumber(order)}`,
  ].join('\n')
}
