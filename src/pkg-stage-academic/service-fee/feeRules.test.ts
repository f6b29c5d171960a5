/*
 * Checks the fee rules on their way into the form and back, the refusal of wrong amounts, and the
 * preview of changes. The shared record has an explicit 0, roles left out, and rules for a hall
 * that `places` doesn't list.
 */
import { expect, it } from 'vitest'
import {
  buildFeeRulesPayload,
  DEFAULT_SCOPE,
  feeRulesFault,
  toFeePreview,
  toFeeRulesForm,
} from './feeRules.ts'

const none = { topicSpeaker: null, topicGuest: null, topicDiscuss: null }
const noTalk = { scheduleGuest: null, scheduleSpeaker: null, scheduleDiscuss: null }
const sent = {
  defaultRules: { topicSpeaker: 2000, scheduleGuest: 0 },
  venueFeeRules: { 9: { topicGuest: 300 } }, // a hall that is gone keeps its rules
  places: [{ id: 1, name: '主会场' }],
}

it('sends rules back as they were, and a hall only with an amount of its own', () => {
  const form = toFeeRulesForm(sent)
  const before = {
    defaultRules: { ...none, ...noTalk, topicSpeaker: 2000, scheduleGuest: 0 },
    venueFeeRules: { 9: { ...none, ...noTalk, topicGuest: 300 } },
  }
  expect(buildFeeRulesPayload(form)).toEqual(before)
  // 100.504 is rounded to 100.5, with the blanks around it ignored. Hall 9 loses its only amount
  // and so drops out of the payload.
  form['1']!.topicDiscuss = ' 100.504 '
  form['9']!.topicGuest = ' '
  expect(buildFeeRulesPayload(form).venueFeeRules).toEqual({ 1: { ...none, ...noTalk, topicDiscuss: 100.5 } })
})

it('refuses what is no amount, in whichever hall it stands', () => {
  const form = toFeeRulesForm(sent)
  expect(feeRulesFault(form)).toBe('')
  form['1']!.topicDiscuss = '-5'
  expect(feeRulesFault(form)).toBe('请输入有效的非负劳务金额')
  expect(Object.keys(toFeeRulesForm())).toEqual([DEFAULT_SCOPE])
})

it('lists only those whose fee would change', () => {
  const items = [
    { name: '甲', oldFee: '100', newFee: 100 },
    { guestName: '乙', newFee: 200 },
  ]
  const preview = toFeePreview({ summary: { changedCount: 1, totalDelta: -5 }, items })
  // '100' and 100 are equal once both are numbers, so 甲 drops out; 乙 has no old fee, which counts
  // as 0.
  expect(preview.items).toEqual([{ name: '乙', oldFee: 0, newFee: 200 }])
  expect(preview).toMatchObject({ changed: 1, delta: -5, oldTotal: 0, signed: 0 })
})
