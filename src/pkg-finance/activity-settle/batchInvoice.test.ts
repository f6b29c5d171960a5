/*
 * Checks the rules for invoicing several sheets together: which sheets may be ticked, what is
 * wrong with a typed line, and what is summed up and sent. Sheets are built from raw rows, and
 * lines start from `toBatchRow`, so a case overrides just the fields it is about.
 */
import { expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import { batchFault, batchRecords, pickFault, summarizeBatchInvoice, toBatchRow } from './batchInvoice.ts'

const sheet = (row: object) =>
  toActivitySettle({ id: 1, name: '冠名', type: 1, price: 1234.5, isInvoice: 1, invoiceType: 1, ...row })
const income = sheet({})
const cost = sheet({ id: 2, type: 0 })

it.each([
  [income, [], ''],
  [income, [cost], '批量操作仅支持同方向结算单（当前已选支出收票）'],
  [sheet({ invoiceStatus: 2 }), [], '该结算单已全额开票或已作废，不可参与批量开票'],
  [sheet({ priceStatus: 3 }), [income], '该结算单已全额开票或已作废，不可参与批量开票'],
])('a sheet beside others: %#', (one, picked, fault) => expect(pickFault(one, picked)).toBe(fault))

// The balance is 1234.50: that much passes, and one cent more is refused. A rate of 'x' passes
// with `invoiceType` 0, where the typed rate isn't used.
it.each([
  [{}, ''],
  [{ price: '1234.51' }, '第 1 条「冠名」开票金额不能超过可开余额 ¥1234.50'],
  [{ price: '0' }, '第 1 条「冠名」开票金额必须大于 0'],
  [{ taxRate: '' }, '第 1 条「冠名」税率需在 0 ~ 100 之间'],
  [{ taxRate: 'x', invoiceType: 0 }, ''],
])('a line with %o: %s', (typed, fault) =>
  expect(batchFault([[income, { ...toBatchRow(income), ...typed }]])).toBe(fault),
)

it('invoices nothing that was cancelled while the form was open', () =>
  expect(batchFault([[sheet({ priceStatus: 3 }), toBatchRow(income)]])).toMatch('已作废'))

it('sums lines up, and sends an ordinary invoice without a rate', () => {
  const lines = [
    [income, { ...toBatchRow(income), price: '106', invoiceType: 1 }],
    [income, { ...toBatchRow(income), price: '100', invoiceType: 0 }],
  ] as Parameters<typeof batchFault>[0]
  // 106 at 6 % is 100 and 6 of tax; the ordinary 100 adds no tax. Together: 206, 200 and 6.
  expect(summarizeBatchInvoice(lines)).toEqual({
    totalPrice: 206,
    totalTaxExcluded: 200,
    totalTaxFee: 6,
    verb: '开票',
  })
  expect(summarizeBatchInvoice([[cost, toBatchRow(cost)]]).verb).toBe('收票')
  expect(batchRecords(lines, '2026-03-08')).toMatchObject([
    { taxRate: 6, payTime: '2026/03/08 00:00:00' },
    { taxRate: 0 },
  ])
  // A day that was cleared
  expect(batchRecords(lines, '')[0]!.payTime).toMatch(/^\d{4}\/\d\d\/\d\d 00:00:00$/)
})
