/*
 * Runs a call for papers from the call itself to the marks: it stores calls and papers, moves
 * papers from status to status with a log, and computes scores and figures for the replies. The
 * routes share the records of papers, calls and logs here and the reviewers and assignments of
 * paperReviews.ts. Replies about papers go through summary, which joins all of these, so derived
 * values such as the total score aren't stored. Status changes go through move, which writes the
 * log and gives an accepted paper its letter.
 */
import { userOf } from '../account.ts'
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { pathOfFile, pdf } from '../media/files.ts'
import { idsOf, keep, matching, oneOf } from '../keep.ts'
import { assign, assignments, groups, reviewers } from './paperReviews.ts'
import { attendees } from '../world.ts'

/** The annual conference's call for papers, and what was handed in. */
const ANNUAL = '1001'
const CALL = 901

// ---------- The call ----------

interface Named extends Record<string, unknown> {
  id?: number
}
interface PaperCall extends Record<string, unknown> {
  id: number
  activityId: string
  categoryList: Named[]
  criteriaList: Named[]
}

/**
 * The order fixes the ids 911 to 913, which the seeded papers and the reviewers' groups refer to.
 */
const topics = [
  ['临床研究', 'Clinical Research', '前瞻或回顾性临床研究', 'Prospective and retrospective studies'],
  ['基础研究', 'Basic Research', '细胞与动物实验', 'Cell and animal experiments'],
  ['病例报告', 'Case Report', '单例或小样本病例', 'Single cases and small series'],
]
/**
 * The weights add up to 100, so a total is out of 100. The order matters too: a review's marks are
 * matched to the dimensions by position.
 */
const dimensions: [name: string, english: string, weight: number][] = [
  ['科学性', 'Scientific Rigor', 25],
  ['创新性', 'Originality & Innovation', 25],
  ['实用性', 'Clinical & Practical Value', 20],
  ['规范性', 'Standardization & Ethics', 15],
  ['表达与展示', 'Clarity & Presentation', 15],
]

const calls = records<PaperCall[]>(() => [
  {
    id: CALL,
    activityId: ANNUAL,
    status: 1,
    blindReviewMode: 1,
    minReviewerCount: 2,
    title: '春季心血管年会学术征文',
    titleEn: 'Spring Cardiology Congress: Call for Papers',
    descriptionEn: 'Abstracts have four parts: objective, methods, results and conclusion.',
    description: '欢迎投稿。摘要请按目的、方法、结果、结论四段撰写。',
    submissionStartTime: stamp(-40, '08:00:00'),
    submissionEndTime: stamp(5, '18:00:00'),
    reviewEndTime: stamp(19, '18:00:00'),
    maxWordCount: 500,
    maxFileSize: 10,
    allowedFileTypes: 'pdf,doc,docx',
    submissionTypes: 'oral,poster,paper',
    requireEthics: 1,
    requireConflict: 1,
    requireApply: 0,
    enablePosterShow: 1,
    posterShowNeedReview: 1,
    categoryList: topics.map(([name, nameEn, description, descriptionEn], n) => ({
      id: 911 + n,
      paperCallId: CALL,
      name,
      nameEn,
      description,
      descriptionEn,
      orderBy: n,
      status: 1,
    })),
    criteriaList: dimensions.map(([criteriaName, criteriaNameEn, weight], n) => ({
      id: 921 + n,
      paperCallId: CALL,
      criteriaName,
      criteriaNameEn,
      weight,
      maxScore: 10,
      description: '',
      descriptionEn: '',
      orderBy: n,
      status: 1,
    })),
  },
])

/**
 * One counter for calls, their entries, papers, authors and files. It starts above the seeded
 * calls and papers.
 */
let lastId = 9900
/** Entries travel without ids: those of the same name stay the same. */
const kept = (sent: Named[], before: Named[] = [], name: string) =>
  sent.map((entry) => ({ ...entry, id: before.find((one) => one[name] === entry[name])?.id ?? ++lastId }))

/**
 * Builds the call to store without touching before. Fields that the body leaves out keep their old
 * values, except the two lists: one that isn't sent becomes empty. An entry keeps its id only if
 * its name is unchanged, so a renamed category gets a new id, and papers holding the old one no
 * longer find it.
 */
