import type { Tone } from '@/components/kit/tone.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { readNumber, toNumberOr, yuan } from '@/services/format/number.ts'
import type { Params } from '@/services/request.ts'
import {
  FEE_FAILED,
  FEE_PAID,
  FEE_UNPAID,
  FEE_WAIVED,
  feePayStatus,
  idCardVerify,
  isPayLocked,
  type Expert,
} from '../experts/expert.ts'
import { maskBankCard } from '../experts/masks.ts'

// ---------- Which experts show ----------

interface FeeFilterOption {
  value: string
  label: string
  tone?: Tone
  query: Params
}

export const feeFilters = [
  { value: 'all', label: '全部', query: {} },
  { value: 'serviceIncomplete', label: '待填收款', query: { isService: 0 } },
  { value: 'signPending', label: '已填待签', query: { isService: 1, isServiceSign: 0 } },
  {
    value: 'readyToPay',
    label: `已签${feePayStatus(FEE_UNPAID).label}`,
    query: { isServiceSign: 1, payStatus: FEE_UNPAID },
  },
  { value: 'paid', label: feePayStatus(FEE_PAID).label, query: { payStatus: FEE_PAID } },
  {
    value: 'payFailed',
    label: feePayStatus(FEE_FAILED).label,
    tone: 'danger',
    query: { payStatus: FEE_FAILED },
  },
  { value: 'abandoned', label: feePayStatus(FEE_WAIVED).label, query: { payStatus: FEE_WAIVED } },
  { value: 'idCardAbnormal', label: idCardVerify(2).label, tone: 'danger', query: { idCardVerifyStatus: 2 } },
  { value: 'idCardDegraded', label: 'AI降级待审', query: { idCardVerifyStatus: 3 } },
] as const satisfies FeeFilterOption[]

export type FeeFilter = (typeof feeFilters)[number]['value']

export function buildFeeLedgerQuery(filter: FeeFilter, keyword: string): Params {
  const text = keyword.trim()
  return {
    ...(text && { name: text, keyword: text }),
    ...feeFilters.find(({ value }) => value === filter)!.query,
  }
}

// ---------- Figures ----------

/** As the server counts and adds up, whatever the list shows. */
export const toFeeFigures = (counts: Row, totals: Row) => ({
  total: toNumberOr(counts.total, undefined),
  /** Bank card and identity document are missing */
  serviceIncomplete: countOf(counts.serviceIncomplete),
  signPending: countOf(counts.signPending),
  signed: countOf(counts.signed),
  /** They have signed, but the document is missing */
  signFileMissing: countOf(counts.signFileMissing),
  totalAmount: toNumberOr(totals.totalAmount ?? totals.totalFee, 0),
  paidAmount: toNumberOr(totals.paidAmount, 0),
  pendingAmount: toNumberOr(totals.pendingAmount, 0),
  failedCount: countOf(totals.failedCount),
  abandonedCount: countOf(totals.abandonedCount),
})

/** For how many payee data were found; the counts stand in `result`, or beside it */
export function toFillCounts(reply: Row) {
  const counts: Row = { ...reply, ...Object(reply.result) }
  return {
    filled: countOf(counts.filledCount ?? counts.updatedCount),
    locked: countOf(counts.skippedLockedCount),
    namesakes: rowsOf(counts.conflictNames).map(textOf),
  }
}

// ---------- One expert ----------

export const nameOf = ({ name }: { name: string }) => name || '未命名专家'

export function bankTailLabel(bank: string): string {
  const mask = maskBankCard(bank)
  return bank ? `卡尾号 ${mask.replace(/\s/g, '').slice(-4)}` : '未采银行卡'
}

/** What an invoice must be made out to */
export const invoiceTitleOf = ({ invoiceBuyerName, invoiceBuyerTaxNo }: Expert) =>
  [invoiceBuyerName, invoiceBuyerTaxNo].filter(Boolean).join(' ')

// ---------- Amounts and payments ----------

export const WRONG_AMOUNT = '请输入有效的非负劳务金额'
/** Typed, in yuan */
export const isAmount = (text: string) => (readNumber(text) ?? NaN) >= 0

/** What a payment has come to. Only those who are to be paid now have to fulfil anything. */
export type PayStatus = typeof FEE_PAID | typeof FEE_FAILED | typeof FEE_WAIVED

const isPayoutEligible = (expert: Expert) =>
  !isPayLocked(expert) && expert.isServiceSign && expert.serviceFee > 0

/** Whom of these a new status reaches, and what it comes to. */
export function payChangeOf(experts: readonly Expert[], payStatus: PayStatus) {
  const reached = payStatus === FEE_PAID ? experts.filter(isPayoutEligible) : experts
  return {
    ids: reached.map(({ id }) => id),
    names: reached.map(nameOf),
    sum: reached.reduce((sum, { serviceFee }) => sum + serviceFee, 0),
    paid: reached.filter((expert) => expert.payStatus === FEE_PAID).length,
  }
}
type PayChange = ReturnType<typeof payChangeOf>

export function payQuestion({ ids, names, sum, paid }: PayChange, payStatus: PayStatus) {
  const { label } = feePayStatus(payStatus)
  const who = namesInQuestion(names, '位')
  const change =
    payStatus === FEE_PAID
      ? `${ids.length} 位已签字专家${who}标记为已打款，合计 ${yuan(sum)}`
      : `${ids.length} 位专家${who}劳务状态更新为「${label}」`
  const warning = paid ? `，其中 ${paid} 位已打款` : ''
  return { title: `确认批量标记「${label}」`, content: `即将把 ${change}${warning}，确认执行？` }
}

// ---------- Who is still awaited ----------

/** For a group chat: who hasn't filled in their data or signed yet, and where they can. */
export function buildPendingReminderText(experts: readonly Expert[], conference: string, link: string) {
  const awaited = experts.filter((expert) => !isPayLocked(expert) && !expert.isServiceSign)
  const line = (what: string, some: Expert[]) =>
    some.length && `▸ ${what}（${some.length} 位）：${some.map(({ name }) => name || '未命名').join('、')}`
  const lines = [
    `【${conference || '本次会议'}】专家劳务信息与签字进度提醒`,
    line(
      '待填收款/证件资料',
      awaited.filter(({ isService }) => !isService),
    ),
    line(
      '已填资料待签字',
      awaited.filter(({ isService }) => isService),
    ),
    !awaited.length && '当前页待办劳务资料与签字均已齐备！',
    link && `劳务确认与签字入口：${link}`,
  ]
  return lines.filter(Boolean).join('\n')
}
