/*
 * Sends one request per function for an activity's shuttle service and hands back the promise of
 * its reply. Lookups go through `read` and changes through `apiPost`; the preset posts as well,
 * but is marked `reads`. Reply fields are optional, so callers must cope with a missing one. No
 * state is kept here: a list fetched before a change stays as it was until it is fetched again.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Pickups: passengers in batches, and vehicles

type Rows = { page?: PageResult<Row> }
/**
 * The row may come under either name or not at all, so callers take whichever is there and be
 * ready for undefined.
 */
type Batch = { batch?: Row; data?: Row }

export const getShuttleDashboardOverview = (activityId: string, at: At) =>
  read<{ data?: Row }>('/activity/shuttle/dashboard/overview', { activityId }, at)
/** Who could share a car: arrivals at one place within so many minutes. */
export const getShuttleSuggestions = (activityId: string, timeWindowMinutes: number, at: At) =>
  read<{ list?: Row[] }>('/activity/shuttle/dashboard/suggestions', { activityId, timeWindowMinutes }, at)
export const getShuttleHeatmap = (activityId: string, at: At) =>
  read<{ data?: Row }>('/activity/shuttle/dashboard/heatmap', { activityId }, at)

export const listShuttleBatches = (query: Params, at: At) =>
  read<Rows>('/activity/shuttle/batch/list', query, at)
export const getShuttleBatch = (id: string, at: At) =>
  read<Batch>(p`/activity/shuttle/batch/info/${id}`, undefined, at)
/** What a dispatch begins with. */
export const presetShuttleBatch = (data: Params, at: At) =>
  apiPost<{ preset?: Row; data?: Row }>(
    '/activity/shuttle/batch/preset',
    data,
    undefined,
    { reads: true },
    at,
  )
/**
 * Unlike the preset, this carries no `reads` mark, since it isn't a mere lookup. Don't copy the
 * preset's options over.
 */
export const dispatchShuttleBatch = (data: Params, at: At) =>
  apiPost<Batch>('/activity/shuttle/batch/dispatch', data, undefined, at)
export const autoDispatchAllShuttleBatches = (activityId: string, at: At) =>
  apiPost<{ dispatchedCount?: number; batches?: Row[] }>(
    '/activity/shuttle/batch/autoDispatchAll',
    { activityId },
    undefined,
    slow,
    at,
  )
export const cancelShuttleBatch = (id: string, at: At) =>
  apiPost(p`/activity/shuttle/batch/cancel/${id}`, {}, undefined, at)
export const updateShuttleBatchStatus = (
  data: { batchId: string; newStatus: number; remark: string },
  at: At,
) => apiPost('/activity/shuttle/batch/updateStatus', data, undefined, at)
/**
 * Both flags are required, so the caller decides about driver and guests separately. With both
 * false the request is still sent.
 */
export const resendShuttleNotify = (
  data: { batchId: string; notifyDriver: boolean; notifyGuests: boolean },
  at: At,
) => apiPost('/activity/shuttle/batch/resendNotify', data, undefined, at)

export const listShuttleVehicles = (query: Params, at: At) =>
  read<Rows>('/activity/shuttle/vehicle/list', query, at)
export const listIdleShuttleVehicles = (activityId: string, at: At) =>
  read<{ list?: Row[]; data?: Row[] }>('/activity/shuttle/vehicle/idleList', { activityId }, at)
export const saveShuttleVehicle = (data: Params, at: At) =>
  apiPost('/activity/shuttle/vehicle/save', data, undefined, at)
export const updateShuttleVehicle = (data: Params, at: At) =>
  apiPost('/activity/shuttle/vehicle/update', data, undefined, at)
/**
 * The body is the bare array of ids, with no object around it. An empty array is posted like any
 * other.
 */
export const deleteShuttleVehicle = (ids: string[], at: At) =>
  apiPost('/activity/shuttle/vehicle/delete', ids, undefined, at)

export const getShuttleConfig = (activityId: string, at: At) =>
  read<{ config?: Row; data?: Row }>(p`/activity/shuttle/config/info/${activityId}`, undefined, at)
export const saveShuttleConfig = (data: Params, at: At) =>
  apiPost('/activity/shuttle/config/saveOrUpdate', data, undefined, at)
