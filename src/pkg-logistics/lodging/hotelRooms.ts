/*
 * Turns server rows of numbered rooms and of room assignments into records, and typed text into
 * room numbers. A room's occupancy comes from the server's word if `states` knows it, otherwise
 * from a guess by bed counts and older fields; `roomUnavailable` relies on that one result.
 * `toRoomOnOffer` goes the same way, but first lets a word that closes or fills the room replace
 * `effectiveStatus`. The parsing of typed numbers stands apart and touches no rows.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { codeOf, countOf, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { dayOf } from './hotelRecords.ts'

// ---------- Physical rooms ----------

type Occupancy = 'vacant' | 'partial' | 'full' | 'blocked'

/** The server's word for a room's state */
const states: Record<string, [Occupancy, label: string]> = {
  MAINTENANCE: ['blocked', '维修中'],
  LOCKED: ['blocked', '已锁房'],
  CLEANING: ['blocked', '打扫中'],
  DECOMMISSIONED: ['blocked', '已停用'],
  BLOCKED: ['blocked', '不可用'],
  FULL: ['full', '已满房'],
  OCCUPIED: ['partial', '余床入住'],
  PARTIAL: ['partial', '余床入住'],
  SINGLE_MALE: ['partial', '余床入住'],
  SINGLE_FEMALE: ['partial', '余床入住'],
  AVAILABLE: ['vacant', '空闲可分'],
  EMPTY: ['vacant', '空闲可分'],
}
/** Where it has none, the beds tell, or the older numbers */
const guessed: Record<Occupancy, string> = {
  blocked: '不可用',
  full: '已占用',
  partial: '部分入住',
  vacant: '空闲可分',
}
export const roomTones: Record<Occupancy, Tone> = {
  vacant: 'ok',
  partial: 'warn',
  full: 'info',
  blocked: 'danger',
}

/**
 * Beds decide before `status` does: 2 of 2 taken is full, 1 of 2 partial. With a capacity of 0
 * there is nothing to compare, so one guest still means partial.
 */
function guessOccupancy(row: Row, capacity: number, occupied: number): Occupancy {
  if (capacity && occupied >= capacity) return 'full'
  if (occupied) return 'partial'
  // NaN equals no code, so a row without `status` goes on to `isAssign`.
  const status = row.status === undefined ? NaN : Number(row.status)
  if (status === 3 || status === 0) return 'blocked'
  return status === 2 || isOne(row.isAssign) ? 'full' : 'vacant'
}

/** "12层": as entered, or out of the number: 1203 and A0805 name their floor. */
function floorOf(floor: string, number: string) {
  if (floor) return /[层F]$/.test(floor) ? floor : `${floor}层`
  // The first run of three or four digits counts: A0805 gives 0805, less its last two digits 08,
  // so 8层. 012 leaves 0, which names no floor.
  const [digits = ''] = /\d{3,4}/.exec(number) ?? []
  const level = Number(digits.slice(0, digits.length - 2))
  return level ? `${level}层` : '其他楼层'
}

const toOccupant = (row: Row) => ({
  ...textsOf(row, 'contact', 'gender', 'tag'),
  inDate: dayOf(row.inDate),
  outDate: dayOf(row.outDate),
})

export function toRoomNumber(row: Row) {
  const number = textOf(row.number || row.roomNumber) || '-'
  const capacity = countOf(row.capacityUnits ?? row.bedNumber)
  const occupied = countOf(row.occupiedUnits)
  // A word that isn't in the table, such as NORMAL, leaves `known` undefined, and the guess
  // decides.
  const known = states[textOf(row.effectiveStatus || row.roomStatus).toUpperCase()]
  const occupancy = known?.[0] ?? guessOccupancy(row, capacity, occupied)
  const occupants = rowsOf(row.occupants).map(toOccupant)
  return {
    ...textsOf(row, 'hotelName', 'statusReason', 'riskCode'),
    id: normalizeId(row.id),
    hotelActivityId: normalizeId(row.hotelActivityId),
    hotelActivityRoomId: normalizeId(row.hotelActivityRoomId),
    number,
    floor: floorOf(textOf(row.floor), number),
    roomName: textOf(row.roomName || row.roomTypeName),
    /** One of `roomStatusOptions` */
    roomStatus: textOf(row.roomStatus).toUpperCase() || 'NORMAL',
    capacity,
    occupied,
    occupancy,
    occupants,
    label: known?.[1] ?? guessed[occupancy],
    sleepers: occupants.flatMap(({ contact }) => contact || []).join('、'),
  }
}
/** A room with a number on its door */
export type HotelRoomNumber = ReturnType<typeof toRoomNumber>

