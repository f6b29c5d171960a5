/*
 * Adds up a conference's ledger into income, costs, taxes and profit, and words the state of a
 * single sheet for its card. For the totals, cancelled sheets are dropped first and the rest is
 * split into costs, service fees and receivables; the server's sums then replace these figures
 * side by side, before the profits are derived. The card functions work on one sheet and choose
 * between words for income and words for costs.
 */
import { formatDateTime } from '@/services/format/date.ts'
import { type Lamp, wordOn } from '@/services/format/labels.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'
import {
  COST,
  FULLY_REFUNDED,
  INCOME,
  PARTLY_REFUNDED,
  PARTLY_SETTLED,
  PROJECT,
  SERVICE_FEE,
  SETTLE_CANCELLED,
  SETTLED,
  isCancelledSettle,
  isIncomeSettle,
  partyOf,
  settleCollectionPercent,
  settledPercent,
  sumSpecialInvoiceTax,
  type ActivitySettle,
  type ActivitySettleInvoiceLog,
} from '../books/settleSheets.ts'

/** All that has been kept of a conference's money, loaded together */
export interface Ledger {
  sheets: ActivitySettle[]
  /**
   * Logs of cancelled sheets may be among them; they drop out because taxes are looked up by the
   * ids of valid sheets.
   */
  invoiceLogs: ActivitySettleInvoiceLog[]
  /** The server's own sums: an entry of `type` 1 for income, one of 0 for costs */
  analysis: Row[]
}

/** The server's sums hold where it sends any; taxes are always reckoned here. */
export function computeSettleLedgerTotals({ sheets, invoiceLogs, analysis }: Ledger) {
  const valid = sheets.filter((sheet) => !isCancelledSettle(sheet))
  const costs = valid.filter((sheet) => !isIncomeSettle(sheet))
  const income = valid.filter(isIncomeSettle)
  const fees = income.filter(({ settleType }) => settleType === SERVICE_FEE)
  const receivables = income.filter(({ settleType }) => settleType === PROJECT)
  // Rounded once after adding, which removes the residue of fractions in floating point.
  const sum = (of: ActivitySettle[], field: 'price' | 'arrivePrice' | 'clientPrice') =>
    round2(of.reduce((total, sheet) => total + sheet[field], 0))
  const taxOf = (of: ActivitySettle[]) =>
    round2(of.reduce((total, { id }) => total + sumSpecialInvoiceTax(id, invoiceLogs), 0))

  // A type that can't be read becomes -1; with 0 as fallback it would pass for an entry of costs.
  const entryOf = (type: number) => analysis.find((entry) => toNumberOr(entry.type, -1) === type)
  const [earned, spent] = [entryOf(INCOME), entryOf(COST)]
  // One entry replaces its whole side: a field it lacks counts as 0 and not as the ledger's own
  // sum. The other side may still be the ledger's own.
  const figure = (entry: Row | undefined, field: string, own: number) =>
    entry ? round2(toNumberOr(entry[field], 0)) : own

  const totalReceivable = figure(earned, 'price', sum(receivables, 'price'))
  const totalReceived = figure(earned, 'arrivePrice', sum(receivables, 'arrivePrice'))
  const servicePrice = figure(earned, 'servicePrice', sum(fees, 'price'))
  const totalExpense = figure(spent, 'price', sum(costs, 'price'))
  const clientPrice = figure(spent, 'clientPrice', sum(costs, 'clientPrice'))

  // Service fees and client prices are not in it.
  const grossProfit = round2(totalReceivable - totalExpense)
  // Tax on invoices received for costs raises the profit and tax on those issued lowers it: 13 - 6
  // adds 7.
  const taxNetImpact = round2(taxOf(costs) - taxOf(income))
  // With a server entry, profit is the client price above the costs plus the service fee, 650 -
  // 600 + 200 = 250. If neither of these is above 0 while there is a receivable, that formula
  // would give just the negative costs, so the gross profit is taken.
  const isThroughCosts = (earned || spent) && (clientPrice > 0 || servicePrice > 0 || totalReceivable === 0)
  /** Before taxes: what quality is set against */
  const basicProfit = isThroughCosts ? round2(clientPrice - totalExpense + servicePrice) : grossProfit
  // The collection rate is 0 without a positive receivable, which avoids a division by 0.
  return {
    totalReceivable,
    totalReceived,
    totalExpense,
    clientPrice,
    servicePrice,
    grossProfit,
    taxNetImpact,
    basicProfit,
    profitWithTax: round2(basicProfit + taxNetImpact),
    collectionRate: totalReceivable > 0 ? settledPercent(totalReceived, totalReceivable) : 0,
  }
}

