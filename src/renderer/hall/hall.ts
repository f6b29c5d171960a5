/*
 * Turns the loose records of a venue into a `Hall`: typed, trimmed, and with a default for much of
 * what is missing. `toHall` reads the layout and the theme, then sends tables, doors, sections and
 * seats through a converter each. The first three rely on `text`, `number` and `list`, because the
 * type of their values is unknown until then. The result is plain data, for building the hall as
 * well as for planning the way to a seat.
 */
import { forceHttpsOss } from '@/services/images.ts'
import { parseLayoutConfig, parseVenueTheme3d } from '@/services/tables/seats.ts'
import type { SeatVenue } from '@/services/api/seats.ts'
import type { SeatSlot } from '../seatRecords.ts'
import type { SEAT_THEME_PRESETS } from './theme.ts'

/** A round table. */
export interface HallTable {
  tableNo: string
  x: number
  z: number
  radius: number
  isVip: boolean
  label: string
}

export interface HallDoor {
  x: number
  z: number
  label: string
}

/** The name of a section, written on the floor before its first row. */
export interface HallSection {
  name: string
  color: string
  minX: number
  maxX: number
  centerX: number
  frontZ: number
}

/** All that is built and painted: while it stays the same, the hall stays standing. */
export interface Hall {
  id: string
  themePreset: keyof typeof SEAT_THEME_PRESETS
  title: string
  subtitle: string
  /** A picture for the screen on the stage */
  banner: string
  carpetColor: string
  layoutType: string
  /**
   * 0 when the layout gives none, as with the depth.
   */
  hallWidth: number
  hallDepth: number
  tables: HallTable[]
  doors: HallDoor[]
  sections: HallSection[]
  /** Desks for the VIP rows of a theatre */
  vipHasDesk: boolean
  /** The U of desks */
  uWidth: number
  uDepth: number
  startZ: number
  closedTop: boolean
  /**
   * In the order of the slots, disabled ones included: `seatAt` answers with an index into this
   * list.
   */
  seats: HallSeat[]
}

export type HallSeat = Pick<
  SeatSlot,
  'slotType' | 'posX' | 'posY' | 'posZ' | 'rotationY' | 'rowNo' | 'tableNo'
>

type Sent = Record<string, unknown>

const text = (value: unknown) => String(value ?? '').trim()
/**
 * Null, an empty text, 0 and what is no number all give `otherwise`: a radius of 0 becomes 1.32, a
 * `startZ` of 0 becomes 4. Negative numbers stay.
 */
const number = (value: unknown, otherwise = 0) => Number(value ?? otherwise) || otherwise
/**
 * The cast checks no entry. Each has to be an object, since the converters read its fields at
 * once.
 */
const list = (value: unknown) => (Array.isArray(value) ? (value as Sent[]) : [])

const toTable = (sent: Sent): HallTable => ({
  tableNo: text(sent.tableNo),
  x: number(sent.x),
  z: number(sent.z),
  radius: number(sent.radius, 1.32),
  isVip: Boolean(sent.isVip),
  label: text(sent.label) || `${text(sent.tableNo)}号桌`,
})

const toDoor = (sent: Sent): HallDoor => ({
  x: number(sent.x),
  z: number(sent.z),
  label: text(sent.label) || '入口',
})

const toSection = (sent: Sent): HallSection => ({
  name: text(sent.name) || `${text(sent.code)}区`,
  color: text(sent.color),
  minX: number(sent.minX),
  maxX: number(sent.maxX),
  centerX: number(sent.centerX),
  frontZ: number(sent.frontZ, 4.8),
})

/**
 * Leaves out fields such as `zoneId`, so a change to those makes no difference to the hall.
 */
const toHallSeat = (slot: SeatSlot): HallSeat => ({
  slotType: slot.slotType,
  posX: slot.posX,
  posY: slot.posY,
  posZ: slot.posZ,
  rotationY: slot.rotationY,
  rowNo: slot.rowNo,
  tableNo: slot.tableNo,
})

export function toHall(
  venue: SeatVenue,
  slots: SeatSlot[],
  themePreset: Hall['themePreset'],
  activityName = '',
): Hall {
  const layout = parseLayoutConfig(venue)
  const theme = parseVenueTheme3d(venue)
  const sections = list(layout.sectionAnchors)
  // Doors need `showDoors` to be exactly true, and a section that is alone gets no name on the
  // floor. The layout type is put in capitals because the guide compares it with 'BANQUET'. The
  // carpet colour may stay empty: the runner then keeps the theme's `aisleRed`.
  return {
    id: text(venue.id),
    themePreset,
    title: activityName || venue.name || '会议主会场',
    subtitle: venue.name || '3D 尊享席位导览',
    banner: forceHttpsOss(text(theme.stageBannerUrl)),
    carpetColor: text(theme.carpetColor),
    layoutType: text(venue.layoutType).toUpperCase() || 'THEATER',
    hallWidth: number(layout.hallWidth),
    hallDepth: number(layout.hallDepth),
    tables: list(layout.tables).map(toTable),
    doors: layout.showDoors === true ? list(layout.doors).map(toDoor) : [],
    sections: sections.length > 1 ? sections.map(toSection) : [],
    vipHasDesk: Boolean(layout.vipHasDesk),
    uWidth: number(layout.uWidth, 7.2),
    uDepth: number(layout.uDepth, 7.5),
    startZ: number(layout.startZ, 4),
    closedTop: Boolean(layout.closedTop),
    seats: slots.map(toHallSeat),
  }
}
