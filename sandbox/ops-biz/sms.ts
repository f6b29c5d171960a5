/*
 * Plays the text message service of an account: signs and templates, a list of numbers that want
 * no messages, the messages sent, and the tasks that bundle them. Balance, templates and that list
 * are kept by appid. A mass sending leaves out unwilling numbers, charges the account, then
 * records one task and a message for each recipient. Messages point to their task by `taskId`, and
 * a task's figures are counted from them whenever it is read. Failure is a text in `sendResult`,
 * and retries charge again before they clear it.
 */
import { on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { finds, matching, oneOf } from '../keep.ts'
import { activityOf, attendees, HAIJIA, YUNSHAN } from '../world.ts'

/** Text messages of an account: what may be sent, what was sent, and who wants none. */
const ANNUAL = '1001'

// ---------- Balance, signs and templates ----------

const left = records<Record<string, number>>(() => ({ [YUNSHAN]: 30, [HAIJIA]: 500 }))
/**
 * An account without an entry has a balance of 0, so it can't send anything that costs.
 */
export const balanceOf = (appid: string) => left.value[appid] ?? 0

const signs: Record<string, string[]> = { [YUNSHAN]: ['云杉医学会', '云杉年会'], [HAIJIA]: ['海岬论坛'] }

interface Template {
  id: number
  appid: string
  templateCode: string
  templateName: string
  templateContent: string
  signName: string
  isGlobal: number
  auditStatus: string
  rejectInfo: string
  lastSyncTime: string
}
/**
 * Fills in what a template leaves out: by default it belongs to the first account and has passed
 * its audit.
 */
const template = (fields: Partial<Template>): Template => ({
  id: 0,
  appid: YUNSHAN,
  templateCode: '',
  templateName: '',
  templateContent: '',
  signName: '云杉医学会',
  isGlobal: 0,
  auditStatus: 'AUDIT_STATE_PASS',
  rejectInfo: '',
  lastSyncTime: stamp(-20, '10:00:00'),
  ...fields,
})
const CHECK_IN = 'SMS_480010001'

/**
 * The check-in template must come first, since the seeded task and the seeded messages take it by
 * position. The contents stand in plain quotes, so `${name}` remains a placeholder until `written`
 * fills it.
 */
export const templates = records<Template[]>(() => [
  template({
    id: 1,
    templateCode: CHECK_IN,
    templateName: '会议签到提醒',
    templateContent: '尊敬的${name}，会议签到已开始，请凭参会码到${place}入场。',
  }),
  template({
    id: 2,
    templateCode: 'SMS_480010002',
    templateName: '讲者提醒',
    templateContent:
      '${name}老师，您的报告《${topic}》将于${time}在${place}开始，请提前20分钟到场，与会场负责人联系试机。',
  }),
  template({
    id: 3,
    templateCode: 'SMS_480010003',
    templateName: '会场通知',
    isGlobal: 1,
    templateContent: '会场已开放，请有序入场。',
  }),
  template({
    id: 4,
    appid: HAIJIA,
    templateCode: 'SMS_480020001',
    templateName: '论坛开幕通知',
    signName: '海岬论坛',
    templateContent: '尊敬的${name}，海岬产业论坛将于${time}开幕，恭候光临。',
  }),
])
const isPassed = ({ auditStatus }: Template) => auditStatus === 'AUDIT_STATE_PASS'

on('GET /manage/wxAccount/smsBalance/:appid', (_call, appid) => ({ balance: balanceOf(appid!) }))
on('GET /sms/sms/sign/list', ({ appid }) => ({
  list: (signs[appid] ?? []).map((signName) => ({ signName })),
}))
// Offers approved templates alone, for choosing one to send. The route ending in /my also shows
// those still waiting.
on('GET /sms/sms/template/list', ({ appid }) => ({
  list: templates.value.filter((one) => one.appid === appid && isPassed(one)),
}))

const ofTemplates = '/sms/sms/template'
on(`GET ${ofTemplates}/scenes`, () => ({
  list: [
    { sceneCode: 'MEETING_NOTICE', sceneName: '会议通知（带参数）' },
    { sceneCode: 'MEETING_PLAIN', sceneName: '会议通知（无参数）' },
  ],
}))
on(`GET ${ofTemplates}/my`, ({ appid }) => ({ list: templates.value.filter((one) => one.appid === appid) }))
on(`POST ${ofTemplates}/apply`, ({ appid, body }) => {
  const { templateName, templateContent, relatedSignName: signName } = body
  // With four templates the fifth gets id 5 and the code SMS_480011005. It goes to the front of
  // the list and waits for its audit.
  const id = templates.value.length + 1
  const applied = { id, appid, templateName, templateContent, signName, templateCode: `SMS_48001100${id}` }
  templates.value.unshift(template({ ...applied, auditStatus: 'AUDIT_STATE_INIT', lastSyncTime: '' }))
})
// Asking for the state is what completes the audit here: a waiting template turns to passed and
// gets the time of this request.
on(`POST ${ofTemplates}/refresh`, ({ body }) => {
  const asked = templates.value.find(({ templateCode }) => templateCode === body.templateCode)
  if (!asked) throw new Refusal('模板不存在')
  Object.assign(asked, { auditStatus: 'AUDIT_STATE_PASS', lastSyncTime: stamp() })
})
on('POST /ai/admin/sms/template/assist', ({ body: { templateContent } }) => {
  // Takes out the brackets 【 and 】 and the middle dot. If that changes the text, the answer offers
  // the shorter version with a score of 88 and a warning; otherwise the score is 96.
  const sanitizedContent = String(templateContent).replace(/[【】·]/g, '')
  const canAutoFix = sanitizedContent !== templateContent
  return {
    data: {
      auditPassed: true,
      score: canAutoFix ? 88 : 96,
      sanitizedContent,
      canAutoFix,
      auditIssues: [],
      auditWarnings: canAutoFix ? ['已去除不能使用的符号'] : [],
    },
  }
})

// ---------- Who wants no messages ----------

interface Dnd {
  id: number
  appid: string
  mobile: string
  source: string
  reason: string
  status: number
  createTime: string
  updateTime: string
}
/**
 * The name must be among the attendees, otherwise reading `mobile` throws.
 */
const mobileOf = (name: string) => attendees.value.find(({ contact }) => contact === name)!.mobile

const dnd = records<Dnd[]>(() => [
  {
    id: 1,
    appid: YUNSHAN,
    mobile: mobileOf('赵世杰'),
    source: 'up_td',
    reason: '回复 TD 退订',
    status: 1,
    createTime: stamp(-2, '10:07:00'),
    updateTime: stamp(-2, '10:07:00'),
  },
])
/**
 * Status 1 is an active entry. Restored numbers stay in the list with status 0 and don't count
 * here.
 */
export const wantsNone = (appid: string, mobile: string) =>
  dnd.value.some((entry) => entry.appid === appid && entry.mobile === mobile && entry.status === 1)

const ofDnd = '/ai/admin/sms/dnd'
on(`GET ${ofDnd}/list`, ({ appid, query: { mobile, status = '' } }) => ({
  list: dnd.value
    .filter((entry) => entry.appid === appid && finds(mobile, entry.mobile))
    .filter((entry) => !status || String(entry.status) === status)
    .map((entry) => ({ ...entry })),
}))
on(`POST ${ofDnd}/add`, ({ appid, body }) => {
  // Accepts a list of numbers or a single one.
  const mobiles: string[] = body.mobiles ?? [body.mobile]
  const { source, reason } = body
  // Numbers already active keep their entry with its source, reason and time, and they don't count
  // in `added`.
  const fresh = mobiles.filter((mobile) => !wantsNone(appid, mobile))
  // Drops this account's restored entries of the numbers about to be added. Otherwise the old
  // entry with status 0 would stay beside the new one.
  dnd.value = dnd.value.filter((entry) => entry.appid !== appid || !fresh.includes(entry.mobile))
  for (const mobile of fresh) {
    const times = { createTime: stamp(), updateTime: stamp() }
    // Several entries can fall into the same millisecond. The list grows by one each time, so
    // adding its length keeps their ids apart.
    dnd.value.unshift({
      id: Date.now() + dnd.value.length,
      appid,
      mobile,
      source,
      reason,
      status: 1,
      ...times,
    })
  }
  return { added: fresh.length }
})
// The entry is switched off instead of deleted, so the list can still show it under status 0.
on(`POST ${ofDnd}/restore`, ({ appid, body }) => {
  const entry = dnd.value.find((one) => one.appid === appid && one.mobile === body.mobile)
  if (!entry) throw new Refusal('该号码不在免打扰名单中')
  Object.assign(entry, { status: 0, updateTime: stamp() })
})

// ---------- What was sent ----------

interface Text {
  id: number
  appid: string
  activityId: string
  taskId?: number
  mobile: string
  templateCode: string
  templateName: string
  paramsJson: string
  text: string
  /** Empty: it has arrived */
  sendResult: string
  createdTime: string
}
/**
 * A copy of the template's fields from the moment of sending, with an id of its own. Later changes
 * to the template don't reach it.
 */
interface Task extends Omit<Partial<Template>, 'id'> {
  id: number
  appid: string
  activityId: string
  createTime: string
}

const EMPTY = '空号：该号码未启用'
const BUSY = '触发运营商流控，请稍后重试'

/**
 * Up to 70 characters make one part; a longer text is split into parts of 67. So 71 characters
 * cost 2 parts, 134 still 2, and 135 cost 3.
 */
export const partsOf = ({ length }: string) => (length <= 70 ? 1 : Math.ceil(length / 67))
/**
 * Replaces each `${name}` by its value and allows spaces inside the braces. A placeholder without
 * a value becomes empty text.
 */
export const written = (content: string, params: Record<string, string>) =>
  content.replace(/\$\{([^}]+)\}/g, (_, name: string) => params[name.trim()] ?? '')

