import { toRaw } from 'vue'

const keys = new WeakMap<object, number>()
let last = 0

/**
 * For a form's rows that have no id yet. Told apart by their place, the next one would take over the keys of one that is
 * deleted, and the second tap of a double tap.
 */
export function rowKey(row: object): number {
  const raw = toRaw(row)
  if (!keys.has(raw)) keys.set(raw, ++last)
  return keys.get(raw)!
}
