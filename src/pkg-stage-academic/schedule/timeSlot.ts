import {
  addDays,
  composeDateTime,
  parseTime,
  shiftHourMinute,
  splitDateTime,
} from '@/services/format/date.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { clockMinutes, toShortDate } from './agenda.ts'

/** When a topic or an item takes place, as forms hold it; each text may be empty. */
export interface TimeSlot {
  /** "2025-05-01" */
  dateStr: string
  /** Only where it ends on another day */
  endDate: string
  /** "09:30" */
  startTime: string
  endTime: string
}

export function slotOf({ startTime, endTime }: Row): TimeSlot {
  const [start, end] = [splitDateTime(textOf(startTime)), splitDateTime(textOf(endTime))]
  const dateStr = start.date || end.date
  return { dateStr, endDate: end.date === dateStr ? '' : end.date, startTime: start.time, endTime: end.time }
}

/** What is sent. Start and end go back as they came, each unless its day or time was changed. */
export function timesOf({ dateStr, endDate, startTime, endTime }: TimeSlot, sent?: Row) {
  const was: Partial<TimeSlot> = sent ? slotOf(sent) : {}
  const stays = was.dateStr === dateStr
  const startStays = stays && was.startTime === startTime
  const endStays = stays && was.endDate === endDate && was.endTime === endTime
  return {
    startTime: startStays ? sent?.startTime : composeDateTime(dateStr, startTime),
    endTime: endStays ? sent?.endTime : composeDateTime(endDate || dateStr, endTime),
  }
}

/** The first thing that is wrong with it; a stored one that nobody touched passes. */
export function slotFault(slot: TimeSlot, sent?: Row): string {
  const before = sent && Object.entries(slotOf(sent))
  if (before?.every(([name, text]) => slot[name as keyof TimeSlot] === text)) return ''
  const { dateStr, endDate, startTime, endTime } = slot
  if (!dateStr) return '请选择有效日期'
  if (!startTime) return '请选择开始时间'
  const endsEarly = endTime && `${endDate || dateStr} ${endTime}` < `${dateStr} ${startTime}`
  return endsEarly ? '结束时间不能早于开始时间' : ''
}

/** What ends on another day still lasts as long. */
export function moveToDay(slot: TimeSlot, day: string) {
  const [from, to] = [parseTime(slot.dateStr), parseTime(day)]
  const days = from && to && Math.round((to - from) / 86_400_000)
  slot.endDate = slot.endDate && days !== null ? addDays(slot.endDate, days) : ''
  slot.dateStr = day
}

/** Ends so many minutes after its start, at the latest with the day. */
export function setLength(slot: TimeSlot, minutes: number) {
  slot.endDate = ''
  slot.endTime = endAfter(slot.startTime, minutes)
}
export const endAfter = (start: string, minutes: number) =>
  clockMinutes(start) + minutes < 1440 ? shiftHourMinute(start, minutes) : '23:59'

/** "05-01 09:00-09:20"; empty where nothing is decided */
export function slotText({ dateStr, endDate, startTime, endTime }: TimeSlot): string {
  const until = [endDate && toShortDate(endDate), endTime].filter(Boolean).join(' ')
  return startTime ? `${toShortDate(dateStr)} ${startTime}${until && `-${until}`}` : ''
}
