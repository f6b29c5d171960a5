/*
 * Lists, exports and counts registration orders for the desk and carries out its decisions on
 * them: review, refund, payment sync and transfer receipts. Rows are joined at each call from the
 * order, its person, invoice, rides and last sign-in, so nothing of that is stored twice. The
 * status gates what may be done: 0 is unpaid, 1 paid, and 3 paid with a refund requested. Each
 * decision changes the order first and then leaves a note of it in the operation log.
 */
import { countIn, keptOf, orders, pay, personOf, refunded, type ApplyOrder } from './applyOrders.ts'
import { lastSignOf } from '../onsite/checkin.ts'
import { FileReply, on, paged, Refusal, type Call } from '../core.ts'
import { leaveSeats } from '../logistics/halls.ts'
import { hosted, storeFile } from '../media/files.ts'
import { invoiceOf } from '../finance/invoices.ts'
import { finds, matching, oneOf } from '../keep.ts'
import { ridesOf } from './rides.ts'
import { note } from '../finance/operationLogs.ts'
import { leaveMeals } from '../onsite/mealRecords.ts'

/** What the registration desk asks about orders, and does with them. */

// ---------- Replies ----------

/** Name, number and unit are the person's own, as are sign number, check-in and invoice. */
export function orderRow(order: ApplyOrder, call: Call) {
  // The person's fields are spread after the order's, so they win where names coincide, and a
  // corrected name shows in all orders of that person. Without any sign-in signType is 0 and
  // signTime is undefined.
  const person = personOf(order)
  const { id, contact, mobile, unit, office, duties, signNo } = person
  const { signType = 0, signTime } = lastSignOf(id) ?? {}
  const credit = hosted(order.credit, call)
  return {
    ...order,
    ...invoiceOf(person, call),
    ...ridesOf(person),
    contact,
    mobile,
    unit,
    office,
    duties,
    signNo,
    signType,
    signTime,
    credit,
  }
}

const searched = ['contact', 'mobile', 'unit', 'orderSn', 'invoiceName', 'invoiceCode']

function found(call: Call) {
  // keyword is split off because it searches several fields, while the rest of the query goes to
  // matching. The keyword also finds the person's code, which is no column of the row. toReversed
  // puts the last order first and leaves the stored order untouched.
  const { keyword, ...query } = call.query
  const rows = orders.value.map((order) => orderRow(order, call)).toReversed()
  const textsOf = (row: Record<string, unknown>) => searched.map((name) => row[name])
  return matching(rows, query).filter((row) => finds(keyword, personOf(row).code, ...textsOf(row)))
}

const family = '/activity/activityuserapplyorder'

on(`GET ${family}/list`, (call) => paged(found(call), call.query))

on(`GET ${family}/export`, (call) => {
  // The values have to stay in the order of the heading below; without a refund the last column is
  // 0.
  const lines = found(call).map((row) =>
    [row.contact, row.mobile, row.unit, row.orderSn, row.payAmount, row.refundAmount ?? 0].join(),
  )
  return new FileReply('orders.csv', ['姓名,手机,单位,订单号,实付,已退', ...lines].join('\n'), 'text/csv')
})

on(`GET ${family}/analysis/:id`, (_call, activityId) => {
  const own = orders.value.filter((order) => order.activityId === activityId)
  // Lists the values that occur among these orders: 1, 1 and 3 give a count of 2 for 1 and of 1
  // for 3. A status that no order has is missing, not 0.
  const countBy = (field: 'status' | 'verifyStatus') =>
    [...new Set(own.map((order) => order[field]))].map((status) => ({
      status,
      count: own.filter((order) => order[field] === status).length,
    }))
  return {
    analysis: {
      totalCount: own.length,
      payAmount: own.reduce((sum, order) => sum + keptOf(order), 0),
      statusCountList: countBy('status'),
      verifyStatusCountList: countBy('verifyStatus'),
    },
  }
})

// ---------- Decisions ----------

const orderOfId = (id: unknown) => oneOf(orders.value, id, '报名订单不存在')
const isRefundable = ({ status }: ApplyOrder) => [1, 3].includes(status)

