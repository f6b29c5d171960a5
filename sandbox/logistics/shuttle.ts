/*
 * Brings arriving experts together with cars. Arrivals are not stored but worked out anew from
 * experts and their trips on each call; those of today without a car are grouped by place, exit
 * and time, and a group becomes a run through dispatch. From then on bring carries the run's state
 * over to the trips and the vehicle, and the lists of waiting guests and idle cars are read back
 * from there. So a change of state has to go through bring, or the board, the suggestions and the
 * fleet disagree.
 */
import { on, paged, records, stamp } from '../core.ts'
import { expertOf, experts, hasDeclined } from '../stage-academic/experts.ts'
import { trips, tripsOf, type Trip } from '../stage-academic/expertTrips.ts'
import { notify } from '../ops-biz/sms.ts'
import { orders } from './hotelOrders.ts'
import { roomsIn } from './hotelRooms.ts'
import { keep, oneOf } from '../keep.ts'

/** How invited guests get from airport and station to their hotel: runs, the fleet, and who still waits for a car. */
const ANNUAL = '1001'
/**
 * Prefix of the routes below: vehicles, config, batch and dashboard hang under it.
 */
const family = '/activity/shuttle'

// ---------- The fleet ----------

interface Vehicle {
  id: number
  /**
   * Kept as text; lookups turn the asked id into a string before they compare.
   */
  activityId: string
  /** 0 idle, 1 on the road, 2 off duty */
  status: number
  /**
   * Compared with the number of guests as it is, so the driver's seat must not be counted in.
   */
  seatsCapacity: number
  [field: string]: unknown
}

/**
 * The states here have to fit the runs seeded below: 86_001 and 86_002 serve runs that are under
 * way and so start as 1. Nothing reconciles the two at the start, since bring works only when a
 * run changes.
 */
const vehicles = records<Vehicle[]>(() => {
  // The extra fields come last and so override the defaults, as with the coach's 45 seats in place
  // of 6.
  const vehicle = (n: number, driverName: string, status: number, more: object): Vehicle => ({
    id: 86_000 + n,
    activityId: ANNUAL,
    plateNumber: `云A1002${n}`,
    driverName,
    status,
    driverMobile: `1350000002${n}`,
    vehicleType: 1,
    seatsCapacity: 6,
    vehicleModel: '星途 V7 商务车',
    fleetName: '会务一号车队',
    remarks: '',
    insuranceNo: `YS-${2600 + n}`,
    ...more,
  })
  return [
    vehicle(1, '马师傅', 1, {}),
    vehicle(2, '丁师傅', 1, {}),
    vehicle(3, '高师傅', 0, { vehicleType: 4, seatsCapacity: 4, vehicleModel: '星途 E5 轿车' }),
    vehicle(4, '邱师傅', 0, { remarks: '熟悉临江机场 T2' }),
    vehicle(5, '郝师傅', 2, {
      vehicleType: 3,
      seatsCapacity: 45,
      vehicleModel: '远航 45 座大巴',
      fleetName: '云杉客运',
    }),
  ]
})
/**
 * Filters into a new array, so callers may sort the result without disturbing the order of the
 * fleet.
 */
const idle = (activityId: unknown) =>
  vehicles.value.filter((one) => one.activityId === String(activityId) && Number(one.status) === 0)

// The idle list is an extra route beside what keep does with the records. It uses the same idle
// test as preset and autoDispatchAll, so the page offers the cars that those would consider.
keep(
  `${family}/vehicle`,
  vehicles,
  { one: 'vehicle' },
  { 'GET /idleList': ({ query }) => ({ list: idle(query.activityId) }) },
)

// ---------- Who arrives today ----------

/** A trip; or what the expert's record says, as it was kept before there were trips */
interface Arrival {
  /**
   * Missing for arrivals read from the expert's own record. Such a guest counts as waiting but
   * can't be put on a run, because runs refer to guests by trip id.
   */
  tripId?: number
  guestId: number
  /**
   * An empty string when unknown, and so is the exit; groupsOf then treats guests without a known
   * place as being at the same one.
   */
  place: string
  exit: string
  /** Minutes since midnight */
  minuteOfDay: number
  /**
   * Derived from the name of the place, not from the kind of trip.
   */
  byAir: boolean
  /**
   * The trip's shuttleStatus as bring writes it: 0 without a car, 1 has a run, 2 on the way, 3
   * delivered.
   */
  status: number
  /**
   * What clients get to see. The fields outside it serve for grouping, sorting and filtering here.
   */
  passenger: Record<string, unknown>
}

