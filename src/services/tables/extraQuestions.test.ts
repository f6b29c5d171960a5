/*
 * Checks how stored options and answers are read and how a `showCondition` is weighed against
 * them. evaluateShowCondition cuts an answer with parseAnswerOptions, using the question's own
 * options, and then compares whole choices.
 */
import { expect, it } from 'vitest'
import {
  answerValueText,
  evaluateShowCondition,
  optionsOfQuestion,
  parseAnswerOptions,
} from './extraQuestions.ts'

// Known options are tried first, the longest before the others, and count only when a separator or
// the end follows. So "素食、清真餐" isn't taken for the option "素食、清真" and is cut at "、". A JSON list
// is read as such, which keeps the comma in "A,B".
it.each([
  ['无糖，常规、 素食;;清真', [], ['无糖', '常规', '素食', '清真']],
  ['素食、清真,无糖', ['素食、清真', '无糖'], ['素食、清真', '无糖']],
  ['无糖；素食、清真', ['素食', '素食、清真'], ['无糖', '素食、清真']],
  ['素食、清真餐', ['素食、清真'], ['素食', '清真餐']],
  ['A;B , C', ['A;B'], ['A;B', 'C']],
  ['["A,B", null, " C "]', [], ['A,B', 'C']],
  ['[A', [], ['[A']],
  [' , ', [], []],
])('finds the choices in 「%s」', (text, options, chosen) =>
  expect(parseAnswerOptions(text, options)).toEqual(chosen),
)

it('reads options and answers as they are stored', () => {
  expect(optionsOfQuestion('素食、清真,无糖，\n常规')).toEqual(['素食、清真', '无糖', '常规'])
  // One object among the items turns the whole list into JSON; null is dropped, while 0 stays an
  // answer.
  expect([[' A', null, 2], { a: 1 }, [{ url: 'x' }], null, 0].map(answerValueText)).toEqual([
    'A,2',
    '{"a":1}',
    '[{"url":"x"}]',
    '',
    '0',
  ])
})

/**
 * The second answer has no key, so a rule can find it only by `finalName`.
 */
const answers = (text: string) => [
  { fieldKey: 'diet', finalName: '餐食', text, options: ['素食、清真', '无糖'] },
  { fieldKey: '', finalName: '晚宴', text: '参加', options: [] },
]
const diet = { fieldKey: 'diet', values: ['素食'] }
// With "无糖" the diet rule fails and the dinner rule holds: together they give false, under "ANY"
// true. A rule that expects nothing holds even without an answer.
it.each([
  ['no condition', null, '', true],
  ['a text', '是', '', true],
  ['a choice among others', { ...diet, values: ['无糖'] }, '素食、清真,无糖', true],
  ['part of a choice is none', diet, '素食、清真', false],
  ['another choice', diet, '无糖', false],
  ['no answer', diet, '', false],
  ['not in', { ...diet, operator: ' NOT_IN ' }, '无糖', true],
  ['nothing expected', { fieldKey: 'diet', values: [], value: '' }, '', true],
  ['one value in place of a list', { fieldKey: 'diet', values: [], value: '无糖' }, '无糖', true],
  ['not empty', { fieldKey: 'diet', operator: 'not_empty' }, '无糖', true],
  ['empty', { fieldKey: 'diet', operator: 'not_empty' }, ' ', false],
  ['by its name', { fieldKey: 'gone', fieldName: '晚宴', value: '参加' }, '', true],
  ['an unknown sign acts as in', { ...diet, operator: 'like' }, '无糖', false],
  ['all must hold', { rules: [diet, { fieldName: '晚宴', value: '参加' }] }, '无糖', false],
  ['any may', { matchType: 'ANY', rules: [diet, { fieldName: '晚宴', value: '参加' }] }, '无糖', true],
])('asks a question by its condition: %s', (_, condition, text, asked) =>
  expect(evaluateShowCondition(condition, answers(text))).toBe(asked),
)
