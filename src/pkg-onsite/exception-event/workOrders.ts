import type { Tone } from '@/components/kit/tone.ts'
import type { Query } from '@/platform/routes.ts'
import { normalizeId } from '@/services/format/id.ts'
import { joined } from '@/services/format/facts.ts'
import { fileAddress } from '@/services/format/fileName.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { readMobile } from '@/services/format/mobile.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Work orders for what goes wrong on site, tidied where they arrive, and what their codes are called. */

export const exceptionTypes = [
  '签到异常',
  '报名异常',
  '餐票异常',
  '酒店异常',
  '专家接待异常',
  '会场异常',
  '设备异常',
  '支付异常',
  '其他异常',
].map((type) => ({ value: type, label: type }))

interface StateOption extends Lamp {
  value: string
}

export const exceptionLevelOptions: readonly StateOption[] = [
  { value: 'normal', label: '普通', tone: 'slate' },
  { value: 'important', label: '重要', tone: 'warn' },
  { value: 'urgent', label: '紧急', tone: 'danger' },
]
const levelOf = (level: string) =>
  exceptionLevelOptions.find(({ value }) => value === level) ?? exceptionLevelOptions[0]!

export const exceptionLevelLabel = (level: string) => levelOf(level).label
export const exceptionLevelTone = (level: string) => levelOf(level).tone

const pending: StateOption = { value: 'pending', label: '待处理', tone: 'warn' }
/** What a handler may choose */
export const handleStatusOptions: readonly StateOption[] = [
  { value: 'processing', label: '处理中', tone: 'info' },
  { value: 'resolved', label: '已解决', tone: 'ok' },
  { value: 'closed', label: '已关闭', tone: 'slate' },
  { value: 'ignored', label: '已忽略', tone: 'slate' },
]
const statuses = [pending, ...handleStatusOptions]

export const fullStatusOptions = [{ ...pending, label: '重开待处理' }, ...handleStatusOptions]
export const exceptionStatusOptions = [{ value: '', label: '全部状态' }, ...statuses]

const statusOf = (status: string): StateOption =>
  statuses.find(({ value }) => value === status) ?? { ...pending, label: status || pending.label }

export const exceptionStatusLabel = (status: string) => statusOf(status).label
export const exceptionStatusTone = (status: string) => statusOf(status).tone

export const isExceptionClosed = (status: unknown) =>
  ['resolved', 'closed', 'ignored'].includes(textOf(status))

// ---------- The record ----------

/** What its photos are called where they show large */
export const PHOTOS = '现场举证照片'

export type ExceptionWorkOrder = ReturnType<typeof toWorkOrder>

export const toWorkOrder = (row: Row) => ({
  ...textsOf(row, 'type', 'level', 'status', 'title', 'description', 'relatedName', 'relatedMobile'),
  ...textsOf(row, 'handleResult', 'reportUserName', 'handlerUserName', 'placeName'),
  ...textsOf(row, 'createOn', 'updateOn', 'closedOn'),
  id: normalizeId(row.id),
  photos: parseAttachmentUrls(row.attachmentUrls),
})

/** A list, its JSON, or addresses in a text. */
export function parseAttachmentUrls(value: unknown): string[] {
  const list = Array.isArray(value) ? value : readList(textOf(value))
  if (list) return list.map(textOf).filter(Boolean)
  return textOf(value)
    .split(/[\s,]+/)
    .filter((piece) => /^(https?:\/\/|\/)/i.test(piece))
}

function readList(text: string): unknown[] | undefined {
  if (!text.startsWith('[')) return undefined
  try {
    return JSON.parse(text) as unknown[]
  } catch {
    return undefined
  }
}

// ---------- Reporting ----------

/** What the form holds: a new one, or one that was sent. */
export type WorkOrderReport = ReturnType<typeof toReport>

export const toReport = (row: Row = {}) => ({
  ...textsOf(row, 'title', 'description', 'relatedName', 'relatedMobile'),
  type: textOf(row.type) || exceptionTypes[0]!.value,
  level: textOf(row.level) || 'important',
  photos: parseAttachmentUrls(row.attachmentUrls),
  /** Photos that haven't got through */
  unsent: [] as File[],
})