const tasks = records<Task[]>(() => [
  {
    ...templates.value[0]!,
    id: 5001,
    activityId: ANNUAL,
    createTime: stamp(-2, '10:00:00'),
  },
])
/** As other pages send them, without a template of the account's */
function plain(activityId: string, mobile: string, templateName: string, words: string) {
  // The account follows from the conference, not from the call, and it must have a sign, because
  // the first one opens the text.
  const { appid } = activityOf(activityId)
  const text = `【${signs[appid]![0]}】${words}`
  return { appid, activityId, mobile, templateName, templateCode: '', paramsJson: '{}', sendResult: '', text }
}
const reminder = (activityId: string, mobile: string, about: string) =>
  plain(activityId, mobile, about, `${about}，请点击短链查看。`)

export const texts = records<Text[]>(() => {
  const [checkIn] = templates.value
  // `n` is the guest's place, counted from 0. Guests 3 and 12 fail as busy and guest 7 as an empty
  // number, so task 5001 starts with 20 messages, 3 of them failed.
  const toGuest = ({ contact: name, mobile }: (typeof attendees.value)[number], n: number) => {
    const params = { name, place: '云杉会议中心' }
    return {
      taskId: 5001,
      mobile,
      templateCode: CHECK_IN,
      templateName: checkIn!.templateName,
      paramsJson: JSON.stringify(params),
      text: `【云杉医学会】${written(checkIn!.templateContent, params)}`,
      sendResult: [3, 12].includes(n) ? BUSY : n === 7 ? EMPTY : '',
      createdTime: stamp(-2, `10:00:${String(10 + n)}`),
    }
  }
  // Newest first: the check-in messages are reversed, and the reminders of the day before run from
  // 16:09 back to 16:05. The ids fall from 9025 to 9001 in the same direction. The reminders have
  // no `taskId`, so they belong to no task.
  return [
    ...attendees.value.slice(0, 20).map(toGuest).toReversed(),
    ...attendees.value.slice(0, 5).map(({ mobile }, n) => ({
      ...reminder(ANNUAL, mobile, '专家资料催填'),
      createdTime: stamp(-3, `16:0${9 - n}:00`),
    })),
  ].map((text, n) => ({ ...text, id: 9025 - n, appid: YUNSHAN, activityId: ANNUAL }))
})

