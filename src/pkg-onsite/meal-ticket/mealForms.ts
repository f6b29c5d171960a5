import { addDays, formatDay, parseTime, serverDateTime, splitDateTime } from '@/services/format/date.ts'
import { readCount, readNumber, round2 } from '@/services/format/number.ts'
import { firstProblem } from '@/services/format/words.ts'
import {
  isGeneral,
  mealKind,
  mealKindLabel,
  type MealIssueTrigger,
  type MealTicketRule,
} from './mealTickets.ts'

/** What staff write when they plan meals: one rule in all its details, or the rules of many days at once. */

const slashed = (date: string) => date.replaceAll('-', '/')

// ---------- One rule ----------

type MealFormMode = 'create' | 'edit' | 'copy'

export interface MealRuleForm {
  mode: MealFormMode
  /** Empty: a new rule */
  id: string
  activityId: string
  mealName: string
  mealType: number
  /** "2026-12-01" */
  mealDate: string
  /** Only of a meal that is served over several days */
  endDate: string
  /** "11:30" */
  startTime: string
  endTime: string
  venueLocation: string
  distributionType: 1 | 2
  issueTrigger: MealIssueTrigger
  /** Empty: for everybody who is registered */
  applyActivityChannelConfigId: string
  needSign: number
  perUserCount: number
  /** Numbers as they were typed */
  cooldownSeconds: string
  totalCount: string
  unitPrice: string
  status: 0 | 1
  remark: string
  issuedCount: number
  /** The serving window as it is stored: untouched, it goes back as it came */
  served?: ServingWindow
  /** The stock before general codes asked for one */
  stockBefore?: string
}

type ServingWindow = Pick<MealTicketRule, 'startTime' | 'endTime'>

/** What a meal is called until somebody writes a name. */
const usualName = ({ mealDate, mealType }: Pick<MealRuleForm, 'mealDate' | 'mealType'>) =>
  `${slashed(mealDate)} ${mealKindLabel(mealType)}`.trim()

const timesOf = (mealType: number) => {
  const { startHm, endHm } = mealKind(mealType)
  return { startTime: startHm as string, endTime: endHm as string }
}

interface Plan {
  mealDate: string
  mealType?: number
  venueLocation: string
}

export const newMealRuleForm = (
  activityId: string,
  { mealDate, mealType = 2, venueLocation }: Plan,
): MealRuleForm => ({
  mode: 'create',
  id: '',
  activityId,
  mealName: usualName({ mealDate, mealType }),
  mealType,
  mealDate,
  endDate: '',
  ...timesOf(mealType),
  venueLocation,
  distributionType: 1,
  issueTrigger: 0,
  applyActivityChannelConfigId: '',
  needSign: 1,
  perUserCount: 1,
  cooldownSeconds: '30',
  totalCount: '0',
  unitPrice: '0',
  status: 1,
  remark: '',
  issuedCount: 0,
})

function fieldsOf({ startTime, endTime }: ServingWindow) {
  const [start, end] = [splitDateTime(startTime), splitDateTime(endTime)]
  return {
    mealDate: start.date,
    endDate: end.date === start.date ? '' : end.date,
    startTime: start.time,
    endTime: end.time,
  }
}

export const mealRuleFormFromTicket = (rule: MealTicketRule): MealRuleForm => ({
  ...rule,
  ...fieldsOf(rule),
  mode: 'edit',
  mealName: rule.name,
  cooldownSeconds: String(rule.cooldownSeconds),
  totalCount: String(rule.totalCount),
  unitPrice: String(round2(rule.unitPrice)),
  served: { startTime: rule.startTime, endTime: rule.endTime },
})

/** How a name may hold its date, the longest first. */
const datesInNames = [
  slashed,
  String,
  (date: string) => slashed(date.slice(5)),
  (date: string) => date.slice(5),
]

/** What the same meal is called on another day; undefined if its name holds no date */
export function movedName(name: string, from: string, to: string) {
  const written = datesInNames.find((write) => from && name.includes(write(from)))
  return written && name.replace(written(from), written(to))
}