/** What a desk that has refused somebody knows already. */
export const presetReport = ({ presetType, presetDesc, relatedName, relatedMobile }: Query) =>
  toReport({
    type: presetType,
    title: `${presetType}现场待处理`,
    description: presetDesc,
    relatedName,
    relatedMobile,
  })

/** What has to be put right first; empty when nothing has to. */
export const reportFault = ({ title }: WorkOrderReport) => (title.trim() ? '' : '请填写异常标题')

export function reportBody(report: WorkOrderReport, activityId: string) {
  const { type, level, title, description, relatedName, relatedMobile, photos } = report
  return {
    activityId,
    type: type.trim(),
    level,
    title: title.trim(),
    description: description.trim(),
    relatedName: relatedName.trim(),
    relatedMobile: readMobile(relatedMobile),
    ...(photos.length > 0 && { attachmentUrls: JSON.stringify(photos) }),
  }
}

const allOf = (report: WorkOrderReport, activityId: string) =>
  JSON.stringify(reportBody({ ...report, photos: report.photos.map(fileAddress) }, activityId))

/** This very report is among the open ones. An older one of the same words may have been dealt with. */
export const isReported = (row: Row, report: WorkOrderReport, activityId: string) =>
  !isExceptionClosed(row.status) &&
  allOf(toReport(row), normalizeId(row.activityId)) === allOf(report, activityId)

// ---------- Figures ----------

/** Each shows what it counts; the urgent ones may be in any state. */
export const exceptionTiles = [
  { key: 'totalCount', label: '全部', status: '' },
  { key: 'pendingCount', label: exceptionStatusLabel('pending'), status: 'pending' },
  { key: 'processingCount', label: exceptionStatusLabel('processing'), status: 'processing' },
  { key: 'resolvedCount', label: exceptionStatusLabel('resolved'), status: 'resolved' },
  { key: 'urgentCount', label: exceptionLevelLabel('urgent'), status: undefined },
] as const
const counters = exceptionTiles.map(({ key }) => key)

export type ExceptionWorkOrderStats = Record<(typeof counters)[number], number>

/** Undefined when the reply counts nothing. */
export function normalizeExceptionStats({ stats }: { stats?: unknown }): ExceptionWorkOrderStats | undefined {
  const counted = Object(stats) as Row
  if (!counters.some((name) => name in counted)) return undefined
  return Object.fromEntries(counters.map((name) => [name, countOf(counted[name])])) as ExceptionWorkOrderStats
}

// ---------- Handling ----------

/** `from`: the state that the user saw, whatever it has become since. */
export const toHandling = (record: Row, from: string) => ({
  status: isExceptionClosed(from) ? 'processing' : 'resolved',
  level: textOf(record.level) || 'normal',
  handleResult: textOf(record.handleResult),
})

/** `record`: as the backend has just sent it; unknown fields go back unchanged. */
export function buildWorkOrderUpdate(record: Row, change: ReturnType<typeof toHandling>): Row {
  const { closedOn: _, ...reopened } = record
  const status = change.status.trim() || textOf(record.status) || 'processing'
  const activityId = normalizeId(record.activityId)
  return {
    ...(['pending', 'processing'].includes(status) ? reopened : record),
    ...(activityId && { activityId }),
    id: normalizeId(record.id),
    status,
    level: change.level.trim() || textOf(record.level) || 'normal',
    handleResult: change.handleResult.trim(),
  }
}

// ---------- What happened when ----------

interface Step {
  time: string
  text: string
  tone: Tone
  note?: string
  result?: string
}

export function workOrderSteps(order: ExceptionWorkOrder): Step[] {
  const { status, handlerUserName, handleResult, placeName, updateOn, closedOn } = order
  const steps: Step[] = [
    {
      time: order.createOn,
      text: '现场上报创建',
      tone: 'warn',
      note: joined(`上报人：${order.reportUserName || '现场人员'}`, placeName && `会场：${placeName}`),
    },
  ]
  if (handlerUserName || handleResult || !['', 'pending'].includes(status))
    steps.push({
      time: updateOn || closedOn,
      text: '现场处置跟进',
      tone: 'info',
      note: `处置人：${handlerUserName || '值班管理员'}`,
      result: handleResult,
    })
  if (isExceptionClosed(status))
    steps.push({
      time: closedOn || updateOn,
      text: `工单完结 · ${exceptionStatusLabel(status)}`,
      tone: exceptionStatusTone(status),
    })
  return steps
}
