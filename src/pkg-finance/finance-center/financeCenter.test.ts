/*
 * Checks the calculations behind the finance center: conference lines, bank flows, transfers, the
 * opening query, evaluations and score templates. Many cases send raw rows through the converters
 * first, so absent fields and numbers as text are tested along with the sums. Form cases lay their
 * own fields over a shared base form.
 */
import { describe, expect, it } from 'vitest'
import { toActivitySettle } from '../books/settleSheets.ts'
import { figuresOfWaters, toPriceWater, waterMatchState } from './bankFlows.ts'
import {
  aggregateSettlesByActivity,
  isFound,
  locksOf,
  settleRiskFilters,
  type Locks,
} from './bookSummaries.ts'
import { parseFinanceCenterQuery } from './entrance.ts'
import { toEvaluationSummary, toRanked } from './evaluations.ts'
import {
  isOffSum,
  mergeTemplates,
  newCriterion,
  templateBody,
  templateFault,
  toTemplate,
  toTemplateForm,
} from './templateForm.ts'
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
  // Rows are income of conference 7 unless they say otherwise, so a case names only what matters
  // to it.
  const books = (...rows: object[]) =>
    aggregateSettlesByActivity(
      rows.map((row, id) => toActivitySettle({ id, activityId: 7, type: 1, ...row })),
    )

  // Only the named fields are compared. 600 of 1000 leaves 400 pending, but status 2 leaves 0 even
  // at 990. With no planned invoice, 800 arrived less 300 invoiced gives 500; the price of 900
  // plays no part.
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
    ['refunded, nobody owes it', { price: 1000, arrivePrice: 0, priceStatus: 5 }, { incomePending: 0 }],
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
    // Conference 3 leads with 99 open. The other two tie at 10, so April comes before March. The
    // row without a conference makes no line, hence three names for four rows.
    const lines = books(
      { activityId: 1, payTime: '2026-03-01', ...open },
      { activityId: 2, payTime: '2026-04-01', ...open },
      { activityId: 3, price: 99, activityName: '年会' },
      { price: 1, activityId: null },
    )
    expect(lines.map(({ activityName }) => activityName)).toEqual(['年会', '会议 #2', '会议 #1'])
  })

  it('are found by their first four partners', () => {
    // Five clients on one conference: 'Wu' is the fifth and falls to the cut.
    const clients = ['甲', '乙', '丙', '丁', 'Wu'].map((clientName) => ({ clientName }))
    expect(books(...clients)[0]!.partners).toEqual(['甲', '乙', '丙', '丁'])
    // On a conference of its own 'Wu' is a partner again, and case doesn't matter to the search.
    expect(isFound(books(clients[4]!)[0]!, 'wu')).toBe(true)
  })

  it('are open only where that is known; the later list holds', () => {
    // Conference 7 is open in the first list and closed in the second, which wins. The number 7
    // and the text '7' must meet as one key.
    const known = locksOf([{ id: 7, isLocked: 0 }, { activityId: 8 }], [{ activityId: '7', isLocked: true }])
    const sheets = [7, 8, 9].map((activityId) => toActivitySettle({ id: activityId, activityId }))
    // Sorted by id, so the order by open money plays no part here. The filter is picked by
    // position: 3 is 'unlocked', and moving it in the list breaks this test.
    const stateOf = (locks?: Locks) =>
      aggregateSettlesByActivity(sheets, locks)
        .sort((a, b) => a.activityId.localeCompare(b.activityId))
        .map((line) => [line.isLocked, settleRiskFilters[3].keeps(line)])
    // 8 is named without a flag and 9 isn't named at all; both count as open.
    expect(stateOf(known)).toEqual([
      [true, false],
      [false, true],
      [false, true],
    ])
    // With no map the state is undefined, and the filter must not pass it off as open.
    expect(stateOf()[0]).toEqual([undefined, false])
  })
})

it('sums bank flows: what is booked owes nothing, whatever its amounts say', () => {
  const flows = [
    { type: 1, price: 100, matchPrice: 40.1, status: 2 },
    { type: '1', price: 50, matchPrice: 20, status: 1 },
    { type: 0, price: 30, matchPrice: 35 },
  ].map(toPriceWater)
  // The first flow leaves 100 - 40.1 = 59.9. The second is booked by its status, so its remaining
  // 30 is ignored. The third has no status and counts as open, but 30 - 35 stops at 0.
  expect(figuresOfWaters(flows)).toEqual({ income: 150, expense: 30, openCount: 2, openAmount: 59.9 })
  expect(flows.map((flow) => waterMatchState(flow).label)).toEqual(['部分核销', '已核销', '待核销'])
})

