/*
 * Follows an exam from a stored row to the form and on to the payload, and checks the faults found
 * on the way. The validation cases start from a new form with a name and change it a little. The
 * later tests share one stored row, which is both the source of the form and the record handed to
 * the payload, because the gate is copied from that record while the settings are unknown.
 */
import { expect, it } from 'vitest'
import {
  examPayload,
  newExamForm,
  toExamForm,
  turnExam,
  validateExamForm,
  type ExamForm,
} from './examForm.ts'

const exam = (change: Partial<ExamForm> = {}) => ({ ...newExamForm(0), name: '结业考核', ...change })
/**
 * Type 0 makes the times count. `newExamForm` starts with type 1, so the case with an empty end
 * passes.
 */
const window = (examStartTime: string, examEndTime: string) => ({ examType: 0, examStartTime, examEndTime })

it.each<[string, Partial<ExamForm>, string]>([
  ['a usual one', {}, ''],
  ['a blank name', { name: '  ' }, '请填写考卷名称'],
  ['150 signs', { name: '题'.repeat(150) }, ''],
  ['151 signs', { name: '题'.repeat(151) }, '名称不能超过 150 个字'],
  ['half a window', window('2026-05-01 09:00', ''), '统一时间模式下请完整选择开始与结束时间'],
  ['no time within it', window('2026-05-01 09:00', '2026-05-01 09:00'), '考试结束时间必须晚于开始时间'],
  ['old times behind "at any time"', { examEndTime: '' }, ''],
  ['1440 minutes', { examTime: '1440' }, ''],
  ['1441 minutes', { examTime: '1441' }, '单人限时须为 1 ~ 1440 的整数分钟（留空表示不限时）'],
  ['12.5 minutes', { examTime: '12.5' }, '单人限时须为 1 ~ 1440 的整数分钟（留空表示不限时）'],
  ['no full mark', { fullMark: '0' }, '考卷满分须为大于 0 的有效数字'],
  ['a pass mark of 0', { passMark: '0' }, ''],
  ['a pass mark in words', { passMark: '六十' }, '及格分数须为不小于 0 的有效数字'],
  ['a pass mark above the full one', { passMark: '101' }, '及格分数不能高于卷面满分'],
  ['a questionnaire, without marks', { type: 1, fullMark: '0', passMark: '0' }, ''],
])('checks %s', (_what, change, fault) => expect(validateExamForm(exam(change))).toBe(fault))

/**
 * The end at 59 seconds and the ids out of order would betray a round trip that cut or sorted
 * them.
 */
const stored = {
  id: 804,
  name: '竞赛',
  type: 0,
  examType: 0,
  fullMark: 100,
  passMark: 60,
  cancelCount: 2,
  examTime: 30,
  examStartTime: '2026-05-01 14:00:00',
  examEndTime: '2026-05-01 14:59:59',
  requireVideoFinish: 1,
  requireCategoryIds: '7,5',
  studyDeadline: '2026-05-01 23:59:59',
}

it('sends an untouched exam back as it came, to the second', () => {
  // With `true` the gate is rebuilt from the form, with `undefined` it is copied from the stored
  // row; both must agree.
  const sent = examPayload(toExamForm(stored), '1', true, stored)
  expect(sent).toEqual({ ...stored, id: '804', activityId: '1', examCount: 1 })
  expect(examPayload(toExamForm(stored), '1', undefined, stored)).toEqual(sent)
})

it('gives days that were stored without a time the usual one', () => {
  const days = { examStartTime: '2026-05-01', examEndTime: '2026-05-02', studyDeadline: '2026-04-30' }
  expect(toExamForm({ ...stored, ...days })).toMatchObject({
    examStartTime: '2026-05-01 09:00',
    examEndTime: '2026-05-02 18:00',
    studyDeadline: '2026-04-30 23:59',
  })
})

it('takes the gate away only where the conference has none, or somebody meant it', () => {
  const none = { requireVideoFinish: 0, requireCategoryIds: null, studyDeadline: null }
  expect(examPayload(toExamForm(stored), '1', false, stored)).toMatchObject(none)
  const form = toExamForm(stored)
  turnExam(form, 1)
  expect(examPayload(form, '1', undefined, stored)).toMatchObject({ ...none, fullMark: 0, passMark: 0 })
  // Turned back, both marks are 0, so the usual 100 and 60 come in; the gate stays off.
  turnExam(form, 0)
  expect(form).toMatchObject({ fullMark: '100', passMark: '60', requireVideoFinish: false })
  // A new exam has no stored gate to copy, so the ticked switch yields none while the settings are
  // unknown.
  expect(examPayload(exam({ requireVideoFinish: true }), '1', undefined)).toMatchObject(none)
})
