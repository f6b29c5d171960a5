/*
 * Checks how raw payment rows become fees, states, arrival days, order queries, sums, filters and
 * a CSV table. Most cases spread `paid` or `refund`, override a few fields and pass the row
 * through `toPayLog` before the function under test. Today's date is handed in wherever it
 * matters, so results don't depend on the clock.
 */
import { expect, it, test } from 'vitest'
import { clearingOf, payStateOf, queryOf, registrationOf, renewed, toPayLog } from './payLog.ts'
import { buildPayLogCsv } from './payLogExport.ts'
import { daysOf, matches, searchOf, withDay } from './payLogFilter.ts'
import { moneyOf, toPayLogStats } from './payLogMoney.ts'

/**
 * Names no rate or settlement, so the fee has to be reckoned: 0.3 percent of 100 is 0.30, leaving
 * 99.70.
 */
const paid = { stage: 'NOTIFY', status: 'SUCCESS', payType: 'WECHAT', amount: 100 }
const refund = { ...paid, stage: 'REFUND', amount: -100 }

// Fees are rounded to cents: 0.38 percent of 33.33 is 0.1267, so 0.13, and 0.3 percent of 725 is
// 2.175, so 2.18. A refund turns the signs, -100 less -0.30 being -99.70. A fee or settled amount
// from the server goes before the reckoned one, while a blank rate falls back to 0.3.
test.each([
  [paid, { fee: 0.3, net: 99.7, refunded: 0 }],
  [refund, { amount: 100, fee: -0.3, net: -99.7, refunded: 100 }],
  [
    { ...refund, stage: 'REFUND_NOTIFY' },
    { fee: -0.3, net: -99.7 },
  ],
  [
    { ...paid, amount: 33.33, feeRate: '0.38' },
    { rate: 0.38, fee: 0.13, net: 33.2 },
  ],
  [
    { ...paid, amount: 725 },
    { fee: 2.18, net: 722.82 },
  ],
  [
    { ...paid, payType: 'BANK' },
    { rate: undefined, fee: 0, net: 100 },
  ],
  [
    { ...paid, payType: '', payChannelText: '线下支付', feeAmount: '1.2' },
    { fee: 1.2, net: 98.8 },
  ],
  [
    { ...paid, feeRate: '', feeAmount: null, actualSettleAmount: 99 },
    { rate: 0.3, fee: 0.3, net: 99 },
  ],
])('%j: what the channel keeps, and what arrives', (row, money) => {
  // Only the fields listed in a case are compared, so each names just what it is about.
  expect(moneyOf(toPayLog(row))).toMatchObject(money)
})

// Seen from 2026-03-05, a settlement that day counts as arrived and one on the 6th is awaited. A
// date with slashes is shown but not compared. A bank transfer without a settlement day takes the
// day of `createOn`, and an unsuccessful entry shows none even if the row has one.
test.each([
  [{ ...paid, settleDate: '2026-03-05' }, '收款成功', '预计已到账', '2026-03-05'],
  [{ ...paid, settleDate: '2026-03-06' }, '收款成功', '待 03-06 到账', '2026-03-06'],
  [{ ...paid, settleDate: '2026/03/05' }, '收款成功', 'T+1 待清算', '2026/03/05'],
  [{ ...paid, refunded: 1 }, '实收(已退款)', 'T+1 待清算', '-'],
  [{ ...paid, refunded: '0' }, '收款成功', 'T+1 待清算', '-'],
  [
    { ...paid, payType: 'BANK', createOn: '2026-03-04 10:00:00' },
    '收款成功',
    '对公直达免手续费',
    '2026-03-04',
  ],
  [{ ...paid, stage: 'refund_notify' }, '已原路退款', '退款批次扣减', '-'],
  [{ ...refund, status: 'PENDING', settleDate: '2026-03-05' }, '退款处理中', '待付款未清算', '-'],
  [{ ...paid, status: 'FAIL' }, '支付失败', '未入账', '-'],
])('%j: %s, %s', (row, state, clearing, date) => {
  const log = toPayLog(row)
  expect(payStateOf(log).label).toBe(state)
  expect(clearingOf(log, '2026-03-05')).toMatchObject({ label: clearing, date })
})

/** A hotel entry names its guest's registration, too: that is another order. */
test.each([
  [{ bizType: 'APPLY', bizId: 7, orderSn: 'N' }, { kind: 'registration', key: { id: '7' } }, '7'],
  [{ bizType: 'APPLY', applyOrderId: 5, bizId: 7 }, { kind: 'registration', key: { id: '5' } }, '5'],
  [{ bizType: 'hotel', applyOrderId: 5, bizId: 7 }, { kind: 'hotel', key: { id: '7' } }, undefined],
  [{ bizType: 'HOTEL', applyOrderId: 5, orderSn: 'N' }, { kind: 'hotel', key: { orderSn: 'N' } }, undefined],
  [{ bizType: 'HOTEL', applyOrderId: 5 }, { kind: 'hotel', key: undefined }, undefined],
  [{ bizType: 'MEAL', bizId: 7, orderSn: 'N' }, undefined, undefined],
  [{ applyOrderId: 5, bizId: 7 }, undefined, '5'],
  [{ bizId: 7, orderSn: 'N' }, undefined, ''],
  [{ bizId: 7 }, undefined, undefined],
])('%j: which order the channel is asked about, and whose dossier opens', (row, query, dossier) => {
  const log = toPayLog({ ...paid, ...row })
  // In the last column an empty id means the dossier is found by order number alone; undefined
  // means there is none to open.
  expect(queryOf(log)).toEqual(query)
  expect(registrationOf(log)?.id).toBe(dossier)
  // The same row as a refund is never asked about, whatever order it names.
  expect(queryOf(toPayLog({ ...refund, ...row }))).toBeUndefined()
})

