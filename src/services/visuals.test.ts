/*
 * Lays changes over comma lists that colleagues may have altered meanwhile, and compares the whole
 * resulting text, order included.
 */
import { expect, it } from 'vitest'
import { mergeVisuals } from './visuals.ts'

/**
 * The address a stands at 0 and 3, so place 3 means the second a: x,a,b,a loses its last one,
 * while a,b has no second and stays whole.
 */
const shown = { urls: ['a', 'b', 'c', 'a'], place: 1 }

it.each([
  ['added', 'a, b，', { added: ['c', 'd'] }, 'a,b,c,d'],
  ['removed', 'a,b,c', { gone: shown }, 'a,c'],
  ['replaced where it stands', 'a,b,c', { gone: shown, added: ['x'] }, 'a,x,c'],
  ['removed though signed anew', 'a,b.png?2', { gone: { urls: ['b.png?1'], place: 0 } }, 'a'],
  ['removed twice', 'a,c', { gone: shown }, 'a,c'],
  ['replaced after a colleague removed it', 'a,c', { gone: shown, added: ['x'] }, 'a,c,x'],
  ['removed where it was tapped', 'x,a,b,a', { gone: { ...shown, place: 3 } }, 'x,a,b'],
  ['kept when a colleague removed its twin already', 'a,b', { gone: { ...shown, place: 3 } }, 'a,b'],
  ['the first', null, { added: ['x'] }, 'x'],
])('a picture is %s', (_how, now, change, then) => {
  expect(mergeVisuals(now, change)).toBe(then)
})
