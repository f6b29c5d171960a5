/*
 * Derives the payment log from registration and hotel orders instead of storing one, then lists,
 * sums and exports it. An order becomes a trail of entries, which found narrows by tenant and
 * query; listed reduces them to one per payment or refund and adds fees and settlement dates. Page
 * and details work on that list, pending entries included, while totals, daily batches and
 * incomeOf use successful entries alone. Each answer is computed afresh.
 */
import { round2 } from '../../src/services/format/number.ts'
import { csv } from '../stage-academic/agenda.ts'
import { orders, personOf, registeredAt, type ApplyOrder } from '../ops-biz/applyOrders.ts'
import { on, paged, stamp, type Call } from '../core.ts'
import { orders as hotelOrders, type Order } from '../logistics/hotelOrders.ts'
import { finds } from '../keep.ts'
import { activities, HAIJIA, tenants, YUNSHAN, type Attendee } from '../world.ts'

/** What the payment channels report. Who has paid and who got it back, the orders themselves say. */

type Stage = 'PRE_PAY' | 'NOTIFY' | 'QUERY_SYNC' | 'REFUND' | 'REFUND_NOTIFY'
const actions: Record<Stage, string> = {
  PRE_PAY: '发起支付',
  NOTIFY: '支付成功',
  QUERY_SYNC: '渠道查单',
  REFUND: '原路退款',
  REFUND_NOTIFY: '退款到账',
}

interface Entry {
  id: string
  stage: Stage
  status: 'SUCCESS' | 'PENDING'
  createOn: string
  amount: number
  bizType: string
  payType: string
  activityId: string
  [field: string]: unknown
}

const registration = (order: ApplyOrder) => {
  const person: Attendee & { invoiceName?: string; invoiceCode?: string } = personOf(order)
  const { contact, mobile, unit, invoiceName, invoiceCode } = person
  return {
    bizType: 'APPLY',
    bizId: order.id,
    applyOrderId: order.id,
    payerName: contact,
    payerMobile: mobile,
    payerUnit: unit,
    invoiceName,
    invoiceCode,
  }
}
/** Such an entry names the guest's registration, too. */
const booking = ({ id, activityId, contact, mobile }: Order) => {
  // The guest is found by mobile within the same conference. A booking by somebody who isn't
  // registered keeps its payer but has no applyOrderId or unit.
  const guest = registeredAt(activityId).find((one) => one.mobile === mobile)
  return {
    bizType: 'HOTEL',
    bizId: id,
    applyOrderId: guest?.applyOrderId,
    payerName: contact,
    payerMobile: mobile,
    payerUnit: guest?.unit,
  }
}

/** By an order's source */
const channels = [
  { payType: 'WECHAT', payChannelText: '微信支付' },
  { payType: 'ALIPAY', payChannelText: '支付宝' },
  { payType: 'BANK', payChannelText: '对公转账' },
  { payType: 'OFFLINE', payChannelText: '现场支付' },
]
/**
 * Decides three things: whether a trail has a PRE_PAY step, whether it has an outTradeNo, and
 * whether a fee is charged.
 */
const isOnline = ({ payType }: { payType: string }) => payType === 'WECHAT' || payType === 'ALIPAY'

