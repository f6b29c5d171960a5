/*
 * Runs the question form's rules and the score balance as plain functions, with no page and no
 * server. Stored rows become a form, the form is changed in place, and the tests read back its
 * right letters, its payload or its fault. Each fault case is checked twice, once as an exam and
 * once as a questionnaire.
 */
import { expect, it } from 'vitest'
import {
  answerLetters,
  markOption,
  newQuestion,
  questionFault,
  questionPayload,
  toQuestionForm,
  turnQuestion,
  type QuestionForm,
} from './questionForm.ts'
import { computeScoreBalance } from './scoreBalance.ts'

const exam = { activityId: '1', examId: '8', id: '7', survey: false }
/**
 * One stored option per letter, in the order given: 'BACD' yields the ids oB, oA, oC, oD, so a
 * test can tell an option from its place.
 */
const stored = (letters: string) =>
  [...letters].map((optionId) => ({ id: `o${optionId}`, optionId, name: optionId }))

it('the right answer follows its option, in whatever order they arrive', () => {
  const form = toQuestionForm({ name: '起搏点', type: 0, charOptionId: 'A', points: 3 }, stored('BACD'))
  // Letters are given anew by place: oB stands first and becomes A, oA becomes B, and the answer
  // moves with oA from A to B.
  expect(questionPayload(form, exam)).toMatchObject({
    charOptionId: 'B',
    examQuestionOptionEntities: [{ id: 'oB', optionId: 'A' }, { id: 'oA', optionId: 'B' }, {}, {}],
  })
  // Without oB, oA moves up to the first place, so the same right option now reads A.
  form.options.splice(0, 1)
  expect(answerLetters(form)).toEqual(['A'])
  // Letters that nobody stored are read by place
  const unlettered = stored('ABC').map(({ id, name }) => ({ id, name }))
  // Case doesn't matter, and the letters come back in the order of the options, not as 'C,a' has
  // them.
  expect(answerLetters(toQuestionForm({ type: 1, charOptionId: 'C,a' }, unlettered))).toEqual(['A', 'C'])
})

it('keeps one right answer in a single choice, and none that would be lost', () => {
  const form = toQuestionForm({ type: 1, charOptionId: 'B,C' }, stored('ABCD'))
  // Of the two right answers B and C, the first one stays when the question turns into a single
  // choice.
  turnQuestion(form, 0)
  expect(answerLetters(form)).toEqual(['B'])
  markOption(form, form.options[3]!)
  expect(answerLetters(form)).toEqual(['D'])
  // Marking the right option once more takes the mark away, so a single choice can end up without
  // an answer.
  markOption(form, form.options[3]!)
  expect(answerLetters(form)).toEqual([])
  const fillIn = newQuestion(2)
  turnQuestion(fillIn, 0)
  expect(fillIn.options).toHaveLength(4)
})

/**
 * A single choice that passes as it is; each case overrides just the part it is about.
 */
const choice = (change: Partial<QuestionForm> = {}): QuestionForm => ({
  ...toQuestionForm({ name: '题', type: 0, charOptionId: 'A', points: '2.5' }, stored('AB')),
  ...change,
})
// The last two texts are the faults expected in an exam and in a questionnaire; an empty one means
// no fault. Points and a missing answer matter in an exam alone, while an empty stem, an empty
// option and two answers to a single choice are refused in both.
it.each<[string, QuestionForm, string, string]>([
  ['a usual one', choice(), '', ''],
  [
    'no stem',
    choice({ name: ' <p><br></p> ' }),
    '请输入试题题干内容（支持文字或插图）',
    '请输入试题题干内容（支持文字或插图）',
  ],
  ['a picture as stem', choice({ name: '<img src="x">' }), '', ''],
  ['negative points', choice({ points: '-1' }), '请填写不小于 0 的有效分值', ''],
  ['no points', choice({ points: '0' }), '', ''],
  [
    'an empty option',
    choice({ options: [...choice().options, { id: '', name: ' ', right: false }] }),
    '请填写选项 C 的内容',
    '请填写选项 C 的内容',
  ],
  [
    'no answer',
    toQuestionForm({ name: '题', points: 1 }, stored('AB')),
    '请点击选项左侧圆圈/方框设定标准答案',
    '',
  ],
  [
    'an answer beside a colleague’s',
    choice({ options: choice().options.map((option) => ({ ...option, right: true })) }),
    '单选题只能有一个标准答案，请重新选择',
    '单选题只能有一个标准答案，请重新选择',
  ],
  ['a film as stem', choice({ name: '<p><video src="x"></video></p>' }), '', ''],
  ['a fill-in without answer', { ...newQuestion(2), name: '题' }, '请填写填空题标准参考答案', ''],
])('checks %s, in an exam and in a questionnaire', (_what, form, inExam, inSurvey) => {
  expect([questionFault(form, false), questionFault(form, true)]).toEqual([inExam, inSurvey])
})

it.each([
  [59.5, 60, '还差 0.5 分', 99],
  [105, 100, '超出 5 分', 100],
  [100, 100, '分值已配平', 100],
  [5, 0, '未设满分', 0],
])('%s of %s points: %s', (total, full, label, percent) => {
  expect(computeScoreBalance(total, full)).toMatchObject({ label, percent })
})
