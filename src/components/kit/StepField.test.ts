/*
 * Types into the number field and leaves it, then checks that the emitted number and the text
 * shown agree.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import StepField from './StepField.vue'

it.each([
  ['a number with its unit', '5间', {}, 5],
  ['full-width digits', '１２', {}, 12],
  ['too much', '1000', {}, 99],
  ['emptied, it keeps its number', '', {}, 3],
  ['emptied, where the form complains of it', '', { least: 0, none: 0 }, 0],
])('reads %s', async (_, typed, limits, value) => {
  // `limits` is spread last, so a case can override the usual range of 1 to 99.
  const props = { label: '预订数量', typed: true, least: 1, most: 99, modelValue: 3, ...limits }
  const field = mount(StepField, { props })
  const input = field.find('input')
  await input.setValue(typed)
  // `setValue` fires only `input`; leaving a field in a browser fires `change` as well.
  await input.trigger('change')
  // Without an emission the number is still the 3 it was given.
  expect([field.emitted('update:modelValue')?.at(-1) ?? [3], input.element.value]).toEqual([
    [value],
    `${value}`,
  ])
})
