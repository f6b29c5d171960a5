/*
 * Replays two browser orders of the events around a composition and checks that its final Enter
 * submits the code exactly once.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import CodeField from './CodeField.vue'

test.each([
  ['Windows', ['keydown', 'compositionend'], { key: 'Process', isComposing: true }],
  ['Safari', ['compositionend', 'keydown'], { key: 'Enter', isComposing: false }],
])('%s: the Enter that ends a composition sends the code', async (_, events, how) => {
  const sent: string[] = []
  let text = ''
  const field = mount(CodeField, {
    props: {
      placeholder: '',
      modelValue: '',
      'onUpdate:modelValue': (now: string) => (text = now),
      // Records the text at the moment of Enter, so submitting before the model is updated would
      // show as well.
      onEnter: () => sent.push(text),
    },
  }).get('input')
  await field.trigger('compositionstart')
  await field.setValue('KZ-04')
  await field.trigger('keydown', { code: 'Digit4', keyCode: 229, isComposing: true })
  for (const event of events) await field.trigger(event, { code: 'Enter', keyCode: 229, ...how })
  expect(sent).toEqual(['KZ-04'])
})
