/*
 * Holds the fallback texts of the paper mails, decides which scene suits a paper, and works out
 * who can be written to. The two builders turn papers or reviewers into addressees of one shape
 * and hand them to recipientsOf, which applies typed addresses, checks them and merges doubles.
 * The params they fill answer to the ${} marks in the texts, so marks, variable lists and builders
 * have to change together. toMailTask stands apart: it reads the state of a sending task from a
 * backend row.
 */
import type { Lamp } from '@/services/format/labels.ts'
import { countOf, textOf, type Row } from '@/services/format/record.ts'
import { normalizePaperStatus, type Paper, type PaperReviewer } from './papers.ts'

/** Mails to authors and reviewers: their texts, and who gets one. */

// ---------- Texts ----------

const html = (...paragraphs: string[]) => paragraphs.map((text) => `<p>${text}</p>`).join('\n')
/**
 * Single quotes keep ${paperTitle} as plain text for the backend. In the backtick strings below,
 * ${paper} is replaced at once by this constant, while a mark such as \${categoryName} needs its
 * backslash to stay a mark.
 */
const paper = '<strong>《${paperTitle}》</strong>'
const conference = '<strong>${activityName}</strong>'

/** In the order in which they are offered. What is in `${}` the backend fills in for each recipient. */
export const paperMailTemplates = [
  {
    code: 'PAPER_ACCEPT',
    name: '论文录用通知函',
    desc: '下发录用结果、交流形式并自动附带电子录用函',
    audience: 'paper',
    theme: 'academic_blue',
    fallbackSubject: '【录用通知】恭喜您的论文《${paperTitle}》被${activityName}正式录用',
    fallbackHtml: html(
      '尊敬的 ${name} 老师：',
      `您好！经大会学术委员会严格评审，您的论文${paper}已被${conference}正式录用，交流形式为<strong>\${submissionTypeLabel}</strong>（专题：\${categoryName}）。`,
      '评审意见/说明：${reviewComment}',
      '如随信附有电子录用函，请妥善保存。期待与您在大会现场相聚！',
    ),
  },
  {
    code: 'PAPER_REVISION',
    name: '论文退修意见通知',
    desc: '汇总评审专家修改意见通知作者修改重提',
    audience: 'paper',
    theme: 'classic_gold',
    fallbackSubject: '【退修通知】请修改完善您的投稿论文《${paperTitle}》 - ${activityName}',
    fallbackHtml: html(
      '尊敬的 ${name} 老师：',
      `您好！感谢您向${conference}投稿${paper}。经专家评审，建议您对论文作进一步修改完善。`,
      '修改意见：${reviewComment}',
      '请尽快登录会议投稿系统，修改后重新提交。感谢您的支持！',
    ),
  },
  {
    code: 'PAPER_SUBMIT_CONFIRM',
    name: '投稿收到回执',
    desc: '向作者发送收稿确认与后续评审进度说明',
    audience: 'paper',
    theme: 'academic_blue',
    fallbackSubject: '【收稿回执】已收到您的论文投稿《${paperTitle}》 - ${activityName}',
    fallbackHtml: html(
      '尊敬的 ${name} 老师：',
      `您好！您向${conference}投稿的论文${paper}已收到（类型：\${submissionTypeLabel}，专题：\${categoryName}）。`,
      '论文已进入学术评审，结果确定后将第一时间通知您。感谢您的支持！',
    ),
  },
  {
    code: 'PAPER_REJECT',
    name: '未录用感谢信',
    desc: '礼貌通知未录用结果并诚邀参会现场交流',
    audience: 'paper',
    theme: 'academic_blue',
    fallbackSubject: '【评审结果通知】关于您投稿${activityName}的论文《${paperTitle}》',
    fallbackHtml: html(
      '尊敬的 ${name} 老师：',
      `您好！感谢您对${conference}的支持与投稿。因竞争激烈、名额有限，经学术委员会综合评定，您的论文${paper}本次未能入选。`,
      '评审说明：${reviewComment}',
      '再次感谢您的支持，诚邀您参会并到现场交流！',
    ),
  },
  {
    code: 'PAPER_REVIEWER_ASSIGN',
    name: '审稿分配通知',
    desc: '向评审专家发送在线审稿入口链接与待审篇数提醒',
    audience: 'reviewer',
    theme: 'academic_blue',
    fallbackSubject: '【审稿邀请】${activityName}论文在线评审任务指派通知',
    fallbackHtml: html(
      '尊敬的 ${name} 专家：',
      `您好！感谢您担任${conference}的论文评审专家。系统已为您分配 <strong>\${assignedCount}</strong> 篇论文。`,
      '请通过以下链接登录在线盲审系统完成评审：${reviewUrl}',
      '感谢您对大会学术质量的支持！',
    ),
  },
] as const
export type PaperMailScene = (typeof paperMailTemplates)[number]['code']

