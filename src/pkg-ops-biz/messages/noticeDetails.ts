/*
 * Turns a raw notice row into what can be shown, above all its details as labelled lines.
 * `toNotice` words the category, action and operator and hands the detail to `parseNotifyDetail`.
 * From there the elements of a list go through `ofElement` and the keys of a record through
 * `ofEntry`, and both lead to `changeOf` for an old and a new value or to `valueOf` for a single
 * one. `formatNotifyValue` words the values, with a dash for nothing.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import { firstValueOf, isRecord, textsOf, type Row } from '@/services/format/record.ts'

export const notifyReadOptions = [
  { value: '', label: '全部' },
  { value: '0', label: '未读' },
  { value: '1', label: '已读' },
]

export const notifyCategoryOptions = [
  { value: '', label: '全部分类' },
  { value: '0', label: '专家信息' },
  { value: '1', label: '任务确认' },
  { value: '2', label: '专家行程' },
  { value: '3', label: '专家接送' },
  { value: '4', label: '劳务信息' },
  { value: '5', label: '劳务签字' },
  { value: '60', label: '其他' },
]

/**
 * Looked up by the row's `type` as text. Code 60 reads a little longer here than in the filter
 * options.
 */
const categories: Record<string, [label: string, tone: Tone]> = {
  0: ['专家信息', 'slate'],
  1: ['任务确认', 'info'],
  2: ['专家行程', 'info'],
  3: ['专家接送', 'info'],
  4: ['劳务信息', 'ok'],
  5: ['劳务签字', 'ok'],
  60: ['其他通知', 'slate'],
}
/**
 * Keys are lower case because `toNotice` lowers the action before the lookup; an unlisted action
 * gives undefined.
 */
const actions: Record<string, string> = {
  create: '新增',
  update: '更新',
  confirm: '确认',
  reject: '婉拒',
  sign: '签字',
  fill: '填报',
  export: '导出',
}
const operators: Record<string, string> = { guest: '（专家）', admin: '（管理员）' }

const notifyFieldLabels: Record<string, string> = {
  name: '姓名',
  contact: '联系人',
  mobile: '手机号',
  phone: '电话',
  unit: '单位',
  office: '科室/部门',
  duties: '职务',
  job: '职称',
  title: '标题',
  email: '邮箱',
  idCard: '身份证号',
  bankName: '开户行',
  bankBranch: '支行名称',
  bankCard: '银行卡号',
  cardNo: '卡号',
  accountName: '户名',
  amount: '金额',
  serviceFee: '劳务费',
  fee: '费用',
  flightNo: '航班/车次',
  trafficNo: '航班/车次',
  arriveTime: '到达时间',
  arrivalTime: '到达时间',
  leaveTime: '返程时间',
  departureTime: '出发时间',
  station: '站点/机场',
  airport: '机场',
  hotelName: '酒店',
  roomType: '房型',
  checkIn: '入住日期',
  checkInDate: '入住日期',
  checkOut: '离店日期',
  checkOutDate: '离店日期',
  status: '状态',
  isAttend: '参会意向',
  isSign: '签字状态',
  remark: '备注',
  remarks: '备注',
  reason: '原因',
  topic: '专题',
  scheduleName: '讲题',
  placeName: '会场',
  field: '字段',
  action: '动作',
  oldValue: '原值',
  newValue: '新值',
}
const labelOf = (key: unknown) => {
  const name = String(key)
  // `Object.hasOwn` keeps a key such as "constructor" from finding an inherited member. An
  // unlisted key, like "seat", is its own label.
  return Object.hasOwn(notifyFieldLabels, name) ? notifyFieldLabels[name]! : name
}

const NONE = '—'

/**
 * Calls itself for the parts of lists and records, so nested values follow the same rules. 0 stays
 * "0", while blank text and the word "null" in any case become the dash.
 */
export function formatNotifyValue(value: unknown): string {
  if (value === null || value === undefined) return NONE
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (Array.isArray(value)) {
    const parts = value.map(formatNotifyValue).filter((text) => text !== NONE)
    return parts.join('、') || NONE
  }
  if (typeof value === 'object') {
    const parts = Object.entries(value).map(([key, part]) => `${labelOf(key)}: ${formatNotifyValue(part)}`)
    // Drops a field by how its finished text ends: "备注: —" goes, "seat: 3" stays.
    return parts.filter((text) => !text.endsWith(`: ${NONE}`)).join('；') || NONE
  }
  const text = String(value).trim()
  return !text || text.toLowerCase() === 'null' ? NONE : text
}