/**
 * Flattens experts and trips into one list sorted by time of day. It holds every date and also
 * those who declined; arrivals narrows it down, while show needs it whole. The sort ignores the
 * date, so the order is chronological only within one day.
 */
function allArrivals(activityId: unknown): Arrival[] {
  return experts.value
    .filter((expert) => expert.activityId === String(activityId))
    .flatMap((expert) => {
      const own = tripsOf(expert)
      // Once an expert has trips, only those with doType 1 count, and without one the expert
      // yields no arrival at all. The old record is used only if there are no trips; its id is
      // cleared, because it is the expert's and would otherwise pass for a trip id.
      const ways = own.length ? own.filter(({ doType }) => doType === 1) : [{ ...expert, id: undefined }]
      return ways.map((way: Partial<Trip>) => {
        // Slashes become dashes so that the date can be compared with the start of stamp():
        // 2030/05/01 09:40:00 turns into 2030-05-01 09:40:00.
        const time = String(way.inEndDate ?? '').replaceAll('/', '-')
        // Position 11 is where the time begins after a ten-character date and a space. 09:40:00
        // gives 9 and 40, hence minute 580. Without a time the split leaves one empty string,
        // which counts as 0, so the arrival sorts to midnight.
        const [hour = 0, minute = 0] = time.slice(11).split(':').map(Number)
        const { id: tripId } = way
        const { id: guestId, name: guestName, mobile: guestMobile, unit, duties } = expert
        // A place ending in 站 is taken for a railway station and anything else for an airport, the
        // empty name included.
        const place = String(way.inEndPlace ?? '')
        const exit = String(way.inEndTerminal ?? '')
        return {
          tripId,
          guestId,
          place,
          exit,
          minuteOfDay: hour * 60 + minute,
          byAir: !place.endsWith('站'),
          status: Number(way.shuttleStatus ?? 0),
          passenger: {
            tripId,
            guestId,
            guestName,
            guestMobile,
            unit,
            duties,
            inNumber: way.inNumber,
            inEndDate: time,
            inEndTerminal: exit,
            delayMinutes: way.delayMinutes,
            flightStatus: way.flightStatus,
          },
        }
      })
    })
    .sort((a, b) => a.minuteOfDay - b.minuteOfDay)
}
/** Today, and of those who come */
const arrivals = (activityId: unknown) =>
  allArrivals(activityId).filter(
    ({ guestId, passenger }) =>
      String(passenger.inEndDate).startsWith(stamp().slice(0, 10)) && !hasDeclined(expertOf(guestId)!),
  )
/**
 * Status 0 covers both guests never assigned and those whose run was cancelled, since bring resets
 * the trip to null and allArrivals reads null as 0.
 */
const waitingFor = (activityId: unknown) => arrivals(activityId).filter(({ status }) => !status)
export const guestsWithoutCar = (activityId: string) => waitingFor(activityId).length

/** Arrivals at one exit share a car, from the first one on for as long as the window. */
function groupsOf(activityId: unknown, window: number) {
  // Relies on the arrivals coming sorted by time. With a window of 30, guests at minutes 600, 625
  // and 635 at one exit make two groups: 635 is 35 after the first, so it opens a new one, and a
  // guest at 640 then joins that.
  const groups: Arrival[][] = []
  for (const arrival of waitingFor(activityId)) {
    // Measured from the first of the group, not from the previous guest; otherwise a steady
    // trickle of arrivals would stretch a group without end and the first guest would wait for all
    // of them.
    const fits = ([first]: Arrival[]) =>
      first!.place === arrival.place &&
      first!.exit === arrival.exit &&
      arrival.minuteOfDay - first!.minuteOfDay <= window
    // Searches from the end, so that an arrival that fits two groups goes to the one opened last,
    // whose first guest has waited less.
    const group = groups.findLast(fits)
    if (group) group.push(arrival)
    else groups.push([arrival])
  }
  return groups
}

