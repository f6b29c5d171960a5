/*
 * Brings replies to text messages into one shape and tells what each sender wants.
 * `normalizeUpstreamReply` has to run first, since `replyIntents` works on its text fields. An
 * intent that is already given decides; only without one are the words searched.
 */
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

export const replyIntentOptions = [
  { value: '', label: '全部回复' },
  { value: 'leave', label: '请假/缺席' },
  { value: 'unsubscribe', label: 'TD 退订' },
  { value: 'query', label: '会务咨询' },
  { value: 'confirm', label: '确认参会' },
]

/** What somebody wrote back. Who it is and what they want is there once an AI has found it. */
export const normalizeUpstreamReply = (row: Row) => ({
  ...textsOf(row, 'content', 'personName', 'personRoleLabel', 'personUnit', 'personDuties'),
  ...textsOf(row, 'personSignTypeLabel', 'relatedSchedule', 'intentType', 'intentLabel', 'summary'),
  id: normalizeId(row.id ?? row.upMessageId),
  phoneNumber: textOf(row.phoneNumber) || textOf(row.mobile),
  sendTime: textOf(row.sendTime) || textOf(row.createdTime) || textOf(row.createTime),
  handled: isOne(row.handled),
})
export type SmsUpstreamReply = ReturnType<typeof normalizeUpstreamReply>

/**
 * A keyword must stand at the start or after a space or mark, and be followed by the end, a mark
 * or a digit: "退订123" matches, "outdated" and "不退订" don't.
 */
export const isUnsubscribeText = (text: string) =>
  /(^|[\s，,。!！])(td|退订|退定|取消订阅|别发|不要发)(?=$|[\s，,。!！\d])/i.test(text.trim())
/**
 * Searches without such boundaries, so a phrase inside a longer sentence counts.
 */
const isLeaveText = (text: string) => /请假|不去|无法参加|来不了|不能参加|缺席|取消参会|不参会/.test(text)

const UNSUBSCRIBED: Lamp = { label: 'TD 退订', tone: 'danger' }
const ABSENT: Lamp = { label: '请假/缺席', tone: 'warn' }
const COMING: Lamp = { label: '确认参会', tone: 'ok' }
const ASKING: Lamp = { label: '会务咨询', tone: 'info' }
const intents: Record<string, Lamp> = {
  unsubscribe: UNSUBSCRIBED,
  td: UNSUBSCRIBED,
  leave: ABSENT,
  cancel: ABSENT,
  absent: ABSENT,
  confirm: COMING,
  attend: COMING,
  query: ASKING,
  invoice: ASKING,
  fee: ASKING,
}

/** What somebody wants: as the AI says, else as their words do. */
export function replyIntents({ intentType, intentLabel, content }: SmsUpstreamReply): Lamp[] {
  const known = intents[intentType.toLowerCase()]
  // Either field is enough to leave the words aside. "QUERY" without a label shows 会务咨询; a label
  // without a known type gets the slate tone.
  if (intentType || intentLabel)
    return [{ label: intentLabel || known?.label || intentType, tone: known?.tone ?? 'slate' }]
  // Both can apply, and words that match neither give an empty list.
  return [
    ...(isLeaveText(content) ? [{ label: '请假', tone: 'warn' } as const] : []),
    ...(isUnsubscribeText(content) ? [UNSUBSCRIBED] : []),
  ]
}
