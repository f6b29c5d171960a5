/*
 * Reports viewing time by guest, by hall and by single beat. Conference 1001 has its own seeded
 * records; for the others they are derived from course progress on each request. Every report
 * filters these records first and then sums or groups them. Beats are not stored but computed from
 * a record's start and length, so the totals, the times and the detailed flow agree.
 */
import { FileReply, on, paged, records, stamp, type Call } from '../core.ts'
import { guestOf } from '../ops-biz/applyOrders.ts'
import { finds } from '../keep.ts'
import { coursesSeen } from './training.ts'
import { placesOf } from '../world.ts'

/** Who has watched how long: a heartbeat every 20 seconds. */
const ANNUAL = '1001'
/**
 * In seconds. Both the number of beats and their times depend on it.
 */
const BEAT = 20
const HOUR = 3600

interface Watched {
  /** `activityUserId`; null: nobody knows who it was */
  guest: number | null
  placeId: number
  seconds: number
  mock: boolean
  /**
   * The start of the viewing; beat n is placed n times 20 seconds after it.
   */
  began: Date
}

const yesterday = () => new Date(stamp(-1, '09:00:00'))
/**
 * Both ends are included, and guests from number `mocked` on are marked as mock. The call with 13,
 * 28 and 27 makes guests 5013 to 5028, of whom 5027 and 5028 are mock. The default of Infinity
 * marks nobody.
 */
const by = (from: number, to: number, placeId: number, hours: number, mocked = Infinity): Watched[] =>
  Array.from({ length: to - from + 1 }, (_, n) => ({
    guest: 5000 + from + n,
    placeId,
    seconds: hours * HOUR,
    mock: from + n >= mocked,
    began: yesterday(),
  }))
/** The broadcasts of conference 1001 */
const watched = records(() => [
  ...by(1, 1, 10_011, 8),
  ...by(2, 12, 10_011, 2),
  ...by(41, 45, 10_011, 1.5),
  ...by(13, 28, 10_012, 1, 27),
  ...by(29, 40, 10_012, 0.5),
  { guest: null, placeId: 10_011, seconds: 600, mock: false, began: yesterday() },
])

/** Of all others, the recorded courses tell. */
const watchedIn = (activityId = ''): Watched[] =>
  activityId === ANNUAL
    ? watched.value
    : coursesSeen(activityId).map((seen) => ({
        ...seen,
        mock: false,
        began: new Date(new Date(seen.until).getTime() - seen.seconds * 1000),
      }))

function found({ query }: Call) {
  // `dataType` "0" takes all records, "2" only mock ones, and any other value only real ones.
  const { activityId, placeId = '', contact, mobile, dataType = '0' } = query
  return watchedIn(activityId).filter(
    (one) =>
      (!placeId || String(one.placeId) === placeId) &&
      (dataType === '0' || (dataType === '2') === one.mock) &&
      finds(contact, guestOf(one.guest)?.contact) &&
      finds(mobile, guestOf(one.guest)?.mobile),
  )
}

const beatTime = ({ began }: Watched, n: number) =>
  stamp(0, undefined, new Date(began.getTime() + n * BEAT * 1000))
/**
 * Rounds up, so a started beat counts: 50 seconds are 3 beats.
 */
const beatsOf = ({ seconds }: Watched) => Math.ceil(seconds / BEAT)

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)
const secondsOf = (all: Watched[]) => sum(all.map(({ seconds }) => seconds))
/** What each of them watched */
const byGuest = (all: Watched[]) =>
  [...new Set(all.map(({ guest }) => guest))].map((guest) => all.filter((one) => one.guest === guest))

const hallName = (activityId = '', placeId: number) =>
  placesOf(activityId).find(({ id }) => id === placeId)?.name ?? ''
/**
 * In the order in which the halls first appear in the records.
 */
const hallsIn = (all: Watched[]) => [...new Set(all.map(({ placeId }) => placeId))]

