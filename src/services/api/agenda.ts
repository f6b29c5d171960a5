import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// Topics and their schedule items

export const topicsByActivity = (activityId: string, at?: At) =>
  apiGet(p`/place/placeactivitytopic/findByActivityId/${activityId}`, undefined, at)
export const topicInfo = (id: string, at?: At) =>
  apiGet(p`/place/placeactivitytopic/info/${id}`, undefined, at)
export const topicSave = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopic/save', data, undefined, at)
export const topicUpdate = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopic/update', data, undefined, at)
export const topicDelete = (ids: string[], at?: At) =>
  apiPost('/place/placeactivitytopic/delete', ids, undefined, at)

export const schedulesList = (query: Params, at?: At) =>
  apiGet('/place/placeactivitytopicschedule/list', query, at)
export const scheduleListByTopic = (query: Params, at?: At) =>
  apiGet('/place/placeactivitytopicschedule/listByTopic', query, at)
export const scheduleInfo = (id: string, at?: At) =>
  apiGet(p`/place/placeactivitytopicschedule/info/${id}`, undefined, at)
export const scheduleSave = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopicschedule/save', data, undefined, at)
export const scheduleUpdate = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopicschedule/update', data, undefined, at)
export const scheduleQuickUpdate = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopicschedule/quickUpdate', data, undefined, at)
export const scheduleMove = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopicschedule/move', data, undefined, at)
export const scheduleShiftTimes = (data: Params, at?: At) =>
  apiPost('/place/placeactivitytopicschedule/shiftTimes', data, undefined, at)
export const scheduleDelete = (ids: string[], at?: At) =>
  apiPost('/place/placeactivitytopicschedule/delete', { ids }, undefined, at)

// The same items, expert by expert: who is asked for twice at once?
export const guestSchedulePage = (query: Params, at?: At) =>
  apiGet('/place/placeactivitytopicschedule/activityGuestSchedule/page', query, silent, at)
export const guestScheduleDetail = (query: Params, at?: At) =>
  apiGet('/place/placeactivitytopicschedule/activityGuestSchedule/detail', query, at)
export const guestScheduleSummary = (activityId: string, at?: At) =>
  apiGet('/place/placeactivitytopicschedule/activityGuestSchedule/summary', { activityId }, silent, at)

// How the agenda looks on the attendee site
export const getScheduleTemplate = (activityId: string, at?: At) =>
  apiGet(p`/place/placeactivitytopicschedule/getScheduleTemplate/${activityId}`, undefined, silent, at)
export const updateScheduleTemplate = (activityId: string, scheduleTemplate: string, at?: At) =>
  apiPost(
    '/place/placeactivitytopicschedule/updateScheduleTemplate',
    { activityId, scheduleTemplate },
    undefined,
    at,
  )
