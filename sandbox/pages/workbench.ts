/*
 * Answers the home list, the meeting hub and the question of where a scanned code leads. It keeps
 * no records of its own: each reply is computed on request from what the other modules hold. Home
 * narrows the conferences by tenant, then keyword, then phase, and pages what is left. The hub
 * works out the user's rights first and adds figures and readiness only if they grant access.
 */
import { entitlementOf, userOf } from '../account.ts'
import { people } from '../ops-biz/applyOrders.ts'
import { signStats } from '../onsite/checkin.ts'
import { on, paged, stamp } from '../core.ts'
import { openExceptions } from '../onsite/exceptions.ts'
import { inPlace, topics } from '../stage-academic/agenda.ts'
import { experts, unanswered } from '../stage-academic/experts.ts'
import { finds } from '../keep.ts'
import { issueDue } from '../onsite/meals.ts'
import { ruleRow, rulesOf } from '../onsite/mealRecords.ts'
import { siteOf } from '../ops-biz/microsite.ts'
import { overtimeHalls } from '../stage-academic/stage.ts'
import { activities, activityOf, type Activity } from '../world.ts'

/** What home and the meeting hub show: computed from the other families' records. */
const phases = ['ONGOING', 'UPCOMING', 'ENDED'] as const
type Phase = (typeof phases)[number]

/**
 * Compares times as strings, so they must share the layout that stamp returns. The bounds are the
 * last and first second of a day, so a phase changes by whole days: a conference starting at 15:00
 * today is already ONGOING at 08:00.
 */
export const phaseOf = ({ startTime, endTime }: Activity): Phase =>
  startTime > stamp(0, '23:59:59') ? 'UPCOMING' : endTime < stamp(0, '00:00:00') ? 'ENDED' : 'ONGOING'
/**
 * Callers ask for FUTURE where the phases say UPCOMING. ALL is left out on purpose: a scope
 * without an entry here leaves the list unfiltered.
 */
const scopes: Record<string, Phase> = { ONGOING: 'ONGOING', FUTURE: 'UPCOMING', ENDED: 'ENDED' }

/** Under way first, then what is next, then what was last. */
const byPhase = (a: Activity, b: Activity) =>
  phases.indexOf(phaseOf(a)) - phases.indexOf(phaseOf(b)) ||
  a.startTime.localeCompare(b.startTime) * (phaseOf(a) === 'ENDED' ? -1 : 1)

const cardOf = (activity: Activity) => ({
  id: Number(activity.id),
  appid: activity.appid,
  name: activity.name,
  phase: phaseOf(activity),
  startTime: activity.startTime,
  endTime: activity.endTime,
  address: activity.address,
  pendingExceptionCount: openExceptions(activity.id).length,
})

on('GET /mobile/admin/bff/homeSummary', (call) => {
  const { appid = '', keyword, timeScope = 'ALL' } = call.query
  const user = userOf(call)
  // An empty appid falls back to the user's own, and ALL means each tenant the user belongs to.
  // Any other value is taken as sent, which is why the filter below also checks user.appids: a
  // foreign appid yields an empty list.
  const tenants = appid === 'ALL' ? user.appids : [appid || user.appid]
  const ofTenants = activities.value.filter(
    (activity) => tenants.includes(activity.appid) && user.appids.includes(activity.appid),
  )
  // The filter makes a new array, so sorting it leaves the order of the shared activities alone.
  const found = ofTenants.filter(({ name }) => finds(keyword, name)).sort(byPhase)
  const inPhase = (phase: Phase) => found.filter((activity) => phaseOf(activity) === phase)
  const listed = timeScope in scopes ? inPhase(scopes[timeScope]!) : found
  const { list, totalCount, totalPage } = paged(listed, call.query).page
  // The total follows the time scope, the summary does not: with five keyword matches, two of them
  // ended, scope ENDED gives total 2 but totalCount 5. Pending exceptions ignore the keyword too
  // and cover all the chosen tenants.
  return {
    data: {
      items: list.map(cardOf),
      total: totalCount,
      hasMore: Number(call.query.page ?? 1) < totalPage,
      summary: {
        totalCount: found.length,
        ongoingCount: inPhase('ONGOING').length,
        upcomingCount: inPhase('UPCOMING').length,
        endedCount: inPhase('ENDED').length,
        pendingExceptionCount: ofTenants.flatMap(({ id }) => openExceptions(id)).length,
      },
    },
  }
})

on('GET /mobile/admin/bff/activityHub', (call) => {
  const activity = activityOf(call.query.activityId)
  const user = userOf(call)
  const rights = entitlementOf(user, activity.id)
  const { name, appid, startTime, endTime } = activity
  return {
    data: {
      activity: { id: Number(activity.id), name, appid, startTime, endTime },
      roleInfo: { isAdmin: user.isSuperAdmin, isController: false, isVerifierOnly: user.isVerifier },
      entitlement: rights,
      ...(rights.hasAccess && { kpi: kpiOf(activity), readiness: readinessOf(activity) }),
    },
  }
})

function kpiOf({ id }: Activity) {
  const { totalApply, signedCount, signRateValue } = signStats(id)
  // Called for its effect alone, and before the rule rows are read, so that the meal sums below
  // include what it changes.
  issueDue(id)
  const meals = rulesOf(id).map(ruleRow)
  return {
    applyCount: totalApply,
    signedCount,
    signRate: signRateValue,
    mealIssuedCount: meals.reduce((sum, { issuedCount }) => sum + issuedCount, 0),
    mealUsedCount: meals.reduce((sum, { usedCount }) => sum + usedCount, 0),
    pendingExceptionCount: openExceptions(id).length,
    stageOvertimeHalls: overtimeHalls(id),
  }
}

function readinessOf({ id }: Activity) {
  // Counts halls, not topics: three topics in one hall make one entry. Ids become strings first,
  // so 10011 and '10011' are not counted twice.
  const planned = new Set(inPlace(topics.value, { activityId: id }).map(({ placeId }) => String(placeId)))
  const open = openExceptions(id).length
  const waiting = unanswered(id)
  const invited = experts.value.some(({ activityId }) => activityId === id)
  const item = (key: string, label: string, desc: string, status: string) => ({ key, label, desc, status })
  return [
    siteOf(id).isShow === 0
      ? item('microsite', '微站', '未公开', 'warn')
      : item('microsite', '微站', '已公开', 'OK'),
    planned.size
      ? item('schedule', '日程', `${planned.size} 个会场已排`, 'ok')
      : item('schedule', '日程', '未排会场', 'warn'),
    waiting
      ? item('guest', '专家', `${waiting} 位待确认`, 'warn')
      : item('guest', '专家', invited ? '均已答复' : '未邀请', invited ? 'ok' : 'warn'),
    item('onsite', '现场', '签到已开放', 'ok'),
    open ? item('exception', '异常', `${open} 条待处理`, 'danger') : item('exception', '异常', '无', 'ok'),
  ]
}

/** Knows the guests of all conferences; of other codes it says nothing. */
on('POST /mobile/admin/bff/scanDispatch', ({ body }) => {
  const code = String(body.scanCode).trim()
  // Guests without a code are passed over; otherwise a blank scan, trimmed to an empty string,
  // could match one of them.
  const guest = people.value.find((one) => one.code && one.code === code)
  if (!guest) return {}
  const activityId = Number(guest.activityId)
  return {
    data: {
      qrType: 'CHECKIN',
      title: '参会签到核销码',
      targetPage: `/pkg-onsite/sign-center/index?activityId=${activityId}&scanCode=${code}`,
      payload: { activityId, scanCode: code },
    },
  }
})
