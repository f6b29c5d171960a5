import { normalizeId } from '../format/id.ts'
import { toNumberOr } from '../format/number.ts'
import { rowsOf, textOf, type Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { once, read, writes } from './options.ts'

// Recorded videos of the halls, and the chapters that they stand in

const toVideoCategory = (row: Row) => ({
  ...row,
  id: normalizeId(row.id),
  name: textOf(row.name) || '未命名分类',
  placeId: normalizeId(row.placeId),
  placeName: textOf(row.placeName) || undefined,
  /** 1: everybody has to finish it */
  isRequired: toNumberOr(row.isRequired, 1),
})
export type VideoCategory = ReturnType<typeof toVideoCategory>

/** The chapters of all halls that are in use. */
export async function loadVideoCategories(activityId: string, at: At): Promise<VideoCategory[]> {
  const query = { activityId, onlyEnabled: 'true' }
  const { list, data } = await read<{ list?: Row[]; data?: Row[] }>(
    '/place/placeactivityvideocategory/listByActivity',
    query,
    once,
    at,
  )
  return rowsOf(list ?? data).map(toVideoCategory)
}

/** Chapters of one hall, and how many videos stand in none. */
export const listPlaceVideoCategories = (placeId: string, at: At) =>
  read<{ list?: Row[]; uncategorizedCount?: number; totalCount?: number }>(
    '/place/placeactivityvideocategory/list',
    { placeId },
    at,
  )
export const savePlaceVideoCategory = (chapter: Params, at: At) =>
  apiPost('/place/placeactivityvideocategory/save', chapter, undefined, at)
export const updatePlaceVideoCategory = (chapter: Params, at: At) =>
  apiPost('/place/placeactivityvideocategory/update', chapter, undefined, at)
export const deletePlaceVideoCategories = (chapters: Params, at: At) =>
  apiPost('/place/placeactivityvideocategory/delete', chapters, undefined, at)

export const listPlaceVideos = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[] }>('/place/placeactivityvideo/list', query, at)
export const getPlaceVideo = (id: string, at: At) =>
  read<{ placeActivityVideo?: Row; data?: Row }>(p`/place/placeactivityvideo/info/${id}`, undefined, at)
export const updatePlaceVideo = (video: Params, at: At) =>
  apiPost('/place/placeactivityvideo/update', video, undefined, at)
export const batchUpdatePlaceVideos = (change: Params, at: At) =>
  apiPost('/place/placeactivityvideo/batchUpdate', change, undefined, at)
export const batchSortPlaceVideos = (order: Params, at: At) =>
  apiPost('/place/placeactivityvideo/batchSort', order, undefined, at)
/** `deleteAliyun`: the source in the cloud goes, too. */
export const deletePlaceVideos = (ids: string[], deleteAliyun = false, at: At) =>
  apiPost('/place/placeactivityvideo/delete', ids, { deleteAliyun }, at)
/** The server fetches the newest recordings of this stream. */
export const pullPlaceVideo = (pushKey: string | undefined, at: At) =>
  apiGet('/place/placeactivityvideo/pullVideo', { pushKey }, writes, at)
