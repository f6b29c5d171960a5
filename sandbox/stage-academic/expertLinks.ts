/*
 * Builds the links, texts and reminders meant for experts, a roster of who has signed, and the
 * dossier of a single expert. Links lead to routes of the h5 pages under the origin of the call,
 * with the id of a guest or a conference in them. Tasks come from the desk through tasksFor or
 * tasksOf and are then put into sentences or sorted into lists by role. Of all this, the chosen
 * verify modes alone are kept in this module.
 */
import type { Expert } from './experts.ts'
import { on, records, type Call } from '../core.ts'
import { expertRow, expertRows, family, findExpert, tasksFor, tasksOf, type ExpertRow } from './expertDesk.ts'
import type { Task } from './expertSchedules.ts'
import { ordersOf } from '../logistics/hotelOrders.ts'
import { orderRow } from '../logistics/hotelRooms.ts'
import { idsOf } from '../keep.ts'
import { tripsOf } from './expertTrips.ts'
import { remind } from '../ops-biz/sms.ts'
import { consentsOf } from './stage.ts'
import { activities } from '../world.ts'

/** What reaches an expert, and what the dossier tells of one. */
const site = ({ origin }: Call, route: string) => `${origin}/h5/#/expert/${route}`
/**
 * Undefined for an unknown conference; the id may be a number, as it is turned into text first.
 */
const nameOf = (activityId: unknown) => activities.value.find(({ id }) => id === String(activityId))?.name

// ---------- Personal links ----------

for (const [call, route] of [
  ['copyExpertProfileLink', 'profile'],
  ['copyServicefeeSignLink', 'fee'],
])
  on(`POST ${family}/${call}`, (call) => ({ result: site(call, `${route}?guestId=${idsOf(call)[0]}`) }))

// ---------- Entries for all ----------

/** How experts prove at the common entry who they are */
const verifyModes = records<Record<string, string>>(() => ({}))

on(`GET ${family}/copyServicefeeCheckLink`, (call) => {
  const { activityId = '' } = call.query
  // 'name' holds until updateServiceFeeVerifyMode has set another mode for this conference.
  const serviceFeeVerifyMode = verifyModes.value[activityId] ?? 'name'
  return {
    url: site(call, `check?id=${activityId}`),
    serviceFeeVerifyMode,
    activityName: nameOf(activityId),
  }
})
// Both values are read from the query, although this is a POST.
on(`POST ${family}/updateServiceFeeVerifyMode`, ({ query: { activityId = '', verifyMode = '' } }) => {
  verifyModes.value[activityId] = verifyMode
})
on(`POST ${family}/copyServicefeeSignEntryLink`, (call) => ({
  link: site(call, `sign?id=${call.query.activityId}`),
}))
on(`GET ${family}/copyRelaySignLink`, (call) => ({
  targetUrl: site(call, `relay?id=${call.query.activityId}`),
  selfSignUrl: site(call, `register?id=${call.query.activityId}`),
  selfSignShortUrl: `${call.origin}/s/r${call.query.activityId}`,
}))

/**
 * An abandoned payment, status 3, counts as done without a signature, so that it doesn't keep the
 * roster below 100 percent.
 */
const isDone = ({ isServiceSign, payStatus }: ExpertRow) => isServiceSign || payStatus === 3
on('GET /web/activity/guestRelay/roster/:id', (_call, id) => {
  const roster = expertRows(id)
  const [total, completedCount] = [roster.length, roster.filter(isDone).length]
  // The leading total spares an empty roster the division by zero and gives 0. One done of three
  // gives 33.
  const progressPercent = total && Math.round((completedCount / total) * 100)
  // The rows are cut down to name, signature and payment status, so phone numbers and bank data of
  // the full row don't reach this page.
  return {
    stats: { total, completedCount, progressPercent },
    roster: roster.map(({ name, isServiceSign, payStatus }) => ({ name, isServiceSign, payStatus })),
    activity: { name: nameOf(id) },
  }
})
on('POST /web/activity/guestRelay/logAction', () => {})

// ---------- Messages ----------

const lineOf = ({ startTime, placeName, topicName, scheduleName = topicName, role }: Task) =>
  `${startTime.slice(5, 16)} ${placeName}「${scheduleName}」${role}`

