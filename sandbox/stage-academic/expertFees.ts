/*
 * Sets what experts are paid, by hand or from rules per role and venue, and carries the result on
 * to payment status, payee data, signatures and exports. An expert whose payStatus is 1 or 3 is
 * locked: the calls that set fees or fill in payee data from the archive pass over them. Both ways
 * of setting a fee end in setFee, which also decides whether a signature survives. Rules, export
 * jobs and the job counter are state of this module, while fees and statuses live in the shared
 * experts.
 */
import { feePayStatus } from '../../src/pkg-stage-academic/experts/expert.ts'
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { change, expertRows, family, findExpert, tasksFor } from './expertDesk.ts'
import type { Task } from './expertSchedules.ts'
import { archive, experts, type Expert } from './experts.ts'
import { pdf } from '../media/files.ts'
import { oneOf } from '../keep.ts'
import { noteBooks } from '../finance/operationLogs.ts'
import { settingsOf } from '../settings.ts'
import { activityOf, placesOf } from '../world.ts'

/** What experts are paid: amounts, the rules behind them, payments, and what the finance department gets. */
const isLocked = ({ payStatus }: Expert) => [1, 3].includes(payStatus)
/**
 * Asks for no more than a serviceFee, so that it can also add up fees that are merely planned, as
 * the preview does.
 */
const sumOf = (rows: { serviceFee: number }[]) => rows.reduce((sum, { serviceFee }) => sum + serviceFee, 0)
const ofConference = (activityId: unknown) =>
  experts.value.filter((expert) => expert.activityId === String(activityId))

on(`GET ${family}/serviceFeeSummary`, ({ query }) => {
  const all = ofConference(query.activityId)
  // The statuses as this summary reads them: 0 pending, 1 paid, 2 failed, 3 abandoned.
  const paid = (status: number) => all.filter(({ payStatus }) => payStatus === status)
  return {
    summary: {
      totalAmount: sumOf(all),
      paidAmount: sumOf(paid(1)),
      pendingAmount: sumOf(paid(0)),
      failedCount: paid(2).length,
      abandonedCount: paid(3).length,
    },
  }
})

// ---------- Amounts ----------

/** Answers whether the fee is another one now. */
function setFee(expert: Expert, serviceFee: number, resetSigned: boolean) {
  // An unchanged fee leaves the signature alone, even when a reset was asked for.
  if (expert.serviceFee === serviceFee) return false
  // Without resetSigned the last argument is falsy, and Object.assign ignores it. With it, flag
  // and time of the signature are cleared together.
  Object.assign(expert, { serviceFee }, resetSigned && { isServiceSign: 0, serviceSignTime: '' })
  return true
}

on(`POST ${family}/batchSetServiceFee`, ({ body }) => {
  const { guestIds, serviceFee, mode, resetSignedWhenFeeChanged } = body
  const found: Expert[] = guestIds.map(findExpert)
  // Locked experts are counted as skipped instead of making the whole call fail.
  const open = found.filter((expert) => !isLocked(expert))
  // Adding 500 to a fee of 1000 gives 1500; any mode other than 'add' replaces the fee by 500.
  for (const expert of open)
    setFee(expert, mode === 'add' ? expert.serviceFee + serviceFee : serviceFee, resetSignedWhenFeeChanged)
  // updatedCount covers the unlocked experts, including those whose fee already had this value.
  return { updatedCount: open.length, skippedCount: found.length - open.length }
})

on(`POST ${family}/updatePayStatus`, (call) => {
  const { ids, payStatus, payRemark = '' } = call.body
  // A call without a remark empties the earlier one. The new status is written first, then one log
  // entry per expert follows with name and fee.
  change(ids, { payStatus, payRemark })
  for (const { activityId, name, serviceFee } of (ids as unknown[]).map(findExpert))
    noteBooks(call, activityId, `专家劳务费${feePayStatus(payStatus).label}`, `${name} ¥${serviceFee}`)
})
on(`POST ${family}/batchSpecialMark`, ({ body: { ids, specialMark } }) => change(ids, { specialMark }))

// ---------- Rules ----------

type RuleSet = Record<string, number | null>
/**
 * defaultRules hold for the whole conference; venueFeeRules, by place id, take precedence over
 * them. A null in a RuleSet means no amount of its own, not a fee of 0.
 */
