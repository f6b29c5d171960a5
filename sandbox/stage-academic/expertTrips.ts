/*
 * Keeps the trips by which experts arrive and go home, seeds them for one activity and serves them
 * under one route family. Two further routes imitate ticket recognition: one returns a fixed
 * reading, the other writes it into the trips still lacking a number. A last route draws the
 * pictures whose addresses pictureOf makes, and the seeded trips use such a picture as their
 * ticket.
 */
import { FileReply, on, records, stamp } from '../core.ts'
import { experts, pictureOf, type Expert } from './experts.ts'
import { keep } from '../keep.ts'
import { tokenWrites } from '../settings.ts'

/** How experts come and go. */
export interface Trip {
  id: number
  activityId: string
  activityGuestId: string
  /** 1 comes, 2 goes home */
  doType: number
  inNumber: string
  /** The ticket */
  image: string
  /** 1 a car is sent, 2 on board, 3 there */
  shuttleStatus: number | null
  /**
   * Trips carry more than is typed here; notices.ts, for one, reads delayMinutes from them.
   */
  [field: string]: unknown
}

export const trips = records<Trip[]>(() => {
  // The name must belong to a seeded expert, because the lookup has no fallback. Fields in more
  // are spread last and win over the defaults, which is how each trip gets its real id in place of
  // 0.
  const trip = (name: string, inNumber: string, [from, until]: string[], more: object): Trip => ({
    id: 0,
    activityId: '1001',
    doType: 1,
    type: 1,
    inType: 0,
    isBuy: 1,
    price: 860,
    remarks: '',
    activityGuestId: String(experts.value.find((expert) => expert.name === name)!.id),
    inNumber,
    inDate: stamp(0, '00:00:00'),
    image: pictureOf(`${name} 行程单`),
    inStartPlace: '海岬机场',
    inEndPlace: '临江机场',
    inStartTerminal: 'T1',
    inEndTerminal: 'T2',
    inStartDate: stamp(0, from),
    inEndDate: stamp(0, until),
    shuttleStatus: null,
    ...more,
  })
  // Spread after the defaults, this turns an airport trip into one between stations and blanks the
  // terminals.
  const byTrain = {
    inType: 1,
    inStartPlace: '临江站',
    inEndPlace: '云杉南站',
    inStartTerminal: '',
    inEndTerminal: '',
  }
  return [
    trip('陈一诺', 'KN1203', ['06:20:00', '08:10:00'], {
      id: 71_001,
      shuttleStatus: 1,
      remarks: '需轮椅通道',
    }),
    trip('袁若琳', 'KN1187', ['05:40:00', '07:30:00'], { id: 71_002, shuttleStatus: 3 }),
    trip('唐嘉木', 'G7304', ['08:15:00', '09:40:00'], { id: 71_003, shuttleStatus: 2, ...byTrain }),
    trip('沈星河', 'G7304', ['08:15:00', '09:40:00'], { id: 71_004, shuttleStatus: 2, ...byTrain }),
    trip('许文博', 'KN1211', ['12:20:00', '14:05:00'], { id: 71_005 }),
    trip('苏晓棠', 'KN1215', ['12:35:00', '14:25:00'], { id: 71_006 }),
    trip('何景行', 'KN1217', ['12:20:00', '14:50:00'], {
      id: 71_007,
      delayMinutes: 40,
      flightStatus: '延误',
    }),
    trip('宋时雨', 'G7318', ['13:40:00', '15:05:00'], { id: 71_008, ...byTrain }),
    trip('苏晓棠', 'KN1224', ['18:10:00', '19:55:00'], {
      id: 71_009,
      doType: 2,
      inDate: stamp(2, '00:00:00'),
      inStartPlace: '临江机场',
      inStartTerminal: 'T2',
      inEndPlace: '海岬机场',
      inEndTerminal: 'T1',
      inStartDate: stamp(2, '18:10:00'),
      inEndDate: stamp(2, '19:55:00'),
      remarks: '会议结束后从宾馆出发',
    }),
  ]
})

/**
 * Both ids are compared as text, since an expert's id is a number and a trip holds it as a string.
 */
export const tripsOf = ({ id }: Expert) =>
  trips.value.filter(({ activityGuestId }) => String(activityGuestId) === String(id))

const family = '/activity/activityguesttrip'
keep(family, trips, { one: 'activityGuestTrip' }, tokenWrites(trips))

/** Whatever ticket it is given, it reads the same one. */
const read = () => ({
  inType: 0,
  inNumber: 'KN1208',
  inDate: stamp(0).slice(0, 10).replaceAll('-', '/'),
  inStartPlace: '海岬机场',
  inStartTerminal: 'T1',
  inEndPlace: '临江机场',
  inEndTerminal: 'T2',
  inStartDate: stamp(0, '14:20:00'),
  inEndDate: stamp(0, '16:05:00'),
  price: 920,
  isBuy: 1,
  summary: 'KN1208 · 海岬机场 → 临江机场',
})
on(`POST ${family}/recognizeTripImage`, () => ({ trip: read() }))
// Only trips of the activity that have a picture but no number are filled in. The reading sets
// inNumber, so a second call finds none of them again and reports 0.
on(`POST ${family}/batchRecognizePendingTrips`, ({ body }) => {
  const own = trips.value.filter(({ activityId }) => activityId === String(body.activityId))
  const unread = own.filter(({ image, inNumber }) => image && !inNumber)
  // read() runs once for each trip, so no two trips share an object. Its fields overwrite what the
  // trip had, while id, expert and picture stay.
  for (const trip of unread) Object.assign(trip, read())
  return { result: { successCount: unread.length, totalCount: unread.length } }
})

// A picture's address is open to everybody, as on an object storage
on(
  'GET /expert/picture/:words',
  (_call, words) => {
    // The words land inside markup, where a < or & would be read as a tag or an entity and spoil
    // the drawing.
    const text = `<text x="240" y="160" font-size="36" text-anchor="middle">${words!.replace(/[<&]/g, '')}</text>`
    const drawn = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="300"><rect width="480" height="300" fill="#e1e6ef"/>${text}</svg>`
    return new FileReply(`${words}.svg`, drawn, 'image/svg+xml')
  },
  { open: true },
)
