/*
 * Turns a risk reported by the server into a row for display, with a title, a lamp, a reason, and
 * the place where staff deal with it. The type gives the title and the usual target; `targetOf`
 * then weighs that target against the route the server suggests. The final target also picks the
 * wording of the button.
 */
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Where a risk is dealt with */
export type RiskTarget = 'orders' | 'pending' | 'grid' | 'assigns' | 'settle'
const actions: Record<RiskTarget, string> = {
  orders: '查订单',
  pending: '去分房',
  grid: '看房态',
  assigns: '核分房',
  settle: '去交接',
}

/**
 * Keys are in capitals because `toRisk` raises the sent type before looking it up;
 * `invalid_order_date` finds its entry that way.
 */
const types: Record<string, [title: string, target: RiskTarget]> = {
  INVALID_ASSIGNMENT_DATE: ['分房日期异常', 'assigns'],
  INVALID_ORDER_DATE: ['订单入住日期异常', 'orders'],
  ORPHAN_ASSIGNMENT: ['孤立分房记录', 'assigns'],
  ASSIGNMENT_MISMATCH: ['订单与分房人数/房型不匹配', 'orders'],
  DUPLICATE_ROOM_KEY: ['同房号同晚重复占用', 'grid'],
  LEGACY_ROOM_FLAG_MISMATCH: ['历史分房标记不一致', 'grid'],
  OVERBOOKED_ROOM_TYPE: ['房型超售风险', 'grid'],
  OVERBOOKING: ['房型超售风险', 'grid'],
  UNASSIGNED_ORDER: ['待分房订单积压', 'pending'],
  UNCONFIRMED_HANDOVER: ['待确认酒店交接', 'settle'],
}
const levels: Record<string, Lamp> = {
  HIGH: { label: '高优', tone: 'danger' },
  MEDIUM: { label: '关注', tone: 'danger' },
}

/** The server's own way comes first where it names one. */
function targetOf(route: string, target: RiskTarget = 'assigns'): RiskTarget {
  if (route === 'hotelorder') return 'orders'
  // Risks about orders can't be settled in the room grid, so the room number route doesn't move
  // these two. INVALID_ORDER_DATE stays at `orders`, while ORPHAN_ASSIGNMENT goes from `assigns`
  // to `grid`.
  const isFixed = target === 'orders' || target === 'pending'
  return route === 'hotelactivityroomnumber' && !isFixed ? 'grid' : target
}

export function toRisk(row: Row) {
  // `Object` makes an empty object of a missing or null detail, so reading its fields can't throw.
  const detail = textsOf(Object(row.detail), 'hotelName', 'roomName', 'roomNumber', 'contact', 'orderSn')
  // Read apart from `detail`, which is spread into the result, as it serves for `reason` alone.
  const { description } = textsOf(Object(row.detail), 'description')
  const type = textOf(row.riskType || row.type)
  // An unknown type leaves both undefined: the title then comes from the row, and the target
  // defaults to `assigns`.
  const [title, usual] = types[type.toUpperCase()] ?? []
  const target = targetOf(textOf(row.suggestedRoute).toLowerCase(), usual)
  const level = textOf(row.level)
  // An unknown level shows as it was sent, in the same tone as the known ones.
  const { label, tone }: Lamp = levels[level.toUpperCase()] ?? { label: level, tone: 'danger' }
  const { hotelName, roomNumber, contact, orderSn } = detail
  return {
    ...detail,
    hotelActivityId: normalizeId(Object(row.detail).hotelActivityId),
    title: title ?? (textOf(row.title) || type || '房态异常'),
    target,
    action: actions[target],
    level: label,
    tone,
    reason: description || textOf(row.description) || textOf(row.message) || '请核查房态与分房明细',
    facts: joined(hotelName, roomNumber && `房号 ${roomNumber}`, contact, orderSn),
  }
}
export type HotelRisk = ReturnType<typeof toRisk>