/** All that a channel has said of one order, the oldest first. */
function trailOf(order: ApplyOrder | Order, about: { bizType: string }): Entry[] {
  const { id, activityId, orderSn, status, source, totalAmount, payAmount } = order
  const [createOn, payTime] = [String(order.createOn), order.payTime as string | undefined]
  // An order without a source counts as the first channel.
  const channel = channels[source ?? 0]!
  const online = isOnline(channel)
  // An order that costs nothing leaves no trail. An unpaid one leaves a trail only while its
  // status is 0 and its channel is online, since the others have no payment attempt to report.
  if (!totalAmount || (!payTime && (status !== 0 || !online))) return []
  // The id is the order's id with the step's digit behind it: step 1 of order 12 is '121'. Values
  // in more come last, which is how a waiting payment turns SUCCESS into PENDING.
  const entry = (n: number, stage: Stage, time: string, amount: number, more = {}): Entry => ({
    id: `${id}${n}`,
    activityId,
    orderSn,
    stage,
    status: 'SUCCESS',
    createOn: time,
    amount,
    ...about,
    ...channel,
    // A channel wants a new number at each attempt to pay
    outTradeNo: online ? `${orderSn}-1` : '',
    ...more,
  })
  const back = Number(order.refundAmount ?? 0)
  const [refundTime, tradeNo] = [String(order.refundTime), order.refundOrderNo]
  // A payment reads as NOTIFY if it is offline or was made at the very time of ordering, otherwise
  // as QUERY_SYNC. An online order paid later and then refunded thus gives four entries: PRE_PAY,
  // QUERY_SYNC, REFUND and REFUND_NOTIFY. Status 4 without an amount adds no refund steps.
  return [
    ...(online ? [entry(0, 'PRE_PAY', createOn, totalAmount)] : []),
    payTime
      ? entry(1, payTime === createOn || !online ? 'NOTIFY' : 'QUERY_SYNC', payTime, payAmount, {
          tradeNo: order.payTransaction,
          refunded: status === 4,
          refundAmount: back,
        })
      : entry(1, 'QUERY_SYNC', createOn, totalAmount, { status: 'PENDING', errorMsg: '订单未支付' }),
    ...(status === 4 && back
      ? [
          entry(2, 'REFUND', refundTime, back, { tradeNo }),
          entry(3, 'REFUND_NOTIFY', refundTime, back, { tradeNo }),
        ]
      : []),
  ]
}

/**
 * Built anew at each call, so a payment or refund set on an order shows up in the next answer
 * without a log to update.
 */
const everything = () => [
  ...orders.value.flatMap((order) => trailOf(order, registration(order))),
  ...hotelOrders.value.flatMap((order) => trailOf(order, booking(order))),
]

// ---------- Clearing ----------

const feeRates: Record<string, number> = { [YUNSHAN]: 0.3, [HAIJIA]: 0.38 }
// The rate is only reported here. The fees in cleared use the feeRate of the query, or 0.3 if it
// names none.
on('GET /manage/wxAccount/info/:appid', (_call, appid) => ({
  wxAccount: { ...tenants.find((one) => one.appid === appid), feeRate: feeRates[appid!] },
}))

/**
 * The time is added so that the day is read as local time. JavaScript takes a bare date as UTC,
 * which west of Greenwich would be the day before.
 */
const dayAfter = (day: string, days = 1) => stamp(days, undefined, new Date(`${day} 00:00:00`)).slice(0, 10)
const weekday = (day: string) => new Date(`${day} 00:00:00`).getDay()
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

/** The day on which a channel pays out what came in: the same one, the next, or the next on which banks work. */
function settleDateOf({ createOn }: Entry, mode = 'T1') {
  // A payment on Friday is paid out on Friday with T0 and on Monday with T1, the default; any
  // other mode gives Saturday. Weekends are skipped, but public holidays are not known here.
  const day = createOn.slice(0, 10)
  if (mode === 'T0') return day
  let next = dayAfter(day)
  if (mode === 'T1') while ([0, 6].includes(weekday(next))) next = dayAfter(next)
  return next
}

const isRefund = ({ stage }: Entry) => stage.startsWith('REFUND')

