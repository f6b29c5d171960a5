/*
 * Serves the seating screens: reading halls, changing their settings, and putting guests on seats
 * one by one, in groups or automatically. Handlers look up the hall first and then change its
 * seats in place, mostly through `seatDown` and `vacate` from `halls.ts`. For reading, `detailOf`
 * joins seats with guests and arrivals into slots, and both the detail reply and the exports are
 * drawn from it. Locks are kept per seat, and each handler decides for itself what a lock
 * prevents.
 */
import { guestOf, guestsOf, orderOf } from '../ops-biz/applyOrders.ts'
import { arrivalOf, arrivalsAt } from '../onsite/checkin.ts'
import { FileReply, on, Refusal, type Call } from '../core.ts'
import { addHall, hallOf, halls, isFree, isTaken, seatDown, vacate, type Hall, type Seat } from './halls.ts'
import { oneOf } from '../keep.ts'
import { placeSeats, type HallTemplate } from './placeSeats.ts'
import { activities, channels } from '../world.ts'

// ---------- Replies ----------

type Arrivals = ReturnType<typeof arrivalsAt>

/**
 * Describes who sits on a seat, or gives `undefined` if nobody does. A manually entered person
 * comes first and takes the seat's own id, as there is no guest record; without one, no arrival
 * can be found either, so `signed` is false.
 */
function assignmentOf({ id, guest, manual, isLocked, hideFromNeighbors }: Seat, arrivals: Arrivals) {
  const flags = { isLocked, hideFromNeighbors }
  if (manual) return { id, ...manual, isManualGuest: true, signed: false, ...flags }
  const holder = guestOf(guest)
  // A seat whose guest can't be found is shown as unoccupied.
  if (!holder) return undefined
  const arrival = arrivals.get(holder.id)
  return {
    id: holder.id,
    activityUserId: holder.id,
    contact: holder.contact,
    unit: holder.unit,
    mobile: holder.mobile,
    channelName: holder.applyChannelName,
    signNo: holder.signNo,
    signed: Boolean(arrival),
    signType: arrival ? 1 : 0,
    signTime: arrival?.signTime,
    ...flags,
  }
}

function slotOf(seat: Seat, { zones }: Hall, arrivals: Arrivals) {
  // Takes `guest` and `manual` out of the reply; they reach the client in resolved form, as
  // `assignment`.
  const { guest: _, manual: __, ...place } = seat
  const assignment = assignmentOf(seat, arrivals)
  return {
    ...place,
    zoneName: zones.find(({ id }) => id === seat.zoneId)?.name,
    occupied: Boolean(assignment),
    signed: Boolean(assignment?.signed),
    assignment,
  }
}

function attendeesOf({ activityId, seats }: Hall) {
  // Looks seats up by guest id, so each attendee needs no search through the hall. Empty seats
  // share the key `undefined`, which no attendee's id asks for. If a guest had two seats, the
  // later one would be shown.
  const places = new Map(seats.map((seat) => [seat.guest, seat]))
  return guestsOf(activityId).map(({ id, contact, mobile, unit, applyChannelName }) => ({
    id,
    contact,
    mobile,
    unit,
    channelName: applyChannelName,
    signType: arrivalOf(id) ? 1 : 0,
    assignedSlotId: places.get(id)?.id,
    assignedLabel: places.get(id)?.displayLabel,
  }))
}

function detailOf(hall: Hall) {
  const { id, activityId, venue, zones, seats } = hall
  const arrivals = arrivalsAt(activityId, venue.placeId)
  const slots = seats.map((seat) => slotOf(seat, hall, arrivals))
  // Disabled seats are still sent in `slots`, but none of the figures below include them.
  const usable = slots.filter(({ slotType }) => slotType !== 'DISABLED')
  const assigned = usable.filter(({ occupied }) => occupied)
  // Anything but an ordinary seat counts, stage seats included, and only if somebody sits there:
  // `vipTotalCount` is a number of people, not of places.
  const vips = assigned.filter(({ slotType }) => slotType !== 'SEAT')
  const here = (some: typeof slots) => some.filter(({ signed }) => signed).length
  return {
    activity: activities.value.find((one) => one.id === activityId),
    venue: { id, ...venue },
    zones,
    slots,
    attendees: attendeesOf(hall),
    channels: channels.value.filter((one) => one.activityId === activityId),
    stats: {
      totalSeatCount: usable.length,
      assignedSeatCount: assigned.length,
      freeSeatCount: usable.length - assigned.length,
      lockedSeatCount: usable.filter(({ isLocked }) => isLocked).length,
      signedSeatCount: here(assigned),
      unsignedSeatCount: assigned.length - here(assigned),
      vipTotalCount: vips.length,
      vipSignedCount: here(vips),
      vipUnsignedCount: vips.length - here(vips),
    },
  }
}

