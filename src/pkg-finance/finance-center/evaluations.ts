/*
 * Shapes server rows into evaluation summaries and ranked entries. Both start from the same id,
 * name and scores, and both get a grade from the score rate; only the summary adds money, lock
 * state and a quadrant.
 */
import { normalizeId } from '@/services/format/id.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import {
  deliveryGradeOf,
  evaluationQuadrantOf,
  normalizeRate,
  toRatePercent,
} from '../books/deliveryGrades.ts'
import { figuresOf } from '../books/settleSheets.ts'
import { isClosed } from '../books/useBooksLock.ts'

/** How well a conference was delivered */
function qualityOf(row: Row) {
  // A row may name its conference by `id` alone: { id: 88 } gives '88' and the name '会议 #88'.
  const activityId = normalizeId(row.activityId) || normalizeId(row.id)
  const scoreOf = (value: unknown) => round2(toNumberOr(value, 0))
  // Normalized once, so that percent, grade and quadrant rest on the same rate.
  const scoreRate = normalizeRate(row.scoreRate)
  return {
    activityId,
    activityName: textOf(row.activityName) || `会议 #${activityId}`,
    ...textsOf(row, 'activityStartTime'),
    totalScore: scoreOf(row.totalScore),
    maxTotalScore: scoreOf(row.maxTotalScore),
    scoreRate,
    scorePercent: toRatePercent(scoreRate),
  }
}

/** Quality beside money. Where the server has summed up only the scores, `money` and `isLocked` are absent. */
export function toEvaluationSummary(row: Row, withMoney = true) {
  const quality = qualityOf(row)
  const isCompleted = flagOf(row.isCompleted)
  const money = {
    ...figuresOf(row, 'totalIncome', 'arriveIncome', 'netProfit'),
    commissionStaffCount: Math.floor(countOf(row.commissionStaffCount)),
    commissionPaidCount: Math.floor(countOf(row.commissionPaidCount)),
  }
  // Without money the quadrant gets no input, while the grade still follows from the score.
  return {
    ...quality,
    isCompleted,
    money: withMoney ? money : undefined,
    isLocked: withMoney ? isClosed(row.isLocked) : undefined,
    quadrant: evaluationQuadrantOf(
      withMoney ? { isCompleted, scoreRate: quality.scoreRate, netProfit: money.netProfit } : undefined,
    ),
    grade: deliveryGradeOf(quality.scoreRate, isCompleted),
  }
}
export type EvaluationSummary = ReturnType<typeof toEvaluationSummary>

/** A place among the best; without a number, the one in the list */
export function toRanked(row: Row, index: number) {
  const quality = qualityOf(row)
  // 4.9 becomes place 4. Below 1 or absent, the place is the index plus 1.
  const ranking = Math.floor(toNumberOr(row.ranking, 0))
  // The 1 grades a ranked conference as completed, whatever its row says.
  return {
    ...quality,
    ranking: ranking > 0 ? ranking : index + 1,
    grade: deliveryGradeOf(quality.scoreRate, 1),
  }
}
