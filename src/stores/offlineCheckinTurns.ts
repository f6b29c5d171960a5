import type { OfflineCheckinRecord } from './offlineCheckinRecords.ts'

type Scan = Pick<OfflineCheckinRecord, 'activityId' | 'scanCode' | 'signType'>

export const guestOf = ({ activityId, scanCode }: Scan) => `${activityId} ${scanCode}`

/**
 * Guests, and whole conferences, whose scans had to stay, each with the number of that turn. A missing answer can be
 * the fault of one record, of the conference or of the line.
 */
type PutOff = ReadonlyMap<string, number>
export const nobody: PutOff = new Map()

/** They let all others go first. */
export function postpone(putOff: PutOff, ...whose: string[]): PutOff {
  const last = Math.max(0, ...putOff.values())
  return new Map([...putOff, ...whose.map((one, n) => [one, last + 1 + n] as const)])
}

/** Nobody said anything to this scan. */
export function missed(putOff: PutOff, scan: Scan): PutOff {
  const guest = guestOf(scan)
  const isAlone = putOff.has(guest) && !putOff.has(scan.activityId) // others of the conference were answered since
  return isAlone ? postpone(putOff, guest) : postpone(putOff, scan.activityId, guest)
}

export function answered(putOff: PutOff, scan: Scan): PutOff {
  const done = [scan.activityId, guestOf(scan)]
  return new Map([...putOff].filter(([whose]) => !done.includes(whose)))
}

/** Somebody waits who hasn't had a turn, and nothing speaks against it. */
export const isDue = (putOff: PutOff, waiting: readonly Scan[]) =>
  waiting.some((scan) => !putOff.has(scan.activityId) && !putOff.has(guestOf(scan)))

/**
 * Oldest first: nobody leaves before they came. Whoever had to stay lets all others go first, or one that never gets
 * an answer would keep them waiting forever. `waiting` is newest first.
 */
export function inTurn<Waiting extends Scan>(putOff: PutOff, waiting: readonly Waiting[]): Waiting[] {
  const turnOf = (whose: string) => putOff.get(whose) ?? 0
  const latest = (scan: Scan) => Math.max(turnOf(scan.activityId), turnOf(guestOf(scan)))
  return waiting.toReversed().sort((a, b) => latest(a) - latest(b) || turnOf(guestOf(a)) - turnOf(guestOf(b)))
}