interface Rules {
  defaultRules: RuleSet
  venueFeeRules: Record<string, RuleSet>
}

const rules = records<Record<string, Rules>>(() => ({
  '1001': {
    defaultRules: { topicSpeaker: 2000, scheduleGuest: 1000, scheduleSpeaker: 500 },
    venueFeeRules: {},
  },
}))
/**
 * A conference without rules gets empty ones, by which each task is worth 0.
 */
const rulesOf = (activityId: string) => rules.value[activityId] ?? { defaultRules: {}, venueFeeRules: {} }

/**
 * From 'topic' or 'talk' plus the role to the key in a RuleSet. The keys can't be guessed from the
 * roles: 讲者 of a talk is scheduleGuest, whereas scheduleSpeaker is its 主持.
 */
const roleKeys: Record<string, string> = {
  topic主席: 'topicSpeaker',
  topic主持: 'topicGuest',
  topic讨论: 'topicDiscuss',
  talk讲者: 'scheduleGuest',
  talk主持: 'scheduleSpeaker',
  talk讨论: 'scheduleDiscuss',
}
function feeOf({ defaultRules, venueFeeRules }: Rules, { placeId, scheduleId, role }: Task): number {
  const key = roleKeys[(scheduleId ? 'talk' : 'topic') + role]!
  // The venue comes first, then the default, then 0. Since ?? passes over null and undefined
  // alone, a venue fee of 0 stands and isn't replaced by the default.
  return venueFeeRules[placeId]?.[key] ?? defaultRules[key] ?? 0
}

/** Everybody with a role whose fee may still change, with the fee that the rules give. */
function rebuild(activityId: unknown, by: Rules) {
  const invited = ofConference(activityId)
  const tasksOf = tasksFor(invited)
  return invited.flatMap((expert) => {
    const tasks = tasksOf(expert)
    // Fees of several tasks add up: with the rules of conference 1001, one topic as 主席 and one
    // talk as 讲者 give 2000 + 1000 = 3000.
    const newFee = tasks.reduce((sum, task) => sum + feeOf(by, task), 0)
    // Without a task the rules have nothing to say, so a fee set by hand is kept rather than set
    // to 0.
    return !tasks.length || isLocked(expert) ? [] : [{ expert, newFee }]
  })
}

on(`GET ${family}/venueFeeRules/:id`, (_call, id = '') => ({
  ...rulesOf(id),
  places: placesOf(id).map(({ id, name }) => ({ id, name })),
}))
// Replaces the whole set of rules of the conference and leaves the fees as they are; those change
// in applyServiceFeeRebuild.
on(`POST ${family}/venueFeeRules/:id`, ({ body }, id = '') => {
  rules.value[id] = body as Rules
})

on(`POST ${family}/previewServiceFeeRebuild`, ({ body }) => {
  const { activityId, draftDefaultRules: defaultRules, draftVenueFeeRules: venueFeeRules } = body
  // The drafts go into the calculation without being stored, and no expert is touched. Applying
  // uses the same rebuild, so it gives the same fees as long as rules and data are the same.
  const covered = rebuild(activityId, { defaultRules, venueFeeRules })
  const changed = covered.filter(({ expert, newFee }) => expert.serviceFee !== newFee)
  // Both totals cover unchanged fees too, which cancel out in the difference. Old fees of 1000 and
  // 2000 against new ones of 1500 and 2000 give 3000, 3500 and a delta of 500, with one changed.
  const [totalOldFee, totalNewFee] = [
    sumOf(covered.map(({ expert }) => expert)),
    sumOf(covered.map(({ newFee }) => ({ serviceFee: newFee }))),
  ]
  const paid = (status: number) => ofConference(activityId).filter(({ payStatus }) => payStatus === status)
  return {
    summary: {
      changedCount: changed.length,
      totalOldFee,
      totalNewFee,
      totalDelta: totalNewFee - totalOldFee,
      skippedPaidCount: paid(1).length,
      skippedAbandonedCount: paid(3).length,
      willResetSignCount: changed.filter(({ expert }) => expert.isServiceSign).length,
    },
    items: covered.map(({ expert, newFee }) => ({ name: expert.name, oldFee: expert.serviceFee, newFee })),
  }
})