function takeCall({ body }: Call, before?: PaperCall) {
  if (!String(body.title ?? '').trim()) throw new Refusal('征文标题不能为空')
  return {
    ...before,
    ...body,
    id: before?.id ?? ++lastId,
    activityId: String(body.activityId),
    categoryList: kept(body.categoryList ?? [], before?.categoryList, 'name'),
    criteriaList: kept(body.criteriaList ?? [], before?.criteriaList, 'criteriaName'),
  }
}
on('GET /paper/call/findByActivityId/:id', (_call, id) => ({
  paperCall: calls.value.find(({ activityId }) => activityId === id) ?? null,
}))
on('POST /paper/call/save', (call) => {
  // An activity has at most one call, on which findByActivityId relies when it takes the first
  // match.
  if (calls.value.some(({ activityId }) => activityId === String(call.body.activityId)))
    throw new Refusal('本会议已有征文活动')
  calls.value.push(takeCall(call))
})
on('POST /paper/call/update', (call) => {
  const before = oneOf(calls.value, call.body.id)
  // Written into the stored object, so the call keeps its place in the list. takeCall has run by
  // then, and a refused title leaves the call as it was.
  Object.assign(before, takeCall(call, before))
})

// ---------- Papers ----------

interface Author extends Record<string, unknown> {
  name: string
  organization: string
  email: string
  isFirstAuthor: number
}
interface Paper extends Record<string, unknown> {
  id: number
  activityId: string
  paperCallId: number | string
  categoryId?: number | string
  submissionType: string
  status: string
  titleCn: string
  authorList: Author[]
  attachmentList: Record<string, unknown>[]
  acceptanceLetterUrl?: string
}

const subjects = ['急性心肌梗死', '慢性心力衰竭', '心房颤动', '难治性高血压', '主动脉瓣狭窄']
/**
 * Five studies by five subjects name exactly 25 papers without repeating a title; a 26th would
 * find no study.
 */
const studies = [
  '患者出院后两年的多中心随访研究',
  '早期识别模型的建立与验证',
  '围术期护理路径的优化',
  '合并糖尿病时的用药选择',
  '影像学特征分析一例',
]
const types = ['oral', 'poster', 'paper']

/**
 * Seeds a spread of statuses by paper number. Numbers 8 to 12 must stay under review, because
 * paperReviews.ts seeds assignments for just those papers, 9008 to 9012.
 */
function statusOf(n: number) {
  if ([1, 2, 3, 21].includes(n)) return 'accepted'
  if (n === 4) return 'published'
  if (n >= 5 && n <= 7) return 'rejected'
  if (n >= 8 && n <= 12) return 'under_review'
  if (n === 13 || n === 14) return 'initial_review'
  if (n === 15 || n === 16) return 'revision'
  if (n === 17) return 'resubmitted'
  return n === 25 ? 'draft' : 'submitted'
}
const letterOf = (id: number) => `/wx/paper/letter/${id}`

/**
 * Everything follows from n, which runs from 1 to 25. For n = 21 the guest is the first one again,
 * the type is "paper", the id is 9021, the title joins the first subject with the last study, and
 * the paper was submitted 9 days ago.
 */
