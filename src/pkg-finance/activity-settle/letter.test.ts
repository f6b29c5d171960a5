/*
 * Checks who is asked for how much, and the text of the letter itself. One list of sheets is cut
 * down step by step to show how sheets without a client are treated.
 */
import { expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import { buildReconciliationLetter, debtsOf, namelessIn } from './letter.ts'

it('asks each client for its own debt', () => {
  const sheets = [
    { type: 1, clientName: 'A', price: 80, arrivePrice: 30 },
    { type: 1, clientName: 'B', price: 30 },
    { type: 1, clientName: 'A', price: 20 },
    { type: 1, price: 5 },
    { type: 1, clientName: 'C', price: 9, priceStatus: 3 },
    { type: 1, clientName: 'C', price: 9, priceStatus: 5 },
    { type: 1, clientName: 'D', price: 9, settleType: 1 },
    { type: 0, clientName: 'E', price: 9 },
  ].map(toActivitySettle)
  // A owes 80 + 20. The 5 that name nobody go to neither A nor B, and C, D and E have nothing to
  // be asked for.
  expect(debtsOf(sheets)).toEqual([
    { clientName: 'A', totalReceivable: 100, totalReceived: 30 },
    { clientName: 'B', totalReceivable: 30, totalReceived: 0 },
  ])
  // With A as the only client left, the nameless 5 is added: 105.
  const onlyA = sheets.filter(({ clientName }) => clientName !== 'B')
  expect(debtsOf(onlyA)).toEqual([{ clientName: 'A', totalReceivable: 105, totalReceived: 30 }])
  // Even without sheets there is one debt, so a letter can still be written.
  expect(debtsOf([])).toEqual([{ clientName: '', totalReceivable: 0, totalReceived: 0 }])
  expect([sheets, onlyA, onlyA.slice(0, 1)].map(namelessIn)).toEqual([
    '不含 1 笔未填客户单位的结算单，应收 ¥5.00，请核对',
    '含 1 笔未填客户单位的结算单，应收 ¥5.00，请核对',
    '',
  ])
})

const summary = { scoreRate: 0.875, totalScore: 87.5, maxTotalScore: 100, isCompleted: 0 }

it('writes a letter', () => {
  // Paid 199.50 too much: the amount due stops at 0.00 instead of going negative.
  const debt = { clientName: '', totalReceivable: 1000.5, totalReceived: 1200 }
  const letter = buildReconciliationLetter({ activityName: ' 年会 ', debt, summary })
  expect(letter.split('\n')).toEqual([
    '【会务结算对账与尾款催缴函】',
    '致：贵单位财务部',
    '项目名称：年会',
    '质量验收情况：满意度综合评分得分率 87.5%（87.5 / 100 分）（已达优质履约标准）',
    '合同应收总额：¥1000.50',
    '贵司已付履约款：¥1200.00',
    '待结应付尾款：¥0.00',
    '',
    '请核对款项并在 3 个工作日内安排付款，汇款时请备注：【年会 尾款】。如有账目疑问请随时与我司联系对账。',
  ])
  // One known field is enough for the bank's block; the blank ones show as '-'.
  const bank = { id: '1', name: '基本户', account: '', address: '', mobile: '' }
  expect(buildReconciliationLetter({ activityName: '', debt, bank })).toContain(
    '\n\n官方指定收款账户：\n收款户名：基本户\n开户银行：-\n银行账号：-\n\n',
  )
})
