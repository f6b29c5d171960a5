/*
 * Makes one list of agenda tasks out of either shape of reply: a plain array, or an object with a
 * list for each role. `toAcademicTasks` tells the shapes apart and gives `toTask` the key, role
 * and tone, while `toTask` works out day, hours and sort key from the row itself. Only the object
 * shape is sorted.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { extractClockTime, formatDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { twoDigits } from '@/services/format/number.ts'
import { firstTextOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** What an expert does in the agenda. */
export type AcademicTaskItem = ReturnType<typeof toTask>

/** The lists of a reply that sorts by role */
const academicTaskRoles: [list: string, label: string, tone: Tone][] = [
  ['schedule', '讲者', 'ok'],
  ['scheduleSpeaker', '主持', 'info'],
  ['scheduleDiscuss', '讨论', 'warn'],
  ['topic', '专场嘉宾', 'ok'],
  ['topicSpeaker', '专场主持', 'info'],
  ['topicDiscuss', '专场讨论', 'warn'],
]

/**
 * Not anchored, so it finds a date inside a longer text. Without the `g` flag it keeps no position
 * between calls and can be shared.
 */
const dayIn = /(\d{4})[-/](\d{1,2})[-/](\d{1,2})/

function timeRange({ startTime, endTime }: Row, time: string): string {
  const clocks = [startTime, endTime].map((time) => extractClockTime(textOf(time)))
  // One known clock is enough: a start of 09:00 without an end gives "09:00 - --:--".
  if (clocks.some(Boolean)) return clocks.map((clock) => clock || '--:--').join(' - ')
  // Without any clock the whole `time` is formatted; an empty one stays empty, and `toTask` puts
  // its own words there.
  return time && formatDateTime(time)
}

/**
 * Month and day are padded so that comparing texts also compares dates: "2026/1/5 09:00" gets the
 * sort key "2026-01-05 09:00" and the day "01-05". Unpadded, October would sort before February.
 */
function toTask(row: Row, key: string, role: string, tone: Tone) {
  const time = firstTextOf(row, 'startTime', 'date', 'activityDate')
  const [, year, month, day] = dayIn.exec(time) ?? []
  return {
    key,
    role,
    tone,
    /** "10-18" */
    day: year ? `${twoDigits(month)}-${twoDigits(day)}` : '',
    /** Undated ones come last */
    sortKey: time.replace(dayIn, `${year}-${twoDigits(month)}-${twoDigits(day)}`) || '9999',
    time: timeRange(row, time) || '时间待定',
    place: firstTextOf(row, 'placeName', 'placeActivityName', 'hallName') || '主会场',
    topic: firstTextOf(row, 'topicName', 'placeTopicName'),
    title: firstTextOf(row, 'name', 'title', 'topicName', 'placeTopicName') || '未命名学术任务',
  }
}

/** A list keeps its order; lists by role are merged, the earliest first. */
export function toAcademicTasks(tasks: unknown): AcademicTaskItem[] {
  // The position stands in where a row has no id. Callers put the list's name in front, so the
  // same id in two lists gives two keys.
  const keyOf = (row: Row, n: number) => normalizeId(row.id) || n
  if (Array.isArray(tasks))
    return rowsOf(tasks).map((row, n) =>
      toTask(row, `flat_${keyOf(row, n)}`, firstTextOf(row, 'roleLabel', 'role') || '学术任务', 'info'),
    )
  const lists = Object(tasks) as Row
  // `flatMap` makes a new array, so sorting leaves the reply untouched. The sort is stable: equal
  // sort keys stay in the order of `academicTaskRoles`.
  return academicTaskRoles
    .flatMap(([list, label, tone]) =>
      rowsOf(lists[list]).map((row, n) => toTask(row, `${list}_${keyOf(row, n)}`, label, tone)),
    )
    .sort((a, b) => a.sortKey.localeCompare(b.sortKey))
}
