/*
 * Serves the text messages that people sent back and sorts them by intent with a few patterns. The
 * enrich route joins each reply with the registration, expert and task behind its mobile number,
 * while the plain list returns the records as they are. Handling changes the stored record itself,
 * so both lists show the new flag afterwards.
 */
import { lastSignOf } from '../onsite/checkin.ts'
import { registeredAt } from './applyOrders.ts'
import { on, paged, records, stamp, type Call } from '../core.ts'
import { tasksIn } from '../stage-academic/expertSchedules.ts'
import { invitedAs } from '../stage-academic/experts.ts'
import { attendees, YUNSHAN } from '../world.ts'

/** What people write back, and what an AI makes of it. */
const ANNUAL = '1001'

/**
 * Ids and times fall together, from 3104 at 10:40 to 3101 at 10:13, so the newest comes first.
 * Each name must be the contact of an attendee, or building the records throws.
 */
const replies = records(() =>
  [
    ['方思齐', '请假，当天有手术'],
    ['赵世杰', 'TD'],
    ['何景行', '停车场在哪里'],
    ['陈一诺', '准时参加'],
  ].map(([name, content], n) => ({
    id: 3104 - n,
    appid: YUNSHAN,
    activityId: ANNUAL,
    content: content!,
    handled: 0,
    mobile: attendees.value.find(({ contact }) => contact === name)!.mobile,
    createdTime: stamp(-2, `10:${40 - n * 9}:00`),
  })),
)
type Reply = (typeof replies.value)[number]

/**
 * The first match wins, so a reply that asks for leave and also asks where something is counts as
 * leave. TD must be the whole text, in either case. Without a match both intent fields stay
 * undefined.
 */
const intents: [RegExp, intentType: string, intentLabel: string][] = [
  [/^TD$/i, 'unsubscribe', 'TD 退订'],
  [/请假/, 'leave', '请假/缺席'],
  [/哪里|吗/, 'query', '会务咨询'],
  [/参加/, 'confirm', '确认参会'],
]

function enriched(reply: Reply) {
  // The sender must be registered for the conference under the same mobile.
  const person = registeredAt(reply.activityId).find(({ mobile }) => mobile === reply.mobile)!
  const expert = invitedAs(reply)
  const [task] = tasksIn(reply.activityId).get(String(expert?.id)) ?? []
  const [, intentType, intentLabel] = intents.find(([words]) => words.test(reply.content)) ?? []
  return {
    ...reply,
    phoneNumber: reply.mobile,
    intentType,
    intentLabel,
    personName: person.contact,
    personUnit: person.unit,
    personDuties: expert?.duties,
    personRoleLabel: expert ? '特邀专家' : '参会人',
    personSignTypeLabel: lastSignOf(person.id)?.signType === 1 ? '已签到' : '未签到',
    relatedSchedule:
      task && `${task.startTime.slice(11, 16)} ${task.placeName}「${task.scheduleName ?? task.topicName}」`,
    summary: intentType === 'leave' ? '因手术无法到会，需确认是否改为线上。' : '',
  }
}
/** Of an account, or of one of its conferences */
const ownOf = (appid: string, { activityId }: Call['body']) =>
  replies.value.filter((reply) => reply.appid === appid && (!activityId || reply.activityId === activityId))

// Intents are worked out per request and not stored, so the filter has to follow the enriching. It
// precedes the paging, so that totalCount counts the matches only.
on('POST /ai/admin/sms/up/enrich', ({ appid, body }) => {
  const found = ownOf(appid, body).map(enriched)
  const { list, totalCount } = paged(
    found.filter(({ intentType }) => !body.intentType || intentType === body.intentType),
    body,
  ).page
  return { list, totalCount }
})
on('GET /sms/sms/up/list', ({ appid, query }) => paged(ownOf(appid, query), query))
// The id in the path is text, hence the conversion. An unknown id changes nothing.
on('POST /ai/admin/sms/up/:id/handle', ({ body }, id) => {
  for (const reply of replies.value) if (String(reply.id) === id) reply.handled = body.handled
})
