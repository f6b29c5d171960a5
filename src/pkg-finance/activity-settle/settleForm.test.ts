/*
 * Checks the form's faults and what a saved form sends, for a new sheet and for a stored one. The
 * stored cases go the whole way round, from record to form to body, because an edit must not lose
 * what the form doesn't show.
 */
import { expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import { makeActivitySettleForm, settleBody, settleFault, settleRecordToForm } from './settleForm.ts'

/**
 * Valid as it stands, so each case shows the effect of its own fields only.
 */
const made = (rest: object) => ({ ...makeActivitySettleForm(), name: '场地', price: '100', ...rest })

// 0.004 is refused and 0.005 passes, as amounts are rounded to the cent before they are compared
// with 0. An unreadable client price doesn't matter on income, nor an empty rate where no special
// invoice is due.
it.each([
  [{ name: ' ' }, '请输入结算单摘要名称'],
  [{ price: '' }, '请输入大于 0 的结算金额'],
  [{ price: '0.004' }, '请输入大于 0 的结算金额'],
  [{ price: '0.005', clientPrice: '' }, ''],
  [{ clientPrice: '-1' }, '客户付金额必须为大于等于 0 的数字'],
  [{ clientPrice: 'x', type: 1 }, ''],
  [{ taxRate: '100' }, ''],
  [{ taxRate: '100.5' }, '税率需在 0 ~ 100 之间'],
  [{ taxRate: '' }, '税率需在 0 ~ 100 之间'],
  [{ taxRate: '', invoiceType: 0 }, ''],
  [{ taxRate: '', isInvoice: 0 }, ''],
])('a form with %o: %s', (rest, fault) => expect(settleFault(made(rest))).toBe(fault))

it('sends a service fee as income, and no side’s partner on the other', () => {
  // The form's own type stays at cost here; settle type 1 alone turns it into income.
  const both = { clientId: '1', supplierId: '2', clientPrice: '50' }
  expect(settleBody(made({ ...both, settleType: 1 }))).toMatchObject({
    type: 1,
    clientPrice: 0,
    clientId: '1',
    supplierId: undefined,
    priceStatus: 0,
  })
  expect(settleBody(made(both))).toMatchObject({ clientPrice: 50, clientId: undefined, supplierId: '2' })
  expect(settleBody(made({ isInvoice: 0, invoiceBillType: 1 }))).toMatchObject({
    invoiceType: 0,
    invoiceBillType: 0,
    taxRate: 0,
    invoice: 0,
    invoiceStatus: 0,
  })
})

/**
 * The states fit the amounts: 500 of 800 is partly paid, 800 of 800 fully invoiced. They are
 * worked out anew on saving, so other values wouldn't come back unchanged.
 */
const stored = {
  id: 7,
  type: 0,
  settleType: 0,
  name: '舞台',
  price: 800,
  clientPrice: 900,
  arrivePrice: 500,
  isInvoice: 1,
  invoiceType: 1,
  invoiceBillType: 1,
  taxRate: 13,
  invoice: 800,
  arriveInvoice: 800,
  refundPrice: 20,
  redInvoice: 10,
  priceStatus: 1,
  invoiceStatus: 2,
  supplierId: 3,
  remarks: '分两期',
  payTime: '2026-04-30 15:20:00',
}

it('sends an untouched sheet back as it came', () => {
  const sheet = toActivitySettle(stored)
  const body = settleBody(settleRecordToForm(sheet), sheet)
  // Ids come back as text, and the time of day survives because the day is the same.
  expect(body).toMatchObject({ ...stored, id: '7', supplierId: '3', payTime: '2026/04/30 15:20:00' })
})

// Null, not undefined: an update keeps fields that aren't named, so the old supplier would stay.
it('names what was emptied', () => {
  const sheet = toActivitySettle({ ...stored, priceBankId: 4 })
  const emptied = { ...settleRecordToForm(sheet), supplierId: '', priceBankId: '' }
  expect(settleBody(emptied, sheet)).toMatchObject({ supplierId: null, priceBankId: null })
})

// 500 has arrived and 800 is invoiced. At a price of 400 both cover it, at 801 neither does.
it.each([
  ['400', 2, 2],
  ['500', 2, 2],
  ['801', 1, 1],
])('at a price of %s the money’s state is %d, the invoices’ %d', (price, priceStatus, invoiceStatus) => {
  // The stored status 3 plays no part in the result.
  const sheet = toActivitySettle({ ...stored, priceStatus: 3 })
  const body = settleBody({ ...settleRecordToForm(sheet), price }, sheet)
  expect(body).toMatchObject({ priceStatus, invoiceStatus })
})
