/*
 * Puts the server's records of who did what into the words that the audit log shows. toOperation
 * is the way in: it maps a raw row to a flat record of texts, with the operator, the status
 * transition, the summary and the remark already worded by the helpers above it. evidenceOf then
 * writes such a record out as JSON. Types and statuses are looked up by code in fixed lists, and
 * an unknown code is shown as it came rather than hidden. The status helpers also serve the rows
 * of single changed fields.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { payStatusLabel, playStatusLabel, roomAssignWords } from '@/services/format/labels.ts'
import { codeOf, firstTextOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { signStatusLabel } from '@/services/tables/signs.ts'
import { bookStates } from '../books/bookStates.ts'

// ---------- What an operation was about ----------

interface BizType {
  label: string
  tone: Tone
  /** In the filter; empty: it has no place there */
  option?: string
}

/**
 * Keys are in the upper case that codeOf yields, so "settle" finds SETTLE. The order here is also
 * the order in the filter.
 */
const bizTypes = new Map<string, BizType>([
  ['APPLY', { label: '报名', tone: 'info' }],
  ['SIGN', { label: '签到', tone: 'ok' }],
  ['PARTICIPANT', { label: '参会签到', tone: 'ok' }],
  ['INVOICE', { label: '发票', tone: 'info' }],
  ['GUEST', { label: '专家', tone: 'info' }],
  ['HOTEL', { label: '酒店', tone: 'info' }],
  ['ROOM_ASSIGN', { label: '分房', tone: 'ok' }],
  ['SEAT', { label: '排座', tone: 'info' }],
  ['SHUTTLE', { label: '接送机', tone: 'info' }],
  ['LIVE', { label: '直播', tone: 'danger' }],
  ['MALL', { label: '商城', tone: 'warn' }],
  ['FINANCE', { label: '结算', tone: 'ok' }],
  ['ACTIVITY', { label: '会议', tone: 'info' }],
  ['ACTIVITY_CONFIG', { label: '配置', tone: 'warn', option: '会议配置' }],
  ['SYSTEM_AUTH', { label: '权限', tone: 'warn' }],
  ['CHANNEL', { label: '通道', tone: 'warn' }],
  ['SETTLE', { label: '结算', tone: 'ok', option: '' }],
])

/**
 * An unknown type shows its code in upper case, "other" as OTHER; only a row without any type is
 * put down to the system.
 */
export const bizTypeLabel = (type: unknown) => bizTypes.get(codeOf(type))?.label ?? (codeOf(type) || '系统')
export const bizTypeTone = (type: unknown): Tone => bizTypes.get(codeOf(type))?.tone ?? 'slate'

/**
 * The default applies to a missing option alone, so the empty one of SETTLE stays empty and drops
 * out. Otherwise the filter would offer 结算 twice, as FINANCE has the same label.
 */
export const auditBizTypeOptions = [
  { value: '', label: '全部' },
  ...[...bizTypes].flatMap(([value, { label, option = label }]) =>
    option ? [{ value, label: option }] : [],
  ),
]

// ---------- Who did it ----------

export const auditOperatorTypeOptions = [
  { value: '', label: '全部来源' },
  { value: 'ADMIN', label: '管理员' },
  { value: 'USER', label: '用户' },
  { value: 'SYSTEM', label: '系统' },
]

/** Empty for a kind that we don't know */
export const operatorTypeLabel = (type: unknown) =>
  auditOperatorTypeOptions.find(({ value }) => value && value === codeOf(type))?.label ?? ''

/**
 * In order of preference: the first name that isn't empty wins, so a login name appears only when
 * nothing better was sent.
 */
const operatorNames = [
  'operatorDisplayName',
  'operatorRealName',
  'operatorName',
  'operatorUsername',
  'username',
]
export const operatorLabel = (row: Row) => firstTextOf(row, ...operatorNames) || '系统'

/** "祝云帆 · 用户" */
export function operatorAndType({ operator, operatorType }: { operator: string; operatorType: string }) {
  const type = operatorTypeLabel(operatorType)
  // The type is left out when it repeats the name: an operation of the system reads 系统, not 系统
  // twice.
  return joined(operator, type !== operator && type)
}

// ---------- The state that it left behind ----------

const payCodes = [0, 1, 2, 3, 4, 5]
const playCodes = [0, 1, 2]
/**
 * PARTICIPANT and SIGN share this list.
 */
const signStatuses = [0, 1, 2].map(signStatusLabel)

/**
 * The position in each list is the status code, so entries must not be reordered: under ACTIVITY,
 * 0 is 已关闭 and 1 is 开放访问. A type without a list shows the bare code.
 */
