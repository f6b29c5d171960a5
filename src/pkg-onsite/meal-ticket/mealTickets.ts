/*
 * Holds the rules for meals, the tickets for them and the log of verifications. Loose backend rows
 * go through a normalizer first (normalizeMealTicket, toMealTicketUser, toMealVerifyLog), which
 * fills in defaults and forces values into range; the labels, states and permission checks then
 * rely on those cleaned-up objects. Nothing is stored or sent from here: what depends on time
 * takes the moment as an argument, and the answers are for the caller to act on.
 */
import type { MealMode } from '@/services/api/meals.ts'
import { formatShortDateTime, parseTime, splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { UNUSED, USED, VOIDED, mealTicketStatuses, type Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, flagOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Meals, the tickets for them, and what staff may do with each: everything that desk and books have in common. */

// ---------- Tables ----------

export const mealKinds = [
  { mealType: 1, label: '早餐', startHm: '07:30', endHm: '09:00' },
  { mealType: 2, label: '午餐', startHm: '11:30', endHm: '13:30' },
  { mealType: 3, label: '晚餐', startHm: '17:30', endHm: '19:30' },
  { mealType: 4, label: '茶歇', startHm: '15:00', endHm: '16:00' },
  { mealType: 5, label: '其他', startHm: '11:30', endHm: '13:30' },
] as const
/**
 * Leaves out 5, the kind that also takes in whatever toMealType doesn't know.
 */
export const quickCreateMealKinds = [1, 2, 3, 4]

export const mealDistributionTypes = [
  { value: 1, label: '按报名用户', desc: '绑定参会人，支持扫胸卡一码通或餐票码' },
  { value: 2, label: '通用票券', desc: '不绑定参会人，按库存生成独立通用券码' },
] as const

/**
 * mealIssueTriggerLabel uses the value as an index into this list, so each entry must stand at the
 * position that its value names.
 */
export const mealIssueTriggers = [
  { value: 0, label: '仅手动发放', shortLabel: '手动发放' },
  { value: 1, label: '报名成功自动发', shortLabel: '报名自动发' },
  { value: 2, label: '签到成功自动发', shortLabel: '签到自动发' },
] as const

export type MealIssueTrigger = (typeof mealIssueTriggers)[number]['value']

interface Distributed {
  /** 1: a ticket for each guest; 2: general codes for whoever holds them */
  distributionType: 1 | 2
}
export const isGeneral = ({ distributionType }: Distributed) => distributionType === 2

/**
 * An unknown type gets the lunch entry and its hours, whereas mealKindLabel calls it 其他.
 */
export const mealKind = (mealType: number) =>
  mealKinds.find((kind) => kind.mealType === mealType) ?? mealKinds[1]
export const mealKindLabel = (mealType: number | string) =>
  mealKinds.find((kind) => kind.mealType === Number(mealType))?.label ?? '其他'
export const mealDistributionLabel = (rule: Distributed) => (isGeneral(rule) ? '通用票券' : '按报名人')
/**
 * General codes are made by hand whatever the trigger says, so it isn't looked up for them.
 */
export const mealIssueTriggerLabel = (rule: Distributed & { issueTrigger: MealIssueTrigger }) =>
  isGeneral(rule) ? '手动生成' : mealIssueTriggers[rule.issueTrigger].shortLabel

const credentials: Record<string, string> = { 2: '胸卡一码通', 3: '人工检索' }
/**
 * Whatever isn't listed counts as the ticket's own code, so '1' and an unknown type read the same.
 */
export const mealCredentialLabel = (type: string) => credentials[type] ?? '餐票码'
const channels: Record<string, string> = { '': '扫码', 1: '扫码', 2: '手动', 3: '后台' }
/**
 * Unlike an unknown credential, an unknown channel isn't given a usual name: '7' shows as "-".
 */
export const mealVerifyChannelLabel = (model: string) => channels[model] ?? '-'

// ---------- Rules: the meals of a conference ----------

export type MealTicketRule = ReturnType<typeof normalizeMealTicket>

/**
 * Accepts 2 as a number or as text; a missing or odd value means a personal ticket.
 */
export const distributionOf = (row: Row): 1 | 2 => (Number(row.distributionType) === 2 ? 2 : 1)

/** 1 to 5; lunch when nothing is said. */
export function toMealType(value: unknown): number {
  // The || also catches a sent 0, which therefore becomes lunch and not "other".
  const type = toNumberOr(value, 0) || 2
  // Any other number ends up as 5: 9 does, and so does 2.5.
  return [1, 2, 3, 4].includes(type) ? type : 5
}

/**
 * Takes the moment as an argument because isLive is fixed when the row is read; it doesn't change
 * as time passes, so a later answer needs mealRuleServingState or a new reading.
 */
export function normalizeMealTicket(row: Row, now = Date.now()) {
  const distributionType = distributionOf(row)
  // Check-in and automatic issue need a guest, so both are set to 0 below when the ticket isn't
  // personal.
  const personal = distributionType === 1
  const { startTime, endTime } = textsOf(row, 'startTime', 'endTime')
  const issueTrigger = Number(row.issueTrigger)
  const status = flagOf(row.status, 1)
  // At least one whole use per guest: it is a factor in the planned total, which a 0 would wipe
  // out.
  const perUserCount = Math.max(1, Math.trunc(countOf(row.perUserCount)))
  const issuedCount = countOf(row.issuedCount)
  const voidedCount = countOf(row.voidedCount)
  // Deliberately Number and not countOf: a missing value becomes NaN, fails the >= 0 test below
  // and is worked out from the tickets, while null becomes 0 and is kept.
  const planned = Number(row.totalAvailableCount)
  // Either is null when there is no readable time, and isLive then stays false, even though the
  // window of a meal without a start reads 全天可用.
  const [from, to] = [parseTime(startTime), parseTime(endTime)]
  return {
    ...textsOf(row, 'venueLocation', 'remark'),
    id: normalizeId(row.id),
    activityId: normalizeId(row.activityId),
    name: textOf(row.name) || '餐票',
    mealType: toMealType(row.mealType),
    startTime,
    endTime,
    timeRange: servingWindow(startTime, endTime),
    distributionType,
    /** 0 by hand, 1 on registration, 2 on check-in */
    issueTrigger: (personal && [1, 2].includes(issueTrigger) ? issueTrigger : 0) as MealIssueTrigger,
    /** Empty: for everybody who is registered */
    applyActivityChannelConfigId: normalizeId(row.applyActivityChannelConfigId),
    /** 1: only for guests who are checked in */
    needSign: personal && isOne(row.needSign) ? 1 : 0,
    perUserCount,
    cooldownSeconds: countOf(row.cooldownSeconds, 30),
    /** 0: no limit for a personal ticket */
    totalCount: countOf(row.totalCount),
    unitPrice: countOf(row.unitPrice),
    status: status as 0 | 1,
    issuedCount,
    usedCount: countOf(row.usedCount),
    voidedCount,
    revokedCount: countOf(row.revokedCount),
    /** Verifications planned in all */
    totalAvailableCount: planned >= 0 ? planned : Math.max(0, issuedCount - voidedCount) * perUserCount,
    /** Food is served now */
    isLive: status === 1 && from !== null && to !== null && from <= now && now <= to,
  }
}

/** Of all meals together */
export const toMealAnalysis = (row: Row) => ({
  ticketCount: countOf(row.ticketCount),
  issuedCount: countOf(row.issuedCount),
  usedCount: countOf(row.usedCount),
  unusedCount: countOf(row.unusedCount),
})

/** "12/01 11:30", also "-" */
export const shortMealDateTime = (value: string) => formatShortDateTime(value).replaceAll('-', '/') || '-'

/** "12/01 11:30-13:30" */
export function servingWindow(startTime: string, endTime: string): string {
  // The start alone decides this; an end without a start isn't shown.
  if (!startTime) return '全天可用'
  const [start, end] = [splitDateTime(startTime), splitDateTime(endTime)]
  const from = shortMealDateTime(startTime)
  // Without a time of day on both sides there is no span to show, so "2026-12-01" comes out as
  // "2026/12/01".
  if (!start.time || !end.time) return from
  // The end's date is left out when it is the same day; otherwise both are written out, as in
  // "12/01 11:30 ~ 12/03 13:30".
  return start.date === end.date ? `${from}-${end.time}` : `${from} ~ ${shortMealDateTime(endTime)}`
}

/** Where a meal stands, whether or not anybody has a ticket for it. */
export function mealRuleServingState(
  { status, startTime, endTime }: Pick<MealTicketRule, 'status' | 'startTime' | 'endTime'>,
  now: number,
): Lamp {
  // Comes before the times, so a disabled meal is never announced as upcoming or ended.
  if (status !== 1) return { label: '已停用', tone: 'slate' }
  // A bound that can't be read is replaced by now itself, which is neither before nor after now:
  // that side is open. A meal without any times is therefore 供餐中 as long as it is enabled.
  if (now < (parseTime(startTime) ?? now)) return { label: '未开始', tone: 'info' }
  if (now > (parseTime(endTime) ?? now)) return { label: '已结束', tone: 'slate' }
  return { label: '供餐中', tone: 'ok' }
}

/**
 * The most for one call, itself still allowed; the stock as a whole isn't limited by it.
 */
const MOST_CODES = 5000

/** May so many more general codes be made? The stock becomes what exists afterwards. */
export function checkGeneralCodeStock(
  rule: Pick<MealTicketRule, 'issuedCount' | 'totalCount'>,
  count: number,
) {
  const stock = Math.trunc(rule.totalCount)
  const wanted = Math.floor(count)
  // Hands the present stock back as the next one, so a caller who uses the numbers regardless
  // changes nothing.
  const refuse = (error: string) => ({
    valid: false,
    error,
    needUpdateStock: false,
    nextTotalCount: stock,
    expectedGenerateCount: 0,
  })
  // Written as a negation so that NaN is refused too; NaN <= 0 would be false and let it through.
  // 0.5 has been cut to 0 by now and is refused as well.
  if (!(wanted > 0)) return refuse('请输入大于 0 的生成张数')
  if (wanted > MOST_CODES) return refuse(`单次生成张数请不超过 ${MOST_CODES} 张`)
  // Counted from the codes issued, not from the stock, so the stock can also shrink: 30 issued and
  // 50 wanted turn 100 into 80.
  const nextTotalCount = Math.trunc(rule.issuedCount) + wanted
  return {
    valid: true,
    error: '',
    needUpdateStock: nextTotalCount !== stock,
    nextTotalCount,
    expectedGenerateCount: wanted,
  }
}

// ---------- Tickets that guests hold ----------

export type MealTicketUser = ReturnType<typeof toMealTicketUser>

/**
 * Shared by tickets and log entries, so that mealHolder can name the person for both.
 */
const holderOf = (row: Row) => ({
  ...textsOf(row, 'mobile', 'unit'),
  contact: textOf(row.contact) || textOf(row.userName),
  distributionType: distributionOf(row),
})

/**
 * availableCount is at least 1 because a ticket counts as used up once usedCount reaches it; with
 * 0, an untouched ticket would already be used.
 */
export const toMealTicketUser = (row: Row) => ({
  ...holderOf(row),
  ...textsOf(row, 'qrCodeToken', 'startTime', 'endTime', 'venueLocation'),
  id: normalizeId(row.id),
  ticketId: normalizeId(row.ticketId),
  ticketName: textOf(row.ticketName) || '餐票',
  /** Empty for a general code */
  activityUserId: normalizeId(row.activityUserId),
  /** 0 unused, 1 used, 2 voided */
  status: countOf(row.status),
  usedCount: countOf(row.usedCount),
  availableCount: Math.max(1, countOf(row.availableCount)),
})

/** One of several tickets that a badge's code may mean. */
export type MealVerifyCandidate = ReturnType<typeof toMealVerifyCandidate>

/**
 * The name has to be settled before the conversion, which would otherwise fill in 餐票 and hide
 * row.name. The id is set after the spread for the opposite reason: ticketUserId must replace the
 * row's own id.
 */
export const toMealVerifyCandidate = (row: Row) => ({
  ...toMealTicketUser({ ...row, ticketName: row.ticketName || row.name }),
  id: normalizeId(row.ticketUserId) || normalizeId(row.id),
  whenOrWhere: textOf(row.mealTime) || textOf(row.venueLocation) || textOf(row.placeName),
})

/** Whom a ticket, a verification or a question is about. */
export const mealHolder = (held: Distributed & { contact: string }) =>
  isGeneral(held) ? '通用票券' : held.contact || '参会人'

type TicketState = Pick<MealTicketUser, 'status' | 'usedCount' | 'availableCount'>

/**
 * Voided outranks the counts, so a ticket voided after use still reads as voided. A ticket marked
 * as used does so even with uses left.
 */
export function mealTicketUserStatus(ticket: TicketState) {
  const { status, usedCount, availableCount } = ticket
  if (status === VOIDED) return mealTicketStatuses[VOIDED]
  if (status === USED || usedCount >= availableCount) return mealTicketStatuses[USED]
  return mealTicketStatuses[usedCount > 0 ? 'partly' : UNUSED]
}
/**
 * Looks at the uses left and not at USED: a ticket marked as used after 1 of 3 times can still be
 * voided.
 */
export const canVoidTicketUser = ({ status, usedCount, availableCount }: TicketState) =>
  status !== VOIDED && usedCount < availableCount
export const canVerifyTicketUser = (ticket: TicketState) =>
  ticket.status !== USED && canVoidTicketUser(ticket)
/** A guest's voided ticket can be replaced; a general code belongs to nobody. */
export const canReactivateTicketUser = (ticket: MealTicketUser) =>
  ticket.status === VOIDED && !isGeneral(ticket) && ticket.activityUserId !== ''

// ---------- The log of verifications ----------

export type MealVerifyLog = ReturnType<typeof toMealVerifyLog>

/**
 * An entry without verifyResult counts as passed, and one without a time of verification takes the
 * time of its creation.
 */
export const toMealVerifyLog = (row: Row) => ({
  ...holderOf(row),
  ...textsOf(row, 'failReason', 'revokeReason', 'verifyUserName', 'credentialType', 'verifyModel'),
  id: normalizeId(row.id),
  ticketName: textOf(row.ticketName) || '餐票',
  passed: isOne(row.verifyResult, 1),
  revoked: isOne(row.isRevoked),
  time: textOf(row.verifyTime) || textOf(row.createOn),
})

export const mealVerifyLogStates = {
  passed: { label: '核销成功', tone: 'ok' },
  failed: { label: '核销失败', tone: 'danger' },
  revoked: { label: '已撤销', tone: 'slate' },
} as const satisfies Record<string, Lamp>

/**
 * Revoked is asked first, because an entry that was taken back can still be marked as passed.
 */
export const mealVerifyLogStatus = ({ passed, revoked }: Pick<MealVerifyLog, 'passed' | 'revoked'>): Lamp =>
  mealVerifyLogStates[revoked ? 'revoked' : passed ? 'passed' : 'failed']

/**
 * How long a verification can be taken back, in milliseconds: a day for managers, five minutes for
 * verifiers.
 */
const revocable: Record<MealMode, number> = { manager: 24 * 3600_000, verifier: 5 * 60_000 }

export function canRevokeMealVerifyLog(
  { id, passed, revoked, time }: Pick<MealVerifyLog, 'id' | 'passed' | 'revoked' | 'time'>,
  mode: MealMode,
  now: number,
) {
  const moment = parseTime(time)
  // There is no lower limit: a moment slightly ahead of now gives a negative age and passes, which
  // tolerates clocks that differ. The exact limit is still allowed, and an unreadable time never
  // is.
  return id !== '' && passed && !revoked && moment !== null && now - moment <= revocable[mode]
}

// ---------- Who works here ----------

const managerPermissions = [
  '*',
  ...['list', 'save', 'update', 'delete'].map((may) => `activity:activitymealticket:${may}`),
]

interface MealRights {
  isSuperAdmin: boolean
  isSystemAdmin: boolean
  activityIsAdmin: boolean
  activityIsController: boolean
  activityIsVerifier: boolean
  activityPermissions: string[]
  sysPermissions: string[]
}

/** Whether it's worth asking as a manager first; the backend decides. */
export function mayManageMeals(rights: MealRights): boolean {
  const { isSuperAdmin, isSystemAdmin, activityIsAdmin, activityIsController, activityIsVerifier } = rights
  if (isSuperAdmin || isSystemAdmin || activityIsAdmin || activityIsController) return true
  // Both lists count alike, so a meal permission from either is enough.
  const permissions = [...rights.activityPermissions, ...rights.sysPermissions]
  if (permissions.some((permission) => managerPermissions.includes(permission))) return true
  // Reached without a leading role or a meal permission. A verifier with other permissions gets
  // false; a verifier with none, or anybody who isn't a verifier, gets true.
  return !(activityIsVerifier && permissions.length)
}
