/*
 * Takes a sheet through the same four steps for payments and for invoices: a proposed form, a
 * fault check, a question to confirm and a request body. Amounts stay text in the form, and check,
 * question and body each read them with `readYuan`, so they speak of the same number. The fault
 * check has to come first, as question and body take the form as it is. Faults are returned as
 * text, where '' means there is none.
 */
import type { HostModalOptions } from '@/services/feedback.ts'
import { formatDay, serverDateTime } from '@/services/format/date.ts'
import { readYuan, yuan } from '@/services/format/number.ts'
import {
  INVOICED,
  SPECIAL_INVOICE,
  isCancelledSettle,
  isIncomeSettle,
  settleOutstanding,
  settleUninvoicedAmount,
  splitTax,
  type ActivitySettle,
} from '../books/settleSheets.ts'
import { settleCardTitle } from './ledger.ts'
import { isRate, rateOf, usualKindOf } from './settleForm.ts'
import type { PriceBankOption } from './useSettleOptions.ts'

// What is registered on a sheet: money that came or went, invoices given or got

type Banks = readonly PriceBankOption[]
/** Cancelled while the form was open */
const gone = (sheet?: ActivitySettle) => !sheet || isCancelledSettle(sheet)
const GONE = '该单已取消，不可再登记'
/** Today, where the day was cleared */
export const dayOf = (payDate: string) => serverDateTime(payDate || formatDay(), '/')

// ---------- Money ----------

/** The sheet's own account, the first where it names none. One that is listed no longer isn't proposed. */
export function makePayment(sheet: ActivitySettle, banks: Banks) {
  // Ends as '' if the sheet names no account and none is listed.
  const own = sheet.priceBankId || banks[0]?.id || ''
  // A sheet with nothing open gets an empty amount, not "0": at 1000 of 1000 the user has to type
  // one.
  const open = settleOutstanding(sheet)
  return {
    price: open > 0 ? String(open) : '',
    priceBankId: !banks.length || banks.some(({ id }) => id === own) ? own : '',
    payDate: formatDay(),
    remarks: '',
  }
}
export type PaymentForm = ReturnType<typeof makePayment>

export const payVerb = (sheet: ActivitySettle) => (isIncomeSettle(sheet) ? '登记收款' : '登记付款')

export function paymentFault(
  { price, priceBankId }: PaymentForm,
  banks: Banks,
  sheet?: ActivitySettle,
): string {
  // Comes before the form's own faults, as no correction helps on a sheet that is gone.
  if (gone(sheet)) return GONE
  // Written as a negation so that NaN is refused too. More than what is open passes.
  if (!(readYuan(price) > 0)) return '请输入大于 0 的收付款金额'
  // Without a list there is nothing to choose from, so any id passes, even an empty one.
  return banks.length && !banks.some(({ id }) => id === priceBankId) ? '请选择收付款银行账户' : ''
}
export function paymentQuestion(
  { price, priceBankId }: PaymentForm,
  sheet: ActivitySettle,
  banks: Banks,
): HostModalOptions {
  const verb = payVerb(sheet)
  // An account that isn't found only drops its line from the question.
  const bank = banks.find(({ id }) => id === priceBankId)
  return {
    title: `确认${verb}`,
    content:
      `确认为「${settleCardTitle(sheet)}」${verb} ${yuan(readYuan(price))}？` +
      (bank ? `\n银行账户：${bank.name}` : ''),
  }
}
/**
 * The type comes from the sheet, not from the form, so a payment can't change sides.
 */
export const paymentBody = (
  { price, priceBankId, payDate, remarks }: PaymentForm,
  sheet: ActivitySettle,
) => ({
  id: sheet.id,
  price: readYuan(price),
  priceBankId: priceBankId || undefined,
  payTime: dayOf(payDate),
  remarks: remarks.trim(),
  type: sheet.type,
})

// ---------- Invoices ----------

/** What is left; where nothing is, but more may come, the whole amount */
const invoiceProposal = (sheet: ActivitySettle) =>
  settleUninvoicedAmount(sheet) || (sheet.invoiceStatus === INVOICED ? '' : sheet.price)
/**
 * `String` because the proposal is a number or ''. The kind and rate follow the sheet's earlier
 * ones, by `usualKindOf`.
 */
export const makeInvoice = (sheet: ActivitySettle) => ({
  price: String(invoiceProposal(sheet)),
  ...usualKindOf(sheet),
  number: '',
  payDate: formatDay(),
  remarks: '',
})
export type InvoiceForm = ReturnType<typeof makeInvoice>

export const invoiceVerb = (sheet: ActivitySettle) => (isIncomeSettle(sheet) ? '登记开票' : '登记收票')

export function invoiceFault(form: InvoiceForm, sheet?: ActivitySettle): string {
  if (gone(sheet)) return GONE
  if (!(readYuan(form.price) > 0)) return '请输入有效的发票金额'
  // An ordinary invoice counts as rate 0 and passes with an empty field; for a special one, an
  // unreadable rate is NaN and fails both bounds of `isRate`.
  return isRate(rateOf(form)) ? '' : '请输入有效税率（0~100）'
}
export function invoiceQuestion(form: InvoiceForm, sheet: ActivitySettle): HostModalOptions {
  const verb = invoiceVerb(sheet)
  // Only a special invoice shows rate and tax. The typed price includes the tax: 106 at 6% holds
  // 6.
  const [price, rate] = [readYuan(form.price), rateOf(form)]
  const kind =
    form.invoiceType === SPECIAL_INVOICE
      ? `专票 ${rate}%，税额 ${yuan(splitTax(price, rate).taxFee)}`
      : '普票'
  return {
    title: `确认${verb}`,
    content: `确认为「${settleCardTitle(sheet)}」${verb} ${yuan(price)}（${kind}）？`,
  }
}
/**
 * The rate goes through `rateOf` again, so one left over from a special invoice isn't sent with an
 * ordinary one.
 */
export const invoiceBody = (form: InvoiceForm, sheet: ActivitySettle) => ({
  id: sheet.id,
  price: readYuan(form.price),
  taxRate: rateOf(form),
  invoiceType: form.invoiceType,
  invoiceBillType: form.invoiceBillType,
  number: form.number.trim(),
  payTime: dayOf(form.payDate),
  remarks: form.remarks.trim(),
})
