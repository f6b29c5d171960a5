import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Topics and their schedule items

export const topicsByActivity = (activityId: string, at: At) =>
  read<{ result?: Row[] }>(p`/place/placeactivitytopic/findByActivityId/${activityId}`, undefined, at)
export const topicInfo = (id: string, at: At) =>
  read<{ placeActivityTopic?: Row; data?: Row }>(p`/place/placeactivitytopic/info/${id}`, undefined, at)
export const topicSave = (data: Params, at: At) =>
  apiPost<{ placeActivityTopic?: Row; data?: Row }>('/place/placeactivitytopic/save', data, undefined, at)
export const topicUpdate = (data: Params, at: At) =>
  apiPost('/place/placeactivitytopic/update', data, undefined, at)
export const topicDelete = (ids: string[], at: At) =>
  apiPost('/place/placeactivitytopic/delete', ids, undefined, at)

export const schedulesList = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/place/placeactivitytopicschedule/list', query, at)
/** Topics, each with all its items */
export const scheduleListByTopic = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/place/placeactivitytopicschedule/listByTopic', query, at)
export const scheduleInfo = (id: string, at: At) =>
  read<{ placeActivityTopicSchedule?: Row; data?: Row }>(
    p`/place/placeactivitytopicschedule/info/${id}`,
    undefined,
    at,
  )
export const scheduleSave = (data: Params, at: At) =>
  apiPost('/place/placeactivitytopicschedule/save', data, undefined, at)
export const scheduleUpdate = (data: Params, at: At) =>
  apiPost('/place/placeactivitytopicschedule/update', data, undefined, at)
/** Changes only the name and the times. */
export const scheduleQuickUpdate = (data: Params, at: At) =>
  apiPost('/place/placeactivitytopicschedule/quickUpdate', data, undefined, at)
/** Changes places with the one before or after it, times included. */
export const scheduleMove = (data: Params, at: At) =>
  apiPost('/place/placeactivitytopicschedule/move', data, undefined, at)
/** Moves an item, and all later ones of its topic, by some minutes. */
export const scheduleShiftTimes = (scheduleId: string, shiftMinutes: number, at: At) =>
  apiPost<{ updatedCount?: number }>(
    '/place/placeactivitytopicschedule/shiftTimes',
    { scheduleId, shiftMinutes },
    undefined,
    at,
  )
export const scheduleDelete = (ids: string[], at: At) =>
  apiPost('/place/placeactivitytopicschedule/delete', { ids }, undefined, at)

// The same items, expert by expert: who is asked for twice at once?
export const guestSchedulePage = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/place/placeactivitytopicschedule/activityGuestSchedule/page', query, at)
export const guestScheduleDetail = (query: Params, at: At) =>
  read<Row>('/place/placeactivitytopicschedule/activityGuestSchedule/detail', query, at)
export const guestScheduleSummary = (activityId: string, at: At) =>
  read<{ summary?: Row; data?: Row }>(
    '/place/placeactivitytopicschedule/activityGuestSchedule/summary',
    { activityId },
    at,
  )

// How the agenda looks on the attendee site
export const getScheduleTemplate = (activityId: string, at: At) =>
  read<{ scheduleTemplate?: string; data?: string; result?: string }>(
    p`/place/placeactivitytopicschedule/getScheduleTemplate/${activityId}`,
    undefined,
    at,
  )
export const updateScheduleTemplate = (activityId: string, scheduleTemplate: string, at: At) =>
  apiPost(
    '/place/placeactivitytopicschedule/updateScheduleTemplate',
    { activityId, scheduleTemplate },
    undefined,
    at,
  )

// Who changed the title of a talk, and how

/** Counters stand beside `code`. */
export const getTopicChangeLogSummary = (query: Params, at: At) =>
  read<Row>('/activity/activitytopicchangelog/summary', query, at)
export const listTopicChangeLogs = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activitytopicchangelog/list', query, at)
export const topicChangeLogExportUrl = (query: Params) =>
  buildApiUrl('/activity/activitytopicchangelog/export', query)

// The agenda as a document, of all that the filter lets through

interface AgendaExport {
  activityId: string
  placeId?: string
  /** "2025-05-01" */
  date?: string
  /** A search text */
  name?: string
}

const exportUrl =
  (document: string) =>
  ({ activityId, placeId, date, name }: AgendaExport) =>
    buildApiUrl(`/place/placeactivitytopicschedule/${document}`, {
      activityId,
      placeId,
      date,
      name,
      page: 1,
      limit: 65_535, // all of them
    })

export const scheduleWordExportUrl = exportUrl('exportScheduleWord')
/** A page a topic */
export const scheduleWordPagedExportUrl = exportUrl('exportScheduleWordWithPageBreak')
export const scheduleExcelExportUrl = exportUrl('exportScheduleExcel')
/** What each expert has to do */
export const guestScheduleExcelExportUrl = exportUrl('exportActivityGuestScheduleExcel')
