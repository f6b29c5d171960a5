/*
 * Finds, exports, edits, settles, cancels, deletes and refunds hotel orders. The status decides
 * what is allowed: an unpaid order can be settled, an unpaid or paid one cancelled, and a paid one
 * or one that asks for its money back refunded. Cancelling and refunding also free the rooms,
 * while a deletion takes the assignments away altogether.
 */
import { csv } from '../stage-academic/agenda.ts'
import { on, paged, Refusal, stamp, type Call } from '../core.ts'
import { storeFile } from '../media/files.ts'
import { findLine, findOrder, isLive, orders, ordersOf, paymentOf, type Order } from './hotelOrders.ts'
import { assigns, assignsOf, leftOf, orderRow } from './hotelRooms.ts'
import { quote } from './hotelStocks.ts'
import { idsOf, matching } from '../keep.ts'

/** The list of hotel orders, and what can be done with one. */
const family = '/hotel/hotelorder'

/**
 * Three rooms ordered and two given leave one, so a paid order with such a line still needs a
 * room.
 */
export const needsRoom = ({ status, lines }: Order) => status === 1 && lines.some(leftOf)

function found({ status = '', keyword = '', drilldown, ...query }: Call['query']) {
  const asked = ordersOf(query).filter((order) => drilldown !== 'PENDING_ASSIGN' || needsRoom(order))
  return matching(asked, { status, keyword }).map(orderRow)
}
on(`GET ${family}/list`, ({ query }) => paged(found(query), query))
for (const table of ['export', 'exportplane'])
  on(`GET ${family}/${table}`, ({ query }) =>
    csv([
      ['入住人', '手机号', '订单号', '房号', '总额'],
      ...found(query).map((one) => [one.contact, one.mobile, one.orderSn, one.roomNumber, one.totalAmount]),
    ]),
  )
on(`GET ${family}/info/:id`, (_call, id) => ({
  hotelOrder: { ...orderRow(findOrder(id)), hotelOrderDetailEntities: undefined }, // they stand in the list
}))

/**
 * The assignments stay on record with status 0; from then on `leftOf` and `sleepers` no longer
 * count them.
 */
function giveBack({ lines }: Order) {
  for (const one of lines.flatMap(assignsOf)) one.status = 0
}

on(`POST ${family}/updateContact`, ({ body: { orderId, contact, mobile, remarks, syncToAssignments } }) => {
  const order = findOrder(orderId)
  Object.assign(order, { contact, mobile, remarks })
  // Every guest who now has a room in this order gets the same name and phone, also those entered
  // separately.
  if (syncToAssignments)
    for (const one of order.lines.flatMap(assignsOf)) Object.assign(one, { contact, mobile })
})
on(`POST ${family}/updateDetail`, ({ body }) => {
  const { order, line } = findLine(body.detailId)
  // An assignment keeps its own copy of the dates and sits in a room of the old type, so it has to
  // be released before the line changes.
  if (assignsOf(line).length) throw new Refusal('该订单已分配房号，请先释放房号')
  const { roomType, number, inDate, outDate } = body
  const hotelActivityRoomId = Number(body.hotelActivityRoomId) || line.hotelActivityRoomId
  const changed = { ...line, hotelActivityRoomId, roomType, number, inDate, outDate }
  // `quote` can refuse, so it gets a copy, and the stored line changes only after it has passed.
  order.totalAmount = quote(changed, line)
  Object.assign(line, changed)
})
on(
  `POST ${family}/updateInvoice`,
  ({ body: { id, ...invoice } }) => void Object.assign(findOrder(id), invoice),
)
on(`POST ${family}/uploadCredit`, (call) => {
  findOrder(call.body.id).credit = storeFile(call, '').url
})
on(`POST ${family}/uploadInvoice`, ({ body: { id, ...file } }) => void Object.assign(findOrder(id), file))

on(`POST ${family}/cancel`, ({ query }) => {
  const order = findOrder(query.orderId)
  if (order.status > 1) throw new Refusal('该订单不能取消')
  order.status = 2
  giveBack(order)
})
on(`POST ${family}/delete`, (call) => {
  const gone = idsOf(call).map(findOrder)
  const lines = gone.flatMap((order) => order.lines.map(({ id }) => id))
  // These must go with the orders: `assignRow` looks up the order of an assignment, and `findLine`
  // refuses when it is gone.
  assigns.value = assigns.value.filter(({ orderDetailId }) => !lines.includes(orderDetailId))
  orders.value = orders.value.filter((order) => !gone.includes(order))
})

/** The pay channel has the money of those who said they'd pay by phone. */
const settle = (order: Order) =>
  Object.assign(order, { status: 1, payAmount: order.totalAmount }, paymentOf(order, stamp()))
on(`POST ${family}/syncWechatPay`, ({ query }) => {
  const order = findOrder(query.id ?? orders.value.find(({ orderSn }) => orderSn === query.orderSn)?.id)
  // A second call for a paid order changes nothing, so its `payTime` stays.
  if (!order.status) settle(order)
})
on(`POST ${family}/batchSyncWechatPay`, ({ body }) => {
  const waiting = ordersOf(body).filter(({ status }) => status === 0)
  waiting.forEach(settle)
  return { msg: `已核验 ${waiting.length} 笔待付款订单` }
})

on(`POST ${family}/refundOrder`, ({ body: { id, refundReason } }) => {
  const order = findOrder(id)
  // That leaves status 1 and 3: a refund doesn't need a request from the guest.
  if (!isLive(order) || !order.status) throw new Refusal('该订单不能退款')
  Object.assign(order, {
    status: 4,
    refundReason,
    refundAmount: order.payAmount,
    refundTime: stamp(),
    refundOrderNo: `TK20260${order.id}`,
  })
  giveBack(order)
})
on(`POST ${family}/refuseRefund`, ({ body: { id, reason } }) => {
  const order = findOrder(id)
  if (order.status !== 3) throw new Refusal('该订单没有待审核的退款申请')
  Object.assign(order, { status: 1, refundReason: reason })
})