/** The same meal a day later. */
export function nextDayMealRuleForm(rule: MealTicketRule): MealRuleForm {
  const next = (moment: string) => addDays(moment, 1) + serverDateTime(moment, '-').slice(10)
  const served = { startTime: next(rule.startTime), endTime: next(rule.endTime) }
  return {
    ...mealRuleFormFromTicket({ ...rule, ...served }),
    mode: 'copy',
    id: '',
    mealName:
      movedName(rule.name, fieldsOf(rule).mealDate, fieldsOf(served).mealDate) ?? `${rule.name}（次日）`,
    status: 1,
    issuedCount: 0,
  }
}

// ---------- What follows from a choice ----------

/** A new meal takes the times of its kind, and its name too, until somebody wrote another. */
export function chooseMealKind(form: MealRuleForm, mealType: number) {
  const named = form.mealName !== usualName(form)
  form.mealType = mealType
  if (form.mode !== 'create') return
  Object.assign(form, timesOf(mealType))
  if (!named) form.mealName = usualName(form)
}

/** A date in the name moves along. */
export function chooseMealDate(form: MealRuleForm, mealDate: string) {
  if (form.mealDate) form.mealName = form.mealName.replace(slashed(form.mealDate), slashed(mealDate))
  form.mealDate = mealDate
}

/** General codes need a stock. What they don't have stays in the form, for the way back. */
export function chooseDistribution(form: MealRuleForm, distributionType: 1 | 2) {
  if (distributionType === form.distributionType) return
  form.distributionType = distributionType
  if (!isGeneral(form)) {
    form.totalCount = form.stockBefore ?? form.totalCount
    form.stockBefore = undefined
  } else if (stockOf(form) <= 0) {
    form.stockBefore = form.totalCount
    form.totalCount = '50'
  }
}

/** 0 is no limit: 「约50」 must not become one */
export const stockOf = ({ totalCount }: Pick<MealRuleForm, 'totalCount'>) =>
  readNumber(totalCount, { whole: true }) ?? 0
/** From 0 to 600, whatever was typed */
export const secondsOf = ({ cooldownSeconds }: Pick<MealRuleForm, 'cooldownSeconds'>) =>
  Math.min(600, readCount(cooldownSeconds))
const priceOf = (typed: string) => round2(readNumber(typed) ?? 0)

// ---------- What the backend gets ----------

export type MealRulePayload = ReturnType<typeof mealRulePayload>

const isTouched = (form: MealRuleForm) => {
  const before = form.served && fieldsOf(form.served)
  return (
    !before || Object.entries(before).some(([name, value]) => form[name as keyof typeof before] !== value)
  )
}

function servedFrom(form: MealRuleForm): ServingWindow {
  const { served, mealDate, endDate, startTime, endTime } = form
  if (served && !isTouched(form))
    return {
      startTime: serverDateTime(served.startTime, '/'),
      endTime: serverDateTime(served.endTime, '/'),
    }
  return {
    startTime: serverDateTime(`${mealDate} ${startTime}`, '/'),
    endTime: serverDateTime(`${endDate || mealDate} ${endTime}`, '/'),
  }
}

export function mealRulePayload(form: MealRuleForm) {
  const personal = !isGeneral(form)
  return {
    ...(form.id && { id: form.id }),
    activityId: form.activityId,
    name: form.mealName.trim(),
    mealType: form.mealType,
    ...servedFrom(form),
    venueLocation: form.venueLocation.trim(),
    distributionType: form.distributionType,
    issueTrigger: personal ? form.issueTrigger : 0,
    applyActivityChannelConfigId: (personal && form.applyActivityChannelConfigId) || null,
    needSign: personal ? form.needSign : 0,
    perUserCount: form.perUserCount,
    cooldownSeconds: secondsOf(form),
    totalCount: stockOf(form),
    unitPrice: priceOf(form.unitPrice),
    status: form.status,
    remark: form.remark.trim(),
  }
}

/** Two of one name may be meant: another day, or other guests */
export const sameMeal = ({
  name,
  startTime,
  endTime,
  applyActivityChannelConfigId: channel,
}: MealRulePayload) => JSON.stringify([name, startTime, endTime, channel])

