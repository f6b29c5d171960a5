/*
 * Carries the pickup strategy from its stored record into an editable form and back into a
 * payload. Meeting points take the longest way: stored JSON in several shapes is read into flat
 * cards, and edited cards are grouped by hub and exit into JSON again. The loaded record is needed
 * once more when checking and sending, to tell whether the cards were touched and to return fields
 * the form doesn't know. `strategyFault` has to be asked before `strategyPayload`, which passes no
 * error on.
 */
import { isSame } from '@/components/formMerge.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { firstTextOf, isOne, isRecord, textOf, type Row } from '@/services/format/record.ts'

/** How the conference fetches its guests unless somebody says otherwise: as it is stored, edited and sent. */

export const windowOptions = [15, 30, 45, 60]
export const USUAL_WINDOW = 30
const ANY_EXIT = '默认'
export const ANY_HOTEL = '会议指定入住酒店'

/**
 * Both ends are allowed. NaN fails both comparisons, so an empty input counts as no window.
 */
const isWindow = (minutes: number) => minutes >= 10 && minutes <= 120
/** Undefined where the strategy has none that serves. */
export function windowOf(strategy: Row = {}): number | undefined {
  // A missing value becomes 0, which lies outside the range and so ends as undefined; the form
  // then starts with 30.
  const minutes = toNumberOr(strategy.clusterWindowMinutes, 0)
  return isWindow(minutes) ? Math.round(minutes) : undefined
}

// ---------- Meeting points ----------

export interface MeetingPoint {
  hubName: string
  terminalOrExit: string
  description: string
  /** What is stored beside the words, such as a position */
  more?: Row
}

export const newMeetingPoint = (fields: Partial<MeetingPoint> = {}): MeetingPoint => ({
  hubName: '',
  terminalOrExit: '',
  description: '',
  ...fields,
})

export const usualMeetingPoints: MeetingPoint[] = [
  {
    hubName: '云杉国际机场',
    terminalOrExit: 'T1',
    description: 'T1 到达层 3 号门内侧，会务接待台集合',
  },
  {
    hubName: '云杉国际机场',
    terminalOrExit: 'T2',
    description: 'T2 到达层 8 号门外，网约车上客区集合',
  },
  {
    hubName: '云杉南站',
    terminalOrExit: '北出站口',
    description: '北出站口左侧会务接待台，统一引导上车',
  },
]

/**
 * A nested value is shown as its JSON text, so that it can stand in a card; `storedAs` turns it
 * back.
 */
const wordsOf = (value: unknown) =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : textOf(value)
/** Words typed into a card, or what `wordsOf` has put there */
function storedAs(words: string): unknown {
  // Only objects and arrays are taken from the parsed text. Words such as "12" or "true" are valid
  // JSON as well, but must stay the text that was typed.
  try {
    const value: unknown = JSON.parse(words)
    return typeof value === 'object' && value !== null ? value : words
  } catch {
    return words
  }
}
/**
 * The whole record is kept in `more`, so that what stands beside `text` isn't lost when the card
 * is saved.
 */
const spotOf = (value: unknown): Pick<MeetingPoint, 'description' | 'more'> =>
  isRecord(value) && typeof value.text === 'string'
    ? { description: value.text.trim(), more: value }
    : { description: wordsOf(value) }

/**
 * Several field names are accepted for the same thing, and the first one with content wins. The
 * exit already has its default when entries are filtered, so only the hub and the words decide
 * whether one stays.
 */
const ofList = (list: unknown[]) =>
  list
    .filter(isRecord)
    .map((row) => ({
      hubName: firstTextOf(row, 'hubName', 'hub'),
      terminalOrExit: firstTextOf(row, 'terminalOrExit', 'terminal', 'exit') || ANY_EXIT,
      ...spotOf([row.description, row.pickupPoint, row.point].find(wordsOf)),
    }))
    .filter(({ hubName, description }) => hubName || description)

const ofHubs = (hubs: Row) =>
  Object.entries(hubs).flatMap(([name, exits]) => {
    const hubName = name.trim()
    if (!hubName) return []
    // A plain text instead of a record of exits means one meeting point for the whole hub.
    if (typeof exits === 'string') return { hubName, terminalOrExit: ANY_EXIT, description: exits.trim() }
    return Object.entries(isRecord(exits) ? exits : {}).map(([exit, value]) => ({
      hubName,
      terminalOrExit: exit.trim() || ANY_EXIT,
      ...spotOf(value),
    }))
  })

/** `warning`: what is stored doesn't fit into cards. */
export function readMeetingPoints(stored: unknown): { points: MeetingPoint[]; warning: string } {
  // Text is parsed first; a value that is already a list or record goes straight to the shape
  // checks.
  let value = stored
  if (typeof stored === 'string') {
    if (!stored.trim()) return { points: [], warning: '' }
    try {
      value = JSON.parse(stored)
    } catch {
      return { points: [], warning: '原枢纽会合点 JSON 格式无法解析，请使用下方卡片表单重新维护后保存' }
    }
  }
  if (Array.isArray(value)) return { points: ofList(value), warning: '' }
  if (isRecord(value)) return { points: ofHubs(value), warning: '' }
  // Nothing stored is normal and needs no warning, while a number or a bare text does.
  const isNothing = value === undefined || value === null
  return { points: [], warning: isNothing ? '' : '原会合点 JSON 结构不受支持，请重新用卡片录入' }
}

