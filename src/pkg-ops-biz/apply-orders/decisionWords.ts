import type { Fact } from '@/components/kit/FactPairs.vue'
import type { HostModalOptions } from '@/services/feedback.ts'
import { hasTransferVoucher, type ApplyOrder } from './applyOrders.ts'

/** Approved, rejected, or marked as paid though no payment is known */
export type Verdict = 'pass' | 'reject' | 'force'

interface ReviewWords {
  title: string
  facts: Fact[]
  placeholder: string
  ask: HostModalOptions
}

interface RefundWords {
  title: string
  facts: Fact[]
  /** What the field for it begins with */
  reason: string
  ask: (amount: string) => HostModalOptions
}

/** List and dossier take the same decisions, each in its own words. */
export interface DecisionWords {
  review: (order: ApplyOrder, verdict: Verdict, remark: string) => ReviewWords
  refund: (order: ApplyOrder) => RefundWords
  batchRefund: (order: ApplyOrder) => RefundWords
  amountPlaceholder: string
  rejectionPlaceholder: string
  reviewing: string
  refunding: string
}

export const whom = ({ contact }: ApplyOrder) => `「${contact || '该参会人'}」`

// ---------- Said alike on both pages ----------

export const remarkLabels: Record<Verdict, string> = {
  pass: '审核备注（选填）',
  reject: '驳回原因（必填）',
  force: '强制收款核实说明（必填）',
}
export const missingRemarks: Record<Verdict, string> = {
  pass: '',
  reject: '请填写驳回原因',
  force: '请填写线下收款核实说明',
}
export const approval = (order: ApplyOrder) => (hasTransferVoucher(order) ? '凭证核验通过' : '审核通过')
export const reviewKey = (order: ApplyOrder, verdict: Verdict) =>
  ({ pass: `确认${approval(order)}`, reject: '确认驳回', force: '确认强制标记已付' })[verdict]
