import type { Position } from '@/platform/position.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { signChannelLabel } from '@/services/tables/signs.ts'

/** What the backend sends about check-ins, tidied where it arrives. */
type Row = Record<string, unknown>

const rows = (value: unknown): Row[] => (Array.isArray(value) ? value : [])
const text = (value: unknown) => String(value ?? '').trim()
const number = (value: unknown) => toNumberOr(value, 0)
const texts = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, text(row[name])])) as Record<Name, string>

// ---------- People and their check-ins ----------

const personFields = ['mobile', 'unit', 'seatLabel', 'signNo'] as const

/** One check-in or check-out. */
export type SignRecord = ReturnType<typeof toSignRecord>

export const toSignRecord = (row: Row) => ({
  ...texts(row, ...personFields, 'placeName', 'channelName', 'signAddress', 'signDistance'),
  id: normalizeId(row.id),
  activityUserId: normalizeId(row.activityUserId),
  placeId: normalizeId(row.placeId),
  contact: text(row.contact) || text(row.username),
  isOut: Number(row.signType ?? row.type) === 2,
  signPeriodLabel: text(row.signPeriodLabel) === '-' ? '' : text(row.signPeriodLabel),
  signModel: row.signModel,
  signTime: text(row.signTime) || text(row.createOn),
  position: toPosition(row),
})

function toPosition({ signLongitude, signLatitude }: Row): Position | undefined {
  const longitude = toNumberOr(signLongitude, null)
  const latitude = toNumberOr(signLatitude, null)
  return longitude === null || latitude === null ? undefined : { longitude, latitude }
}

/** Somebody who may check in. */
export type SignAttendee = ReturnType<typeof toAttendee>

export function toAttendee(row: Row) {
  const activityUserId = normalizeId(row.activityUserId ?? row.id)
  const signType = number(row.signType)
  return {
    ...texts(row, ...personFields, 'office', 'duties', 'remarks', 'orderSn', 'signPlaceName'),
    ...texts(row, 'signTime', 'signOutTime'),
    activityUserId,
    applyOrderId: normalizeId(row.applyOrderId ?? row.id),
    /** What the badge's code says */
    qrCodeValue: normalizeId(row.qrCodeValue) || activityUserId,
    contact: text(row.contact) || text(row.username),
    channelName: text(row.applyActivityChannelConfigName) || text(row.applyChannelName),
    badgePrinted: Boolean(row.badgePrinted),
    signed: Boolean(row.signed ?? (signType > 0 || row.signTime)),
    signOut: Boolean(row.signOut ?? signType === 2),
  }
}

/** Rows of the order list: their `id` is the order's, so it names nobody. */
export const toAttendeeOfOrder = (row: Row) => ({
  ...toAttendee({ ...row, activityUserId: row.activityUserId ?? '' }),
  applyOrderId: normalizeId(row.id),
})

/** What a scan says about the guest: here `id` is the attendee's. */
export const toScannedGuest = (user: Row) =>
  toAttendee({ ...user, activityUserId: user.id ?? user.activityUserId, id: user.orderId })

/**
 * Of one page of people asked for because they haven't checked in, those who really haven't. Some servers don't
 * filter.
 */
export function filterUnsignedAttendees(page: { list?: unknown; totalCount?: unknown } = {}) {
  const all = rows(page.list)
  const missing = all.filter(({ signed, signType }) => !signed && number(signType) === 0)
  return {
    rows: missing.map(toAttendee),
    rawCount: all.length,
    totalCount: toNumberOr(page.totalCount, all.length),
    serverFiltered: missing.length === all.length,
  }
}

// ---------- Figures ----------

const share = (row: Row) => ({
  signRate: text(row.signRate) || '0.0%',
  signRateValue: toNumberOr(row.signRateValue, parseFloat(text(row.signRate)) || 0),
})

const toPeriod = (row: Row) => {
  const { label, startTime, endTime, status } = texts(row, 'label', 'startTime', 'endTime', 'status')
  return {
    key: text(row.key) || `${startTime}|${endTime}`,
    label: label || '签到时段',
    startTime,
    endTime,
    signedCount: number(row.signedCount),
    signRate: share(row).signRate,
    status: status === 'active' || status === 'ended' ? status : ('upcoming' as const),
  }
}
export type SignPeriod = ReturnType<typeof toPeriod>

const toChannel = (row: Row) => ({
  ...share(row),
  channelId: normalizeId(row.channelId),
  channelName: text(row.channelName) || '标准通道',
  totalCount: number(row.totalCount),
  signedCount: number(row.signedCount),
})
export type SignChannelBreakdownEntry = ReturnType<typeof toChannel>

const toModel = (row: Row) => ({
  model: text(row.model ?? 0),
  label: text(row.label) || signChannelLabel(row.model ?? 0),
  count: number(row.count),
  percent: number(row.percent),
})

const toBucket = (row: Row) => ({
  label: text(row.label),
  count: number(row.count),
  isPeak: Boolean(row.isPeak),
})

const toVip = (row: Row) => ({
  ...texts(row, 'contact', 'seatLabel', 'zoneName', 'unit', 'mobile'),
  id: text(row.assignmentId ?? row.slotId ?? row.activityUserId),
  activityUserId: normalizeId(row.activityUserId),
  canQuickSign: Boolean(row.canQuickSign),
})

const toSeats = (row: Row) => ({
  /** The conference has a seating hall */
  hasVenue: Boolean(row.hasVenue),
  venueId: normalizeId(row.venueId),
  vipTotal: number(row.vipTotal),
  vipSigned: number(row.vipSigned),
  vipUnsigned: number(row.vipUnsigned),
  unarrivedVips: rows(row.unarrivedVips).map(toVip),
})

export type SignStats = ReturnType<typeof toSignStats>

export const toSignStats = (reply: Row) => ({
  ...share(reply),
  totalApply: number(reply.totalApply),
  signedCount: number(reply.signedCount),
  signOutCount: number(reply.signOutCount),
  unsignedCount: number(reply.unsignedCount),
  recent10mCount: number(reply.recent10mCount),
  trendWindowLabel: text(reply.trendWindowLabel),
  channelBreakdown: rows(reply.channelBreakdown).map(toChannel),
  modelBreakdown: rows(reply.modelBreakdown).map(toModel),
  trendBuckets: rows(reply.trendBuckets).map(toBucket),
  seatOverview: toSeats(Object(reply.seatOverview)),
  recentSigns: rows(reply.recentSigns).map(toSignRecord),
  periods: reply.hasSignPeriods ? rows(reply.periods).map(toPeriod) : [],
})
