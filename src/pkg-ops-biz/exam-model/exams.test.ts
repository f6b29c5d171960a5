/*
 * Checks the rules for exams that show on the screen or in a shared text: when one is open, how
 * rates and marks read, which letters an answer holds and how a duration is worded. Rows go
 * through toExam first where an exam is needed, so its defaults are tested along the way.
 */
import { describe, expect, it, test } from 'vitest'
import { formatAnswerDuration } from './examinees.ts'
import { parseAnswerLetters } from './examQuestions.ts'
import {
  buildExamShareText,
  formatExamScore,
  resolveExamTimeState,
  resolveRatePercent,
  toExam,
} from './exams.ts'

const from = { examStartTime: '2026-05-01 09:00:00' }
const to = { examEndTime: '2026-05-01 11:00:00' }

// Both ends belong to the window, to the very second. A bound that is missing doesn't limit
// anything, and examType 1 overrules the times.
it.each([
  ['before it begins', { ...from, ...to }, '2026-05-01T08:59:59', '未开始'],
  ['at its first moment', { ...from, ...to }, '2026-05-01T09:00:00', '进行中'],
  ['at its last moment', { ...from, ...to }, '2026-05-01T11:00:00', '进行中'],
  ['after its end', { ...from, ...to }, '2026-05-01T11:00:01', '已结束'],
  ['with an open beginning', to, '2020-01-01T00:00:00', '进行中'],
  ['open at any time, with old times', { ...to, examType: 1 }, '2027-01-01T00:00:00', '随时作答'],
])('knows when an exam is open: %s', (_when, times, now, label) => {
  expect(resolveExamTimeState(toExam(times), new Date(now).getTime()).label).toBe(label)
})

describe('marks and rates', () => {
  // With 1 of 2 the counts say 50, so 0.5 is nearer as a ratio and becomes 50. Without counts
  // there is nothing to compare with, and it stays half a percent. For 1 of 100 a sent 1 already
  // matches, while 0.01 matches only once multiplied.
  test.each([
    ['0.5 may be a half', 0.5, 1, 2, 50],
    ['or half a percent', 0.5, null, null, 0.5],
    ['50 is 50', 50, 1, 2, 50],
    ['1 of 100 is 1 %', 1, 1, 100, 1],
    ['0.01 of 100, too', 0.01, 1, 100, 1],
    ['no rate: the counts say it', null, 1, 3, 33.3],
    ['an empty one is none', '', 12, 18, 66.7],
    ['never above 100', 250, 1, 1, 100],
  ])('%s', (_what, rate, part, whole, percent) => {
    expect(resolveRatePercent(rate, part, whole)).toBe(percent)
  })

  test.each([
    ['', '100', '100'],
    ['none', '100', '100'],
    [59.999, '0', '60'],
    ['2.50', '0', '2.5'],
  ])('%s reads as a mark', (value, fallback, text) => expect(formatExamScore(value, fallback)).toBe(text))
})

it('invites to what the exam really is', () => {
  const exam = toExam({ name: '结业考核', fullMark: 100, passMark: 60, examTime: 45, ...from })
  // The end is missing, so nothing follows 至.
  expect(buildExamShareText(exam, 'https://a/b', '年会')).toBe(
    '【年会】\n邀请参加考试：结业考核\n考核规则：满分 100 分 / 及格 60 分 · 限时 45 分钟\n开放时段：2026-05-01 09:00 至 \n点击直达：https://a/b',
  )
  // The start time is left out because examType is 1, and the line about minutes disappears as
  // there is no limit.
  const survey = toExam({ type: 1, examType: 1, ...from, cancelCount: -1 })
  expect(buildExamShareText(survey, 'x', '')).toBe(
    '邀请填写问卷：满意度调查问卷\n开放方式：随时可进入作答\n点击直达：x',
  )
  expect([survey.cancelCount, survey.counts]).toEqual([0, undefined])
})

test.each([
  [1, ['A', 'C']],
  [0, ['A']],
  [2, []],
])('answers of type %s are letters, in order', (type, letters) => {
  // Letters come in the order of the alphabet, once each, and "zz" is none. A single choice
  // therefore keeps A, although C was written first.
  expect(parseAnswerLetters(' c, a ,A,zz', type)).toEqual(letters)
})

test.each([
  [59.9, '59 秒'],
  [60, '1 分钟'],
  [61, '1 分 1 秒'],
  [-5, ''],
])('%s s are %s', (seconds, text) => expect(formatAnswerDuration(seconds)).toBe(text))
