/*
 * Checks the rules for orders on raw rows, passed through `toOrder` as the pages' data would be.
 * Tables cover the amounts and the review rights; single tests cover reading vouchers, naming
 * payment sources and the AI's warning. Several rows mix numbers, texts, null and absent fields on
 * purpose, since the rules depend on how each is converted.
 */
import { expect, it } from 'vitest'
import {
  applyOrderAmount,
  applyPaySourceLabel,
  canApproveOrder,
  canRejectOrder,
  needsOrderReview,
  paidAmount,
  toOrder,
} from './applyOrders.ts'
import { creditAlert } from './creditCheck.ts'

// Columns: the case, the row, the amount the order is about, and what can go back. The two part
// once a paid order is cancelled or asked back: 640 paid of 800 due gives 800 and 640.
it.each([
  ['paid, without a payment on record', { status: 1, totalAmount: 300 }, 300, 300],
  ['paid nothing', { status: '1', payAmount: 0, totalAmount: 300 }, 0, 0],
  ['unpaid', { status: 0, payAmount: 0, totalAmount: 300 }, 300, 300],
  ['unpaid, its price elsewhere', { status: 0, payAmount: '120', totalAmount: null }, 120, 120],
  ['cancelled unpaid', { status: 2, payAmount: 0, totalAmount: 300 }, 300, 300],
  ['cancelled after it was paid', { status: 2, payAmount: 200, totalAmount: 300 }, 300, 200],
  ['asked back, though it was free', { status: 3, payAmount: 0, totalAmount: 300 }, 300, 0],
  [
    'asked back, though less was paid than was due',
    { status: 3, payAmount: 640, totalAmount: 800 },
    800,
    640,
  ],
  ['no number', { status: 0, totalAmount: 'x' }, 0, 0],
])('shows what an order is about, and gives back what was paid: %s', (_, row, amount, paid) => {
  const order = toOrder(row)
  expect([applyOrderAmount(order), paidAmount(order)]).toEqual([amount, paid])
})

/**
 * Pairs of "may approve" and "may reject", in the order in which the test below compares them.
 */
const [both, approve, reject, neither] = [
  [true, true],
  [true, false],
  [false, true],
  [false, false],
]
// A null `verifyStatus` becomes 0 and waits for a review; an absent one becomes NaN and matches no
// state. The last row shows that needing a review isn't enough: the order's status can still bar
// both buttons.
it.each([
  ['absent codes wait for nothing', { status: 1 }, false, neither],
  ['an empty state waits', { status: 1, verifyStatus: null }, true, both],
  ['an unknown state alone says nothing', { status: 1, verifyStatus: 7 }, false, neither],
  ['unless the order is to be reviewed', { status: 1, verifyStatus: 7, isVerify: 1 }, true, both],
  ['a bank transfer without its voucher', { status: 0, source: '2' }, true, both],
  ['approved', { status: 1, verifyStatus: 1, isVerify: 1 }, true, reject],
  ['rejected', { status: 0, verifyStatus: '2' }, true, approve],
  ['asked back', { status: 3, verifyStatus: 0 }, true, neither],
])('offers a review: %s', (_, row, needed, offered) => {
  const order = toOrder(row)
  expect(needsOrderReview(order)).toBe(needed)
  expect([canApproveOrder(order), canRejectOrder(order)]).toEqual(offered)
})

it('reads vouchers as they are stored, and names a source only where there is one', () => {
  const [a, b] = ['https://a.example/1.png', 'HTTP://b.example/2.png']
  // Covers a separated list, a JSON list of texts and objects, and broken JSON. In the third, the
  // first address keeps its bracket and is dropped, so only the second is read.
  const stored = [`${a}; ${b}`, JSON.stringify([a, { url: b }]), `[${a}\n${b}`, 'ftp://a.example/1.png', '[1']
  expect(stored.map((credit) => toOrder({ credit }).vouchers)).toEqual([[a, b], [a, b], [b], [], []])
  // "0" names the first source. An empty text and null count as absent, though Number would make
  // them 0, and 9 lies beyond the list.
  expect(['0', 2, '', null, 9].map((source) => applyPaySourceLabel(toOrder({ source }).source))).toEqual([
    '微信支付',
    '银行转账',
    '',
    '',
    '',
  ])
})

it('warns of vouchers that need a second look', () => {
  const textOfAlert = (order: object, creditAiTask = {}) =>
    creditAlert(toOrder({ ...order, creditAiTask }).creditCheck)?.text
  // The lower-case level still matches, and with no details to name the general text is used.
  expect(textOfAlert({ creditAiMatchLevel: 'mismatch' })).toMatch(/^凭证金额或收款户名与订单不匹配/)
  const task = { matchLevel: 'MISMATCH', recognizedAmount: 80, payeeName: '某公司' }
  // Null on the order lets the task's amount through, and its level and payee fill in likewise.
  expect(textOfAlert({ creditAiAmount: null }, task)).toBe('识别金额 ¥80.00 · 收款方：某公司')
  // The order's own level outranks the task's, so MATCH silences the warning.
  expect(textOfAlert({ creditAiMatchLevel: 'MATCH' }, task)).toBeUndefined()
})
