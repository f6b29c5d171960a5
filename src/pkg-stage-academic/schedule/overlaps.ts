import { clockMinutes, type ScheduleItem } from './agenda.ts'

/** Two items of one hall that run at the same time; the first one begins first. */
interface SameHallOverlapPair {
  hallLabel: string
  dateStr: string
  items: readonly [ScheduleItem, ScheduleItem]
}

interface SameHallOverlaps {
  pairs: SameHallOverlapPair[]
  /** By item id: what to say beside it */
  byId: Map<string, string>
}

const rangeOf = ({ startHHmm, endHHmm }: ScheduleItem) => `${startHHmm}-${endHHmm}`

interface Slot {
  item: ScheduleItem
  start: number
  end: number
}

/** What runs in one hall on one day, in its order. No day, no start or no end: it can't overlap anything. */
function hallDays(items: readonly ScheduleItem[], day: string) {
  const halls = new Map<string, Slot[]>()
  for (const item of items) {
    const { dateStr, placeId, placeName } = item
    const [start, end] = [clockMinutes(item.startHHmm), clockMinutes(item.endHHmm)]
    if (!dateStr || (day && dateStr !== day) || start < 0 || end <= start) continue
    const key = `${placeId || placeName} ${dateStr}`
    const slots = halls.get(key) ?? []
    halls.set(key, slots)
    slots.push({ item, start, end })
  }
  return [...halls.values()].map((slots) => slots.sort((a, b) => a.start - b.start || a.end - b.end))
}

export function computeSameHallOverlaps(items: readonly ScheduleItem[], day = ''): SameHallOverlaps {
  const pairs: SameHallOverlapPair[] = []
  const byId = new Map<string, string>()
  /** Of several, the first is said. */
  const mark = ({ id }: ScheduleItem, other: ScheduleItem) => {
    if (!byId.has(id)) byId.set(id, `与「${other.name}」(${rangeOf(other)}) 时段重叠`)
  }
  for (const slots of hallDays(items, day))
    for (const [n, { item, end }] of slots.entries())
      for (let next = n + 1; next < slots.length && slots[next]!.start < end; next++) {
        const other = slots[next]!.item
        pairs.push({ hallLabel: item.placeName || '同会场', dateStr: item.dateStr, items: [item, other] })
        mark(item, other)
        mark(other, item)
      }
  return { pairs, byId }
}
