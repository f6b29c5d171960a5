/*
 * Turns a settlement record into typed meals and one summary. toItem reads a row and works out
 * missing amounts from price and count; normalizeMealSettlement then adds the items up wherever
 * the record brings no total of its own. Savings and use rate come last, since they rest on totals
 * that are already settled.
 */
import { normalizeId } from '@/services/format/id.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { distributionOf, toMealType } from './mealTickets.ts'

/** What the conference owes the caterer: for each meal, and in all. */
export type MealSettlementItem = ReturnType<typeof toItem>

function toItem(row: Row) {
  // Without a price this is 0, and so are both amounts below unless the row carries its own.
  const unitPrice = toNumberOr(row.unitPrice, 0)
  const totalAvailableCount = countOf(row.totalAvailableCount)
  const validUsedCount = countOf(row.validUsedCount)
  return {
    ...textsOf(row, 'startTime', 'endTime', 'venueLocation'),
    ticketId: normalizeId(row.ticketId) || normalizeId(row.id),
    ticketName: textOf(row.ticketName) || textOf(row.name) || '餐票',
    mealType: toMealType(row.mealType),
    distributionType: distributionOf(row),
    unitPrice,
    issuedCount: countOf(row.issuedCount),
    voidedCount: countOf(row.voidedCount),
    revokedCount: countOf(row.revokedCount),
    /** Verifications planned, and those that count */
    totalAvailableCount,
    validUsedCount,
    budgetAmount: toNumberOr(row.budgetAmount, round2(unitPrice * totalAvailableCount)),
    payableAmount: toNumberOr(row.payableAmount, round2(unitPrice * validUsedCount)),
  }
}

/**
 * The names of number fields alone, so that sum can't be asked to add up texts.
 */
type Summed = {
  [Name in keyof MealSettlementItem]: MealSettlementItem[Name] extends number ? Name : never
}[keyof MealSettlementItem]

/** The backend's own totals hold, also where they say null; the others are added up. */
export function normalizeMealSettlement(settlement: Row = {}) {
  const items = rowsOf(settlement.items).map(toItem)
  // A missing or null summary becomes an empty object here; the in operator below would throw on
  // it otherwise.
  const sent = Object(settlement.summary) as Row
  // Asks for the key, not for a value: a sent null is read as 0 and doesn't fall back to the sum.
  const total = (name: string, otherwise: number) => (name in sent ? countOf(sent[name]) : otherwise)
  // Rounded again after adding, since decimal fractions can leave a binary remainder; without
  // items it is 0.
  const sum = (name: Summed) => round2(items.reduce((all, item) => all + item[name], 0))

  const totalAvailable = total('totalAvailable', sum('totalAvailableCount'))
  const totalValidUsed = total('totalValidUsed', sum('validUsedCount'))
  const totalBudgetAmount = total('totalBudgetAmount', sum('budgetAmount'))
  const totalPayableAmount = total('totalPayableAmount', sum('payableAmount'))
  // A percentage; with nothing planned the division would yield NaN or Infinity.
  const useRate = totalAvailable ? round2((100 * totalValidUsed) / totalAvailable) : 0
  const summary = {
    ticketCount: total('ticketCount', items.length),
    totalIssued: total('totalIssued', sum('issuedCount')),
    totalVoided: total('totalVoided', sum('voidedCount')),
    totalRevoked: total('totalRevoked', sum('revokedCount')),
    totalAvailable,
    totalValidUsed,
    totalBudgetAmount,
    totalPayableAmount,
    savedAmount: total('savedAmount', Math.max(0, round2(totalBudgetAmount - totalPayableAmount))),
    overallUseRate: total('overallUseRate', useRate),
  }
  return { items, summary }
}
