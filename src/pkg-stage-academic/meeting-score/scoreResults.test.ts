/*
 * Checks how scores are written, drawn as bars, ranked and added up. The samples mix numbers,
 * numeric strings and absent values, because a score that is absent must show as "-" while a real
 * 0 stays "0".
 */
import { expect, it } from 'vitest'
import {
  extremeRuleStateOf,
  formatMeetingScore,
  scoreBarScale,
  scoreBarWidth,
  toMeetingScoreRecord,
  toMeetingScoreSummary,
} from './scoreResults.ts'

it('writes scores short', () =>
  expect([0, 8.5, 8.456, 8.001, '7.50', null, ''].map(formatMeetingScore)).toEqual(
    ['0', '8.5', '8.46', '8', '7.5', '-', '-'], // none isn't 0
  ))

it('draws bars that can be seen and compared', () => {
  // 85 takes the scale of 100, and 123 the next ten, 130; an empty list or a negative score takes
  // the smallest, 5.
  expect([[], [4.2], [7], [85], [123], [-3]].map(scoreBarScale)).toEqual([5, 5, 10, 100, 130, 5])
  // 0.1 of 100 rounds to 0 and is lifted to 4 so that it shows; 120 is cut to 100.
  expect([0.1, 120, 0, 50].map((score) => scoreBarWidth(score, 100))).toEqual([4, 100, 0, 50])
})

it.each([
  [0, 0, 5, '全量均分', false],
  [1, 0, 2, '去极值（满3人生效）', false],
  [1, 0, 3, '已去最高/最低分', true],
  [0, 1, 1, '已去最高/最低分', true], // the backend knows better
])(
  'tells whether extremes are left out: wanted %i, applied %i, %i judges',
  (wanted, applied, n, label, active) =>
    expect(extremeRuleStateOf(wanted, applied, n)).toMatchObject({ label, active }),
)

it('ranks the forms; equal ones keep their order', () => {
  const formSummaries = [
    { name: '甲', finalAverage: 80 },
    { name: '乙', finalAverage: '90.5' },
    { name: '丙', finalAverage: 80 },
    { formName: '丁' },
  ]
  const { forms, recordCount, finalAverage } = toMeetingScoreSummary({
    formSummaries,
    avgScore: 83,
    overall: { count: 2 },
  })
  // The two with 80 stay as they came. The one without an average ranks as 0, yet is written "-".
  expect(forms.map(({ name, finalAverage: score }) => name + score)).toEqual([
    '乙90.5',
    '甲80',
    '丙80',
    '丁-',
  ])
  // Both come from fallbacks: the count from overall, the average from avgScore.
  expect([recordCount, finalAverage]).toEqual([2, '83'])
})

it('adds up marks that came without a total', () => {
  const items = [{ score: 3 }, { score: '4.5', itemName: '台风', formName: '甲组' }, { score: 'x' }]
  // 3 and 4.5 make 7.5; the "x" adds nothing.
  expect(toMeetingScoreRecord({ items })).toMatchObject({ total: 7.5, name: '匿名评委', registered: false })
  expect(toMeetingScoreRecord({ items }).items.map(({ name }) => name)).toEqual([
    '评分项 #1',
    '甲组 · 台风',
    '评分项 #3',
  ])
  // A total of 0 is an answer and isn't replaced by the sum.
  expect(toMeetingScoreRecord({ items, totalScore: 0 }).total).toBe(0)
})