/** As they are stored, or what is wrong with them. */
export function buildPickupPointsJson(points: readonly MeetingPoint[]): { json: string; error: string } {
  // Cards of one hub share an inner map, wherever they stand in the list. The maps also reveal
  // duplicates before a later card could overwrite an earlier one.
  const hubs = new Map<string, Map<string, unknown>>()
  for (const [n, point] of points.entries()) {
    const [hub, exit] = [point.hubName.trim(), point.terminalOrExit.trim()]
    const words = point.description.trim()
    const failed = (error: string) => ({ json: '', error })
    // A wholly blank card is ignored but keeps its place in the count, so the numbers in the
    // messages match the cards.
    if (!hub && !exit && !words) continue
    if (!hub) return failed(`第 ${n + 1} 条会合点请填写交通枢纽名称（如云杉国际机场）`)
    if (!words) return failed(`第 ${n + 1} 条会合点「${hub}」请填写具体会合点描述`)
    const exits = hubs.get(hub) ?? new Map<string, unknown>()
    // The default is filled in before the duplicate check, so an empty exit clashes with one that
    // is named "默认".
    const name = exit || ANY_EXIT
    if (exits.has(name)) return failed(`会合点重复：「${hub} - ${name}」出现多次，请合并或区分航站楼/出站口`)
    // `text` has to come after the spread, or the old words in `more` would win. {text: "门口",
    // position: [1, 2]} edited to "门内" keeps its position.
    hubs.set(hub, exits.set(name, point.more ? { ...point.more, text: words } : storedAs(words)))
  }
  const stored = Object.fromEntries([...hubs].map(([hub, exits]) => [hub, Object.fromEntries(exits)]))
  // No cards give an empty text, not "{}".
  return { json: hubs.size ? JSON.stringify(stored, null, 2) : '', error: '' }
}

// ---------- The strategy ----------

export type StrategyForm = ReturnType<typeof toStrategyForm>

/** Without a record, what a conference begins with. */
export const toStrategyForm = (row: Row = {}) => ({
  defaultHotelId: normalizeId(row.defaultHotelId),
  defaultHotelName: 'defaultHotelName' in row ? textOf(row.defaultHotelName) : ANY_HOTEL,
  vipPrivateCarEnabled: isOne(row.vipPrivateCarEnabled, 1),
  autoNotifyDriver: isOne(row.autoNotifyDriver, 1),
  autoNotifyGuest: isOne(row.autoNotifyGuest, 1),
  clusterWindow: String(windowOf(row) ?? USUAL_WINDOW),
  points: readMeetingPoints(row.pickupPointsJson).points,
})

/**
 * Shared by the check and the payload, so the number that was checked is the number that is sent.
 */
const minutesOf = ({ clusterWindow }: StrategyForm) => parseInt(clusterWindow, 10)

/** Until a card is touched, what is stored stays, readable or not: the cards can't hold all of it. */
export function meetingPointsOf({ points }: StrategyForm, { pickupPointsJson = '' }: Row = {}) {
  // The stored value is read again and compared with the cards. Unreadable JSON gives no cards, so
  // an empty form leaves it as it is, and the first filled card replaces it.
  const isUntouched = isSame(points, readMeetingPoints(pickupPointsJson).points)
  return isUntouched ? { json: pickupPointsJson, error: '' } : buildPickupPointsJson(points)
}

/**
 * One message at a time: the meeting points are looked at only once the window is in range.
 */
export const strategyFault = (form: StrategyForm, loaded?: Row) =>
  isWindow(minutesOf(form)) ? meetingPointsOf(form, loaded).error : '聚类时间窗口须为 10 ~ 120 分钟的整数'

/** `loaded`: the strategy as the backend sent it; unknown fields go back unchanged. */
export function strategyPayload(form: StrategyForm, activityId: string, loaded: Row = {}) {
  // The id is taken out so that it goes back only in its normalized form, and a new strategy has
  // none. The other loaded fields are spread first, which lets the form's values override them.
  const { id, ...others } = loaded
  return {
    ...others,
    ...(normalizeId(id) && { id: normalizeId(id) }),
    activityId,
    defaultHotelId: form.defaultHotelId || null,
    defaultHotelName: form.defaultHotelName.trim() || ANY_HOTEL,
    vipPrivateCarEnabled: Number(form.vipPrivateCarEnabled),
    autoNotifyDriver: Number(form.autoNotifyDriver),
    autoNotifyGuest: Number(form.autoNotifyGuest),
    clusterWindowMinutes: minutesOf(form),
    pickupPointsJson: meetingPointsOf(form, loaded).json,
  }
}
