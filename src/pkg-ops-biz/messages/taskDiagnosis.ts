/*
 * Turns what the service says about a sending task into values for display. One path covers the
 * diagnosis, a summary with categories of failure; the other covers single recipients with a lamp
 * for their status. The filter choices take their words from the same lamps as the recipients.
 */
import { normalizeId } from '@/services/format/id.ts'
import { stateChoices, type Lamp, wordOn } from '@/services/format/labels.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { WAITING } from './smsRecords.ts'

/**
 * Anything but an array gives an empty list, and entries without text are dropped.
 */
export const textsIn = (value: unknown) => (Array.isArray(value) ? value.map(textOf).filter(Boolean) : [])

/**
 * `recoverable` has to be exactly true; 1 or "true" counts as not recoverable.
 */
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

/** The task as a whole is under way */
const waiting: Lamp<'chips'> = { ...WAITING, tone: 'slate', on: { chips: '待发' } }
const recipientLamps: Record<string, Lamp<'chips'>> = {
  0: waiting,
  1: { label: '成功', tone: 'ok' },
  2: { label: '失败', tone: 'danger' },
}
/**
 * Failures come first after the choice for all. The words are those for 'chips', which the waiting
 * lamp words differently from its label.
 */
export const recipientStatuses = [
  { value: '', label: '全部' },
  ...stateChoices((status) => wordOn(recipientLamps[status]!, 'chips'), ['2', '1', '0']),
]

export function toRecipient(row: Row) {
  // `Number` lets 1 and "1" find the same lamp. A status that is unknown or absent shows as
  // waiting.
  const { label, tone } = recipientLamps[Number(row.status)] ?? waiting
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
