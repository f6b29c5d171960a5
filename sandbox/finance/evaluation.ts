/*
 * Scores conferences against templates and sets the result beside their income, expense and
 * commissions. Only templates and single scores are stored; `formOf` joins them for one
 * conference, `sumUp` turns criteria into totals, and `summaryOf` adds the money. Overview,
 * ranking and pages are built from those summaries at each call. Switching a template off or
 * changing a maximum therefore shifts the results of past conferences too.
 */
import { userOf } from '../account.ts'
import { commissionCountsOf } from './commissions.ts'
import { on, paged, records, stamp, type Call } from '../core.ts'
import { keep, matching, oneOf } from '../keep.ts'
import { analysisOf, closedBooks, sheets } from './settlement.ts'
import { activities, activityOf } from '../world.ts'

/** How well conferences were delivered: the templates, and the scores that each conference has. */

interface Criterion {
  id: number
  criteriaName: string
  maxScore: number
  orderBy: number
  status: number
}
interface Template {
  id: number
  itemName: string
  totalScore: number
  orderBy: number
  status: number
  criteriaList: Criterion[]
}

/**
 * Criterion ids follow from the template's: number 2 gets 21 and 22, and the seeded scores rely on
 * that. An eleventh criterion in template 1 would take 21 as well, so ten is the limit here.
 */
const template = (id: number, itemName: string, criteria: Record<string, number>): Template => ({
  id,
  itemName,
  orderBy: id,
  status: 1,
  totalScore: Object.values(criteria).reduce((sum, score) => sum + score, 0),
  criteriaList: Object.entries(criteria).map(([criteriaName, maxScore], n) => ({
    id: 10 * id + n + 1,
    criteriaName,
    maxScore,
    orderBy: n + 1,
    status: 1,
  })),
})
export const templates = records(() => [
  template(1, '现场组织', { 签到组织: 20, 会场服务: 20 }),
  template(2, '学术保障', { 播控保障: 20, 讲者接待: 10 }),
  template(3, '后勤接待', { 餐饮住宿: 15, 接送交通: 15 }),
])

/**
 * New criteria count from 901, clear of the seeded 11 to 32.
 */
let lastCriterion = 900
keep(
  '/activity/evaluationtemplate',
  templates,
  {
    one: 'evaluationTemplate',
    // A criterion with an id keeps it, because scores are tied to it; one without, or with 0, gets
    // a new one.
    check: (row) => ({
      ...row,
      criteriaList: row.criteriaList.map((one) => ({ ...one, id: one.id || ++lastCriterion })),
    }),
  },
  {
    'GET /list': ({ query }) => {
      const { page } = paged(matching(templates.value, query), query)
      const list = page.list.map(({ criteriaList, ...row }) => ({
        ...row,
        criteriaCount: criteriaList.length,
      }))
      return { page: { ...page, list } }
    },
    'GET /listAllWithCriteria': () => ({ list: templates.value }),
    'POST /updateStatus': ({ query }) => {
      // The query holds text, but `isOn` compares with the number 1, hence the conversion.
      oneOf(templates.value, query.id).status = Number(query.status)
    },
  },
)

// ---------- Scores ----------

interface Score {
  activityId: string
  criteriaId: string
  score: number
  remark: string
  evaluator: string
  evaluateTime: string
}
/**
 * Whole-number keys are listed in ascending order, so the remark goes to the lowest criterion id.
 * `day` counts from today, negative for the past.
 */
const scored = (activityId: string, day: number, all: Record<number, number>): Score[] =>
  Object.entries(all).map(([criteriaId, score], n) => ({
    activityId,
    criteriaId,
    score,
    remark: n ? '' : '现场响应及时，资料归档稍慢',
    evaluator: '程亦可',
    evaluateTime: stamp(day, '17:10:00'),
  }))
/**
 * Conference 1001 lacks 31 and 32, so it stands at 64 of 100 and isn't complete; 1004 has all six
 * and 88 of 100.
 */
