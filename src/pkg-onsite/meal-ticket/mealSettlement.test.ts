/*
 * Pins how the settlement's figures are derived from two meals, one priced and one without a
 * price, and how totals that are sent displace the derived ones.
 */
import { expect, it, test } from 'vitest'
import { normalizeMealSettlement } from './mealSettlement.ts'

const items = [
  { id: 1, unitPrice: 25.5, totalAvailableCount: 3, validUsedCount: 2, issuedCount: 3 },
  { ticketId: 2, name: '工作餐券', unitPrice: null, totalAvailableCount: 30, validUsedCount: 5, mealType: 9 },
]

// 7 served of 33 planned give a rate of 21.21; the meal without a price adds to the counts but not
// to the money.
test('without totals the meals are added up', () => {
  const { items: meals, summary } = normalizeMealSettlement({ items })
  expect(meals[0]).toMatchObject({ ticketId: '1', ticketName: '餐票', budgetAmount: 76.5, payableAmount: 51 })
  expect(meals[1]).toMatchObject({ ticketName: '工作餐券', mealType: 5, payableAmount: 0 })
  expect(summary).toMatchObject({
    ticketCount: 2,
    totalIssued: 3,
    totalAvailable: 33,
    totalValidUsed: 7,
    overallUseRate: 21.21,
    totalBudgetAmount: 76.5,
    totalPayableAmount: 51,
    savedAmount: 25.5,
  })
})

// A sent total also feeds what is derived from it: 76.5 planned less 70 sent leaves 6.5, while
// less 100 it stops at 0.
it.each([
  [{ totalPayableAmount: 70 }, { savedAmount: 6.5 }],
  [{ totalPayableAmount: 100 }, { savedAmount: 0 }],
  [{ savedAmount: null }, { savedAmount: 0 }],
  [{ totalAvailable: 0 }, { overallUseRate: 0 }],
  [{ overallUseRate: 120 }, { overallUseRate: 120 }],
])("the backend's totals %o hold", (sent, summary) => {
  expect(normalizeMealSettlement({ items, summary: sent }).summary).toMatchObject(summary)
})

test('nothing served is nothing owed', () => {
  expect(normalizeMealSettlement().summary).toMatchObject({ totalPayableAmount: 0, overallUseRate: 0 })
})