/**
 * Picks by size: up to 4 guests give type 4, 5 or 6 give type 1, 7 to 18 give type 2, and from 19
 * on type 3. The numbers are codes and not in order of size.
 */
const typeFor = (guests: number) => (guests > 18 ? 3 : guests > 6 ? 2 : guests > 4 ? 1 : 4)

/**
 * Needs a group with at least one arrival, as groupsOf makes them. Pickup is set to the time of
 * the last one, which is the latest because the group is in order of time, so nobody in it lands
 * after the car was due. The id combines first guest and size, and changes when another guest
 * joins.
 */
function suggestion(group: Arrival[]) {
  const [{ place, exit, guestId }] = group as [Arrival]
  const passengers = group.map(({ passenger }) => passenger)
  return {
    suggestionId: `sg-${guestId}-${group.length}`,
    hubName: place,
    terminalOrExit: exit,
    passengers,
    passengerCount: group.length,
    recommendedVehicleType: typeFor(group.length),
    scheduledPickupTime: passengers.at(-1)!.inEndDate,
    delayedCount: passengers.filter(({ delayMinutes }) => delayMinutes).length,
  }
}

// ---------- How the conference does it ----------

interface Strategy extends Record<string, unknown> {
  id: number
  activityId: string
}
const strategies = records<Strategy[]>(() => [
  {
    id: 87_001,
    activityId: ANNUAL,
    defaultHotelId: '5501',
    defaultHotelName: '云杉宾馆',
    vipPrivateCarEnabled: 1,
    clusterWindowMinutes: 45,
    autoNotifyDriver: 1,
    autoNotifyGuest: 0,
    pickupPointsJson: JSON.stringify({
      临江机场: { T2: { text: '到达层 8 号门外', position: [118.92, 32.07] } },
    }),
    greeterShift: 'A',
  },
])
/**
 * Undefined for an activity that has saved no strategy; callers bring their own fallbacks.
 */
const strategyOf = (activityId: unknown) =>
  strategies.value.find((one) => one.activityId === String(activityId))

on(`GET ${family}/config/info/:id`, (_call, id) => ({ config: strategyOf(id) ?? null }))
// One strategy per activity: a second save merges into the first, and fields that the body lacks
// keep their values. The old id is put back last, so that an id in the body can't replace it.
on(`POST ${family}/config/saveOrUpdate`, ({ body }) => {
  const known = strategyOf(body.activityId)
  if (known) Object.assign(known, body, { id: known.id })
  else strategies.value.push({ ...body, id: 87_001 + strategies.value.length } as Strategy)
})

/**
 * Looks up hub, then exit, in the strategy's JSON. An entry may be an object with a text or a
 * plain string: 临江机场 and T2 give 到达层 8 号门外. Unknown names give an empty string.
 */
function meetingPoint(activityId: unknown, hub: unknown, exit: unknown): string {
  try {
    // Without a strategy this parses the word "undefined", which throws and ends in the catch, the
    // same way as JSON that was typed wrongly.
    const point = JSON.parse(String(strategyOf(activityId)?.pickupPointsJson))?.[String(hub)]?.[String(exit)]
    return point?.text ?? point ?? ''
  } catch {
    return ''
  }
}

// ---------- Runs ----------

interface Run extends Record<string, unknown> {
  id: number
  activityId: string
  /** 1 waits, 2 is there, 3 on the way, 4 delivered, 5 cancelled */
  batchStatus: number
  /**
   * Must name a vehicle of the fleet for show to add plate and driver and for bring to change its
   * state.
   */
  vehicleId: number
  /**
   * The link to the guests. Emptied on cancelling, so that a later change to this run can't touch
   * trips that have moved to another.
   */
  tripIds: number[]
  /** Only its own record names the guests */
  isBrief?: boolean
}

/**
 * Run 2 is the brief one: the list omits its passengers and only its own record gives them. Run 4
 * is cancelled and therefore has no trips.
 */
