/*
 * Runs one channel configuration through the reading of a form, the search for a missing answer
 * and the building of what is sent. `form` is built once when the module loads and shared by the
 * tests, so none of them may change it.
 */
import { describe, expect, it } from 'vitest'
import {
  buildApplyExtraVos,
  findMissingRequiredField,
  newRegistrant,
  normalizeChannelFormConfig,
} from './registrationForm.ts'

const dinner = { fieldKey: 'dinner', finalName: '晚宴', type: 1, required: 1, selectData: '参加,不参加' }
const diet = {
  fieldKey: 'diet',
  finalName: '餐食',
  type: 2,
  required: 1,
  selectData: '素食、清真,无糖',
  defaultValue: '无糖', // several choices begin with none
  showCondition: { fieldKey: 'dinner', values: ['参加'] },
}
/**
 * The email entry has no `paixu` and stands second, so it gets 10 * (1 + 1) = 20, the same as the
 * unit; the sort is stable and leaves it behind. The last entry holds text that can't be parsed
 * and must add no questions rather than throw.
 */
const form = normalizeChannelFormConfig([
  { applyConfigFieldName: 'unit', applyConfigName: '单位', required: 1, paixu: 20 },
  { applyConfigFieldName: 'email', finalName: '邮箱', type: 0 }, // 20, too: after it
  { applyConfigFieldName: 'mobile', required: 1 },
  { applyConfigFieldName: 'age', isShow: 0 },
  { applyConfigFieldName: 'level', finalName: '等级', type: 1, selectData: '三级，二级', paixu: 1 },
  {
    type: 3,
    extra: JSON.stringify([
      { enabled: 0, finalName: 'x' },
      { finalName: ' ' },
      { finalName: '备注' },
      diet,
      dinner,
    ]),
  },
  { type: 3, extra: '[oops' },
])

it('a form is read as the channel shows it', () => {
  expect(form.standard.map(({ key, name, kind }) => [key, name, kind])).toEqual([
    ['level', '等级', 'single'],
    ['unit', '单位', 'text'],
    ['email', '邮箱', 'text'],
  ])
  // The 2 in the key is the place among all questions, counted before the disabled and the
  // nameless one are dropped.
  expect(form.extra.map(({ key }) => key)).toEqual(['extra_2_备注', 'diet', 'dinner'])
})

describe('what is missing', () => {
  const filled = { values: { unit: '云杉医院' }, answers: { dinner: '不参加' } }
  // In the second row the diet comes first in the form, yet dinner is reported: with dinner
  // unanswered, the diet's condition isn't met.
  it.each([
    [{ values: { unit: ' ' } }, '请填写或选择「单位」'],
    [{ ...filled, answers: {} }, '请填写或选择扩展项「晚宴」'],
    [{ ...filled, answers: { dinner: '参加' } }, '请填写或选择扩展项「餐食」'],
    [filled, ''], // not asked of those who don't come
  ])('%j: %s', (typed, fault) => expect(findMissingRequiredField(newRegistrant(typed), form)).toBe(fault))
})

it('answers go out with their questions', () => {
  // `gone` belongs to no question and must not be sent. One diet choice has 、 inside it and has to
  // come through whole.
  const person = newRegistrant({ answers: { dinner: ' 参加 ', diet: '无糖,素食、清真', gone: 'x' } })
  const { applyExtraVos, extra } = buildApplyExtraVos(person, form)
  expect(applyExtraVos).toMatchObject([
    { fieldKey: 'extra_2_备注', value: '', required: 0 },
    { fieldKey: 'diet', value: '无糖,素食、清真', showCondition: diet.showCondition, required: 1 },
    { fieldKey: 'dinner', value: '参加' },
  ])
  expect(JSON.parse(extra)).toEqual(applyExtraVos)
  expect(buildApplyExtraVos(person, { standard: [], extra: [] })).toEqual({ applyExtraVos: [], extra: '' })
})