/** A value, or what it was before and is now */
type NotifyDetailRow = { label: string; value: string } | { label: string; before: string; after: string }

const MOST = 8

/**
 * Looks for the key, not its value, so `{ old: null, new: 500 }` still counts as a change.
 */
const has = (row: Row, ...keys: string[]) => keys.some((key) => key in row)

/**
 * A change keeps its line even if one side is empty, with the dash in that place.
 */
function changeOf(label: string, row: Row): NotifyDetailRow {
  const before = formatNotifyValue(firstValueOf(row, 'old', 'before', 'oldValue'))
  return { label, before, after: formatNotifyValue(firstValueOf(row, 'new', 'after', 'newValue')) }
}
/**
 * An empty value gives no line at all; the empty list vanishes in the caller's `flatMap`.
 */
const valueOf = (label: string, value: unknown): NotifyDetailRow[] => {
  const text = formatNotifyValue(value)
  return text === NONE ? [] : [{ label, value: text }]
}

function ofElement(element: unknown): NotifyDetailRow[] {
  if (!isRecord(element)) return valueOf('变更项', element)
  const { label: given, fieldName, field, name } = element
  // `||` lets an empty label pass on to the next candidate. The one found is then translated, so
  // "serviceFee" becomes 劳务费.
  const label = labelOf(given || fieldName || field || name || '变更项')
  if (has(element, 'old', 'new', 'before', 'after', 'oldValue', 'newValue')) return [changeOf(label, element)]
  // Without a value field the whole element is worded, as pairs of label and value.
  return valueOf(label, firstValueOf(element, 'value', 'val', 'desc') ?? element)
}

/**
 * Skipped only as direct keys of a record; inside a nested value they are still worded.
 */
const ownIds = ['id', 'activityId', 'activityGuestId', 'appid']

function ofEntry([key, value]: [string, unknown]): NotifyDetailRow[] {
  if (ownIds.includes(key)) return []
  // A value with only `oldValue` and `newValue` isn't a change here: it is worded by its labels,
  // as "原值: 1；新值: 2".
  const isChange = isRecord(value) && has(value, 'old', 'new', 'before', 'after')
  return isChange ? [changeOf(labelOf(key), value)] : valueOf(labelOf(key), value)
}

/** What a notice says has changed: a record, a list of changes, the JSON text of either, or words. */
export function parseNotifyDetail(detail: unknown): NotifyDetailRow[] {
  // Cut after flattening, so that empty elements don't use up any of the eight lines.
  if (Array.isArray(detail)) return detail.flatMap(ofElement).slice(0, MOST)
  // A `changes` list takes the place of the record's other fields, which then aren't shown.
  if (isRecord(detail))
    return Array.isArray(detail.changes)
      ? parseNotifyDetail(detail.changes)
      : Object.entries(detail).flatMap(ofEntry).slice(0, MOST)
  const text = String(detail ?? '').trim()
  if (!text) return []
  if (!/^[{[]/.test(text)) return [{ label: '详情', value: text.replace(/:\s*null\b/gi, `: ${NONE}`) }]
  try {
    // Text that starts with a brace or bracket parses to a record or a list, never to another
    // string, so this can't go round in circles.
    return parseNotifyDetail(JSON.parse(text))
  } catch {
    // What doesn't parse loses one bracket at either end and its double quotes: `{"fee": 3`
    // becomes "fee: 3".
    const words = text
      .replace(/^[{[]|[}\]]$/g, '')
      .replaceAll('"', '')
      .trim()
    return words ? [{ label: '变更摘要', value: words }] : []
  }
}

export function toNotice(row: Row) {
  const { name, title, type, action, operatorName, operatorType, createOn } = textsOf(
    row,
    'name',
    'title',
    'type',
    'action',
    'operatorName',
    'operatorType',
    'createOn',
  )
  const [category, tone] = categories[type] ?? (['会务通知', 'slate'] as const)
  // `read` is false for 0, "0" or null. A row without the field gives NaN, which isn't 0, and so
  // counts as read.
  return {
    id: normalizeId(row.id),
    title: name || title || '会务变更通知',
    category,
    tone,
    createOn,
    action: actions[action.toLowerCase()],
    operator: operatorName && `操作人：${operatorName}${operators[operatorType] ?? ''}`,
    read: Number(row.read) !== 0,
    details: parseNotifyDetail(row.detail ?? row.content ?? row.msg),
  }
}
export type Notice = ReturnType<typeof toNotice>
