/*
 * Gives the codes of papers, reviews and recommendations their labels and tones, and turns backend
 * rows into the objects that other code, such as the mails, works with. Codes are put into lower
 * case before a lookup, and those of papers also lose their aliases; a code without an entry falls
 * back to a default or to its own text. toPaper does not normalize status or submissionType, so
 * comparisons have to go through the helpers here.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { wordOn, type Lamp } from '@/services/format/labels.ts'
import { countOf, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** The records of a call for papers, tidied where they arrive, and what their codes are called. */

// ---------- States ----------

interface PaperStatus extends Lamp<'tabs'> {
  /**
   * In lower case, as normalizePaperStatus returns it, because statusOf compares exactly.
   */
  code: string
}

/** In the order of every overview */
export const paperStatuses: readonly PaperStatus[] = [
  { code: 'draft', label: '草稿', tone: 'slate' },
  { code: 'submitted', label: '已提交', tone: 'info' },
  { code: 'initial_review', label: '初审中', tone: 'warn' },
  { code: 'under_review', label: '评审中', tone: 'warn' },
  { code: 'revision', label: '需修改', tone: 'warn' },
  { code: 'resubmitted', label: '重新提交', tone: 'info', on: { tabs: '重提' } },
  { code: 'accepted', label: '已录用', tone: 'ok' },
  { code: 'rejected', label: '已驳回', tone: 'danger' },
  { code: 'published', label: '已发布', tone: 'ok' },
]

const lowerCase = (value: unknown) => textOf(value).toLowerCase()
/**
 * Second names of two states. The keys are in lower case, since the lookup comes after lowerCase.
 */
const aliases: Record<string, string> = { pending: 'submitted', reviewing: 'under_review' }

/**
 * ' PENDING ' becomes pending and then submitted. A code without an alias comes back in lower
 * case, known or not, and an empty one stays empty, so the result need not be in paperStatuses.
 */
export const normalizePaperStatus = (status: unknown) => aliases[lowerCase(status)] ?? lowerCase(status)
const statusOf = (status: unknown) => paperStatuses.find(({ code }) => code === normalizePaperStatus(status))

/**
 * An unknown code shows its own text. The inner || is needed because an empty text has to give way
 * to 已提交, which ?? would not do.
 */
export const paperStatusLabel = (status: unknown) => statusOf(status)?.label ?? (textOf(status) || '已提交')
export const paperStatusPill = (status: unknown): Tone => statusOf(status)?.tone ?? 'warn'
/**
 * A published paper counts as accepted, as it does for the acceptance mail and in the statistics.
 */
export const isPaperAccepted = (status: unknown) =>
  ['accepted', 'published'].includes(normalizePaperStatus(status))
export const isPaperRejected = (status: unknown) => normalizePaperStatus(status) === 'rejected'

/** What staff may decide, whatever the state was */
export const paperStatusActions = [
  { code: 'initial_review', label: '设为初审中', desc: '进入会务组形式与合规初审' },
  { code: 'under_review', label: '设为评审中', desc: '进入专家在线盲审阶段' },
  { code: 'revision', label: '退回修改', desc: '通知作者根据评审意见修改重提' },
  { code: 'accepted', label: '审定录用', desc: '确认录用并触发录用通知与电子录用函' },
  { code: 'published', label: '标记已发布', desc: '已正式收录或上线展示' },
  { code: 'rejected', label: '驳回稿件', desc: '评审未通过并发送未录用通知', danger: true },
] as const
/**
 * Narrower than the states: draft, submitted and resubmitted are not among the decisions.
 */
export type PaperDecision = (typeof paperStatusActions)[number]['code']

