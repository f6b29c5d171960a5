import { FileReply, on, paged, records, stamp, type Call } from '../core.ts'
import { attendees, placesOf } from '../world.ts'

/** Who has watched the broadcasts of conference 1001: a heartbeat every 20 seconds. */
const BEAT = 20
const HOUR = 3600

interface Watched {
  /** Of an attendee; null: nobody knows who it was */
  guest: number | null
  placeId: number
  seconds: number
  mock: boolean
}

const by = (from: number, to: number, placeId: number, hours: number, mocked = Infinity): Watched[] =>
  Array.from({ length: to - from + 1 }, (_, n) => ({
    guest: from + n,
    placeId,
    seconds: hours * HOUR,
    mock: from + n >= mocked,
  }))
const watched = records(() => [
  ...by(1, 1, 10_011, 8),
  ...by(2, 12, 10_011, 2),
  ...by(41, 45, 10_011, 1.5),
  ...by(13, 28, 10_012, 1, 27),
  ...by(29, 40, 10_012, 0.5),
  { guest: null, placeId: 10_011, seconds: 600, mock: false },
])

const hallName = (placeId: number) => placesOf('1001').find(({ id }) => id === placeId)?.name ?? ''
const guestOf = ({ guest }: Watched) => (guest === null ? undefined : attendees.value[guest - 1])

function found({ query }: Call) {
  const { activityId, placeId = '', contact = '', mobile = '', dataType = '0' } = query
  return activityId !== '1001'
    ? []
    : watched.value.filter(
        (one) =>
          (!placeId || String(one.placeId) === placeId) &&
          (dataType === '0' || (dataType === '2') === one.mock) &&
          (guestOf(one)?.contact ?? '').includes(contact) &&
          (guestOf(one)?.mobile ?? '').includes(mobile),
      )
}
/** Everybody began yesterday at nine. */
const beatTime = (n: number) => stamp(-1, undefined, new Date(new Date().setHours(9, 0, n * BEAT)))

const sum = (all: Watched[]) => all.reduce((total, { seconds }) => total + seconds, 0)

on('GET /place/placeactivityhourlog/analysis', (call) => {
  const all = found(call)
  const mocked = all.filter(({ mock }) => mock)
  const required = Number(call.query.requiredSeconds ?? 0)
  return {
    data: {
      metrics: {
        viewerCount: all.length,
        totalSeconds: sum(all),
        flowCount: sum(all) / BEAT,
        mockSeconds: sum(mocked),
        mockViewerCount: mocked.length,
        qualifiedRate: null,
        qualifiedCount: all.filter(({ seconds }) => seconds >= required).length,
      },
      placeComparison: [...new Set(all.map(({ placeId }) => placeId))].map((placeId) => {
        const own = all.filter((one) => one.placeId === placeId)
        return { placeName: hallName(placeId), viewerCount: own.length, totalSeconds: sum(own) }
      }),
    },
  }
})

on('GET /place/placeactivityhourlog/summaryPage', (call) =>
  paged(
    found(call).map((one) => {
      const guest = guestOf(one)
      return {
        activityUserId: guest?.id ?? null,
        contact: guest?.contact ?? null,
        mobile: guest?.mobile ?? null,
        unit: guest?.unit ?? null,
        channelSource: guest?.applyChannelName ?? null,
        placeNames: hallName(one.placeId),
        totalSeconds: one.seconds,
        flowCount: one.seconds / BEAT,
        mockSeconds: one.mock ? one.seconds : 0,
        hasMock: one.mock ? 1 : 0,
        firstWatchTime: beatTime(0),
        lastWatchTime: beatTime(one.seconds / BEAT - 1),
      }
    }),
    call.query,
  ),
)

on('GET /place/placeactivityhourlog/userDetail', (call) => {
  const all = found(call).filter((one) => String(guestOf(one)?.id) === call.query.activityUserId)
  const flowList = all.flatMap(({ placeId, seconds, mock }) =>
    Array.from({ length: seconds / BEAT }, (_, n) => ({
      id: placeId * 10_000 + n,
      placeId,
      placeName: hallName(placeId),
      count: BEAT,
      nowCount: BEAT * (n + 1),
      dataSource: mock ? 1 : 0,
      device: '手机',
      ipAddr: '10.0.0.8',
      createOn: beatTime(n),
    })),
  )
  return { data: { summary: { totalSeconds: sum(all), flowCount: flowList.length }, flowList } }
})

for (const file of ['export', 'exportFull'])
  on(`GET /place/placeactivityhourlog/${file}`, (call) => {
    const rows = found(call).map((one) => `${guestOf(one)?.contact ?? ''},${one.seconds}`)
    return new FileReply('学时.csv', rows.join('\n'), 'text/csv')
  })
