import { normalizeId } from '@/services/format/id.ts'
import {
  INVOICE_ASKED,
  INVOICE_ISSUED,
  invoiceStates,
  invoiceText,
  toInvoice,
} from '@/services/format/invoice.ts'
import { countOf, textsOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'
import type { PageResult } from '@/services/request.ts'
import { isPersonalTitleType, isSpecialInvoiceNature } from '@/services/tables/invoiceTitles.ts'

/** What somebody wants on their invoice: as their registration has it, or the pool. */
export type InvoiceRequest = ReturnType<typeof toRequest>

export const toRequest = (row: Row) => ({
  ...toInvoice(row),
  ...textsOf(row, 'contact', 'mobile', 'email', 'unit', 'orderSn'),
  id: normalizeId(row.id),
  /** Empty in the pool for whoever has no registration */
  activityUserId: normalizeId(row.activityUserId),
  /** Their registration names no title, the pool does */
  isFromPool: false,
  /** As the backend sent it */
  row,
})

export const needsInvoice = ({ isWanted, invoiceName, invoiceFileUrl }: InvoiceRequest) =>
  isWanted || !!invoiceName || !!invoiceFileUrl

const isSpecial = ({ invoiceNature }: InvoiceRequest) => isSpecialInvoiceNature(invoiceNature)

export function titleTypeTag(type: string): string {
  if (isPersonalTitleType(type)) return '个人抬头'
  return /企业|事业/.test(type) ? '企业抬头' : type
}

/** What is printed beside a name */
export const requestMarks = ({ invoiceType, invoiceNature, isFromPool }: InvoiceRequest) =>
  [
    titleTypeTag(invoiceType),
    invoiceNature && (isSpecialInvoiceNature(invoiceNature) ? '专票' : '普票'),
    isFromPool && '关联收集池',
  ].filter((mark) => !!mark) as string[]

/** In place of a tax number */
export const untaxed = ({ invoiceType }: InvoiceRequest) =>
  isPersonalTitleType(invoiceType) ? '个人抬头 · 免填纳税人识别号' : '未填写纳税人识别号'

/** What else a special invoice names, and what is to be heeded */
export const requestFacts = (request: InvoiceRequest) => [
  { label: '地址', value: [request.invoiceAddress, request.invoiceMobile].filter(Boolean).join(' / ') },
  { label: '开户行', value: `${request.invoiceBank} ${request.invoiceAccount}`.trim() },
  { label: '备注', value: request.invoiceRemark },
]

// ---------- Registrations ----------

export const orderFilters = [
  {
    value: 'all',
    label: `全部${invoiceStates.wanted.label}`,
    figure: invoiceStates.wanted.label,
    invoiceStatus: undefined,
    shows: () => true,
  },
  {
    value: 'pending',
    label: invoiceStates.open.label,
    figure: invoiceStates.open.label,
    invoiceStatus: INVOICE_ASKED,
    shows: (o) => !o.isIssued,
  },
  {
    value: 'done',
    label: '已上传电子票',
    figure: '已上传PDF',
    invoiceStatus: INVOICE_ISSUED,
    shows: (o) => o.isIssued,
  },
  { value: 'special', label: '增值税专票', figure: '其中专票', invoiceStatus: undefined, shows: isSpecial },
] as const satisfies { shows: (order: InvoiceRequest) => boolean; [field: string]: unknown }[]
export type OrderFilter = (typeof orderFilters)[number]['value']

export function tallyOf(orders: readonly InvoiceRequest[]) {
  const wanted = orders.filter(needsInvoice)
  const done = wanted.filter(({ isIssued }) => isIssued).length
  return {
    all: wanted.length,
    pending: wanted.length - done,
    done,
    special: wanted.filter(isSpecial).length,
  }
}

type Counted = PageResult<InvoiceRequest> | undefined

/** The server's own totals. Null where their first orders tell that it passes over what it was asked. */
export function countsOf([all, open, issued]: readonly [Counted, Counted, Counted]) {
  const total = (found: Counted) => countOf(found?.totalCount, found?.list?.length)
  const fits = (found: Counted, isIt: (order: InvoiceRequest) => boolean) =>
    (found?.list ?? []).slice(0, 1).every((order) => needsInvoice(order) && isIt(order))
  const [need, pending, done] = [total(all), total(open), total(issued)]
  const isHeeded =
    fits(all, () => true) &&
    fits(open, ({ isIssued }) => !isIssued) &&
    fits(issued, ({ isIssued }) => isIssued)
  if (!isHeeded || (need && pending + done > need)) return null
  return { all: need, done, pending: Math.max(pending, need - done) }
}

const completed = [
  'invoiceName',
  'invoiceCode',
  'invoiceNature',
  'invoiceType',
  'invoiceContent',
  'invoiceAddress',
  'invoiceMobile',
  'invoiceBank',
  'invoiceAccount',
  'invoiceRemark',
] as const

/** Completes orders by what their attendees have left in the pool. */
export function completeFrom(pool: readonly InvoiceRequest[]) {
  const known = pool.filter((one) => one.invoiceName || one.invoiceCode).toReversed() // the first counts
  const byAttendee = new Map(known.map((one) => [one.activityUserId, one]))
  // People share numbers: what belongs to one attendee is no other's
  const byMobile = new Map(known.filter((one) => !one.activityUserId).map((one) => [one.mobile, one]))
  for (const index of [byAttendee, byMobile]) index.delete('')

  return (order: InvoiceRequest): InvoiceRequest => {
    const { activityUserId, mobile, invoiceName, invoiceCode } = order
    const found = byAttendee.get(activityUserId) ?? byMobile.get(mobile)
    if (!found || (invoiceName && invoiceCode)) return order
    // Another company's title doesn't go with this tax number, nor its number with this title
    const differs = (own: string, theirs: string) => own && theirs && own !== theirs
    const isOther = differs(invoiceName, found.invoiceName) || differs(invoiceCode, found.invoiceCode)
    if (isOther || !(invoiceName || found.invoiceName)) return order
    const texts = completed.map((name) => [name, order[name] || found[name]])
    return { ...order, ...Object.fromEntries(texts), isFromPool: !invoiceName }
  }
}

// ---------- The library of titles ----------

/** A company's details, kept so that they are found by its name */
export type InvoiceTitle = ReturnType<typeof toTitle>

export const toTitle = (row: Row) => ({ ...toTitleForm(row), id: normalizeId(row.id) })

export const toTitleForm = (row: Row = {}) => ({
  ...textsOf(row, 'invoiceName', 'invoiceCode', 'invoiceBank', 'invoiceAccount'),
  ...textsOf(row, 'invoiceMobile', 'invoiceAddress'),
})

/** What the lookup finds, then what the library has besides, by any of its texts */
export function mergeTitles(found: readonly InvoiceTitle[], library: readonly InvoiceTitle[], text: string) {
  const matching = library.filter(({ invoiceName, invoiceCode, invoiceBank, invoiceAddress }) =>
    finds(text, invoiceName, invoiceCode, invoiceBank, invoiceAddress),
  )
  return [...found, ...matching]
}

// ---------- Copied ----------

export const titleAndTaxNo = ({
  invoiceName,
  invoiceCode,
}: Pick<InvoiceTitle, 'invoiceName' | 'invoiceCode'>) => `${invoiceName} ${invoiceCode}`.trim()

export const fullText = (request: InvoiceRequest) =>
  invoiceText(request, {
    邮箱: request.email,
    收票人: `${request.contact} ${request.mobile}`.trim(),
    备注: request.invoiceRemark,
  })