/** The tabs of the list, drafts last, and what each asks the backend for */
export const paperFilterTabs = [
  { value: 'all', label: '全部', asks: {} },
  {
    value: 'pending_all',
    label: '待审汇总',
    asks: { statusList: 'submitted,initial_review,under_review,revision,resubmitted' },
  },
  ...[...paperStatuses.slice(1), paperStatuses[0]!].map((status) => ({
    value: status.code,
    label: wordOn(status, 'tabs'),
    asks: { status: status.code },
  })),
]

// ---------- Types ----------

export const submissionTypeOptions = [
  { value: 'oral', label: '口头报告 (Oral)' },
  { value: 'poster', label: '壁报交流 (Poster)' },
  { value: 'paper', label: '学术论文 (Paper)' },
]
/**
 * The empty key names papers without a type. A type that has no entry is shown as the record has
 * it, so video stays video.
 */
const typeLabels: Record<string, string> = {
  '': '学术投稿',
  oral: '口头报告',
  poster: '壁报交流',
  paper: '学术论文',
}
export const paperTypeLabel = (type: unknown) => typeLabels[lowerCase(type)] ?? textOf(type)
export const isPoster = ({ submissionType }: { submissionType: string }) =>
  lowerCase(submissionType) === 'poster'

/** Files that authors may be allowed to hand in */
export const paperFileTypes = [
  { value: 'pdf', label: 'PDF' },
  { value: 'doc', label: 'Word (.doc)' },
  { value: 'docx', label: 'Word (.docx)' },
  { value: 'ppt', label: 'PPT (.ppt)' },
  { value: 'pptx', label: 'PPT (.pptx)' },
  { value: 'xlsx', label: 'Excel (.xlsx)' },
  { value: 'jpg', label: '图片 (.jpg)' },
  { value: 'png', label: '图片 (.png)' },
]

// ---------- Reviews ----------

const declined: Lamp = { label: '已拒审', tone: 'danger' }
const assignmentStates: Record<string, Lamp> = {
  completed: { label: '已完成', tone: 'ok' },
  rejected: declined,
  declined,
}
/**
 * Only completion and the two words for a refusal are told apart; whatever else comes, even an
 * unknown code, reads 待评审.
 */
const assignmentStateOf = (status: unknown): Lamp =>
  assignmentStates[lowerCase(status)] ?? { label: '待评审', tone: 'warn' }
export const assignmentStatusLabel = (status: unknown) => assignmentStateOf(status).label
export const assignmentStatusPill = (status: unknown) => assignmentStateOf(status).tone

const accept: Lamp = { label: '建议录用', tone: 'ok' }
const revise: Lamp = { label: '建议修改', tone: 'warn' }
const reject: Lamp = { label: '建议拒稿', tone: 'danger' }
/**
 * Several spellings share one lamp, and oral counts as advice to accept. poster has a label of its
 * own but the same tone, ok.
 */
const recommendations: Record<string, Lamp> = {
  '': { label: '暂无建议', tone: 'warn' },
  accept,
  accepted: accept,
  oral: accept,
  poster: { label: '建议壁报', tone: 'ok' },
  revision: revise,
  revise,
  reject,
  rejected: reject,
}
/**
 * Unlike an assignment state, an unknown recommendation shows its own text; its tone is then warn.
 */
export const recommendationLabel = (value: unknown) =>
  recommendations[lowerCase(value)]?.label ?? textOf(value)
export const recommendationPill = (value: unknown) => recommendations[lowerCase(value)]?.tone ?? 'warn'

/** "7::罗敬之||8::袁若琳": the reviewers of a paper, each once */
export function parseReviewerInfo(text: string) {
  // flatMap drops a piece that lacks an id or a name, so 9:: gives nothing.
  const named = text.split('||').flatMap((piece) => {
    // The first :: parts the id from the name and the rest is joined again, so 8::A::B gives the
    // id 8 and the name A::B.
    const [id, ...name] = piece.split('::')
    const reviewer = { id: normalizeId(id), name: textOf(name.join('::')) }
    return reviewer.id && reviewer.name ? [reviewer] : []
  })
  // The first entry of an id wins. The ids are normalized by now, so two spellings that normalize
  // alike count as one.
  return named.filter(({ id }, n) => named.findIndex((one) => one.id === id) === n)
}