/**
 * Starts above the seeded ids; the first message logged gets 9101.
 */
let lastId = 9100
/**
 * Puts the message at the front, which keeps the list newest first.
 */
function log(text: Omit<Text, 'id' | 'createdTime'>) {
  texts.value.unshift({ ...text, id: ++lastId, createdTime: stamp() })
}

/** Experts are reminded at the platform's cost. */
export const remind = (...about: Parameters<typeof reminder>) => log(reminder(...about))

const countOf = (text: Text) => partsOf(text.text)
function charge(appid: string, parts: number) {
  // Refuses before anything is deducted, so a sending is paid in full or not at all. Using up the
  // balance exactly is allowed.
  if (parts > balanceOf(appid)) throw new Refusal('短信余量不足')
  left.value[appid] = balanceOf(appid) - parts
}

/** At the account's cost. Answers whether it was sent */
export function notify(...about: Parameters<typeof plain>): boolean {
  const message = plain(...about)
  const { appid, mobile, text } = message
  // Both obstacles are checked beforehand, so the caller gets false where `charge` would have
  // thrown. Nothing is charged or logged in that case.
  if (wantsNone(appid, mobile) || partsOf(text) > balanceOf(appid)) return false
  charge(appid, partsOf(text))
  log(message)
  return true
}

