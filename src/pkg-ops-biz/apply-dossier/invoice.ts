import type { Tone } from '@/components/kit/tone.ts'
import { invoiceText, toInvoice, type Invoice } from '@/services/format/invoice.ts'
import { textOf, type Row } from '@/services/format/record.ts'

/** `own`: the attendee's fields over those of the order */
export function toDossierInvoice(own: Row) {
  const invoice = toInvoice(own)
  const waits = Number(own.invoiceStatus) === 1 || invoice.isWanted
  const state: readonly [label: string, tone: Tone] = invoice.isIssued
    ? ['已开票', 'ok']
    : waits
      ? ['待开票', 'warn']
      : ['无需开票', 'slate']
  return { ...invoice, state }
}

export const fullInvoiceText = (invoice: Invoice, { contact, mobile }: Row) =>
  invoiceText(invoice, {
    备注: invoice.invoiceRemark,
    收票人: [contact, mobile].map(textOf).join(' ').trim(),
  })
