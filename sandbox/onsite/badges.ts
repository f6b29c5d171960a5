/*
 * Decides who gets which badge template and keeps the batches of what was printed. Rules pick a
 * template for a guest, with the conference's default as the fallback. A PDF job fixes its list of
 * people when it is created and moves on whenever its details are requested; once complete it adds
 * a batch in the state "requested". Only confirming that batch makes its people count as printed,
 * because the print state is computed from confirmed batches and not stored on the guest. Batches
 * are kept newest first, and the computed print time relies on that.
 */
import { userOf } from '../account.ts'
import { guestsOf, orderOf, people } from '../ops-biz/applyOrders.ts'
import { FileReply, on, paged, records, Refusal, stamp } from '../core.ts'
import { pdf } from '../media/files.ts'
import { finds, keep, matching, oneOf } from '../keep.ts'
import { attendees, type Attendee } from '../world.ts'

/** Badges: who has one is computed from the records of what was printed. */
const ANNUAL = '1001'

/**
 * A `publishedVersion` of null means not yet published, and such a template is passed over when
 * one is chosen. The first entry also serves as the model for conferences without templates, so
 * its position matters.
 */
const templates = records(() =>
  [
    { id: 301, name: '标准代表证', isDefault: 1, publishedVersion: 3, badgeWidth: 90, badgeHeight: 130 },
    { id: 302, name: 'VIP 金卡', isDefault: 0, publishedVersion: 1, badgeWidth: 90, badgeHeight: 130 },
    { id: 303, name: '工作人员证', isDefault: 0, publishedVersion: null, pageWidth: 85, pageHeight: 54 },
  ].map((template, n) => ({
    ...template,
    activityId: ANNUAL,
    version: template.publishedVersion ?? 1,
    printSide: n === 1 ? 'double' : 'front',
    layoutMode: n === 0 ? 'a4_4' : 'single',
  })),
)
const templateOf = (id: unknown) => templates.value.find((template) => String(template.id) === String(id))

/** A new conference begins with the standard one. */
function templatesOf(activityId = '') {
  const own = templates.value.filter((template) => template.activityId === activityId)
  if (own.length) return own
  const made = { ...templates.value[0]!, id: nextId(), activityId, isDefault: 1 }
  templates.value.push(made)
  return [made]
}

// ---------- Rules: who gets which template ----------

interface Rule {
  id: number
  activityId: string
  ruleName: string
  matchType: string
  /**
   * A channel id for the match type "channel"; for any other type, a badge type.
   */
  matchValue: string
  badgeType: string
  templateId: string
  templateVersionId?: string
  /**
   * The lowest number wins.
   */
  priority: number
  status: number
  /**
   * Null leaves this end of the period open.
   */
  effectiveFrom: string | null
  effectiveTo: string | null
}

const rules = records<Rule[]>(() => [
  {
    id: 401,
    activityId: ANNUAL,
    ruleName: '特邀嘉宾用金卡',
    matchType: 'channel',
    matchValue: '13',
    badgeType: 'vip',
    templateId: '302',
    templateVersionId: '3021',
    priority: 10,
    status: 1,
    effectiveFrom: null,
    effectiveTo: null,
  },
  {
    id: 402,
    activityId: ANNUAL,
    ruleName: '媒体用标准证',
    matchType: 'badgeType',
    matchValue: 'media',
    badgeType: 'media',
    templateId: '301',
    templateVersionId: '3013',
    priority: 50,
    status: 0,
    effectiveFrom: stamp(-1, '08:00:00'),
    effectiveTo: stamp(1, '18:00:00'),
  },
])

/**
 * VIP comes before the other types. At conference 1001 every id divisible by 15 is media, for
 * example 5010, which is 15 times 334.
 */
function typeOf({ id, activityId, vip }: Attendee) {
  if (vip) return 'vip'
  return activityId === ANNUAL && id % 15 === 0 ? 'media' : 'attendee'
}

