import { normalizeId } from '@/services/format/id.ts'
import { clamp, percentOf, round2, toNumberOr } from '@/services/format/number.ts'
import { firstTextOf, textsOf, type Row } from '@/services/format/record.ts'

// A settle sheet (结算单): what a conference has to receive or to pay, and how far money and invoices have come

export const figuresOf = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, toNumberOr(row[name], 0)])) as Record<Name, number>
export const idsOf = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, normalizeId(row[name])])) as Record<Name, string>

// `type`: where the money goes
export const COST = 0
export const INCOME = 1
// `settleType`: a service fee is always income
export const PROJECT = 0
export const SERVICE_FEE = 1
// `invoiceType`: only special invoices have a tax rate
export const ORDINARY_INVOICE = 0
export const SPECIAL_INVOICE = 1
// `invoiceBillType`
export const ELECTRONIC = 0
export const ON_PAPER = 1
// `priceStatus`: how far the money has come. Transfers have the same
export const UNSETTLED = 0
export const PARTLY_SETTLED = 1
export const SETTLED = 2
export const SETTLE_CANCELLED = 3
export const PARTLY_REFUNDED = 4
export const FULLY_REFUNDED = 5
// `invoiceStatus`
export const UNINVOICED = 0
export const PARTLY_INVOICED = 1
export const INVOICED = 2

export const toActivitySettle = (row: Row) => ({
  ...idsOf(row, 'id', 'activityId', 'priceConfigId', 'priceBankId', 'clientId', 'supplierId', 'priceWaterId'),
  ...textsOf(row, 'appid', 'activityName', 'activityCode', 'name', 'payTime', 'createOn'),
  ...textsOf(row, 'priceConfigName', 'priceBankName', 'clientName', 'supplierName'),
  type: toNumberOr(row.type, COST) === INCOME ? INCOME : COST,
  settleType: toNumberOr(row.settleType, PROJECT) === SERVICE_FEE ? SERVICE_FEE : PROJECT,
  ...figuresOf(row, 'price', 'arrivePrice', 'clientPrice', 'invoice', 'arriveInvoice', 'taxRate'),
  ...figuresOf(row, 'refundPrice', 'redInvoice'),
  ...figuresOf(row, 'priceStatus'),
  ...figuresOf(row, 'isInvoice', 'invoiceType', 'invoiceBillType', 'invoiceStatus'),
  remarks: firstTextOf(row, 'remarks', 'remark'),
})
export type ActivitySettle = ReturnType<typeof toActivitySettle>

type Option = { key: number; label: string }
export const settleTypeOptions: readonly Option[] = [
  { key: PROJECT, label: '项目收支' },
  { key: SERVICE_FEE, label: '服务费' },
]
export const invoiceTypeOptions: readonly Option[] = [
  { key: SPECIAL_INVOICE, label: '增值税专票' },
  { key: ORDINARY_INVOICE, label: '普通发票' },
]
export const invoiceBillTypeOptions: readonly Option[] = [
  { key: ELECTRONIC, label: '电子发票' },
  { key: ON_PAPER, label: '纸质发票' },
]

export const isIncomeSettle = ({ type }: Pick<ActivitySettle, 'type'>) => type === INCOME
/** With whom */
export const partyOf = (sheet: ActivitySettle) =>
  isIncomeSettle(sheet) ? sheet.clientName : sheet.supplierName
export const isCancelledSettle = ({ priceStatus }: Pick<ActivitySettle, 'priceStatus'>) =>
  priceStatus === SETTLE_CANCELLED
/** Cancelled or refunded: nobody owes anything on it any more. */
export const isOverSettle = ({ priceStatus }: Pick<ActivitySettle, 'priceStatus'>) =>
  [SETTLE_CANCELLED, FULLY_REFUNDED].includes(priceStatus)

type Money = Pick<ActivitySettle, 'price' | 'arrivePrice'>
/** What is still to be received or paid */
export const settleOutstanding = ({ price, arrivePrice }: Money) => Math.max(0, round2(price - arrivePrice))

/** What arrives without a price is all there is. */
export const settledPercent = (arrived: number, price: number) =>
  price <= 0 && arrived > 0 ? 100 : percentOf(arrived, price)
export const settleCollectionPercent = ({ price, arrivePrice }: Money) => settledPercent(arrivePrice, price)

/** What is still to be invoiced */
export function settleUninvoicedAmount(sheet: ActivitySettle): number {
  const planned = (sheet.isInvoice === 1 && sheet.invoice > 0 && sheet.invoice) || sheet.price
  return Math.max(0, round2(planned - sheet.arriveInvoice))
}
export const canInvoiceSettle = (sheet: ActivitySettle) =>
  !isCancelledSettle(sheet) && sheet.invoiceStatus !== INVOICED && settleUninvoicedAmount(sheet) > 0

/** What an amount holds of tax. Only special invoices carry any: `applyTax`. */
export function splitTax(amount: number, ratePercent: number, applyTax = true) {
  const taxIncluded = Math.max(0, round2(amount))
  const taxRate = clamp(ratePercent, 0, 100)
  const taxExcluded = applyTax ? round2(taxIncluded / (1 + taxRate / 100)) : taxIncluded
  return { taxIncluded, taxRate, taxExcluded, taxFee: round2(taxIncluded - taxExcluded) }
}

/** What was received or paid on a sheet */
export const toPriceLog = (row: Row) => ({
  ...textsOf(row, 'payTime', 'createOn', 'priceBankName', 'remarks'),
  ...figuresOf(row, 'price'),
})
export type ActivitySettlePriceLog = ReturnType<typeof toPriceLog>

/** An invoice registered on a sheet */
export const toInvoiceLog = (row: Row) => ({
  ...idsOf(row, 'id', 'activitySettleId'),
  ...textsOf(row, 'number', 'payTime', 'createOn', 'remarks'),
  ...figuresOf(row, 'price', 'invoiceType', 'taxRate'),
})
export type ActivitySettleInvoiceLog = ReturnType<typeof toInvoiceLog>

export function sumSpecialInvoiceTax(settleId: string, logs: readonly ActivitySettleInvoiceLog[]): number {
  const own = logs.filter((log) => log.activitySettleId === settleId && log.invoiceType === SPECIAL_INVOICE)
  return round2(own.reduce((sum, { price, taxRate }) => sum + splitTax(price, taxRate).taxFee, 0))
}