describe('a transfer', () => {
  // 120 paid on 100 gives 0, not -20; otherwise the total would be 50 instead of 70.
  it('is open on both sides, and never below 0', () =>
    expect(transformAmounts({ price: 100, arrivePrice: 30, buyArrivePrice: 120 })).toMatchObject({
      unpaidOut: 0,
      unreceivedIn: 70,
      pendingTotal: 70,
    }))

  // The first number is the paying side. One finished side leaves a label for the other, and two
  // partial sides share one.
  it.each([
    [2, 2, '已完全结清'],
    [0, undefined, '待收付'],
    [2, 1, '待收回款'],
    [1, 2, '待出账付'],
    [1, 1, '部分核销'],
  ])('paid %s, received %s: %s', (buyPriceStatus, priceStatus, label) =>
    expect(transformSettleStatus(toTransfer({ buyPriceStatus, priceStatus })).label).toBe(label),
  )

  // The second argument switches the wording from paying to receiving; an unknown status such as 9
  // still gets a label.
  it('says how far each side has come', () =>
    expect([transformPayStateLabel(0), transformPayStateLabel(1, true), transformPayStateLabel(9)]).toEqual([
      '未付款',
      '部分收款',
      '处理中',
    ]))

  // A date is padded and loses its time. Text that is no date is kept, with its slash replaced.
  it.each([
    ['2025/3/7 10:00', '2025-03-07'],
    ['三月/底', '三月-底'],
  ])('is planned for %s', (text, date) => expect(formatTransformDate(text)).toBe(date))

  // A unit is already chosen, so the cases below can get as far as the amount.
  const form = { ...toTransferForm(), transformUnitId: '4' }
  // 0.001 is refused just like 0. The upper limit lies between 999999999, which passes, and
  // 1000000000.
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
    // The trip through JSON drops undefined keys, so this compares what would be sent. 12.345
    // becomes 12.35, the date gets slashes, and the empty name is filled in.
    expect(JSON.parse(JSON.stringify(made))).toEqual({
      priceStatus: 0,
      buyPriceStatus: 0,
      arrivePrice: 0,
      buyArrivePrice: 0,
      name: '往来收款登记',
      price: 12.35,
      type: 1,
      transformUnitId: '4',
      transformDate: '2026/05/02',
      remarks: '',
      appid: 'wx1',
    })
    const changed = transferBody({ ...form, name: ' 垫款 ', priceText: '1' }, '9', '')
    expect(changed).toMatchObject({ id: '9', name: '垫款' })
    // A change must not carry the status, or it would send the 0 that a new transfer starts with.
    expect(changed).not.toHaveProperty('priceStatus')
  })
})

// Case and spaces don't matter. 'dict' falls back on the settle tab while its preset still
// applies, and 'constructor' must not pick up an inherited property.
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

describe('quality beside money', () => {
  // A completion flag of true becomes 1, but 2 becomes 0, and then the grade is pending despite a
  // rate of 85.
  it.each([
    [{ id: 88 }, { activityId: '88', activityName: '会议 #88', quadrant: { key: 'pending' } }],
    [
      { isCompleted: true, scoreRate: 85, netProfit: 1 },
      { isCompleted: 1, scorePercent: 85, quadrant: { key: 'benchmark' } },
    ],
    [
      { isCompleted: 2, scoreRate: 85, netProfit: 1 },
      { isCompleted: 0, grade: { code: 'PENDING' } },
    ],
  ])('%o', (row, summary) => expect(toEvaluationSummary(row)).toMatchObject(summary))

  // The row does have a profit, but false says that it can't be relied on; the grade needs only
  // the score.
  it('is pending where no money is known', () =>
    expect(toEvaluationSummary({ isCompleted: 1, scoreRate: 0.9, netProfit: 5 }, false)).toMatchObject({
      money: undefined,
      isLocked: undefined,
      quadrant: { key: 'pending' },
      grade: { code: 'A' },
    }))

  // `map` hands over the index, so the second row, without a number, takes place 1 + 1 = 2.
  it('has places, by number or by order', () =>
    expect([{ ranking: 4.9 }, {}].map(toRanked).map(({ ranking }) => ranking)).toEqual([4, 2]))
})

