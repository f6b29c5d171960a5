/*
 * Replays a short history of upload attempts for each row, then checks in which order the waiting
 * scans go out and whether an upload is due.
 */
import { expect, it } from 'vitest'
import { answered, inTurn, isDue, missed, nobody } from './offlineCheckinTurns.ts'

/** "A1" is guest A's scan in conference 1; "A1-" signs them out. */
const toScan = (text: string) => ({
  text,
  scanCode: text[0]!,
  activityId: text[1]!,
  signType: text.endsWith('-') ? 2 : 1,
})

// Scans stand in the order they were made; "lost" and "crowd" are both attempts without an answer,
// "ok" is one with an answer.
it.each([
  ['whoever came last goes first, with all their scans', 'A1 B1 C1 B1-', '', 'B1 B1- C1 A1', true],
  ['whoever only leaves goes after all who come', 'A1 B1- C1 D1-', '', 'C1 A1 D1- B1-', true],
  ['whoever got no answer lets the others go first', 'A1 B1 B1-', 'B1 lost', 'A1 B1 B1-', false],
  ['another conference may answer', 'A2 B1 C1', 'C1 lost', 'A2 B1 C1', true],
  ["a crowd is nobody's fault", 'A1 B1', 'B1 crowd, B1 crowd', 'B1 A1', false],
  ['the third time it may be', 'A1 B1', 'B1 crowd, B1 crowd, B1 crowd', 'A1 B1', false],
  ['of all who got no answer, whoever waits longest is next', 'A1 B1', 'B1 lost, A1 lost', 'B1 A1', false],
  ['with the others answered, it was that guest alone', 'A1 B1', 'B1 lost, C1 ok, B1 lost', 'A1 B1', true],
])('%s', (_, scans, past, order, due) => {
  let putOff = nobody
  // Each event builds on the state the previous one returned, and may name a guest with nothing
  // waiting, like C1 in the last row.
  for (const [scan, answer] of past.split(', ').map((event) => event.split(' ')))
    if (answer === 'ok') putOff = answered(putOff, toScan(scan!))
    else if (scan) putOff = missed(putOff, toScan(scan), answer === 'crowd')
  // Newest first, as the store keeps its queue: "A1 B1 C1 B1-" goes in as B1-, C1, B1, A1.
  const waiting = scans.split(' ').map(toScan).reverse()
  expect(inTurn(putOff, waiting).map(({ text }) => text)).toEqual(order.split(' '))
  expect(isDue(putOff, waiting)).toBe(due)
})
