/*
 * Follows payments and invoices from the proposed form through the fault check to the question and
 * the request body. The sheets come out of `toActivitySettle`, so the cases depend on its defaults
 * as well.
 */
import { expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import {
  invoiceBody,
  invoiceFault,
  invoiceQuestion,
  makeInvoice,
  makePayment,
  paymentBody,
  paymentFault,
} from './registrations.ts'

const bank = (id: string) => ({ id, name: `账户${id}`, account: '', address: '', mobile: '' })
/**
 * 600 of 1000 is still open unless `row` says otherwise.
 */
const sheet = (row = {}) =>
  toActivitySettle({ id: 1, name: '场地', type: 0, price: 1000, arrivePrice: 400, ...row })

// Account 9 isn't among those listed, so a choice is demanded; with an empty list it can't be
// checked and stays. In the last case nothing is open, so the proposed amount is empty and is
// refused.
it.each([
  [{ priceBankId: 2 }, ['1', '2'], '2', ''],
  [{}, ['1', '2'], '1', ''],
  [{ priceBankId: 9 }, ['1', '2'], '', '请选择收付款银行账户'],
  [{ priceBankId: 9 }, [], '9', ''],
  [{ priceStatus: 3 }, ['1'], '1', '该单已取消，不可再登记'],
  [{ arrivePrice: 1000 }, ['1'], '1', '请输入大于 0 的收付款金额'],
])('a payment on %o with the accounts %o', (row, ids, priceBankId, fault) => {
  const banks = ids.map(bank)
  const form = makePayment(sheet(row), banks)
  expect(form.priceBankId).toBe(priceBankId)
  expect(paymentFault(form, banks, sheet(row))).toBe(fault)
})

it('pays more than is open, if that is meant', () => {
  // 700 is typed where 600 is open: there is no upper limit.
  const form = { ...makePayment(sheet(), []), price: '700', payDate: '2026-03-08' }
  expect(paymentFault(form, [], sheet())).toBe('')
  expect(paymentBody(form, sheet())).toMatchObject({ price: 700, payTime: '2026/03/08 00:00:00', type: 0 })
})

it('proposes what is left to invoice, or all of it', () => {
  expect(makeInvoice(sheet({ arriveInvoice: 300 }))).toMatchObject({ price: '700', taxRate: '6' })
  // Nothing is left here, but the status isn't "invoiced", so the whole 1000 is proposed again.
  expect(makeInvoice(sheet({ arriveInvoice: 1000, invoiceType: 1, taxRate: 13 }))).toMatchObject({
    price: '1000',
    taxRate: '13',
  })
  // A colleague has registered the rest while the form was open
  expect(makeInvoice(sheet({ arriveInvoice: 1000, invoiceStatus: 2 })).price).toBe('')
  // The tax is inside the amount: 106 / 1.06 = 100, which leaves 6.
  const form = { ...makeInvoice(sheet({ invoiceType: 1 })), price: '106' }
  expect(invoiceQuestion(form, sheet()).content).toBe(
    '确认为「场地」登记收票 ¥106.00（专票 6%，税额 ¥6.00）？',
  )
  expect(invoiceFault({ ...form, taxRate: '101' }, sheet())).toBe('请输入有效税率（0~100）')
  // An ordinary invoice sends 0, whatever the rate field holds.
  expect(invoiceBody({ ...form, invoiceType: 0, taxRate: '' }, sheet())).toMatchObject({ taxRate: 0 })
})
