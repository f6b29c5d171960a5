/*
 * Turns raw finance and operations rows into what the cockpit shows: date ranges, to-do counts,
 * health scores, bar widths and the dashboard. The converters give missing figures a value, so the
 * scoring can calculate without checks; what hasn't loaded is instead an absent object and leads
 * to an absent score. The overall health is known only when each dimension has its score.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { activityPhases, type Lamp } from '@/services/format/labels.ts'
import { clamp, round, toNumberOr } from '@/services/format/number.ts'
import {
  firstTextOf,
  firstValueOf,
  isOne,
  rowsOf,
  textOf,
  textsOf,
  type Row,
} from '@/services/format/record.ts'
import { toRatePercent, type EvaluationOverview } from '../books/deliveryGrades.ts'
import { figuresOf } from '../books/settleSheets.ts'
import { isClosed } from '../books/useBooksLock.ts'

// ---------- Periods ----------

export type CockpitPeriod = 'week' | 'month' | 'quarter' | 'year'
export const cockpitPeriods: { value: CockpitPeriod; label: string }[] = [
  { value: 'week', label: '本周' },
  { value: 'month', label: '本月' },
  { value: 'quarter', label: '本季' },
  { value: 'year', label: '本年' },
]

/** Weeks begin on Monday. */
export function cockpitPeriodRange(period: CockpitPeriod, now = new Date()) {
  const [year, month] = [now.getFullYear(), now.getMonth()]
  // Days since Monday are taken off: Wednesday is 3, (3 + 6) % 7 = 2 days back; Sunday is 0 and
  // goes back 6. The result may be below 1, which `Date` carries into the month before.
  const monday = now.getDate() - ((now.getDay() + 6) % 7)
  // First month of the quarter, counted from 0: November is 10, 10 - 1 = 9, October.
  const quarter = month - (month % 3)
  // Day 0 of a month is the last day of the one before, so month lengths and leap years need no
  // table; month 12 runs on into the next year.
  const [first, last] = {
    week: [new Date(year, month, monday), new Date(year, month, monday + 6)],
    month: [new Date(year, month, 1), new Date(year, month + 1, 0)],
    quarter: [new Date(year, quarter, 1), new Date(year, quarter + 3, 0)],
    year: [new Date(year, 0, 1), new Date(year, 12, 0)],
  }[period] as [Date, Date]
  return { startDate: formatDay(first), endDate: formatDay(last) }
}

// ---------- The account's money ----------

export const toKpi = (row: Row) => ({
  ...figuresOf(row, 'totalIncomePrice', 'totalExpensePrice', 'totalArrivePrice', 'pendingUnpaidPrice'),
  /** The last two in percent */
  ...figuresOf(row, 'netProfit', 'profitMargin', 'arriveRate'),
})
export type CockpitKpi = ReturnType<typeof toKpi>

/** "82.2%" */
export const rateText = (percent: number) => `${round(percent, 1)}%`

export const toRadar = (row: Row) => ({
  ...figuresOf(row, 'unmatchedWaterCount', 'unmatchedWaterAmount'),
  ...figuresOf(row, 'pendingReceivableCount', 'pendingReceivableAmount'),
  ...figuresOf(row, 'pendingInvoiceCount', 'pendingInvoiceAmount'),
  ...figuresOf(row, 'pendingTransformCount', 'pendingTransformAmount'),
})
export type FinanceRadar = ReturnType<typeof toRadar>

/**
 * Also the stem of the field names in `FinanceRadar`.
 */
export type RadarKey = 'pendingReceivable' | 'pendingInvoice' | 'unmatchedWater' | 'pendingTransform'
interface RadarAction {
  key: RadarKey
  label: string
  /** What its amount is called */
  amount: string
  /** While there is any */
  tone: 'bad' | 'blue' | 'due'
  more: string
  /** Where in the finance center it's done */
  target: { tab: string; preset: string }
}
/**
 * Besides labelling the entries, this list decides what counts as a to-do: an entry added here
 * also lowers the risk score.
 */
