import { clamp } from '@/services/format/number.ts'
import type { AssignmentMode } from '@/services/tables/seats.ts'
import type { SeatSlot } from '../seatRecords.ts'
import { STAGE, type HallBounds } from './bounds.ts'
import { between, type Pose } from './camera.ts'
import type { Hall } from './hall.ts'
import type { Point } from './parts.ts'

/** The way to a guest's own seat, as points: what a ribbon on the floor and a camera follow. */
export interface Guest {
  seat: SeatSlot
  mode: AssignmentMode
  /** All of the hall */
  seats: SeatSlot[]
  hall: Hall
  room: HallBounds
}

/** Where the guest may sit: one seat, a table with free choice, a zone with free choice. */
export interface FreeSeatArea {
  mode: AssignmentMode
  center: Point
  /** Of the table there */
  radius: number
  min: Point
  max: Point
}

const placeOf = ({ posX, posY, posZ }: SeatSlot): Point => [posX, posY, posZ]
const raised = ([x, y, z]: Point, by: number): Point => [x, y + by, z]

/** Do both belong to the table or zone that the guest may choose from? */
export const isShared = ({ seat, mode }: Pick<Guest, 'seat' | 'mode'>, other: SeatSlot) =>
  (mode === 'TABLE_FREE' && seat.tableNo !== '' && other.tableNo === seat.tableNo) ||
  (mode === 'ZONE_FREE' && seat.zoneId !== '' && other.zoneId === seat.zoneId)

export function freeSeatArea(guest: Guest): FreeSeatArea {
  const { seat, mode, seats, hall } = guest
  const own = placeOf(seat)
  const table = hall.tables.find(({ tableNo }) => tableNo === seat.tableNo)
  const radius = table ? Math.max(1.15, table.radius) : 1.35
  if (mode === 'TABLE_FREE' && seat.tableNo) {
    const center: Point = table ? [table.x, 0, table.z] : [own[0], 0, own[2]]
    return { mode, center, radius, min: center, max: center }
  }
  if (mode !== 'ZONE_FREE' || !seat.zoneId)
    return { mode: 'EXACT_SEAT', center: own, radius, min: own, max: own }

  const zone = seats.filter((other) => other.slotType !== 'DISABLED' && isShared(guest, other)).map(placeOf)
  const edge = (outermost: (...values: number[]) => number): Point => [
    outermost(...zone.map(([x]) => x)),
    outermost(...zone.map(([, y]) => y)),
    outermost(...zone.map(([, , z]) => z)),
  ]
  const [min, max] = [edge(Math.min), edge(Math.max)]
  return { mode, center: between(min, max, 0.5), radius, min, max }
}

/** Room that a zone takes on the floor, with some air around it. */
export const spanOf = ({ min, max }: FreeSeatArea) => ({
  x: Math.max(2.4, max[0] - min[0] + 1.15),
  z: Math.max(2.2, max[2] - min[2] + 1.15),
})

/** What the camera shows when the guest asks for the seat; a single seat has a pose like any other. */
export function areaPose(area: FreeSeatArea): Pose | undefined {
  const { mode, center, radius, max } = area
  const [x, y, z] = center
  if (mode === 'TABLE_FREE')
    return { target: [x, 0.9, z], position: [x + 1.4 * radius, 4.3, z + 2.8 * radius + 2.4] }
  if (mode !== 'ZONE_FREE') return undefined
  const span = spanOf(area)
  const away = clamp(0.95 * Math.max(span.x, span.z), 6.5, 22)
  return {
    target: [x, y + 0.8, z],
    position: [0.7 * x + 2.2, max[1] + 0.62 * away, max[2] + 0.72 * away],
  }
}

const inAudience = (seats: SeatSlot[]) => seats.filter(({ slotType }) => slotType !== 'STAGE_SEAT')

/** Where the last row stands, or at least `gap` behind a place. */
const lastRow = (seats: SeatSlot[], [x, y, z]: Point, gap: number) =>
  inAudience(seats)
    .map(placeOf)
    .reduce<Point>((last, place) => (place[2] > last[2] ? place : last), [x, y, z + gap])

// ---------- On the floor ----------

/** From the back of the hall through the middle aisle to the seat. */
export function guidePoints({ seats, hall, room }: Guest, area: FreeSeatArea): Point[] {
  const LIFT = 0.065 // above the carpet
  const heightNear = (z: number) => {
    const nearest = inAudience(seats)
      .filter(({ posZ }) => Math.abs(posZ - z) < 0.9)
      .sort((a, b) => Math.abs(a.posZ - z) - Math.abs(b.posZ - z))
    return nearest[0]?.posY ?? 0
  }
  const isBanquet = hall.layoutType === 'BANQUET'
  const [, backY, backZ] = lastRow(seats, area.center, 2.5)
  const [x] = area.center
  let [, y, z] = area.center
  if (area.mode === 'TABLE_FREE') z += area.radius + 0.65
  if (area.mode === 'ZONE_FREE') {
    z = Math.min(backZ, area.max[2] + 0.55)
    y = heightNear(z)
  }

  const laneX = Math.abs(x) < 0.45 ? x : 0
  const startZ = isBanquet ? clamp(backZ + 1.4, z + 2.8, room.back - 1.5) : Math.max(z + 2, backZ + 0.35)
  const startY = isBanquet ? 0 : Math.max(backY, heightNear(startZ))
  const nearZ = z + (isBanquet ? 1.05 : 0.62)
  const along = [1, 2, 3, 4, 5].map((step): Point => {
    const depth = startZ + ((nearZ - startZ) * step) / 6
    return [laneX, heightNear(depth), depth]
  })
  const points: Point[] = [
    [laneX, startY, startZ],
    ...along,
    [laneX, Math.max(y, heightNear(nearZ)), nearZ],
    [x, y, z],
  ]
  return points.map((point) => raised(point, LIFT))
}