const runs = records<Run[]>(() => {
  const run = (n: number, batchStatus: number, tripIds: number[], time: string, more: object): Run => ({
    id: 88_000 + n,
    activityId: ANNUAL,
    batchSn: `PC0${n}`,
    batchStatus,
    tripIds,
    vehicleId: 86_001,
    hubName: '临江机场',
    terminalOrExit: 'T2',
    pickupPoint: '到达层 8 号门外',
    destinationName: '云杉宾馆',
    scheduledPickupTime: stamp(0, time),
    taskToken: `drv-0${n}`,
    notifyDriverStatus: 1,
    notifyGuestStatus: 0,
    ...more,
  })
  return [
    run(1, 1, [71_001], '08:10:00', {}),
    run(2, 3, [71_003, 71_004], '09:40:00', {
      vehicleId: 86_002,
      hubName: '云杉南站',
      terminalOrExit: '',
      pickupPoint: '北出站口',
      isBrief: true,
    }),
    run(3, 4, [71_002], '07:30:00', { vehicleId: 86_003, notifyGuestStatus: 1 }),
    run(4, 5, [], '07:00:00', { vehicleId: 86_004, notifyDriverStatus: 0 }),
  ]
})
/**
 * States 1 to 3. It decides whether the vehicle is taken and what the board counts as active.
 */
const isUnderWay = ({ batchStatus }: Run) => batchStatus < 4

/** What a run's state means for its guests' trips */
const onTrips: Record<number, number | null> = { 1: 1, 2: 1, 3: 2, 4: 3, 5: null }

/**
 * Sets the state of the run, its trips and its vehicle together. Delivered (4) and cancelled (5)
 * both set the vehicle to 0, any earlier state to 1.
 */
function bring(run: Run, status: number) {
  run.batchStatus = status
  for (const trip of trips.value)
    if (run.tripIds.includes(Number(trip.id))) trip.shuttleStatus = onTrips[status]!
  // Number turns the boolean into the vehicle's codes: true is 1, on the road, and false is 0,
  // idle.
  const vehicle = vehicles.value.find(({ id }) => id === run.vehicleId)
  if (vehicle) vehicle.status = Number(isUnderWay(run))
  // Has to come after the loop above, which finds the trips to reset by these very ids.
  if (status === 5) run.tripIds = []
}

/**
 * Builds the answer for clients: trip ids are left out, vehicle and guests are looked up afresh,
 * so a changed driver or flight appears without touching the run. The count comes from the
 * arrivals found, not from the length of tripIds. If the vehicle is gone, plate and driver stay
 * undefined.
 */
function show({ tripIds, isBrief, vehicleId, ...run }: Run, isWhole = true) {
  const vehicle = vehicles.value.find(({ id }) => id === vehicleId)
  const { plateNumber, driverName, driverMobile } = vehicle ?? ({} as Partial<Vehicle>)
  // Whoever has declined since, too: else nobody sees for whom the car goes
  const guests = allArrivals(run.activityId).filter(({ tripId }) => tripId && tripIds.includes(tripId))
  return {
    ...run,
    vehicleId,
    plateNumber,
    driverName,
    driverMobile,
    passengerCount: guests.length,
    hasDelayedFlight: guests.some(({ passenger }) => passenger.delayMinutes),
    ...((isWhole || !isBrief) && { passengers: guests.map(({ passenger }) => passenger) }),
  }
}

/** 1: everybody has got the message, 2: somebody hasn't */
function tell(run: Run, toDriver: boolean, toGuests: boolean) {
  // Asks for the whole record, so that passengers are present even for a brief run.
  const { passengers = [], plateNumber, driverName, driverMobile = '' } = show(run)
  // Cuts hours and minutes out of the stamp: characters 11 to 15, such as 08:10.
  const time = String(run.scheduledPickupTime ?? '').slice(11, 16)
  const place = `${run.hubName ?? ''}${run.pickupPoint || run.terminalOrExit || ''}`
  const send = (mobile: unknown, words: string) =>
    notify(run.activityId, String(mobile), '接站用车通知', words) ? 1 : 2
  if (toDriver)
    run.notifyDriverStatus = send(
      driverMobile,
      `${driverName}，请于${time}在${place}接${passengers.length}位嘉宾，送至${run.destinationName}。`,
    )
  // The worst result wins: results 1, 2 and 1 are stored as 2. The leading 0 covers a run without
  // passengers, for which Math.max alone would give minus infinity.
  if (toGuests)
    run.notifyGuestStatus = Math.max(
      0,
      ...passengers.map(({ guestName, guestMobile }) =>
        send(
          guestMobile,
          `${guestName}老师，${driverName}（${driverMobile}，${plateNumber}）${time}在${place}接您。`,
        ),
      ),
    )
}

