import { expect, it } from 'vitest'
import { answered, inTurn, isDue, missed, nobody } from './offlineCheckinTurns.ts'

/** "A1" is guest A's scan in conference 1; "A1-" signs them out. */
const toScan = (text: string) => ({
  text,
  scanCode: text[0]!,
  activityId: text[1]!,
  signType: text.endsWith('-') ? 2 : 1,
})

it.each([
  ['whoever came first goes first', 'A1 B1 A1- C1', '', 'A1 B1 A1- C1', true],
  ['whoever got no answer lets the others go first', 'A1 A1- B1 C1', 'A1 lost', 'B1 C1 A1 A1-', false],
  ['another conference may answer', 'A1 B1 C2', 'A1 lost', 'C2 B1 A1', true],
  ['of all who got none, whoever waits longest is next', 'A1 B1', 'A1 lost, B1 lost', 'A1 B1', false],
  ['with the others answered, it was that guest alone', 'A1 C1', 'A1 lost, B1 ok, A1 lost', 'C1 A1', true],
])('%s', (_, scans, past, order, due) => {
  let putOff = nobody
  for (const [scan, answer] of past.split(', ').map((event) => event.split(' ')))
    if (scan) putOff = (answer === 'ok' ? answered : missed)(putOff, toScan(scan))
  const waiting = scans.split(' ').map(toScan).reverse()
  expect(inTurn(putOff, waiting).map(({ text }) => text)).toEqual(order.split(' '))
  expect(isDue(putOff, waiting)).toBe(due)
})
