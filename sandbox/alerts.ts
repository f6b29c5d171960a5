/*
 * Gathers alerts from three sources into one list for the conferences a user may see. Open
 * exceptions and silent halls are looked up anew on each request, so their alerts go once the
 * cause is gone. Reminders are stored here and stay until they are dismissed. The `of…` functions
 * bring all three into one shape, with a prefix in the id that keeps the sources apart.
 */
import { userOf } from './account.ts'
import { on, records, stamp } from './core.ts'
import { openExceptions, type ExceptionEvent } from './exceptions.ts'
import { silentHalls } from './stage.ts'
import { activities } from './world.ts'

/** What needs attention: open work orders, alarms of the playback console, and the AI briefing's reminders. */
const EVERY = 30_000 // ms between two scans

interface Reminder {
  /**
   * Names the reminder when it's dismissed, and forms the id of its alert.
   */
  fingerprint: string
  activityId: string
  title: string
  summary: string
  targetPage: string
  time: string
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
    title: '明日返程接送仍有 3 人未派车',
    summary: '最早一班 06:40 出发，可让 AI 助手汇总名单后派车。',
    targetPage: '/pages/copilot/index?prompt=汇总明日未派车名单',
    time: stamp(0, '07:50:00'),
  },
])

/**
 * Starting at 0 lets the first refresh through.
 */
const scan = records(() => ({ at: 0 }))

/**
 * Only an urgent exception becomes HIGH; reminders and silent halls are MEDIUM, so `highCount`
 * counts just these.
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

const ofReminder = (reminder: Reminder) => ({
  id: `briefing-${reminder.fingerprint}`,
  severity: 'MEDIUM',
  source: 'AI_BRIEFING',
  ...reminder,
})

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
  // "" and "ALL" stand for all of the user's tenants. Another appid gives that tenant alone, or
  // nothing if the user doesn't belong to it.
  const own = user.appids.filter((tenant) => ['', 'ALL', tenant].includes(appid))
  const covered = activities.value.filter(
    ({ id, appid: tenant }) => own.includes(tenant) && (!activityId || id === activityId),
  )
  const items = covered.flatMap(({ id, name }) =>
    [
      ...openExceptions(id).map(ofException),
      ...silentHalls(id).map((hall) => ofSilentHall(id, hall)),
      ...reminders.value.filter((reminder) => reminder.activityId === id).map(ofReminder),
    ].map((alert) => ({ ...alert, activityName: name })),
  )
  const highCount = items.filter(({ severity }) => severity === 'HIGH').length
  return { data: { appid: appid || user.appid, items, highCount } }
})

on('POST /ai/admin/copilot/briefing/refresh', () => {
  const rateLimited = Date.now() - scan.value.at < EVERY
  // A refused refresh doesn't restart the wait: after one at 0 s, a try at 20 s is limited and one
  // at 30 s goes through.
  if (!rateLimited) scan.value.at = Date.now()
  return { rateLimited, data: {} }
})

on('POST /ai/admin/copilot/briefing/alerts/dismiss', ({ body }) => {
  // An unknown fingerprint changes nothing and isn't refused, so dismissing twice does no harm.
  reminders.value = reminders.value.filter(({ fingerprint }) => fingerprint !== body.fingerprint)
})
