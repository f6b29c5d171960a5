/*
 * Compares the points of all questions with the full mark and returns a label, a percentage and a
 * tone to show.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { percentOf, round2 } from '@/services/format/number.ts'

/** Whether the points of all questions make up the full mark. */
export function computeScoreBalance(
  total: number,
  fullMark: number,
): { label: string; percent: number; tone: Tone } {
  // Rounded before it is compared: a remainder such as that of 0.3 - (0.1 + 0.2) would otherwise
  // pass for missing points.
  const missing = round2(fullMark - total)
  if (fullMark <= 0) return { label: '未设满分', percent: 0, tone: 'info' }
  if (!missing) return { label: '分值已配平', percent: 100, tone: 'ok' }
  return missing > 0
    ? { label: `还差 ${missing} 分`, percent: percentOf(total, fullMark), tone: 'warn' }
    : { label: `超出 ${-missing} 分`, percent: 100, tone: 'danger' }
}
