/*
 * Rates how well a conference was delivered and words the result. Every rate passes through
 * normalizeRate first, so callers may hand in shares or percentages, numbers or texts. On top of
 * it, deliveryGradeOf picks a grade by the rate alone, evaluationQuadrantOf sets the rate against
 * the net profit, and normalizeEvaluationOverview prepares the figures of a whole account.
 * Unfinished scoring gives a pending result in both ratings, however good the rate is.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { clamp, round, round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, type Row } from '@/services/format/record.ts'

// How well a conference was delivered: the words that all finance pages have for it

/** A share from 0 to 1; what is above 1 came as a percentage. */
export function normalizeRate(value: unknown): number {
  // Exactly 1 is the full share, not one percent. So "85" gives 0.85, 1.5 gives 0.015, and 250
  // gives 2.5, which is cut to 1. Negative or empty input ends at 0. Normalizing a result again
  // changes nothing, which lets the helpers below take rates in either state.
  const rate = toNumberOr(value, 0)
  return clamp(round(rate > 1 ? rate / 100 : rate, 4), 0, 1)
}
export const toRatePercent = (rate: unknown, decimals = 1) => round(100 * normalizeRate(rate), decimals)
/** "85.4%" */
export const formatRatePercent = (rate: unknown, decimals = 1) =>
  `${toRatePercent(rate, decimals).toFixed(decimals)}%`

/** "8", "8.5" */
export const formatScore = (value: unknown) => String(round2(toNumberOr(value, 0)))

export const scoringWords = { open: '待评分', done: '已评分' }

export interface DeliveryGrade {
  code: 'PENDING' | 'A+' | 'A' | 'B' | 'C'
  label: string
  shortLabel: string
  tone: Tone
}
const pendingGrade: DeliveryGrade = { code: 'PENDING', label: '待评定', shortLabel: '待评定', tone: 'slate' }
/**
 * Limits are percentages and must run from high to low, because the first one reached wins.
 */
const grades: [from: number, grade: DeliveryGrade][] = [
  [95, { code: 'A+', label: '卓越交付 (A+)', shortLabel: 'A+ 卓越', tone: 'ok' }],
  [85, { code: 'A', label: '优质交付 (A)', shortLabel: 'A 优质', tone: 'info' }],
  [75, { code: 'B', label: '达标交付 (B)', shortLabel: 'B 达标', tone: 'warn' }],
  [0, { code: 'C', label: '待改进 (C)', shortLabel: 'C 待改进', tone: 'danger' }],
]

/** Without a flag the rate decides. */
export function deliveryGradeOf(scoreRate: unknown, isCompleted?: unknown): DeliveryGrade {
  if (isCompleted === 0 || isCompleted === false) return pendingGrade
  // Two decimals keep all four of the normalized rate: 0.9499 is 94.99 and stays an A, whereas one
  // decimal would lift it to 95 and A+.
  const percent = toRatePercent(scoreRate, 2)
  // Something is always found, as the rate is never below 0 and the last limit is 0.
  return grades.find(([from]) => percent >= from)![1]
}

/** Quality against profit */
const quadrants = {
  benchmark: { label: '标杆优质', desc: '高质量且盈利（得分率≥80% 且净利>0）', tone: 'ok' },
  thin_profit: { label: '薄利优质', desc: '质量达标但利润承压（得分率≥80% 且净利≤0）', tone: 'info' },
  quality_risk: { label: '质量风险', desc: '盈利但交付质量不足（得分率<80% 且净利>0）', tone: 'warn' },
  low_loss: { label: '低质亏损', desc: '低质量且亏损（得分率<80% 且净利≤0）', tone: 'danger' },
  pending: { label: '待评定', desc: '尚未完成全量细项质量评分', tone: 'slate' },
} as const satisfies Record<string, { label: string; desc: string; tone: Tone }>
/**
 * Drawn from the table, so a new quadrant gets its key, and its filter chip, from there; the chips
 * follow the table's order.
 */
export type QuadrantKey = keyof typeof quadrants
export type EvaluationQuadrant = { key: QuadrantKey; label: string; desc: string; tone: Tone }

const quadrant = (key: QuadrantKey): EvaluationQuadrant => ({ key, ...quadrants[key] })

export const quadrantFilterChips: { value: QuadrantKey | 'all'; label: string }[] = [
  { value: 'all', label: '全部成色' },
  ...(Object.keys(quadrants) as QuadrantKey[]).map((value) => ({ value, label: quadrants[value].label })),
]

export function evaluationQuadrantOf(
  summary: Row | { isCompleted: unknown; scoreRate: unknown; netProfit: unknown } | null | undefined,
): EvaluationQuadrant {
  // Unlike in deliveryGradeOf, a missing flag means pending here: only 1, "1" or true lets the
  // figures count.
  if (!summary || !isOne(summary.isCompleted)) return quadrant('pending')
  // The rate is rounded to four decimals before it is compared, so 0.7999 is still below the
  // limit.
  const isGood = normalizeRate(summary.scoreRate) >= 0.8
  if (toNumberOr(summary.netProfit, 0) > 0) return quadrant(isGood ? 'benchmark' : 'quality_risk')
  return quadrant(isGood ? 'thin_profit' : 'low_loss')
}

/** How many conferences of an account have been rated, and how well they did */
export function normalizeEvaluationOverview(overview: Row) {
  // Counts are cut to whole numbers; absent is what stands in for a missing one.
  const count = (value: unknown, absent = 0) => Math.floor(countOf(value, absent))
  const totalActivities = count(overview.totalActivities)
  const evaluatedActivities = count(overview.evaluatedActivities)
  // Without any conferences the share is 0, which avoids dividing by zero.
  const share = totalActivities && evaluatedActivities / totalActivities
  // The server's own rate goes first, even when it is 0; the computed share only fills in for a
  // missing one. With 3 of 8 rated that is 0.375, shown as 37.5.
  const evaluationRate = normalizeRate(overview.evaluationRate ?? share)
  const averageScoreRate = normalizeRate(overview.averageScoreRate)
  return {
    totalActivities,
    evaluatedActivities,
    evaluationRate,
    averageScoreRate,
    pendingActivities: count(overview.pendingActivities, totalActivities - evaluatedActivities),
    evaluationRatePct: toRatePercent(evaluationRate),
    averageScoreRatePct: toRatePercent(averageScoreRate),
    totalScoreSum: round2(toNumberOr(overview.totalScoreSum, 0)),
    maxScoreSum: round2(toNumberOr(overview.maxScoreSum, 0)),
  }
}
export type EvaluationOverview = ReturnType<typeof normalizeEvaluationOverview>

/** Servers put it in different places; without any, nothing has been rated. */
export const evaluationOverviewOf = ({ overview, data }: { overview?: Row; data?: Row } = {}) =>
  normalizeEvaluationOverview((overview ?? data?.overview ?? data ?? {}) as Row)