const scores = records(() => [
  ...scored('1001', -1, { 11: 18, 12: 19, 21: 18, 22: 9 }),
  ...scored('1004', -165, { 11: 18, 12: 18, 21: 17, 22: 9, 31: 13, 32: 13 }),
])

const isOn = ({ status }: { status: number }) => status === 1
/**
 * A missing field would turn the whole sum into NaN, which is why `sumUp` filters out unscored
 * criteria first.
 */
const sumOf = (all: { [field: string]: unknown }[], field: string) =>
  all.reduce((total, one) => total + Number(one[field]), 0)

/** What is scored at a conference: all that the templates ask for now */
const formOf = (activityId: string) =>
  templates.value.filter(isOn).map(({ id, itemName, orderBy, criteriaList }) => {
    // Without a stored score nothing is spread and `score` stays absent, which is what `isScored`
    // tests. Scores of criteria that are switched off stay stored and show again once they are
    // back on.
    const criteria = criteriaList.filter(isOn).map((one) => ({
      criteriaId: one.id,
      criteriaName: one.criteriaName,
      maxScore: one.maxScore,
      orderBy: one.orderBy,
      ...scores.value.find((score) => score.activityId === activityId && score.criteriaId === String(one.id)),
    }))
    return { templateId: id, itemName, orderBy, criteriaList: criteria }
  })

/**
 * A score of 0 counts as scored.
 */
const isScored = ({ score }: { score?: number }) => score !== undefined
function sumUp(criteria: ReturnType<typeof formOf>[number]['criteriaList']) {
  const totalScore = sumOf(criteria.filter(isScored), 'score')
  // Unscored criteria count towards the maximum, so the rate climbs as scoring goes on. `every` is
  // true for an empty list, hence the length check below; a maximum of 0 gives rate 0 instead of
  // NaN.
  const maxTotalScore = sumOf(criteria, 'maxScore')
  const isCompleted = Number(criteria.length > 0 && criteria.every(isScored))
  return { totalScore, maxTotalScore, scoreRate: maxTotalScore && totalScore / maxTotalScore, isCompleted }
}

const lastScored = (activityId: string) =>
  scores.value
    .filter((one) => one.activityId === activityId)
    .map(({ evaluateTime }) => evaluateTime)
    .sort()
    .at(-1)

/** Quality beside money, as the server sums both up */
export function summaryOf(activityId: string) {
  const { name, startTime, endTime, appid } = activityOf(activityId)
  const [earned = {}, spent = {}] = analysisOf(activityId) as Partial<Record<string, number>>[]
  const { price: totalIncome = 0, arrivePrice: arriveIncome = 0, servicePrice = 0 } = earned
  // `netProfit` below starts from `clientPrice + servicePrice`, and from `totalIncome` only if
  // that sum is 0. With 7000 + 1000 and an expense of 5000 it is 3000, whatever `totalIncome`
  // says.
  const { price: totalExpense = 0, clientPrice = 0 } = spent
  return {
    activityId,
    activityName: name,
    activityStartTime: startTime,
    activityEndTime: endTime,
    appid,
    ...sumUp(formOf(activityId).flatMap(({ criteriaList }) => criteriaList)),
    lastCalculated: lastScored(activityId) ?? '',
    totalIncome,
    arriveIncome,
    totalExpense,
    netProfit: (clientPrice + servicePrice || totalIncome) - totalExpense,
    ...commissionCountsOf(activityId),
    isLocked: activityId in closedBooks.value,
  }
}

/** Of the conferences that have books; without a tenant, of all tenants */
export const summariesOf = (appid = '') =>
  activities.value
    .filter((one) => !appid || one.appid === appid)
    .filter(({ id }) => sheets.value.some((sheet) => sheet.activityId === id && sheet.priceStatus !== 3))
    .map(({ id }) => summaryOf(id))

const asked = ({ query, appid }: Call) => summariesOf(query.appid || appid)
/**
 * `filter` makes a new array, so sorting leaves the caller's order alone.
 */
const best = (all: ReturnType<typeof summariesOf>) =>
  all.filter(({ isCompleted }) => isCompleted).sort((a, b) => b.scoreRate - a.scoreRate)

