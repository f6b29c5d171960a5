/*
 * Ticks a and b, reloads the rows, then narrows them to d and widens them again, once for each way
 * of treating hidden ticks.
 */
import { expect, it } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import { useSelection } from './useSelection.ts'

const people = [...'abcd'].map((id) => ({ id, name: id.toUpperCase() }))

// The last two columns are the names picked while only d shows, and those left once everyone is
// back.
it.each([
  ['included', 'ABD', 'AB'],
  ['resting', 'D', 'AB'],
  ['dropped', 'D', ''],
] as const)('ticks that a search hides are %s', async (hidden, searched, back) => {
  const rows = shallowRef(people.slice(0, 3))
  const selection = useSelection({
    rows: () => rows.value,
    key: ({ id }) => id,
    name: ({ name }) => name,
    hidden,
  })
  selection.ids = ['a', 'b']
  // New objects with the same keys: ticks hold by key, not by identity.
  rows.value = people.slice(0, 3).map((person) => ({ ...person })) // loaded again
  await nextTick()
  expect([selection.names.join(''), selection.all]).toEqual(['AB', false])
  rows.value = people.slice(3)
  await nextTick()
  selection.toggleAll()
  expect([selection.names.join(''), selection.all]).toEqual([searched, true])
  // Only d is in sight, so only d is unticked.
  selection.toggleAll()
  rows.value = people
  await nextTick()
  expect(selection.names.join('')).toBe(back)
  selection.untick('a')
  expect(selection.names.join('')).toBe(back.slice(1))
})
