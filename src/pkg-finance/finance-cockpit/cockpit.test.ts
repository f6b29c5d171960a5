/*
 * Pins down the cockpit's calculations at their limits: period ends, score floors and steps,
 * fallbacks between figures, bar widths and field names. Small builders make the input through the
 * real converters, so the tables also cover how raw server rows are read.
 */
import { expect, it } from 'vitest'
import { normalizeEvaluationOverview } from '../books/deliveryGrades.ts'
import {
  barWidths,
  cockpitPeriodRange,
  financeHealthDimensions,
  overallHealth,
  toDashboard,
  toKpi,
  toRadar,
  toRecentActivity,
  trafficText,
  type CockpitPeriod,
} from './cockpit.ts'

// Months count from 0, so [2026, 2, 1] is 1 March. The Sunday belongs to the week begun six days
// earlier, and 2028 is a leap year.
it.each<[CockpitPeriod, [number, number, number], string]>([
  ['week', [2026, 2, 1], '2026-02-23 2026-03-01'], // a Sunday
  ['week', [2026, 2, 2], '2026-03-02 2026-03-08'],
  ['month', [2028, 1, 10], '2028-02-01 2028-02-29'],
  ['quarter', [2026, 10, 30], '2026-10-01 2026-12-31'],
  ['year', [2026, 11, 31], '2026-01-01 2026-12-31'],
])('the %s of %j is %s', (period, day, range) =>
  expect(Object.values(cockpitPeriodRange(period, new Date(...day))).join(' ')).toBe(range),
)

/**
 * 79.6 rounds to a collection score of 80, which the delivery estimate below builds on.
 */
const money = (profitMargin: number) => toKpi({ arriveRate: 79.6, profitMargin })
/**
 * The rate 0.8755 becomes 87.55%: shown as 87.6%, scored as 88.
 */
const rated = (totalActivities: number, evaluatedActivities = 0) =>
  normalizeEvaluationOverview({ totalActivities, evaluatedActivities, averageScoreRate: 0.8755 })
/**
 * One rate is a fraction and one is already in percent; they read as 92 and 80, with a mean of 86.
 */
const recent = [0.92, 80].map((scoreRate) => toRecentActivity({ scoreRate, isCompleted: 1 }))

// -20 would give 10 and is lifted to 15; 0 gives 30, while 0.01 already gives 50; 36 would give
// 100.4 and is cut to 100.
it.each([
  [-20, 15, 'danger'],
  [0, 30, 'info'],
  [0.01, 50, 'info'],
  [10, 64, 'info'],
  [36, 100, 'ok'],
])('a margin of %d scores %d', (margin, score, tone) =>
  expect(financeHealthDimensions({ kpi: money(margin) })[1]).toMatchObject({ score, tone }),
)

// Each to-do costs 4 points: 6 leave 76, and 30 would leave -20 but stop at 20.
it.each([
  [0, 100, 'ok'],
  [6, 76, 'warn'],
  [30, 20, 'danger'],
])('%d open to-dos score %d', (pendingInvoiceCount, score, tone) =>
  expect(financeHealthDimensions({ radar: toRadar({ pendingInvoiceCount }) })[2]).toMatchObject({
    score,
    tone,
  }),
)

// In the estimate, 72 is the mean of 80 for collection and 64 for a margin of 10. The last two
// rows lack a figure that hasn't loaded, so there is no score.
it.each([
  [{ evaluation: rated(10, 4), recent }, 88, '已评 4/10 场 · 均分 87.6%'],
  [{ evaluation: rated(10), recent }, 0, '已评 0/10 场 · 待评定'],
  [{ evaluation: rated(0), recent }, 86, '近期已评 2 场'],
  [{ evaluation: rated(0), recent: [], kpi: money(10) }, 72, '综合估算'],
  [{ evaluation: rated(0), kpi: money(10) }, undefined, ''],
  [{ recent, kpi: money(10) }, undefined, ''],
])('the delivery scores by what has been rated, or by the money: %#', (figures, score, desc) => {
  const delivery = financeHealthDimensions(figures)[3]!
  expect([delivery.score, delivery.desc]).toEqual([score, desc])
})

// An empty radar counts as loaded with no to-dos: (80 + 92 + 100 + 88) / 4 = 90.
it('knows the overall health once all four sides are known', () => {
  const figures = { kpi: money(30), evaluation: rated(2, 1) }
  expect(overallHealth(financeHealthDimensions(figures))).toBeUndefined()
  expect(overallHealth(financeHealthDimensions({ ...figures, radar: toRadar({}) }))).toBe(90)
})

it('draws bars by the money, or by the people where none came in', () => {
  type Entry = { paid: number; people: number }
  const measures = [({ paid }: Entry) => paid, ({ people }: Entry) => people]
  const entries = [
    { paid: 100, people: 1 },
    { paid: 1, people: 4 },
    { paid: 0, people: 2 },
  ]
  // One of 100 would be 1% and is raised to 6, but 0 stays 0.
  expect(barWidths(entries, measures, 6)).toEqual([100, 6, 0])
  expect(
    barWidths(
      entries.map((entry) => ({ ...entry, paid: 0 })),
      measures,
      6,
    ),
  ).toEqual([25, 100, 50])
  expect(barWidths([], measures, 6)).toEqual([])
})

it('reads the dashboard under either name, with or without an overview', () => {
  const risk = { level: 'high' }
  expect(
    toDashboard({ periodPaidAmount: 5, weekPlaceCount: '2', risks: [risk, {}], trends: 'none' }),
  ).toMatchObject({
    paid: 5,
    liveHalls: 2,
    weekApplyUsers: 0,
    days: [],
    accounts: [],
    risks: [{ title: '运营预警', level: { label: '紧急' } }, { level: { label: '关注' } }],
  })
  // A 0 that was sent wins over the later name's 9.
  expect(toDashboard({ overview: { weekPaidAmount: 0, totalPaidAmount: 9 } }).paid).toBe(0)
  expect([96.44, 100, 0.256].map(trafficText)).toEqual(['96.4', '100.0', '0.26'])
})