function match(guest: Attendee) {
  const now = stamp()
  // A rule that is switched off, out of its period or tied to an unpublished template is dropped
  // before the priorities are compared, so the next one gets its chance. The period is checked by
  // comparing stamps as text; an open end becomes "9", which sorts after years beginning with 2.
  // Sorting touches only the filtered copy, and equal priorities keep their stored order.
  const rule = rules.value
    .filter(({ activityId }) => activityId === guest.activityId)
    .filter(({ status, templateId }) => status && templateOf(templateId)?.publishedVersion)
    .filter(({ effectiveFrom, effectiveTo }) => (effectiveFrom ?? '') <= now && now <= (effectiveTo ?? '9'))
    .filter(({ matchType, matchValue }) =>
      matchType === 'channel' ? matchValue === String(guest.channelId) : matchValue === typeOf(guest),
    )
    .sort((a, b) => a.priority - b.priority)[0]
  // Only a published default counts. Without a rule and without such a default the template is
  // undefined, and callers have to allow for that.
  const byDefault = templatesOf(guest.activityId).find(
    ({ isDefault, publishedVersion }) => isDefault && publishedVersion,
  )
  return { rule, template: rule ? templateOf(rule.templateId) : byDefault }
}

const ruleFamily = '/activity/activitybadgeprintrule'
const ruleRow = (rule: Rule) => ({ ...rule, templateName: templateOf(rule.templateId)?.name })

keep(ruleFamily, rules, { one: 'rule', show: ruleRow })
// The template name is added before filtering, so `matching` works on the same rows the client
// sees.
on(`GET ${ruleFamily}/all`, ({ query }) => ({ list: matching(rules.value.map(ruleRow), query) }))
on(`GET ${ruleFamily}/test-match`, ({ query }) => {
  const guest = guestOf(query.applyOrderId)
  if (!guest) throw new Refusal('未找到该报名订单')
  // Runs the same match as the print list, so the test shows what a guest would get there. Without
  // a rule the answer says "default" and gives the guest's own badge type.
  const { rule, template } = match(guest)
  return {
    result: {
      matchedBy: rule?.matchType ?? 'default',
      badgeType: rule?.badgeType ?? typeOf(guest),
      rule,
      template,
      templateVersion: { versionNo: template?.publishedVersion },
    },
  }
})

// ---------- What was printed ----------

interface Item {
  id: number
  /**
   * Held as text. `printsOf` compares it strictly with a string, so a number here would never
   * match.
   */
  applyOrderId: string
  /**
   * 0 is valid. A voided item stays in its batch but no longer counts as a badge.
   */
  voidStatus: number
  voidReason?: string
}

interface Batch {
  id: number
  activityId: string
  templateName: string
  printType: string
  printScope: string
  printMode: string
  printSide: string
  layoutMode?: string
  isReprint: number
  /**
   * Starts as "requested" and becomes "confirmed" or "cancelled" once. Only confirmed batches
   * count as printed.
   */
  outputStatus: string
  reprintReason?: string
  operatorName: string
  requestedOn?: string
  confirmedOn?: string
  createOn: string
  items: Item[]
}

/**
 * One counter serves templates, batches, items and jobs, so the ids it hands out never repeat
 * among them.
 */
let lastId = 60_000
const nextId = () => ++lastId

/**
 * Looks up by order id, not by the guest's own id.
 */
const guestOf = (applyOrderId: unknown) =>
  people.value.find((guest) => String(guest.applyOrderId) === String(applyOrderId))

/** Of KZ-`from` to KZ-`to`. */
const itemsOf = (from: number, to = from): Item[] =>
  attendees.value
    .slice(from - 1, to)
    .map(({ applyOrderId }) => ({ id: nextId(), applyOrderId: String(applyOrderId), voidStatus: 0 }))

/**
 * Shared defaults. They are spread first wherever they are used, so that the fields after them can
 * differ.
 */
const pdfBatch = {
  activityId: ANNUAL,
  templateName: '标准代表证',
  printType: 'pdf',
  printScope: 'unprinted',
  printMode: 'batch',
  printSide: 'front',
  layoutMode: 'a4_4',
  isReprint: 0,
  operatorName: 'admin',
}

/**
 * Newest first. Of the seeded people, 1 to 20 have a confirmed badge, while 21 to 32 are only
 * requested and 33 to 35 cancelled, so none of those count as printed. Person 2 is in two
 * confirmed batches and shows a count of 2 with the time of the reprint.
 */