export const financeRadarActions: readonly RadarAction[] = [
  {
    key: 'pendingReceivable',
    label: '待催缴尾款',
    amount: '应收差额',
    tone: 'bad',
    more: '去催缴尾款',
    target: { tab: 'settle', preset: 'unpaid' },
  },
  {
    key: 'pendingInvoice',
    label: '款到待开票',
    amount: '待开额',
    tone: 'blue',
    more: '去查待开票',
    target: { tab: 'settle', preset: 'invoice' },
  },
  {
    key: 'unmatchedWater',
    label: '待比对流水',
    amount: '待认领',
    tone: 'due',
    more: '去核销流水',
    target: { tab: 'water', preset: 'unmatched' },
  },
  {
    key: 'pendingTransform',
    label: '未结往来款',
    amount: '未结额',
    tone: 'due',
    more: '查往来待办',
    target: { tab: 'transform', preset: 'unsettled' },
  },
]

/**
 * Adds the counts, not the money: 2 receivables and 3 invoices are 5 to-dos, whatever their
 * amounts.
 */
export const todoCount = (radar: FinanceRadar) =>
  financeRadarActions.reduce((sum, { key }) => sum + radar[`${key}Count`], 0)

export const toMonth = (row: Row) => ({
  ...textsOf(row, 'month'),
  ...figuresOf(row, 'arrive', 'expense', 'income', 'profit'),
})
export type MonthOfMoney = ReturnType<typeof toMonth>

export const toRecentActivity = (row: Row) => ({
  ...textsOf(row, 'activityName'),
  activityId: normalizeId(row.activityId) || normalizeId(row.id),
  isLocked: isClosed(row.isLocked),
  isCompleted: isOne(row.isCompleted),
  /** In percent */
  quality: Math.round(toRatePercent(row.scoreRate, 2)),
  ...figuresOf(row, 'totalIncome', 'arriveIncome', 'totalExpense', 'netProfit'),
})
export type RecentActivity = ReturnType<typeof toRecentActivity>

// ---------- Health ----------

export interface FinanceHealthDimension {
  key: 'arrive' | 'profit' | 'risk' | 'delivery'
  label: string
  desc: string
  /** 0 to 100; absent until its figures have loaded */
  score?: number
  tone?: Tone
}

/** Absent: not loaded yet */
interface Figures {
  kpi?: CockpitKpi
  radar?: FinanceRadar
  evaluation?: EvaluationOverview
  recent?: RecentActivity[]
}

/**
 * Rounds first and clamps after, so the result is a whole number from `least` to 100.
 */
const toPercent = (value: number, least = 0) => clamp(Math.round(value), least, 100)
/**
 * An empty list would give 0 / 0, NaN, so callers must pass at least one score.
 */
const mean = (scores: number[]) => Math.round(scores.reduce((sum, score) => sum + score, 0) / scores.length)
/**
 * Limits belong to the better side, and are tested from the top: with 80 and 50, 80 is "ok", 79
 * "info", 49 `poor`.
 */
const toneOf = (value: number, good: number, fair: number, poor: Tone): Tone =>
  value >= good ? 'ok' : value >= fair ? 'info' : poor

/** What has been rated; without any rating, an estimate by the money */
function deliveryOf({ evaluation, recent }: Figures, estimate?: number) {
  if (!evaluation) return { desc: '' }
  const { totalActivities, evaluatedActivities, averageScoreRatePct } = evaluation
  const rated = `已评 ${evaluatedActivities}/${totalActivities} 场`
  // Conferences without a single rating score 0 and not "unknown", which pulls the overall health
  // down.
  if (totalActivities && !evaluatedActivities) return { desc: `${rated} · 待评定`, score: 0 }
  if (totalActivities)
    return {
      desc: `${rated} · 均分 ${averageScoreRatePct.toFixed(1)}%`,
      score: Math.round(averageScoreRatePct),
    }
  // With no conferences counted, the recent ones decide; until they have loaded, no estimate is
  // given that would soon be replaced.
  if (!recent) return { desc: '' }
  // Unfinished ratings are left out instead of counting as 0.
  const scores = recent.filter(({ isCompleted }) => isCompleted).map(({ quality }) => quality)
  if (scores.length) return { desc: `近期已评 ${scores.length} 场`, score: mean(scores) }
  // The estimate is itself undefined while the money is unknown, and so the score stays absent.
  return { desc: '综合估算', score: estimate }
}

