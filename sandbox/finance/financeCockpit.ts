/*
 * Adds up figures kept by other modules and answers GET requests with them, keeping no state of
 * its own. The two book routes total or sort the rows of summariesOf, while the monthly trend goes
 * back to the settlement sheets and their price logs. The central dashboard first settles which
 * conferences the account covers, then narrows them to those that overlap the requested period.
 * That narrower list feeds the guest, order, stream and tenant figures, whereas phases and
 * exceptions are counted over everything covered.
 */
import { userOf } from '../account.ts'
import { guestsOf, orderOf, orders } from '../ops-biz/applyOrders.ts'
import { signStats } from '../onsite/checkin.ts'
import { on, Refusal, stamp, type Call } from '../core.ts'
import { summariesOf } from './evaluation.ts'
import { openExceptions } from '../onsite/exceptions.ts'
import { audienceOf } from '../media/live.ts'
import { incomeOf } from './payLogs.ts'
import { ofTenant, priceLogs, sheets } from './settlement.ts'
import { phaseOf } from '../pages/workbench.ts'
import { activities, tenants } from '../world.ts'

/** An account's money at a glance, summed from the books of its conferences; and what all of them are doing. */
function covered(call: Call) {
  // Both tests must hold: the conference belongs to one of the user's appids, and it fits the
  // appid of the call. An empty call.appid fits each of the user's conferences; a set one narrows
  // the list but can't widen it.
  const { appids } = userOf(call)
  return activities.value.filter(({ appid }) => appids.includes(appid) && ['', appid].includes(call.appid))
}
const sumOf = <Entry>(entries: Entry[], of: (entry: Entry) => number) =>
  entries.reduce((sum, entry) => sum + of(entry), 0)
/**
 * Keeps one decimal: 1 of 3 gives 1000 / 3, rounded to 333, then 33.3. A whole of zero gives 0
 * instead of NaN or Infinity.
 */
const percentOf = (part: number, whole: number) => (whole ? Math.round((1000 * part) / whole) / 10 : 0)

// ---------- Books ----------

on('GET /price/finance/cockpit/overview', ({ appid }) => {
  const books = summariesOf(appid)
  // Agreed and arrived income stay separate because two figures compare them: 1000 agreed and 250
  // arrived leave 750 pending and an arriveRate of 25.
  const totalIncomePrice = sumOf(books, ({ totalIncome }) => totalIncome)
  const totalArrivePrice = sumOf(books, ({ arriveIncome }) => arriveIncome)
  const netProfit = sumOf(books, (one) => one.netProfit)
  return {
    kpi: {
      totalIncomePrice,
      totalArrivePrice,
      netProfit,
      totalExpensePrice: sumOf(books, ({ totalExpense }) => totalExpense),
      pendingUnpaidPrice: totalIncomePrice - totalArrivePrice,
      profitMargin: percentOf(netProfit, totalIncomePrice),
      arriveRate: percentOf(totalArrivePrice, totalIncomePrice),
    },
  }
})

// Start times are compared as text, which sorts by time as long as they put the year first in one
// format. The caller must send a limit: Number(undefined) is NaN, and slice then returns an empty
// list.
on('GET /price/finance/cockpit/recent-activities', ({ appid, query }) => ({
  list: summariesOf(appid)
    .toSorted((a, b) => b.activityStartTime.localeCompare(a.activityStartTime))
    .slice(0, Number(query.limit)),
}))

on('GET /price/finance/cockpit/trends', (call) => {
  // Agreed and moved money both start from these sheets. A sheet with a settleType or with
  // priceStatus 3 therefore counts in neither, and its price logs drop out with it.
  const own = ofTenant(sheets.value, call).filter((one) => !one.settleType && one.priceStatus !== 3)
  const movedIn = (month: string, type: number) =>
    sumOf(
      priceLogs.value.filter(({ payTime, activitySettleId }) => {
        // A log whose sheet was filtered out finds nothing here; undefined then equals neither
        // type, so the log is skipped.
        const of = own.find(({ id }) => id === activitySettleId)
        // A payTime may be written with slashes, and 2030/05/04 would not start with the month
        // 2030-05 unless they were replaced.
        return of?.type === type && payTime.replaceAll('/', '-').startsWith(month)
      }),
      ({ price }) => price,
    )
  // Goes by the day the sheet was created, not by payment, so a month's income and its arrivals
  // may come from different sheets.
  const agreedIn = (month: string) =>
    sumOf(
      own.filter(({ type, createOn }) => type === 1 && createOn.startsWith(month)),
      ({ price }) => price,
    )
  const now = new Date()
  // Counts back from the first of the month. From the 31st, one month back could land on a day
  // that doesn't exist and roll forward into the wrong month. A negative month number rolls into
  // the year before.
  const months = Array.from({ length: Number(call.query.months) }, (_, n) =>
    stamp(0, '', new Date(now.getFullYear(), now.getMonth() - n, 1)).slice(0, 7),
  )
  return {
    trends: months.toReversed().map((month) => {
      // Profit is money received less money spent in that month; agreed income is shown beside it
      // but has no part in it.
      const [arrive, expense] = [movedIn(month, 1), movedIn(month, 0)]
      return { month, arrive, expense, income: agreedIn(month), profit: arrive - expense }
    }),
  }
})

