import type { Lamp } from './labels.ts'
import { firstTextOf, isOne, textsOf, type Row } from './record.ts'

// `invoiceStatus` of a registration
export const INVOICE_ASKED = 1
export const INVOICE_ISSUED = 2

/** What is to stand on somebody's invoice, and the invoice once it's there. */
export type Invoice = ReturnType<typeof toInvoice>

/** Of an attendee, their order or a record of the pool: they name these fields alike. */
export function toInvoice(row: Row) {
  const texts = {
    ...textsOf(row, 'invoiceNature', 'invoiceType', 'invoiceContent', 'invoiceRemark'),
    ...textsOf(row, 'invoiceAddress', 'invoiceMobile', 'invoiceBank', 'invoiceAccount'),
    ...textsOf(row, 'invoiceFileUrl', 'invoiceFileName', 'invoiceUploadTime'),
    invoiceName: firstTextOf(row, 'invoiceName', 'invoiceTitle'),
    invoiceCode: firstTextOf(row, 'invoiceCode', 'invoiceTaxNo'),
  }
  return {
    ...texts,
    isWanted: isOne(row.isInvoice),
    isIssued: Number(row.invoiceStatus) === INVOICE_ISSUED || !!texts.invoiceFileUrl,
  }
}

/** Whether somebody gets one, and has it */
export const invoiceStates = {
  unwanted: { label: '无需开票', tone: 'slate' },
  wanted: { label: '需开票', tone: 'ok' },
  open: { label: '待开票', tone: 'warn' },
  issued: { label: '已开票', tone: 'ok' },
} as const satisfies Record<string, Lamp>

/** Label and value, a line for each that says something */
export const factLines = (facts: Record<string, string>) =>
  Object.entries(facts)
    .flatMap(([name, value]) => (value ? `${name}：${value}` : []))
    .join('\n')

/** All that whoever writes the invoice needs; `others` follow what stands on it. */
export const invoiceText = (invoice: Partial<Invoice>, others: Record<string, string> = {}) =>
  factLines({
    抬头: invoice.invoiceName ?? '',
    税号: invoice.invoiceCode ?? '',
    种类: invoice.invoiceNature ?? '',
    类型: invoice.invoiceType ?? '',
    内容: invoice.invoiceContent ?? '',
    地址: invoice.invoiceAddress ?? '',
    电话: invoice.invoiceMobile ?? '',
    开户行: invoice.invoiceBank ?? '',
    账号: invoice.invoiceAccount ?? '',
    ...others,
  })
