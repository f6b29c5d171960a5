/*
 * Turns rows of the sending log and of sending tasks into entries with a label, a tone and
 * fallbacks for missing fields. Each kind has its own status table, but the tables share their
 * lamps, so that the same state reads alike in both.
 */
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { codeOf, countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

export const SENT: Lamp = { label: '发送成功', tone: 'ok' }
export const FAILED: Lamp = { label: '发送失败', tone: 'danger' }
const SENDING: Lamp = { label: '发送中', tone: 'info' }
const DONE: Lamp = { label: '已完成', tone: 'ok' }
export const WAITING: Lamp = { label: '待发送', tone: 'info' }

/**
 * "0" isn't a key of `logStatuses`; such a row gets the label of `FAILED` through the fallback in
 * `toSendLog`.
 */
export const smsSendStatusOptions = [
  { value: '', label: '全部状态' },
  { value: '1', label: SENT.label },
  { value: '0', label: FAILED.label },
]

// "1" is done in the log, and under way in a task
const logStatuses: Record<string, Lamp> = {
  1: SENT,
  SUCCESS: SENT,
  DONE: SENT,
  2: SENDING,
  PENDING: SENDING,
  RUNNING: SENDING,
  SENDING,
}
/**
 * Code 2 differs as well: done here, still sending in the log.
 */
const taskStatuses: Record<string, Lamp> = {
  0: WAITING,
  PENDING: WAITING,
  1: SENDING,
  RUNNING: SENDING,
  2: DONE,
  DONE,
  COMPLETED: DONE,
  3: { label: '部分失败', tone: 'warn' },
  4: FAILED,
  FAILED,
}

export function toSendLog(row: Row) {
  // A log status that isn't in the table, or is missing, counts as failed.
  const { label, tone } = logStatuses[codeOf(row.sendStatus ?? row.status)] ?? FAILED
  // `fault` is blanked only for the tone 'ok', so a message still being sent can show its result
  // text too.
  return {
    id: normalizeId(row.id),
    label,
    tone,
    mobile: textOf(row.mobile),
    template: textOf(row.templateName) || textOf(row.templateCode),
    text: textOf(row.text ?? row.content),
    parts: countOf(row.count) || 1,
    fault: tone === 'ok' ? '' : textOf(row.sendResult ?? row.errorMessage),
    time: textOf(row.createdTime ?? row.createTime),
  }
}

export type SendLog = ReturnType<typeof toSendLog>

export function toSendTask(row: Row) {
  const id = normalizeId(row.id)
  const { signName, templateCode, templateName, errorMessage } = textsOf(
    row,
    'signName',
    'templateCode',
    'templateName',
    'errorMessage',
  )
  const code = codeOf(row.status)
  // Unlike in the log, an unknown code isn't taken for a failure: it shows as itself, or as 处理中
  // when there is none.
  const { label, tone }: Lamp = taskStatuses[code] ?? { label: code || '处理中', tone: 'info' }
  // `??` keeps a count of 0 instead of turning to the other field name. Without a template name or
  // code, the id serves as the task's name.
  return {
    id,
    label,
    tone,
    signName,
    templateCode,
    errorMessage,
    name: templateName || templateCode || `任务 #${id}`,
    total: countOf(row.totalCount ?? row.total),
    successCount: countOf(row.successCount),
    failedCount: countOf(row.failedCount ?? row.failCount),
    time: textOf(row.createTime ?? row.createdTime),
  }
}
export type SmsSendTask = ReturnType<typeof toSendTask>
