import { formatClock, formatDay, serverDateTime, splitDateTime } from '@/services/format/date.ts'
import { readNumber, readYuan, round2 } from '@/services/format/number.ts'
import {
  COST,
  ELECTRONIC,
  INCOME,
  ON_PAPER,
  ORDINARY_INVOICE,
  PROJECT,
  SERVICE_FEE,
  SPECIAL_INVOICE,
  type ActivitySettle,
} from '../books/settleSheets.ts'

/** A sheet as it's written; amounts and the rate as they were typed */
export const makeActivitySettleForm = (type = COST) => ({
  settleType: PROJECT,
  type,
  name: '',
  priceConfigId: '',
  clientId: '',
  supplierId: '',
  priceBankId: '',
  price: '',
  clientPrice: '0',
  payDate: formatDay(),
  isInvoice: 1,
  invoiceType: SPECIAL_INVOICE,
  invoiceBillType: ELECTRONIC,
  taxRate: '6',
  remarks: '',
})
export type ActivitySettleForm = ReturnType<typeof makeActivitySettleForm>

export function settleRecordToForm(sheet: ActivitySettle): ActivitySettleForm {
  const { settleType, type, name, isInvoice, invoiceType, invoiceBillType, remarks } = sheet
  const { priceConfigId, clientId, supplierId, priceBankId, price, clientPrice } = sheet
  return {
    settleType,
    type: settleType === SERVICE_FEE ? INCOME : type,
    name,
    priceConfigId,
    clientId,
    supplierId,
    priceBankId,
    price: String(price),
    clientPrice: String(clientPrice),
    payDate: splitDateTime(sheet.payTime).date || formatDay(),
    isInvoice,
    invoiceType,
    invoiceBillType,
    remarks,
    // The 0 of another kind of invoice is no rate
    taxRate: hasTax(sheet) ? String(sheet.taxRate) : '6',
  }
}

/** The kind of invoice that is proposed for a sheet */
export const usualKindOf = (sheet: ActivitySettle) => ({
  invoiceType: sheet.invoiceType === ORDINARY_INVOICE ? ORDINARY_INVOICE : SPECIAL_INVOICE,
  invoiceBillType: sheet.invoiceBillType === ON_PAPER ? ON_PAPER : ELECTRONIC,
  taxRate: sheet.taxRate > 0 ? String(sheet.taxRate) : '6',
})
/** Only special invoices have a rate. */
export const rateOf = ({ invoiceType, taxRate }: { invoiceType: number; taxRate: string }) =>
  invoiceType === SPECIAL_INVOICE ? (readNumber(taxRate) ?? NaN) : 0
export const isRate = (rate: number) => rate >= 0 && rate <= 100

export const hasTax = ({ isInvoice, invoiceType }: Pick<ActivitySettle, 'isInvoice' | 'invoiceType'>) =>
  isInvoice === 1 && invoiceType === SPECIAL_INVOICE
const isIncome = ({ settleType, type }: ActivitySettleForm) => settleType === SERVICE_FEE || type === INCOME
const clientPriceOf = (form: ActivitySettleForm) =>
  isIncome(form) || !form.clientPrice.trim() ? 0 : readYuan(form.clientPrice)

/** The first thing that has to be put right, in words */
export function settleFault(form: ActivitySettleForm): string {
  if (!form.name.trim()) return '请输入结算单摘要名称'
  if (!(readYuan(form.price) > 0)) return '请输入大于 0 的结算金额'
  if (!(clientPriceOf(form) >= 0)) return '客户付金额必须为大于等于 0 的数字'
  return hasTax(form) && !isRate(rateOf(form)) ? '税率需在 0 ~ 100 之间' : ''
}

/** 0 nothing, 1 partly, 2 all */
const progressOf = (done: number, all: number) => (done <= 0 ? 0 : done >= all ? 2 : 1)

/** The day is what is typed: the time of day behind it stays, as long as the day does. */
function payTimeOf(payDate: string, before = ''): string {
  const kept = splitDateTime(before).date === payDate ? before : payDate
  return serverDateTime(kept, '/') || `${formatDay(undefined, '/')} ${formatClock()}`
}

/** `sent`: the sheet as it is now. What was settled and invoiced on it goes back as it came. */
export function settleBody(form: ActivitySettleForm, sent?: ActivitySettle) {
  const income = isIncome(form)
  const price = readYuan(form.price)
  const invoice = form.isInvoice ? price : 0
  const { arrivePrice = 0, arriveInvoice = 0, refundPrice = 0, redInvoice = 0 } = sent ?? {}
  const none = sent ? null : undefined // an update keeps what it doesn't name
  return {
    id: sent?.id,
    settleType: form.settleType,
    type: income ? INCOME : COST,
    name: form.name.trim(),
    price,
    clientPrice: clientPriceOf(form),
    payTime: payTimeOf(form.payDate, sent?.payTime),
    priceConfigId: form.priceConfigId || none,
    priceBankId: form.priceBankId || none,
    clientId: income ? form.clientId || none : undefined,
    supplierId: income ? undefined : form.supplierId || none,
    isInvoice: form.isInvoice,
    invoiceType: form.isInvoice && form.invoiceType,
    invoiceBillType: form.isInvoice && form.invoiceBillType,
    taxRate: hasTax(form) ? round2(rateOf(form)) : 0,
    invoice,
    arrivePrice,
    arriveInvoice,
    priceStatus: progressOf(arrivePrice, price),
    invoiceStatus: form.isInvoice ? progressOf(arriveInvoice, invoice) : 0,
    refundPrice,
    redInvoice,
    remarks: form.remarks.trim(),
  }
}
