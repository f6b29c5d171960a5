/*
 * Derives the invoice state of a dossier from its merged fields, and writes the invoice out as
 * text with remark and recipient added.
 */
import {
  INVOICE_ASKED,
  invoiceStates,
  invoiceText,
  toInvoice,
  type Invoice,
} from '@/services/format/invoice.ts'
import { textOf, type Row } from '@/services/format/record.ts'

/** `own`: the attendee's fields over those of the order */
export function toDossierInvoice(own: Row) {
  const invoice = toInvoice(own)
  // An issued invoice stays issued whatever was asked; otherwise either sign of a wish makes it
  // open.
  const waits = Number(own.invoiceStatus) === INVOICE_ASKED || invoice.isWanted
  const state = invoice.isIssued ? 'issued' : waits ? 'open' : 'unwanted'
  return { ...invoice, state: invoiceStates[state] }
}

export const fullInvoiceText = (invoice: Invoice, { contact, mobile }: Row) =>
  invoiceText(invoice, {
    备注: invoice.invoiceRemark,
    收票人: [contact, mobile].map(textOf).join(' ').trim(),
  })
