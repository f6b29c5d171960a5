import { NOT_LIVE } from '../format/labels.ts'
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type Params } from '../request.ts'
import { read } from './options.ts'

/** A hall of a conference. */
export interface PlaceActivity {
  id: string | number
  name?: string
}

export async function findPlacesByActivity(activityId: string, at: At) {
  type Reply = { result?: PlaceActivity[]; placeList?: PlaceActivity[] }
  const path = p`/place/placeactivity/findByActivityId/${activityId}`
  const { result, placeList } = await read<Reply>(path, undefined, at)
  return { result: result ?? placeList } // some servers name it so
}
/** The whole record of a hall, under one of these names. */
export const getPlaceActivityInfo = (id: string, at: At) =>
  read<{ placeActivity?: Row; data?: Row }>(p`/place/placeactivity/info/${id}`, undefined, at)
/** A new hall is neither live nor playing unless `data` says so. */
export const placeSave = (data: Params, at: At) =>
  apiPost<{ placeActivity?: Row; data?: Row; id?: unknown }>(
    '/place/placeactivity/save',
    { isLive: 0, playStatus: NOT_LIVE, ...data },
    undefined,
    at,
  )
/** Replaces the whole record: see `changePlace`. */
export const updatePlaceActivity = (record: Params, at: At) =>
  apiPost('/place/placeactivity/update', record, undefined, at)
export const deletePlaceActivities = (ids: string[], at: At) =>
  apiPost('/place/placeactivity/delete', ids, undefined, at)
/** Changes only the fields sent. */
export const updatePlaceQuickConfig = (data: Params, at: At) =>
  apiPost('/place/placeactivity/updateQuickConfig', data, undefined, at)
export const getPlaceDashboard = (placeId: string, at: At) =>
  read<{ data?: Row }>(p`/place/dashboard/${placeId}`, undefined, at)