export function financeHealthDimensions(figures: Figures): FinanceHealthDimension[] {
  const { kpi, radar } = figures
  const arrive = kpi && toPercent(kpi.arriveRate)
  // 0 only stands in for the text and tone; `profit` below still depends on `kpi` and stays absent
  // without it.
  const margin = kpi?.profitMargin ?? 0
  // Any profit starts from 50 and gains 1.4 per percent: 10 gives 64, and about 36 reaches 100.
  // Break-even gives 30, and losses take off a point per percent down to 15.
  const profit = kpi && (margin > 0 ? toPercent(50 + 1.4 * margin) : toPercent(30 + margin, 15))
  const todo = radar && todoCount(radar)
  // Compared with undefined because 0 to-dos is a real figure and earns the full 100. The floor of
  // 20 is reached at 20 to-dos.
  const risk = todo === undefined ? undefined : toPercent(100 - 4 * todo, 20)
  // The mean runs only when `kpi` is there, and then both scores are set.
  const delivery = deliveryOf(figures, kpi && mean([arrive!, profit!]))
  // The order is relied on by position in the tests. Tones are filled in even before loading, from
  // 0, so only an absent `score` tells that a figure is unknown. The profit tone follows the
  // margin itself: 10% scores 64 but is "info", being under 15.
  return [
    {
      key: 'arrive',
      label: '回款健康度',
      score: arrive,
      desc: kpi ? `回款率 ${rateText(kpi.arriveRate)}` : '',
      tone: toneOf(arrive ?? 0, 80, 50, 'warn'),
    },
    {
      key: 'profit',
      label: '盈利能力',
      score: profit,
      desc: kpi ? `净利率 ${rateText(margin)}` : '',
      tone: toneOf(margin, 15, 0, 'danger'),
    },
    {
      key: 'risk',
      label: '风控洁净度',
      score: risk,
      desc: radar ? `待办 ${todo} 项` : '扫描中',
      tone: (risk ?? 0) >= 80 ? 'ok' : (risk ?? 0) >= 55 ? 'warn' : 'danger',
    },
    { key: 'delivery', label: '交付质量分', ...delivery, tone: toneOf(delivery.score ?? 0, 80, 60, 'warn') },
  ]
}

/** Of all four, or unknown */
export function overallHealth(dimensions: FinanceHealthDimension[]): number | undefined {
  // `flatMap` drops the empty array that replaces an absent score, but keeps a score of 0.
  const scores = dimensions.flatMap(({ score }) => score ?? [])
  // A mean over fewer sides would jump as the rest loads, so one gap makes the whole unknown.
  return scores.length === dimensions.length ? mean(scores) : undefined
}
export const overallTone = (score: number) => toneOf(score, 80, 60, 'warn')

// ---------- Bars ----------

/** In percent of the longest; what there is stays visible. */
export const barWidth = (value: number, longest: number, least = 4) =>
  value > 0 && longest > 0 ? toPercent((100 * value) / longest, least) : 0

/** By the money, or by the people where no money has come in */
export function barWidths<Entry>(
  entries: readonly Entry[],
  measures: ((entry: Entry) => number)[],
  least: number,
) {
  // One measure is chosen for all bars, so they stay comparable: a single positive sum of money is
  // enough to use money throughout. If nothing is positive, the first measure gives bars of 0.
  const measure = measures.find((of) => entries.some((entry) => of(entry) > 0)) ?? measures[0]!
  // The leading 0 keeps the maximum at 0 for an empty list, where `Math.max` would return
  // -Infinity.
  const longest = Math.max(0, ...entries.map(measure))
  return entries.map((entry) => barWidth(measure(entry), longest, least))
}

// ---------- What all conferences are doing ----------

const { UPCOMING, ONGOING, ENDED } = activityPhases
/**
 * A status not listed here is shown as ended.
 */
