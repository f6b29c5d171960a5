import { firstId, normalizeId } from '@/services/format/id.ts'
import { PAID } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { paidOrDue } from '@/services/format/orderMoney.ts'
import { countOf, firstText, rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { dayOf } from './hotelRecords.ts'

/** What is booked in an order. Older orders say it themselves, without a line. */
function toLine(line: Row, order: Row) {
  const roomNumbers = firstText(
    line.assignRoomNumbers,
    line.roomNumber,
    order.assignRoomNumbers,
    order.roomNumber,
  )
  const isFlat = line === order
  return {
    /** `orderDetailId` */
    id: isFlat
      ? firstId(order.hotelOrderDetailId, order.orderDetailId)
      : firstId(line.id, order.hotelOrderDetailId, order.orderDetailId),
    hotelActivityId: firstId(line.hotelActivityId, order.hotelActivityId),
    hotelActivityRoomId: firstId(line.hotelActivityRoomId, order.hotelActivityRoomId),
    hotelName: firstText(line.hotelName, line.hotelActivityName, order.hotelName, order.hotelActivityName),
    roomName: firstText(line.roomName, line.hotelActivityRoomName, order.roomName, order.roomTypeName),
    roomType: toNumberOr(line.roomType ?? order.roomType, 0),
    inDate: dayOf(line.inDate || order.inDate),
    outDate: dayOf(line.outDate || order.outDate),
    /** Rooms or beds */
    number: isFlat ? 1 : Math.max(1, countOf(line.number, 1)),
    /** How many of them have a room number */
    assignNumber: isFlat ? Number(!!roomNumbers) : countOf(line.assignNumber),
    roomNumbers,
    contact: firstText(line.contact, order.contact),
    mobile: firstText(line.mobile, order.mobile),
  }
}
export type HotelOrderDetail = ReturnType<typeof toLine>

export function toHotelOrder(row: Row) {
  const lines = rowsOf(row.hotelOrderDetailEntities).map((line) => toLine(line, row))
  const totalAmount = row.totalAmount ?? row.payAmount ?? row.price
  return {
    ...textsOf(row, 'orderSn', 'contact', 'mobile', 'remarks', 'refundReason', 'credit'),
    ...textsOf(row, 'invoiceFileUrl', 'invoiceFileName'),
    id: normalizeId(row.id),
    status: toNumberOr(row.status, -1),
    /** What the order costs, and what was paid for it */
    total: toNumberOr(totalAmount, 0),
    paid: toNumberOr(row.payAmount, 0),
    /** What a refund gives back; `total` until it's paid */
    refund: paidOrDue({ ...row, totalAmount }),
    source: toNumberOr(row.source, 3),
    lines,
    /** The first line, or what the order says in place of one */
    line: lines[0] ?? toLine(row, row),
    /** As the server sent it */
    sent: row,
  }
}
export type HotelOrder = ReturnType<typeof toHotelOrder>

/** What staff call an order by */
export const orderNumber = ({ orderSn, id }: { orderSn: string; id: string }) => orderSn || id
export const stayOf = ({ inDate, outDate }: { inDate: string; outDate: string }) =>
  `${inDate || '-'} ~ ${outDate || '-'}`

// ---------- Who still needs a room ----------

const leftOf = ({ number, assignNumber }: HotelOrderDetail) => Math.max(0, number - assignNumber)

function toPending(order: HotelOrder, line: HotelOrderDetail) {
  return {
    ...line,
    key: `${order.id}_${line.id}`,
    orderId: order.id,
    orderDetailId: line.id,
    orderSn: order.orderSn,
    totalCount: line.number,
    assignedCount: line.assignNumber,
    remainingCount: Math.max(1, leftOf(line)),
  }
}
/** A line of an order that needs room numbers */
export type PendingAssignItem = ReturnType<typeof toPending>

const pendingLines = ({ status, lines, line }: HotelOrder) =>
  status === PAID ? (lines.length ? lines : [line]).filter((one) => one.id && leftOf(one)) : []

export const orderNeedsAssignment = (order: HotelOrder) => pendingLines(order).length > 0
export const pendingAssignItemsOf = (orders: readonly HotelOrder[]) =>
  orders.flatMap((order) => pendingLines(order).map((line) => toPending(order, line)))
/** The first line without its rooms; none when the server names no line. */
export function pendingAssignItemOf(order: HotelOrder): PendingAssignItem | undefined {
  const line = pendingLines(order)[0] ?? order.line
  return line.id ? toPending(order, line) : undefined
}