function paper(n: number): Paper {
  const guest = (n - 1) % 20 // KZ-01 to KZ-20, then again from the first
  const { contact, unit, mobile } = attendees.value[guest]!
  const type = types[(n - 1) % 3]!
  const id = 9000 + n
  // fields comes last, so it overrides the id, the address and the flags set here. The third guest
  // has no email address, which affects papers 3 and 23.
  const author = (name: string, organization: string, fields: object) => ({
    id: id * 10,
    name,
    organization,
    phone: mobile,
    isFirstAuthor: 0,
    isCorrespondingAuthor: 0,
    email: guest === 2 ? '' : `kz${guest + 1}@yunshan.example`,
    orderBy: 0,
    ...fields,
  })
  const second = author('卫明川', '松岭大学附属医院', {
    id: id * 10 + 1,
    email: 'weimc@songling.example',
    phone: '13700002222',
    isCorrespondingAuthor: 1,
    orderBy: 1,
  })
  return {
    id,
    activityId: ANNUAL,
    paperCallId: CALL,
    submissionType: type,
    status: statusOf(n),
    categoryId: n <= 12 ? 911 : n <= 20 ? 912 : 913,
    titleCn: subjects[(n - 1) % 5]! + studies[Math.floor((n - 1) / 5)]!,
    titleEn: n === 1 ? 'Two-year follow-up after acute myocardial infarction: a multicentre study' : '',
    keywords: `${subjects[(n - 1) % 5]}，随访；多中心`,
    abstractText:
      '目的：评估现有方案的效果。方法：回顾性纳入 312 例患者。结果：主要终点显著改善。结论：方案安全可行。',
    posterSummary: type === 'poster' ? '312 例患者随访两年，主要终点显著改善。' : '',
    posterCoverUrl: type === 'poster' ? pathOfFile('春季心血管年会-主视觉.svg') : '',
    posterFileUrl: type === 'poster' ? pathOfFile('春季心血管年会-会议通知.pdf') : '',
    posterPublishStatus: 0,
    posterDisplayOrder: 0,
    posterRecommend: 0,
    posterRecommendOrder: 0,
    posterViewCount: 0,
    conflictStatement: n === 8 ? '受云杉基金会资助' : 1,
    ethicsStatement: 1,
    authorList: [author(contact, unit, { isFirstAuthor: 1 }), ...(n === 1 ? [second] : [])],
    attachmentList: [
      {
        id: id * 10,
        fileName: `${contact}-全文.pdf`,
        fileType: 'pdf',
        fileSize: 482_133,
        fileUrl: pathOfFile('春季心血管年会-会议通知.pdf'),
      },
    ],
    submitterName: contact,
    submitTime: n === 25 ? '' : stamp(n - 30, '14:20:00'),
    createOn: stamp(n - 30, '14:05:00'),
    ...([1, 2, 4, 5].includes(n) && { acceptanceLetterUrl: letterOf(id) }),
  }
}
/**
 * Reversed so that the latest paper comes first; submitting puts new ones at the front as well.
 */
const papers = records<Paper[]>(() => Array.from({ length: 25 }, (_, n) => paper(n + 1)).toReversed())

interface StatusLog {
  submissionId: number
  fromStatus: string
  toStatus: string
  operatorName: string
  remark: string
  createOn: string
}
const logs = records<StatusLog[]>(() =>
  papers.value.flatMap(({ id: submissionId, status, submitTime, submitterName }) => {
    // A draft was never handed in, so it has no history.
    if (status === 'draft') return []
    const handedIn = {
      fromStatus: '',
      toStatus: 'submitted',
      operatorName: String(submitterName),
      remark: '',
    }
    const first = { submissionId, ...handedIn, createOn: String(submitTime) }
    // The seeded history jumps from submitted straight to the present status in one step. It
    // stands before the first entry because logs run from newest to oldest.
    const moved = { ...first, fromStatus: 'submitted', toStatus: status, operatorName: 'admin' }
    return status === 'submitted' ? [first] : [{ ...moved, createOn: stamp(-3, '09:00:00') }, first]
  }),
)

function move(call: Call, ids: unknown[], status: string, remark = '') {
  // map looks up all the papers before the first one is changed, so an error from oneOf leaves
  // every status and log untouched.
  for (const one of ids.map((id) => oneOf(papers.value, id, '稿件不存在或已删除'))) {
    // The old status has to be read here, before it is overwritten below, or the log would lose
    // it.
    const { id: submissionId, status: fromStatus } = one
    const operatorName = userOf(call).realName || userOf(call).username
    logs.value.unshift({
      submissionId,
      fromStatus,
      toStatus: status,
      operatorName,
      remark,
      createOn: stamp(),
    })
    one.status = status
    // A letter that exists keeps its address when a paper is accepted again.
    if (status === 'accepted') one.acceptanceLetterUrl ??= letterOf(submissionId)
  }
}

// ---------- Marks ----------

const callOf = ({ paperCallId }: Paper) => calls.value.find(({ id }) => String(id) === String(paperCallId))
/**
 * A paper whose call is gone has no criteria, hence no mark lines and a total of 0.
 */
const criteriaOf = (one: Paper) => callOf(one)?.criteriaList ?? []
const reviewerOf = (id: unknown) => reviewers.value.find((one) => String(one.id) === String(id))
const assignmentsOf = (paperId: unknown) =>
  assignments.value.filter(({ submissionId }) => String(submissionId) === String(paperId))

