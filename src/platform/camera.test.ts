/*
 * Plays short written scenes of codes coming and going, each against a fresh tracker, and compares
 * the letters it reports with the expected ones. Time is a counter that the scene itself moves on,
 * so no scene waits for a real clock.
 */
import { expect, test } from 'vitest'
import { trackCodes } from './camera.ts'

/** What is told in looks 0.1 s apart: "30AB 5" is A with B behind it for 3 s, then nothing for 0.5 s. */
function tell(looks: string) {
  const newlyHeldUp = trackCodes()
  let now = 5000
  const told = looks.split(' ').flatMap((part) => {
    const codes = part.replace(/\d+/, '').split('')
    // parseInt stops at the first letter, so "30AB" makes 30 looks; a bare "10" makes ten with an
    // empty list.
    return Array.from({ length: parseInt(part) }, () => newlyHeldUp(codes, (now += 100)) ?? '')
  })
  return told.join('')
}

test.each([
  ['a code is told once, and again after it was away', '30A 10 9A 16 9A', 'AA'],
  ['who is behind waits until the first has gone', '30AB 2 9B', 'AB'],
  ['and is not taken for them while a hand moves', '5AB 3B 5AB 3B 5AB', 'A'],
  ['nor when both are as near', '3AB 2BA 3AB 2BA 3AB', 'A'],
  ['the next guest may hold theirs before the last one', '9A 5AB 9BA 9B', 'AB'],
  ['a poster is told once', '9P 20AP 20P 20BP 9P', 'PAB'],
  ['also when guests cover it', '9P 30A 12 9P 30B 12 9P', 'PAB'],
  ['who comes back after another one is told again', '9A 20B 16 9A', 'ABA'],
  ['however soon others followed', '9A 9B 9C 9D 9A', 'ABCDA'],
])('%s', (_, looks, told) => expect(tell(looks)).toBe(told))
