/*
 * Answers one request with the figures of a dashboard: totals, warnings, two funnels and a line
 * per conference. The handler chooses the conferences that count, turns their experts into rows
 * with expertRows and lets figuresOf count and sum them; rateOf makes percentages of the counts.
 * Tax alerts take a wider path: the people come from the chosen conferences, their fees from every
 * conference of the tenant. No result is kept here, so a new request works the figures out again.
 */
import { daysBetween, daysLater, on, stamp } from '../core.ts'
import { expertRows, taxOf, type ExpertRow } from './expertDesk.ts'
import { hasDeclined } from './experts.ts'
import { activities, type Activity } from '../world.ts'

/** The dashboard of the experts: of one conference, or of all that an account has in a period. */
const rateOf = (part: number, whole: number) => (whole ? Math.round((part / whole) * 100) : 0)

/**
 * Conditions may return any truthy value, so 0/1 flags and taskCount are passed as they are.
 * isAttend needs the strict comparison: 1 is a confirmation, and unconfirmed counts null alone,
 * for experts who have tasks.
 */
function figuresOf(rows: ExpertRow[]) {
  const count = (is: (row: ExpertRow) => unknown) => rows.filter(is).length
  const sum = (of: (row: ExpertRow) => number) => rows.reduce((all, row) => all + of(row), 0)
  // Ready takes a confirmed attendance, a trip and a hotel together. Unready is not the plain
  // opposite, as it leaves out those who declined: somebody with trip and hotel who has neither
  // confirmed nor declined is unready, yet not homeless.
  const isReady = (row: ExpertRow) => row.isAttend === 1 && row.isTrip && row.isHotel
  return {
    total: rows.length,
    withTask: count(({ taskCount }) => taskCount),
    info: count(({ isInfo }) => isInfo),
    confirmed: count(({ isAttend }) => isAttend === 1),
    ready: count(isReady),
    unready: count((row) => !hasDeclined(row) && !isReady(row)),
    unconfirmed: count(({ taskCount, isAttend }) => taskCount && isAttend === null),
    homeless: count((row) => !hasDeclined(row) && !(row.isTrip && row.isHotel)),
    priced: count(({ serviceFee }) => serviceFee > 0),
    payable: count(({ isService }) => isService),
    signed: count(({ isServiceSign }) => isServiceSign),
    abnormal: count(({ idCardVerifyStatus }) => idCardVerifyStatus === 2),
    pool: count(({ isServiceSign, payStatus }) => isServiceSign && payStatus === 0),
    paid: count(({ payStatus }) => payStatus === 1),
    gross: sum(({ grossFee }) => grossFee),
    tax: sum(({ taxAmount }) => taxAmount),
    net: sum(({ netFee }) => netFee),
    paidNet: sum(({ payStatus, netFee }) => (payStatus === 1 ? netFee : 0)),
  }
}

/** Across conferences: without a number nobody knows who else it is */
const personOf = ({ mobile, id }: ExpertRow) => mobile || String(id)

/** Whoever is paid by several conferences in one month pays the tax of the sum. */
function taxAlerts(rows: { activity: Activity; row: ExpertRow }[]) {
  const meetings = new Map<string, typeof rows>()
  for (const one of rows.filter(({ row }) => row.grossFee > 0)) {
    const { startTime, endTime } = one.activity
    // The middle of a conference decides its month: one from 30 January to 4 February counts for
    // February.
    const middle = daysLater(startTime, daysBetween(startTime, endTime) / 2)
    const key = [personOf(one.row), middle.slice(0, 7)].join('|')
    meetings.set(key, [...(meetings.get(key) ?? []), one])
  }
  return [...meetings].flatMap(([alertId, found]) => {
    // A group is created together with its first entry, so found[0] exists. Name, unit and number
    // are those of that first row.
    const { name, unit, mobile } = found[0]!.row
    const fees = found.map(({ row }) => row.grossFee)
    const totalGrossFee = fees.reduce((sum, fee) => sum + fee, 0)
    const sumSingleTax = found.reduce((sum, { row }) => sum + row.taxAmount, 0)
    // Taxing the sum can cost more than the single taxes together. Two fees of 3000 are taxed 440
    // each, 880 in all, but 6000 at once gives 960, so taxDiff is 80.
    const combinedTax = taxOf(totalGrossFee)
    const taxDiff = combinedTax - sumSingleTax
    // The empty array makes flatMap drop the group. Two fees of 5000 end here: 800 twice is 1600,
    // the same as the tax of 10000.
    if (found.length < 2 || taxDiff <= 0) return []
    return {
      alertId,
      alertLevel: 'danger',
      expertName: name,
      unit,
      month: alertId.split('|')[1],
      maskedMobile: mobile.replace(/^(\d{3})\d{4}/, '$1****'),
      meetingCount: found.length,
      totalGrossFee,
      sumSingleTax,
      combinedTax,
      taxDiff,
      alertTags: ['同月多场'],
      meetings: found.map(({ activity, row }) => ({
        activityName: activity.name,
        grossFee: row.grossFee,
        singleTax: row.taxAmount,
      })),
    }
  })
}