on(`POST ${family}/applyServiceFeeRebuild`, ({ body }) => {
  const { activityId, defaultRules, venueFeeRules, resetSignedWhenFeeChanged } = body
  rules.value[activityId] = { defaultRules, venueFeeRules }
  // This filter does the work as well: setFee writes the new fee and answers whether it differed,
  // so what remains are the changed experts.
  const changed = rebuild(activityId, rules.value[activityId]!).filter(({ expert, newFee }) =>
    setFee(expert, newFee, resetSignedWhenFeeChanged),
  )
  return { updatedCount: changed.length }
})

// ---------- Payee data ----------

const isUnpayable = ({ bank, idCard }: Expert) => !bank || !idCard

/** Only the archive's entry with the same number is the same person. */
on(`POST ${family}/batchFillFromArchive`, ({ body: { activityId, ids } }) => {
  // Without ids the whole conference is meant. Both sides are turned into text, so numbers match
  // as well.
  const wanted = ofConference(activityId).filter(
    (expert) => !ids || ids.map(String).includes(String(expert.id)),
  )
  const counts = { filledCount: 0, skippedLockedCount: 0, conflictNames: [] as string[] }
  for (const expert of wanted.filter(isUnpayable)) {
    const namesakes = archive.value.filter(({ name }) => name === expert.name)
    // The same name isn't enough: the number must agree, and the entry must have a bank to offer.
    const known = namesakes.find(({ mobile, bank }) => bank && mobile === expert.mobile)
    // The order of the branches matters: a locked expert counts as locked even if the archive
    // knows the person. Namesakes without a match are reported as conflicts, and a name missing
    // from the archive is counted nowhere.
    if (isLocked(expert)) counts.skippedLockedCount++
    else if (known) {
      const { id: _, ...data } = known
      // What the expert already has is never overwritten, and empty values of the archive are left
      // out. The id was removed before, so that the expert keeps their own.
      const missing = Object.entries(data).filter(([field, value]) => value && !expert[field as keyof Expert])
      Object.assign(expert, Object.fromEntries(missing))
      counts.filledCount++
    } else if (namesakes.length) counts.conflictNames.push(expert.name)
  }
  return counts
})

on(`POST ${family}/adminFillSign`, ({ body: { id, activityId: _, ...fields } }) => {
  const typed = Object.entries(fields).filter(([, value]) => !String(value).includes('*')) // masked: as it was
  const signature = { isServiceSign: 1, serviceSignTime: stamp() }
  // The signature is spread last, so fields of the same name in the request can't replace it.
  change([id], { ...Object.fromEntries(typed), ...signature })
})

/** What somebody has looked at stays as it was found. */
function inspect(expert: Expert) {
  // ||= writes only where the status is still 0 or empty; a 2 or a 3 stays. Without idCardZheng
  // there is nothing to look at, and the status is returned unchanged.
  if (expert.idCardZheng) expert.idCardVerifyStatus ||= 1
  return expert.idCardVerifyStatus
}
on(`POST ${family}/inspectIdCard/:id`, (_call, id) => ({
  result: { idCardVerifyStatus: inspect(findExpert(id)) },
}))
on(`POST ${family}/batchInspectIdCards`, ({ body: { activityId, onlyDegraded } }) => {
  const status = onlyDegraded ? 3 : 0
  const found = ofConference(activityId).filter((one) => one.idCardZheng && one.idCardVerifyStatus === status)
  const passedCount = found.filter((expert) => inspect(expert) === 1).length
  return { result: { inspectedCount: found.length, passedCount, abnormalCount: 0, degradedCount: 0 } }
})
on(`GET ${family}/idCardVisionHealth`, () => ({
  result: { enabled: true, circuitOpen: false, degradedCount: 0 },
}))

on(`POST ${family}/recognizeServiceFeeInvoice`, ({ body: { fileUrl, activityGuestId, activityId } }) => {
  const expert = findExpert(activityGuestId)
  const kept = settingsOf(activityId)
  const buyerName = kept?.invoiceBuyerName
  const [invoiceNo, verifyMsg] = ['26332000000012345678', '抬头与税号一致']
  // The amount is the fee of the expert, and the buyer's name and tax number come from the
  // settings of the conference; they stay undefined if it has none.
  Object.assign(expert, {
    serviceFeeInvoice: fileUrl,
    invoiceNo,
    invoiceAmount: expert.serviceFee,
    invoiceVerifyStatus: 1,
    invoiceBuyerName: buyerName,
    invoiceBuyerTaxNo: kept?.invoiceBuyerTaxNo,
    invoiceVerifyMsg: verifyMsg,
  })
  return { result: { verifyStatus: 1, invoiceNo, totalAmount: expert.serviceFee, buyerName, verifyMsg } }
})

