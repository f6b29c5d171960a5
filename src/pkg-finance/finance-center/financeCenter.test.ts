import { describe, expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import { figuresOfWaters, toPriceWater, waterMatchState } from './bankFlows.ts'
import { aggregateSettlesByActivity, isFound, locksOf, settleRiskFilters } from './bookSummaries.ts'
import { parseFinanceCenterQuery } from './entrance.ts'
import {
  formatTransformDate,
  toTransfer,
  toTransferForm,
  transferBody,
  transferFault,
  transformAmounts,
  transformPayStateLabel,
  transformSettleStatus,
} from './transfers.ts'

describe('the books of conferences', () => {
  const books = (...rows: object[]) =>
    aggregateSettlesByActivity(
      rows.map((row, id) => toActivitySettle({ id, activityId: 7, type: 1, ...row })),
    )

  it.each([
    [
      'a cancelled sheet counts, without its money',
      { price: 500, priceStatus: 3 },
      { itemCount: 1, incomeTotal: 0 },
    ],
    ['part of it came', { price: 1000, arrivePrice: 600, priceStatus: 1 }, { incomePending: 400 }],
    [
      'all of it came, the server says',
      { price: 1000, arrivePrice: 990, priceStatus: 2 },
      { incomePending: 0 },
    ],
    [
      'costs are no debt of others',
      { type: 0, price: 80, arrivePrice: 30 },
      { expenseTotal: 80, incomePending: 0 },
    ],
    [
      'what came is to be invoiced',
      { price: 900, arrivePrice: 800, arriveInvoice: 300, invoiceStatus: 1 },
      { uninvoicedAmount: 500, uninvoicedCount: 1 },
    ],
    [
      'what is planned is to be invoiced',
      { price: 900, isInvoice: 1, invoice: 900 },
      { uninvoicedAmount: 900, uninvoicedCount: 1 },
    ],
    ['all invoiced', { arrivePrice: 800, arriveInvoice: 300, invoiceStatus: 2 }, { uninvoicedAmount: 0 }],
    [
      'nothing planned, nothing came',
      { price: 900, isInvoice: 0 },
      { uninvoicedAmount: 0, uninvoicedCount: 0 },
    ],
  ])('%s', (_, sheet, line) => expect(books(sheet)[0]).toMatchObject(line))

  it('come with the most open money first, then the latest', () => {
    const open = { price: 10 }
    const lines = books(
      { activityId: 1, payTime: '2026-03-01', ...open },
      { activityId: 2, payTime: '2026-04-01', ...open },
      { activityId: 3, price: 99, activityName: '年会' },
      { price: 1, activityId: null },
    )
    expect(lines.map(({ activityName }) => activityName)).toEqual(['年会', '会议 #2', '会议 #1'])
  })

  it('are found by their first four partners', () => {
    const clients = ['甲', '乙', '丙', '丁', 'Wu'].map((clientName) => ({ clientName }))
    expect(books(...clients)[0]!.partners).toEqual(['甲', '乙', '丙', '丁'])
    expect(isFound(books(clients[4]!)[0]!, 'wu')).toBe(true)
  })

  it('are open only where that is known; the later list holds', () => {
    const known = locksOf([{ id: 7, isLocked: 0 }, { activityId: 8 }], [{ activityId: '7', isLocked: true }])
    const sheets = [7, 8, 9].map((activityId) => toActivitySettle({ id: activityId, activityId }))
    const stateOf = (locks?: object) =>
      aggregateSettlesByActivity(sheets, locks as never)
        .sort((a, b) => a.activityId.localeCompare(b.activityId))
        .map((line) => [line.isLocked, settleRiskFilters[3].keeps(line)])
    expect(stateOf({ known, whole: true })).toEqual([
      [true, false],
      [false, true],
      [false, true],
    ])
    expect(stateOf({ known, whole: false })[2]).toEqual([undefined, false])
    expect(stateOf()[0]).toEqual([undefined, false])
  })
})

it('sums bank flows: what is booked owes nothing, whatever its amounts say', () => {
  const flows = [
    { type: 1, price: 100, matchPrice: 40.1, status: 2 },
    { type: '1', price: 50, matchPrice: 20, status: 1 },
    { type: 0, price: 30, matchPrice: 35 },
  ].map(toPriceWater)
  expect(figuresOfWaters(flows)).toEqual({ income: 150, expense: 30, openCount: 2, openAmount: 59.9 })
  expect(flows.map((flow) => waterMatchState(flow).label)).toEqual(['部分核销', '已核销', '待核销'])
})

describe('a transfer', () => {
  it('is open on both sides, and never below 0', () =>
    expect(transformAmounts({ price: 100, arrivePrice: 30, buyArrivePrice: 120 })).toMatchObject({
      ...{ unpaidOut: 0, unreceivedIn: 70, pendingTotal: 70 },
    }))

  it.each([
    [2, 2, '已完全结清'],
    [0, undefined, '待收付'],
    [2, 1, '待收回款'],
    [1, 2, '待出账付'],
    [1, 1, '部分核销'],
  ])('paid %s, received %s: %s', (buyPriceStatus, priceStatus, label) =>
    expect(transformSettleStatus(toTransfer({ buyPriceStatus, priceStatus })).label).toBe(label),
  )

  it('says how far each side has come', () =>
    expect([transformPayStateLabel(0), transformPayStateLabel(1, true), transformPayStateLabel(9)]).toEqual([
      ...['未付款', '部分收款', '处理中'],
    ]))

  it.each([
    ['2025/3/7 10:00', '2025-03-07'],
    ['三月/底', '三月-底'],
  ])('is planned for %s', (text, date) => expect(formatTransformDate(text)).toBe(date))

  const form = { ...toTransferForm(), transformUnitId: '4' }
  it.each([
    ['5', '', '请选择往来单位'],
    ...['', '0', '-5', 'abc', '0.001'].map((text) => [text, '4', '请输入大于 0 的往来金额']),
    ['1000000000', '4', '往来金额超出合理范围'],
    ['999999999', '4', ''],
  ])('of %s for %s is checked: %s', (priceText, transformUnitId, fault) =>
    expect(transferFault({ ...form, priceText: priceText!, transformUnitId: transformUnitId! })).toBe(fault),
  )

  it('is saved with what was chosen, to the cent', () => {
    const made = transferBody(
      { ...form, priceText: '12.345', type: 1, transformDate: '2026-05-02' },
      '',
      'wx1',
    )
    expect(JSON.parse(JSON.stringify(made))).toEqual({
      ...{ priceStatus: 0, buyPriceStatus: 0, arrivePrice: 0, buyArrivePrice: 0, name: '往来收款登记' },
      ...{
        price: 12.35,
        type: 1,
        transformUnitId: '4',
        transformDate: '2026/05/02',
        remarks: '',
        appid: 'wx1',
      },
    })
    const changed = transferBody({ ...form, name: ' 垫款 ', priceText: '1' }, '9', '')
    expect(changed).toMatchObject({ id: '9', name: '垫款' })
    expect(changed).not.toHaveProperty('priceStatus')
  })
})

it.each([
  [
    { tab: ' Water ', preset: 'PENDING' },
    'water',
    { settle: 'all', water: 'pending', transform: 'unsettled' },
  ],
  [{ tab: 'dict', preset: 'unpaid' }, 'settle', { settle: 'debt', water: 'all', transform: 'all' }],
  [{ tab: '', preset: 'constructor' }, 'settle', { settle: 'all', water: 'all', transform: 'all' }],
])('opens where other pages lead to: %o', (query, tab, filters) =>
  expect(parseFinanceCenterQuery(query)).toEqual({ tab, filters, openDict: query.tab === 'dict' }),
)
