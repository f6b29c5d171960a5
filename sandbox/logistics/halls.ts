/*
 * Builds seating halls from generated seat positions and keeps track of who sits where. `makeHall`
 * turns placed seats into a hall with zones and empty seats, both for the two initial halls and
 * for `addHall`. A seat is occupied through `guest` or `manual`, and `seatDown`, `vacate` and
 * `leaveSeats` change that on the shared seat objects. A person has at most one seat per hall
 * through `seatDown`, but may sit in several halls, so `seatOf` depends on the order from
 * `hallsFrom`.
 */
import { records, Refusal } from '../core.ts'
import { oneOf } from '../keep.ts'
import { pathOfFile } from '../media/files.ts'
import { placeSeats, type PlacedSeat } from './placeSeats.ts'
import { attendees } from '../world.ts'

/** Seating halls, and who sits where. */
export interface Seat extends Omit<PlacedSeat, 'slotType'> {
  id: number
  slotType: PlacedSeat['slotType'] | 'DISABLED'
  zoneId: number
  /** `activityUserId`; 0 for none */
  guest: number
  /** A guest who is on no list */
  manual?: { manualName: string; manualUnit?: string; manualTitle?: string }
  isLocked: boolean
  hideFromNeighbors: boolean
}

interface Zone {
  id: number
  code: string
  name: string
  color: string
  neighborVisibilityOverride: string
  bindChannelIds: string[]
}

export interface Hall {
  id: number
  activityId: string
  /** As the calls send and answer it */
  venue: Record<string, unknown> & { status: number }
  zones: Zone[]
  seats: Seat[]
}

const zoneLooks: Record<string, [name: string, color: string]> = {
  A: ['A区', '#2563EB'],
  B: ['B区', '#D97706'],
  C: ['C区', '#059669'],
  VIP: ['VIP区', '#C82333'],
  STAGE: ['主席台', '#7C3AED'],
}

/**
 * Seat ids run on from `firstSeat`, by default the hall's id times 10,000, so hall 9002 begins at
 * 90,020,000.
 */
function makeHall(
  id: number,
  activityId: string,
  venue: Record<string, unknown>,
  layoutConfig: Record<string, unknown>,
  places: PlacedSeat[],
  firstSeat = id * 10_000,
): Hall {
  // Zones follow the order in which their codes first appear, with ids from the hall's: 9001 gives
  // 90010 and 90011. Each code needs an entry in `zoneLooks`, or the destructuring below throws.
  const codes = [...new Set(places.map(({ zoneCode }) => zoneCode))]
  const zones = codes.map((code, index) => {
    const [name, color] = zoneLooks[code]!
    return {
      id: id * 10 + index,
      code,
      name,
      color,
      neighborVisibilityOverride: 'INHERIT',
      bindChannelIds: [],
    }
  })
  const seats = places.map((place, index) => ({
    ...place,
    id: firstSeat + index,
    zoneId: zones.find(({ code }) => code === place.zoneCode)!.id,
    guest: 0,
    isLocked: false,
    hideFromNeighbors: false,
  }))
  // `venue` may replace the defaults before it, while `layoutConfig` comes last and beats one
  // inside `venue`.
  return {
    id,
    activityId,
    venue: { status: 0, placeId: 0, neighborViewMode: 'NONE', ...venue, layoutConfig },
    zones,
    seats,
  }
}

const OPENING = 9001

/** A full house but for the last rows. */
function openingHall(): Hall {
  const template = {
    layoutType: 'THEATER',
    numberingRule: 'LEFT_TO_RIGHT',
    rows: 6,
    cols: 10,
    tierStep: 0.12,
  }
  const { seats, layoutConfig } = placeSeats(template)
  // The first 30 seats form zone A, the others B. A seat's kind is read from the attendee of the
  // same index, who is seated there further down, so both steps have to use one order.
  const places = seats.map((seat, index): PlacedSeat => {
    const zoneCode = index < 30 ? 'A' : 'B'
    const label = `${zoneCode}区${seat.rowNo}排${String(seat.colNo).padStart(2, '0')}座`
    const slotType = attendees.value[index]?.vip ? 'VIP_SEAT' : 'SEAT'
    return { ...seat, zoneCode, slotType, displayLabel: label }
  })
  const venue = { name: '开幕式主会场', layoutType: 'THEATER', status: 1, placeId: 10011 }
  const hall = makeHall(OPENING, '1001', venue, layoutConfig, places, 5001)
  // Needs at least as many seats as attendees; one more and the assignment throws.
  attendees.value.forEach(({ id }, index) => (hall.seats[index]!.guest = id))
  Object.assign(hall.seats[0]!, { isLocked: true, hideFromNeighbors: true })
  return hall
}

