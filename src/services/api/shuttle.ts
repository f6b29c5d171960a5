import { apiGet, apiPost, p, type At, type Params } from '../request.ts'

// Pickups: passengers in batches, and vehicles

export const getShuttleDashboardOverview = (activityId: string, at?: At) =>
  apiGet('/activity/shuttle/dashboard/overview', { activityId }, at)
export const listShuttleBatches = (query: Params, at?: At) =>
  apiGet('/activity/shuttle/batch/list', query, at)
export const getShuttleBatch = (id: string, at?: At) =>
  apiGet(p`/activity/shuttle/batch/info/${id}`, undefined, at)
export const presetShuttleBatch = (data: Params, at?: At) =>
  apiPost('/activity/shuttle/batch/preset', data, undefined, at)
export const dispatchShuttleBatch = (data: Params, at?: At) =>
  apiPost('/activity/shuttle/batch/dispatch', data, undefined, at)
export const cancelShuttleBatch = (id: string, at?: At) =>
  apiPost(p`/activity/shuttle/batch/cancel/${id}`, {}, undefined, at)
export const updateShuttleBatchStatus = (data: Params, at?: At) =>
  apiPost('/activity/shuttle/batch/updateStatus', data, undefined, at)

export const listShuttleVehicles = (query: Params, at?: At) =>
  apiGet('/activity/shuttle/vehicle/list', query, at)
export const listIdleShuttleVehicles = (activityId: string, at?: At) =>
  apiGet('/activity/shuttle/vehicle/idleList', { activityId }, at)
export const saveShuttleVehicle = (data: Params, at?: At) =>
  apiPost('/activity/shuttle/vehicle/save', data, undefined, at)
export const updateShuttleVehicle = (data: Params, at?: At) =>
  apiPost('/activity/shuttle/vehicle/update', data, undefined, at)
export const deleteShuttleVehicle = (ids: string[], at?: At) =>
  apiPost('/activity/shuttle/vehicle/delete', ids, undefined, at)
