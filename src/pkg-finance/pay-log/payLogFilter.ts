import { addDays, formatDay } from '@/services/format/date.ts'
import { payLogStates } from '@/services/format/labels.ts'
import { compactMobiles, isMobile } from '@/services/format/mobile.ts'
import { finds } from '@/services/format/search.ts'
import type { Params } from '@/services/request.ts'
import type { PayLog } from './payLog.ts'

/** Which payments show, and by which rule they are cleared. */

export const settleModes = [
  { value: 'T1', label: 'T+1', full: 'T+1工作日' },
  { value: 'D1', label: 'D+1', full: 'D+1自然日' },
  { value: 'T0', label: 'T+0', full: 'T+0交易日' },
] as const
export type SettleMode = (typeof settleModes)[number]['value']
export const settleModeLabel = (mode: SettleMode) => settleModes.find(({ value }) => value === mode)!.full

/** What fees and days of payment are worked out by */
export interface ClearingRule {
  settleMode: SettleMode
  /** In percent */
  feeRate: number
}

export const feeRates = [0.3, 0.38, 0.6, 0].map((value) => ({
  value,
  label: value ? `${value}%` : '免手续费',
}))

export const businessOptions = [
  { value: '', label: '全部业务' },
  { value: 'APPLY', label: '参会报名' },
  { value: 'HOTEL', label: '酒店预订' },
  { value: 'MALL', label: '伴手礼商城' },
  { value: 'MEAL', label: '餐票' },
]
export const channelOptions = [
  { value: '', label: '全部渠道' },
  { value: 'WECHAT', label: '微信/聚合' },
  { value: 'WECHAT_JSAPI', label: '微信直连' },
  { value: 'FUIOU_WX', label: '富友聚合' },
  { value: 'ALIPAY', label: '支付宝' },
  { value: 'BANK', label: '对公转账' },
]

export const payViews = [
  { value: 'PAY_SUCCESS', label: '收退一体', asks: { viewType: 'PAY_SUCCESS' } },
  { value: 'PAID_ONLY', label: '已支付', asks: { viewType: 'PAID_ONLY' } },
  { value: 'REFUND', label: '原路退款', asks: { viewType: 'REFUND' } },
  { value: 'PENDING', label: payLogStates.PENDING.label, asks: { viewType: 'ALL', status: 'PENDING' } },
  { value: 'FAIL', label: payLogStates.FAIL.label, asks: { viewType: 'ALL', status: 'FAIL' } },
] as const
type PayView = (typeof payViews)[number]['value']

// ---------- Days ----------

export const periods = [
  { value: 'ALL', label: '全部' },
  { value: 'TODAY', label: '今日' },
  { value: 'LAST_7_DAYS', label: '近7天' },
  { value: 'LAST_30_DAYS', label: '近30天' },
  { value: 'THIS_MONTH', label: '本月' },
  { value: 'CUSTOM', label: '自定义日期' },
] as const
export type Period = (typeof periods)[number]['value']

/** The first and the last day; both empty for all days. */
export interface Days {
  from: string
  to: string
}

const firstDays: Partial<Record<Period, (today: string) => string>> = {
  TODAY: (today) => today,
  LAST_7_DAYS: (today) => addDays(today, -6),
  LAST_30_DAYS: (today) => addDays(today, -29),
  THIS_MONTH: (today) => `${today.slice(0, 8)}01`,
}

/** Pages stay open overnight: "today" is that of the moment. */
export function daysOf({ period, from, to }: Days & { period: Period }, today = formatDay()): Days {
  if (period === 'CUSTOM') return { from, to }
  const first = firstDays[period]?.(today)
  return first ? { from: first, to: today } : { from: '', to: '' }
}

/** A day that is picked moves the other one along where that would lie on the wrong side. */
export function withDay({ from, to }: Days, end: keyof Days, day: string): Days {
  if (end === 'from') return { from: day, to: !to || to < day ? day : to }
  return { from: day && (!from || from > day) ? day : from, to: day }
}

// ---------- Whom somebody looks for ----------

/** The server knows numbers of orders and payments; names, mobiles and units are looked for on the device. */
export function searchOf(typed: string): { keyword?: string; local?: string } {
  const text = compactMobiles(typed).trim()
  if (!text) return {}
  const isNumber = /\d/.test(text) && !/[\s\u4e00-\u9fa5]/.test(text) && text.length >= 10 && !isMobile(text)
  return isNumber ? { keyword: text } : { local: text }
}

export function matches(log: PayLog, text: string): boolean {
  const { orderSn, tradeNo, outTradeNo, payerName, payerMobile, payerUnit } = log
  return finds(text, orderSn, tradeNo, outTradeNo, payerName, payerMobile, payerUnit)
}

// ---------- The question ----------

export const newFilter = () => ({
  text: '',
  /** Of all that an account has: empty for all of them */
  activityId: '',
  bizType: '',
  payType: '',
  view: 'PAY_SUCCESS' as PayView,
  period: 'ALL' as Period,
  from: '',
  to: '',
})
export type PayLogFilter = ReturnType<typeof newFilter>

export const isNarrowed = (filter: PayLogFilter) => JSON.stringify(filter) !== JSON.stringify(newFilter())

/** What lists, sums and reports have in common. */
export function queryOfFilter(filter: PayLogFilter, rule: ClearingRule): Params {
  const { from, to } = daysOf(filter)
  return {
    ...rule,
    activityId: filter.activityId || undefined,
    bizType: filter.bizType || undefined,
    payType: filter.payType || undefined,
    startDate: from ? `${from} 00:00:00` : undefined,
    endDate: to ? `${to} 23:59:59` : undefined,
  }
}
