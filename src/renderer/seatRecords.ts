import type { SeatVenue, SeatZone } from '@/services/api/seats.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { isVipSlot } from '@/services/tables/seats.ts'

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

const number = (value: unknown) => Number(value) || 0
const types = ['VIP_SEAT', 'STAGE_SEAT', 'DISABLED'] as const

function toSeatGuest(sent: Row): SeatGuest {
  return {
    id: normalizeId(sent.id),
    activityUserId: normalizeId(sent.activityUserId),
    contact: textOf(sent.contact),
    unit: textOf(sent.unit),
    mobile: textOf(sent.mobile),
    signTime: textOf(sent.signTime),
  }
}

export function toSeatSlot(sent: Row): SeatSlot {
  const guest = typeof sent.assignment === 'object' ? (sent.assignment as Row | null) : null
  const type = textOf(sent.slotType).toUpperCase()
  return {
    id: normalizeId(sent.id) || normalizeId(sent.slotId),
    slotType: types.find((known) => known === type) ?? 'SEAT',
    isVip: isVipSlot(sent),
    zoneId: normalizeId(sent.zoneId),
    zoneCode: textOf(sent.zoneCode),
    zoneName: textOf(sent.zoneName),
    displayLabel: textOf(sent.effectiveLabel) || textOf(sent.displayLabel),
    rowNo: textOf(sent.rowNo),
    colNo: textOf(sent.colNo),
    seatNo: textOf(sent.seatNo),
    tableNo: textOf(sent.tableNo),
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
export function toSeatVenueDetail(sent: Row) {
  const stats = (sent.stats ?? {}) as Row
  return {
    activity: (sent.activity ?? {}) as { name?: string },
    venue: (sent.venue ?? {}) as SeatVenue,
    zones: rowsOf(sent.zones) as SeatZone[],
    slots: rowsOf(sent.slots).map(toSeatSlot),
    /** By which guests register */
    channels: rowsOf(sent.channels).map(({ id, name }) => ({ id: normalizeId(id), name: textOf(name) })),
    stats: Object.fromEntries(counters.map((name) => [name, number(stats[name])])) as Record<
      (typeof counters)[number],
      number
    >,
  }
}
