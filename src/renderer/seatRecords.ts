import { normalizeId } from '@/services/format/id.ts'
import { isVipSlot } from '@/services/tables/seats.ts'

/** A seating hall, as the server sends it. Its theme and layout are read with the functions of `tables/seats.ts`. */
export interface SeatVenue {
  id?: unknown
  name?: string
  /** The conference venue or live room that it belongs to; 0 for none */
  placeId?: unknown
  /** 1: published, anything else: a draft */
  status?: unknown
  layoutType?: string
  layoutConfig?: unknown
  layoutConfigJson?: unknown
  theme3d?: unknown
  theme3dJson?: unknown
  assignmentMode?: unknown
  neighborViewMode?: string
  neighborRadiusRow?: unknown
  neighborRadiusCol?: unknown
  neighborNameMask?: string
  neighborFields?: unknown
  allowAttendeeHide?: boolean
  /** In the list of halls only */
  assignedSeatCount?: number
  totalSeatCount?: number
}

export interface SeatZone {
  id?: unknown
  name?: string
  color?: string
  neighborVisibilityOverride?: string
  bindChannelIds?: unknown
}

/** Who holds a seat. */
interface SeatGuest {
  id: string
  activityUserId: string
  contact: string
  unit: string
  mobile: string
  signTime: string
}

/** One seat, tidied: every field is there. Lengths in metres, x across the hall, y up, z away from the stage. */
export interface SeatSlot {
  id: string
  slotType: 'SEAT' | 'VIP_SEAT' | 'STAGE_SEAT' | 'DISABLED'
  /** By type or by zone */
  isVip: boolean
  zoneId: string
  zoneCode: string
  zoneName: string
  /** For people */
  displayLabel: string
  /** Printed numbers, "" for none */
  rowNo: string
  colNo: string
  seatNo: string
  tableNo: string
  posX: number
  posY: number
  posZ: number
  /** In radians; 0 faces the stage */
  rotationY: number
  occupied: boolean
  /** The holder has checked in */
  signed: boolean
  assignment: SeatGuest | null
}

type Sent = Record<string, unknown>

const text = (value: unknown) => String(value ?? '').trim()
const number = (value: unknown) => Number(value) || 0
const types = ['VIP_SEAT', 'STAGE_SEAT', 'DISABLED'] as const

function toSeatGuest(sent: Sent): SeatGuest {
  return {
    id: normalizeId(sent.id),
    activityUserId: normalizeId(sent.activityUserId),
    contact: text(sent.contact),
    unit: text(sent.unit),
    mobile: text(sent.mobile),
    signTime: text(sent.signTime),
  }
}

export function toSeatSlot(sent: Sent): SeatSlot {
  const guest = typeof sent.assignment === 'object' ? (sent.assignment as Sent | null) : null
  const type = text(sent.slotType).toUpperCase()
  return {
    id: normalizeId(sent.id) || normalizeId(sent.slotId),
    slotType: types.find((known) => known === type) ?? 'SEAT',
    isVip: isVipSlot(sent),
    zoneId: normalizeId(sent.zoneId),
    zoneCode: text(sent.zoneCode),
    zoneName: text(sent.zoneName),
    displayLabel: text(sent.effectiveLabel) || text(sent.displayLabel),
    rowNo: text(sent.rowNo),
    colNo: text(sent.colNo),
    seatNo: text(sent.seatNo),
    tableNo: text(sent.tableNo),
    // A hall without positions is drawn by its grid
    posX: number(sent.posX ?? sent.colIndex),
    posY: number(sent.posY),
    posZ: number(sent.posZ ?? sent.rowIndex),
    rotationY: number(sent.rotationY),
    occupied: Boolean(sent.occupied || guest),
    signed: Boolean(sent.signed || guest?.signed || Number(guest?.signType) === 1),
    assignment: guest && toSeatGuest(guest),
  }
}

const counters = ['assignedSeatCount', 'signedSeatCount', 'vipTotalCount', 'vipUnsignedCount'] as const

/** A hall with everybody in it. */
export function toSeatVenueDetail(sent: Sent) {
  const list = (value: unknown) => (Array.isArray(value) ? (value as Sent[]) : [])
  const stats = (sent.stats ?? {}) as Sent
  return {
    activity: (sent.activity ?? {}) as { name?: string },
    venue: (sent.venue ?? {}) as SeatVenue,
    zones: list(sent.zones) as SeatZone[],
    slots: list(sent.slots).map(toSeatSlot),
    /** By which guests register */
    channels: list(sent.channels).map(({ id, name }) => ({ id: normalizeId(id), name: text(name) })),
    stats: Object.fromEntries(counters.map((name) => [name, number(stats[name])])) as Record<
      (typeof counters)[number],
      number
    >,
  }
}
