import { extractHourMinute, splitDateTime } from '@/services/format/date.ts'
import { firstId, normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, firstText, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { rolesOf, type AgendaRole, type RoleIds } from '../experts/roles.ts'

/** The agenda as the page shows it: topics in halls, and in each topic its talks, here called schedule items. */

/** Of an item without a start: it comes after all others of its day */
export const NO_START = '99:99'

/** "2025-05-01", wherever it stands in a text or one of the ways in which the backend writes a day */
export function toScheduleDate(value: unknown): string {
  const { realDate, date, activityDate, dateStr, value: plain } = Object(value)
  const text = typeof value === 'string' ? value : (realDate ?? date ?? activityDate ?? dateStr ?? plain)
  return splitDateTime(/\d{4}[-/.]\d.*/.exec(textOf(text))?.[0]).date
}
const firstDay = (...values: unknown[]) => values.map(toScheduleDate).find(Boolean) ?? ''

/** "09:05"; words in place of a time stay */
const toClockHHmm = (value: unknown) => extractHourMinute(textOf(value)) || textOf(value)

/** "05-01" */
export const toShortDate = (day: string) => toScheduleDate(day).slice(5) || day

/** Minutes of the day; -1 for what is no time */
export function clockMinutes(clock: string): number {
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(clock) ?? []
  return hours ? Number(hours) * 60 + Number(minutes) : -1
}

// ---------- People ----------

const confirmMarks: Record<number, { statusText: string; statusClass: string }> = {
  0: { statusText: '待', statusClass: 'due' },
  1: { statusText: '✓', statusClass: 'good' },
  2: { statusText: '✕', statusClass: 'bad' },
}

/** Whether an expert has said yes; no mark where nobody was asked. */
function toConfirmMark(status: unknown) {
  const known = textOf(status) !== '' && !Number.isNaN(Number(status))
  return known ? (confirmMarks[Number(status)] ?? confirmMarks[0]!) : { statusText: '', statusClass: '' }
}

const idOfMember = ({ activityGuestId, guestId, id }: Row) => normalizeId(activityGuestId ?? guestId ?? id)

/** Everybody once: by id, or by name where somebody is no more than a name. */
function normalizeRoleMembers(list: unknown) {
  const members = new Map<string, { id: string; name: string; statusText: string; statusClass: string }>()
  for (const entry of rowsOf(list) as unknown[]) {
    const row: Row = typeof entry === 'string' ? { name: entry } : Object(entry)
    const id = idOfMember(row)
    const name = firstText(row.name, row.guestName)
    if (name && !members.has(id || name))
      members.set(id || name, { id, name, ...toConfirmMark(row.confirmStatus) })
  }
  return [...members.values()]
}

/** The ids in a list of people, or of their ids. */
const normalizeRoleIds = (list: unknown) => [
  ...new Set(
    (rowsOf(list) as unknown[])
      .map((entry) => (typeof entry === 'object' && entry ? idOfMember(entry as Row) : normalizeId(entry)))
      .filter(Boolean),
  ),
]

const peopleOf = (row: Row, of: AgendaRole['of']) =>
  rolesOf(of).map(({ label, members: [first, second] }) => ({
    label,
    members: normalizeRoleMembers(row[first] ?? row[second]),
  }))

/** Who does what in a whole record. A list that a stored one lacks stays absent: sent empty, it would dismiss people. */
export const roleIdsOf = <Of extends AgendaRole['of']>(row: Row, of: Of) =>
  Object.fromEntries(
    rolesOf(of).map(({ key, members: [first, second] }) => {
      const list = row[`${key}Ids`] ?? row[first] ?? row[second]
      return [`${key}Ids`, list || !row.id ? normalizeRoleIds(list) : undefined]
    }),
  ) as RoleIds<Of>

// ---------- Items and topics ----------

interface Placed {
  id: string
  dateStr: string
  startHHmm: string
  orderBy: number
}

const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

/** By day and start; what has neither comes last. */
export const sortScheduleItems = <Entry extends Placed>(items: readonly Entry[]) =>
  items.toSorted(
    (a, b) =>
      byText(a.dateStr || '9999', b.dateStr || '9999') ||
      byText(a.startHHmm, b.startHHmm) ||
      a.orderBy - b.orderBy ||
      byText(a.id, b.id),
  )

/** The topic that holds an item says what the item doesn't say itself. */
type Holder = Record<'id' | 'name' | 'placeId' | 'placeName' | 'dateStr', string>

export type ScheduleItem = ReturnType<typeof normalizeScheduleItem>

export function normalizeScheduleItem(row: Row, topic?: Holder) {
  const { startTime, endTime, activityDate, dateStr } = row
  const people = peopleOf(row, 'schedule')
  return {
    id: normalizeId(row.id),
    name: firstText(row.name, row.title) || '未命名讲题',
    placeId: firstId(row.placeId, row.placeActivityId, topic?.placeId),
    placeName: firstText(row.placeName, topic?.placeName),
    topicId: firstId(row.topicId, row.placeActivityTopicId, topic?.id),
    topicName: firstText(row.topicName, row.placeTopicName, topic?.name),
    dateStr: firstDay(startTime, activityDate, dateStr, endTime, topic?.dateStr),
    startHHmm: toClockHHmm(startTime) || NO_START,
    endHHmm: toClockHHmm(endTime),
    orderBy: toNumberOr(row.orderBy, 0),
    /** "讲", "主" or "讨" before each name */
    people: people.flatMap(({ label, members }) => members.map((member) => ({ ...member, as: label[0] }))),
    /** Only where the item has no people */
    fallbackSpeakers: firstText(row.speakerNames, row.guestNames),
  }
}

export type ScheduleTopic = ReturnType<typeof normalizeTopic>

export function normalizeTopic(row: Row) {
  const { startTime, endTime, activityDate } = row
  const own = {
    id: normalizeId(row.id),
    name: textOf(row.name) || '未命名专题',
    placeId: firstId(row.placeId, row.placeActivityId),
    placeName: textOf(row.placeName),
    dateStr: firstDay(startTime, activityDate, endTime),
  }
  const items = row.placeActivityTopicScheduleEntities ?? row.schedules
  const schedules = sortScheduleItems(rowsOf(items).map((item) => normalizeScheduleItem(item, own)))
  const first = schedules[0]?.startHHmm
  const start = toClockHHmm(startTime) || (first === NO_START ? '' : first) || ''
  const end = toClockHHmm(endTime) || schedules.at(-1)?.endHHmm || ''
  const dateStr = own.dateStr || schedules.find((item) => item.dateStr)?.dateStr || ''
  const lastDay = toScheduleDate(endTime)
  const until = lastDay && lastDay !== dateStr ? `${toShortDate(lastDay)} ${end}` : end
  return {
    ...own,
    dateStr,
    startHHmm: start || NO_START,
    endHHmm: end,
    timeRange: start && end ? `${start}-${until}` : start,
    orderBy: toNumberOr(row.orderBy, 0),
    roles: peopleOf(row, 'topic')
      .filter(({ members }) => members.length > 0)
      .map(({ label, members }) => ({ label, names: members.map(({ name }) => name) })),
    schedules,
  }
}

// ---------- The days of a conference ----------

interface ScheduleDateOption {
  dateStr: string
  label: string
}

/** The day's own name, else "5月1日" */
export function scheduleDateLabel(entry: unknown, dateStr: string): string {
  const { textDate, name } = Object(entry)
  const [, month, day] = dateStr.split('-').map(Number)
  return firstText(textDate, name) || (day ? `${month}月${day}日` : dateStr)
}

/** Each day once, in the server's order. */
export function toScheduleDays(entries: unknown): ScheduleDateOption[] {
  const days = new Map<string, string>()
  for (const entry of rowsOf(entries) as unknown[]) {
    const dateStr = toScheduleDate(entry)
    if (dateStr && !days.has(dateStr)) days.set(dateStr, scheduleDateLabel(entry, dateStr))
  }
  return [...days].map(([dateStr, label]) => ({ dateStr, label }))
}

// ---------- What an expert has to do ----------

/** The day and its time; once, where the time names its day */
function expertTaskTimeText(taskDate: string, taskTime: string): string {
  return taskTime && !taskTime.includes(taskDate) ? `${taskDate} ${taskTime}` : taskTime || taskDate
}

/** Some servers repeat the role in place of a title. */
function expertTaskTitle(row: Row): string {
  const { speechTopic, scheduleName, topicName, role } = textsOf(
    row,
    'speechTopic',
    'scheduleName',
    'topicName',
    'role',
  )
  const title = [speechTopic, scheduleName].find((text) => text && text !== role)
  return title || topicName || speechTopic || role || '排期任务'
}

export type ExpertScheduleTask = ReturnType<typeof toExpertTask>

function toExpertTask(row: Row) {
  const { taskDate, taskTime, ...texts } = textsOf(
    row,
    'taskDate',
    'taskTime',
    'placeName',
    'topicName',
    'role',
    'conflictReason',
  )
  const startHHmm = extractHourMinute(textOf(row.startTime))
  return {
    ...texts,
    scheduleId: normalizeId(row.scheduleId),
    title: expertTaskTitle(row),
    startHHmm,
    endHHmm: extractHourMinute(textOf(row.endTime)),
    /** The day, and the time where no clock tells it */
    when: startHHmm
      ? firstText(taskDate, toScheduleDate(row.startTime))
      : expertTaskTimeText(taskDate, taskTime),
    conflict: row.conflict === true,
  }
}

export type ExpertScheduleView = ReturnType<typeof normalizeExpertTasks>

export function normalizeExpertTasks(row: Row) {
  const taskList = rowsOf(row.taskList).map(toExpertTask)
  return {
    ...textsOf(row, 'unit', 'taskDates', 'placeNames'),
    activityGuestId: normalizeId(row.activityGuestId),
    name: textOf(row.name) || '未命名专家',
    taskCount: countOf(row.taskCount, taskList.length),
    conflictCount: countOf(row.conflictCount),
    taskList,
  }
}
