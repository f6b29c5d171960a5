/*
 * Gathers lateness from runs, car pools and the overview into one list of alerts with the same
 * shape. Each source has its own converter, and they share a key that names the trip where there
 * is one. The sources are joined in a fixed order and then thinned by key, so that order decides
 * which alert survives.
 */
import { formatShortDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import { delayLabel, placeOf, type Group, type Overview, type Passenger, type Run } from './shuttleRecords.ts'

/** Somebody comes late, or a whole run does. */
export interface DelayAlert {
  key: string
  /** Where the guest shows */
  runId?: string
  groupId?: string
  guestName: string
  flightNo: string
  delayText: string
  contextText: string
  /** Who can be called about it */
  mobile: string
}

interface Known {
  runs: readonly Run[]
  groups: readonly Group[]
  overview?: Overview
  passengersOf: (run: Run) => readonly Passenger[]
}

/**
 * The prefix keeps trip 7 apart from a guest whose id is 7.
 */
const keyOf = (tripId: string, other: string) => (tripId ? `trip ${tripId}` : other)
const ofGuest = ({ tripId, guestId, guestName, inNumber, delay }: Passenger) => ({
  key: keyOf(tripId, guestId || guestName),
  guestName,
  flightNo: inNumber,
  delayText: delay,
})
const isDelayed = ({ delay }: Passenger) => delay !== ''

function ofRun(run: Run, passengers: readonly Passenger[]): DelayAlert[] {
  const driver = `司机 ${run.driverName || '待指派'}`
  const time = formatShortDateTime(run.scheduledPickupTime)
  const late = passengers.filter(isDelayed)
  // The run itself is reported only when none of its passengers is known to be late; otherwise the
  // guests' own alerts stand for it.
  if (!late.length && run.isLate)
    return [
      {
        key: `run ${run.id}`,
        runId: run.id,
        mobile: run.driverMobile,
        guestName: `${run.hubName || '接驳车次'} ${run.batchSn}`.trim(),
        flightNo: run.plateNumber,
        delayText: '车次延误',
        contextText: `${driver} · 预计接客 ${time || '-'}`,
      },
    ]
  return late.map((guest) => ({
    ...ofGuest(guest),
    runId: run.id,
    mobile: guest.guestMobile || run.driverMobile,
    contextText: `车次 ${run.batchSn || run.hubName} · ${driver} · ${time || '-'}`,
  }))
}

const ofGroup = (group: Group): DelayAlert[] =>
  group.passengers.filter(isDelayed).map((guest) => ({
    ...ofGuest(guest),
    groupId: group.id,
    mobile: guest.guestMobile,
    contextText: `待派车拼车组 · ${placeOf(group)}`,
  }))

const ofOverview = ({ delayed }: Overview): DelayAlert[] =>
  delayed.map((row) => {
    // Without a trip id the flight number becomes the key, so two such rows for one flight end up
    // as one alert.
    const flightNo = textOf(row.flightNo) || textOf(row.inNumber)
    return {
      key: keyOf(normalizeId(row.tripId), flightNo || textOf(row.guestName)),
      guestName: textOf(row.guestName) || '嘉宾',
      flightNo,
      delayText: delayLabel(row),
      contextText: textOf(row.hubName) || textOf(row.remark) || '航班延误请核查行程',
      mobile: textOf(row.guestMobile) || textOf(row.mobile),
    }
  })

/** One warning a trip, however many records tell of it: the first names what can be done. */
export function delayAlerts({ runs, groups, overview, passengersOf }: Known): DelayAlert[] {
  // Runs come first because their alerts carry a `runId`, groups next with a `groupId`; overview
  // rows have neither. A cancelled run is skipped, but its guests can still appear through the
  // other two sources.
  const alerts = [
    ...runs.filter(({ isCancelled }) => !isCancelled).flatMap((run) => ofRun(run, passengersOf(run))),
    ...groups.flatMap(ofGroup),
    ...(overview ? ofOverview(overview) : []),
  ]
  const seen = new Set<string>()
  // `add` returns the set, which is truthy, so the first alert with a key is remembered and kept
  // in one step.
  return alerts.filter(({ key }) => !seen.has(key) && seen.add(key))
}
