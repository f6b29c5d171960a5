/*
 * Pins how raw ledger rows turn into what the training page shows: the two rates, the progress
 * caption, the exam pill, the key of a row without an id, and durations. Captions and pills are
 * tested on the result of toLearner, so the reading of the raw fields is checked along with the
 * wording.
 */
import { expect, it, test } from 'vitest'
import {
  examStatusPill,
  formatStudyDuration,
  learnerProgressCaption,
  toLearner,
  toTrainingFigures,
} from './learners.ts'

// 3 of 7 is 42.857, shown as 42.9. A passRate of null, '' or -1 counts as not sent, so 16 of 45
// gives 35.6.
it.each([
  [{ totalAppliedCount: 7, allCompletedUsers: 3 }, 42.9, 0],
  [{}, 0, 0],
  [{ totalAppliedCount: 45, bothQualifiedUsers: 16, passRate: null }, 0, 35.6],
  [{ totalAppliedCount: 45, bothQualifiedUsers: 16, passRate: '' }, 0, 35.6],
  [{ totalAppliedCount: 45, bothQualifiedUsers: 16, passRate: 45.5 }, 0, 45.5],
  [{ totalAppliedCount: 2, bothQualifiedUsers: 1, passRate: -1 }, 0, 50],
])('%j: %s %% have finished, %s %% have passed, too', (kpi, completedRate, bothRate) => {
  expect(toTrainingFigures(kpi)).toMatchObject({ completedRate, bothRate })
})

it('says how far somebody is, and what became of the exam', () => {
  const pool = { qualifyMode: 'duration_pool', qualifyTargetText: '需学满 6 小时', completedCount: 2 }
  expect(learnerProgressCaption(toLearner(pool, '1'), 8)).toBe('需学满 6 小时')
  expect(learnerProgressCaption(toLearner({ completedCount: 2 }, '1'), 8)).toBe('已完课 2/8 节')
  expect(examStatusPill(toLearner({ examStatusText: '免考', examStatusCode: ' PASS ' }, '1'))).toEqual({
    label: '免考',
    tone: 'ok',
  })
  expect(toLearner({ mobile: '-' }, '1_0')).toMatchObject({ id: '', key: 'row_1_0', mobile: '' })
})

test.each([
  [0, '0秒'],
  [61, '1分1秒'],
  [120, '2分钟'],
  [3725, '1时2分'],
])('%s s are %s', (seconds, text) => expect(formatStudyDuration(seconds)).toBe(text))
