import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

export const textsIn = (value: unknown) => (Array.isArray(value) ? value.map(textOf).filter(Boolean) : [])

const toCategory = (row: Row) => ({
  label: textOf(row.label) || '未知原因',
  recoverable: row.recoverable === true,
  count: countOf(row.count),
  suggestion: textOf(row.suggestion),
  sampleErrors: textsIn(row.sampleErrors),
  sampleMobiles: textsIn(row.sampleMobiles),
})

/** Why messages of a task haven't arrived, and which of them are worth another try. */
export const normalizeSmsTaskDiagnosis = (data: Row = {}) => ({
  ok: data.ok !== false,
  error: textOf(data.error),
  totalFailed: countOf(data.totalFailed),
  recoverableCount: countOf(data.recoverableCount),
  nonRecoverableCount: countOf(data.nonRecoverableCount),
  dndSuggestMobiles: textsIn(data.dndSuggestMobiles),
  aiAdvice: textOf(data.aiAdvice),
  categories: rowsOf(data.categories).map(toCategory),
})

export const recipientStatuses = [
  { value: '', label: '全部' },
  { value: '2', label: '失败' },
  { value: '1', label: '成功' },
  { value: '0', label: '待发' },
]
const lamps: Record<number, [label: string, tone: Tone]> = { 1: ['成功', 'ok'], 2: ['失败', 'danger'] }

export function toRecipient(row: Row) {
  const [label, tone] = lamps[Number(row.status)] ?? (['待发送', 'slate'] as const)
  const params = textOf(row.paramsJson)
  return {
    id: normalizeId(row.id),
    mobile: textOf(row.mobile),
    label,
    tone,
    params: params === '{}' ? '' : params,
    fault: textOf(row.errorMessage),
  }
}
export type TaskRecipient = ReturnType<typeof toRecipient>
