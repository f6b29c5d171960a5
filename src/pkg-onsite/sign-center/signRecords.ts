/*
 * Turns loosely typed backend rows into records with fixed fields: attendees, single check-ins and
 * the figures of the check-in page. Ids, texts, counts and flags each pass through a shared
 * helper, so callers needn't handle missing values or flags sent as text. `toAttendee` is the
 * common core; the order and scan variants only rearrange the ids before calling it. `toSignStats`
 * assembles the figures from the small converters above it.
 */
import type { Position } from '@/platform/position.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { ABSENT, CHECK_OUT, signChannelLabel } from '@/services/tables/signs.ts'

// ---------- People and their check-ins ----------

const personFields = ['mobile', 'unit', 'seatLabel', 'signNo'] as const

/** One check-in or check-out. */
export type SignRecord = ReturnType<typeof toSignRecord>

/**
 * Older or differing field names are covered by fallbacks: `username` for the contact, `type` for
 * the sign type, `createOn` for the time. A period label of "-" counts as none.
 */
export const toSignRecord = (row: Row) => ({
  ...textsOf(row, ...personFields, 'placeName', 'channelName', 'signAddress', 'signDistance'),
  id: normalizeId(row.id),
  activityUserId: normalizeId(row.activityUserId),
  placeId: normalizeId(row.placeId),
  contact: textOf(row.contact) || textOf(row.username),
  isOut: Number(row.signType ?? row.type) === CHECK_OUT,
  signPeriodLabel: textOf(row.signPeriodLabel) === '-' ? '' : textOf(row.signPeriodLabel),
  signModel: row.signModel,
  signTime: textOf(row.signTime) || textOf(row.createOn),
  position: toPosition(row),
})

function toPosition({ signLongitude, signLatitude }: Row): Position | undefined {
  // Null marks a missing number, so a coordinate of 0 remains valid. A position needs both values;
  // one alone gives undefined.
  const longitude = toNumberOr(signLongitude, null)
  const latitude = toNumberOr(signLatitude, null)
  return longitude === null || latitude === null ? undefined : { longitude, latitude }
}

/** Somebody who may check in. */
export type SignAttendee = ReturnType<typeof toAttendee>

