/*
 * Turns settle sheets into one line for each conference, ready to be filtered and searched. Sheets
 * are grouped by conference, each is reduced to its share of the money, and the shares are added
 * up. The map of closed books is built separately and handed in; lines made without it leave the
 * lock state undefined.
 */
import { normalizeId } from '@/services/format/id.ts'
import { round2 } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'
import { bookStates } from '../books/bookStates.ts'
import {
  INVOICED,
  SETTLED,
  isCancelledSettle,
  isIncomeSettle,
  isOverSettle,
  partyOf,
  settleOutstanding,
  type ActivitySettle,
} from '../books/settleSheets.ts'
import { isClosed } from '../books/useBooksLock.ts'

// ---------- Closed books ----------

/** Which conferences have closed their books; whoever isn't named has open ones. */
export type Locks = ReadonlyMap<string, boolean>

/** `lists`: of two that name a conference, the later one holds. */
export const locksOf = (...lists: Row[][]) =>
  new Map(
    lists.flat().map((row) => [normalizeId(row.activityId) || normalizeId(row.id), isClosed(row.isLocked)]),
  )

// ---------- A line for each conference ----------

const money = {
  incomeTotal: 0,
  incomeArrive: 0,
  incomePending: 0,
  expenseTotal: 0,
  expenseArrive: 0,
  uninvoicedAmount: 0,
  uninvoicedCount: 0,
}
type Money = typeof money

/** What came in without a planned invoice is to be invoiced, too. */
function uninvoicedOf({ isInvoice, invoice, arrivePrice, arriveInvoice, invoiceStatus }: ActivitySettle) {
  // The server's INVOICED outweighs the amounts. Without a planned invoice, nothing is due until
  // money has arrived.
  if (invoiceStatus === INVOICED || (isInvoice !== 1 && arrivePrice <= 0)) return 0
  // With no planned amount, 800 arrived less 300 invoiced leaves 500, even if the price is 900.
  return Math.max(0, round2((invoice > 0 ? invoice : arrivePrice) - arriveInvoice))
}

function moneyOf(sheet: ActivitySettle): Partial<Money> {
  // A cancelled sheet adds no money, yet `summaryOf` still counts it as an item.
  if (isCancelledSettle(sheet)) return {}
  const { price, arrivePrice, priceStatus } = sheet
  if (!isIncomeSettle(sheet)) return { expenseTotal: price, expenseArrive: arrivePrice }
  const uninvoicedAmount = uninvoicedOf(sheet)
  // SETTLED leaves nothing pending, even if only 990 of 1000 arrived.
  return {
    incomeTotal: price,
    incomeArrive: arrivePrice,
    incomePending: priceStatus === SETTLED || isOverSettle(sheet) ? 0 : settleOutstanding(sheet),
    uninvoicedAmount,
    uninvoicedCount: Number(uninvoicedAmount > 0),
  }
}

export function sumOfMoney(all: readonly Partial<Money>[]): Money {
  // The keys of `money` decide what is summed, so an empty list still yields a 0 for each field.
  const fields = Object.keys(money) as (keyof Money)[]
  const sums = fields.map((field) => [field, round2(all.reduce((sum, one) => sum + (one[field] ?? 0), 0))])
  return Object.fromEntries(sums)
}

function summaryOf(activityId: string, sheets: readonly ActivitySettle[], locks?: Locks) {
  // Needs at least one sheet; the first one gives the conference its name and code.
  const { activityName, activityCode } = sheets[0]!
  // A given map that lacks the conference means open books. Partners lose their duplicates before
  // the cut to four, and a fifth can't be found by `isFound`.
  return {
    activityId,
    activityName: activityName || `会议 #${activityId}`,
    activityCode,
    ...sumOfMoney(sheets.map(moneyOf)),
    /** Absent while nobody knows */
    isLocked: locks && (locks.get(activityId) ?? false),
    itemCount: sheets.length,
    latestPayTime: sheets.reduce((latest, { payTime }) => (payTime > latest ? payTime : latest), ''),
    partners: [...new Set(sheets.map(partyOf).filter(Boolean))].slice(0, 4),
  }
}
export type SettleActivitySummary = ReturnType<typeof summaryOf>

/** Those with the most open money come first. */
export function aggregateSettlesByActivity(sheets: readonly ActivitySettle[], locks?: Locks) {
  const books = new Map<string, ActivitySettle[]>()
  // Sheets without a conference fall through both branches and are left out.
  for (const sheet of sheets)
    if (books.has(sheet.activityId)) books.get(sheet.activityId)!.push(sheet)
    else if (sheet.activityId) books.set(sheet.activityId, [sheet])
  // Price 900, arrived 800, invoiced 300: 100 pending and 500 uninvoiced make 600.
  const openOf = (one: SettleActivitySummary) => one.incomePending + one.uninvoicedAmount
  // Equal open money is decided by the later payment, compared as text.
  return [...books]
    .map(([activityId, own]) => summaryOf(activityId, own, locks))
    .sort((a, b) => openOf(b) - openOf(a) || (a.latestPayTime < b.latestPayTime ? 1 : -1))
}

// ---------- Which of them show ----------

export const settleRiskFilters = [
  { value: 'all', label: '全部会议', keeps: () => true },
  { value: 'debt', label: '有欠款', keeps: ({ incomePending }) => incomePending > 0 },
  { value: 'uninvoiced', label: '未开票', keeps: ({ uninvoicedCount }) => uninvoicedCount > 0 },
  { value: 'unlocked', label: bookStates.open.label, keeps: ({ isLocked }) => isLocked === false },
] as const satisfies { value: string; label: string; keeps: (one: SettleActivitySummary) => boolean }[]
export type RiskFilter = (typeof settleRiskFilters)[number]['value']

export const isFound = (
  { activityId, activityName, activityCode, partners }: SettleActivitySummary,
  key: string,
) => finds(key, activityName, activityCode, activityId, ...partners)