// ---------- What a sheet's card says ----------

export const settleCardTitle = ({ id, name, priceConfigName, remarks }: ActivitySettle) =>
  name || priceConfigName || remarks || `结算项 #${id}`
/**
 * Empty where the remark already stands as the title, as on a sheet without any name.
 */
export const settleCardRemark = (sheet: ActivitySettle) =>
  sheet.remarks.trim() === settleCardTitle(sheet) ? '' : sheet.remarks.trim()

/** With whom, for what, when */
export function settleCardMeta(sheet: ActivitySettle): string[] {
  const { name, priceConfigName, payTime, createOn } = sheet
  // Ten characters keep the date and cut the time. A missing date is formatted as '-', which the
  // next line blanks.
  const day = formatDateTime(payTime || createOn).slice(0, 10)
  // The places stay fixed and may be empty strings, so whoever shows them has to filter.
  return [partyOf(sheet), priceConfigName === name ? '' : priceConfigName, day === '-' ? '' : day]
}

/** What is to come in, and costs: these have words of their own. */
export const settlePayStates = {
  open: { label: '待收款', tone: 'slate', on: { costs: '待付款' } },
  partly: { label: '部分到账', tone: 'info', on: { costs: '部分已付' } },
  settled: { label: '已到账', tone: 'ok', on: { costs: '已结清' } },
  cancelled: { label: '已取消', tone: 'slate' },
  partlyRefunded: { label: '部分退款', tone: 'danger' },
  refunded: { label: '已退款', tone: 'slate' },
} as const satisfies Record<string, Lamp<'costs'>>

/**
 * The order decides: cancelled and refunded come before the money, or a cancelled sheet paid in
 * full would read as settled.
 */
function payStateOf(sheet: ActivitySettle): keyof typeof settlePayStates {
  const percent = settleCollectionPercent(sheet)
  if (sheet.priceStatus === SETTLE_CANCELLED) return 'cancelled'
  if (sheet.priceStatus === PARTLY_REFUNDED) return 'partlyRefunded'
  if (sheet.priceStatus === FULLY_REFUNDED) return 'refunded'
  // Either is enough, the status set by the server or the amount reached.
  if (sheet.priceStatus === SETTLED || percent >= 100) return 'settled'
  return sheet.priceStatus === PARTLY_SETTLED || percent > 0 ? 'partly' : 'open'
}
/** How far the money has come */
export function settlePayState(sheet: ActivitySettle): Lamp {
  const state: Lamp<'costs'> = settlePayStates[payStateOf(sheet)]
  // Costs ask for their own word; states without one, such as cancelled, show the common label.
  return { label: wordOn(state, isIncomeSettle(sheet) ? undefined : 'costs'), tone: state.tone }
}

/**
 * The position in a list is the `invoiceStatus`, so the order of the words matters.
 */
export const settleInvoiceWords = {
  none: '无需发票',
  income: ['待开票', '部分开票', '已开全票'],
  costs: ['待收票', '部分收票', '已收全票'],
} as const
/** How far the invoices have come */
export function settleInvoiceLabel(sheet: ActivitySettle): string {
  if (sheet.isInvoice === 0) return settleInvoiceWords.none
  const words = settleInvoiceWords[isIncomeSettle(sheet) ? 'income' : 'costs']
  // A status outside the list reads as nothing invoiced yet.
  return words[sheet.invoiceStatus] ?? words[0]!
}
