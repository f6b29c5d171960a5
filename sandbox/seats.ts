/*
 * Keeps the seating halls, each with its venue settings, zones and seats, and answers the calls
 * that list, change, create and export them. A hall is built by makeHall from the places that
 * placeSeats lays out. A seat stores only the id of its guest; name, arrival and statistics are
 * worked out for each reply by slotOf and detailOf, so they follow the attendee and check-in
 * records without being updated here.
 */
import { arrivalOf } from './checkin.ts'
import { FileReply, on, records, type Call } from './core.ts'
import { oneOf } from './keep.ts'
import { placeSeats, type HallTemplate, type PlacedSeat } from './placeSeats.ts'
import { activities, attendees, channels } from './world.ts'

/** Seating halls of the demo conference, and who sits where. */
interface Seat extends PlacedSeat {
  id: number
  /**
   * Refers to a zone of the same hall. Zone names are looked up through it, so it must match one
   * of that hall's zones.
   */
  zoneId: number
  /** `activityUserId`; 0 for an empty seat */
  guest: number
}

interface Zone {
  id: number
  code: string
  name: string
  color: string
  neighborVisibilityOverride: string
  bindChannelIds: string[]
}

interface Hall {
  id: number
  activityId: string
  /** As the calls send and answer it */
  venue: Record<string, unknown> & { status: number }
  zones: Zone[]
  seats: Seat[]
}

/**
 * Needs an entry for each zoneCode a layout can produce: makeHall unpacks the entry unchecked and
 * would throw on an unknown code.
 */
const zoneLooks: Record<string, [name: string, color: string]> = {
  A: ['A区', '#2563EB'],
  B: ['B区', '#D97706'],
  C: ['C区', '#059669'],
  VIP: ['VIP区', '#C82333'],
  STAGE: ['主席台', '#7C3AED'],
}

/**
 * Derives ids from the hall's id, so that halls don't collide: hall 9002 has zones from 90020 and
 * seats from 90,020,000. That leaves room for ten zones and 10,000 seats before the next hall's
 * range begins. A caller may give another firstSeat, as the opening hall does.
 */
function makeHall(
  id: number,
  activityId: string,
  venue: Record<string, unknown>,
  layoutConfig: Record<string, unknown>,
  places: PlacedSeat[],
  firstSeat = id * 10_000,
): Hall {
  // The set keeps the order of first appearance, so the order of the seats decides which zone gets
  // which id.
  const codes = [...new Set(places.map(({ zoneCode }) => zoneCode))]
  const zones = codes.map((code, index) => {
    const [name, color] = zoneLooks[code]!
    return {
      id: id * 10 + index,
      ...{ code, name, color, neighborVisibilityOverride: 'INHERIT', bindChannelIds: [] },
    }
  })
  const seats = places.map((place, index) => ({
    ...place,
    id: firstSeat + index,
    zoneId: zones.find(({ code }) => code === place.zoneCode)!.id,
    guest: 0,
  }))
  return {
    id,
    activityId,
    venue: { status: 0, placeId: 0, neighborViewMode: 'NONE', ...venue, layoutConfig },
    zones,
    seats,
  }
}

/** Every attendee sits where their badge says. */
function openingHall(): Hall {
  const template = {
    layoutType: 'THEATER',
    numberingRule: 'LEFT_TO_RIGHT',
    rows: 6,
    cols: 10,
    tierStep: 0.12,
  }
  const { seats, layoutConfig } = placeSeats(template)
  // Seat and attendee are paired by position: the VIP type is read from the attendee at the same
  // index who is seated below. Indexes 0 to 29 fall in zone A, the rest in B; row 2, column 5 in A
  // reads A区2排05座.
  const places = seats.map((seat, index): PlacedSeat => {
    const zoneCode = index < 30 ? 'A' : 'B'
    const label = `${zoneCode}区${seat.rowNo}排${String(seat.colNo).padStart(2, '0')}座`
    const slotType = attendees.value[index]?.vip ? 'VIP_SEAT' : 'SEAT'
    return { ...seat, zoneCode, slotType, displayLabel: label }
  })
  const venue = { name: '开幕式主会场', layoutType: 'THEATER', status: 1, placeId: 10011 }
  const hall = makeHall(9001, '1001', venue, layoutConfig, places, 5001)
  // There must be at least as many seats as attendees, here 60, since a missing seat would throw.
  // Seats left over keep guest 0.
  attendees.value.forEach(({ id }, index) => (hall.seats[index]!.guest = id))
  return hall
}

function dinnerHall(): Hall {
  const { seats, layoutConfig } = placeSeats({ layoutType: 'BANQUET', tableCount: 4, tablesPerRow: 2 })
  const theme3dJson = JSON.stringify({ carpetColor: '#166534' })
  const venue = { name: '答谢晚宴圆桌厅', layoutType: 'BANQUET', theme3dJson }
  return makeHall(9002, '1001', venue, layoutConfig, seats)
}

const halls = records(() => [openingHall(), dinnerHall()])

const hallOf = (id: unknown) => oneOf(halls.value, id, '排座厅不存在或已删除')

/** Where somebody sits */
export function seatOf(guest: number) {
  // The first hall that has the guest wins, in the order of the list. Pass a real attendee id: 0
  // marks an empty seat and would find one.
  for (const { venue, zones, seats } of halls.value) {
    const seat = seats.find((one) => one.guest === guest)
    const zoneName = zones.find(({ id }) => id === seat?.zoneId)?.name
    if (seat) return { venueName: venue.name, displayLabel: seat.displayLabel, zoneName }
  }
  return undefined
}