// ---------- Halls ----------

on('GET /seat/manage/venues', ({ query }) => ({
  list: halls.value
    .filter(({ activityId }) => activityId === query.activityId)
    .map(({ id, venue, seats }) => ({
      id,
      ...venue,
      totalSeatCount: seats.filter(({ slotType }) => slotType !== 'DISABLED').length,
      assignedSeatCount: seats.filter(isTaken).length,
    })),
}))

on('GET /seat/manage/venue/:id/detail', (_call, id) => ({ data: detailOf(hallOf(id)) }))

/** Part of the layout; everything else belongs to the hall itself */
const rules = [
  'assignmentMode',
  'exactSeatForVip',
  'rosterVerifyMode',
  'claimWechatOnRosterSign',
  'outOfRosterPolicy',
  'outOfRosterMessage',
]
/**
 * Selects the body's entries by name; a name that wasn't sent doesn't appear, so a partial update
 * leaves the other settings as they are.
 */
const pick = (body: Call['body'], wanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(body).filter(([name]) => wanted(name)))

// `venueId` is taken off first, so that it isn't written into the hall. The rest is divided by
// `rules`: names listed there go into the layout, the others onto the venue.
on('POST /seat/manage/venue/updateConfig', ({ body: { venueId, ...body } }) => {
  const { venue } = hallOf(venueId)
  Object.assign(
    venue,
    pick(body, (name) => !rules.includes(name)),
  )
  // Merged into the present layout rather than replacing it, or its geometry, such as the tables
  // or section anchors, would be lost.
  venue.layoutConfig = {
    ...(venue.layoutConfig as object),
    ...pick(body, (name) => rules.includes(name)),
  }
})

// Both ids serve the lookup only; what is left of the body is copied onto the zone.
on('POST /seat/manage/zone/save', ({ body: { venueId, zoneId, ...changes } }) => {
  Object.assign(oneOf(hallOf(venueId).zones, zoneId, '分区不存在'), changes)
})

on('POST /seat/manage/venue/createFromTemplate', ({ body }) => {
  const { name, activityId, placeId = 0, layoutType, assignmentMode, exactSeatForVip } = body
  // The same body names the hall and serves as its template; `placeSeats` reads just the fields it
  // knows.
  const { seats, layoutConfig } = placeSeats(body as HallTemplate)
  const layout = { ...layoutConfig, assignmentMode, exactSeatForVip }
  return { data: detailOf(addHall(activityId, { name, layoutType, placeId }, layout, seats)) }
})

on('POST /seat/manage/venue/delete/:id', (_call, id) => {
  const hall = hallOf(id)
  // A hall with status 1 is published and has to be taken back before it can go. Nothing has been
  // removed when this is thrown.
  if (hall.venue.status === 1) throw new Refusal('已发布的排座厅不能删除')
  halls.value.splice(halls.value.indexOf(hall), 1)
})

// ---------- Seats ----------

function seatsOf({ body }: Call) {
  const { seats } = hallOf(body.venueId)
  // Resolves the whole list before the caller changes anything.
  return (body.slotIds as unknown[]).map((id) => oneOf(seats, id, '座位不存在'))
}

/** A guest on a list, or one who is on none. */
function sitterOf({ activityUserId, manualName, manualUnit, manualTitle }: Call['body']) {
  // A typed-in name wins over an `activityUserId`. The result carries either `manual` or `guest`,
  // ready to be spread into what `seatDown` takes.
  if (manualName) return { manual: { manualName, manualUnit, manualTitle } }
  const guest = guestOf(activityUserId)
  if (!guest) throw new Refusal('参会人不存在')
  return { guest: guest.id }
}

on('POST /seat/manage/assign', ({ body }) => {
  const hall = hallOf(body.venueId)
  const { isLocked = false, hideFromNeighbors = false } = body
  seatDown(hall, oneOf(hall.seats, body.slotId, '座位不存在'), {
    ...sitterOf(body),
    isLocked,
    hideFromNeighbors,
  })
})

