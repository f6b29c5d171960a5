import type { Tone } from '@/components/kit/tone.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'

/** What stands on the attendee's invoice, and the invoice once it's there. */
type DossierInvoiceView = ReturnType<typeof toInvoice>

/** `own`: the attendee's fields over those of the order */
export function toInvoice(own: Row) {
  const { isInvoice, invoiceStatus } = own
  const view = {
    ...textsOf(own, 'invoiceNature', 'invoiceType', 'invoiceName', 'invoiceCode', 'invoiceContent'),
    ...textsOf(own, 'invoiceAddress', 'invoiceMobile', 'invoiceBank', 'invoiceAccount', 'invoiceRemark'),
    ...textsOf(own, 'invoiceFileUrl', 'invoiceFileName', 'invoiceUploadTime'),
    isWanted: Number(isInvoice) === 1,
  }
  const isIssued = Number(invoiceStatus) === 2 || !!view.invoiceFileUrl
  const waits = Number(invoiceStatus) === 1 || view.isWanted
  const state: readonly [label: string, tone: Tone] = isIssued
    ? ['已开票', 'ok']
    : waits
      ? ['待开票', 'warn']
      : ['无需开票', 'slate']
  return { ...view, state }
}

/** All that whoever writes the invoice needs, a line a fact */
export function fullInvoiceText(invoice: DossierInvoiceView, { contact, mobile }: Row) {
  const lines = {
    抬头: invoice.invoiceName,
    税号: invoice.invoiceCode,
    种类: invoice.invoiceNature,
    类型: invoice.invoiceType,
    内容: invoice.invoiceContent,
    地址: invoice.invoiceAddress,
    电话: invoice.invoiceMobile,
    开户行: invoice.invoiceBank,
    账号: invoice.invoiceAccount,
    备注: invoice.invoiceRemark,
    收票人: [contact, mobile].map(textOf).join(' ').trim(),
  }
  return Object.entries(lines)
    .flatMap(([name, value]) => (value ? `${name}：${value}` : []))
    .join('\n')
}
