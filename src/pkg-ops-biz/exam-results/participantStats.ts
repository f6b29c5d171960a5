/*
 * Gets the totals of an exam's participants, first from the server's statistics and, if that call
 * fails, by counting lists. Both ways end in the same shape, in which null marks a figure that
 * can't be known and degraded tells which way was taken.
 */
import { getExamParticipantStats, listExamParticipants } from '@/services/api/exams.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import { ApiError, isPermissionDeniedError, type At } from '@/services/request.ts'
import { resolveRatePercent } from '../exam-model/exams.ts'

export interface ExamParticipantStats {
  total: number
  passed: number
  /** Of a questionnaire; null: nobody knows */
  submitted: number | null
  /** Without those that were voided */
  passRate: number
  /** null: the server doesn't say */
  average: number | null
  /** Counted from lists, since the server has no statistics */
  degraded: boolean
}

export function toExamParticipantStats(row: Row): ExamParticipantStats {
  const [total, voided] = [countOf(row.totalCount), countOf(row.cancelCount)]
  const passed = countOf(row.passCount)
  // A commitCount of 0 is taken as not sent: 10 in all, 3 not handed in and 2 voided make 5. The
  // pass rate leaves out voided attempts too: 8 of 12 with 2 voided is 8 of 10, thus 80. The lower
  // bound of 0 catches counts that don't fit together.
  return {
    total,
    passed,
    degraded: false,
    average: toNumberOr(row.avgScore, null),
    submitted: countOf(row.commitCount) || Math.max(0, total - countOf(row.uncommittedCount) - voided),
    passRate: total ? resolveRatePercent(row.passRate, passed, Math.max(0, total - voided)) : 0,
  }
}

/** Where the server has no statistics, four lists count, one record each. */
export async function loadExamParticipantStats(examId: string, activityId: string, at: At) {
  try {
    const reply = await getExamParticipantStats(examId, activityId, at)
    return toExamParticipantStats(reply.stats ?? reply.data ?? reply)
  } catch (error) {
    // Only an auth error or a denied permission goes on to the caller; after any other failure the
    // lists are counted.
    const hasEnded = error instanceof ApiError && error.kind === 'auth'
    if (hasEnded || isPermissionDeniedError(error)) throw error
  }
  async function count(status?: number) {
    const query = { activityId, examId, status, page: 1, limit: 1 }
    const { page, list = [] } = await listExamParticipants(query, at)
    return countOf(page?.totalCount, (page?.list ?? list).length)
  }
  // Asked at the same time: without a status for everybody, with status 2 for those who passed. If
  // either call fails, so does the whole function.
  const [total = 0, passed = 0] = await Promise.all([count(), count(2)])
  const passRate = resolveRatePercent(null, passed, total)
  return { total, passed, submitted: null, passRate, average: null, degraded: true }
}