on('POST /seat/manage/swap', ({ body }) => {
  const { seats } = hallOf(body.venueId)
  const [from, to] = [body.fromSlotId, body.toSlotId].map((id) => oneOf(seats, id, '座位不存在')) as [
    Seat,
    Seat,
  ]
  // One locked side is enough to stop the swap, and the check comes before either seat changes.
  if (from.isLocked || to.isLocked) throw new Refusal('座位已锁定，请先解锁')
  // Just what belongs to the person moves; number, zone, position and lock stay with the seat. The
  // keys are copied even when undefined, so a swap with an empty seat really empties the other
  // one.
  const sitter = ({ guest, manual, hideFromNeighbors }: Seat) => ({ guest, manual, hideFromNeighbors })
  // Saved before `from` is overwritten, otherwise both seats would end up with the sitter of `to`.
  const before = sitter(from)
  Object.assign(from, sitter(to))
  Object.assign(to, before)
})

on('POST /seat/manage/unassign', (call) => {
  // Empty seats are left out, so `removedCount` is the number of people who lost a seat. Locked
  // ones stay unless `includeLocked` is set.
  const left = seatsOf(call).filter((seat) => isTaken(seat) && (call.body.includeLocked || !seat.isLocked))
  left.forEach(vacate)
  return { removedCount: left.length }
})

// Two routes with one handler that differ only in the flag they set. `value` is written as sent,
// so the same route locks and unlocks, and the count covers seats that already had that value.
for (const [path, flag] of Object.entries({ batchLock: 'isLocked', batchHide: 'hideFromNeighbors' }))
  on(`POST /seat/manage/${path}`, (call) => {
    const seats = seatsOf(call)
    seats.forEach((seat) => Object.assign(seat, { [flag]: call.body.value }))
    return { affectedCount: seats.length }
  })

on('POST /seat/manage/slot/batchUpdate', (call) => {
  const { venueId, slotType, zoneId } = call.body
  // Without a `zoneId` this stays falsy and the zones are left alone.
  const zone = zoneId && oneOf(hallOf(venueId).zones, zoneId, '分区不存在')
  for (const seat of seatsOf(call)) {
    // Id and code are stored together on the seat and have to change together.
    if (zone) Object.assign(seat, { zoneId: zone.id, zoneCode: zone.code })
    // Whoever sits there is taken off before the seat is disabled, so that nobody remains on a
    // place that the figures leave out.
    if (slotType === 'DISABLED') vacate(seat)
    if (slotType) seat.slotType = slotType
  }
})

// ---------- Many people at once ----------

/** As many as fit sit down, locked seats last; whoever sits there already stays. */
on('POST /seat/manage/assignGroup', ({ body }) => {
  const hall = hallOf(body.venueId)
  const { tableNo, zoneId, isLocked, hideFromNeighbors, activityUserIds = [] } = body
  // A table number takes precedence over a zone. The zone id is compared as text, so it has to
  // arrive as a string, while `tableNo` must have the type the seats use.
  const group = hall.seats.filter((seat) =>
    tableNo ? seat.tableNo === tableNo : `${seat.zoneId}` === zoneId,
  )
  const sitters = body.manualName
    ? [sitterOf(body)]
    : (activityUserIds as string[]).map((activityUserId) => sitterOf({ activityUserId }))
  // Leaves out guests who already sit in this group, so sending the same list twice doesn't seat
  // them again. Manual people have no id to compare and always count as coming.
  const coming = sitters.filter(({ guest }) => !guest || !group.some((seat) => seat.guest === guest))
  // `false` becomes 0 and `true` 1, which puts unlocked seats first; the sort is stable and
  // otherwise keeps the hall's order.
  const free = group.filter(isFree).sort((a, b) => Number(a.isLocked) - Number(b.isLocked))
  // Refuses only when no seat at all is free. With 3 free seats and 5 people coming, the first
  // three sit down and the other two are passed over without an error.
  if (coming.length && !free.length) throw new Refusal('该组已满员')
  for (const [n, seat] of free.entries()) {
    if (!coming[n]) break
    // A seat that was locked before stays locked, whatever the request says.
    seatDown(hall, seat, { ...coming[n], isLocked: isLocked || seat.isLocked, hideFromNeighbors })
  }
  const targetLabel = tableNo ? `${tableNo}号桌` : oneOf(hall.zones, zoneId).name
  return { result: { targetLabel, remainingCapacity: group.filter(isFree).length } }
})

