import type { SeatVenue, SeatZone } from '@/services/api/seats.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, firstText, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { toWords } from '@/services/format/search.ts'
import { isVipSlot } from '@/services/tables/seats.ts'

/** Who holds a seat. */
interface SeatGuest {
  id: string
  /** "" for a guest who is on no list */
  activityUserId: string
  contact: string
  unit: string
  office: string
  duties: string
  mobile: string
  /** By which they registered */
  channelName: string
  signNo: string
  signTime: string
  isManualGuest: boolean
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
  /** Nobody is moved from it, or to it, by accident. A free seat may be locked, too */
  isLocked: boolean
  /** Neighbours don't see who sits there */
  hideFromNeighbors: boolean
  assignment: SeatGuest | null
  /** What a search looks through */
  words: string
}

const number = (value: unknown) => Number(value) || 0
const types = ['VIP_SEAT', 'STAGE_SEAT', 'DISABLED'] as const

function toSeatGuest(sent: Row, slot: Row): SeatGuest {
  const contact = firstText(sent.contact, sent.manualName, slot.occupantName, slot.manualName)
  const activityUserId = normalizeId(sent.activityUserId)
  return {
    id: normalizeId(sent.id),
    activityUserId,
    contact,
    unit: firstText(sent.unit, sent.manualUnit, slot.occupantUnit, slot.manualUnit),
    duties: firstText(sent.duties, sent.job, sent.manualTitle),
    ...textsOf(sent, 'office', 'mobile', 'channelName', 'signNo', 'signTime'),
    isManualGuest: isOne(sent.isManualGuest) || (contact !== '' && !activityUserId),
  }
}

function seatLabel(sent: Row): string {
  const given = firstText(sent.effectiveLabel, sent.displayLabel, sent.seatCode)
  if (given) return given
  const [table, row, seat] = [sent.tableNo, sent.rowNo, sent.colNo].map(textOf)
  return table ? `${table}桌${textOf(sent.seatInTable)}座` : `${row || '-'}排${seat || '-'}座`
}

export function toSeatSlot(sent: Row): SeatSlot {
  const assignment = typeof sent.assignment === 'object' ? (sent.assignment as Row | null) : null
  const isNamed = firstText(sent.occupantName, sent.manualName) !== ''
  const type = textOf(sent.slotType).toUpperCase()
  const isPillar = type === 'DISABLED' // whoever sat there before
  const guest = !isPillar && (assignment || isNamed) ? toSeatGuest(assignment ?? {}, sent) : null
  const { effectiveLabel, displayLabel, seatCode, zoneName } = sent
  const label = seatLabel(sent)
  return {
    id: normalizeId(sent.id) || normalizeId(sent.slotId),
    slotType: types.find((known) => known === type) ?? 'SEAT',
    isVip: isVipSlot(sent),
    zoneId: normalizeId(sent.zoneId),
    zoneCode: textOf(sent.zoneCode),
    zoneName: textOf(zoneName),
    displayLabel: label,
    rowNo: textOf(sent.rowNo),
    colNo: textOf(sent.colNo),
    seatNo: textOf(sent.seatNo),
    tableNo: textOf(sent.tableNo),
    // A hall without positions is drawn by its grid
    posX: number(sent.posX ?? sent.colIndex),
    posY: number(sent.posY),
    posZ: number(sent.posZ ?? sent.rowIndex),
    rotationY: number(sent.rotationY),
    occupied: !isPillar && (isOne(sent.occupied) || guest !== null),
    signed:
      [sent.signed, assignment?.signed, assignment?.signType].some((flag) => isOne(flag)) ||
      !!guest?.signTime,
    isLocked: isOne(assignment?.isLocked ?? sent.isLocked),
    hideFromNeighbors: isOne(assignment?.hideFromNeighbors ?? sent.hideFromNeighbors),
    assignment: guest,
    words: toWords(
      effectiveLabel,
      displayLabel,
      seatCode,
      zoneName,
      label.replace(/(\D)0+(?=\d)/g, '$1'), // nobody types the 0 of 03
      guest?.contact,
      guest?.unit,
      guest?.mobile,
    ),
  }
}

/** Somebody who takes part, and the seat they have in the hall. */
export interface SeatAttendee {
  id: string
  /** "" for none */
  assignedSlotId: string
  assignedLabel: string
  contact: string
  mobile: string
  unit: string
  office: string
  duties: string
  channelName: string
  signed: boolean
  /** What a search looks through */
  words: string
}

function toSeatAttendee(sent: Row): SeatAttendee {
  const { contact, mobile, unit, office, duties, job, channelName } = sent
  return {
    id: normalizeId(sent.id),
    assignedSlotId: normalizeId(sent.assignedSlotId),
    ...textsOf(sent, 'assignedLabel', 'contact', 'mobile', 'unit', 'office', 'channelName'),
    duties: firstText(duties, job),
    signed: isOne(sent.signType),
    words: toWords(contact, mobile, unit, office, duties, job, channelName),
  }
}

const counters = [
  'assignedSeatCount',
  'lockedSeatCount',
  'signedSeatCount',
  'unsignedSeatCount',
  'vipTotalCount',
  'vipSignedCount',
  'vipUnsignedCount',
] as const

function toSeatStats(sent: Row, slots: SeatSlot[]) {
  const usable = slots.filter(({ slotType }) => slotType !== 'DISABLED').length
  return {
    totalSeatCount: countOf(sent.totalSeatCount, usable),
    ...(Object.fromEntries(counters.map((name) => [name, countOf(sent[name])])) as Record<
      (typeof counters)[number],
      number
    >),
  }
}

/** A hall with everybody in it. */
export function toSeatVenueDetail(sent: Row) {
  const slots = rowsOf(sent.slots).map(toSeatSlot)
  return {
    activity: (sent.activity ?? {}) as { name?: string },
    venue: (sent.venue ?? {}) as SeatVenue,
    zones: rowsOf(sent.zones) as SeatZone[],
    slots,
    attendees: rowsOf(sent.attendees).map(toSeatAttendee),
    /** By which guests register */
    channels: rowsOf(sent.channels)
      .map((row) => ({
        id: normalizeId(row.id),
        name: firstText(row.name, row.channelName) || '报名通道',
      }))
      .filter(({ id }) => id),
    /** Absent where the server doesn't count */
    stats: sent.stats ? toSeatStats(sent.stats as Row, slots) : undefined,
  }
}

export type SeatHall = ReturnType<typeof toSeatVenueDetail>
