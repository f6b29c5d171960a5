/*
 * Builds CSV text from payment entries, one row per entry. Each entry is paired with a single
 * moneyOf result, so the amount, refund, rate, fee and net in a row come from the same
 * calculation. The remaining columns read the entry itself or its labels.
 */
import { toCsv } from '@/services/format/csv.ts'
import { businessLabel, channelLabel, isRefund, payStateOf, type PayLog } from './payLog.ts'
import { moneyOf } from './payLogMoney.ts'

/** The entries on the device as a table, with the page's fee rate in percent. */
export function buildPayLogCsv(logs: readonly PayLog[], feeRate?: number) {
  // moneyOf gives amounts without a sign, so the amount column negates refunds itself. An online
  // refund of 100 at 0.6%, with no figures from the server, shows -100 as amount, 100 as refunded,
  // -0.6 as fee and -99.4 as net.
  const rows = logs.map((log) => ({ log, money: moneyOf(log, feeRate) }))
  return toCsv(
    [
      ['流水ID', ({ log }) => log.id],
      ['交易时间', ({ log }) => log.createOn],
      ['业务类型', ({ log }) => businessLabel(log.bizType)],
      ['支付渠道', ({ log }) => channelLabel(log)],
      ['交易状态', ({ log }) => payStateOf(log).label],
      ['商户订单号', ({ log }) => log.orderSn],
      ['第三方交易流水号', ({ log }) => log.tradeNo],
      ['付款人', ({ log }) => log.payerName],
      ['手机号', ({ log }) => log.payerMobile],
      ['工作单位', ({ log }) => log.payerUnit],
      ['交易金额(元)', ({ log, money }) => (isRefund(log) ? -money.amount : money.amount)],
      ['退款金额(元)', ({ money }) => money.refunded],
      ['手续费率(%)', ({ money }) => money.rate ?? 0],
      ['估算手续费(元)', ({ money }) => money.fee],
      ['预计实到账净额(元)', ({ money }) => money.net],
      ['预计结算日', ({ log }) => log.settleDate],
      ['结算批次说明', ({ log }) => log.settleBatchDesc],
    ],
    rows,
    { decimals: 2, bareTitles: true, newline: '\n' },
  )
}
