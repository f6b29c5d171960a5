import { normalizeId } from '@/services/format/id.ts'
import { joined } from '@/services/format/facts.ts'
import { countOf, flagOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { clamp, round2, toNumberOr } from '@/services/format/number.ts'

/** What the judges gave. Averages are the backend's: it alone leaves out the highest and the lowest. */

/** "87.67", "8.5", "8"; "-" for none */
export function formatMeetingScore(value: unknown): string {
  const score = toNumberOr(value, undefined)
  return score === undefined ? '-' : String(round2(score))
}

// ---------- Figures ----------

export type ScoreAverage = ReturnType<typeof toScoreAverage>

const toScoreAverage = (row: Row) => ({
  name: textOf(row.name),
  formName: textOf(row.formName),
  score: toNumberOr(row.finalAverage, 0),
  finalAverage: formatMeetingScore(row.finalAverage),
  rawAverage: formatMeetingScore(row.rawAverage),
  highest: formatMeetingScore(row.highest),
  lowest: formatMeetingScore(row.lowest),
  /** A form's items, or an item's judges */
  count: countOf(row.count),
})

export type MeetingScoreSummary = ReturnType<typeof toMeetingScoreSummary>

export function toMeetingScoreSummary(row: Row) {
  const overall = Object(row.overall) as Row
  const items = rowsOf(row.itemSummaries).map(toScoreAverage)
  const forms = rowsOf(row.formSummaries).map(toScoreAverage)
  return {
    recordCount: countOf(row.recordCount ?? row.totalCount ?? overall.count),
    rawAverage: formatMeetingScore(overall.rawAverage),
    finalAverage: formatMeetingScore(overall.finalAverage ?? row.avgScore),
    highest: formatMeetingScore(overall.highest),
    lowest: formatMeetingScore(overall.lowest),
    removeHighestLowest: flagOf(overall.removeHighestLowest),
    /** The best first; equal ones as the backend has them */
    forms: forms
      .sort((a, b) => b.score - a.score)
      .map((form, n) => ({ ...form, name: form.name || form.formName || `评分表 #${n + 1}` })),
    items: items.map((item, n) => ({ ...item, name: item.name || `评分项 #${n + 1}` })),
    itemCount: items.length || rowsOf(row.items).length,
  }
}

/** Where a full bar ends: 5, 10, 100, or the next ten above. */
export function scoreBarScale(scores: readonly number[]): number {
  const highest = Math.max(0, ...scores)
  return [5, 10, 100].find((scale) => highest <= scale) ?? Math.ceil(highest / 10) * 10
}

/** Percent; whatever isn't 0 can be seen. */
export const scoreBarWidth = (score: number, scale: number) =>
  score > 0 ? clamp(Math.round((100 * score) / scale), 4, 100) : 0

/** Whether the highest and the lowest are left out: the backend does so from the third judge on. */
export function extremeRuleStateOf(wanted: number, applied: number, judges: number) {
  if (!wanted && !applied)
    return { enabled: false, active: false, label: '全量均分', hint: '当前按全部评委打分直接计算平均分' }
  if (applied || judges >= 3) {
    const hint = `共 ${judges} 位评委参与，已自动剔除 1 个最高分和 1 个最低分`
    return { enabled: true, active: true, label: '已去最高/最低分', hint }
  }
  const hint = `已开启去极值，当前 ${judges} 人评分，达到 3 人后自动剔除最高与最低分`
  return { enabled: true, active: false, label: '去极值（满3人生效）', hint }
}

// ---------- One judge's marks ----------

export type MeetingScoreRecord = ReturnType<typeof toMeetingScoreRecord>

export const toMeetingScoreRecord = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name) || '匿名评委',
  mobile: textOf(row.mobile),
  registered: normalizeId(row.activityUserId) !== '',
  time: textOf(row.submitTime) || textOf(row.createOn),
  total: recordTotalScore(row),
  items: rowsOf(row.items).map((item, n) => ({
    name: joined(textOf(item.formName), textOf(item.itemName) || `评分项 #${n + 1}`),
    score: formatMeetingScore(item.score),
  })),
})

function recordTotalScore({ totalScore, items }: Row): number {
  const sum = rowsOf(items).reduce((all, { score }) => all + toNumberOr(score, 0), 0)
  return toNumberOr(totalScore, round2(sum))
}