const activityStates: Record<string, Lamp> = {
  ongoing: ONGOING,
  upcoming: { label: UPCOMING.on.cockpit, tone: UPCOMING.tone },
}
/**
 * Two server words share each lamp; any other level falls back to `isToWatch`.
 */
const risks: Record<string, Lamp> = {
  urgent: { label: '紧急', tone: 'danger' },
  high: { label: '紧急', tone: 'danger' },
  important: { label: '重要', tone: 'warn' },
  medium: { label: '重要', tone: 'warn' },
}
const isToWatch = { label: '关注', tone: 'slate' } as const

/** The first that the server sends: they are named differently */
const firstFigureOf = (row: Row, ...names: string[]) => toNumberOr(firstValueOf(row, ...names), 0)

function toActiveActivity(row: Row) {
  // The server's own status text replaces the label only; the tone still comes from the status.
  const state = activityStates[textOf(row.status)] ?? ENDED
  return {
    id: normalizeId(row.id),
    name: textOf(row.name) || '未命名会议',
    account: firstTextOf(row, 'accountName', 'appid'),
    isStreaming: !!row.isStreaming,
    state: { ...state, label: textOf(row.statusText) || state.label },
    ...figuresOf(row, 'applyUsers', 'checkedInUsers'),
    paid: firstFigureOf(row, 'periodPaidAmount', 'paidAmount'),
  }
}

const toLiveHall = (row: Row) => ({
  name: textOf(row.name) || '直播会场',
  isStreaming: !!row.isStreaming,
  activityName: textOf(row.activityName) || '-',
  ...figuresOf(row, 'realityOnline', 'maxViewerCount', 'totalTrafficGb'),
})
/** "96.4", "0.25" */
export const trafficText = (gb: number) => (gb >= 10 ? gb.toFixed(1) : String(round(gb, 2)))

const toRisk = (row: Row) => ({
  ...textsOf(row, 'activityName', 'type', 'description'),
  title: textOf(row.title) || '运营预警',
  level: risks[textOf(row.level)] ?? isToWatch,
})

/**
 * `firstFigureOf` goes by the first name sent, so the order of the names decides which sum is
 * shown.
 */
const toAccount = (row: Row) => ({
  name: firstTextOf(row, 'accountName', 'appid') || '未命名公众号',
  paid: firstFigureOf(row, 'periodPaidAmount', 'weekPaidAmount'),
  ...figuresOf(row, 'weekActivities', 'weekApplyUsers'),
})

const toDay = (row: Row) => ({ ...textsOf(row, 'date'), ...figuresOf(row, 'paidAmount', 'applyCount') })

export type CentralDashboard = ReturnType<typeof toDashboard>

export function toDashboard(data: Row) {
  // The figures may lie in `overview` or directly in `data`, but the lists below are read from
  // `data` either way. Accounts are cut to the first 8 and days to the last 7, in the order
  // received, without sorting here.
  const overview = (data.overview ?? data) as Row
  return {
    ...figuresOf(overview, 'ongoingActivities', 'totalActivities', 'upcomingActivities', 'endedActivities'),
    ...figuresOf(overview, 'weekApplyUsers', 'weekCheckedInUsers', 'avgCheckInRate', 'totalPaidAmount'),
    ...figuresOf(overview, 'pendingOrders', 'refundingOrders', 'urgentExceptionCount'),
    ...figuresOf(overview, 'activeStreamingCount', 'realityOnlineTotal'),
    paid: firstFigureOf(overview, 'weekPaidAmount', 'periodPaidAmount', 'totalPaidAmount'),
    liveHalls: firstFigureOf(overview, 'weekLivePlaceCount', 'weekPlaceCount'),
    accounts: rowsOf(data.appidStats).slice(0, 8).map(toAccount),
    activities: rowsOf(data.weekActivities).map(toActiveActivity),
    halls: rowsOf(data.liveStreams).map(toLiveHall),
    risks: rowsOf(data.risks).map(toRisk),
    days: rowsOf(data.trends).slice(-7).map(toDay),
  }
}