on(`POST ${family}/copyTaskNoticeText`, ({ body }) => {
  const asked: Expert[] = body.guestIds.map(findExpert)
  const tasksOf = tasksFor(asked)
  const texts = asked.flatMap((expert) => {
    // One line per task: the slice drops year and seconds, so '2030-05-04 09:30:00' becomes '05-04
    // 09:30'. A task without a talk of its own is named after its topic.
    const lines = tasksOf(expert).map(lineOf)
    return lines.length ? [[`尊敬的${expert.name}教授，您在本次会议的学术任务：`, ...lines].join('\n')] : []
  })
  // Experts without tasks get no text, so count can be lower than the number of ids asked for.
  return { combinedText: texts.join('\n\n'), count: texts.length }
})
/**
 * The keys become the last part of the route, the values go to remind as its subject. A new entry
 * is enough for a new call.
 */
const reminders = {
  sendTaskNoticeSms: '专属学术任务书',
  sendTask: '学术任务提醒',
  sendInfo: '专家资料催填',
  sendTrip: '往返行程催填',
  sendServiceFeeTask: '劳务签字提醒',
  sendServiceFeeInfoTask: '收款资料采集',
}
for (const [call, about] of Object.entries(reminders))
  on(`POST ${family}/${call}`, (call) => {
    // guestIds in the body take precedence; without them the ids are read by idsOf, as in other
    // calls.
    const ids: string[] = call.body.guestIds ?? idsOf(call)
    for (const { activityId, mobile } of ids.map(findExpert)) remind(activityId, mobile, about)
  })

// ---------- The dossier ----------

/** What the lists are called: [in the topic, role] */
const roleLists = {
  schedule: [false, '讲者'],
  scheduleSpeaker: [false, '主持'],
  scheduleDiscuss: [false, '讨论'],
  topic: [true, '主持'],
  topicSpeaker: [true, '主席'],
  topicDiscuss: [true, '讨论'],
}
/**
 * The result has the six lists even when they are empty. A task without scheduleId belongs to the
 * topic itself, which the negation turns into the true or false of the table. So 讲者 with a
 * scheduleId lands in schedule, and id and name are those of the talk; in the topic lists they are
 * those of the topic.
 */
const academicTasks = (tasks: Task[]) =>
  Object.fromEntries(
    Object.entries(roleLists).map(([list, [ofTopic, role]]) => [
      list,
      tasks
        .filter((task) => task.role === role && !task.scheduleId === ofTopic)
        .map((task) => ({
          ...task,
          id: task.scheduleId ?? task.topicId,
          name: task.scheduleName ?? task.topicName,
        })),
    ]),
  )

on(`GET ${family}/getTopicAndSchedule/:id`, (_call, id) => ({
  result: academicTasks(tasksOf(findExpert(id))),
}))

on('GET /mobile/admin/bff/guestDossier', ({ query }) => {
  const expert = findExpert(query.guestId)
  // Read once and used twice, for the row and for the academic lists.
  const tasks = tasksOf(expert)
  const guest = expertRow(expert, tasks)
  const { serviceFee, grossFee, taxAmount, netFee, payStatus, payRemark, isServiceSign, serviceSign } = guest
  // Hotel orders and consents are tied to the expert by phone number within the conference, not by
  // id. The fee block repeats fields of the row under the names the dossier uses, such as bankName
  // for kaihuhang, and an empty bank gives an empty bankLast4 and a false hasBankCard.
  return {
    data: {
      guest,
      trips: tripsOf(expert),
      hotelOrders: ordersOf({ activityId: expert.activityId })
        .filter(({ mobile }) => mobile === expert.mobile)
        .map(orderRow),
      stageConsents: consentsOf(expert.activityId).filter(({ guestMobile }) => guestMobile === expert.mobile),
      academicTasks: academicTasks(tasks),
      serviceFee: {
        serviceFee,
        grossFee,
        taxAmount,
        netFee,
        payStatus,
        payRemark,
        isServiceSign,
        serviceSign,
        bankName: guest.kaihuhang,
        bankLast4: guest.bank.slice(-4),
        hasBankCard: !!guest.bank,
      },
    },
  }
})