on('GET /place/placeactivityhourlog/analysis', (call) => {
  const all = found(call)
  const mocked = all.filter(({ mock }) => mock)
  // Without a requirement this is 0, and everybody in the result counts as qualified.
  const required = Number(call.query.requiredSeconds ?? 0)
  return {
    data: {
      metrics: {
        viewerCount: byGuest(all).length,
        totalSeconds: secondsOf(all),
        flowCount: sum(all.map(beatsOf)),
        mockSeconds: secondsOf(mocked),
        mockViewerCount: byGuest(mocked).length,
        qualifiedRate: null,
        qualifiedCount: byGuest(all).filter((own) => secondsOf(own) >= required).length,
      },
      placeComparison: hallsIn(all).map((placeId) => {
        // Grouped within the filtered records, so the comparison follows the same filters as the
        // metrics. A guest seen in two halls counts once in each.
        const own = all.filter((one) => one.placeId === placeId)
        const placeName = hallName(call.query.activityId, placeId)
        return { placeName, viewerCount: byGuest(own).length, totalSeconds: secondsOf(own) }
      }),
    },
  }
})

on('GET /place/placeactivityhourlog/summaryPage', (call) =>
  paged(
    byGuest(found(call)).map((own) => {
      // Groups are built from existing records, so there is a first one, and it stands for the
      // guest of the whole group. For unidentified viewers the personal fields become null.
      const guest = guestOf(own[0]!.guest)
      const mocked = own.filter(({ mock }) => mock)
      return {
        activityUserId: guest?.id ?? null,
        contact: guest?.contact ?? null,
        mobile: guest?.mobile ?? null,
        unit: guest?.unit ?? null,
        channelSource: guest?.applyChannelName ?? null,
        placeNames: hallsIn(own)
          .map((placeId) => hallName(call.query.activityId, placeId))
          .join('、'),
        totalSeconds: secondsOf(own),
        flowCount: sum(own.map(beatsOf)),
        mockSeconds: secondsOf(mocked),
        hasMock: Number(mocked.length > 0),
        firstWatchTime: own.map((one) => beatTime(one, 0)).sort()[0],
        lastWatchTime: own
          .map((one) => beatTime(one, beatsOf(one) - 1))
          .sort()
          .at(-1),
      }
    }),
    call.query,
  ),
)

on('GET /place/placeactivityhourlog/userDetail', (call) => {
  // Compared as text, because the query holds a string and the record a number or null.
  const all = found(call).filter(({ guest }) => String(guest) === call.query.activityUserId)
  // A record of 50 seconds gives counts of 20, 20 and 10 and running totals of 20, 40 and 50. Ids
  // stay unique as long as no record reaches 10000 beats; eight hours are 1440.
  const flowList = all.flatMap((one, part) =>
    Array.from({ length: beatsOf(one) }, (_, n) => ({
      id: part * 10_000 + n,
      placeId: one.placeId,
      placeName: hallName(call.query.activityId, one.placeId),
      count: Math.min(BEAT, one.seconds - n * BEAT),
      nowCount: Math.min(BEAT * (n + 1), one.seconds),
      dataSource: one.mock ? 1 : 0,
      device: '手机',
      ipAddr: '10.0.0.8',
      createOn: beatTime(one, n),
    })),
  )
  return { data: { summary: { totalSeconds: secondsOf(all), flowCount: flowList.length }, flowList } }
})

// Both paths give the same file: one line for each guest with the seconds summed over all halls,
// and an empty name where the guest is unknown.
for (const file of ['export', 'exportFull'])
  on(`GET /place/placeactivityhourlog/${file}`, (call) => {
    const rows = byGuest(found(call)).map(
      (own) => `${guestOf(own[0]!.guest)?.contact ?? ''},${secondsOf(own)}`,
    )
    return new FileReply('学时.csv', rows.join('\n'), 'text/csv')
  })
