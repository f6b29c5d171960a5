import { CHECK_OUT } from '@/services/tables/signs.ts'
import type { OfflineCheckinRecord } from './offlineCheckinRecords.ts'

type Scan = Pick<OfflineCheckinRecord, 'activityId' | 'scanCode' | 'signType'>

export const guestOf = ({ activityId, scanCode }: Scan) => `${activityId} ${scanCode}`

// ---------- Who lets others go first ----------

interface Delay {
  /** The number of the latest turn that sent them behind all others; 0: none has */
  turn: number
  /** How often nobody answered them */
  misses: number
}

/**
 * Guests, and whole conferences, who got no answer. That can be the fault of one record, of the conference or of the
 * line.
 */
type PutOff = ReadonlyMap<string, Delay>
export const nobody: PutOff = new Map()

const delayOf = (putOff: PutOff, whose: string): Delay => putOff.get(whose) ?? { turn: 0, misses: 0 }
export const isPutOff = (putOff: PutOff, whose: string) => delayOf(putOff, whose).turn > 0
const PATIENCE = 3 // misses in a crowd, where one or two say nothing about the guest

/** They let all others go first. */
export function postpone(putOff: PutOff, ...whose: string[]): PutOff {
  const last = Math.max(0, ...[...putOff.values()].map(({ turn }) => turn))
  const delays = whose.map((one, n) => [one, { ...delayOf(putOff, one), turn: last + 1 + n }] as const)
  return new Map([...putOff, ...delays])
}

/** Nobody answered this scan. `isCrowd`: it was turned away, as there were too many at once. */
export function missed(putOff: PutOff, scan: Scan, isCrowd: boolean): PutOff {
  const guest = guestOf(scan)
  const { turn, misses } = delayOf(putOff, guest)
  const isAlone = turn > 0 && !isPutOff(putOff, scan.activityId) // others of the conference were answered since
  const isTheirs = !isCrowd || misses + 1 >= PATIENCE
  const counted: PutOff = new Map([...putOff, [guest, { turn, misses: misses + 1 }]])
  return postpone(counted, ...(isAlone ? [] : [scan.activityId]), ...(isTheirs ? [guest] : []))
}

export function answered(putOff: PutOff, scan: Scan): PutOff {
  const done = [scan.activityId, guestOf(scan)]
  return new Map([...putOff].filter(([whose]) => !done.includes(whose)))
}

// ---------- Whose turn it is ----------

/** What else of the guest still waits, newest first. One that only a colleague can upload may do so for days. */
export const othersOf = (scan: OfflineCheckinRecord, waiting: readonly OfflineCheckinRecord[]) =>
  waiting.filter(
    (other) =>
      other.localId !== scan.localId &&
      guestOf(other) === guestOf(scan) &&
      !(other.refused && other.userId !== scan.userId),
  )

/** Somebody waits whom nothing has put off. */
export const isDue = (putOff: PutOff, waiting: readonly Scan[]) =>
  waiting.some((scan) => !isPutOff(putOff, scan.activityId) && !isPutOff(putOff, guestOf(scan)))

/**
 * Whoever came last goes first: they may still stand at the door. Nobody leaves before they came: each guest's own
 * scans keep their order, and whoever only leaves follows all who come, since a badge and a phone number may be one
 * guest. `waiting` is newest first.
 */
export function inTurn<Waiting extends Scan>(putOff: PutOff, waiting: readonly Waiting[]): Waiting[] {
  const guests = new Map<string, Waiting[]>()
  for (const scan of waiting) guests.set(guestOf(scan), [scan, ...(guests.get(guestOf(scan)) ?? [])])
  return [...guests]
    .map(([guest, scans]) => {
      const { turn } = delayOf(putOff, guest)
      const latest = Math.max(turn, delayOf(putOff, scans[0]!.activityId).turn)
      return { scans, turn, latest, leaves: Number(scans.every(({ signType }) => signType === CHECK_OUT)) }
    })
    .sort((a, b) => a.latest - b.latest || a.turn - b.turn || a.leaves - b.leaves)
    .flatMap(({ scans }) => scans)
}