/**
 * Pairs marks with criteria by position and leaves out criteria that have no mark. Reordering a
 * call's criteria therefore shifts marks already given to other criteria.
 */
const marksOf = (one: Paper, marks: number[] = []) =>
  criteriaOf(one).flatMap(({ id: criteriaId, criteriaName, weight, maxScore }, n) =>
    marks[n] === undefined ? [] : [{ criteriaId, criteriaName, weight, maxScore, score: marks[n] }],
  )
/**
 * Each mark counts as a share of its maximum, times the weight. Marks 8, 9, 8, 7, 8 for paper 9008
 * give 20 + 22.5 + 16 + 10.5 + 12 = 81.
 */
const totalOf = (one: Paper, marks?: number[]) =>
  marksOf(one, marks).reduce((sum, { score, weight, maxScore }) => {
    return sum + (score / Number(maxScore)) * Number(weight)
  }, 0)

// ---------- What replies say of a paper ----------

/** As an address that can be passed on */
const withSite = ({ origin }: Call, path?: unknown) =>
  String(path ?? '').startsWith('/wx/') ? `${origin}${path}` : path

/**
 * Joins a paper with its category, first author, reviewers and scores into a new object, leaving
 * the record as it is. totalScore is the mean over completed reviews, or null while there are
 * none, and finalDecision is the first comment that isn't empty. reviewerInfo packs ids and names
 * into one string, as in 9521::A||9522::B.
 */
function summary(one: Paper, call: Call) {
  // Assignments of reviewers who no longer exist are dropped here; the name lookup below depends
  // on it.
  const assigned = assignmentsOf(one.id).filter(({ reviewerId }) => reviewerOf(reviewerId))
  const done = assigned.filter(({ status }) => status === 'completed')
  const totals = done.map(({ marks }) => totalOf(one, marks))
  const named = assigned.map(({ reviewerId }) => ({ id: reviewerId, name: reviewerOf(reviewerId)!.name }))
  // Falls back to the first in the list if nobody is flagged; with no authors at all the three
  // fields stay undefined.
  const first = one.authorList.find(({ isFirstAuthor }) => isFirstAuthor) ?? one.authorList[0]
  const topic = calls.value
    .flatMap(({ categoryList }) => categoryList)
    .find(({ id }) => String(id) === String(one.categoryId))
  return {
    ...one,
    categoryName: topic?.name ?? '',
    firstAuthorName: first?.name,
    firstAuthorOrg: first?.organization,
    firstAuthorEmail: first?.email,
    reviewCount: assigned.length,
    completedReviewCount: done.length,
    reviewerInfo: named.map(({ id, name }) => `${id}::${name}`).join('||'),
    reviewerNames: named.map(({ name }) => name).join('、'),
    totalScore: totals.length ? totals.reduce((sum, total) => sum + total) / totals.length : null,
    finalDecision: done.map(({ comment }) => comment).find(Boolean) ?? '',
    acceptanceLetterUrl: withSite(call, one.acceptanceLetterUrl),
    posterCoverUrl: withSite(call, one.posterCoverUrl),
    posterFileUrl: withSite(call, one.posterFileUrl),
    attachmentList: one.attachmentList.map((file) => ({ ...file, fileUrl: withSite(call, file.fileUrl) })),
  }
}

/**
 * Drops the bulky fields from list rows; undefined values vanish when the reply is written as
 * JSON.
 */
const inList = (one: Paper, call: Call) => ({
  ...summary(one, call),
  authorList: undefined,
  attachmentList: undefined,
  abstractText: undefined,
})

function found({ query, ...call }: Call) {
  // These three are handled here and kept from matching, which gets the other parameters.
  const { statusList, reviewerId, assignmentStatus, ...rest } = query
  // Reviewer and status must fit the same assignment: 9521 with "completed" finds papers 9008,
  // 9009 and 9010. Without a reviewerId the assignment status has no effect.
  const isReviewed = ({ id }: Paper) =>
    !reviewerId ||
    assignmentsOf(id).some(
      (one) =>
        String(one.reviewerId) === reviewerId && (!assignmentStatus || one.status === assignmentStatus),
    )
  const rows = papers.value
    .filter(({ status }) => !statusList || statusList.split(',').includes(status))
    .filter(isReviewed)
  // Rows are summarised before they are matched, so the remaining parameters meet derived fields
  // such as firstAuthorName too.
  return matching(
    rows.map((one) => inList(one, { query, ...call })),
    rest,
  )
}