const batches = records<Batch[]>(() => [
  {
    ...pdfBatch,
    id: nextId(),
    outputStatus: 'requested',
    requestedOn: stamp(0, '00:05:00'),
    createOn: stamp(0, '00:05:00'),
    items: itemsOf(21, 32),
  },
  {
    ...pdfBatch,
    id: nextId(),
    templateName: 'VIP 金卡',
    printScope: 'selected',
    printSide: 'double',
    layoutMode: 'single',
    outputStatus: 'cancelled',
    createOn: stamp(-1, '17:40:00'),
    items: itemsOf(33, 35),
  },
  {
    ...pdfBatch,
    id: nextId(),
    templateName: 'VIP 金卡',
    printType: 'print',
    printScope: 'single',
    printMode: 'onsite',
    layoutMode: '',
    isReprint: 1,
    reprintReason: '证件遗失补打',
    outputStatus: 'confirmed',
    createOn: stamp(-1, '16:12:00'),
    items: itemsOf(2),
  },
  {
    ...pdfBatch,
    id: nextId(),
    printMode: 'delivery',
    outputStatus: 'confirmed',
    confirmedOn: stamp(-1, '09:30:00'),
    createOn: stamp(-1, '08:50:00'),
    items: itemsOf(1, 20),
  },
])

function printsOf(applyOrderId: string | number) {
  const confirmed = batches.value.filter(({ outputStatus }) => outputStatus === 'confirmed')
  // Counts batches rather than items, so a guest listed twice in one batch counts once.
  const own = confirmed.filter(({ items }) =>
    items.some((item) => item.applyOrderId === String(applyOrderId) && !item.voidStatus),
  )
  // The first match is the latest print only because batches are stored newest first. Without a
  // print the time is undefined.
  return { printCount: own.length, lastPrintTime: own[0]?.createOn }
}

export const hasBadge = ({ applyOrderId }: Attendee) => printsOf(applyOrderId).printCount > 0

/**
 * New batches go to the front to keep that order. `id` and `createOn` come after the spread, so
 * they replace any such values that a request body brought along.
 */
const add = (batch: Omit<Batch, 'id' | 'createOn'>) =>
  batches.value.unshift({ ...batch, id: nextId(), createOn: stamp() })

const batchOf = (id: unknown) => oneOf(batches.value, id, '打印记录不存在')

const person = (guest: Attendee) => {
  const { applyOrderId, id, code, contact, mobile, unit, orderSn, signNo, vip } = guest
  const badgeNo = vip ? `V${signNo}` : ''
  return {
    contact,
    mobile,
    unit,
    orderSn,
    badgeNo,
    activityUserId: id,
    qrCodeValue: code,
    badgeType: typeOf(guest),
    ...printsOf(applyOrderId),
  }
}

const recordFamily = '/activity/activitybadgeprintrecord'

on(`GET ${recordFamily}/list`, ({ query }) => {
  const own = batches.value.filter(({ activityId }) => activityId === query.activityId)
  // The list carries only the number of items; the items themselves come with the details.
  const rows = own.map(({ items, ...batch }) => ({ ...batch, totalCount: items.length }))
  return paged(rows, query)
})
on(`GET ${recordFamily}/info/:id`, (_call, id) => {
  const batch = batchOf(id)
  // The item is spread last so that its own id and void state stand in the row. Each item needs an
  // existing guest, which saving a batch checks beforehand.
  const items = batch.items.map((item) => ({ ...person(guestOf(item.applyOrderId)!), ...item }))
  return { record: { ...batch, totalCount: items.length, items } }
})
on(`POST ${recordFamily}/save`, (call) => {
  const { items, ...batch } = call.body as Batch
  // Items are rebuilt from the order id alone, so ids and void states in the request are ignored.
  // Everything is checked before `add`, and a single unknown order refuses the whole batch.
  const kept = items.map(({ applyOrderId }) => ({ id: nextId(), applyOrderId, voidStatus: 0 }))
  if (!kept.every((item) => guestOf(item.applyOrderId))) throw new Refusal('报名订单不存在')
  add({ ...batch, items: kept, operatorName: userOf(call).username })
})
for (const [verb, outputStatus] of [
  ['confirm', 'confirmed'],
  ['cancel', 'cancelled'],
] as const) {
  on(`POST ${recordFamily}/:id/${verb}`, (_call, id) => {
    const batch = batchOf(id)
    // A batch can be settled only once. A second confirmation, or a cancellation after it, is
    // refused and leaves the first result in place.
    if (batch.outputStatus !== 'requested') throw new Refusal('该批次已处理，请刷新后查看')
    Object.assign(batch, { outputStatus, ...(verb === 'confirm' && { confirmedOn: stamp() }) })
  })
}
on(`POST ${recordFamily}/item/void`, ({ body }) => {
  const items = batches.value.flatMap((batch) => batch.items)
  // Flattening keeps the stored items themselves, so this change reaches the batch. A guest with
  // no other valid print is "unprinted" again from then on.
  Object.assign(oneOf(items, body.itemId, '胸卡记录不存在'), { voidStatus: 1, voidReason: body.voidReason })
})