/**
 * The same for whoever looks for a free one: what fills or closes it counts, also where `effectiveStatus`, which sums it
 * up, is missing or says otherwise.
 */
export function toRoomOnOffer(row: Row) {
  // `roomStatus` is asked first, then `occupancyType`. Words for partial or vacant are passed
  // over, so they can't reopen a room that `effectiveStatus` closes.
  const taken = [row.roomStatus, row.occupancyType].map(codeOf).find((word) => {
    const occupancy = states[word]?.[0]
    return occupancy === 'blocked' || occupancy === 'full'
  })
  return toRoomNumber(taken ? { ...row, effectiveStatus: taken } : row)
}

/**
 * A partial room passes here; `useRoomPicker` turns it down for a whole-room guest by its
 * `occupied` count.
 */
export const roomUnavailable = ({ occupancy }: HotelRoomNumber) =>
  occupancy === 'blocked' || occupancy === 'full'

// ---------- Who sleeps where ----------

export const toRoomAssign = (row: Row) => ({
  ...textsOf(row, 'hotelName', 'roomName', 'roomNumber', 'contact', 'mobile', 'orderSn', 'tag'),
  id: normalizeId(row.id),
  activityId: normalizeId(row.activityId),
  hotelActivityId: normalizeId(row.hotelActivityId),
  hotelId: normalizeId(row.hotelId),
  hotelActivityRoomId: normalizeId(row.hotelActivityRoomId),
  hotelActivityRoomNumberId: normalizeId(row.hotelActivityRoomNumberId),
  roomType: toNumberOr(row.roomType, 0),
  inDate: dayOf(row.inDate),
  outDate: dayOf(row.outDate),
  valid: isOne(row.status, 1),
})
/** Whether somebody still has the room */
export const assignStates: Record<'valid' | 'cancelled', Lamp<'order'>> = {
  valid: { label: '有效分房', tone: 'ok', on: { order: '有效' } },
  cancelled: { label: '已取消', tone: 'slate' },
}
export type HotelRoomAssign = ReturnType<typeof toRoomAssign>

// ---------- Typed room numbers ----------

/** "801-803", "A101~103", "8到10": at most 200 numbers */
function rangeOf(text: string): string[] | undefined {
  const found = /^([a-z]*)(\d{1,5})\s*[-~至到]\s*([a-z]*)(\d{1,5})$/i.exec(text)
  if (!found) return undefined
  const [, prefix = '', from = '', other, to = ''] = found
  const count = Number(to) - Number(from)
  // Undefined means no range. 801-1000 has a difference of 199 and gives 200 numbers; 801-1001 is
  // one too many, and 810-801 runs backwards.
  if ((other && other.toLowerCase() !== prefix.toLowerCase()) || count < 0 || count > 199) return undefined
  // Zeros are padded only if both ends are equally long: 08-10 gives 08, 09, 10, but 8-10 gives 8,
  // 9, 10.
  const width = from.length === to.length ? from.length : 0
  return Array.from({ length: count + 1 }, (_, n) => prefix + String(Number(from) + n).padStart(width, '0'))
}

/** The room numbers in a text, each once, in the order of their first appearance. */
export function parseRoomNumbers(text: string): string[] {
  // NFKC has to come first: it turns full-width digits, letters and commas into the plain ones
  // that the patterns below know.
  const parts = text
    .normalize('NFKC')
    .split(/[、;,\r\n\t]+/)
    .map((part) => part.trim())
  // Ranges are tried before the split at spaces, or "801 - 803" would fall apart. The filter drops
  // the empty text that doubled separators leave.
  return [...new Set(parts.flatMap((part) => rangeOf(part) ?? part.split(/\s+/)))].filter(Boolean)
}