// ---------- What all conferences are doing ----------

const words = { ONGOING: '进行中', UPCOMING: '即将开始', ENDED: '已结束' }

on('GET /activity/dashboard/central', (call) => {
  if (!userOf(call).isSuperAdmin) throw new Refusal('仅平台总控管理员可查看', 403)
  const { startDate = '', endDate = '' } = call.query
  // Payment times are compared as text, and a bare date sorts before any time on that day. The
  // added 23:59:59 keeps the last day's payments in.
  const period = { startDate, endDate: `${endDate} 23:59:59` }
  const all = covered(call)
  const inPhase = (phase: keyof typeof words) => all.filter((one) => phaseOf(one) === phase).length

  // Two spans overlap when each starts no later than the other ends, both ends included: a
  // conference from the 3rd to the 5th still counts for a period that begins on the 5th. The
  // caller has to send endDate, as no start date sorts before an empty one.
  const active = all
    .filter((one) => one.startTime.slice(0, 10) <= endDate && one.endTime.slice(0, 10) >= startDate)
    .map((one) => {
      // Guests and halls travel along in each row for the sums further down and are taken off
      // again before the rows go out as weekActivities.
      const guests = guestsOf(one.id)
      const halls = one.places.filter(({ isLive }) => isLive)
      return {
        id: one.id,
        name: one.name,
        appid: one.appid,
        halls,
        guests,
        accountName: tenants.find(({ appid }) => appid === one.appid)!.name,
        status: phaseOf(one).toLowerCase(),
        statusText: words[phaseOf(one)],
        applyUsers: guests.length,
        checkedInUsers: signStats(one.id).signedCount,
        periodPaidAmount: incomeOf(call, { ...period, activityId: one.id }),
        isStreaming: halls.some(({ playStatus }) => playStatus === 1),
      }
    })
  const liveStreams = active.flatMap(({ name: activityName, halls }) =>
    halls.map(({ id, name, playStatus }) => ({
      id,
      name,
      activityName,
      isStreaming: playStatus === 1,
      ...audienceOf(id),
    })),
  )
  // Pending and refunding orders are counted among the active conferences only, not among all that
  // are covered.
  const registrations = orders.value.filter(({ activityId }) => active.some(({ id }) => id === activityId))
  const having = (status: number) => registrations.filter((one) => one.status === status).length
  // Exceptions come from all covered conferences, so one that lies outside the period still shows
  // its open ones.
  const exceptions = all.flatMap(({ id, name }) =>
    openExceptions(id).map((event) => ({ ...event, activityName: name })),
  )
  // The guest lists are joined without removing duplicates, which keeps this count in step with
  // the applyUsers of the rows.
  const guests = active.flatMap((one) => one.guests)
  const checkedIn = sumOf(active, ({ checkedInUsers }) => checkedInUsers)
  // n - 6 runs from -6 to 0: the seven days that end today, whatever period was requested.
  const days = Array.from({ length: 7 }, (_, n) => stamp(n - 6).slice(0, 10))

  return {
    data: {
      overview: {
        ongoingActivities: inPhase('ONGOING'),
        totalActivities: all.length,
        upcomingActivities: inPhase('UPCOMING'),
        endedActivities: inPhase('ENDED'),
        weekApplyUsers: guests.length,
        weekCheckedInUsers: checkedIn,
        avgCheckInRate: percentOf(checkedIn, guests.length),
        weekPaidAmount: incomeOf(call, period),
        totalPaidAmount: incomeOf(call),
        pendingOrders: having(0),
        refundingOrders: having(3),
        urgentExceptionCount: exceptions.filter(({ level }) => level === 'urgent').length,
        activeStreamingCount: liveStreams.filter(({ isStreaming }) => isStreaming).length,
        realityOnlineTotal: sumOf(liveStreams, ({ realityOnline = 0 }) => realityOnline),
        weekLivePlaceCount: liveStreams.length,
      },
      appidStats: tenants
        .map(({ appid, name }) => {
          // Replacing the appid in the call limits incomeOf to this tenant's conferences. Tenants
          // with neither an active conference nor a paid amount in the period are dropped below.
          const own = active.filter((one) => one.appid === appid)
          return {
            appid,
            accountName: name,
            weekActivities: own.length,
            periodPaidAmount: incomeOf({ ...call, appid }, period),
            weekApplyUsers: sumOf(own, ({ applyUsers }) => applyUsers),
          }
        })
        .filter((one) => one.weekActivities || one.periodPaidAmount),
      weekActivities: active.map(({ halls: _halls, guests: _guests, ...one }) => one),
      liveStreams,
      risks: exceptions,
      trends: days.map((date) => {
        // A guest counts on the day their order was created; one without an order counts on no
        // day.
        const came = guests.filter((one) => orderOf(one)?.createOn.startsWith(date))
        const paidAmount = incomeOf(call, { startDate: date, endDate: `${date} 23:59:59` })
        return { date, applyCount: came.length, paidAmount }
      }),
    },
  }
})
