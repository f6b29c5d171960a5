import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent, slow } from './options.ts'

// Experts' trips and identity documents

export const guestTripList = (query: Params, at?: At) =>
  apiGet('/activity/activityguesttrip/list', query, silent, at)
export const guestTripSave = (data: Params, at?: At) =>
  apiPost('/activity/activityguesttrip/save', data, undefined, at)
export const guestTripUpdate = (data: Params, at?: At) =>
  apiPost('/activity/activityguesttrip/update', data, undefined, at)
export const guestTripDelete = (ids: string[], at?: At) =>
  apiPost('/activity/activityguesttrip/delete', ids, undefined, at)
export const guestTripRecognizeImage = (data: Params, at?: At) =>
  apiPost('/activity/activityguesttrip/recognizeTripImage', data, undefined, slow, at)
export const guestTripBatchRecognizePending = (activityId: string, at?: At) =>
  apiPost('/activity/activityguesttrip/batchRecognizePendingTrips', { activityId }, undefined, slow, at)

export const guestVerifyIdCardImage = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/verifyIdCardImage', data, undefined, slow, at)
export const guestInspectIdCard = (id: string, at?: At) =>
  apiPost(p`/activity/activityguest/inspectIdCard/${id}`, {}, undefined, slow, at)
export const guestBatchInspectIdCards = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/batchInspectIdCards', data, undefined, slow, at)
export const guestIdCardVisionHealth = (activityId: string, at?: At) =>
  apiGet('/activity/activityguest/idCardVisionHealth', { activityId }, silent, at)
