/*
 * Holds the audiences a text message can be aimed at, and turns the raw answer about one into a
 * flat result with defaults. `normalizeSmsAudienceResult` builds the rows to send first, because
 * their number stands in for funnel counts that are missing. The samples are only for display and
 * are cleaned separately from those rows.
 */
import { isMobile } from '@/services/format/mobile.ts'
import { countOf, recordOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import type { SmsSendRow } from './smsPlan.ts'

export const smsAudiencePresets = [
  {
    value: 'unsigned_users',
    label: '已报名未签到',
    supportsChannel: true,
    desc: '有效报名但尚未现场签到的参会人（会前提醒/催签到）',
  },
  {
    value: 'unpaid_orders',
    label: '报名待缴费',
    supportsChannel: true,
    desc: '已提交报名但尚未完成付款的人员（缴费催办）',
  },
  {
    value: 'all_registered',
    label: '全部有效已报名',
    supportsChannel: true,
    desc: '全量已报名参会人，可叠加下方报名通道精准圈选',
  },
  {
    value: 'signed_users',
    label: '已签到参会人',
    supportsChannel: true,
    desc: '已完成现场签到的参会人员（会后通知/调研）',
  },
  {
    value: 'speakers_with_schedule',
    label: '特邀专家与讲者',
    supportsChannel: false,
    desc: '本场会议特邀专家及发言主持嘉宾（自动匹配讲题/时段）',
  },
  {
    value: 'unregistered_pickup',
    label: '未登记接送站',
    supportsChannel: false,
    desc: '已报名但尚未填写抵离航班/车次行程的参会人',
  },
  {
    value: 'hotel_assigned_users',
    label: '酒店已分房人员',
    supportsChannel: false,
    desc: '已完成会务分房的人员（入住通知/房号告知）',
  },
  {
    value: 'invoice_pending',
    label: '待开票参会人',
    supportsChannel: true,
    desc: '已缴费且发票待开具/跟进的参会人员',
  },
]

/**
 * A missing name or number shows as "-", and a part count of 0 becomes 1.
 */
const toSample = (row: Row) => ({
  name: textOf(row.name) || '-',
  mobile: textOf(row.mobile) || '-',
  text: textOf(row.renderedText),
  length: countOf(row.charLength),
  parts: countOf(row.smsParts) || 1,
  reason: textOf(row.reason),
})

/** Each number once, with the values that came first */
function toSendRows(value: unknown): SmsSendRow[] {
  // A Map keeps the order of insertion, so rows come out in the order in which their numbers first
  // appeared.
  const rows = new Map<string, SmsSendRow>()
  for (const row of rowsOf(value)) {
    const mobile = textOf(row?.mobile)
    // Of two rows for one number, the second is dropped whole; its params aren't merged into the
    // first.
    if (!isMobile(mobile) || rows.has(mobile)) continue
    // Turns each value into text, with '' for null, since `buildManualSendPlan` trims values of
    // this type and treats a blank one as missing.
    const params = Object.entries(recordOf(row.params)).map(([name, text]) => [name, String(text ?? '')])
    rows.set(mobile, { mobile, params: Object.fromEntries(params) })
  }
  return [...rows.values()]
}

/** Whom an AI has found, who was left out, and what it would cost. */
export function normalizeSmsAudienceResult(data: Row = {}) {
  // The names on the left must stay in the order of the array on the right.
  const [funnel, billing, reasons] = [data.funnel, data.billing, data.filteredReasons].map(recordOf)
  const rows = toSendRows(data.sendRows)
  // Only an explicit false turns `ok` or `balanceEnough` off; an answer without them counts as
  // true. Three funnel counts are added into `otherwiseFilteredCount`, so 2, 1 and 4 give 7.
  return {
    ok: data.ok !== false,
    error: textOf(data.error),
    audienceLabel: textOf(data.audienceLabel) || '目标人群',
    rawCount: countOf(funnel!.rawCount, rows.length),
    dndFilteredCount: countOf(funnel!.dndFilteredCount),
    /** Doubles, wrong numbers, and whoever got the same within a day */
    otherwiseFilteredCount:
      countOf(funnel!.duplicateSkippedCount) +
      countOf(funnel!.invalidSkippedCount) +
      countOf(funnel!.recent24hFilteredCount),
    missingVarCount: countOf(funnel!.missingVarCount),
    finalSendableCount: countOf(funnel!.finalSendableCount, rows.length),
    estimatedSmsCount: countOf(billing!.estimatedSmsCount),
    currentBalance: countOf(billing!.currentBalance),
    balanceEnough: billing!.balanceEnough !== false,
    estimatedCostYuan: textOf(billing!.estimatedCostYuan) || '0.00',
    rows,
    samples: rowsOf(data.previewSamples).slice(0, 3).map(toSample),
    dndSamples: rowsOf(reasons!.dndSamples).slice(0, 5).map(toSample),
  }
}
export type SmsAudienceResult = ReturnType<typeof normalizeSmsAudienceResult>
