import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

type Lamp = readonly [label: string, tone: Tone]

export const smsSendStatusOptions = [
  { value: '', label: '全部状态' },
  { value: '1', label: '发送成功' },
  { value: '0', label: '发送失败' },
]

const SENT: Lamp = ['发送成功', 'ok']
const FAILED: Lamp = ['发送失败', 'danger']
const SENDING: Lamp = ['发送中', 'info']
const DONE: Lamp = ['已完成', 'ok']
const WAITING: Lamp = ['待发送', 'info']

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
const taskStatuses: Record<string, Lamp> = {
  0: WAITING,
  PENDING: WAITING,
  1: SENDING,
  RUNNING: SENDING,
  2: DONE,
  DONE,
  COMPLETED: DONE,
  3: ['部分失败', 'warn'],
  4: FAILED,
  FAILED,
}
const codeOf = (status: unknown) => textOf(status).toUpperCase()

export function toSendLog(row: Row) {
  const [label, tone] = logStatuses[codeOf(row.sendStatus ?? row.status)] ?? FAILED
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
    ...(['signName', 'templateCode', 'templateName', 'errorMessage'] as const),
  )
  const code = codeOf(row.status)
  const [label, tone] = taskStatuses[code] ?? [code || '处理中', 'info' as const]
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
