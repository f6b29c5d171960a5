import { round2, toNumberOr } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'
import {
  isCancelledSettle,
  isIncomeSettle,
  settledPercent,
  sumSpecialInvoiceTax,
  type ActivitySettle,
  type ActivitySettleInvoiceLog,
} from '../books/settleSheets.ts'

/** All that has been kept of a conference's money, loaded together */
export interface Ledger {
  sheets: ActivitySettle[]
  invoiceLogs: ActivitySettleInvoiceLog[]
  /** The server's own sums: an entry of `type` 1 for income, one of 0 for costs */
  analysis: Row[]
}

/** The server's sums hold where it sends any; taxes are always reckoned here. */
export function computeSettleLedgerTotals({ sheets, invoiceLogs, analysis }: Ledger) {
  const valid = sheets.filter((sheet) => !isCancelledSettle(sheet))
  const costs = valid.filter((sheet) => !isIncomeSettle(sheet))
  const income = valid.filter(isIncomeSettle)
  const fees = income.filter(({ settleType }) => settleType === 1)
  const receivables = income.filter(({ settleType }) => settleType === 0)
  const sum = (of: ActivitySettle[], field: 'price' | 'arrivePrice' | 'clientPrice') =>
    round2(of.reduce((total, sheet) => total + sheet[field], 0))
  const taxOf = (of: ActivitySettle[]) =>
    round2(of.reduce((total, { id }) => total + sumSpecialInvoiceTax(id, invoiceLogs), 0))

  const entryOf = (type: number) => analysis.find((entry) => toNumberOr(entry.type, -1) === type)
  const [earned, spent] = [entryOf(1), entryOf(0)]
  const figure = (entry: Row | undefined, field: string, own: number) =>
    entry ? round2(toNumberOr(entry[field], 0)) : own

  const totalReceivable = figure(earned, 'price', sum(receivables, 'price'))
  const totalReceived = figure(earned, 'arrivePrice', sum(receivables, 'arrivePrice'))
  const servicePrice = figure(earned, 'servicePrice', sum(fees, 'price'))
  const totalExpense = figure(spent, 'price', sum(costs, 'price'))
  const clientPrice = figure(spent, 'clientPrice', sum(costs, 'clientPrice'))

  const grossProfit = round2(totalReceivable - totalExpense)
  const taxNetImpact = round2(taxOf(costs) - taxOf(income))
  const isThroughCosts = (earned || spent) && (clientPrice > 0 || servicePrice > 0 || totalReceivable === 0)
  /** Before taxes: what quality is set against */
  const basicProfit = isThroughCosts ? round2(clientPrice - totalExpense + servicePrice) : grossProfit
  return {
    ...{ totalReceivable, totalReceived, totalExpense, clientPrice, servicePrice },
    ...{ grossProfit, taxNetImpact, basicProfit, profitWithTax: round2(basicProfit + taxNetImpact) },
    collectionRate: totalReceivable > 0 ? settledPercent(totalReceived, totalReceivable) : 0,
  }
}