// ---------- For the finance department ----------

/** An archive without files: its end alone */
const zip = (name: string) =>
  new FileReply(name, Buffer.concat([Buffer.from('PK\x05\x06'), Buffer.alloc(18)]), 'application/zip')

/**
 * Shared by both kinds of export job. The first one started gets 9101, above the 9002 that is
 * there from the start.
 */
let lastJob = 9100
/**
 * How often each job has been asked about.
 */
const packs = records(() => new Map<string, number>())
on(`POST ${family}/startExportExpertMaterialsJob`, ({ query }) => {
  const jobId = `P${++lastJob}`
  packs.value.set(jobId, 0)
  return { jobId, fileName: `${activityOf(query.activityId).name}-专家资料全案包.zip` }
})
/** Ready at the fourth question */
on(`GET ${family}/exportExpertMaterialsJobStatus`, ({ query: { jobId = '' }, origin }) => {
  const asked = packs.value.get(jobId)
  // Compared with undefined because a new job stands at 0, which is falsy too.
  if (asked === undefined) throw new Refusal('打包任务不存在或已过期')
  packs.value.set(jobId, asked + 1)
  // The first three questions, with asked at 0, 1 and 2, answer 25, 50 and 75 percent.
  if (asked < 3) return { status: 'RUNNING', percent: 25 * (asked + 1) }
  const downloadUrl = `${origin}/wx${family}/downloadExportExpertMaterialsZip?jobId=${jobId}`
  return { status: 'COMPLETED', percent: 100, downloadUrl }
})
on(`GET ${family}/downloadExportExpertMaterialsZip`, () => zip('专家资料全案包.zip'))

interface VenuePack {
  id: number
  activityId: string
  fileName: string
  createOn: string
  status: string
}
const venueJobs = '/activity/activityguestvenueexport/job'
const venuePacks = records<VenuePack[]>(() => [
  {
    id: 9002,
    activityId: '1001',
    fileName: '影像分会场-劳务资料包.zip',
    status: 'failed',
    createOn: stamp(-1, '18:20:00'),
  },
])
const steps = ['pending', 'processing', 'generated']
/** Each look finds them further. */
on(`GET ${venueJobs}/list`, ({ query }) => {
  const found = venuePacks.value.filter(({ activityId }) => activityId === query.activityId)
  const { page } = paged(found, query)
  // Copied before the statuses move on: the reply shows them as they were, and the next look shows
  // the following step. Without copies the reply would already carry the new ones.
  const list = page.list.map((job) => ({ ...job }))
  // 'generated' has no successor, so ?? keeps it.
  for (const job of found) job.status = steps[steps.indexOf(job.status) + 1] ?? job.status
  return { page: { ...page, list } }
})
on(`POST ${venueJobs}`, ({ body: { activityId } }) => {
  const job = {
    id: ++lastJob,
    activityId,
    fileName: '会场劳务资料包.zip',
    createOn: stamp(),
    status: 'pending',
  }
  // Put in front, so that the newest job leads the list.
  venuePacks.value.unshift(job)
})
// void keeps the assigned text from becoming the reply.
on(`POST ${venueJobs}/:id/retry`, (_call, id) => void (oneOf(venuePacks.value, id).status = 'pending'))
on(`GET ${venueJobs}/:id/download`, () => zip('会场劳务资料包.zip'))

on(`GET ${family}/exportBatchPayTemplate`, ({ query }: Call) => {
  const lines = expertRows(query.activityId)
    .filter((row) => row.isServiceSign && !isLocked(row))
    .map(({ name, bank, kaihuhang, netFee }) => [name, bank, kaihuhang, netFee].join())
  return new FileReply('银行代付表.csv', `\uFEFF姓名,卡号,开户行,金额\r\n${lines.join('\r\n')}`, 'text/csv')
})
on(`GET ${family}/exportIdCardPrintPdf`, () => new FileReply('身份证拼版.pdf', pdf, 'application/pdf'))
