/*
 * Gathers what needs attention at the user's conferences into one list of alerts. Work orders,
 * silent halls and reminders come in different shapes and are mapped to a common one before they
 * are joined. The first two are asked for afresh at each request, whereas reminders are records
 * that stay until dismissed. Refreshing only keeps the time of the last scan and leaves the list
 * alone.
 */
import { userOf } from '../account.ts'
import { on, records, stamp } from '../core.ts'
import { openExceptions, type ExceptionEvent } from '../onsite/exceptions.ts'
import { guestsWithoutCar } from '../logistics/shuttle.ts'
import { silentHalls } from '../stage-academic/stage.ts'
import { activities } from '../world.ts'

/** What needs attention: open work orders, alarms of the playback console, and the AI briefing's reminders. */
const EVERY = 30_000 // ms between two scans

/**
 * The fingerprint identifies a reminder: dismissing looks for it, and the alert's id is made from
 * it.
 */
interface Reminder {
  fingerprint: string
  activityId: string
  title: string
  summary: string
  targetPage: string
  time: string
  /** How many it speaks of, in place of the "N" in its title. At 0 it is done */
  left?: () => number
}

const reminders = records<Reminder[]>(() => [
  {
    fingerprint: 'vip-seats-1001',
    activityId: '1001',
    title: '特邀嘉宾尚未到齐',
    summary: '开幕式 30 分钟后开始，贵宾区仍有空位，建议安排专人联系并引导入场。',
    targetPage: '/pkg-onsite/sign-center/index?activityId=1001',
    time: stamp(0, '08:30:00'),
  },
  {
    fingerprint: 'shuttle-1001',
    activityId: '1001',
    title: '今日接机仍有 N 位专家未派车',
    summary: '请在下一班航班到达前按拼车建议派车，并核对延误航班。',
    // A function, so the count is taken at each request. At 0 the reminder is hidden but still
    // stored, and it shows again if the count rises.
    left: () => guestsWithoutCar('1001'),
    targetPage: '/pkg-logistics/shuttle/index?activityId=1001',
    time: stamp(0, '07:50:00'),
  },
])

/**
 * Time 0 lets the first refresh through.
 */
const scan = records(() => ({ time: 0 }))

/**
 * Work orders are the only source of HIGH alerts. The prefix in each source's id keeps ids from
 * different sources apart.
 */
const ofException = ({ id, activityId, level, createOn, title, description }: ExceptionEvent) => ({
  id: `exception-${id}`,
  activityId,
  severity: level === 'urgent' ? 'HIGH' : 'MEDIUM',
  source: 'EXCEPTION',
  time: createOn,
  title,
  summary: description,
  targetPage: `/pkg-onsite/exception-event/index?activityId=${activityId}`,
})

/**
 * Title and left are taken out first, or the spread would put the raw title back. With 3 left, "N
 * 位" becomes "3 位"; a title without an N stays as it is.
 */
const ofReminder = ({ left, title, ...reminder }: Reminder) => ({
  id: `briefing-${reminder.fingerprint}`,
  severity: 'MEDIUM',
  source: 'AI_BRIEFING',
  title: title.replace('N', String(left?.())),
  ...reminder,
})

/**
 * The id depends on the hall only, so the same outage keeps its id from one request to the next.
 */
const ofSilentHall = (
  activityId: string,
  { placeId, placeName, node }: ReturnType<typeof silentHalls>[0],
) => ({
  id: `stage-${placeId}`,
  activityId,
  severity: 'MEDIUM',
  source: 'STAGE',
  time: node.lastHeartbeatTime,
  title: `${placeName}播控电脑离线超过 3 分钟`,
  summary: '大屏停留在上一页课件，请到场检查电脑电源和网线。',
  targetPage: `/pkg-stage-academic/stage-console/index?activityId=${activityId}`,
})

on('GET /mobile/admin/bff/alerts', (call) => {
  const { activityId, appid = '' } = call.query
  const user = userOf(call)
  // Empty or ALL keeps every tenant of the user. A single tenant is kept only if it's one of the
  // user's, otherwise nothing is covered.
  const own = user.appids.filter((tenant) => ['', 'ALL', tenant].includes(appid))
  const covered = activities.value.filter(
    ({ id, appid: tenant }) => own.includes(tenant) && (!activityId || id === activityId),
  )
  // A reminder without a count gives undefined, which isn't 0, so it stays until dismissed.
  const items = covered.flatMap(({ id, name }) =>
    [
      ...openExceptions(id).map(ofException),
      ...silentHalls(id).map((hall) => ofSilentHall(id, hall)),
      ...reminders.value.filter((one) => one.activityId === id && one.left?.() !== 0).map(ofReminder),
    ].map((alert) => ({ ...alert, activityName: name })),
  )
  const highCount = items.filter(({ severity }) => severity === 'HIGH').length
  return { data: { appid: appid || user.appid, items, highCount } }
})

on('POST /ai/admin/copilot/briefing/refresh', () => {
  // A refused refresh doesn't move the time, so asking often doesn't prolong the wait: after a
  // scan at 0 s, 20 s is refused and 30 s accepted.
  const rateLimited = Date.now() - scan.value.time < EVERY
  if (!rateLimited) scan.value.time = Date.now()
  return { rateLimited, data: {} }
})

// Gone for all users, as reminders aren't kept per user.
on('POST /ai/admin/copilot/briefing/alerts/dismiss', ({ body }) => {
  reminders.value = reminders.value.filter(({ fingerprint }) => fingerprint !== body.fingerprint)
})