on('POST /sms/sms/manualSend', ({ appid, body }) => {
  const { activityId = '', signName, templateCode, mobiles = [], rows } = body
  const chosen = templates.value.find((one) => one.appid === appid && one.templateCode === templateCode)
  if (!chosen || !signs[appid]?.includes(signName)) throw new Refusal('签名或模板未通过审核')
  // With `rows`, each recipient brings values of their own. Without them, everyone in `mobiles`
  // shares the values in `templateParam`, which must then be JSON text.
  const params = rows ? undefined : JSON.parse(body.templateParam)
  const wanted: { mobile: string; params: Record<string, string> }[] =
    rows ?? mobiles.map((mobile: string) => ({ mobile, params }))
  // Unwilling numbers are dropped before the price is worked out: they cost nothing and are
  // missing from `total`.
  const sent = wanted.filter(({ mobile }) => !wantsNone(appid, mobile))
  // The id follows the spread because `chosen` brings the template's id along. With the one seeded
  // task in the list, the next is 5002.
  const task = { ...chosen, signName, id: 5001 + tasks.value.length, activityId, createTime: stamp() }
  const messages = sent.map(({ mobile, params }) => ({
    appid,
    activityId,
    taskId: task.id,
    mobile,
    templateCode,
    templateName: chosen.templateName,
    paramsJson: JSON.stringify(params),
    sendResult: '',
    text: `【${signName}】${written(chosen.templateContent, params)}`,
  }))
  // Adds up the finished texts, sign and values included, since their length decides the price.
  // This has to come before the task and its messages are stored: if the balance falls short,
  // neither is recorded. With 30 left, 20 recipients of a two-part text need 40 and are refused as
  // a whole.
  charge(
    appid,
    messages.reduce((sum, { text }) => sum + partsOf(text), 0),
  )
  tasks.value.unshift(task)
  messages.forEach(log)
  return { result: { total: sent.length, taskId: task.id } }
})

// `sendStatus` and `count` are worked out for each request and added before the rows are filtered.
// Here '1' means arrived and '0' failed.
on('GET /sms/sms/list', ({ appid, query }) => {
  const own = texts.value
    .filter((text) => text.appid === appid)
    .map((text) => ({ ...text, sendStatus: text.sendResult ? '0' : '1', count: countOf(text) }))
  return paged(matching(own, query), query)
})

// ---------- Tasks ----------

const textsOf = (id: unknown) => texts.value.filter(({ taskId }) => String(taskId) === String(id))

