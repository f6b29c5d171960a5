/*
 * Turns the JSON text in which the server records a change into labelled rows for display.
 * parseDiffContent parses the text with long numbers marked, has formatDiffValue word each value
 * by its type, its field's name and the kind of operation, and removes the marks at the very end.
 * Text that is no JSON, or JSON without fields, still yields a single row, so nothing recorded
 * gets lost. prettyJson takes the same way through the marks to show the raw content.
 */
import { serverDateTime } from '@/services/format/date.ts'
import { textOf } from '@/services/format/record.ts'
import { bizStatusLabel, cleanNullText, liveStatusLabel } from './operations.ts'

/** A field that an operation has changed, or says something about */
export type AuditDiffRow = { label: string; value: string } | { label: string; before: string; after: string }

/**
 * A Map, so that a field called constructor finds no label instead of an inherited member. Keys
 * must match in case; a field without an entry shows its own name.
 */
export const auditFieldLabels = new Map(
  Object.entries({
    status: '状态',
    verifyStatus: '审核状态',
    remarks: '备注',
    remark: '备注',
    contact: '联系人',
    orderName: '入住人',
    name: '名称',
    mobile: '手机号',
    price: '价格',
    normalPrice: '标准价',
    totalAmount: '订单金额',
    payAmount: '实付金额',
    refundAmount: '退款金额',
    refundReason: '退款原因',
    refuseReason: '驳回原因',
    roomNumber: '房号',
    newRoomNumber: '新房号',
    oldRoomNumber: '原房号',
    accessStatus: '访问状态',
    liveNeedApply: '直播需报名',
    hotelNeedApply: '订房需报名',
    signType: '签到状态',
    signRadius: '签到半径(米)',
    updatedCount: '更新人数',
    deletedUserCount: '清理人数',
    unit: '单位',
    activityName: '会议名称',
    isVerify: '需审核',
    priceMode: '定价模式',
    scanCode: '签到码',
    playStatus: '直播状态',
    isLive: '开启直播',
    liveTime: '开播时间',
    pushExpiredTime: '推流过期时间',
    pushKey: '推流码',
    pushIp: '推流 IP',
    node: '节点',
    liveType: '直播类型',
    isCountdown: '倒计时',
    advice: '直播公告',
    startTime: '开始时间',
    endTime: '结束时间',
    expireTime: '过期时间',
    expiredTime: '过期时间',
    payTime: '支付时间',
    signTime: '签到时间',
    refundTime: '退款时间',
    createTime: '创建时间',
    updateTime: '更新时间',
    createOn: '创建时间',
    updateOn: '更新时间',
    inDate: '入住日期',
    outDate: '退房日期',
    placeName: '会场名称',
    locked: '封账状态',
    amount: '金额',
    username: '登录账号',
    realName: '姓名',
    roleIds: '角色',
    paramKey: '配置键',
    paramValue: '配置值',
    count: '涉及条数',
  }),
)

// ---------- Numbers with all their digits ----------

/** A number holds 15 digits; longer ones, such as those of payments, pass as marked texts. */
const MARK = '\uE000'

/**
 * The pattern matches whole strings first, so digits inside them are never taken for numbers. A
 * bare number with more than 15 digits becomes a string that starts with MARK, as JSON.parse would
 * round it: 4200001234567890123 has 19 digits and is marked, 39.9 passes unchanged.
 */
const parseWhole = (json: string): unknown =>
  JSON.parse(
    json.replace(/"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g, (token) =>
      token.startsWith('"') || token.replace(/\D/g, '').length <= 15 ? token : `"${MARK}${token}"`,
    ),
  )
/**
 * Two forms have to go: a marked number that JSON.stringify has put in quotes loses the quotes as
 * well, and one shown as plain text loses just the mark.
 */
const unmarked = (text: string) => text.replace(new RegExp(`"${MARK}([^"]*)"|${MARK}`, 'g'), '$1')

/** Over several lines; what isn't JSON stays as it is. */
export function prettyJson(text: string): string {
  try {
    return unmarked(JSON.stringify(parseWhole(text), null, 2))
  } catch {
    return text
  }
}

// ---------- Values ----------

/** The local time that a number stands for, going by the name of its field; empty for any other number. */
export function timestampTextOf(key: string, value: unknown): string {
  const text = textOf(value)
  // Only 10 digits (seconds) or 13 (milliseconds) can be a time. A marked number fails here too,
  // since it doesn't start with a digit.
  if (!/^\d{10}(\d{3})?$/.test(text)) return ''
  const isTime = /(time|date|at|on|deadline|expired?)$/i.test(key)
  const isIdLike = /(id|sn|no|code|phone|mobile|account|card)$/i.test(key)
  // The name sets how far ahead milliseconds may reach: furthest for a time's name, nowhere for an
  // id's, and up to 1_999_999_999_999 for others such as total. A name that matches both patterns
  // counts as a time.
  const latest = isTime ? 2_500_000_000_000 : isIdLike ? 0 : 1_999_999_999_999
  const number = Number(text)
  const isMillis = number >= 1_500_000_000_000 && number <= latest
  // Seconds need a time's name, because ten digits are as likely a count or an amount.
  const isSeconds = isTime && number >= 1_500_000_000 && number <= 2_500_000_000
  return isMillis || isSeconds ? serverDateTime(text, '-') : ''
}

export function formatDiffValue(bizType: string, key: string, value: unknown): string {
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (Array.isArray(value)) {
    // Elements get an empty key, so neither status names nor a time's name apply to them. Blank
    // ones are dropped: [1, null, 3] becomes "1、3", and an empty array a dash.
    const texts = value.map((element) => formatDiffValue(bizType, '', element))
    return texts.filter((text) => text !== '—').join('、') || '—'
  }
  // Marks of long numbers are still in this text; the caller has to pass it through unmarked.
  if (typeof value === 'object' && value) return JSON.stringify(value)
  const text = textOf(value)
  if (!text || /^null$/i.test(text)) return '—'
  if (key === 'playStatus') return liveStatusLabel(text)
  if (key === 'status') return bizStatusLabel(bizType, text)
  return timestampTextOf(key, text) || cleanNullText(text)
}

// ---------- Rows ----------

const sides = ['old', 'new', 'before', 'after']

/** What an operation has changed; what can't be read as fields is one row with the text itself. */
export function parseDiffContent(diffContent: string, bizType: string): AuditDiffRow[] {
  const text = diffContent.trim()
  if (!text) return []
  let changes: unknown
  try {
    changes = parseWhole(text)
  } catch {
    return [{ label: '变更记录', value: cleanNullText(text) }]
  }
  if (typeof changes !== 'object' || !changes) return [{ label: '变更内容', value: cleanNullText(text) }]
  return Object.entries(changes).map(([key, value]) => {
    const label = auditFieldLabels.get(key) ?? key
    const shown = (one: unknown) => unmarked(formatDiffValue(bizType, key, one))
    // One of the four keys is enough, so a change with only a new value shows a dash before the
    // arrow. An object without them, such as {"id":7}, is shown as a plain value.
    const isChange =
      typeof value === 'object' && value && !Array.isArray(value) && sides.some((side) => side in value)
    // The ?? keeps an old value of 0 or false, which || would skip.
    return isChange
      ? { label, before: shown(value.old ?? value.before), after: shown(value.new ?? value.after) }
      : { label, value: shown(value) }
  })
}
