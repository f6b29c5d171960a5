/*
 * Maps the server's log of its own method calls to records, words their duration and method, and
 * writes them out as evidence.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'

/** A method of the server ran, for whom and how long. */
export type SysLogRecord = ReturnType<typeof toSystemCall>

/**
 * A missing time counts as 0, while an unreadable one stays NaN for formatDurationMs to show as a
 * dash.
 */
export const toSystemCall = (row: Row) => ({
  ...textsOf(row, 'username', 'operation', 'method', 'params', 'ip', 'createDate'),
  id: normalizeId(row.id),
  /** Milliseconds; NaN when unreadable */
  time: Number(row.time ?? 0),
})

/**
 * Seconds start at exactly 1000, the limit where durationTone turns to danger: 1500 gives "1.50s",
 * 249.6 gives "250ms".
 */
export function formatDurationMs(time: number): string {
  if (!Number.isFinite(time)) return '-'
  return time >= 1000 ? `${(time / 1000).toFixed(2)}s` : `${Math.round(time)}ms`
}
export const durationTone = (time: number): Tone => (time >= 1000 ? 'danger' : time >= 300 ? 'warn' : 'ok')

/** "ApplyOrderController.refund" */
export const shortMethodName = (method: string) => textOf(method).split('.').slice(-2).join('.') || '-'

/**
 * The duration goes out as a number, without a unit in the value; NaN turns into null, as JSON has
 * no NaN.
 */
export const evidenceOfCall = ({
  id,
  username,
  operation,
  method,
  params,
  time,
  ip,
  createDate,
}: SysLogRecord) =>
  JSON.stringify(
    {
      id,
      username,
      operation,
      method,
      params,
      timeMs: time,
      ip,
      createDate: formatDateTime(createDate),
    },
    null,
    2,
  )
