/*
 * Merges two kinds of log rows into one list for display. Each kind has its own mapper to a common
 * entry with time, text, note, remark and tone, and `buildDossierTimeline` joins and sorts the
 * results. Payment rows also need their outcome worked out, and an error text picked from several
 * fields.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { parseTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { payLogStates } from '@/services/format/labels.ts'
import { toNumberOr, yuan } from '@/services/format/number.ts'
import { firstTextOf, textOf, type Row } from '@/services/format/record.ts'

interface DossierTimelineEntry {
  time: string
  text: string
  note: string
  remark: string
  tone: Tone
}

/**
 * "" counts as success, so unfilled fields are passed over. With `errorMsg` "ok" and `failMsg`
 * "timeout", `payLogFailureText` gives "timeout".
 */
const isSuccessText = (text: string) =>
  ['', 'SUCCESS', 'OK', '成功', '支付成功', '处理成功'].includes(text.toUpperCase())

/** Some services fill the field for the error with "SUCCESS". */
export const payLogFailureText = (log: Row) =>
  [log.errorMsg, log.errMsg, log.failMsg, log.returnMsg].map(textOf).find((text) => !isSuccessText(text)) ??
  ''

const madeBy = (kind: string, operator: string) => joined(kind, operator && `操作人：${operator}`)

const toBizEntry = (log: Row): DossierTimelineEntry => ({
  time: firstTextOf(log, 'createOn', 'createTime'),
  text: firstTextOf(log, 'actionName', 'action') || '业务操作',
  note: madeBy('业务操作', firstTextOf(log, 'operatorName', 'operator')),
  remark: textOf(log.remark),
  tone: 'info',
})

function toPayEntry(log: Row): DossierTimelineEntry {
  const status = textOf(log.status).toUpperCase()
  const failed = status === 'FAIL' || Number(log.success) === 0 // absent isn't 0
  // Failure is asked first below, so a PENDING row with `success` 0 reads as failed, in the danger
  // tone.
  const open = status === 'PENDING'
  const facts = { 渠道: textOf(log.payChannel), 流水: textOf(log.tradeNo), 异常: payLogFailureText(log) }
  // An empty array makes flatMap drop the fact, so only those with a value are named.
  const said = Object.entries(facts).flatMap(([name, value]) => (value ? `${name}：${value}` : []))
  return {
    time: firstTextOf(log, 'createOn', 'createTime'),
    text: joined(
      firstTextOf(log, 'actionName', 'payAction', 'action') || '支付事件',
      log.amount != null && yuan(toNumberOr(log.amount, 0)),
      failed ? '失败' : open ? payLogStates.PENDING.label : '成功',
    ),
    note: madeBy('支付流水', textOf(log.operatorName)),
    remark: [...said, textOf(log.remark)].filter(Boolean).join(' | '),
    tone: failed ? 'danger' : open ? 'warn' : 'ok',
  }
}

/** What was done with the order and its money, the newest first; what has no time comes last. */
export function buildDossierTimeline(bizLogs: readonly Row[], payLogs: readonly Row[]) {
  // An entry whose time can't be parsed counts as 0, which keeps the sort comparing numbers.
  const timeOf = ({ time }: DossierTimelineEntry) => parseTime(time) ?? 0
  // The spread makes a new array, so the callers' logs aren't reordered. Sorting is stable: at
  // equal times business entries stay ahead of payments.
  return [...bizLogs.map(toBizEntry), ...payLogs.map(toPayEntry)].sort((a, b) => timeOf(b) - timeOf(a))
}