export function evaluationOverviewOf(appid?: string) {
  // All are counted in `totalActivities`, but only complete ones enter the sums and the average.
  // Rates of 0.88 and 0.5 average to 0.69; with none complete the result is 0 and nothing is
  // divided.
  const all = summariesOf(appid)
  const done = best(all)
  return {
    totalActivities: all.length,
    evaluatedActivities: done.length,
    totalScoreSum: sumOf(done, 'totalScore'),
    maxScoreSum: sumOf(done, 'maxTotalScore'),
    averageScoreRate: done.length && sumOf(done, 'scoreRate') / done.length,
  }
}

const family = '/activity/activityevaluation'
on(`GET ${family}/getEvaluationForm/:id`, (_call, id) => {
  const formData = formOf(id)
  const criteria = formData.flatMap(({ criteriaList }) => criteriaList)
  const completed = criteria.filter(isScored).length
  const progress = { total_criteria: criteria.length, completed_criteria: completed }
  return { formData: { formData, progress, isCompleted: sumUp(criteria).isCompleted === 1 } }
})
on(`POST ${family}/submitEvaluation`, (call) => {
  const { realName, username } = userOf(call)
  const by = { evaluator: realName || username, evaluateTime: stamp() }
  // An earlier score of the same conference and criterion is replaced, so sending again adds no
  // duplicate; both ids have to be text for that. With 14 for "31" and 12 for "32", the seeded
  // 1001 becomes complete at 90 of 100.
  for (const { activityId, criteriaId, score, remark } of Object.values(call.body)) {
    const others = scores.value.filter(
      (one) => one.activityId !== activityId || one.criteriaId !== criteriaId,
    )
    scores.value = [...others, { activityId, criteriaId, score, remark, ...by }]
  }
})
on(`POST ${family}/recalculateSummary/:id`, () => {}) // sums are never stored here

// Null tells a conference that was never scored from one whose scores add up to 0.
on(`GET ${family}summary/overall/:id`, (_call, id) => ({ summary: lastScored(id) ? summaryOf(id) : null }))
on(`GET ${family}summary/report/:id`, (_call, id) => {
  // Each template is summed up by itself: for the seeded 1001, two of three items are complete.
  const itemSummaries = formOf(id).map(({ criteriaList, ...item }) => ({
    ...item,
    ...sumUp(criteriaList),
    criteriaDetails: criteriaList.map((one) => ({ ...one, isEvaluated: Number(isScored(one)) })),
  }))
  const { lastCalculated, ...summary } = summaryOf(id)
  const completedItems = itemSummaries.filter(({ isCompleted }) => isCompleted).length
  const report = { ...summary, completedItems, totalItems: itemSummaries.length, itemSummaries }
  return { report: { ...report, generatedAt: lastCalculated } }
})

on(`GET ${family}summary/overview`, ({ query, appid }) => ({
  overview: evaluationOverviewOf(query.appid || appid),
}))
// `limit` has to be sent: without it `Number` gives NaN and `slice` returns no rows. Ranks are
// positions, so equal rates get different numbers.
on(`GET ${family}summary/ranking`, (call) => ({
  ranking: best(asked(call))
    .slice(0, Number(call.query.limit))
    .map((one, n) => ({ ...one, ranking: n + 1 })),
}))
on(`GET ${family}summary/page`, (call) => {
  // Dates are compared as text: '' sorts before them all, and "9" after years such as 2026. A
  // `status` of "0" is a non-empty string, so it does filter, for the unfinished. Cutting the
  // start time to its day below keeps conferences that start on `endDate` itself.
  const { status, startDate = '', endDate = '9', ...query } = call.query
  const rows = asked(call).filter(
    ({ isCompleted, activityStartTime }) =>
      (!status || isCompleted === Number(status)) &&
      activityStartTime >= startDate &&
      activityStartTime.slice(0, 10) <= endDate,
  )
  return paged(matching(rows, query), query)
})
on(`GET ${family}summary/allActivities`, (call) => ({ summaries: asked(call) }))
