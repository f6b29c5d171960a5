import type { Tone } from '@/components/kit/tone.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { isOne, type Row } from '@/services/format/record.ts'
import {
  deliveryGradeOf,
  formatRatePercent,
  formatScore,
  normalizeRate,
  toRatePercent,
} from '../books/deliveryGrades.ts'

// What the page says of the delivery's quality outside its own tab. Without a summary it isn't rated yet.

const isRated = (summary?: Row): summary is Row =>
  normalizeRate(summary?.scoreRate) > 0 || isOne(summary?.isCompleted)

export function evaluationBadge(summary?: Row): { text: string; tone: Tone } {
  if (!isRated(summary)) return { text: '质量待评', tone: 'slate' }
  return {
    text: `质量 ${formatRatePercent(summary.scoreRate)}`,
    tone: isOne(summary.isCompleted) ? deliveryGradeOf(summary.scoreRate).tone : 'warn',
  }
}

/** " (88%)", behind the tab's name */
export const evaluationTabSuffix = (summary?: Row) =>
  isRated(summary) && summary.scoreRate != null ? ` (${toRatePercent(summary.scoreRate, 0)}%)` : ''

/** For the client: good quality is a reason to pay. Empty below 80 % */
export function qualityAcceptanceText(summary?: Row, style: 'brief' | 'formal' = 'brief'): string {
  if (normalizeRate(summary?.scoreRate) < 0.8) return ''
  const most = toNumberOr(summary!.maxTotalScore, 0)
  const score = most > 0 ? `（${formatScore(summary!.totalScore)} / ${formatScore(most)} 分）` : ''
  const rated = formatRatePercent(summary!.scoreRate) + score
  return style === 'formal'
    ? `0. 交付质量验收：本期会务现场满意度调查与综合质量评定得分率为 ${rated}，已达到双方合同约定的优质履约交付标准。`
    : `质量验收情况：满意度综合评分得分率 ${rated}（已达优质履约标准）`
}