on(`POST ${family}/updateVerifyStatus`, (call) => {
  const { id, verifyStatus, verifyRemark, forceMarkPaid } = call.body
  const order = orderOfId(id)
  // Covers orders with a refund requested too, so their refund has to be decided before a review
  // is possible.
  if ([2, 3, 4].includes(order.status)) throw new Refusal('订单状态已变更，不能审核')
  const approved = Number(verifyStatus) === 1
  order.verifyStatus = Number(verifyStatus)
  // Approving alone does not make an unpaid order paid: either a transfer receipt was uploaded
  // (source 2) or the desk forces it. An order that is already paid is not paid again.
  if (approved && order.status === 0 && (order.source === 2 || forceMarkPaid)) {
    if (order.source !== 2) order.source = 3 // the desk took the money
    pay(order)
  }
  // A rejected receipt takes the payment back, so the order is unpaid again with amount 0. Orders
  // from other sources keep their status.
  if (!approved && order.source === 2) Object.assign(order, { status: 0, payAmount: 0, payTime: undefined })
  note(call, order, forceMarkPaid ? '线下强制标记已付' : approved ? '审核通过' : '审核驳回', verifyRemark)
})

/**
 * A partial refund has the same effects as a full one: the seat is given up and meal tickets
 * without a valid use are voided.
 */
function refund(call: Call, order: ApplyOrder, amount: number) {
  const { refundReason } = call.body
  Object.assign(order, refunded(order, amount), { refundReason })
  countIn(order, -1)
  leaveSeats(order.activityUserId)
  leaveMeals(order.activityUserId)
  note(call, order, `原路退款 ¥${amount}`, refundReason)
}

on(`POST ${family}/confirmRefund`, (call) => {
  const order = orderOfId(call.body.id)
  const amount = Number(call.body.refundAmount)
  if (!isRefundable(order)) throw new Refusal('订单当前状态不能退款')
  // Written as a negation so that NaN from a missing or unreadable amount is refused as well. With
  // 500 paid, 500 passes while 0 and 501 do not.
  if (!(amount > 0 && amount <= order.payAmount)) throw new Refusal('退款金额不能超过实付金额')
  refund(call, order, amount)
})

on(`POST ${family}/confirmBatchRefund`, (call) => {
  // The list is complete before the first refund, so the changes made in the loop do not affect
  // which orders are taken. Each is refunded in full.
  const own = orders.value.filter((order) => order.batchNo === call.body.batchNo && isRefundable(order))
  if (!own.length) throw new Refusal('该批次没有可退款的订单')
  for (const order of own) refund(call, order, order.payAmount)
})

on(`POST ${family}/rejectRefund`, (call) => {
  const order = orderOfId(call.body.id)
  if (order.status !== 3) throw new Refusal('该订单没有待处理的退款申请')
  // Back to paid, so a refund can still be confirmed later.
  Object.assign(order, { status: 1, refundRefuseReason: call.body.rejectReason })
  note(call, order, '驳回退款申请', call.body.rejectReason)
})

// ---------- Payments ----------

/** The attendee has paid, but the notice never came. */
function sync(call: Call, own: ApplyOrder[]) {
  // Takes unpaid orders with source 0, which leaves out those with a receipt waiting for review.
  // No order can fail here, so both counts are the same.
  const open = own.filter(({ status, source }) => status === 0 && source === 0)
  for (const order of open) {
    pay(order)
    note(call, order, '同步微信支付', '查到支付记录')
  }
  return { totalCount: open.length, successCount: open.length }
}
on(`POST ${family}/batchSyncWechatPay`, (call) =>
  sync(
    call,
    orders.value.filter(({ activityId }) => activityId === String(call.body.activityId)),
  ),
)
on(`POST ${family}/syncWechatPay`, (call) => {
  const { id, orderSn } = call.query
  sync(
    call,
    orders.value.filter((order) => (id ? String(order.id) === id : order.orderSn === orderSn)),
  )
})

on(`POST ${family}/uploadCredit`, (call) => {
  const order = orderOfId(call.body.id)
  const { url } = storeFile(call, '')
  // The address is stored without the host it was called under, and orderRow passes it through
  // hosted for each call. Source 2 with verifyStatus 0 puts the order up for review, where
  // approval pays it if it is still unpaid.
  Object.assign(order, { credit: url.replace(call.origin, ''), source: 2, isVerify: 1, verifyStatus: 0 })
  note(call, order, '上传转账凭证')
})

// ---------- Sign numbers and notes ----------

on(`POST ${family}/updateSignNo`, (call) => {
  const order = orderOfId(call.body.id)
  // Written to the person, not the order, because orderRow reads it from there.
  personOf(order).signNo = call.body.signNo
  note(call, order, '修改签到序号', call.body.signNo)
})
on(`POST ${family}/updateRemarks`, (call) => {
  const order = orderOfId(call.body.id)
  order.remarks = call.body.remarks
  note(call, order, '修改管理员备注', call.body.remarks)
})