describe('what conferences are scored by', () => {
  // One criterion is switched off, one has no status, and one has a negative score.
  const criteria = [
    { id: 1, criteriaName: 'a', maxScore: 10, orderBy: 2, status: 0 },
    { id: 2, criteriaName: 'b', maxScore: 20, orderBy: 1 },
    { id: 3, criteriaName: 'c', maxScore: -5, orderBy: 3 },
  ]

  it('adds up what is in use', () => {
    const { criteriaList, totalScore, criteriaCount } = toTemplate({ id: 7, criteriaList: criteria })
    expect(criteriaList.map(({ maxScore }) => maxScore)).toEqual([20, 10, -5])
    // Only 'b' adds to the total: 'a' is off, and -5 counts as 0 though the list keeps it. The
    // count includes all three.
    expect([totalScore, criteriaCount]).toEqual([20, 3])
    // Without criteria, the row's own count and total are used.
    expect(toTemplate({ criteriaCount: 5, criteriaTotalScore: 90, status: null })).toMatchObject({
      criteriaCount: 5,
      totalScore: 90,
      status: 0,
    })
  })

  it('joins the page without criteria and the list with all of them', () => {
    const all = mergeTemplates(
      [{ id: 2, orderBy: 1, itemName: 'new', criteriaCount: 9 }, { id: 1, orderBy: 1 }, {}],
      [{ id: 2, itemName: 'old', criteriaList: criteria }, { id: 3 }],
    )
    // The row without an id is dropped. 3 has no place and comes first; 1 and 2 share a place and
    // are ordered by id.
    expect(all.map(({ id }) => id)).toEqual(['3', '1', '2'])
    // The page's name wins, while count and total come from the list's criteria, not from the 9.
    expect(all[2]).toMatchObject({ itemName: 'new', criteriaCount: 3, criteriaTotalScore: 20 })
  })

  // The new form brings one blank criterion, which is why the case that changes nothing fails on
  // its description.
  const form = { ...toTemplateForm(undefined, 3), itemName: '现场' }
  const one = { ...newCriterion(1), criteriaName: '签到' }
  // A template that is switched off may have only unused criteria. An empty total is accepted, but
  // 'x' is not.
  it.each([
    [{ itemName: ' ' }, '请填写评估项目名称'],
    [{ criteriaList: [] }, '至少需要配置 1 条评估细项'],
    [{}, '第 1 条细项的评估标准描述不能为空'],
    [{ criteriaList: [one, { ...one, maxScoreText: '' }] }, '第 2 条细项的满分必须大于 0'],
    [{ criteriaList: [{ ...one, maxScoreText: '1000.01' }] }, '第 1 条细项满分不能超过 1000'],
    [{ criteriaList: [{ ...one, status: 0 }] }, '启用中的评价大项至少需保留 1 条启用细项'],
    [{ criteriaList: [{ ...one, status: 0 }], status: 0, totalScoreText: '' }, ''],
    [{ criteriaList: [one], totalScoreText: 'x' }, '评估大项总分必须大于 0'],
    [{ criteriaList: [one], totalScoreText: '1001' }, '评估大项总分不能超过 1000'],
  ])('%o: %s', (typed, fault) => expect(templateFault({ ...form, ...typed })).toBe(fault))

  it('is saved with places from 0 to 999, and a total of its own', () => {
    const two = [one, { ...one, id: '4', orderByText: '' }]
    const typed = { ...form, totalScoreText: '8', orderByText: '5000', criteriaList: two }
    // The criteria make 5 + 5 = 10, so a typed total of 8 is off, yet it is saved as typed.
    expect(isOffSum(typed)).toBe(true)
    // 5000 is cut to 999, and the criterion without a place gets 2 from its position. Only the one
    // that had an id sends it.
    expect(JSON.parse(JSON.stringify(templateBody(typed)))).toEqual({
      itemName: '现场',
      totalScore: 8,
      orderBy: 999,
      status: 1,
      criteriaList: [
        { criteriaName: '签到', maxScore: 5, orderBy: 1, status: 1 },
        { id: '4', criteriaName: '签到', maxScore: 5, orderBy: 2, status: 1 },
      ],
    })
    // An empty total falls back on the sum of the criteria.
    expect(templateBody({ ...typed, totalScoreText: '' }).totalScore).toBe(10)
  })
})
