import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, textsOf, type Row } from '@/services/format/record.ts'

/** Who answered an exam, and what became of it. A voided attempt stays, and its examinee may try again. */

export const ATTEMPT_VOIDED = 5

interface ParticipantStatus extends Lamp {
  code: number
}
/** In the order of every choice */
export const examParticipantStatuses: readonly ParticipantStatus[] = [
  { code: 2, label: '已通过', tone: 'ok' },
  { code: 3, label: '未通过', tone: 'danger' },
  { code: 1, label: '已提交', tone: 'info' },
  { code: 0, label: '未提交', tone: 'warn' },
  { code: 4, label: '已超时', tone: 'danger' },
  { code: ATTEMPT_VOIDED, label: '已作废', tone: 'slate' },
]
export const examParticipantStatusInfo = (status: unknown): ParticipantStatus =>
  examParticipantStatuses.find(({ code }) => code === Number(status)) ?? {
    code: -1,
    label: '未知状态',
    tone: 'slate',
  }

export type ExamParticipant = ReturnType<typeof toExamParticipant>

export const toExamParticipant = (row: Row) => ({
  ...textsOf(row, 'activityUserName', 'activityUserMobile', 'submitTime', 'createOn'),
  id: normalizeId(row.id),
  status: toNumberOr(row.status, 0),
  points: round2(toNumberOr(row.points, 0)),
  /** The pass mark that held for this attempt; absent: the exam's */
  passPoints: toNumberOr(row.passPoints, undefined),
  /** Seconds */
  examTime: countOf(row.examTime),
})

/** "59 秒", "1 分钟", "1 分 1 秒"; empty for none */
export function formatAnswerDuration(seconds: unknown): string {
  const whole = Math.floor(countOf(seconds))
  const [minutes, rest] = [Math.floor(whole / 60), whole % 60]
  if (minutes) return rest ? `${minutes} 分 ${rest} 秒` : `${minutes} 分钟`
  return rest ? `${rest} 秒` : ''
}
