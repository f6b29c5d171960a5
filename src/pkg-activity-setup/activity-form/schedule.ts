import { addDays, formatDay, parseFlexibleDate, parseTime, splitDateTime } from '@/services/format/date.ts'
import { round } from '@/services/format/number.ts'
import { firstProblem } from '@/services/format/words.ts'

/** When a conference begins and ends: "2026-04-17 08:00", or as the backend sent it */
export interface Schedule {
  startTime: string
  endTime: string
}

export function defaultActivitySchedule(): Schedule {
  const tomorrow = addDays(formatDay(), 1)
  return { startTime: `${tomorrow} 08:00`, endTime: `${tomorrow} 18:00` }
}

/** `error` is the first thing that is wrong; empty when nothing is. */
export function checkActivitySchedule({ startTime, endTime }: Schedule) {
  const [from, to] = [parseTime(startTime), parseFlexibleDate(endTime)]
  const problems: [unknown, string][] = [
    [!startTime, '请选择会议开始日期与时间'],
    [!endTime, '请选择会议结束日期与时间'],
    [from === null, '开始时间格式无效，请重新选择'],
    [to === null, '结束时间格式无效，请重新选择'],
    [to! <= from!, '结束时间必须晚于开始时间'],
  ]
  const error = firstProblem(problems)
  return { error, durationHours: error ? 0 : round((to! - from!) / 3_600_000, 1) }
}

/** "共 1.5 小时", "共 1 天 12 小时", "共 2 天" */
export function formatScheduleDuration(hours: number): string {
  const days = Math.floor(hours / 24)
  const rest = round(hours - days * 24, 1)
  return ['共', days && `${days} 天`, rest && `${rest} 小时`].filter(Boolean).join(' ')
}

/** A conference that begins later than it ended before ends on its first day, at the same time. */
export function withStart({ endTime }: Schedule, startTime: string): Schedule {
  const [first, last] = [splitDateTime(startTime).date, splitDateTime(endTime)]
  return { startTime, endTime: last.date && last.date < first ? `${first} ${last.time}` : endTime }
}