/**
 * A code that is not in the list yields the first template, the acceptance letter, so putting
 * another entry in front changes that fallback.
 */
export const paperMailTemplate = (code: string) =>
  paperMailTemplates.find((template) => template.code === code) ?? paperMailTemplates[0]

/** The letter paper; the backend draws it. */
export const mailThemes = [
  { value: 'academic_blue', label: '学术蓝' },
  { value: 'gov_red', label: '政务红' },
  { value: 'classic_gold', label: '经典暖金' },
  { value: 'raw', label: '极简纯白' },
]

/**
 * Each code has to be spelled like a key of the params that buildAuthorMailRecipients fills.
 */
export const authorMailVariables = [
  { label: '作者姓名', code: '${name}' },
  { label: '作者单位', code: '${unit}' },
  { label: '论文题目', code: '${paperTitle}' },
  { label: '交流形式', code: '${submissionTypeLabel}' },
  { label: '所属专题', code: '${categoryName}' },
  { label: '评审意见', code: '${reviewComment}' },
  { label: '会议名称', code: '${activityName}' },
]
export const reviewerMailVariables = [
  { label: '专家姓名', code: '${name}' },
  { label: '专家单位', code: '${unit}' },
  { label: '待审篇数', code: '${assignedCount}' },
  { label: '审稿入口', code: '${reviewUrl}' },
  { label: '会议名称', code: '${activityName}' },
]

// ---------- What fits whom ----------

/** The states that a decision's mail is meant for */
export const sceneStates: Partial<Record<string, string[]>> = {
  PAPER_ACCEPT: ['accepted', 'published'],
  PAPER_REVISION: ['revision'],
  PAPER_REJECT: ['rejected'],
}
/**
 * A scene without an entry in sceneStates, such as PAPER_SUBMIT_CONFIRM, fits any paper: the
 * lookup gives undefined and ?? makes it true. A false from includes stays false.
 */
export const fitsScene = (scene: string, { status }: Paper) =>
  sceneStates[scene]?.includes(normalizePaperStatus(status)) ?? true

/** What the first paper calls for. */
export const defaultMailSceneFor = ([first]: readonly Paper[]): PaperMailScene =>
  (['PAPER_ACCEPT', 'PAPER_REVISION', 'PAPER_REJECT'] as const).find(
    (scene) => first && fitsScene(scene, first),
  ) ?? 'PAPER_SUBMIT_CONFIRM'

// ---------- Who gets one ----------

export const isValidEmail = (text: string) =>
  /^[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}$/.test(text.trim())

interface Addressee {
  uid: string
  name: string
  /** What it is about, in short */
  subText: string
  /** As the record has it; perhaps none, or a wrong one */
  email: string
  params: Record<string, string>
}
export type MailRecipient = Addressee

/** Typed addresses count over those of the records. One mail an address: the first record's. */
function recipientsOf(addressees: readonly Addressee[], typed: Record<string, string>) {
  // Keyed by the address in lower case, so spellings that differ only in case get one mail. A Map
  // keeps its insertion order, so recipients follow the records.
  const validRows = new Map<string, MailRecipient>()
  const sharedRecords: Addressee[] = []
  for (const one of addressees) {
    // With ??, a typed empty text also replaces the record's address; it then fails the check
    // below and the record gets no mail.
    const email = (typed[one.uid] ?? one.email).trim()
    const key = email.toLowerCase()
    if (!isValidEmail(email)) continue
    // A later record with the same address is set aside with its params: of two papers with one
    // contact, the mail tells of the first.
    if (validRows.has(key)) sharedRecords.push(one)
    else validRows.set(key, { ...one, email, params: { ...one.params, email } })
  }
  // missingRecords goes by the record's own address, not the typed one, so a record that got a
  // valid address by typing is in this list and in validRows too.
  return {
    addressees,
    validRows: [...validRows.values()],
    missingRecords: addressees.filter(({ email }) => !isValidEmail(email)),
    sharedRecords,
  }
}

