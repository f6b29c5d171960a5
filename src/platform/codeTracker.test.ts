/*
 * Plays written scenes, each against one tracker, and compares what it tells with the expected
 * letters, scanner by scanner. The tracker outlives each "|" while the opening time moves on, so
 * the scenes also cover what a later scanner does with codes told earlier. Time is counted, not
 * waited for.
 */
import { expect, test } from 'vitest'
import { trackCodes } from './codeTracker.ts'

/**
 * What is told in looks 0.1 s apart: "30AB 5" is A with B behind it for 3 s, then nothing for 0.5 s. A small letter is
 * a code beside the middle; at "|" the scanner closes, and the next one opens.
 */
function tell(looks: string) {
  const look = trackCodes()
  let now = 5000
  let openedAt = now
  const told = looks.split(' ').flatMap((part) => {
    if (part === '|') {
      openedAt = now
      return part
    }
    // A bare number leaves no letters, and the tracker gets an empty list.
    const letters = part.replace(/\d+/, '').split('')
    // Capitals sort before "a": "b" becomes B with inMiddle false.
    const codes = letters.map((letter) => ({ text: letter.toUpperCase(), inMiddle: letter < 'a' }))
    return Array.from({ length: parseInt(part) }, () => look(codes, (now += 100), openedAt).code ?? '')
  })
  return told.join('')
}

// Limits fall on whole looks: in "30AB 2 9B", B may count 400 ms after it last lay behind A, which
// is its second look alone. In "9A | 31A" the badge is told at the 30th look, 3000 ms after
// opening, and the 31st adds nothing.
test.each([
  ['a code is told once, and again after it was away', '30A 10 9A 16 9A', 'AA'],
  ['however often, with nobody between', '9A 16 9A 16 9A 16 9A', 'AAAA'],
  ['who is behind waits until the first has gone', '30AB 2 9B', 'AB'],
  ['and is not taken for them while a hand moves', '5AB 3B 5AB 3B 5AB', 'A'],
  ['nor when both are as near', '3AB 2BA 3AB 2BA 3AB', 'A'],
  ['the next guest may hold theirs before the last one', '9A 5AB 9BA 9B', 'AB'],
  ['who was read at the edge is told again when held up after somebody else', '2b 9Ab 9B 9Ab 9B', 'BAB'],
  ['but not when nobody came between, nor twice', '2b 9B 9A 9B', 'BA'],
  ['a poster is told once', '9P 20AP 20P 20BP 9P', 'PAB'],
  ['also when guests cover it', '9P 30A 12 9P 30B 12 9P', 'PAB'],
  ['ever less often where the camera is slow', '9P 9A 16 9P 9B 16 9P 9C 31 9P 9D 31 9P', 'PAPBCPD'],
  ['who comes back after another one is told again', '9A 20B 16 9A', 'ABA'],
  ['however soon others followed', '9A 9B 9C 9D 9A', 'ABCDA'],
  ['and when only the poster was in sight since', '9P 9A 20P 9A', 'PAA'],
  ['also after five minutes, beside the poster at first', '9P 9A 3000P 2PA 9A', 'PAA'],
  ['the next scanner waits for a guest while it sees the poster', '9P | 15P 9A | 15P 9B', 'P|A|B'],
  ['and for whoever was told before, in whose place it takes nobody', '9A | 25AB 9B', 'A|B'],
  ['but not for long: a badge held still has its answer each time', '9A | 31A | 31A | 31A', 'A|A|A|A'],
  ['and not at all after five minutes', '9A 3000 | 9A', 'A|A'],
])('%s', (_, looks, told) => expect(tell(looks)).toBe(told))