/** An entry with its fee, and what is paid out of it. */
function cleared(entry: Entry, { feeRate = '0.3', settleMode }: Call['query']) {
  // A pending entry passes through without fee or settleDate, which is why both are optional in
  // Cleared.
  if (entry.status !== 'SUCCESS') return entry
  const rate = isOnline(entry) ? Number(feeRate) : 0
  // A refund reverses the fee as well. At 0.3 percent a payment of 200 costs 0.6 and pays out
  // 199.4; its refund has a fee of -0.6 and pays out -200 + 0.6 = -199.4.
  const sign = isRefund(entry) ? -1 : 1
  const feeAmount = sign * round2((entry.amount * rate) / 100)
  const settleDate = settleDateOf(entry, settleMode)
  return {
    ...entry,
    feeAmount,
    settleDate,
    settleBatchDesc: isOnline(entry)
      ? `清算批次 ${settleDate.replaceAll('-', '')}，划至尾号 1001 的对公账户`
      : '',
    actualSettleAmount: round2(sign * entry.amount - feeAmount),
  }
}
type Cleared = Entry & { feeAmount?: number; settleDate?: string }

function sums(entries: Cleared[]) {
  // Amounts are positive in both groups, so refunds must be subtracted. Payments of 200 and 100 at
  // 0.3 percent, the second refunded in full, give gross 300, refund 100 and net 200; the fees 0.6
  // + 0.3 - 0.3 leave 0.6 and a payout of 199.4. successCount is 2, but netCount is 1, as it
  // leaves out refunded payments.
  const [paid, back] = [entries.filter((one) => !isRefund(one)), entries.filter(isRefund)]
  const total = (some: Entry[]) => some.reduce((sum, { amount }) => sum + amount, 0)
  const feeAmount = round2(entries.reduce((sum, one) => sum + (one.feeAmount ?? 0), 0))
  const netAmount = round2(total(paid) - total(back))
  return {
    grossAmount: total(paid),
    refundAmount: total(back),
    netAmount,
    feeAmount,
    actualSettleAmount: round2(netAmount - feeAmount),
    successCount: paid.length,
    refundCount: back.length,
    netCount: paid.filter(({ refunded }) => !refunded).length,
  }
}

// ---------- Answers ----------

function found({ query, appid }: Call): Entry[] {
  // Bounds are compared as text with the full time of an entry, and '9' sorts after any year in
  // use. An endDate given as a bare date ends before that day's entries, so callers who want the
  // day add a time to it.
  const { keyword, startDate = '', endDate = '9' } = query
  // Entries carry no tenant of their own; it is reached through their conference. An empty appid
  // lets all conferences through.
  const own = activities.value.filter((one) => !appid || one.appid === appid).map(({ id }) => id)
  return everything().filter(
    (entry) =>
      own.includes(entry.activityId) &&
      (['activityId', 'bizType', 'payType'] as const).every((name) =>
        [undefined, '', entry[name]].includes(query[name]),
      ) &&
      finds(keyword, entry.orderSn, entry.tradeNo) &&
      entry.createOn >= startDate &&
      entry.createOn <= endDate,
  )
}
/** One entry for each payment and each refund, the newest first */
const listed = (call: Call) =>
  found(call)
    .filter(({ stage }) => stage !== 'PRE_PAY' && stage !== 'REFUND_NOTIFY')
    .map((entry): Cleared => cleared(entry, call.query))
    .sort((a, b) => b.createOn.localeCompare(a.createOn))
/**
 * Pending entries have to go before anything is summed, as sums doesn't look at the status and
 * would count them as paid. incomeOf comes through here with its own query in place of the
 * request's, so filters of that request don't affect it.
 */
const moved = (call: Call) => listed(call).filter(({ status }) => status === 'SUCCESS')

/** What came in, less what went back */
export const incomeOf = (call: Call, query: Call['query'] = {}) => sums(moved({ ...call, query })).netAmount

/**
 * ALL is the one view that heeds the status parameter; the others ignore it.
 */
