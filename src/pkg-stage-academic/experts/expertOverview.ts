/*
 * Turns the dashboard's reply into one flat object of numbers plus lists of stages, tax alerts and
 * conferences. Each section of the reply goes through `numbersOf`, which picks fields by name and
 * uses 0 where there is no number. The sections are spread into the same object, so a name may
 * occur in only one of them: a later spread would overwrite an earlier one.
 */
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/**
 * `Object(value)` makes an empty object of null or undefined, so a missing section gives zeros
 * instead of throwing.
 */
const numbersOf = <Name extends string>(value: unknown, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, toNumberOr(Object(value)[name], 0)])) as Record<Name, number>

const toStages = (value: unknown) =>
  rowsOf(value).map((row) => ({ stage: textOf(row.stage), ...numbersOf(row, 'count', 'rate') }))

/** One expert whom several conferences pay in one month */
export type TaxAlert = ReturnType<typeof toTaxAlert>
/**
 * `who` is the masked mobile, or the masked identity number where there is none. `taxDiff` is
 * taken as sent, not worked out from `combinedTax` and `sumSingleTax`.
 */
const toTaxAlert = (row: Row) => ({
  ...textsOf(row, 'alertId', 'expertName', 'month', 'unit'),
  ...numbersOf(row, 'meetingCount', 'totalGrossFee', 'sumSingleTax', 'combinedTax'),
  /** What is due beyond the taxes of the single conferences */
  taxDiff: toNumberOr(row.taxDiff, 0),
  urgent: row.alertLevel === 'danger',
  who: textOf(row.maskedMobile) || textOf(row.maskedIdCard),
  tags: (Array.isArray(row.alertTags) ? row.alertTags : []).map(textOf),
  meetings: rowsOf(row.meetings).map((meeting) => ({
    name: textOf(meeting.activityName),
    ...numbersOf(meeting, 'grossFee', 'singleTax'),
  })),
})

/** What the dashboard says of the experts of one conference, or of many. The server has computed all of it. */
export function toExpertOverview({ overview, radar, funnels, scope, ...row }: Row) {
  // Whether this is there decides about `taxMode` below: a code of 2, as number or text, gives
  // `net`, any other `gross`, and without a focused conference it stays undefined.
  const focused = Object(scope).focusedActivity
  return {
    ...numbersOf(overview, 'coveredActivities', 'totalInvitations', 'uniqueExperts'),
    ...numbersOf(overview, 'withTaskCount', 'infoReadyRate', 'attendConfirmRate', 'receptionReadyRate'),
    ...numbersOf(overview, 'totalGrossFee', 'totalTaxAmount', 'totalNetFee', 'paidNetAmount'),
    ...numbersOf(radar, 'imminentUnreadyGuests', 'taskUnconfirmedGuests', 'tripHotelPendingGuests'),
    ...numbersOf(radar, 'profileIncompleteGuests', 'crossMonthTaxAlertExperts', 'crossMonthTaxDiffTotal'),
    ...numbersOf(radar, 'pendingSignGuests', 'complianceAnomalyCount', 'readyPayPoolGuests'),
    opsStages: toStages(Object(funnels).ops),
    financeStages: toStages(Object(funnels).finance),
    alerts: rowsOf(row.crossActivityAlerts).map(toTaxAlert),
    conferences: rowsOf(row.activityMatrix).map((one) => ({
      id: normalizeId(one.id),
      name: textOf(one.name),
      ...numbersOf(one, 'guestCount', 'infoReadyRate', 'attendConfirmRate', 'receptionReadyRate'),
      ...numbersOf(one, 'netFee', 'signRate', 'paidNetAmount'),
    })),
    /** Who bears the tax; only of one conference */
    taxMode: focused ? (Number(focused.taxMode) === 2 ? ('net' as const) : ('gross' as const)) : undefined,
  }
}