function taskRow({ id, templateCode, templateName, signName, createTime }: Task) {
  const own = textsOf(id)
  const failedCount = own.filter(({ sendResult }) => sendResult).length
  const successCount = own.length - failedCount
  // '2' stands for no failure, '3' for some and '4' for nothing but failures. The seeded task has
  // 17 successes and 3 failures, so it shows '3'. A task without messages, where everybody was
  // left out, counts as '2'.
  const status = !failedCount ? '2' : successCount ? '3' : '4'
  return {
    id,
    templateCode,
    templateName,
    signName,
    createTime,
    status,
    totalCount: own.length,
    successCount,
    failedCount,
    errorMessage: own.find(({ sendResult }) => sendResult)?.sendResult ?? '',
  }
}
on('GET /sms/sms/sendTask/list', ({ appid, query }) => {
  const own = tasks.value.filter(
    (task) => task.appid === appid && (!query.activityId || task.activityId === query.activityId),
  )
  return paged(own.map(taskRow), query)
})
on('GET /sms/sms/sendTask/detail/:id', ({ query }, id) => {
  // The rows of a task use other figures than the message list: 1 has arrived, 2 has failed. The
  // filter compares them as text because the query carries text.
  const rows = textsOf(id).map(({ id, mobile, paramsJson, sendResult }) => ({
    id,
    mobile,
    paramsJson,
    status: sendResult ? 2 : 1,
    errorMessage: sendResult,
  }))
  return paged(
    rows.filter(({ status }) => !query.status || String(status) === query.status),
    query,
  )
})

/** What was refused for a moment gets through now; an empty number never does. */
function sendAgain({ appid }: Call, id: unknown, isWorthIt: (text: Text) => boolean) {
  // Picks the failed messages of the task that the caller's test accepts.
  const again = textsOf(oneOf(tasks.value, id).id).filter((text) => text.sendResult && isWorthIt(text))
  // Charged before a message changes, so with too little balance they all stay failed. The price
  // covers all the messages picked, including empty numbers that fail again.
  charge(
    appid,
    again.reduce((sum, text) => sum + countOf(text), 0),
  )
  for (const text of again) if (text.sendResult === BUSY) text.sendResult = ''
  return again.length
}
// Tries every failure again. For the seeded task this charges three messages and brings two
// through.
on('POST /sms/sms/sendTask/retry', (call) => void sendAgain(call, call.body.taskId, () => true))

const ofTasks = '/ai/admin/sms/task'
on(`POST ${ofTasks}/:id/smartRetry`, (call, id) => {
  // Picks the busy ones alone, so no charge arises for empty numbers: two of the seeded task's
  // three failures.
  const count = sendAgain(call, id, ({ sendResult }) => sendResult === BUSY)
  return { data: { message: `已重新发送 ${count} 条可恢复短信` } }
})
on(`POST ${ofTasks}/:id/diagnose`, (_call, id) => {
  const failed = textsOf(id).filter(({ sendResult }) => sendResult)
  // Gives a list of one or none, so that spreading it leaves out kinds that didn't occur.
  const kind = (fault: string, about: object) => {
    const own = failed.filter(({ sendResult }) => sendResult === fault)
    const sampleMobiles = own.map(({ mobile }) => mobile)
    return own.length ? [{ ...about, count: own.length, sampleErrors: [fault], sampleMobiles }] : []
  }
  const categories = [
    ...kind(BUSY, {
      category: 'FLOW_CONTROL',
      label: '运营商流控',
      recoverable: true,
      suggestion: '流控已解除，可直接重试。',
    }),
    ...kind(EMPTY, {
      category: 'EMPTY_NUMBER',
      label: '空号',
      recoverable: false,
      suggestion: '请向参会人核对手机号。',
    }),
  ]
  // Empty numbers are proposed for the list of those who get no messages; this request doesn't add
  // them itself. The remaining failures count as recoverable: 3 - 1 = 2 for the seeded task.
  const empty = failed.filter(({ sendResult }) => sendResult === EMPTY).map(({ mobile }) => mobile)
  return {
    data: {
      ok: true,
      totalFailed: failed.length,
      categories,
      dndSuggestMobiles: empty,
      recoverableCount: failed.length - empty.length,
      nonRecoverableCount: empty.length,
      aiAdvice: failed.length ? '多数失败由瞬时流控造成，重试即可；空号请先核对，避免重复扣费。' : '',
    },
  }
})