function dinnerHall(): Hall {
  const { seats, layoutConfig } = placeSeats({ layoutType: 'BANQUET', tableCount: 4, tablesPerRow: 2 })
  const logo = pathOfFile('logo-云杉医学会.svg')
  const theme3dJson = JSON.stringify({
    themePreset: 'HOTEL_WARM',
    carpetColor: '#166534',
    stageBannerUrl: logo,
    posterShowLogo: true,
    posterLogoUrl: logo,
    posterQrMode: 'ALWAYS',
    posterQrHint: '凭此码从东门入席',
  })
  const venue = { name: '答谢晚宴圆桌厅', layoutType: 'BANQUET', theme3dJson }
  const layout = {
    ...layoutConfig,
    assignmentMode: 'TABLE_FREE',
    hallWidth: 24,
    hallDepth: 26,
    showDoors: true,
    doors: [
      { x: -7, label: '西门' },
      { x: 7, label: '东门' },
    ],
  }
  const hall = makeHall(9002, '1001', venue, layout, seats)
  hall.seats[0]!.isLocked = true
  // Somebody without an `activityUserId`: `guest` stays 0, and `manual` alone makes the seat
  // taken.
  hall.seats[10]!.manual = { manualName: '卫明川', manualUnit: '云杉市卫生健康委员会' }
  // These people have a seat in the opening hall as well, so a search for them finds two halls.
  attendees.value.slice(30, 37).forEach(({ id }, index) => (hall.seats[30 + index]!.guest = id))
  return hall
}

export const halls = records(() => [openingHall(), dinnerHall()])

export const hallOf = (id: unknown) => oneOf(halls.value, id, '排座厅不存在或已删除')

export function addHall(activityId: unknown, venue: object, layoutConfig: object, places: PlacedSeat[]) {
  // One above the highest id, but never below 9001: 9003 after the two initial halls.
  const id = Math.max(9000, ...halls.value.map((hall) => hall.id)) + 1
  const hall = makeHall(id, String(activityId), { ...venue }, { ...layoutConfig }, places)
  halls.value.push(hall)
  return hall
}

/** Beginning with those of a door: a conference may have one for its dinner, too */
export const hallsFrom = (placeId?: unknown) => {
  const isThere = ({ venue }: Hall) => Number(String(venue.placeId) === String(placeId))
  // The sort is stable, so halls that don't belong to the door keep their order, and `toSorted`
  // leaves the stored list untouched.
  return halls.value.toSorted((a, b) => isThere(b) - isThere(a))
}

/** Where somebody sits; of several halls the first */
export function seatOf(guest: number, placeId?: unknown) {
  for (const { venue, zones, seats } of hallsFrom(placeId)) {
    // `guest` has to be a real id, since 0 would find the first seat without a listed guest.
    const seat = seats.find((one) => one.guest === guest)
    const zoneName = zones.find(({ id }) => id === seat?.zoneId)?.name
    if (seat) return { venueName: venue.name, displayLabel: seat.displayLabel, zoneName }
  }
  return undefined
}

// ---------- Who sits where ----------

export const isTaken = ({ guest, manual }: Seat) => Boolean(guest || manual)
/**
 * A lock plays no part here: an empty locked seat counts as free.
 */
export const isFree = (seat: Seat) => seat.slotType !== 'DISABLED' && !isTaken(seat)

export function vacate(seat: Seat) {
  // `slotType` isn't reset, so a disabled seat stays disabled.
  Object.assign(seat, { guest: 0, manual: undefined, isLocked: false, hideFromNeighbors: false })
}

/** Whoever doesn't come any more frees their seat in every hall. */
export const leaveSeats = (guest: number) =>
  halls.value.flatMap(({ seats }) => seats.filter((seat) => seat.guest === guest)).forEach(vacate)

type Sitter = Partial<Pick<Seat, 'guest' | 'manual' | 'isLocked' | 'hideFromNeighbors'>>

/** Whoever sat elsewhere in the hall moves. */
export function seatDown(hall: Hall, seat: Seat, sitter: Sitter) {
  // Checked before anyone moves, so a refused guest keeps the old seat.
  if (!isFree(seat)) throw new Refusal(`${seat.displayLabel}已有人或已禁用`)
  // Has to run before the new seat is filled, or it would be emptied again. A guest of 0 is
  // skipped, as it would match the empty seats and clear their locks.
  if (sitter.guest) hall.seats.filter(({ guest }) => guest === sitter.guest).forEach(vacate)
  Object.assign(seat, sitter)
}