/** What staff may write; the rest belongs to the server. */
function written({ body }: Call) {
  if (!String(body.titleCn ?? '').trim()) throw new Refusal('论文标题不能为空')
  // Authors and files get new ids on each save, also when nothing about them changed, so don't
  // hold on to these ids.
  const numbered = (list: object[] = []) => list.map((entry) => ({ ...entry, id: ++lastId }))
  return { ...body, authorList: numbered(body.authorList), attachmentList: numbered(body.attachmentList) }
}

/**
 * Writes fields onto papers without a log entry; a change of status that should show in the
 * history belongs in move.
 */
const set = (ids: unknown[], fields: object) => {
  for (const id of ids) Object.assign(oneOf(papers.value, id, '稿件不存在或已删除'), fields)
}

// The poster routes take id or ids out of the body first, so that only the remaining fields are
// written onto the papers.
keep(
  '/paper/submission',
  papers,
  { one: 'submission' },
  {
    'GET /list': (call) => paged(found(call), call.query),
    'GET /info/:id': (call, id) => ({
      submission: summary(oneOf(papers.value, id, '稿件不存在或已删除'), call),
    }),
    'GET /statusLogs/:id': (_call, id) => ({
      logs: logs.value.filter(({ submissionId }) => String(submissionId) === id),
    }),
    'POST /submit': (call) => {
      const sent = written(call)
      const id = ++lastId
      // id, status and submitter follow the sent fields and so win over whatever the body says.
      const made = { ...sent, id, status: 'submitted', submitterName: userOf(call).username }
      papers.value.unshift({ ...(made as unknown as Paper), submitTime: stamp(), createOn: stamp() })
    },
    'POST /updateBaseInfo': (call) => set([call.body.id], { ...written(call), id: Number(call.body.id) }),
    'POST /updateStatus': (call) => move(call, [call.body.id], call.body.status, call.body.remark),
    'POST /batchUpdateStatus': (call) => move(call, call.body.ids, call.body.status, call.body.remark),
    'POST /regenerateAcceptanceLetter/:id': (call, id) => {
      // Replaces the stored address, where move keeps an existing one. It is stored without the
      // site, which is added only in the reply.
      set([id], { acceptanceLetterUrl: letterOf(Number(id)) })
      return { acceptanceLetterUrl: withSite(call, letterOf(Number(id))) }
    },
    'POST /updatePosterPublishStatus': ({ body: { id, ...fields } }) => set([id], fields),
    'POST /batchUpdatePosterPublishStatus': ({ body: { ids, ...fields } }) => set(ids, fields),
    'POST /batchUpdatePosterRecommend': ({ body: { ids, ...fields } }) => set(ids, fields),
  },
)
// Every id yields the same PDF under the same name.
on('GET /paper/letter/:id', () => new FileReply('录用通知函.pdf', pdf, 'application/pdf'), { open: true })

// ---------- Figures ----------

const countBy = (rows: Paper[], field: keyof Paper) =>
  rows.reduce<Record<string, number>>((counts, row) => {
    // A paper without the field is counted under the key "undefined".
    const key = String(row[field])
    return { ...counts, [key]: (counts[key] ?? 0) + 1 }
  }, {})

// Drafts appear in draftCount and byStatus only. The seeded 25 papers give a total of 24 and one
// draft.
on('GET /paper/statistics/submissionStats/:id', (_call, id) => {
  const all = papers.value.filter(({ paperCallId }) => String(paperCallId) === id)
  const valid = all.filter(({ status }) => status !== 'draft')
  return {
    stats: {
      total: valid.length,
      draftCount: all.length - valid.length,
      byStatus: countBy(all, 'status'),
      byType: countBy(valid, 'submissionType'),
      byCategory: countBy(valid, 'categoryId'),
    },
  }
})
on('GET /paper/statistics/reviewProgress/:id', (_call, id) => {
  // Starts from the papers, so assignments whose paper is gone don't count.
  const all = papers.value
    .filter(({ paperCallId }) => String(paperCallId) === id)
    .flatMap((one) => assignmentsOf(one.id))
  const completedAssignments = all.filter(({ status }) => status === 'completed').length
  return {
    progress: {
      totalAssignments: all.length,
      completedAssignments,
      pendingAssignments: all.length - completedAssignments,
    },
  }
})