on('POST /seat/manage/autoAssign', ({ body }) => {
  const hall = hallOf(body.venueId)
  const { overwriteUnlocked, groupByUnitAndProxy, onlyValidApplied, filterChannelIds, dryRun } = body
  // Stage seats, disabled seats and locked ones are not filled automatically.
  const open = ({ slotType, isLocked }: Seat) => !isLocked && ['SEAT', 'VIP_SEAT'].includes(slotType)
  const places = hall.seats.filter((seat) => open(seat) && (overwriteUnlocked || !isTaken(seat)))
  // Guests on seats that this run won't touch. Without `overwriteUnlocked` these are all who are
  // seated; with it, those on locked, stage or disabled seats. They are left out of `coming`, or
  // they would get a second seat.
  const staying = new Set(hall.seats.filter((seat) => !places.includes(seat)).map(({ guest }) => guest))
  const wanted = guestsOf(hall.activityId)
    .filter((guest) => !onlyValidApplied || orderOf(guest)?.status !== 0)
    .filter(({ channelId }) => !filterChannelIds || filterChannelIds.includes(String(channelId)))
  const coming = wanted.filter(({ id }) => !staying.has(id))
  // Brings people of one unit next to each other in the queue; as seats are taken in hall order,
  // they tend to end up close together.
  if (groupByUnitAndProxy) coming.sort((a, b) => a.unit.localeCompare(b.unit))
  const planned = coming.slice(0, places.length)
  // Whoever sits in a VIP's seat is missed like one: others get those last
  const left = [...places]
  const taken = planned.map(({ vip }) => {
    // Takes the first remaining seat of the guest's kind. If there is none, -1 becomes 0 and the
    // first seat of the other kind is used. With places VIP, S1, S2 and the guests ordinary, VIP,
    // ordinary, they get S1, VIP and S2. `left` can't run out, as `planned` is no longer than
    // `places`.
    const fitting = left.findIndex(({ slotType }) => (slotType === 'VIP_SEAT') === vip)
    return left.splice(Math.max(0, fitting), 1)[0]!
  })
  // Everything up to here only plans, so a dry run reports the same figures without moving
  // anybody.
  if (!dryRun) {
    // All places are emptied before the first guest sits down; done one at a time, it could remove
    // somebody who has just been seated.
    if (overwriteUnlocked) places.forEach(vacate)
    planned.forEach(({ id }, n) => seatDown(hall, taken[n]!, { guest: id }))
  }
  return {
    result: {
      dryRun,
      plannedAssignCount: planned.length,
      lockedPreservedCount: hall.seats.filter(({ isLocked }) => isLocked).length,
      alreadySeatedSkippedCount: wanted.length - coming.length,
      unassignedCount: coming.length - planned.length,
      zoneSummary: hall.zones
        .map(({ id, name }) => ({
          zoneId: id,
          zoneName: name,
          assignedCount: taken.filter(({ zoneId }) => zoneId === id).length,
        }))
        .filter(({ assignedCount }) => assignedCount),
    },
  }
})

// ---------- Exports ----------

const exports: Record<string, (slot: ReturnType<typeof slotOf>) => boolean> = {
  // Each key is also the route and the file name, and its function decides which slots become
  // lines. The last one includes occupied stage seats, since it takes any type but `SEAT`.
  exportExcel: () => true,
  exportPlacards: ({ occupied }) => occupied,
  exportUnarrivedVip: ({ occupied, slotType, signed }) => occupied && slotType !== 'SEAT' && !signed,
}
for (const [name, wanted] of Object.entries(exports))
  on(`GET /seat/manage/${name}`, ({ query }) => {
    const lines = detailOf(hallOf(query.venueId))
      .slots.filter(wanted)
      .map(({ displayLabel, assignment }) => {
        // Spreading an absent assignment gives an empty object, so an empty seat keeps its line
        // with two blank cells: ",,3排5座". Manual people have `manualName` instead of `contact`,
        // hence the fallback.
        const { contact, manualName, mobile } = { ...assignment } as Record<string, string | undefined>
        return [contact ?? manualName, mobile, displayLabel].join()
      })
    return new FileReply(`${name}.csv`, ['姓名,手机,座位', ...lines].join('\n'), 'text/csv')
  })
