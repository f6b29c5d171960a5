/*
 * Keeps experts' trips, has tickets read from pictures, and has identity documents checked. Trips
 * are ordinary records to list, read, save and delete. Recognition and inspection each come for a
 * single item and for a whole conference, and pass `slow` with the request, which the plain record
 * calls don't.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Experts' trips and identity documents

export const guestTripList = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityguesttrip/list', query, at)
/**
 * The trip may stand in either field, so callers have to look at both.
 */
export const getGuestTrip = (id: string, at: At) =>
  read<{ activityGuestTrip?: Row; data?: Row }>(p`/activity/activityguesttrip/info/${id}`, undefined, at)
export const guestTripSave = (data: Params, at: At) =>
  apiPost('/activity/activityguesttrip/save', data, undefined, at)
export const guestTripUpdate = (data: Params, at: At) =>
  apiPost('/activity/activityguesttrip/update', data, undefined, at)
/**
 * The ids form the body as a bare array, even for one trip.
 */
export const guestTripDelete = (ids: string[], at: At) =>
  apiPost('/activity/activityguesttrip/delete', ids, undefined, at)
/** Reads a ticket. `tripId`: it is that trip's own */
export const guestTripRecognizeImage = (data: { imageUrl: string; tripId?: string }, at: At) =>
  apiPost<{ trip?: Row; result?: Row }>(
    '/activity/activityguesttrip/recognizeTripImage',
    data,
    undefined,
    slow,
    at,
  )
/** Reads every ticket that nobody has read yet. */
export const guestTripBatchRecognizePending = (activityId: string, at: At) =>
  apiPost<{ result?: Partial<Record<'successCount' | 'recognizedCount' | 'totalCount', number>> }>(
    '/activity/activityguesttrip/batchRecognizePendingTrips',
    { activityId },
    undefined,
    slow,
    at,
  )

/**
 * Takes its data from the caller, whereas the inspection below needs nothing but an id.
 */
export const guestVerifyIdCardImage = (data: Params, at: At) =>
  apiPost<{ result?: Row }>('/activity/activityguest/verifyIdCardImage', data, undefined, slow, at)
/**
 * The id is in the path and the body is empty. To check many, `guestBatchInspectIdCards` takes a
 * conference instead of a list of ids.
 */
export const guestInspectIdCard = (id: string, at: At) =>
  apiPost<{ result?: Row }>(p`/activity/activityguest/inspectIdCard/${id}`, {}, undefined, slow, at)

/**
 * Both flags are required, so a caller has to decide on each; {activityId: '3', onlyUnverified:
 * true, onlyDegraded: false} narrows the run by the first alone.
 */
interface IdCardCheck {
  activityId: string
  /** Those that were never checked */
  onlyUnverified: boolean
  /** Those that a person would have to look at */
  onlyDegraded: boolean
}
export const guestBatchInspectIdCards = (data: IdCardCheck, at: At) =>
  apiPost<{ result?: Row }>('/activity/activityguest/batchInspectIdCards', data, undefined, slow, at)
/**
 * A plain read without `slow`, unlike the inspections; the answer comes in `result`, which may be
 * absent.
 */
export const guestIdCardVisionHealth = (activityId: string, at: At) =>
  read<{ result?: Row }>('/activity/activityguest/idCardVisionHealth', { activityId }, at)