// ---------- Reviewers and their work ----------

const withCounts = (reviewer: (typeof reviewers.value)[number]) => {
  const own = assignments.value.filter(({ reviewerId }) => reviewerId === reviewer.id)
  const completedCount = own.filter(({ status }) => status === 'completed').length
  return { ...reviewer, assignedCount: own.length, completedCount }
}
keep(
  '/paper/reviewer',
  reviewers,
  { one: 'reviewer', show: withCounts },
  {
    'GET /listByActivityId/:id': (_call, id) => ({
      list: reviewers.value.filter(({ activityId }) => activityId === id).map(withCounts),
    }),
  },
)
keep(
  '/paper/reviewer/group',
  groups,
  { one: 'group' },
  {
    'GET /list': ({ query }) => ({ list: matching(groups.value, query) }),
  },
)

// Marks and comment are taken out: the list tells who has the paper and how far they are, while
// the score routes give the judgement.
on('GET /paper/assignment/findBySubmission/:id', (_call, id) => ({
  list: assignmentsOf(id).map(({ marks: _marks, comment: _comment, ...one }) => ({
    ...one,
    deadline: callOf(oneOf(papers.value, id))?.reviewEndTime,
    reviewerName: reviewerOf(one.reviewerId)?.name,
    reviewerOrg: reviewerOf(one.reviewerId)?.organization,
  })),
}))
on('POST /paper/assignment/assignManual', ({ body: { submissionId, reviewerIds } }) =>
  assign(oneOf(papers.value, submissionId, '稿件不存在或已删除').id, reviewerIds),
)
// Gives each submitted paper of the call to the first two reviewers in its category's group. Of
// the seeded ones, 9018 to 9020 in category 912 go to 9523 and 9524, while 9022 to 9024 in 913
// have no group and stay submitted.
on('POST /paper/assignment/assignAuto', (call) => {
  const open = papers.value.filter(
    ({ status, paperCallId }) =>
      status === 'submitted' && String(paperCallId) === String(call.body.paperCallId),
  )
  for (const { id, categoryId } of open) {
    const able = groups.value.filter((group) => String(group.categoryId) === String(categoryId))
    // Without this, a paper with no reviewers would still be moved to under_review.
    if (!able.length) continue
    assign(
      id,
      able.slice(0, 2).map(({ reviewerId }) => reviewerId!),
    )
    move(call, [id], 'under_review', '自动均摊分配')
  }
})
on('POST /paper/assignment/delete', (call) => {
  const gone = idsOf(call)
  // The papers keep their status, even when their last assignment goes.
  assignments.value = assignments.value.filter(({ id }) => !gone.includes(String(id)))
})

// One line for each mark, with the reviewer's overall verdict repeated on it; an assignment
// without marks adds no line.
on('GET /paper/score/findBySubmission/:id', (_call, id) => ({
  list: assignmentsOf(id).flatMap(({ id: assignmentId, reviewerId, marks, recommendation, comment }) =>
    marksOf(oneOf(papers.value, id), marks).map((line) => ({
      assignmentId,
      reviewerId,
      reviewerName: reviewerOf(reviewerId)?.name,
      recommendation,
      comment,
      ...line,
    })),
  ),
}))
on('GET /paper/score/reviewerDetail', ({ query: { submissionId = '', reviewerId } }) => {
  // A pending assignment is found as well; it is reported as not submitted, with no scores.
  const found = assignmentsOf(submissionId).find((one) => String(one.reviewerId) === reviewerId)
  if (!found) throw new Refusal('该专家未分配本稿件')
  const { status, completeTime, recommendation, comment, marks } = found
  return {
    detail: {
      reviewerName: reviewerOf(reviewerId)?.name,
      submitted: status === 'completed',
      assignment: { completeTime },
      overall: { recommendation, comment },
      dimensionScores: marksOf(oneOf(papers.value, submissionId), marks),
    },
  }
})
