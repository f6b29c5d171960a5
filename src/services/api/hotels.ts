/*
 * Serves three related things: a conference's hotel dashboard, its hotel activities, and the room
 * types under each of them. Ids lead from one level to the next: an activity id finds hotel
 * activities, and a hotel activity id finds rooms. Lookups go through `read` and changes through
 * `apiPost`, with nothing cached here, so callers reload after a change.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Hotels of a conference and their room types

export const getHotelDashboardOverview = (activityId: string, query: Params | undefined, at: At) =>
  read<{ data?: Row }>('/hotel/dashboard/overview', { activityId, ...query }, at)
/**
 * `query` is spread last, so a `startDate` or `activityId` inside it replaces the argument of that
 * name. Dates that aren't given stay in the object as undefined.
 */
export const getHotelDashboardTrends = (
  activityId: string,
  startDate: string | undefined,
  endDate: string | undefined,
  query: Params | undefined,
  at: At,
) => read<{ list?: Row[] }>('/hotel/dashboard/trends', { activityId, startDate, endDate, ...query }, at)
/**
 * A query with page 2 becomes page 2 with limit 20, for the same activity.
 */
export const listHotelDashboardRisks = (activityId: string, query: Params | undefined, at: At) =>
  read<{ page?: PageResult<Row> }>('/hotel/dashboard/risks', { activityId, page: 1, limit: 20, ...query }, at)

export const findHotelActivitiesByActivity = (activityId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[]; data?: Row[] }>(
    p`/hotel/hotelactivity/findByActivityId/${activityId}`,
    undefined,
    at,
  )
/**
 * Defaults hold only for keys that are absent. A query with `limit: undefined` overwrites the 50,
 * so leave the key out to keep it.
 */
export const listHotelActivities = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>(
    '/hotel/hotelactivity/list',
    { page: 1, limit: 50, ...query },
    at,
  )
/**
 * Has the same paging and reply type as the list above but its own endpoint, so don't assume equal
 * rows.
 */
export const listHotelActivityOptions = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>(
    '/hotel/hotelactivity/selectList',
    { page: 1, limit: 50, ...query },
    at,
  )
/**
 * The row's key is `hotelActivity` or `data`; for a room it is `hotelActivityRoom` or `data`.
 */
export const getHotelActivity = (id: string, at: At) =>
  read<{ hotelActivity?: Row; data?: Row }>(p`/hotel/hotelactivity/info/${id}`, undefined, at)
export const saveHotelActivity = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivity/save', data, undefined, at)
export const updateHotelActivity = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivity/update', data, undefined, at)
export const quickCreateAndBindHotelActivity = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivity/quickCreateAndBind', data, undefined, at)
export const updateHotelActivityQuickConfig = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivity/updateQuickConfig', data, undefined, at)
export const quickUpdateHotelLocation = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivity/quickUpdateHotelLocation', data, undefined, at)
/**
 * Posts the bare array of ids, even for a single hotel activity.
 */
export const deleteHotelActivity = (ids: string[], at: At) =>
  apiPost('/hotel/hotelactivity/delete', ids, undefined, at)

export const findHotelRoomsByHotelActivity = (hotelActivityId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(
    p`/hotel/hotelactivityroom/findByHotelActivityId/${hotelActivityId}`,
    undefined,
    at,
  )
export const getHotelRoom = (id: string, at: At) =>
  read<{ hotelActivityRoom?: Row; data?: Row }>(p`/hotel/hotelactivityroom/info/${id}`, undefined, at)
/**
 * A flag that the reply lacks is undefined, so test for true; a comparison with false would miss
 * it.
 */
export const getHotelRoomPayCapabilities = (query: Params, at: At) =>
  read<{ fuiouAvailable?: boolean; wxDirectAvailable?: boolean; aliDirectAvailable?: boolean }>(
    '/hotel/hotelactivityroom/payCapabilities',
    query,
    at,
  )
export const saveHotelRoom = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroom/save', data, undefined, at)
export const updateHotelRoom = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroom/update', data, undefined, at)
export const deleteHotelRoom = (ids: string[], at: At) =>
  apiPost('/hotel/hotelactivityroom/delete', ids, undefined, at)