// ---------- Who gets a badge ----------

function roster(query: Record<string, string | undefined>) {
  // A filter that is absent or empty lets everybody pass; otherwise values are compared as text.
  const is = (value: unknown, wanted: string | undefined) => !wanted || String(value) === wanted
  return guestsOf(query.activityId).filter((guest) => {
    const { contact, mobile, unit, signNo, channelId, applyOrderId } = guest
    // Worked out for each request, so confirming, cancelling or voiding shows at once.
    const state = hasBadge(guest) ? 'printed' : 'unprinted'
    return (
      (!query.ids || query.ids.split(',').includes(String(applyOrderId))) &&
      finds(query.keyword, contact, mobile, unit, signNo) &&
      is(state, query.printStatus) &&
      is(channelId, query.applyActivityChannelConfigId) &&
      is(typeOf(guest), query.badgeType) &&
      is(orderOf(guest)?.status, query.status) &&
      is(orderOf(guest)?.verifyStatus, query.verifyStatus)
    )
  })
}

on('GET /activity/activityuserapplyorder/printList', ({ query }) => {
  const rows = roster(query).map((guest) => {
    // Chosen for each guest at the time of the request, so changed rules or a newly published
    // template show up in the next list.
    const { template } = match(guest)
    return {
      ...person(guest),
      id: guest.applyOrderId,
      signNo: guest.signNo,
      applyActivityChannelConfigName: guest.applyChannelName,
      templateId: template?.id,
      templateName: template?.name,
    }
  })
  return paged(rows, query)
})

const templateFamily = '/activity/activitybadgeprinttemplate'

on(`GET ${templateFamily}/all`, ({ query }) => ({ list: templatesOf(query.activityId) }))
on(`POST ${templateFamily}/default/:id`, (_call, id) => {
  const chosen = templateOf(id)
  // Covers both an unknown id and an unpublished template. An unpublished default would be ignored
  // when badges are matched.
  if (!chosen?.publishedVersion) throw new Refusal('模板尚未发布，不能设为默认')
  // Goes through all templates of the same conference, which leaves exactly one default there.
  for (const template of templatesOf(chosen.activityId)) template.isDefault = template === chosen ? 1 : 0
})
on(`POST ${templateFamily}/:id/publish`, (_call, id) => {
  const template = templateOf(id)
  if (!template) throw new Refusal('模板不存在')
  // Both numbers move together: a published version 3 becomes 4, and a template never published
  // starts at 1.
  template.version = template.publishedVersion = (template.publishedVersion ?? 0) + 1
})

// ---------- PDF jobs: each look at one finds it five badges further ----------

const jobs = records(() =>
  [
    { status: 'running', successCount: 5, people: [21, 45] },
    { status: 'queued', people: [41, 45] },
    { status: 'generated', successCount: 20, people: [1, 20], finishedOn: stamp(-1, '08:58:00') },
    { status: 'failed', successCount: 3, people: [33, 40], errorMsg: '字体加载超时', retryCount: 1 },
    { status: 'failed', people: [33, 40], errorMsg: '模板缺少背景图', retryCount: 3 },
    { status: 'cancelled', successCount: 2, people: [21, 30] },
    { status: 'expired', successCount: 6, people: [1, 6] },
  ].map(({ people: [from, to], ...job }, n) => {
    // `from` counts from 1 and `to` is included, so 21 to 45 are 25 people. With 5 already done,
    // that job needs four more looks.
    const orderIds = attendees.value.slice(from! - 1, to).map(({ applyOrderId }) => String(applyOrderId))
    const { activityId, templateName, printScope, printSide, layoutMode } = pdfBatch
    return {
      activityId,
      templateName,
      printScope,
      printSide,
      layoutMode,
      successCount: 0,
      retryCount: 0,
      errorMsg: '',
      finishedOn: '',
      requestId: '',
      ...job,
      id: nextId(),
      orderIds,
      totalCount: orderIds.length,
      maxRetryCount: 3,
      createOn: stamp(n < 2 ? 0 : -1, n < 2 ? '00:0' + (5 - n) + ':00' : `08:${50 - n}:00`),
    }
  }),
)
type Job = (typeof jobs.value)[number]