// ---------- On foot ----------

/** The camera's walk through the hall: its way, and what it looks at first, on arrival and in the end. */
interface SeatWalk {
  way: Point[]
  looks: [first: Point, arriving: Point, seat: Point]
}

export function seatWalk(guest: Guest, area: FreeSeatArea): SeatWalk {
  const { seat, seats, room } = guest
  const seatFocus = raised(area.center, area.mode === 'EXACT_SEAT' ? 0.72 : 0.85)
  const [x, y, z] = seatFocus
  const floorAt = slope(seats)
  const startZ = clamp(lastRow(seats, placeOf(seat), 3)[2] + 1.4, z + 4.2, room.back - 1.2)
  const start: Point = [0, floorAt(startZ) + 1.72, startZ]
  return {
    way: [start, ...approach(guest, area, startZ, floorAt)],
    looks: [
      [0.18 * x, STAGE.height + 0.34 * room.screenHeight, Math.min(z - 1.2, 0.5)],
      [0.82 * x, y + 0.25, z - 0.55],
      seatFocus,
    ],
  }
}

/** Height of the floor, from the first row to the last one. */
function slope(seats: SeatSlot[]) {
  const rows = inAudience(seats)
    .filter(({ slotType }) => slotType !== 'DISABLED')
    .sort((a, b) => a.posZ - b.posZ)
  const [first, last] = [rows[0], rows.at(-1)]
  return (z: number) => {
    if (!first || !last || last.posZ - first.posZ <= 0.01) return 0
    const share = clamp((z - first.posZ) / (last.posZ - first.posZ), 0, 1)
    return first.posY + share * (last.posY - first.posY)
  }
}

function approach(guest: Guest, area: FreeSeatArea, startZ: number, floorAt: (z: number) => number): Point[] {
  const [cx, , cz] = area.center
  /** Along the middle aisle, past the table, and over to where one sees it */
  const toTable = (end: Point, besideZ: number, [low, high, over]: Point): Point[] => {
    const turnZ = Math.max(besideZ, end[2])
    return [[0, low, (startZ + turnZ) / 2], [0, high, turnZ], [0.65 * end[0], over, turnZ], end]
  }

  if (area.mode === 'TABLE_FREE') {
    const { radius } = area
    const end: Point = [cx + (cx < 0 ? 0.85 : -0.85) * radius, 3.65, cz + 2.55 * radius + 2.1]
    return toTable(end, cz + radius + 1.5, [1.95, 2.55, 3.15])
  }
  const side = Math.abs(cx) > 0.1 ? Math.sign(cx) : 0
  if (area.mode === 'ZONE_FREE') {
    const span = spanOf(area)
    const away = clamp(0.78 * Math.max(span.x, span.z), 5.2, 16.5)
    const endY = clamp(area.max[1] + 0.56 * away, 3.6, 11.5)
    const end: Point = [0.65 * cx + (side ? -1.4 * side : 1.5), endY, area.max[2] + 0.68 * away]
    const middle = (startZ + end[2]) / 2
    return [
      [0, Math.max(2.2, floorAt(middle) + 2), middle],
      [0.5 * end[0], 0.82 * endY, Math.max(end[2], area.max[2] + 2)],
      end,
    ]
  }

  const [x, y, z] = placeOf(guest.seat)
  if (guest.hall.layoutType === 'BANQUET') {
    const table = guest.hall.tables.find(({ tableNo }) => tableNo === guest.seat.tableNo) ?? { x, z }
    const away = Math.hypot(x - table.x, z - table.z) || 1
    const [outX, outZ] = [(x - table.x) / away, (z - table.z) / away]
    const end: Point = [
      x + 2.15 * outX + (table.x < 0 ? 0.55 : -0.55),
      y + 2.45,
      z + Math.max(2.15, 2.35 * outZ),
    ]
    return toTable(end, table.z + area.radius + 1.25, [1.78, 1.92, 2.18])
  }
  const rowZ = z + 2.6
  const aisle = (share: number, eyes: number): Point => {
    const depth = startZ + share * (rowZ - startZ)
    return [0, floorAt(depth) + eyes, depth]
  }
  return [
    aisle(0.45, 1.68),
    aisle(0.85, 1.66),
    [0.38 * x, floorAt(rowZ) + 1.72, rowZ],
    [x + (side ? -0.72 * side : 0.85), y + 2.18, z + 3.05],
  ]
}
