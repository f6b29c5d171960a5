/*
 * Sets one of the field's two inputs, day or time, and checks the single text that is emitted for
 * both.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import DateTimeField from './DateTimeField.vue'

// `input` is 0 for the day and 1 for the time. Values with slashes come back with dashes; emptying
// the day empties everything, even though a time of 08:30 was there.
it.each([
  ['a day gets the usual time', '', 0, '2026-05-20', '2026-05-20 18:00'],
  ['another day keeps the time to the second', '2026/05/12 23:59:59', 0, '2026-05-20', '2026-05-20 23:59:59'],
  ['another time keeps the day', '2026/05/12 23:59:59', 1, '08:30', '2026-05-12 08:30'],
  ['no day, no time', '2026-05-12 08:30', 0, '', ''],
])('%s', async (_, modelValue, input, typed, value) => {
  const field = mount(DateTimeField, { props: { label: '截止时间', usual: '18:00', modelValue } })
  await field.findAll('input')[input]!.setValue(typed)
  expect(field.emitted('update:modelValue')).toEqual([[value]])
})