const jobOf = (id: unknown) => oneOf(jobs.value, id, '导出任务不存在')

/**
 * Only open jobs move on or can be cancelled.
 */
const isOpen = ({ status }: Job) => status === 'queued' || status === 'running'

function workOn(job: Job) {
  // Keeps a finished job from adding its batch again each time somebody looks at it.
  if (!isOpen(job)) return
  // The minimum stops the count at the total: a job for 12 people goes to 5, 10 and 12.
  job.successCount = Math.min(job.totalCount, job.successCount + 5)
  const done = job.successCount === job.totalCount
  Object.assign(job, done ? { status: 'generated', finishedOn: stamp() } : { status: 'running' })
  if (!done) return
  const items = job.orderIds.map((applyOrderId) => ({ id: nextId(), applyOrderId, voidStatus: 0 }))
  const { activityId, templateName, printScope, printSide, layoutMode } = job
  const isReprint = printScope === 'reprint' ? 1 : 0
  const kind = { activityId, templateName, printScope, printSide, layoutMode, isReprint }
  // The file being ready is not yet a print, so the batch waits for confirmation. `pdfBatch`
  // supplies the print type, mode and operator, and `kind` replaces the rest with the job's own
  // values.
  add({ ...pdfBatch, ...kind, outputStatus: 'requested', requestedOn: stamp(), items })
}

const exportFamily = '/activity/activitybadgeprintexport'
/**
 * Leaves out the list of orders and the request id, which serve only the work here.
 */
const told = ({ orderIds: _, requestId: __, ...job }: Job) => job

on(`GET ${exportFamily}/list`, ({ query }) =>
  paged(jobs.value.filter(({ activityId }) => activityId === query.activityId).map(told), query),
)
on(`GET ${exportFamily}/info/:id`, (_call, id) => {
  const job = jobOf(id)
  // Moves the job on before answering, so the reply already shows the new count. The list does not
  // do this; a job that nobody opens stands still.
  workOn(job)
  return { job: told(job) }
})
on(`POST ${exportFamily}/pdf`, ({ body }) => {
  const { requestId, activityId, templateName, printScope, printSide, layoutMode, query } = body
  // A request repeated with the same `requestId` ends here without a second job. Without an id
  // this check is skipped.
  if (jobs.value.some((job) => requestId && job.requestId === requestId)) return
  // The people are fixed now. Those who match the filters later are not added to the job.
  const orderIds = roster(query).map(({ applyOrderId }) => String(applyOrderId))
  if (!orderIds.length) throw new Refusal('当前条件下没有可制证的人员')
  jobs.value.unshift({
    requestId,
    activityId,
    templateName,
    printScope,
    printSide,
    layoutMode,
    orderIds,
    id: nextId(),
    status: 'queued',
    successCount: 0,
    totalCount: orderIds.length,
    retryCount: 0,
    maxRetryCount: 3,
    errorMsg: '',
    createOn: stamp(),
    finishedOn: '',
  })
})
on(`POST ${exportFamily}/:id/retry`, (_call, id) => {
  const job = jobOf(id)
  // A failed job with a `retryCount` of 1 may run again, one that has reached 3 may not.
  if (job.status !== 'failed' || job.retryCount >= job.maxRetryCount) throw new Refusal('该任务不能重试')
  // Starts over from 0 instead of continuing, so the work already counted is done again.
  Object.assign(job, { status: 'queued', successCount: 0, errorMsg: '', retryCount: job.retryCount + 1 })
})
on(`POST ${exportFamily}/:id/cancel`, (_call, id) => {
  const job = jobOf(id)
  if (!isOpen(job)) throw new Refusal('任务已结束，无法取消')
  // The count reached so far stays on the job. No batch is added, so the print state of its people
  // does not change.
  job.status = 'cancelled'
})
on(`GET ${exportFamily}/download/:id`, (_call, id) => {
  const job = jobOf(id)
  // Any status but "generated" is refused, including "expired".
  if (job.status !== 'generated') throw new Refusal('PDF 尚未生成')
  // The content is the same PDF for each job; only the file name follows the template.
  return new FileReply(`${job.templateName}.pdf`, pdf, 'application/pdf')
})
