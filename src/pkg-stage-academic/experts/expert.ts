import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { toNumberOr } from '@/services/format/number.ts'

/** An expert whom a conference has invited. */
export type Expert = ReturnType<typeof toExpert>

export const toExpert = (row: Row) => ({
  ...textsOf(row, 'name', 'mobile', 'unit', 'duties', 'categoryName'),
  ...textsOf(row, 'invitationUrl', 'payRemark', 'kaihuhang', 'bank', 'idCard', 'idCardVerifyMsg'),
  ...textsOf(row, 'invoiceNo', 'invoiceBuyerName', 'invoiceBuyerTaxNo'),
  id: normalizeId(row.id),
  categoryId: normalizeId(row.categoryId),
  /** What the organisers have noted */
  specialMark: textOf(row.specialMark),
  isAttend: attendCode(row.isAttend),
  /** The profile is complete */
  isInfo: isOne(row.isInfo),
  isTrip: isOne(row.isTrip),
  needHotel: isOne(row.needHotel ?? 1),
  isHotel: isOne(row.isHotel),
  taskCount: countOf(row.taskCount),
  /** Yuan, before tax */
  serviceFee: toNumberOr(row.serviceFee, 0),
  taxAmount: toNumberOr(row.taxAmount, undefined),
  netFee: toNumberOr(row.netFee, undefined),
  payStatus: toNumberOr(row.payStatus, 0),
  /** Bank card and identity document are there */
  isService: isOne(row.isService),
  isServiceSign: isOne(row.isServiceSign),
  idCardVerifyStatus: toNumberOr(row.idCardVerifyStatus, 0),
  invoiceVerifyStatus: toNumberOr(row.invoiceVerifyStatus, 0),
})

export const expertTypes = ['大陆专家', '港澳台专家', '国外专家'] as const

// ---------- Whether they come ----------

export const attendStates = {
  yes: { label: '已确认参会', tone: 'ok' },
  no: { label: '暂不参会', tone: 'danger' },
  open: { label: '待确认参会', tone: 'warn', on: { dossier: '未确认参会', dossierForm: '未确认' } },
} as const satisfies Record<string, Lamp<'dossier' | 'dossierForm'>>

export const attendOptions = [
  { value: 1, ...attendStates.yes, desc: '专家确认出席本场学术会议' },
  { value: -1, ...attendStates.open, desc: '尚未回复参会意向，持续跟进' },
  { value: 0, ...attendStates.no, desc: '专家请假或无法出席' },
] as const

export type AttendOption = (typeof attendOptions)[number]

/**
 * As the list of experts writes it. The dossier has codes of its own for the same field: there 0 is open, and 2 is no,
 * which nobody else writes.
 */
export function attendCode(value: unknown): AttendOption['value'] {
  const text = textOf(value)
  if (text === '1' || text === 'true') return 1
  return ['0', 'false', '2'].includes(text) ? 0 : -1
}

export const attendOf = (code: AttendOption['value']) => attendOptions.find(({ value }) => value === code)!

// ---------- Their fee ----------

/** The code is the place in the list; what isn't one is the first. */
const lamps =
  (...known: Lamp[]) =>
  (code: unknown) =>
    known[Number(code ?? 0)] ?? known[0]!

// `payStatus` of a fee: places in the list below
export const FEE_UNPAID = 0
export const FEE_PAID = 1
export const FEE_FAILED = 2
export const FEE_WAIVED = 3

export const feePayStatus = lamps(
  { label: '待打款', tone: 'warn' },
  { label: '已打款', tone: 'ok' },
  { label: '打款失败', tone: 'danger' },
  { label: '已放弃', tone: 'slate' },
)
export const idCardVerify = lamps(
  { label: '未检测', tone: 'slate' },
  { label: '证件通过', tone: 'ok' },
  { label: '证件异常', tone: 'danger' },
  { label: '待人工复核', tone: 'warn' },
)
export const invoiceVerify = lamps(
  { label: '未传发票', tone: 'slate' },
  { label: '发票通过', tone: 'ok' },
  { label: '发票存疑', tone: 'danger' },
)

/** Paid, or waived: the amount stays as it is. */
export const isPayLocked = ({ payStatus }: { payStatus?: unknown }) =>
  [FEE_PAID, FEE_WAIVED].includes(Number(payStatus))
