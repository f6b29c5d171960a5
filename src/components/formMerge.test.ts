/*
 * Checks how a form is laid over a record that has changed since it was opened, and what is said
 * when both sides changed the same text. The merge cases are tables of three versions and the
 * expected result.
 */
import { expect, it } from 'vitest'
import { clashFrom, clashOf, layOver, newsOf, touchedIn } from './formMerge.ts'

const a = { id: 1, name: 'a' }
const b = { id: 2, name: 'b' }
const c = { id: 3, name: 'c' }
/**
 * The empty id stands for a row not saved yet: the merge then knows it by its content instead.
 */
const added = { id: '', name: 'x' }

// For "put in order", my order c, a, b is the base, and the colleague's entry 4 goes behind c, its
// neighbour in their list: c, 4, a, b. For "not to be told apart", two equal texts fall together
// under one key, so the list counts as a whole and mine wins.
it.each<[string, before: unknown, mine: unknown, theirs: unknown, merged: unknown]>([
  ['untouched', 1, 1, 2, 2],
  ['touched', 1, 3, 2, 3],
  ['emptied', 'a', '', 'b', ''],
  ['part of a record', { x: 1, y: 1 }, { x: 2, y: 1 }, { x: 1, y: 3, z: 4 }, { x: 2, y: 3, z: 4 }],
  ['added on both sides', [a], [a, added], [a, b], [a, added, b]],
  ['taken out by me', [a, b], [b], [a, b, c], [b, c]],
  ['taken out by a colleague', [a, b], [a, b, added], [b], [b, added]],
  [
    'taken out by a colleague, changed by me',
    [a, b],
    [{ ...a, name: 'A' }, b],
    [b],
    [{ ...a, name: 'A' }, b],
  ],
  ['one entry, two fields', [a], [{ ...a, name: 'A' }], [{ ...a, note: 1 }], [{ ...a, name: 'A', note: 1 }]],
  ['put in order', [a, b, c], [c, a, b], [a, b, c, { id: 4 }], [c, { id: 4 }, a, b]],
  ['added, and saved without a reply', [a], [a, added], [a, { id: 9, name: 'x' }], [a, { id: 9, name: 'x' }]],
  [
    'added with a list of its own, and saved without a reply',
    [a],
    [a, { name: 'x', parts: [{ name: 'y' }] }],
    [a, { id: 9, name: 'x', parts: [{ id: 8, name: 'y' }] }],
    [a, { id: 9, name: 'x', parts: [{ id: 8, name: 'y' }] }],
  ],
  [
    'changed, after all was saved without a reply',
    [{ name: 'x' }, { name: 'y' }],
    [{ name: 'x' }, { name: 'z' }],
    [
      { id: 8, name: 'x' },
      { id: 9, name: 'y' },
    ],
    [{ id: 8, name: 'x' }, { name: 'z' }],
  ],
  [
    'files, signed anew',
    ['/a.png?1', '/b.png?1'],
    ['/b.png?1', '/c.png?1'],
    ['/a.png?2', '/b.png?2'],
    ['/b.png?2', '/c.png?1'],
  ],
  ['records of such files', [{ url: '/a.png?1' }], [], [{ url: '/a.png?2' }], []],
  ['texts', ['甲', '乙'], ['甲', '丙'], ['甲', '乙', '丁'], ['甲', '丙', '丁']],
  ['not to be told apart', ['甲', '甲'], ['甲'], ['甲', '甲', '乙'], ['甲']],
])('lays a form over the record as it is now: %s', (_, before, mine, theirs, merged) => {
  // Wrapped in a field, since `layOver` takes whole forms, while the cases are single values and
  // lists.
  expect(layOver([{ value: before }, { value: mine }, { value: theirs }])).toEqual({ value: merged })
})

it('keeps together what belongs together', () => {
  const before = { day: '05-01', time: '09:00', name: 'a' }
  // Only the time is touched, yet the day comes from my form, too. Merged field by field it would
  // be 05-02 at 10:00, a moment that neither side chose.
  const mine = { ...before, time: '10:00' }
  const theirs = { day: '05-02', time: '09:00', name: 'b' }
  const together = [['day', 'time']] as const
  expect(layOver([before, mine, theirs], { together })).toEqual({ day: '05-01', time: '10:00', name: 'b' })
  // The touched field comes first, then the one its group draws in.
  expect([...touchedIn(before, mine, { together })]).toEqual(['time', 'day'])
})

// An empty result means there is nothing to tell. `新 ` equals `新` once trimmed; 61 characters are
// one more than is quoted.
it.each([
  ['nobody else has changed it', '我', '旧', '旧', ''],
  ['it says the same already', '新 ', '旧', '新', ''],
  ['changed by both', '我', '旧', '新', '备注已变为「新」，请核对后再保存'],
  ['emptied', '我', '旧', '', '备注已清空，请核对后再保存'],
  ['too long to be read', '我', '旧', '新'.repeat(61), '备注已有改动，请核对后再保存'],
  ['with markup', '<p>我</p>', '<p>旧</p>', '<p>新</p>', '备注已有改动，请核对后再保存'],
])('tells what a colleague has written: %s', (_, mine, seen, now, said) => {
  expect(clashOf('备注', mine, seen, now)).toBe(said)
})

it('tells all that colleagues have written at once', () => {
  const [first, second] = [newsOf('说明', '我', '', '新'), newsOf('须知', '我', '旧', '')]
  // The empty piece in the middle leaves no stray separator, and the request to check stands once,
  // at the end.
  expect(clashFrom(first, '', second)).toBe('说明已变为「新」；须知已清空，请核对后再保存')
})
