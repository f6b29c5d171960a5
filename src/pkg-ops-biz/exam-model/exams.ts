import { formatDateTime, parseTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { percentOf, round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { addressOf, type RoutePath } from '@/platform/routes.ts'

/** Exams, which are marked, and questionnaires, which aren't: both are "exams" to the backend. */

export type Exam = ReturnType<typeof toExam>

const markOf = (value: unknown) => round2(toNumberOr(value, 0))

export const toExam = (row: Row) => ({
  ...textsOf(row, 'name', 'examStartTime', 'examEndTime'),
  id: normalizeId(row.id),
  /** 1: a questionnaire */
  type: flagOf(row.type),
  /** 1: open at any time, whatever its times say */
  examType: flagOf(row.examType),
  /** Minutes for each, 0: no limit */
  examTime: countOf(row.examTime),
  fullMark: markOf(row.fullMark),
  passMark: markOf(row.passMark),
  cancelCount: countOf(row.cancelCount, 1),
  requireVideoFinish: flagOf(row.requireVideoFinish),
  /** Absent where the server sends no figures at all */
  counts: [row.questionCount, row.attemptCount, row.passCount].some(
    (count) => count !== undefined && count !== null,
  )
    ? {
        questions: countOf(row.questionCount),
        attempts: countOf(row.attemptCount),
        passed: countOf(row.passCount),
      }
    : undefined,
})

export const isSurveyExam = ({ type }: { type: number }) => type === 1
export const examKind = (exam: { type: number }) => (isSurveyExam(exam) ? '调查问卷' : '学术考卷')
/** In toasts and keys */
export const examWord = (exam: { type: number }) => (isSurveyExam(exam) ? '问卷' : '考卷')

// ---------- When it's open ----------

export const examTimeStates = {
  upcoming: { label: '未开始', tone: 'warn' },
  ongoing: { label: '进行中', tone: 'ok' },
  ended: { label: '已结束', tone: 'slate' },
} as const satisfies Record<string, Lamp>

interface ExamTimeState extends Lamp {
  code: keyof typeof examTimeStates
}
type Times = Pick<Exam, 'examType' | 'examStartTime' | 'examEndTime'>

export function resolveExamTimeState(
  { examType, examStartTime, examEndTime }: Times,
  now = Date.now(),
): ExamTimeState {
  if (examType === 1) return { code: 'ongoing', label: '随时作答', tone: 'ok' }
  const [start, end] = [parseTime(examStartTime), parseTime(examEndTime)]
  if (start !== null && now < start) return { code: 'upcoming', ...examTimeStates.upcoming }
  if (end !== null && now > end) return { code: 'ended', ...examTimeStates.ended }
  return { code: 'ongoing', ...examTimeStates.ongoing }
}
export const isExamOngoing = (exam: Times, now?: number) => resolveExamTimeState(exam, now).code === 'ongoing'

// ---------- Marks and rates ----------

/** "100", "2.5"; the fall-back for what is none, or absent */
export function formatExamScore(value: unknown, fallback = '0'): string {
  const score = toNumberOr(value, null)
  return score === null ? fallback : String(round2(score))
}

/**
 * In percent, to one decimal. Servers send 0.8 or 80 for the same rate: whichever is nearer to what the counts say.
 * Without a rate the counts say it.
 */
export function resolveRatePercent(rate: unknown, part: unknown, whole: unknown): number {
  const sent = toNumberOr(rate, -1)
  const counted = percentOf(countOf(part), countOf(whole), 1)
  if (sent < 0) return counted
  const expected = (100 * countOf(part)) / countOf(whole)
  const isRatio =
    sent > 0 &&
    sent <= 1 &&
    expected > 0 &&
    Math.abs(sent * 100 - expected) + 0.01 < Math.abs(sent - expected)
  return percentOf(isRatio ? sent * 100 : sent, 100, 1)
}

// ---------- From page to page ----------

export const examRules = (exam: Pick<Exam, 'fullMark' | 'passMark'>) =>
  `满分 ${exam.fullMark} 分 · 及格 ${exam.passMark} 分`

/** The pages of one exam know its name and marks before they have loaded it. */
export const examAddress = (page: RoutePath, activityId: string, exam: Exam) =>
  addressOf(page, {
    activityId,
    examId: exam.id,
    examName: exam.name,
    type: exam.type,
    fullMark: exam.fullMark,
    passMark: exam.passMark,
  })

/** What goes out with the code of an exam. */
export function buildExamShareText(exam: Exam, url: string, conference: string): string {
  const { name, examTime, examType, examStartTime, examEndTime } = exam
  const survey = isSurveyExam(exam)
  const minutes = examTime && ` · 限时 ${examTime} 分钟`
  const from = (text: string) => (textOf(text) ? formatDateTime(text) : '')
  const isWindow = !examType && (examStartTime || examEndTime)
  return [
    conference && `【${conference}】`,
    survey ? `邀请填写问卷：${name || '满意度调查问卷'}` : `邀请参加考试：${name || '在线考核试卷'}`,
    survey
      ? examTime && `建议用时：${examTime} 分钟内完成`
      : `考核规则：满分 ${exam.fullMark} 分 / 及格 ${exam.passMark} 分${minutes || ''}`,
    isWindow ? `开放时段：${from(examStartTime)} 至 ${from(examEndTime)}` : '开放方式：随时可进入作答',
    `点击直达：${url}`,
  ]
    .filter(Boolean)
    .join('\n')
}