const exchanges: Record<string, string> = {
  oral: '口头报告 (Oral Presentation)',
  poster: '壁报展示 (Poster)',
  paper: '大会论文收录',
}

/** The author who answers letters, else the first one, else anybody with an address. */
function contactOf({ authors }: Paper) {
  // Only authors with a valid address compete for the first three choices. If there is none,
  // authors[0] still lends its name and organization; an empty list gives undefined, hence the ?.
  // where the contact is read.
  const reachable = authors.filter(({ email }) => isValidEmail(email))
  return (
    reachable.find(({ isCorresponding }) => isCorresponding) ??
    reachable.find(({ isFirst }) => isFirst) ??
    reachable[0] ??
    authors[0]
  )
}

/**
 * The fallbacks use ||, because an empty text has to give way as well, which ?? would let stand. A
 * name, for example, goes from the record's first author to the contact, the submitter and at last
 * 论文作者.
 */
export function buildAuthorMailRecipients(
  papers: readonly Paper[],
  activityName: string,
  typed: Record<string, string> = {},
) {
  const addressees = papers.map((one, n) => {
    const contact = contactOf(one)
    // Papers without an id go by their place: sub-0, sub-1 and so on. Typed addresses hang on
    // these keys, so another order of the papers would match them differently.
    const uid = one.id || `sub-${n}`
    const name = one.firstAuthorName || contact?.name || one.submitterName || '论文作者'
    return {
      uid,
      name,
      subText: one.title ? `《${one.title}》` : `稿件 #${uid}`,
      email: contact?.email || one.firstAuthorEmail || one.email,
      params: {
        activityName,
        name,
        unit: one.firstAuthorOrg || contact?.organization || '',
        paperTitle: one.title,
        submissionTypeLabel: exchanges[one.submissionType.toLowerCase()] ?? '正式录用交流',
        categoryName: one.categoryName || '大会学术专题',
        reviewComment: one.finalDecision || '请登录会议投稿系统查看评审专家详细意见。',
      },
    }
  })
  return recipientsOf(addressees, typed)
}

export function buildReviewerMailRecipients(
  reviewers: readonly PaperReviewer[],
  activityName: string,
  reviewUrl: string,
  typed: Record<string, string> = {},
) {
  // organization becomes unit to suit the ${unit} mark. A count of 3 reads 已分配 3 篇 in subText and
  // is sent as the text 3, since params holds strings.
  const addressees = reviewers.map(({ id, organization: unit, email, assignedCount, ...one }, n) => {
    const name = one.name || '评审专家'
    return {
      uid: id || `rev-${n}`,
      name,
      email,
      subText: `${unit || '审稿专家'}（已分配 ${assignedCount} 篇）`,
      params: { activityName, name, unit, assignedCount: String(assignedCount), reviewUrl },
    }
  })
  return recipientsOf(addressees, typed)
}

// ---------- What became of them ----------

const taskStates: Lamp[] = [
  { label: '等待队列发信...', tone: 'info' },
  { label: '后台异步投递中...', tone: 'info' },
  { label: '全部投递完成', tone: 'ok' },
  { label: '部分发送失败', tone: 'warn' },
  { label: '全部发送失败', tone: 'danger' },
]

export type MailTask = ReturnType<typeof toMailTask>

/**
 * The status is the index into taskStates: 0 and 1 still run, 2 to 4 are ends. So 3 gives 部分发送失败,
 * warn and ended. Any other value gets the general label and counts as ended too.
 */
export function toMailTask(row: Row) {
  // Number('') is 0, which would show a row without a status as waiting in the queue; -1 has no
  // entry and takes the general label.
  const status = textOf(row.status) === '' ? -1 : Number(row.status)
  const { label, tone }: Lamp = taskStates[status] ?? { label: '发送任务已结束', tone: 'warn' }
  const [total, success, failed] = [row.totalCount, row.successCount, row.failedCount].map((count) =>
    countOf(count),
  ) as [number, number, number]
  return {
    label,
    tone,
    ended: status !== 0 && status !== 1,
    total,
    success,
    failed,
    error: textOf(row.errorMessage),
  }
}