/**
 * The one way a run is made after the start, by hand or automatically. It finds the vehicle first,
 * then stores the run, marks trips and vehicle, and sends messages last, because tell reads the
 * finished record.
 */
function dispatch(fields: Record<string, unknown>, tripIds: unknown[], vehicleId: unknown) {
  const vehicle = oneOf(vehicles.value, vehicleId, '车辆不存在或已删除')
  // Ids follow the length of the list, which works because cancelled runs stay in it: after the
  // four seeded ones comes 88_005 with PC05.
  const n = runs.value.length + 1
  // The caller's fields come first, so that id, activity, state and trips set here win over
  // anything of that name in a request.
  const made: Run = {
    ...fields,
    id: 88_000 + n,
    activityId: vehicle.activityId,
    batchSn: `PC0${n}`,
    taskToken: `drv-0${n}`,
    tripIds: tripIds.map(Number),
    vehicleId: vehicle.id,
    batchStatus: 1,
  }
  runs.value.unshift(made)
  bring(made, 1)
  // Only a literal true sends; a missing flag sends nothing and leaves the run's notify status
  // unset.
  tell(made, fields.sendSmsToDriver === true, fields.sendSmsToGuests === true)
  return show(made)
}

/**
 * One entry per trip, so an expert with two of the trips appears twice. Trips whose expert can't
 * be found drop out through the empty array.
 */
const guestsOn = (tripIds: unknown[]) =>
  trips.value
    .filter(({ id }) => tripIds.map(Number).includes(Number(id)))
    .flatMap(({ activityGuestId }) => expertOf(activityGuestId) ?? [])

/** Where they sleep */
function destinationOf(activityId: unknown, tripIds: unknown[]) {
  // Rooms are matched by mobile number over the orders of all hotels.
  const stays = guestsOn(tripIds).flatMap(({ mobile }) =>
    orders.value.flatMap((order) => roomsIn(order, mobile)),
  )
  // Guests in the same hotel name it once; several hotels are joined into one destination. Without
  // any room the strategy's default hotel is used, and without that a general wording.
  const hotels = [...new Set(stays.map(({ hotelName }) => hotelName))]
  return {
    destinationName: hotels.join('、') || strategyOf(activityId)?.defaultHotelName || '会场酒店',
    destinationNote: hotels.length ? '按专家分房的酒店送达' : '专家尚未分房，按默认签约酒店送达',
  }
}

const ofRuns = `${family}/batch`
// Passes false for the whole record, so that brief runs come without their passengers here.
on(`GET ${ofRuns}/list`, ({ query }) =>
  paged(
    runs.value.filter(({ activityId }) => activityId === query.activityId).map((run) => show(run, false)),
    query,
  ),
)
on(`GET ${ofRuns}/info/:id`, (_call, id) => ({ batch: show(oneOf(runs.value, id)) }))
on(`POST ${ofRuns}/updateStatus`, ({ body }) =>
  bring(oneOf(runs.value, body.batchId), Number(body.newStatus)),
)
// Cancelling keeps the run in the list; its guests count as waiting again and its car as idle.
on(`POST ${ofRuns}/cancel/:id`, (_call, id) => bring(oneOf(runs.value, id), 5))
on(`POST ${ofRuns}/resendNotify`, ({ body: { batchId, notifyDriver, notifyGuests } }) => {
  tell(oneOf(runs.value, batchId), notifyDriver, notifyGuests)
})

