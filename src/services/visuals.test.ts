import { expect, it } from 'vitest'
import { mergeVisuals } from './visuals.ts'

it.each([
  ['added', 'a, b，', { added: ['c', 'd'] }, 'a,b,c,d'],
  ['removed', 'a,b,c', { gone: 'b' }, 'a,c'],
  ['replaced where it stands', 'a,b,c', { gone: 'b', added: ['x'] }, 'a,x,c'],
  ['removed twice', 'a,c', { gone: 'b' }, 'a,c'],
  ['replaced after a colleague removed it', 'a,c', { gone: 'b', added: ['x'] }, 'a,c,x'],
  ['the first', null, { added: ['x'] }, 'x'],
])('a picture is %s', (_how, now, change, then) => {
  expect(mergeVisuals(now, change)).toBe(then)
})