/**
 * The greatest distance from now in days, into the past as well as the future. Infinity lets any
 * distance pass; a period without an entry here matches no conference.
 */
const days: Record<string, number> = { month: 31, recent90: 90, all: Infinity }

on(
  'GET /activity/expertdashboard/overview',
  ({ query: { activityId, appid, period = 'all' }, appid: own }) => {
    const ofTenant = activities.value.filter((activity) => activity.appid === (appid ?? own))
    const isIn = (time: string) => Math.abs(daysBetween(stamp(), time)) <= days[period]!
    // A conference asked for by id is taken whatever its date and even without experts. Otherwise
    // it must lie in the period and have at least one.
    const covered = ofTenant.filter(({ id, startTime }) =>
      activityId ? id === activityId : isIn(startTime) && expertRows(id).length,
    )
    const all = figuresOf(covered.flatMap(({ id }) => expertRows(id)))
    // A conference that is already running has a start in the past and so passes the first test;
    // the second removes those that are over. Times are compared as text, which needs the same
    // layout on both sides.
    const soon = covered.filter(
      ({ startTime, endTime }) => daysBetween(stamp(), startTime) <= 7 && endTime >= stamp(),
    )
    // Taken from ofTenant, not covered: a second fee in the same month counts even if its
    // conference is outside the chosen ones.
    const people = ofTenant.flatMap((activity) => expertRows(activity.id).map((row) => ({ activity, row })))
    const here = new Set(covered.flatMap(({ id }) => expertRows(id).map(personOf)))
    const crossActivityAlerts = taxAlerts(people.filter(({ row }) => here.has(personOf(row))))
    // Each step is measured against all invitations, not against the step before it.
    const stage = ([name, count]: [string, number]) => ({
      stage: name,
      count,
      rate: rateOf(count, all.total),
    })
    return {
      data: {
        overview: {
          coveredActivities: covered.length,
          totalInvitations: all.total,
          uniqueExperts: here.size,
          withTaskCount: all.withTask,
          infoReadyRate: rateOf(all.info, all.total),
          attendConfirmRate: rateOf(all.confirmed, all.total),
          receptionReadyRate: rateOf(all.ready, all.total),
          totalGrossFee: all.gross,
          totalTaxAmount: all.tax,
          totalNetFee: all.net,
          paidNetAmount: all.paidNet,
        },
        radar: {
          imminentUnreadyGuests: figuresOf(soon.flatMap(({ id }) => expertRows(id))).unready,
          taskUnconfirmedGuests: all.unconfirmed,
          tripHotelPendingGuests: all.homeless,
          profileIncompleteGuests: all.total - all.info,
          crossMonthTaxAlertExperts: crossActivityAlerts.length,
          crossMonthTaxDiffTotal: crossActivityAlerts.reduce((sum, { taxDiff }) => sum + taxDiff, 0),
          pendingSignGuests: all.payable - all.signed,
          complianceAnomalyCount: all.abnormal,
          readyPayPoolGuests: all.pool,
        },
        funnels: {
          ops: (
            [
              ['已邀约', all.total],
              ['已确认参会', all.confirmed],
              ['资料齐备', all.info],
              ['接待就绪', all.ready],
            ] as [string, number][]
          ).map(stage),
          finance: (
            [
              ['已设费', all.priced],
              ['已填收款', all.payable],
              ['已签字', all.signed],
              ['已打款', all.paid],
            ] as [string, number][]
          ).map(stage),
        },
        crossActivityAlerts,
        activityMatrix: covered.map(({ id, name }) => {
          const one = figuresOf(expertRows(id))
          return {
            id,
            name,
            guestCount: one.total,
            infoReadyRate: rateOf(one.info, one.total),
            attendConfirmRate: rateOf(one.confirmed, one.total),
            receptionReadyRate: rateOf(one.ready, one.total),
            netFee: one.net,
            signRate: rateOf(one.signed, one.total),
            paidNetAmount: one.paidNet,
          }
        }),
        scope: activityId ? { focusedActivity: { id: activityId, taxMode: 1 } } : {},
      },
    }
  },
)
