/*
 * Pins down the rules for watch hours, with seconds as the common unit: how times are worded, when
 * somebody is qualified, how typed lines and keywords are read, and how rows of the server become
 * figures. Most cases sit on an edge, such as a missing line, an empty value or a cap.
 */
import { expect, it, test } from 'vitest'
import {
  classifyHourLogKeyword,
  formatDurationText,
  formatHoursCompact,
  hallBarsOf,
  hourProgress,
  normalizeHourLogMetrics,
  readThreshold,
  subtotalsOf,
  toHourLogFlow,
  toHourLogLearner,
  withSummary,
} from './hourLog.ts'

// Seconds are dropped from an hour on: 3700 s are 1 h 1 min 40 s and read "1小时1分". The compact
// form loses its decimal from 100 hours on, so 360,100 s, about 100.03 h, give "100h".
test.each([
  [formatDurationText(59.4), '59秒'],
  [formatDurationText(NaN), '0秒'],
  [formatDurationText(90), '1分30秒'],
  [formatDurationText(120), '2分钟'],
  [formatDurationText(3700), '1小时1分'],
  [formatDurationText(7200), '2小时'],
  [formatHoursCompact(0), '0分'],
  [formatHoursCompact(45), '45秒'],
  [formatHoursCompact(5400), '1.5h'],
  [formatHoursCompact(7200), '2h'],
  [formatHoursCompact(360_100), '100h'],
])('%s', (text, wanted) => expect(text).toBe(wanted))

// With nothing required nobody is qualified, yet nothing is missing either.
test.each([
  [7200, 3600, true, 100, 0],
  [1800, 3600, false, 50, 1800],
  [1800, 0, false, 0, 0],
])('%s s of %s', (watched, required, qualified, percent, missing) => {
  expect(hourProgress(watched, required)).toEqual({ qualified, percent, missing })
})

// What is negative or not a number counts as no line. 99,999 hours are cut to 30 days, which are
// 2,592,000 s.
test.each([
  ['1.5', 'hour', 5400],
  ['45', 'minute', 2700],
  ['0', 'hour', 0],
  ['-1', 'hour', 0],
  ['两小时', 'hour', 0],
  ['99999', 'hour', 2_592_000],
] as const)('a line of %s %ss is %s s', (text, unit, seconds) => {
  expect(readThreshold(text, unit)).toBe(seconds)
})

// Three digits are enough for a mobile number, two are still a name. The last one is taken for a
// unit because it contains 医院.
test.each([
  [' ', {}],
  ['138', { mobile: '138' }],
  ['12', { contact: '12' }],
  ['云杉市第一人民医院', { unit: '云杉市第一人民医院' }],
])('looks for "%s" as %j', (keyword, asked) => expect(classifyHourLogKeyword(keyword)).toEqual(asked))

// Null and an empty rate count as not sent, so 3 of 8 gives 37.5. A sent 0 as the line outweighs
// the 3600 passed below, and without viewers even a sent rate of 50 becomes 0.
test.each([
  [{ viewerCount: 8, qualifiedCount: 3, qualifiedRate: null }, 37.5],
  [{ viewerCount: 8, qualifiedCount: 3, qualifiedRate: '' }, 37.5],
  [{ viewerCount: 8, qualifiedCount: 3, qualifiedRate: 120 }, 100],
  [{ viewerCount: 8, qualifiedCount: 3, requiredSeconds: 0 }, 0],
  [{ viewerCount: 0, qualifiedRate: 50 }, 0],
])('%j: %s %% have watched long enough', (row, rate) => {
  expect(normalizeHourLogMetrics(row, 3600).qualifiedRate).toBe(rate)
})

// The ledger's words stay while no new total comes. A total of 0 counts as told and gets its own
// words, null doesn't erase the name, and the summary's id 8 never replaces 7.
test.each([
  [{ flowCount: 9 }, { seconds: 3600, time: '约一小时', flows: 9 }],
  [
    { totalSeconds: 0, contact: null },
    { seconds: 0, time: '0秒', flows: 180 },
  ],
  [
    { id: 8, totalWatchTime: '两小时', totalSeconds: 7200 },
    { seconds: 7200, time: '两小时', flows: 180 },
  ],
])('%j lies over the ledger’s entry', (summary, shown) => {
  const row = { activityUserId: 7, contact: '陈一诺', totalSeconds: 3600, flowCount: 180 }
  const entry = toHourLogLearner({ ...row, totalWatchTime: '约一小时' })
  expect(withSummary(entry, summary)).toMatchObject({ id: '7', contact: '陈一诺', ...shown })
})

it('compares halls only with one another, and sums up what each has credited', () => {
  const hall = (placeName: string, totalSeconds: number) => ({ placeName, totalSeconds })
  // A hall without viewers or seconds is dropped, which leaves one, and one has nothing to be
  // compared with.
  expect(hallBarsOf([hall('甲', 100), hall('乙', 0)])).toEqual([])
  // 2 of 100 s would be 2 %, but a bar is never shorter than 8.
  expect(hallBarsOf([hall('甲', 100), hall('乙', 2)]).map(({ percent }) => percent)).toEqual([100, 8])
  const flow = (placeId: number | null, count: number, createOn: string, dataSource = 0) =>
    toHourLogFlow({ placeId, count, createOn, dataSource })
  // 45.6 s are rounded before they are added: 30 + 46 = 76, of which 46 are mock. The flows come
  // in no order of time, so `from` is taken from the later entry. A flow without a hall forms a
  // group of its own.
  expect(
    subtotalsOf([
      flow(7, 30, '2026-05-01 10:00:20'),
      flow(null, 5, ''),
      flow(7, 45.6, '2026-05-01 10:00:00', 1),
    ]),
  ).toEqual([
    {
      id: '7',
      name: '会场 #7',
      flows: 2,
      seconds: 76,
      mock: 46,
      from: '2026-05-01 10:00:00',
      to: '2026-05-01 10:00:20',
    },
    { id: '', name: '未指定会场', flows: 1, seconds: 5, mock: 0, from: '', to: '' },
  ])
})
