/*
 * Turns a refusal record from the backend into a flat row for display and search. The permission
 * codes in it are split, looked up by prefix in an ordered table, and their labels joined without
 * repeats. The search helper then matches typed text against the raw codes as well as that
 * summary, so either wording finds the row.
 */
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'

/** What the backend refused somebody for want of a right, in words that staff know. */

/** The first beginning that fits counts. */
const permissionPrefixLabels: [prefix: string, label: string][] = [
  ['activity:activityusersign', '现场签到管理'],
  ['activity:activitymealticket', '餐券核销与配置'],
  ['activity:activitybadgeprint', '胸卡制证打印'],
  ['activity:activityexceptionevent', '现场异常工单'],
  ['activity:activityrole', '工作人员权限管理'],
  ['activity:activitymodule', '会议功能模块授权'],
  ['activity:activityuserapplyorder', '报名订单管理'],
  ['activity:activityguest', '专家与嘉宾管理'],
  ['activity:activitysettle', '会议财务结算'],
  ['activity:shuttle', '接送机调度'],
  ['apply:', '报名通道与表单'],
  ['hotel:', '酒店住宿管理'],
  ['seat:', '会议排座管理'],
  ['place:stage', '会场播控台'],
  ['place:vodtraining', '点播培训'],
  ['place:placeactivityhourlog', '观看与学时报表'],
  ['place:', '会场日程与直播'],
  ['paper:', '学术征文审稿'],
  ['merchant:', '展商展位管理'],
  ['mall:', '云商城管理'],
  ['sms:', '短信消息中心'],
  ['cms:', '微官网装修'],
  ['onsite_sign:', '现场签到与履约'],
  ['core_ops:', '核心会务运维'],
  ['core_apply:', '报名与参会人'],
  ['core_schedule:', '会场与日程'],
]

/**
 * Order matters here: `place:stage:review` has to meet `place:stage` before the wider `place:`. A
 * code that no prefix fits is returned unchanged.
 */
const permissionLabel = (code: string) =>
  permissionPrefixLabels.find(([prefix]) => code.startsWith(prefix))?.[1] ?? code

export type StaffDenyLogRow = ReturnType<typeof toStaffDenyLogRow>

/** `place` tells records without an id apart. */
export function toStaffDenyLogRow(row: Row, place: string) {
  const perms = textOf(row.perms)
  // Commas, semicolons and white space all separate codes. `filter(Boolean)` drops the empty piece
  // that an empty text splits into, which is how a record without codes reaches the fallback
  // summary.
  const labels = perms
    .split(/[,;\s]+/)
    .filter(Boolean)
    .map(permissionLabel)
  return {
    ...textsOf(row, 'uri', 'createOn'),
    id: normalizeId(row.id) || place,
    activityId: normalizeId(row.activityId),
    username: textOf(row.username) || '未知账号',
    perms,
    permSummary: [...new Set(labels)].join(' / ') || '权限校验未通过',
  }
}

/** Whether what was typed stands anywhere in it. */
export const saysDenied = ({ username, perms, permSummary, uri }: StaffDenyLogRow, typed: string) =>
  finds(typed, username, perms, permSummary, uri)