export function toAttendee(row: Row) {
  // `??` falls back to `id` only on null or undefined. An empty string passes through, and
  // `toAttendeeOfOrder` depends on that to keep an order's id from being taken for a person's.
  const activityUserId = normalizeId(row.activityUserId ?? row.id)
  // Used only where the row has no explicit `signed` or `signOut`. A row with just the check-out
  // type is both signed and signed out, since any type above 0 counts as having checked in; an
  // explicit `signed` of "0" is kept and reads as not signed.
  const signType = countOf(row.signType)
  return {
    ...textsOf(row, ...personFields, 'office', 'duties', 'remarks', 'orderSn', 'signPlaceName'),
    ...textsOf(row, 'signTime', 'signOutTime'),
    activityUserId,
    applyOrderId: normalizeId(row.applyOrderId ?? row.id),
    /** What the badge's code says */
    qrCodeValue: normalizeId(row.qrCodeValue) || activityUserId,
    contact: textOf(row.contact) || textOf(row.username),
    channelName: textOf(row.applyActivityChannelConfigName) || textOf(row.applyChannelName),
    badgePrinted: isOne(row.badgePrinted),
    signed: isOne(row.signed ?? (signType > 0 || !!row.signTime)),
    signOut: isOne(row.signOut ?? signType === CHECK_OUT),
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
  const all = rowsOf(page.list)
  // Both marks must agree that the person is absent. Of three rows with `signed` "0", `signed`
  // true, and `signed` false with type 2, only the first remains.
  const missing = all.filter(({ signed, signType }) => !isOne(signed) && countOf(signType) === ABSENT)
  // `rawCount` is the number of rows before filtering, so it can exceed `rows.length`. An empty
  // page counts as filtered by the server, because nothing had to be removed.
  return {
    rows: missing.map(toAttendee),
    rawCount: all.length,
    totalCount: toNumberOr(page.totalCount, all.length),
    serverFiltered: missing.length === all.length,
  }
}

// ---------- Figures ----------

const share = (row: Row) => ({
  signRate: textOf(row.signRate) || '0.0%',
  signRateValue: toNumberOr(row.signRateValue, parseFloat(textOf(row.signRate)) || 0),
})

/**
 * Without a key of its own, a period from "a" to "b" gets the key "a|b". A status other than
 * active or ended becomes upcoming.
 */
const toPeriod = (row: Row) => {
  const { label, startTime, endTime, status } = textsOf(row, 'label', 'startTime', 'endTime', 'status')
  return {
    key: textOf(row.key) || `${startTime}|${endTime}`,
    label: label || '签到时段',
    startTime,
    endTime,
    signedCount: countOf(row.signedCount),
    signRate: share(row).signRate,
    status: status === 'active' || status === 'ended' ? status : ('upcoming' as const),
  }
}
export type SignPeriod = ReturnType<typeof toPeriod>

const toChannel = (row: Row) => ({
  ...share(row),
  channelId: normalizeId(row.channelId),
  channelName: textOf(row.channelName) || '标准通道',
  totalCount: countOf(row.totalCount),
  signedCount: countOf(row.signedCount),
})
export type SignChannelBreakdownEntry = ReturnType<typeof toChannel>

/**
 * A missing model is treated as 0 for both the value and the label, so the two stay consistent.
 */
const toModel = (row: Row) => ({
  model: textOf(row.model ?? 0),
  label: textOf(row.label) || signChannelLabel(row.model ?? 0),
  count: countOf(row.count),
  percent: countOf(row.percent),
})

const toBucket = (row: Row) => ({
  label: textOf(row.label),
  count: countOf(row.count),
  isPeak: isOne(row.isPeak),
})

/**
 * The id is the first of assignment, slot and attendee that isn't null, so a row with no
 * assignment still gets a key from its slot.
 */
const toVip = (row: Row) => ({
  ...textsOf(row, 'contact', 'seatLabel', 'zoneName', 'unit', 'mobile'),
  id: textOf(row.assignmentId ?? row.slotId ?? row.activityUserId),
  activityUserId: normalizeId(row.activityUserId),
  canQuickSign: isOne(row.canQuickSign),
})

const toSeats = (row: Row) => ({
  /** The conference has a seating hall */
  hasVenue: isOne(row.hasVenue),
  venueId: normalizeId(row.venueId),
  vipTotal: countOf(row.vipTotal),
  vipSigned: countOf(row.vipSigned),
  vipUnsigned: countOf(row.vipUnsigned),
  unarrivedVips: rowsOf(row.unarrivedVips).map(toVip),
})

export type SignStats = ReturnType<typeof toSignStats>

/**
 * A bare reply still gives a whole object: counts fall to 0, lists become empty, and
 * `Object(undefined)` lets the seats be read as an empty row. A rate of "62.5%" without a numeric
 * value gives 62.5 by `parseFloat`. Periods are dropped unless `hasSignPeriods` is set, even if
 * the reply lists some.
 */
export const toSignStats = (reply: Row) => ({
  ...share(reply),
  totalApply: countOf(reply.totalApply),
  signedCount: countOf(reply.signedCount),
  signOutCount: countOf(reply.signOutCount),
  unsignedCount: countOf(reply.unsignedCount),
  recent10mCount: countOf(reply.recent10mCount),
  trendWindowLabel: textOf(reply.trendWindowLabel),
  channelBreakdown: rowsOf(reply.channelBreakdown).map(toChannel),
  modelBreakdown: rowsOf(reply.modelBreakdown).map(toModel),
  trendBuckets: rowsOf(reply.trendBuckets).map(toBucket),
  seatOverview: toSeats(Object(reply.seatOverview)),
  /** Undefined: the reply doesn't say */
  recentSigns: Array.isArray(reply.recentSigns) ? rowsOf(reply.recentSigns).map(toSignRecord) : undefined,
  periods: reply.hasSignPeriods ? rowsOf(reply.periods).map(toPeriod) : [],
})