/** The first thing that is wrong, or nothing, and what would be sent. */
export function validateMealRuleForm(form: MealRuleForm) {
  const payload = mealRulePayload(form)
  const touched = isTouched(form)
  const faults: [boolean, string][] = [
    [!payload.activityId, '缺少会议 ID'],
    [!payload.name, '请填写餐票名称'],
    [touched && !form.mealDate, '请选择用餐日期'],
    [touched && !(form.startTime && form.endTime), '请选择用餐开始与结束时间'],
    [touched && payload.endTime <= payload.startTime, '结束时间须晚于开始时间'],
    [!(payload.totalCount >= 0), '总库存须为大于等于 0 的整数'],
    [isGeneral(form) && !payload.totalCount, '通用票券请填写大于 0 的总库存'],
    [!(payload.unitPrice >= 0), '餐标单价不能为负数'],
  ]
  return { payload, error: firstProblem(faults) }
}

// ---------- The days of a conference ----------

interface MeetingDay {
  /** "2026-12-01" */
  date: string
  label: string
}

export const MOST_DAYS = 14
const monthAndDay = (date: string) => slashed(date.slice(5))

export function buildMeetingDays(start: string, end: string, today = formatDay()): MeetingDay[] {
  const first = splitDateTime(start).date
  if (!first) return [{ date: today, label: `今天 (${monthAndDay(today)})` }]
  const days = [numberedDay(1, first)]
  while (days.length < MOST_DAYS && days.at(-1)!.date < splitDateTime(end).date) days.push(dayAfter(days))
  return days
}

const numberedDay = (n: number, date: string) => ({ date, label: `Day${n} (${monthAndDay(date)})` })
export const dayAfter = (days: MeetingDay[]) => numberedDay(days.length + 1, addDays(days.at(-1)!.date, 1))

// ---------- Rules for many days ----------

export interface QuickMealPlan {
  activityId: string
  dates: string[]
  mealTypes: number[]
  venueLocation: string
  unitPrice: string
  issueTrigger: MealIssueTrigger
  applyActivityChannelConfigId: string
  needSign: number
}

export const planMany = (
  activityId: string,
  days: readonly { date: string }[],
  venueLocation: string,
): QuickMealPlan => ({
  activityId,
  venueLocation,
  dates: days.map(({ date }) => date),
  mealTypes: [2, 3],
  unitPrice: '0',
  issueTrigger: 1,
  applyActivityChannelConfigId: '',
  needSign: 1,
})

/** Some guest would get both: they are of one kind, served together, and not for different channels. */
function doubles(meal: MealRulePayload, other: MealTicketRule) {
  const [channel, otherChannel] = [meal, other].map((one) => one.applyActivityChannelConfigId)
  const time = (moment: string) => parseTime(moment) ?? NaN // unknown times overlap with none
  return (
    other.status === 1 &&
    !isGeneral(other) &&
    other.mealType === meal.mealType &&
    time(meal.startTime) < time(other.endTime) &&
    time(other.startTime) < time(meal.endTime) &&
    (!channel || !otherChannel || channel === otherChannel)
  )
}

export const quickPlanFault = ({ unitPrice }: QuickMealPlan) =>
  priceOf(unitPrice) >= 0 ? '' : '餐标单价须为大于等于 0 的金额'

/** A rule for each kind of meal on each day, in their order, and whether there is such a meal already. */
export function buildQuickMealRules(plan: QuickMealPlan, existing: MealTicketRule[]) {
  const { activityId, dates, mealTypes, ...same } = plan
  return dates.toSorted().flatMap((mealDate) =>
    mealTypes
      .toSorted((a, b) => a - b)
      .map((mealType) => {
        const form = newMealRuleForm(activityId, { ...same, mealDate, mealType })
        const payload = mealRulePayload({ ...form, ...same })
        const isThere = (rule: MealTicketRule) => rule.name.trim() === payload.name || doubles(payload, rule)
        return { payload, duplicate: existing.some(isThere) }
      }),
  )
}
