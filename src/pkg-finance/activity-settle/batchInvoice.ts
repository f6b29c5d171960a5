import { readYuan, round2, yuan } from '@/services/format/number.ts'
import {
  canInvoiceSettle,
  isIncomeSettle,
  settleUninvoicedAmount,
  splitTax,
  type ActivitySettle,
} from '../books/settleSheets.ts'
import { settleCardTitle } from './ledger.ts'
import { dayOf } from './registrations.ts'
import { isRate, rateOf, usualKindOf } from './settleForm.ts'

// One invoice each for several sheets: all given to clients, or all got from suppliers

/** Why a sheet can't be ticked beside those that are; empty when it can */
export function pickFault(sheet: ActivitySettle, picked: readonly ActivitySettle[]): string {
  if (!canInvoiceSettle(sheet)) return '该结算单已全额开票或已作废，不可参与批量开票'
  if (!picked[0] || picked[0].type === sheet.type) return ''
  const kind = isIncomeSettle(picked[0]) ? '收入开票' : '支出收票'
  return `批量操作仅支持同方向结算单（当前已选${kind}）`
}

export const toBatchRow = (sheet: ActivitySettle) => ({
  price: settleUninvoicedAmount(sheet).toFixed(2),
  ...usualKindOf(sheet),
  number: '',
  remarks: sheet.remarks,
})
export type BatchInvoiceRow = ReturnType<typeof toBatchRow>
/** A sheet as it is now, and what is typed for it */
export type BatchLine = [sheet: ActivitySettle, row: BatchInvoiceRow]

export const taxOf = (row: Pick<BatchInvoiceRow, 'price' | 'invoiceType' | 'taxRate'>) =>
  splitTax(readYuan(row.price) || 0, rateOf(row) || 0)

export function summarizeBatchInvoice(lines: readonly BatchLine[]) {
  const taxes = lines.map(([, row]) => taxOf(row))
  const sum = (field: 'taxIncluded' | 'taxExcluded' | 'taxFee') =>
    round2(taxes.reduce((total, tax) => total + tax[field], 0))
  return {
    totalPrice: sum('taxIncluded'),
    totalTaxExcluded: sum('taxExcluded'),
    totalTaxFee: sum('taxFee'),
    /** What is done: "开票", or "收票" when all are costs */
    verb: lines.length && !lines.some(([sheet]) => isIncomeSettle(sheet)) ? '收票' : '开票',
  }
}

/** The first thing that has to be put right, in words */
export function batchFault(lines: readonly BatchLine[]): string {
  if (!lines.length) return '请至少选择 1 条可开票结算单'
  if (new Set(lines.map(([sheet]) => sheet.type)).size > 1)
    return '批量操作仅支持同方向结算单，请只选收入单或只选支出单'
  for (const [n, [sheet, row]] of lines.entries()) {
    const line = `第 ${n + 1} 条「${settleCardTitle(sheet)}」`
    if (!canInvoiceSettle(sheet)) return `${line}已全额开票或已作废，请重新勾选`
    const [price, most] = [readYuan(row.price), settleUninvoicedAmount(sheet)]
    if (!(price > 0)) return `${line}开票金额必须大于 0`
    if (price > most) return `${line}开票金额不能超过可开余额 ¥${most.toFixed(2)}`
    if (!isRate(rateOf(row))) return `${line}税率需在 0 ~ 100 之间`
  }
  return ''
}

export function batchQuestion(lines: readonly BatchLine[]) {
  const { verb, totalPrice, totalTaxFee } = summarizeBatchInvoice(lines)
  return {
    title: `确认批量登记${verb}`,
    content: `共 ${lines.length} 笔，含税总额 ${yuan(totalPrice)}，合计税额 ${yuan(totalTaxFee)}。确认立即提交？`,
  }
}

export const batchRecords = (lines: readonly BatchLine[], payDate: string) =>
  lines.map(([{ id }, row]) => ({
    id,
    price: readYuan(row.price),
    invoiceType: row.invoiceType,
    invoiceBillType: row.invoiceBillType,
    number: row.number.trim(),
    payTime: dayOf(payDate),
    remarks: row.remarks.trim(),
    taxRate: round2(rateOf(row)),
    priceBankId: null,
  }))