// ---------- Replies ----------

function slotOf({ guest, ...seat }: Seat, { venue, zones }: Hall) {
  // A guest id that no longer matches an attendee counts as an empty seat, with no assignment in
  // the reply.
  const holder = attendees.value.find(({ id }) => id === guest)
  const arrival = arrivalOf(guest, venue.placeId)
  const signed = Boolean(arrival)
  return {
    ...seat,
    zoneName: zones.find(({ id }) => id === seat.zoneId)?.name,
    occupied: Boolean(holder),
    signed,
    assignment: holder && {
      id: holder.id,
      activityUserId: holder.id,
      contact: holder.contact,
      unit: holder.unit,
      mobile: holder.mobile,
      signed,
      signType: signed ? 1 : 0,
      signTime: arrival?.signTime,
    },
  }
}

function detailOf(hall: Hall) {
  const { id, activityId, venue, zones, seats } = hall
  const slots = seats.map((seat) => slotOf(seat, hall))
  const assigned = slots.filter(({ occupied }) => occupied)
  // Any type other than SEAT counts as VIP, so a new slot type would enter these figures and the
  // export as well.
  const vips = assigned.filter(({ slotType }) => slotType !== 'SEAT')
  const here = (some: typeof slots) => some.filter(({ signed }) => signed).length
  // Free and unsigned are what remains: 60 seats with 40 assigned and 25 signed give 20 free and
  // 15 unsigned.
  return {
    activity: activities.value.find((one) => one.id === activityId),
    venue: { id, ...venue },
    zones,
    slots,
    channels: activityId === '1001' ? channels : [],
    stats: {
      totalSeatCount: slots.length,
      assignedSeatCount: assigned.length,
      freeSeatCount: slots.length - assigned.length,
      signedSeatCount: here(assigned),
      unsignedSeatCount: assigned.length - here(assigned),
      vipTotalCount: vips.length,
      vipSignedCount: here(vips),
      vipUnsignedCount: vips.length - here(vips),
    },
  }
}

// ---------- Calls ----------

on('GET /seat/manage/venues', ({ query }) => ({
  list: halls.value
    .filter(({ activityId }) => activityId === query.activityId)
    .map(({ id, venue, seats }) => ({
      id,
      ...venue,
      totalSeatCount: seats.length,
      assignedSeatCount: seats.filter(({ guest }) => guest).length,
    })),
}))

on('GET /seat/manage/venue/:id/detail', (_call, id) => ({ data: detailOf(hallOf(id)) }))

/** Part of the layout; everything else belongs to the hall itself */
const rules = [
  ...['assignmentMode', 'exactSeatForVip', 'rosterVerifyMode', 'claimWechatOnRosterSign'],
  ...['outOfRosterPolicy', 'outOfRosterMessage'],
]
const pick = (body: Call['body'], wanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(body).filter(([name]) => wanted(name)))

on('POST /seat/manage/venue/updateConfig', ({ body: { venueId, ...body } }) => {
  const { venue } = hallOf(venueId)
  // The order matters: the venue fields go in first, so if the body brings a layoutConfig of its
  // own, the rules are merged into that one and not overwritten by it. Fields that aren't sent
  // stay as they were.
  Object.assign(
    venue,
    pick(body, (name) => !rules.includes(name)),
  )
  venue.layoutConfig = {
    ...(venue.layoutConfig as object),
    ...pick(body, (name) => rules.includes(name)),
  }
})

on('POST /seat/manage/zone/save', ({ body: { venueId, zoneId, ...changes } }) => {
  // The zone is sought within the named hall only. Seats refer to it by id, so a new name shows on
  // all its seats in the next reply.
  Object.assign(oneOf(hallOf(venueId).zones, zoneId, '分区不存在'), changes)
})

on('POST /seat/manage/venue/createFromTemplate', ({ body }) => {
  const { name, activityId, placeId, layoutType, assignmentMode, exactSeatForVip } = body
  const { seats, layoutConfig } = placeSeats(body as HallTemplate)
  // One above the highest id: after 9001 and 9002 comes 9003. This relies on the list not being
  // empty, as Math.max of nothing is -Infinity.
  const id = Math.max(...halls.value.map((hall) => hall.id)) + 1
  const layout = { ...layoutConfig, assignmentMode, exactSeatForVip }
  halls.value.push(
    makeHall(id, String(activityId), { name, layoutType, placeId: placeId ?? 0 }, layout, seats),
  )
  return { data: detailOf(hallOf(id)) }
})

on('GET /seat/manage/exportUnarrivedVip', ({ query }) => {
  // Empty seats have no assignment and drop out through the empty array. If nobody is outstanding,
  // the file holds just the header row.
  const lines = detailOf(hallOf(query.venueId))
    .slots.filter(({ slotType, signed }) => slotType !== 'SEAT' && !signed)
    .flatMap(({ displayLabel, assignment }) =>
      assignment ? [`${assignment.contact},${assignment.mobile},${displayLabel}`] : [],
    )
  return new FileReply('unarrivedVip.csv', ['姓名,手机,座位', ...lines].join('\n'), 'text/csv')
})
