/*
 * Derives an activity's notices from the experts' answers, trips and signatures, and serves them
 * with counts and two routes that mark them as read. Small builders turn an expert or a trip into
 * the body of a notice; the seeding then adds id, time and read mark by position. After that the
 * notices are records of their own, and only the read mark is changed here.
 */
import { on, paged, records, stamp } from '../core.ts'
import { experts, type Expert } from './experts.ts'
import { trips, type Trip } from './expertTrips.ts'
import { matching } from '../keep.ts'

/** What organisers are told: all of it follows from what the invited experts did. */
interface Notice {
  id: number
  activityId: string
  read: 0 | 1
  createOn: string
  [field: string]: unknown
}

const ANNUAL = '1001'
const KEPT = 45
const UNREAD = 24

const by = ({ name: operatorName }: Expert) => ({ operatorName, operatorType: 'guest' })
/**
 * detail is a JSON string here but an object in the other two builders, so whoever reads it must
 * take both.
 */
const answered = (expert: Expert) => ({
  ...by(expert),
  ...(expert.isAttend
    ? { name: '专家确认参会', type: '1', action: 'confirm' }
    : { name: '专家婉拒邀请', type: '1', action: 'reject' }),
  detail: JSON.stringify({ isAttend: { old: null, new: expert.isAttend ? '参会' : '不参会' } }),
})
const signed = (expert: Expert) => ({
  ...by(expert),
  name: '劳务信息已签字',
  type: '5',
  action: 'sign',
  detail: { id: expert.id, serviceFee: expert.serviceFee, isSign: true },
})
/**
 * Adds a delay to an arrival: 14:50 and 40 minutes give 15:30.
 */
const later = (time: unknown, minutes: unknown) =>
  stamp(0, undefined, new Date(Date.parse(String(time)) + Number(minutes) * 60_000))
/**
 * The trip's expert must still exist, since the lookup has no fallback. Only a delayed trip shows
 * an old and a new arrival time; others carry a single value.
 */
const travels = ({ activityGuestId, inNumber, inEndPlace, inEndDate, delayMinutes }: Trip) => ({
  ...by(experts.value.find(({ id }) => String(id) === activityGuestId)!),
  name: '专家填报抵达行程',
  type: '2',
  action: 'fill',
  detail: {
    changes: [
      { field: 'flightNo', old: null, new: inNumber },
      { field: 'station', old: null, new: inEndPlace },
      delayMinutes
        ? { field: 'arriveTime', old: inEndDate, new: later(inEndDate, delayMinutes) }
        : { field: 'arriveTime', value: inEndDate },
    ],
  },
})

const notices = records<Notice[]>(() => {
  const invited = experts.value.filter(({ activityId }) => activityId === ANNUAL)
  const answers = invited.filter(({ isAttend }) => isAttend !== null)
  // This order decides what survives the cut to KEPT. The seeded records give 1 refusal, 8
  // arrivals and 29 acceptances, which leaves room for 7 signatures.
  const news = [
    ...answers.filter(({ isAttend }) => !isAttend).map(answered),
    ...trips.value.filter(({ doType }) => doType === 1).map(travels),
    ...answers.filter(({ isAttend }) => isAttend).map(answered),
    ...invited.filter(({ isServiceSign }) => isServiceSign).map(signed),
  ]
  // Position 0 is the newest: it gets id 61045 and is 6 minutes old, the next gets 61044 and is 89
  // minutes old. The first 24 are unread.
  return news.slice(0, KEPT).map((notice, n) => ({
    ...notice,
    id: 61_000 + KEPT - n,
    activityId: ANNUAL,
    read: n < UNREAD ? 0 : 1,
    createOn: stamp(0, undefined, new Date(Date.now() - (n * 83 + 6) * 60_000)),
  }))
})

const family = '/activity/activitynotify'

on(`GET ${family}/list`, ({ query }) => {
  const { activityId } = query
  const own = notices.value.filter((notice) => notice.activityId === activityId)
  // Counted before the query's filters apply, so the figures cover the whole activity whatever the
  // list shows.
  const unreadCount = own.filter(({ read }) => !read).length
  return {
    ...paged(matching(own, query), query),
    stats: { totalCount: own.length, unreadCount, readCount: own.length - unreadCount },
  }
})
on(`GET ${family}/readAll`, ({ query }) => {
  for (const notice of notices.value) if (notice.activityId === query.activityId) notice.read = 1
})
on(`GET ${family}/read`, ({ query }) => {
  for (const notice of notices.value) if (String(notice.id) === query.id) notice.read = 1
})
