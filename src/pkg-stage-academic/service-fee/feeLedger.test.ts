/*
 * Checks the helpers of the fee ledger: queries, payment changes, typed amounts, card labels,
 * figures and the reminder text. The experts pass through the real `toExpert`, so the cases also
 * rest on how it reads raw fields. Several cases draw on the same list by position, so a changed
 * row can alter more than one expectation.
 */
import { expect, it } from 'vitest'
import { toExpert } from '../experts/expert.ts'
import {
  bankTailLabel,
  buildFeeLedgerQuery,
  buildPendingReminderText,
  isAmount,
  payChangeOf,
  payQuestion,
  toFeeFigures,
} from './feeLedger.ts'

const expert = (id: number, name: string, fields: object) => toExpert({ id, name, ...fields })
const signed = { isService: 1, isServiceSign: '1' }
const experts = [
  expert(1, '甲', { ...signed, serviceFee: '3000' }),
  expert(2, '乙', { ...signed, serviceFee: 500, payStatus: 2 }),
  expert(3, '丙', { ...signed, serviceFee: 800, payStatus: 1 }),
  expert(4, '丁', { ...signed, serviceFee: 0 }),
  expert(5, '戊', { isService: 1, serviceFee: 900 }),
  expert(6, '己', { serviceFee: 900, payStatus: 3 }),
  expert(7, '', { serviceFee: 900 }),
]

it('asks the server for a state, and for a text only when there is one', () => {
  expect(buildFeeLedgerQuery('readyToPay', ' ')).toEqual({ isServiceSign: 1, payStatus: 0 })
  expect(buildFeeLedgerQuery('all', ' 陈 ')).toEqual({ name: '陈', keyword: '陈' })
})

it('pays only who has signed for an amount and is not settled; other states reach everybody', () => {
  const paying = payChangeOf(experts, 1)
  // 3000 + 500: a failed payment, as 乙 has, may be tried again. 丙 is already paid, 丁 has signed
  // for 0, and the last three haven't signed.
  expect(paying).toMatchObject({ ids: ['1', '2'], sum: 3500 })
  expect(payQuestion(paying, 1).content).toBe(
    '即将把 2 位已签字专家「甲、乙」标记为已打款，合计 ¥3,500.00，确认执行？',
  )
  // The slice holds 乙 and 丙. Nobody is filtered out for a failed payment, and the warning counts
  // 丙.
  expect(payQuestion(payChangeOf(experts.slice(1, 3), 2), 2).content).toBe(
    '即将把 2 位专家「乙、丙」劳务状态更新为「打款失败」，其中 1 位已打款，确认执行？',
  )
})

it('takes amounts of 0 and more, and nothing else', () => {
  expect(['0', ' 12.5 ', '¥1,000.00'].every(isAmount)).toBe(true)
  expect(['', '-1', '1e3', '两千'].some(isAmount)).toBe(false)
})

it('shows the end of a bank card, short or masked', () => {
  const cards = ['', '123', '6222 0000 1111 2345', '**** 2345']
  // The label takes the last four characters of the mask without its spaces, so the three digits
  // keep a star before them.
  expect(cards.map(bankTailLabel)).toEqual(['未采银行卡', '卡尾号 *123', '卡尾号 2345', '卡尾号 2345'])
})

it('leaves the total to the list where the server does not count', () => {
  const figures = toFeeFigures({ signed: '3' }, { totalFee: 90 })
  expect(figures).toMatchObject({ total: undefined, signed: 3, totalAmount: 90, paidAmount: 0 })
})

it('says in a group chat who is awaited, and for what', () => {
  // 己 hasn't signed either, but payment status 3 locks the expert, who is therefore not awaited.
  expect(buildPendingReminderText(experts, '年会', 'https://a.cn/x')).toBe(
    [
      '【年会】专家劳务信息与签字进度提醒',
      '▸ 待填收款/证件资料（1 位）：未命名',
      '▸ 已填资料待签字（1 位）：戊',
      '劳务确认与签字入口：https://a.cn/x',
    ].join('\n'),
  )
  expect(buildPendingReminderText(experts.slice(0, 3), '', '')).toBe(
    '【本次会议】专家劳务信息与签字进度提醒\n当前页待办劳务资料与签字均已齐备！',
  )
})
