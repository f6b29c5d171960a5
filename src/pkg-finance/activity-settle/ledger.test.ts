/*
 * Checks the totals of a ledger, with and without the server's sums, and then the words on a
 * sheet's card. The sheets and invoices are shared by the cases on totals, where the expected
 * profits follow from them or from the `analysis` entries.
 */
import { describe, expect, it } from 'vitest'
import { toActivitySettle, toInvoiceLog } from '../books/settleSheets.ts'
import { computeSettleLedgerTotals, settleCardMeta, settleInvoiceLabel, settlePayState } from './ledger.ts'

/**
 * In turn a receivable, a service fee, a cost and a cancelled sheet, whose 5000 may appear in no
 * total.
 */
const sheets = [
  { id: 1, type: 1, price: 1000, arrivePrice: 997 },
  { id: 2, type: 1, settleType: 1, price: 200 },
  { id: 3, type: 0, price: 600, clientPrice: 650 },
  { id: 4, type: 1, price: 5000, priceStatus: 3 },
].map(toActivitySettle)
/**
 * The taxes contained are 6, 13 and 60; the last belongs to the cancelled sheet, which leaves 13 -
 * 6 = 7.
 */
const invoiceLogs = [
  { id: 1, activitySettleId: 1, invoiceType: 1, taxRate: 6, price: 106 },
  { id: 2, activitySettleId: 3, invoiceType: 1, taxRate: 13, price: 113 },
  { id: 3, activitySettleId: 4, invoiceType: 1, taxRate: 6, price: 1060 },
].map(toInvoiceLog)

describe('the totals of a ledger', () => {
  // 997 of 1000 is 99.7 percent and shows as 99, so that it doesn't look fully collected.
  it('are its own without the server’s sums', () =>
    expect(computeSettleLedgerTotals({ sheets, invoiceLogs, analysis: [] })).toEqual({
      totalReceivable: 1000,
      totalReceived: 997,
      collectionRate: 99,
      totalExpense: 600,
      clientPrice: 650,
      servicePrice: 200,
      grossProfit: 400,
      basicProfit: 400,
      taxNetImpact: 7,
      profitWithTax: 407,
    }))

  // First 650 - 600 + 200 = 250; then 1000 - 600, as neither client price nor service fee is sent;
  // last 0 - 600 + 0.
  it.each([
    [{ price: 1000, servicePrice: 200 }, { price: 600, clientPrice: 650 }, 250],
    [{ price: 1000 }, { price: 600 }, 400],
    [{ price: 0 }, { price: 600 }, -600],
  ])('with %o and %o the profit is %d', (earned, spent, basicProfit) => {
    // The type may come as text or as a number.
    const analysis = [
      { type: '1', ...earned },
      { type: 0, ...spent },
    ]
    expect(computeSettleLedgerTotals({ sheets, invoiceLogs, analysis })).toMatchObject({ basicProfit })
  })
})

// Rows without a `type` are costs. The cancelled one stays cancelled although its full amount was
// paid.
it.each([
  [{ type: 1, price: 100, arrivePrice: 99.9 }, '部分到账', '无需发票'],
  [{ type: 1, price: 100, arrivePrice: 100, isInvoice: 1 }, '已到账', '待开票'],
  [{ price: 100, priceStatus: 2, isInvoice: 1, invoiceStatus: 2 }, '已结清', '已收全票'],
  [{ price: 100, arrivePrice: 100, priceStatus: 3 }, '已取消', '无需发票'],
  [{ price: 100, isInvoice: 1, invoiceStatus: 1 }, '待付款', '部分收票'],
])('a card of %o', (row, paid, invoiced) => {
  const sheet = toActivitySettle(row)
  expect([settlePayState(sheet).label, settleInvoiceLabel(sheet)]).toEqual([paid, invoiced])
})

it('says a subject once', () => {
  const sheet = {
    name: '场地费',
    priceConfigName: '场地费',
    supplierName: 'A',
    createOn: '2026-03-08 09:30:00',
  }
  expect(settleCardMeta(toActivitySettle(sheet)).filter(Boolean)).toEqual(['A', '2026-03-08'])
})