/** What a question says of some papers among many, by name; nothing where there are none */
export const somePapers = (papers: readonly { title: string }[], what: string) =>
  papers.length
    ? `其中 ${papers.length} 篇${what}：${namesInQuestion(
        papers.map(({ title }) => title || '未命名学术投稿'),
        '篇',
      )}。`
    : ''

// ---------- Records ----------

export type Paper = ReturnType<typeof toPaper>
/**
 * Derived from what toPaper returns, so a field added to its attachments is in this type at once.
 */
export type PaperAttachment = Paper['attachments'][number]

/** A list's rows have neither authors nor files. */
export const toPaper = (row: Row) => ({
  ...textsOf(
    row,
    'titleCn',
    'titleEn',
    'status',
    'submissionType',
    'categoryName',
    'keywords',
    'abstractText',
  ),
  ...textsOf(row, 'firstAuthorName', 'firstAuthorOrg', 'firstAuthorEmail', 'submitterName', 'email'),
  ...textsOf(row, 'posterSummary', 'posterCoverUrl', 'posterFileUrl', 'acceptanceLetterUrl'),
  ...textsOf(row, 'totalScore', 'reviewerNames', 'finalDecision', 'conflictStatement', 'ethicsStatement'),
  id: normalizeId(row.id),
  title: textOf(row.titleCn) || textOf(row.titleEn) || textOf(row.title),
  author: textOf(row.firstAuthorName) || textOf(row.submitterName),
  time: textOf(row.submitTime) || textOf(row.createOn),
  reviewers: parseReviewerInfo(textOf(row.reviewerInfo)),
  reviewCount: countOf(row.reviewCount),
  completedReviewCount: countOf(row.completedReviewCount),
  posterPublished: isOne(row.posterPublishStatus),
  posterRecommended: isOne(row.posterRecommend),
  posterDisplayOrder: textOf(row.posterDisplayOrder) || '0',
  posterRecommendOrder: textOf(row.posterRecommendOrder) || '0',
  posterViewCount: countOf(row.posterViewCount),
  authors: rowsOf(row.authorList).map((author) => ({
    ...textsOf(author, 'name', 'organization', 'email', 'phone'),
    isFirst: isOne(author.isFirstAuthor),
    isCorresponding: isOne(author.isCorrespondingAuthor),
  })),
  attachments: rowsOf(row.attachmentList).map((file) => ({
    ...textsOf(file, 'fileName', 'fileUrl', 'fileType'),
    fileSize: countOf(file.fileSize),
  })),
})

export type PaperCall = ReturnType<typeof toPaperCall>

/** What the page needs of the call; its settings are edited in a form of their own. */
export const toPaperCall = (row: Row) => ({
  ...textsOf(row, 'title', 'allowedFileTypes', 'submissionTypes'),
  id: normalizeId(row.id),
  maxWordCount: countOf(row.maxWordCount),
  /** MB */
  maxFileSize: countOf(row.maxFileSize),
  categories: rowsOf(row.categoryList).map((category) => ({
    ...textsOf(category, 'name', 'nameEn'),
    id: normalizeId(category.id),
  })),
})

export type PaperReviewer = ReturnType<typeof toPaperReviewer>

/**
 * email and assignedCount go into the mails to reviewers, name and phone into the credentials text
 * of reviewer.ts, so renaming a field here touches both.
 */
export const toPaperReviewer = (row: Row) => ({
  ...textsOf(row, 'name', 'organization', 'specialty', 'email', 'phone', 'password'),
  id: normalizeId(row.id),
  enabled: isOne(row.status, 1),
  assignedCount: countOf(row.assignedCount),
  completedCount: countOf(row.completedCount),
})
