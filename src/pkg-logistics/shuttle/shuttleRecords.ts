/*
 * Converts loosely typed backend rows into runs, passengers, vehicles, groups and overview
 * figures, with defaults filled in, so that other code needn't deal with missing fields or mixed
 * flags. The exported types are derived from the converters, so a changed field shows up wherever
 * it is used. Lateness is worked out once during conversion and then read from `delay` or
 * `isLate`. Status codes are kept as numbers and looked up in tables that supply labels, tones and
 * next steps.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'

/** Runs, their guests, car pools and the fleet, tidied where they arrive, and what their codes are called. */

// ---------- Who is late ----------

/** Flags come as true, 1 or a text */
const isSet = (flag: unknown) => !['', '0', 'false'].includes(textOf(flag))
/**
 * The texts are joined so that one test covers them all, in English or Chinese and in any case.
 */
const isSaidLate = (...texts: unknown[]) => /delay|延误|晚点/i.test(texts.map(textOf).join(' '))

/**
 * One sign of lateness is enough: a flag, minutes above 0 or a telling word. A flag of "0" or
 * "false" doesn't rule out the others.
 */
const isLate = (row: Row) =>
  isSet(row.isDelayed) ||
  isSet(row.delayed) ||
  countOf(row.delayMinutes) > 0 ||
  isSaidLate(row.flightStatus, row.tripStatus, row.statusText, row.remarks, row.remark)

/**
 * Minutes are preferred: 40 gives "延误 40 分". A status is quoted only if it says so in Chinese, so
 * "DELAYED" gets the general label.
 */
export function delayLabel(row: Row): string {
  const minutes = countOf(row.delayMinutes)
  if (minutes) return `延误 ${minutes} 分`
  const status = textOf(row.flightStatus)
  return /延误|晚点/.test(status) ? status : '航班延误'
}

// ---------- Guests ----------

export type Passenger = ReturnType<typeof toPassenger>

const toPassenger = (row: Row) => ({
  ...textsOf(row, 'guestMobile', 'inNumber', 'inEndTerminal'),
  guestName: textOf(row.guestName) || '嘉宾',
  /** Without one, nobody can be put into a run */
  tripId: normalizeId(row.tripId),
  guestId: normalizeId(row.guestId),
  from: textOf(row.unit) || textOf(row.duties),
  arrival: textOf(row.inEndDate) || textOf(row.inDate),
  /** "" when on time */
  delay: isLate(row) ? delayLabel(row) : '',
})

/**
 * The trim removes the gap left when either part is empty.
 */
export const placeOf = ({ hubName, terminalOrExit }: { hubName: string; terminalOrExit: string }) =>
  `${hubName} ${terminalOrExit}`.trim()

// ---------- Runs ----------

interface RunState extends Lamp {
  /** Where it goes from here; only what goes on can be cancelled */
  next?: number
}

/**
 * Must stay the position of the cancelled entry in `runStates`.
 */
const CANCELLED = 5
/**
 * The position in the list is the status code, so an entry put in the middle would shift the codes
 * after it. States 0 and 1 both lead to 2; the last two have no `next` because they are final.
 */
const runStates: RunState[] = [
  { label: '待调度', tone: 'slate', next: 2 },
  { label: '待出发', tone: 'warn', next: 2 },
  { label: '已就位', tone: 'warn', next: 3 },
  { label: '已上车在途', tone: 'info', next: 4 },
  { label: '已送达', tone: 'ok' },
  { label: '已取消', tone: 'slate' },
]
/**
 * An unknown code has no `next`, so neither cancelling nor advancing is offered for it.
 */
export const runState = (status: number): RunState => runStates[status] ?? { label: '待调度', tone: 'slate' }

/**
 * `batchStatus` is compared as text first, so a 0 in it still wins over `status`. With both
 * missing, the empty text turns into 0; negative codes are raised to 0.
 */
export const statusOf = (row: Row) => Math.max(0, Number(textOf(row.batchStatus) || textOf(row.status)))

type Notice = { text: string; tone: Tone }
/**
 * The keys 1 and 2 are matched as text, so a number and its text form give the same result.
 * Anything else, even a missing status, reads as not sent.
 */
const noticeOf = (whom: string, status: unknown, [sent, failed]: [string, string]): Notice => {
  const endings: Record<string, [string, Tone]> = { 1: [sent, 'ok'], 2: [failed, 'danger'] }
  const [ending, tone] = endings[textOf(status)] ?? ['未发', 'slate']
  return { text: `${whom}短信: ${ending}`, tone }
}

export type Run = ReturnType<typeof toRun>

/**
 * `isLate` is judged from the run's own fields and doesn't look at the passengers; `ofRun` in the
 * delays weighs the two against each other.
 */
export const toRun = (row: Row) => ({
  ...textsOf(row, 'batchSn', 'hubName', 'terminalOrExit', 'pickupPoint', 'destinationName'),
  ...textsOf(row, 'scheduledPickupTime', 'driverName', 'driverMobile', 'plateNumber'),
  id: normalizeId(row.id),
  status: statusOf(row),
  isCancelled: statusOf(row) === CANCELLED,
  /** What its driver signs in with */
  token: textOf(row.taskToken) || textOf(row.signCode),
  /** Whatever it can be found by */
  codes: [row.taskToken, row.signCode, row.batchSn, row.id].map(textOf).filter(Boolean),
  passengerCount: countOf(row.passengerCount),
  /** A list may leave them out */
  passengers: rowsOf(row.passengers).map(toPassenger),
  isLate:
    isSet(row.hasDelayedFlight) ||
    isSet(row.isDelayed) ||
    countOf(row.delayedCount) > 0 ||
    isSaidLate(row.flightStatus, row.remarks),
  notices: [
    noticeOf('司机', row.notifyDriverStatus, ['已发', '发送失败']),
    noticeOf('嘉宾', row.notifyGuestStatus, ['已全发', '部分失败']),
  ],
})

