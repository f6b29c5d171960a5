import { twoDigits } from './number.ts'

/**
 * Dates travel as text in the phone's own time: "2026-05-12 09:30:00", in some families with slashes. `new Date(text)`
 * reads them differently from browser to browser, so everything goes through here.
 */
type DateText = string | null | undefined

/** "2026-05-12", today unless given */
export function formatDay(moment: Date | number = new Date(), separator: '-' | '/' = '-') {
  const day = new Date(moment)
  return [day.getFullYear(), twoDigits(day.getMonth() + 1), twoDigits(day.getDate())].join(separator)
}

/** "09:30:45", now unless given */
export function formatClock(moment: Date | number = new Date()) {
  const time = new Date(moment)
  return [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':')
}

const shape =
  /^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:[T\s]+(\d{1,2}):(\d{2})(?::(\d{2})(?:\.\d+)?)?\s*(Z|[+-]\d{2}:?\d{2})?)?$/i

/** Milliseconds since the epoch, out of a date-time text, seconds, milliseconds or a Date; null when unreadable. */
export function parseTime(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  if (value instanceof Date) return parseTime(value.getTime())
  const text = String(value ?? '').trim()
  if (/^\d{10,13}$/.test(text)) return Number(text) * (text.length === 10 ? 1000 : 1)
  const found = shape.exec(text)
  if (!found) return null
  const [year = 0, month = 1, day = 1, hour, minute, second] = found
    .slice(1, 7)
    .map((part) => Number(part ?? 0))
  const zone = found[7]
  if (!zone) return new Date(year, month - 1, day, hour, minute, second).getTime()
  const [, sign, hours, minutes] = /([+-])(\d{2}):?(\d{2})/.exec(zone) ?? ['', '+', '0', '0']
  const ahead = (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -1 : 1)
  return Date.UTC(year, month - 1, day, hour, minute, second) - ahead * 60_000
}

const plainShape = /^(\d{4})-(\d{1,2})-(\d{1,2})(?:\s+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/

/**
 * When something ends. Unlike `parseTime`, it takes a day alone to its last second, refuses days that don't exist
 * instead of counting on, and takes no notice of a zone.
 */
export function parseFlexibleDate(value: unknown): number | null {
  if (value instanceof Date) return parseFlexibleDate(value.getTime())
  if (typeof value === 'number') return Math.abs(value) <= 8.64e15 ? value : null
  const text = String(value ?? '').trim()
  if (/^\d{10,13}$/.test(text)) return Number(text) * (text.length === 10 ? 1000 : 1)
  const plain = text
    .replace('T', ' ')
    .replace(/\.\d+(Z|[+-]\d{2}:?\d{2})?$/, '')
    .replaceAll('/', '-')
  const found = plainShape.exec(plain)
  if (!found) return null
  const [year = 0, month = 0, day = 0] = found.slice(1, 4).map(Number)
  const [hour = 0, minute = 0, second = 0] = found[4]
    ? found.slice(4, 7).map((part) => Number(part ?? 0))
    : [23, 59, 59]
  const time = new Date(year, month - 1, day, hour, minute, second)
  const same = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()]
  return same.join() === [month, day, hour, minute, second].join() ? time.getTime() : null
}

/** "2026-05-12 09:30"; a date alone stays one; "-" for none */
export const formatDateTime = (value: DateText) =>
  String(value ?? '')
    .trim()
    .replace('T', ' ')
    .slice(0, 16) || '-'

/** "05/12 09:30"; empty for none */
export function formatShortDateTime(value: DateText): string {
  const text = formatDateTime(value)
  if (text === '-') return ''
  return text.length < 16 ? text : text.slice(5).replace('-', '/')
}

/** A conference's days: "05/12 09:00-17:30", "05/12 – 05/14", with the year where it isn't this one. */
export function formatDateRange(start: DateText, end?: DateText): string {
  const [from, to] = [formatDateTime(start), formatDateTime(end)]
  if (from === '-') return '待定日期'
  const [first, last] = [from, to].map((text) => text.slice(0, 10).replaceAll('-', '/')) as [string, string]
  const shown = first.startsWith(`${new Date().getFullYear()}/`) ? first.slice(5) : first
  if (to === '-') return shown
  if (first !== last) return `${shown} – ${last.startsWith(first.slice(0, 5)) ? last.slice(5) : last}`
  const [opens, closes] = [from.slice(11), to.slice(11)]
  return opens && closes && opens !== closes ? `${shown} ${opens}-${closes}` : shown
}

/** "09:30": the first time of day in a text; empty when it has none */
export function extractHourMinute(value: DateText): string {
  const [, hour, minute] = /(\d{1,2}):(\d{2})/.exec(String(value ?? '')) ?? []
  return hour ? `${twoDigits(hour)}:${minute}` : ''
}

/** The time of day some minutes later, or earlier, round midnight; "--:--" for none, and what is no time stays. */
export function shiftHourMinute(clock: string, minutes: number): string {
  if (!/^\d{1,2}:\d{2}$/.test(clock)) return clock || '--:--'
  const [hour = 0, minute = 0] = clock.split(':').map(Number)
  const total = (((hour * 60 + minute + minutes) % 1440) + 1440) % 1440
  return `${twoDigits(Math.floor(total / 60))}:${twoDigits(total % 60)}`
}

/** The first "HH:mm" in a text; without one the text itself */
export function extractClockTime(value: DateText): string {
  const text = String(value ?? '').trim()
  return /\d{2}:\d{2}/.exec(text)?.[0] ?? text
}

/** The date-time that a schedule edit sends: of a day and a time, or of a time that names its own day. */
export function composeDateTime(date: DateText, time: DateText): string {
  const text = String(time ?? '').trim()
  if (!text) return ''
  const whole = /^(\d{4}-\d{2}-\d{2})\s+(\d{2}:\d{2})(:\d{2})?$/.exec(text)
  if (whole) return `${whole[1]} ${whole[2]}${whole[3] ?? ':00'}`
  return `${
    String(date ?? '')
      .trim()
      .slice(0, 10) || formatDay()
  } ${extractClockTime(text)}:00`
}

/** What a form's date and time fields begin with: "2026-05-12" and "09:30", each empty when the text has none. */
export function splitDateTime(value: DateText) {
  const text = String(value ?? '').trim()
  const day = /^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?!\d)/.exec(text)
  return { date: day?.slice(1).map(twoDigits).join('-') ?? '', time: extractHourMinute(text) }
}

/** "2026/05/12 09:30:00": whole, with the separator that the family wants. Empty stays empty, the unreadable as it is. */
export function serverDateTime(value: DateText, separator: '-' | '/'): string {
  const text = String(value ?? '').trim()
  const moment = parseTime(text)
  return moment === null ? text : `${formatDay(moment, separator)} ${formatClock(moment)}`
}

/** The day some days later, or earlier: "2026-12-31" and 1 give "2027-01-01"; empty when there is no day. */
export function addDays(date: DateText, days: number): string {
  const moment = parseTime(splitDateTime(date).date)
  if (moment === null) return ''
  const day = new Date(moment)
  day.setDate(day.getDate() + days)
  return formatDay(day)
}
