/*
 * Pins down the arithmetic of settle sheets: percentages, amounts left to invoice, and tax. Sheets
 * and invoice logs pass through their converters first, so numbers sent as text are covered too.
 */
import { describe, expect, it } from 'vitest'
import {
  canInvoiceSettle,
  settledPercent,
  settleUninvoicedAmount,
  splitTax,
  sumSpecialInvoiceTax,
  toActivitySettle,
  toInvoiceLog,
} from './settleSheets.ts'

// 79,700 of 80,000 is 99.6 %, which must not round up to 100 while money is open.
it.each([
  [0, 0, 0],
  [50, 0, 100],
  [333.3, 1000, 33],
  [79_700, 80_000, 99], // ¥300 are still open
  [80_000, 80_000, 100],
  [90_000, 80_000, 100],
])('%d of %d settled: %d %%', (arrived, price, percent) =>
  expect(settledPercent(arrived, price)).toBe(percent),
)

// A planned invoice of 800 replaces the price of 1000, so 400 invoiced leaves 400. A cancelled
// sheet keeps its amount but can't be invoiced.
it.each([
  [{ price: 1000, isInvoice: 1, arriveInvoice: 400, invoiceStatus: 1 }, 600, true],
  [{ price: 1000, isInvoice: 1, invoice: 800, arriveInvoice: '400', invoiceStatus: 1 }, 400, true],
  [{ price: 1000, isInvoice: 0 }, 1000, true],
  [{ price: 1000, isInvoice: 1, priceStatus: 3 }, 1000, false],
  [{ price: 1000, isInvoice: 0, invoiceStatus: 2 }, 1000, false],
  [{ price: 1000, isInvoice: 1, arriveInvoice: 1000, invoiceStatus: 1 }, 0, false],
])('%o leaves %d to invoice', (row, amount, can) => {
  const sheet = toActivitySettle(row)
  expect([settleUninvoicedAmount(sheet), canInvoiceSettle(sheet)]).toEqual([amount, can])
})

describe('tax', () => {
  // 100 / 1.13 rounds to 88.5 and leaves 11.5 of tax. Amounts stop at 0, and a rate of 150 counts
  // as 100.
  it.each([
    [106, 6, true, 100, 6],
    [100, 13, true, 88.5, 11.5],
    [106, 0, true, 106, 0],
    [106, 6, false, 106, 0],
    [-5, 6, true, 0, 0],
    [200, 150, true, 100, 100],
  ])('%d at %d %%, special: %s', (amount, rate, special, taxExcluded, taxFee) =>
    expect(splitTax(amount, rate, special)).toMatchObject({ taxExcluded, taxFee }),
  )

  it("is summed over a sheet's special invoices alone", () => {
    const log = (activitySettleId: number, invoiceType: number) =>
      toInvoiceLog({ activitySettleId, invoiceType, taxRate: '6', price: 106 })
    // Two special invoices at 6 each count; the ordinary one and that of sheet 2 don't.
    expect(sumSpecialInvoiceTax('1', [log(1, 1), log(1, 1), log(1, 0), log(2, 1)])).toBe(12)
  })
})
