import { round2, toNumberOr, yuan } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { isOnline, isRefund, type PayLog } from './payLog.ts'

/** In percent, where an account has none of its own */
export const USUAL_RATE = 0.3

/** What the channel keeps of an entry, and what arrives. The server's own figures hold; others are worked out. */
export function moneyOf(log: PayLog, pageRate = USUAL_RATE) {
  const sign = isRefund(log) ? -1 : 1
  const amount = round2(Math.abs(log.amount))
  const costs = isOnline(log)
  const rate = log.feeRate ?? pageRate
  const estimate = costs && rate > 0 ? sign * round2((amount * rate) / 100) : 0
  const fee = round2(log.feeAmount ?? estimate)
  return {
    amount,
    refunded: isRefund(log) ? amount : Math.max(0, round2(log.refundAmount)),
    /** In percent; absent where the channel costs nothing */
    rate: costs ? rate : undefined,
    /** Below 0: given back with a refund */
    fee,
    net: round2(log.actualSettleAmount ?? sign * (amount - Math.abs(fee))),
  }
}

/** A fee is taken off: "-¥2.40"; given back: "+¥2.40" */
export const feeText = (fee: number) => (fee < 0 ? '+' : '') + yuan(-fee)
/** What came in or went out: "+¥800.00" */
export const movedText = (log: PayLog) => (isRefund(log) ? '-' : '+') + yuan(Math.abs(log.amount))

// ---------- Sums ----------

const moneyIn = (value: unknown) => round2(toNumberOr(value, 0))

function sumsOf(row: Row) {
  const [fee, refunds] = [moneyIn(row.feeAmount), moneyIn(row.refundAmount)]
  const received = moneyIn(row.successAmount ?? row.grossAmount)
  const net = moneyIn(row.netAmount ?? received - refunds)
  const [payments, returns] = [countOf(row.successCount), countOf(row.refundCount)]
  return {
    received,
    refunds,
    fee,
    net,
    payments,
    returns,
    settled: moneyIn(row.actualSettleAmount ?? net - fee),
    /** Payments that weren't given back */
    effective: countOf(row.netCount ?? payments - returns),
  }
}

export type PayLogDay = ReturnType<typeof toDay>
const toDay = (row: Row) => {
  const date = textOf(row.date)
  return { ...sumsOf(row), date, short: textOf(row.shortDate) || date.slice(5), label: textOf(row.dayLabel) }
}

export const toPayLogStats = (row: Row) => ({
  ...sumsOf(row),
  /** All that the channels have said */
  messages: countOf(row.rawCount),
  days: rowsOf(row.daily7Days).map(toDay),
})

export type PayLogBatch = ReturnType<typeof toBatch>
/** What a channel pays out on one day */
export const toBatch = (row: Row) => {
  const date = textOf(row.date)
  const from = textOf(row.txStartDate) || date
  return {
    ...sumsOf(row),
    date,
    weekday: textOf(row.dayOfWeek),
    label: textOf(row.dayLabel),
    settled: moneyIn(row.actualSettleAmount ?? row.netAmount),
    /** The days whose payments it holds */
    from: from.slice(0, 10),
    to: (textOf(row.txEndDate) || date || from).slice(0, 10),
    covers: textOf(row.txDateRange),
  }
}
