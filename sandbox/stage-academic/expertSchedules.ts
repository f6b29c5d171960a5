/*
 * Works out what each expert has to do at an activity and serves it by three GET routes: a page of
 * experts, a summary of counts and an export with a row for each task. tasksIn walks the topics
 * and then the talks of the agenda and gathers tasks by expert id. scheduleOf turns one expert's
 * tasks into a row with conflicts, days and places. Nothing is stored here, so each request
 * computes the rows anew from the current agenda and experts.
 */
import { csv, inPlace, ofTalks, placeName, sameId, talks, topicOf, topics, type Ids } from './agenda.ts'
import { on, paged } from '../core.ts'
import { experts, type Expert } from './experts.ts'
import { finds } from '../keep.ts'

/** The agendas expert by expert: what each has to do, and who is due at two places at once. */
export interface Task {
  placeId: string | number
  placeName: string
  topicId: string | number
  topicName: string
  scheduleId?: number
  scheduleName?: string
  role: string
  startTime: string
  endTime: string
}

const topicRoles = { topicSpeakerIds: '主席', topicGuestIds: '主持', topicDiscussIds: '讨论' } as const
/**
 * The labels don't run parallel to the field names: 主持 goes to a topic's guests but to a talk's
 * speakers.
 */
const talkRoles = {
  scheduleGuestIds: '讲者',
  scheduleSpeakerIds: '主持',
  scheduleDiscussIds: '讨论',
} as const

/** Everybody's tasks, by expert */
export function tasksIn(activityId: string) {
  const tasks = new Map<string, Task[]>()
  const give = (ids: Ids, task: Task) => {
    // Ids become strings as keys, so 7 and "7" share one list. Everybody in ids gets the same task
    // object, so copy it before changing it, as scheduleOf does.
    for (const id of ids) tasks.set(String(id), [...(tasks.get(String(id)) ?? []), task])
  }
  for (const topic of inPlace(topics.value, { activityId })) {
    const { id: topicId, name: topicName, placeId, startTime, endTime } = topic
    const where = { placeId, placeName: placeName(activityId, placeId), topicId, topicName }
    for (const [list, role] of Object.entries(topicRoles))
      give(topic[list as keyof typeof topicRoles], { ...where, role, startTime, endTime })
  }
  for (const talk of inPlace(talks.value, { activityId })) {
    const { id: scheduleId, name: scheduleName, placeId, startTime, endTime } = talk
    const topic = topicOf(talk)
    const where = { placeId, placeName: placeName(activityId, placeId), topicId: talk.placeActivityTopicId }
    // With empty strings for missing times, scheduleOf can still slice them, and a talk that has
    // neither time collides with nothing.
    const when = { startTime: startTime ?? '', endTime: endTime ?? '' }
    for (const [list, role] of Object.entries(talkRoles))
      give(talk[list as keyof typeof talkRoles], {
        ...where,
        topicName: topic?.name ?? '',
        scheduleId,
        scheduleName,
        role,
        ...when,
      })
  }
  return tasks
}

/** Who chairs a topic also speaks in it without leaving the room. */
const collide = (a: Task, b: Task) =>
  !sameId(a.topicId, b.topicId) && !!a.startTime && a.startTime < b.endTime && b.startTime < a.endTime

function scheduleOf(expert: Expert, own: Task[]) {
  const { id: activityGuestId, name, unit, mobile } = expert
  const taskList = own.map((task) => {
    // The first overlapping task alone gives the reason. Tasks of the same topic don't count, nor
    // do tasks that merely touch: 09:00-10:00 and 10:00-11:00 pass, because collide compares
    // strictly.
    const other = own.find((one) => one !== task && collide(task, one))
    return {
      ...task,
      activityGuestId,
      name,
      unit,
      mobile,
      speechTopic: task.scheduleName,
      taskDate: task.startTime.slice(0, 10),
      taskTime: task.startTime && `${task.startTime.slice(11, 16)}-${task.endTime.slice(11, 16)}`,
      conflict: !!other,
      conflictReason: other && `与「${other.scheduleName ?? other.topicName}」时间重叠`,
    }
  })
  // A task without a start has an empty day, which the count and the joined texts below leave out.
  // sameDayTaskCount counts repeats: three tasks on one day and one on another give 2.
  const days = taskList.map(({ taskDate }) => taskDate)
  const each = (texts: string[]) => [...new Set(texts)].filter(Boolean).join('、')
  return {
    activityGuestId,
    name,
    unit,
    mobile,
    taskList,
    taskCount: own.length,
    conflictCount: taskList.filter(({ conflict }) => conflict).length,
    sameDayTaskCount: days.filter((day, n) => day && days.indexOf(day) !== n).length,
    placeNames: each(taskList.map((task) => task.placeName)),
    topicNames: each(taskList.map(({ topicName }) => topicName)),
    taskDates: each(days),
  }
}

const schedulesIn = (activityId = '') => {
  const tasks = tasksIn(activityId)
  // Experts without tasks stay in with an empty list; the summary's total needs them.
  return experts.value
    .filter((expert) => expert.activityId === activityId)
    .map((expert) => scheduleOf(expert, tasks.get(String(expert.id)) ?? []))
}

type Schedule = ReturnType<typeof scheduleOf>
/**
 * Here "all" means everybody with at least one task, not everybody invited. Page and summary share
 * these tests, so their numbers agree.
 */
const conflictTypes: Record<string, (schedule: Schedule) => boolean> = {
  all: ({ taskCount }) => taskCount > 0,
  time: ({ conflictCount }) => conflictCount > 0,
  sameDay: ({ sameDayTaskCount }) => sameDayTaskCount > 0,
}

on(`GET ${ofTalks}/activityGuestSchedule/page`, ({ query }) => {
  const { activityId, conflictType = 'all', guestName } = query
  const found = schedulesIn(activityId).filter(conflictTypes[conflictType]!)
  return paged(
    found.filter(({ name }) => finds(guestName, name)),
    query,
  )
})
on(`GET ${ofTalks}/activityGuestSchedule/summary`, ({ query }) => {
  const all = schedulesIn(query.activityId)
  const count = (type: string) => all.filter(conflictTypes[type]!).length
  return {
    summary: {
      totalGuestCount: all.length,
      taskGuestCount: count('all'),
      conflictGuestCount: count('time'),
      sameDayGuestCount: count('sameDay'),
    },
  }
})
on(`GET ${ofTalks}/exportActivityGuestScheduleExcel`, ({ query }) =>
  csv(
    schedulesIn(query.activityId).flatMap(({ name, taskList }) =>
      taskList.map((task) => [name, task.role, task.taskDate, task.taskTime, task.placeName]),
    ),
  ),
)