// Proposes values for the dispatch form and changes nothing; another dispatch may take the
// recommended car in the meantime.
on(`POST ${ofRuns}/preset`, ({ body: { activityId, tripIds, hubName, terminalOrExit } }) => {
  const strategy = strategyOf(activityId)
  // The tightest fit among idle cars: with 4 and 6 seats free, three guests get the car with 4 and
  // five the one with 6. For seven nothing fits, and the recommendation is left out.
  const smallest = idle(activityId)
    .filter(({ seatsCapacity }) => seatsCapacity >= tripIds.length)
    .sort((a, b) => a.seatsCapacity - b.seatsCapacity)[0]
  const chairs = guestsOn(tripIds).filter(({ categoryId }) => categoryId === 41)
  return {
    preset: {
      ...destinationOf(activityId, tripIds),
      pickupPoint: meetingPoint(activityId, hubName, terminalOrExit),
      ...(smallest && {
        recommendedVehicleId: smallest.id,
        recommendedVehicleReason: `空闲车辆中座位数最贴合本组 ${tripIds.length} 人`,
      }),
      isVipBatch: Number(!!strategy?.vipPrivateCarEnabled && chairs.length > 0),
      vipReason: chairs.length ? `${chairs[0]!.name}为大会主席，建议安排专属车辆` : '',
      sendSmsToDriver: strategy?.autoNotifyDriver ?? 1,
      sendSmsToGuests: strategy?.autoNotifyGuest ?? 1,
    },
  }
})
on(`POST ${ofRuns}/dispatch`, ({ body: { tripIds, vehicleId, ...fields } }) => ({
  batch: dispatch(fields, tripIds, vehicleId),
}))
// Groups are served in order of their first arrival. Each dispatch marks its car as taken before
// the next group looks for one, so idle has to be asked again within the loop.
on(`POST ${ofRuns}/autoDispatchAll`, ({ body: { activityId } }) => {
  const groups = groupsOf(activityId, Number(strategyOf(activityId)?.clusterWindowMinutes ?? 30))
  const batches = groups.flatMap((group) => {
    // Guests without a trip are left out here, so the seats needed can be fewer than the group has
    // members.
    const tripIds = group.flatMap(({ tripId }) => tripId ?? [])
    // Takes the first car in the fleet's order that is big enough, not the smallest as preset
    // does.
    const vehicle = idle(activityId).find(({ seatsCapacity }) => seatsCapacity >= tripIds.length)
    // The group is skipped and its guests go on waiting; a later, smaller group may still get a
    // car.
    if (!tripIds.length || !vehicle) return []
    const { destinationName } = destinationOf(activityId, tripIds)
    // The suggestion's passenger list is blanked so that the run doesn't store a copy that ages;
    // show adds the current one to each answer.
    return dispatch({ ...suggestion(group), passengers: undefined, destinationName }, tripIds, vehicle.id)
  })
  return { dispatchedCount: batches.length, batches }
})

// ---------- The board ----------

const board = `${family}/dashboard`
on(`GET ${board}/overview`, ({ query: { activityId } }) => {
  const guests = arrivals(activityId)
  // Delivered guests (3) no longer count, however late their flight was.
  const late = guests.filter(({ status, passenger }) => status < 3 && passenger.delayMinutes)
  return {
    data: {
      totalArrivingGuests: guests.filter(({ status }) => status < 3).length,
      pendingDispatchGuestCount: waitingFor(activityId).length,
      idleVehicles: idle(activityId).length,
      totalVehicles: vehicles.value.filter((one) => one.activityId === activityId).length,
      activeBatchCount: runs.value.filter((run) => run.activityId === activityId && isUnderWay(run)).length,
      delayedFlightCount: late.length,
      delayedFlights: late.map(({ passenger, place }) => ({ ...passenger, hubName: place })),
    },
  }
})
// The window comes from the request here, while autoDispatchAll takes it from the strategy, so the
// groups shown and those dispatched can differ.
on(`GET ${board}/suggestions`, ({ query: { activityId, timeWindowMinutes = '30' } }) => ({
  list: groupsOf(activityId, Number(timeWindowMinutes)).map(suggestion),
}))
// Counts today's arrivals by full hour from 6 to 23, in two rows with 18 entries each, in step
// with the labels. Minute 580 falls under 09:00; arrivals before six appear in neither row.
on(`GET ${board}/heatmap`, ({ query: { activityId } }) => {
  const hours = Array.from({ length: 18 }, (_, n) => n + 6)
  const guests = arrivals(activityId)
  const count = (byAir: boolean) =>
    hours.map(
      (hour) =>
        guests.filter((one) => one.byAir === byAir && Math.floor(one.minuteOfDay / 60) === hour).length,
    )
  return {
    data: {
      timeLabels: hours.map((hour) => `${String(hour).padStart(2, '0')}:00`),
      airportArrivals: count(true),
      trainArrivals: count(false),
    },
  }
})
