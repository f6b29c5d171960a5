/*
 * Puts seats into words and sorts them into the parts of a hall. Seats are gathered by a key,
 * either into groups that are filled as a whole, with their capacity and roster, or into tabs that
 * divide the list. A tab's value is a text such as "table:2", which `seatsOfGroup` later takes
 * apart to find the same seats again. Filters and the word search are separate tests on one seat,
 * so they can be applied to whichever part was chosen.
 */
import type { Tone } from '@/components/kit/tone.ts'
import type { SeatSlot } from '@/renderer/seatRecords.ts'
import type { SeatZone } from '@/services/api/seats.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import { wordsHold } from '@/services/format/search.ts'
import type { AssignmentMode } from '@/services/tables/seats.ts'
import { ABSENT, signStatusLabel } from '@/services/tables/signs.ts'

/** A pillar or an aisle stands where the others are. */
export const isUsable = ({ slotType }: SeatSlot) => slotType !== 'DISABLED'

/** Who sits there, in words */
export const holderOf = ({ occupied, assignment }: SeatSlot) =>
  occupied ? assignment?.contact || '已占位嘉宾' : '空座'
export const seatTag = (seat: SeatSlot) => `${seat.displayLabel}（${holderOf(seat)}）`

/** Whether they have arrived; a guest of honour is missed most */
export function stateOf(seat: SeatSlot): { text: string; tone: Tone } | undefined {
  // The order decides: an empty seat has no state at all, and a VIP who has arrived is shown like
  // anyone else. Only those still awaited are told apart by rank.
  if (!seat.occupied) return undefined
  if (seat.signed) return { text: '已到场', tone: 'ok' }
  return seat.isVip ? { text: 'VIP未到', tone: 'danger' } : { text: signStatusLabel(ABSENT), tone: 'slate' }
}

export const zoneName = ({ name, code }: SeatZone) => name || textOf(code) || '分区'

// ---------- Tables or zones, each filled as a whole ----------

const modes: Record<AssignmentMode, string> = {
  EXACT_SEAT: '精确到座',
  TABLE_FREE: '只排桌·桌内自由就座',
  ZONE_FREE: '只排区·区内自由就座',
}
export const assignmentModeLabel = (mode: AssignmentMode) => modes[mode]

/** One table or zone, where people sit freely. */
export interface SeatGroup {
  /** "table:3" or "zone:90021" */
  key: string
  label: string
  tableNo: number | null
  zoneId: string | null
  totalCapacity: number
  assignedCount: number
  freeCount: number
  /** Who sits there */
  roster: SeatSlot[]
}
export type GroupKind = 'table' | 'zone'

/**
 * A Map keeps its keys in the order they were first met and doesn't convert them: "2" and 2 would
 * be two groups. Callers have to bring keys to one form, or sort, where that matters.
 */
function seatsBy<Key>(seats: readonly SeatSlot[], keyOf: (seat: SeatSlot) => Key) {
  const groups = new Map<Key, SeatSlot[]>()
  for (const seat of seats) {
    const key = keyOf(seat)
    const group = groups.get(key)
    if (group) group.push(seat)
    else groups.set(key, [seat])
  }
  return groups
}

type Place = Pick<SeatGroup, 'key' | 'label' | 'tableNo' | 'zoneId'>

function toGroup(place: Place, seats: SeatSlot[]): SeatGroup {
  // Capacity counts the seats passed in, so pillars and platform seats must be gone by now or
  // `freeCount` would be too high.
  const roster = seats.filter(({ occupied }) => occupied)
  const [totalCapacity, assignedCount] = [seats.length, roster.length]
  return { ...place, totalCapacity, assignedCount, freeCount: totalCapacity - assignedCount, roster }
}

/** A platform is filled seat by seat: it has no part in any group. */
export function buildSeatGroups(
  zones: readonly SeatZone[],
  slots: readonly SeatSlot[],
  kind: GroupKind,
): SeatGroup[] {
  const eligible = slots.filter((seat) => isUsable(seat) && seat.slotType !== 'STAGE_SEAT')
  if (kind === 'zone') {
    // Zones lead and the seats are looked up, which keeps the order of `zones`. A zone without an
    // eligible seat is left out, and so are seats whose zone isn't in the list. The id is
    // normalized to match the text that seats carry.
    const seats = seatsBy(eligible, ({ zoneId }) => zoneId)
    return zones.flatMap((zone) => {
      const zoneId = normalizeId(zone.id)
      const place = { key: `zone:${zoneId}`, label: zoneName(zone), tableNo: null, zoneId }
      return seats.has(zoneId) ? [toGroup(place, seats.get(zoneId)!)] : []
    })
  }
  // An empty table number becomes 0 and an unreadable one NaN; neither is above 0, so seats
  // without a table drop out. Sorting by number puts table 2 before table 10.
  return [...seatsBy(eligible, ({ tableNo }) => Number(tableNo))]
    .filter(([tableNo]) => tableNo > 0)
    .sort(([a], [b]) => a - b)
    .map(([tableNo, seats]) =>
      toGroup({ key: `table:${tableNo}`, label: `${tableNo}号桌`, tableNo, zoneId: null }, seats),
    )
}