it('takes over what the channel says now, and drops what was reckoned before', () => {
  // The two zeros belong to the pending state. If they survived the renewal they would count as
  // given amounts, and the net would not come to 99.70.
  const open = { ...paid, id: 1, status: 'PENDING', feeAmount: 0, actualSettleAmount: 0, payerName: '宁见山' }
  // The entry is picked by id, not by position, and its null name doesn't erase the known one.
  const log = renewed(toPayLog(open), [
    toPayLog({ id: 2 }),
    toPayLog({ id: 1, status: 'SUCCESS', payerName: null }),
  ])
  expect(payStateOf(log).label).toBe('收款成功')
  expect(moneyOf(log).net).toBe(99.7)
  expect(log.payerName).toBe('宁见山')
})

it('fills in what the server leaves out of its sums', () => {
  const days = [{ date: '2025-03-04', netAmount: 5 }]
  const row = { successAmount: 1000, refundAmount: 200, feeAmount: 2.4, successCount: 3, refundCount: 1 }
  // Net is 1000 - 200 = 800, settled is 800 - 2.4 = 797.6, and effective payments are 3 - 1 = 2.
  const known = { net: 800, settled: 797.6, effective: 2 }
  expect(toPayLogStats({ ...row, daily7Days: days })).toMatchObject({ ...known, days: [{ short: '03-04' }] })
  expect(toPayLogStats({})).toMatchObject({ received: 0, net: 0, payments: 0, days: [] })
})

it('knows the days of a period, and keeps them in order', () => {
  const days = (period: Parameters<typeof daysOf>[0]['period'], today: string) =>
    Object.values(daysOf({ period, from: '', to: '' }, today)).join()
  // Both ends count: 24 to 29 February and 1 March make seven days in a leap year.
  expect(days('LAST_7_DAYS', '2024-03-01')).toBe('2024-02-24,2024-03-01')
  expect(days('LAST_30_DAYS', '2024-03-01')).toBe('2024-02-01,2024-03-01')
  expect(days('THIS_MONTH', '2025-01-01')).toBe('2025-01-01,2025-01-01')
  expect(days('ALL', '2025-01-01')).toBe(',')
  const range = { from: '2025-01-03', to: '2025-01-05' }
  // A start after the end pulls the end along to a single day; clearing the end leaves the start
  // alone.
  expect(withDay(range, 'from', '2025-01-09')).toEqual({ from: '2025-01-09', to: '2025-01-09' })
  expect(withDay(range, 'to', '2025-01-04')).toEqual({ from: '2025-01-03', to: '2025-01-04' })
  expect(withDay(range, 'to', '')).toEqual({ from: '2025-01-03', to: '' })
})

// Only the complete order number goes to the server as `keyword`; the other texts filter the
// loaded rows. Blanks are removed from a phone number but kept inside a name.
test.each([
  ['', {}],
  ['BM2026070', { local: 'BM2026070' }],
  ['BM20260704600000001', { keyword: 'BM20260704600000001' }],
  ['138 0000 0046', { local: '13800000046' }],
  ['Papadopoulos', { local: 'Papadopoulos' }],
  ['Maria da Silva 2', { local: 'Maria da Silva 2' }],
  ['云杉市第一人民医院心内科', { local: '云杉市第一人民医院心内科' }],
])('%s is looked for as %j', (typed, search) => {
  expect(searchOf(typed)).toEqual(search)
  expect(matches(toPayLog({ orderSn: 'bm20260704' }), 'BM2026')).toBe(true)
})

it('writes a table that a spreadsheet reads as it is', () => {
  // The long id is written as a text formula, since a spreadsheet would round 19 digits as a
  // number. The apostrophe makes `=1+1` show as text instead of being calculated.
  const [titles, ...lines] = buildPayLogCsv([
    toPayLog({ ...refund, id: '1234567890123456789', payerName: '=1+1' }),
    toPayLog({ ...paid, payType: 'BANK', payerUnit: '"云杉"' }),
  ]).split('\n')
  // The byte order mark lets a spreadsheet recognise UTF-8, without which the Chinese headings may
  // be garbled.
  expect(titles).toMatch(/^\uFEFF流水ID,交易时间,/)
  expect(lines[0]).toMatch(
    /^"=""1234567890123456789""","",.*"'=1\+1","","",-100\.00,100\.00,0\.30,-0\.30,-99\.70,"",""$/,
  )
  // Quotes inside a value are doubled, and the rate that a bank transfer lacks is written as 0.00.
  expect(lines[1]).toMatch(/"""云杉""",100\.00,0\.00,0\.00,0\.00,100\.00,"",""$/)
})
