import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { percentOf, readNumber, round, toNumberOr } from '@/services/format/number.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'

/** How long people have watched, and whether that is long enough. All times are seconds. */

export const HOUR = 3600
const LONGEST = 30 * 24 * HOUR

export const hourThresholdChips = [
  { value: 0, label: '不限' },
  { value: HOUR / 2, label: '0.5h' },
  ...[1, 2, 4, 6, 8].map((hours) => ({ value: hours * HOUR, label: `${hours}h` })),
]

/** "1分30秒", "2分钟", "1小时30分" */
export function formatDurationText(value: number): string {
  const seconds = Math.max(0, Math.round(value)) || 0
  const [hours, minutes, rest] = [Math.floor(seconds / HOUR), Math.floor(seconds / 60) % 60, seconds % 60]
  if (seconds < 60) return `${seconds}秒`
  if (hours) return `${hours}小时${minutes ? `${minutes}分` : ''}`
  return rest ? `${minutes}分${rest}秒` : `${minutes}分钟`
}

/** "1.5h", "45秒", "30分": where there is little room */
export function formatHoursCompact(value: number): string {
  const seconds = Math.max(0, Math.round(value)) || 0
  if (seconds < 60) return seconds ? `${seconds}秒` : '0分'
  if (seconds < HOUR) return `${Math.round(seconds / 60)}分`
  return `${round(seconds / HOUR, seconds < 100 * HOUR ? 1 : 0)}h`
}

/** Whether somebody has watched for long enough */
export const standings = {
  qualified: { label: '已达标', tone: 'ok' },
  unqualified: { label: '未达标', tone: 'danger' },
} as const satisfies Record<string, Lamp>

/** Nobody is qualified where nothing is required. */
export function hourProgress(watched: number, required: number) {
  const qualified = required > 0 && Math.round(watched) >= Math.round(required)
  return {
    qualified,
    percent: percentOf(Math.round(watched), Math.round(required)),
    missing: Math.max(0, required - watched),
  }
}

/** A line as it is typed; 0 for what is none */
export function readThreshold(text: string, unit: 'hour' | 'minute'): number {
  const typed = readNumber(text) ?? 0
  return typed > 0 ? Math.min(LONGEST, Math.round(typed * (unit === 'hour' ? HOUR : 60))) : 0
}

// ---------- Whom somebody looks for ----------

const institution =
  /医院|大学|学院|中心|学会|协会|公司|有限|研究|科室|部门|卫生|疾控|医学|集团|诊所|药业|门诊|社区|妇幼|中医/

/** The server finds numbers and names; units are matched on the device. */
export function classifyHourLogKeyword(keyword: string): {
  mobile?: string
  contact?: string
  unit?: string
} {
  const text = keyword.trim()
  if (!text) return {}
  if (/^\d{3,}$/.test(text)) return { mobile: text }
  return institution.test(text) ? { unit: text } : { contact: text }
}

// ---------- Records ----------

export type HourLogLearner = ReturnType<typeof toHourLogLearner>

/** `place`: where it stands in the ledger, for entries without an id */
export const toHourLogLearner = (row: Row, place = '') => {
  const id = normalizeId(row.activityUserId) || normalizeId(row.id)
  return {
    row,
    ...textsOf(row, 'contact', 'mobile', 'unit', 'channelSource', 'placeNames'),
    ...textsOf(row, 'firstWatchTime', 'lastWatchTime'),
    /** Empty: nothing can be asked about them */
    id,
    key: id || `u_${place}`,
    seconds: countOf(row.totalSeconds),
    /** The server's own words for it */
    time: textOf(row.totalWatchTime) || formatDurationText(countOf(row.totalSeconds)),
    mockSeconds: countOf(row.mockSeconds),
    flows: countOf(row.flowCount),
  }
}

/** Figures of the detail lie over the ledger's entry: they may come without a name. */
export function withSummary({ row, id, key }: HourLogLearner, summary: Row = {}): HourLogLearner {
  const told = Object.fromEntries(Object.entries(summary).filter(([, value]) => textOf(value)))
  // The ledger's words for the time are those of its own figure
  const words = 'totalSeconds' in told ? { totalWatchTime: '' } : {}
  return { ...toHourLogLearner({ ...row, ...words, ...told }), id, key }
}

export const matchesLearner = ({ contact, mobile, unit, placeNames }: HourLogLearner, text: string) =>
  finds(text, contact, mobile, unit, placeNames)

export type HourLogMetrics = ReturnType<typeof normalizeHourLogMetrics>

/** `required`: the line, where the server names none */
export function normalizeHourLogMetrics(row: Row, required = 0) {
  const [viewers, seconds] = [countOf(row.viewerCount), countOf(row.totalSeconds)]
  const line = countOf(row.requiredSeconds, required)
  const qualified = line ? countOf(row.qualifiedCount) : 0
  const sent = toNumberOr(row.qualifiedRate, -1)
  const rate = sent >= 0 ? Math.min(100, sent) : percentOf(qualified, viewers, 1)
  return {
    viewers,
    seconds,
    qualified,
    flows: countOf(row.flowCount),
    average: countOf(row.avgSeconds, viewers ? Math.floor(seconds / viewers) : 0),
    qualifiedRate: line && viewers ? rate : 0,
    mockSeconds: countOf(row.mockSeconds),
    mockViewers: countOf(row.mockViewerCount),
  }
}

/** The first six halls that anybody watched; one alone compares with nothing. */
export function hallBarsOf(rows: readonly Row[]) {
  const halls = rows
    .map((row) => ({
      name: textOf(row.placeName) || '未命名会场',
      viewers: countOf(row.viewerCount),
      seconds: countOf(row.totalSeconds),
    }))
    .filter(({ viewers, seconds }) => viewers || seconds)
    .slice(0, 6)
  const most = Math.max(1, ...halls.map(({ seconds }) => seconds))
  return halls.length < 2
    ? []
    : halls.map((hall) => ({ ...hall, percent: Math.max(8, Math.round((100 * hall.seconds) / most)) }))
}

// ---------- One learner's flows ----------

export type HourLogFlow = ReturnType<typeof toHourLogFlow>

export const toHourLogFlow = (row: Row) => ({
  ...textsOf(row, 'placeName', 'createOn', 'device', 'ipAddr'),
  placeId: normalizeId(row.placeId),
  count: countOf(row.count),
  nowCount: countOf(row.nowCount),
  mock: Number(row.dataSource) === 1,
})

/** What each hall has credited, the largest first. */
export function subtotalsOf(flows: readonly HourLogFlow[]) {
  const halls = new Map<
    string,
    { id: string; name: string; flows: number; seconds: number; mock: number; from: string; to: string }
  >()
  for (const { placeId, placeName, count, mock, createOn } of flows) {
    const name = placeName || (placeId ? `会场 #${placeId}` : '未指定会场')
    const hall = halls.get(placeId) ?? {
      id: placeId,
      name,
      flows: 0,
      seconds: 0,
      mock: 0,
      from: createOn,
      to: createOn,
    }
    const seconds = Math.round(count)
    hall.flows += 1
    hall.seconds += seconds
    if (mock) hall.mock += seconds
    if (createOn && (!hall.from || createOn < hall.from)) hall.from = createOn
    if (createOn > hall.to) hall.to = createOn
    halls.set(placeId, hall)
  }
  return [...halls.values()].sort((a, b) => b.seconds - a.seconds)
}