// ---------- What the list shows ----------

const fields = { zone: 'zoneId', table: 'tableNo', row: 'rowNo' } as const

/** Parts of a hall, to choose from: its zones, else its tables, else its rows. */
export function groupTabs(zones: readonly SeatZone[], usable: readonly SeatSlot[]) {
  const tab = (value: string, name: string, seats: SeatSlot[]) => ({
    value,
    label: `${name} (${seats.length})`,
  })
  // One zone in the list is enough to settle this: if no seat belongs to any zone, there are no
  // tabs, and tables aren't tried instead.
  if (zones.length) {
    const parts = seatsBy(usable, ({ zoneId }) => zoneId)
    return zones.flatMap((zone) => {
      const id = normalizeId(zone.id)
      return parts.has(id) ? [tab(`zone:${id}`, zoneName(zone), parts.get(id)!)] : []
    })
  }
  const named = { table: (no: string) => `${no}号桌`, row: (no: string) => `第${no}排` }
  for (const kind of ['table', 'row'] as const) {
    // Seats without a number are gathered under "" and taken out, or they would count as a part of
    // their own.
    const parts = seatsBy(usable, (seat) => seat[fields[kind]])
    parts.delete('')
    // A single part divides nothing, so a hall with one table goes on to its rows. Numbers are
    // compared first; where that gives 0 or NaN, as with "A" and "B", the text decides.
    if (parts.size > 1)
      return [...parts]
        .sort(([a], [b]) => Number(a) - Number(b) || a.localeCompare(b))
        .map(([no, seats]) => tab(`${kind}:${no}`, named[kind](no), seats))
  }
  return []
}

/** "" is the whole hall. */
export function seatsOfGroup(seats: readonly SeatSlot[], key: string): readonly SeatSlot[] {
  // Only the first colon separates: the rest is put together again, so an id that has a colon
  // itself is still found whole.
  const [kind, ...rest] = key.split(':')
  // The cast only quiets the type check. An unknown kind, "" among them, finds no field, and the
  // seats come back as the same array.
  const field = fields[kind as keyof typeof fields]
  return field ? seats.filter((seat) => seat[field] === rest.join(':')) : seats
}

interface SeatFilter {
  value: string
  label: string
  /** A dot before it, while there are any */
  tone?: Tone
  shows: (seat: SeatSlot) => boolean
}

/** Pillars show in their own list only. */
export const seatFilters = [
  { value: 'all', label: '全部可用', shows: isUsable },
  {
    value: 'vip_unsigned',
    label: 'VIP 未到场',
    tone: 'warn',
    // `occupied` is needed here: a VIP seat that nobody holds has no guest to wait for.
    shows: (seat) => seat.isVip && seat.occupied && !seat.signed,
  },
  {
    value: 'vip_signed',
    label: 'VIP 已到场',
    shows: (seat) => seat.isVip && seat.occupied && seat.signed,
  },
  { value: 'free', label: '空座', shows: (seat) => isUsable(seat) && !seat.occupied },
  { value: 'locked', label: '已锁定', shows: (seat) => isUsable(seat) && seat.isLocked },
  { value: 'assigned', label: '已落座', shows: (seat) => seat.occupied },
  {
    value: 'unsigned',
    label: `全部${signStatusLabel(ABSENT)}`,
    // VIPs are included, so somebody can appear both here and under `vip_unsigned`.
    shows: (seat) => seat.occupied && !seat.signed,
  },
  { value: 'disabled', label: '柱子/禁用', shows: (seat) => !isUsable(seat) },
] as const satisfies readonly SeatFilter[]
/**
 * `as const` keeps the values literal, making this a union of the names above instead of any
 * string, while `satisfies` still checks each entry.
 */
export type SeatFilterName = (typeof seatFilters)[number]['value']

/**
 * Takes the keyword first and gives back a test for `filter`. It asks only for `words`, so seats
 * and attendees can both be searched with it.
 */
export const hasWords =
  (keyword: string) =>
  ({ words }: { words: string }) =>
    wordsHold(words, keyword)