const bizStatuses: Record<string, readonly string[]> = {
  APPLY: payCodes.map((code) => payStatusLabel(code, 'applyLog')),
  HOTEL: payCodes.map((code) => payStatusLabel(code, 'hotelLog')),
  LIVE: playCodes.map((code) => playStatusLabel(code, 'log')),
  PARTICIPANT: signStatuses,
  SIGN: signStatuses,
  ROOM_ASSIGN: roomAssignWords,
  FINANCE: [bookStates.open.on.log, bookStates.locked.label],
  ACTIVITY: ['已关闭', '开放访问'],
  ACTIVITY_CONFIG: ['已关闭', '开放访问'],
  SYSTEM_AUTH: ['禁用', '正常'],
}
/**
 * Separate from the LIVE list above, as the labels are asked for in another variant: these are for
 * the field playStatus, which may turn up in operations of any type.
 */
const playStatuses = playCodes.map((code) => playStatusLabel(code, 'loggedField'))

/**
 * The test for text has to come first: Number('') and Number(null) are both 0, so a missing status
 * would otherwise take the name of code 0. A code beyond the list, such as 7, is shown as it is.
 */
const nameOf = (names: readonly string[] | undefined, status: unknown) =>
  textOf(status) ? (names?.[Number(status)] ?? textOf(status)) : '—'

export const bizStatusLabel = (bizType: unknown, status: unknown) =>
  nameOf(bizStatuses[codeOf(bizType)], status)
/** Of a hall, whatever the operation was about */
export const liveStatusLabel = (status: unknown) => nameOf(playStatuses, status)

export function statusTransitionText({ bizType, fromStatus, toStatus }: Row): string {
  // With neither side known there is no transition to show, not even dashes. With one side known
  // the other becomes a dash: SIGN with only fromStatus 1 gives "已签到 → —".
  if (!textOf(fromStatus) && !textOf(toStatus)) return ''
  return `${bizStatusLabel(bizType, fromStatus)} → ${bizStatusLabel(bizType, toStatus)}`
}

// ---------- What is said of it ----------

/** The server writes "null" into its sentences where a value is missing. */
const nullsInSentences: [RegExp, string][] = [
  [/:\s*null\b/gi, ': —'],
  [/：\s*null\b/gi, '：—'],
  [/从\s*null\s*/gi, '从 — '],
  [/为\s*null\b/gi, '为 —'],
  [/\bnull\s*→/gi, '— →'],
  [/→\s*null\b/gi, '→ —'],
]
/**
 * A value that is nothing but "null" becomes empty, so that callers can leave it out or put their
 * own dash. Within a sentence, null is replaced only next to a colon, an arrow or the words 从 and
 * 为: "房号从 null 改为null" becomes "房号从 — 改为 —".
 */
export function cleanNullText(value: unknown): string {
  const text = textOf(value)
  if (/^null$/i.test(text)) return ''
  return nullsInSentences.reduce((cleaned, [missing, dash]) => cleaned.replace(missing, dash), text)
}

export const changeSummaryText = ({ changeSummary }: Row) => cleanNullText(changeSummary)
/** Empty where it only repeats the summary */
export function remarkText(row: Row): string {
  // Both sides are compared after cleaning, so differences that lie only in how a null was written
  // don't count.
  const remark = cleanNullText(row.remark)
  return remark === changeSummaryText(row) ? '' : remark
}

/** As much of a conference's id as tells it from others */
export const shortActivityId = (id: string) => id.slice(-6)

// ---------- The record ----------

/** Somebody did something with a record of a conference, or of the account. */
export type BizOperationLog = ReturnType<typeof toOperation>

/**
 * Expects a row as the server sent it. Missing texts come out empty, not undefined, which lets the
 * views and evidenceOf test them simply for being empty. A bizId of 0 means that there is no
 * record behind the operation, and becomes empty too.
 */
export function toOperation(row: Row) {
  const bizId = normalizeId(row.bizId)
  return {
    ...textsOf(row, 'bizType', 'action', 'actionName', 'operatorType', 'operatorMobile'),
    ...textsOf(row, 'clientIp', 'orderSn', 'diffContent'),
    id: normalizeId(row.id),
    activityId: normalizeId(row.activityId),
    bizId: bizId === '0' ? '' : bizId,
    time: firstTextOf(row, 'createOn', 'createTime'),
    operator: operatorLabel(row),
    roles: rowsOf(row.operatorRoleNames).map(textOf).filter(Boolean),
    transition: statusTransitionText(row),
    summary: changeSummaryText(row),
    remark: remarkText(row),
  }
}

/** What is handed on as evidence. Names that are missing are left out, so that nobody takes them for empty ones. */
export const evidenceOf = (operation: BizOperationLog) =>
  JSON.stringify(
    {
      id: operation.id,
      bizType: operation.bizType || undefined,
      action: operation.action || undefined,
      actionName: operation.actionName || undefined,
      activityId: operation.activityId,
      orderSn: operation.orderSn,
      operator: operation.operator,
      operatorMobile: operation.operatorMobile,
      operatorType: operation.operatorType,
      clientIp: operation.clientIp,
      statusTransition: operation.transition,
      summary: operation.summary,
      remark: operation.remark,
      time: formatDateTime(operation.time),
      diffContent: operation.diffContent,
    },
    null,
    2,
  )