export const runActionLabels = {
  link: '转发司机任务链',
  code: '司机码',
  resend: '补发短信',
  cancel: '取消车次',
  advance: '推进状态',
}
export type RunAction = keyof typeof runActionLabels

/** What this user may do with a run; the last one is the next step. */
export function runActions({ status, isCancelled }: Run, mayDispatch: boolean): RunAction[] {
  // Cancelled runs offer nothing, not even the link. A delivered run, status 4, still offers the
  // link, the code and resending to those who may dispatch.
  if (isCancelled) return []
  if (!mayDispatch) return ['link', 'code']
  return ['link', 'code', 'resend', ...(runState(status).next ? (['cancel', 'advance'] as const) : [])]
}

export const notifyModes = [
  { label: '同时发司机和嘉宾', notifyDriver: true, notifyGuests: true },
  { label: '仅发司机', notifyDriver: true, notifyGuests: false },
  { label: '仅发嘉宾', notifyDriver: false, notifyGuests: true },
]
export type NotifyMode = (typeof notifyModes)[number]

// ---------- The fleet ----------

export const vehicleTypes = [
  { value: 1, label: '7座商务', seats: 6 },
  { value: 2, label: '中巴/考斯特', seats: 18 },
  { value: 3, label: '大巴', seats: 45 },
  { value: 4, label: '5座轿车', seats: 4 },
]
/**
 * The type is converted first, so 2 and "2" both find the entry.
 */
const vehicleTypeLabel = (type: unknown) =>
  vehicleTypes.find(({ value }) => value === Number(type))?.label ?? '接驳车'

/**
 * Each `value` must equal its position, because `vehicleStatus` looks entries up by index.
 */
export const vehicleStatuses: { value: number; label: string; short: string; tone: Tone }[] = [
  { value: 0, label: '空闲就绪', short: '空闲就绪', tone: 'ok' },
  { value: 1, label: '任务执行中', short: '任务中', tone: 'info' },
  { value: 2, label: '休整/下线', short: '休整/下线', tone: 'slate' },
]
export const vehicleStatus = (status: number): { short: string; tone: Tone } =>
  vehicleStatuses[status] ?? { short: '可用', tone: 'slate' }

export type Vehicle = ReturnType<typeof toVehicle>

/**
 * Status falls back to 0, the idle state, which is what `bestVehicle` looks for first.
 */
export const toVehicle = (row: Row) => ({
  ...textsOf(row, 'driverName', 'driverMobile', 'vehicleModel', 'fleetName', 'remarks'),
  id: normalizeId(row.id),
  plateNumber: textOf(row.plateNumber),
  typeLabel: vehicleTypeLabel(row.vehicleType),
  seats: countOf(row.seatsCapacity),
  status: toNumberOr(row.status, 0),
})

/**
 * An empty `status` lets every vehicle through, while "0" is a non-empty text and really filters
 * for the idle ones.
 */
export function filterVehicles(vehicles: readonly Vehicle[], status: string, keyword: string) {
  return vehicles.filter(
    (one) =>
      (!status || String(one.status) === status) &&
      finds(keyword, one.plateNumber, one.driverName, one.driverMobile, one.vehicleModel, one.fleetName),
  )
}

// ---------- Car pools ----------

export type Group = ReturnType<typeof toGroup>

/**
 * The server's head count wins; without one, or with 0, the listed passengers are counted. A group
 * is late as soon as one passenger is, even if the row itself doesn't say so.
 */
export function toGroup(row: Row) {
  const passengers = rowsOf(row.passengers).map(toPassenger)
  return {
    ...textsOf(row, 'hubName', 'terminalOrExit', 'scheduledPickupTime', 'destinationName', 'pickupPoint'),
    id: normalizeId(row.suggestionId),
    passengers,
    passengerCount: countOf(row.passengerCount) || passengers.length,
    vehicleLabel: textOf(row.recommendedVehicleTypeName) || vehicleTypeLabel(row.recommendedVehicleType),
    shuttleType: toNumberOr(row.shuttleType, 1),
    isLate:
      isSet(row.hasDelayedFlight) || countOf(row.delayedCount) > 0 || passengers.some(({ delay }) => delay),
  }
}

/**
 * An empty array vanishes in `flatMap`, so passengers without a trip are dropped in the same pass.
 */
export const tripIdsOf = ({ passengers }: Pick<Group, 'passengers'>) =>
  passengers.flatMap(({ tripId }) => tripId || [])

// ---------- The figures ----------

export type Overview = ReturnType<typeof toOverview>

/**
 * `delayed` keeps the raw rows, unlike the counts beside it; the delay alerts read their fields
 * themselves.
 */
export const toOverview = (row: Row) => ({
  arriving: countOf(row.totalArrivingGuests),
  waiting: countOf(row.pendingDispatchGuestCount),
  idleVehicles: countOf(row.idleVehicles),
  vehicles: countOf(row.totalVehicles),
  active: countOf(row.activeBatchCount),
  delayedCount: countOf(row.delayedFlightCount),
  delayed: rowsOf(row.delayedFlights),
})
