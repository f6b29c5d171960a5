import type { Tone } from '@/components/kit/tone.ts'
import { formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { payLogStates, unpaidWord, type Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { codeOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** What a payment channel has said: an order begun, paid, asked about or refunded. */
export type PayLog = ReturnType<typeof toPayLog>

/** Absent where the server leaves it to us */

export const toPayLog = (row: Row) => ({
  row,
  ...textsOf(row, 'orderSn', 'tradeNo', 'outTradeNo', 'payChannelText', 'errorMsg', 'createOn'),
  ...textsOf(row, 'payerName', 'payerMobile', 'payerUnit', 'invoiceName', 'invoiceCode'),
  ...textsOf(row, 'settleDate', 'settleBatchDesc'),
  id: normalizeId(row.id),
  activityId: normalizeId(row.activityId),
  bizId: normalizeId(row.bizId),
  applyOrderId: normalizeId(row.applyOrderId),
  bizType: codeOf(row.bizType),
  payType: codeOf(row.payType),
  stage: codeOf(row.stage),
  status: codeOf(row.status),
  /** Paid, and given back since */
  refunded: !['', '0', 'false'].includes(textOf(row.refunded)),
  amount: toNumberOr(row.amount, 0),
  refundAmount: toNumberOr(row.refundAmount, 0),
  feeRate: toNumberOr(row.feeRate, undefined),
  feeAmount: toNumberOr(row.feeAmount, undefined),
  actualSettleAmount: toNumberOr(row.actualSettleAmount, undefined),
})

export const isRefund = ({ stage }: Pick<PayLog, 'stage'>) => stage === 'REFUND' || stage === 'REFUND_NOTIFY'

/** Only what is paid online costs a fee, and arrives days later. */
export function isOnline({ payType, payChannelText }: Pick<PayLog, 'payType' | 'payChannelText'>): boolean {
  const channel = payType || payChannelText
  return channel !== '' && channel !== '-' && !/BANK|TRANSFER|OFFLINE|对公|线下/i.test(channel)
}

// ---------- What it was for, and how it was paid ----------

type Business = 'registration' | 'hotel' | 'mall' | 'meal'
const businesses: Record<string, readonly [Business, label: string]> = {
  APPLY: ['registration', '参会报名'],
  ACTIVITY_APPLY: ['registration', '参会报名'],
  HOTEL: ['hotel', '酒店预订'],
  HOTEL_ORDER: ['hotel', '酒店预订'],
  MALL: ['mall', '伴手礼商城'],
  MALL_ORDER: ['mall', '伴手礼商城'],
  MEAL: ['meal', '餐票'],
  MEAL_TICKET: ['meal', '餐票'],
}
const businessOf = ({ bizType }: PayLog) => businesses[bizType]?.[0]
export const businessLabel = (bizType: string) => businesses[bizType]?.[1] ?? (bizType || '综合业务')

export function channelLabel({ payType, payChannelText }: Pick<PayLog, 'payType' | 'payChannelText'>) {
  if (/FUIOU|FUYOU/.test(payType)) return payType.includes('ALI') ? '富友支付宝' : '富友聚合微信'
  if (/WECHAT|WEIXIN/.test(payType)) return '微信直连'
  if (payType.includes('ALIPAY')) return '支付宝'
  if (/BANK|TRANSFER/.test(payType) || payChannelText.includes('对公')) return '对公转账'
  return payChannelText && payChannelText !== '-' ? payChannelText : payType || '在线支付'
}

const stages: Record<string, string> = {
  PRE_PAY: '发起预下单',
  NOTIFY: '支付成功回调',
  QUERY_SYNC: '网关查单同步',
  REFUND: '发起原路退款',
  REFUND_NOTIFY: '退款回调通知',
}
export const stageLabel = (stage: string) => stages[stage] ?? (stage || '网关日志')

// ---------- States ----------

export function payStateOf(log: Pick<PayLog, 'stage' | 'status' | 'refunded'>): Lamp {
  const { stage, status, refunded } = log
  if (isRefund(log)) {
    if (status === 'SUCCESS') return { label: '已原路退款', tone: 'danger' }
    return status === 'FAIL' ? { label: '退款失败', tone: 'danger' } : { label: '退款处理中', tone: 'warn' }
  }
  if (status === 'SUCCESS') {
    if (refunded) return { label: '实收(已退款)', tone: 'warn' }
    return stage === 'PRE_PAY' ? { label: '已预下单', tone: 'slate' } : { label: '收款成功', tone: 'ok' }
  }
  if (status === 'PENDING') return payLogStates.PENDING
  return status === 'FAIL' ? payLogStates.FAIL : { label: status || '处理中', tone: 'slate' }
}

interface Clearing extends Lamp {
  /** The day on which the money arrives */
  date: string
  note: string
}

/** When the money reaches the bank. Only the server knows holidays, so the day is always its own. */
export function clearingOf(log: PayLog, today = formatDay()): Clearing {
  const { status, settleDate, settleBatchDesc, createOn } = log
  if (status !== 'SUCCESS')
    return {
      label: status === 'PENDING' ? `${unpaidWord}未清算` : '未入账',
      tone: 'slate',
      date: '-',
      note: '该笔交易尚未成功入账，不参与 T+1 资金清算',
    }
  const cleared = (label: string, tone: Tone, note: string, date = settleDate): Clearing => ({
    label,
    tone,
    date: date || '-',
    note: settleBatchDesc || note,
  })
  if (isRefund(log)) return cleared('退款批次扣减', 'danger', '原路退款将在对应清算批次中抵扣待结资金')
  if (!isOnline(log)) {
    const note = '对公转账资金直接入公司对公账户，无线上通道手续费'
    return cleared('对公直达免手续费', 'ok', note, settleDate || createOn.slice(0, 10))
  }
  if (!/^\d{4}-\d{2}-\d{2}$/.test(settleDate))
    return cleared('T+1 待清算', 'info', '按 T+1 工作日清算规则顺延至下一工作日入账')
  return settleDate <= today
    ? cleared('预计已到账', 'ok', `预计已于 ${settleDate} 完成银行/支付通道划账`)
    : cleared(`待 ${settleDate.slice(5)} 到账`, 'warn', `预计 ${settleDate} 按清算周期划账至商户银行账户`)
}

// ---------- The order behind it ----------

/** How the channel is asked about an order: by its id, else by its number. */
interface OrderKey {
  id?: string
  orderSn?: string
}
const keyOf = (id: string, orderSn: string): OrderKey | undefined =>
  id ? { id } : orderSn ? { orderSn } : undefined

/**
 * What the channel can be asked about. A hotel entry may name its guest's registration, too, which is another order:
 * then there's no `key` without its own id or number.
 */
export function queryOf(log: PayLog): { kind: 'registration' | 'hotel'; key?: OrderKey } | undefined {
  const { applyOrderId, bizId, orderSn } = log
  const kind = businessOf(log)
  if (isRefund(log) || !(applyOrderId || bizId || orderSn)) return undefined
  if (kind === 'registration') return { kind, key: keyOf(applyOrderId || bizId, orderSn) }
  return kind === 'hotel' ? { kind, key: keyOf(bizId, orderSn) } : undefined
}

/** The registration that was paid, as its dossier is asked for. Without a business, `bizId` may be anything's. */
export function registrationOf(log: PayLog) {
  const { activityId, applyOrderId, bizId, orderSn, bizType } = log
  if (bizType && businessOf(log) !== 'registration') return undefined
  const id = applyOrderId || (bizType && bizId)
  return id || orderSn ? { id, activityId, orderSn } : undefined
}

/** The entry as the channel's newest answer has it: what was reckoned for its old state no longer holds. */
export function renewed(log: PayLog, trail: readonly PayLog[]): PayLog {
  const now = trail.find(({ id }) => id === log.id)
  if (!now) return log
  const told = Object.entries(now.row).filter(([, value]) => textOf(value))
  const outdated = { feeAmount: null, actualSettleAmount: null, settleDate: null, settleBatchDesc: null }
  return toPayLog({ ...log.row, ...outdated, errorMsg: null, ...Object.fromEntries(told) })
}