const views: Record<string, (entry: Entry, status?: string) => boolean> = {
  // Refunds have status SUCCESS too and stay in this view; PAID_ONLY is the one without them.
  PAY_SUCCESS: ({ status }) => status === 'SUCCESS',
  PAID_ONLY: (entry) => entry.status === 'SUCCESS' && !isRefund(entry),
  REFUND: isRefund,
  ALL: (entry, status) => !status || entry.status === status,
}
const shown = (call: Call) => {
  // The viewType must be a key of views, since an unknown one finds no function and the call
  // throws.
  const { viewType = 'ALL', status } = call.query
  return listed(call).filter((entry) => views[viewType]!(entry, status))
}

on('GET /sys/paylog/page', (call) => paged(shown(call), call.query))

on('GET /sys/paylog/stats', (call) => {
  // The figures ignore viewType and status. rawCount is larger than the other counts because found
  // still holds PRE_PAY, pending and REFUND_NOTIFY entries.
  const entries = moved(call)
  // The seven days end today, but their entries have already passed the query's filters, so days
  // outside its dates show zeros.
  const days = Array.from({ length: 7 }, (_, n) => stamp(n - 6).slice(0, 10))
  const { grossAmount: successAmount, ...figures } = sums(entries)
  return {
    stats: {
      ...figures,
      successAmount,
      rawCount: found(call).length,
      daily7Days: days.map((date) => ({
        date,
        dayLabel: date === stamp().slice(0, 10) ? '今日' : weekdays[weekday(date)],
        ...sums(entries.filter(({ createOn }) => createOn.startsWith(date))),
      })),
    },
  }
})

function batches(call: Call) {
  const entries = moved(call)
  // settleDate is set on each entry here because moved leaves only successful ones. Text order is
  // date order, so reversing puts the latest batch first.
  const dates = [...new Set(entries.map(({ settleDate }) => settleDate!))].sort().reverse()
  return dates.map((date) => {
    const own = entries.filter(({ settleDate }) => settleDate === date)
    // One batch can span several days: with T1 the entries of Friday, Saturday and Sunday all
    // settle on Monday, and the range runs from Friday to Sunday. The list is never empty, as each
    // date was taken from an entry.
    const days = own.map(({ createOn }) => createOn.slice(0, 10)).sort()
    const [txStartDate, txEndDate] = [days[0]!, days.at(-1)!]
    const txDateRange = txStartDate === txEndDate ? txStartDate : `${txStartDate} ~ ${txEndDate}`
    return { date, dayOfWeek: weekdays[weekday(date)], txStartDate, txEndDate, txDateRange, ...sums(own) }
  })
}
on('GET /sys/paylog/dailySummary', (call) => ({ data: { list: batches(call) } }))

// Reads everything instead of listed, so the PRE_PAY and REFUND_NOTIFY steps appear too, in the
// order in which trailOf puts them.
on('GET /sys/paylog/listByOrderSn', ({ query }) => ({
  list: everything()
    .filter(({ orderSn }) => orderSn === query.orderSn)
    .map((entry) => ({
      ...cleared(entry, query),
      actionName: actions[entry.stage],
      payChannel: entry.payChannelText,
    })),
}))

/**
 * Stored amounts are positive, so a refund of 100 is written as -100 here. The rows follow the
 * viewType and status of the query.
 */
const details = (call: Call) =>
  shown(call).map((one) => [
    one.createOn,
    one.payerName,
    one.orderSn,
    isRefund(one) ? -one.amount : one.amount,
  ])
/**
 * Comes from the batches and so contains successful entries alone, whatever view the details show.
 */
const summary = (call: Call) =>
  batches(call).map((one) => [one.date, one.grossAmount, one.actualSettleAmount])
on('GET /sys/paylog/export', (call) => csv([['交易时间', '付款人', '订单号', '金额'], ...details(call)]))
on('GET /sys/paylog/exportDailySummary', (call) => csv([['清算日', '实收', '实到账'], ...summary(call)]))
// An empty row parts the batches from the details; this export has no heading rows.
on('GET /sys/paylog/exportCombined', (call) => csv([...summary(call), [], ...details(call)]))
