import { normalizeId } from '@/services/format/id.ts'
import {
  APPROVED,
  CANCELLED,
  PAID,
  REFUND_ASKED,
  REFUNDED,
  REJECTED,
  UNVERIFIED,
} from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { paidOrDue } from '@/services/format/orderMoney.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { parseHttpUrlList } from '@/services/format/urlList.ts'
import { toCreditCheck } from './creditCheck.ts'

/** One person's registration for a conference, by one channel, with its money. */
export type ApplyOrder = ReturnType<typeof toOrder>

/** Codes arrive as numbers or texts; null and "" are 0, an absent one is none. */
export const toOrder = (row: Row) => ({
  ...textsOf(
    row,
    'orderSn',
    'contact',
    'username',
    'mobile',
    'unit',
    'office',
    'duties',
    'signNo',
    'remarks',
  ),
  ...textsOf(row, 'batchNo', 'refundReason', 'invoiceName', 'invoiceCode', 'credit'),
  id: normalizeId(row.id),
  activityUserId: normalizeId(row.activityUserId),
  channelId: normalizeId(row.applyActivityChannelConfigId),
  channel: textOf(row.applyActivityChannelConfigName) || textOf(row.name),
  status: Number(row.status),
  verifyStatus: Number(row.verifyStatus),
  isVerify: isOne(row.isVerify),
  /** An empty one is none */
  source: textOf(row.source) ? Number(row.source) : NaN,
  vouchers: parseHttpUrlList(textOf(row.credit)),
  /** Of the vouchers. Besides the order's own fields, its dossier has the AI's task */
  creditCheck: toCreditCheck(row, Object(row.creditAiTask) as Row),
  /** As the backend sent it: `status` for its label, amounts that may be absent, and all that only one page reads */
  row,
})

export const channelName = ({ channel }: ApplyOrder) => channel || '常规报名通道'

// `source` of an order: places in the list below
export const BY_WECHAT = 0
export const BY_TRANSFER = 2
const paySources = ['微信支付', '支付宝', '银行转账', '现场支付']
/** "" for a source that is absent or unknown */
export const applyPaySourceLabel = (source: number) => paySources[source] ?? ''

// ---------- Money ----------

/** What the order is about: what was paid for a paid one, else what is due. */
export function applyOrderAmount({ status, row: { payAmount, totalAmount } }: ApplyOrder): number {
  return toNumberOr(status === PAID ? (payAmount ?? totalAmount) : (totalAmount ?? payAmount), 0)
}

/** What can go back. Once somebody asks for it, `applyOrderAmount` is what was due. */
export const paidAmount = ({ row }: ApplyOrder) => paidOrDue(row)

export const isRefundable = ({ status }: ApplyOrder) => status === PAID || status === REFUND_ASKED

// ---------- Review ----------

export const hasTransferVoucher = ({ credit, source }: ApplyOrder) => !!credit || source === BY_TRANSFER

export const needsOrderReview = (order: ApplyOrder) =>
  order.isVerify || hasTransferVoucher(order) || [UNVERIFIED, REJECTED].includes(order.verifyStatus)

/** Whatever was decided before: a rejected order may be rejected again, for another reason. */
export const canReview = (order: ApplyOrder) =>
  ![CANCELLED, REFUND_ASKED, REFUNDED].includes(order.status) && needsOrderReview(order)
export const canApproveOrder = (order: ApplyOrder) => canReview(order) && order.verifyStatus !== APPROVED
/** An approved order can still be rejected. */
export const canRejectOrder = (order: ApplyOrder) => canReview(order) && order.verifyStatus !== REJECTED
