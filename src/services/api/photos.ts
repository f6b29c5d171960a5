/*
 * Manages the photos of a conference's live album, their categories, the album's settings and the
 * index of faces. Photos, settings and categories are read by `read`, which leaves a failure to
 * the caller, and changed by `apiPost`. The face calls that post set their own time limits, passed
 * before `at`.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// The photo-live album

export const listPhotoItems = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/photolive/item/list', query, at)
/**
 * The figures are the reply itself, not a field of it as in `getPhotoFaceStats`.
 */
export const getPhotoItemStats = (activityId: string, at: At) =>
  read<Row>('/photolive/item/stats', { activityId }, at)
/**
 * Sets the status that the caller names; nothing here flips the present one. The values go in the
 * third argument and the body stays empty, unlike in the batch call below.
 */
export const togglePhotoItemStatus = (id: string, status: number, at: At) =>
  apiPost('/photolive/item/toggleStatus', {}, { id, status }, at)
export const topPhotoItem = (id: string, at: At) => apiPost(p`/photolive/item/top/${id}`, {}, undefined, at)
/** Replaces all of a photo's fields, whatever the caller meant to change */
export const updatePhotoItem = (data: Params, at: At) =>
  apiPost('/photolive/item/update', data, undefined, at)
export const savePhotoItems = (data: Params, at: At) =>
  apiPost('/photolive/item/batchSave', data, undefined, at)
export const batchUpdatePhotoItemStatus = (data: Params, at: At) =>
  apiPost('/photolive/item/batchUpdateStatus', data, undefined, at)
export const batchUpdatePhotoItemCategory = (data: Params, at: At) =>
  apiPost('/photolive/item/batchUpdateCategory', data, undefined, at)
export const deletePhotoItems = (ids: string[], at: At) =>
  apiPost('/photolive/item/delete', ids, undefined, at)

/**
 * The settings may stand in either field, or in neither, so a caller needs a fallback.
 */
interface ConfigReply {
  config?: Row
  data?: Row
}
export const getPhotoLiveConfig = (activityId: string, at: At) =>
  read<ConfigReply>('/photolive/item/config', { activityId }, at)
export const savePhotoLiveConfig = (data: Row, at: At) =>
  apiPost('/photolive/item/saveConfig', data, undefined, at)

/**
 * Shared by the full list and the options for a select, so a reader must try all three places for
 * the rows.
 */
export interface CategoriesReply {
  page?: PageResult<Row>
  list?: Row[]
  data?: Row[]
}
export const listPhotoCategories = (query: Params, at: At) =>
  read<CategoriesReply>('/photolive/category/list', query, at)
export const listPhotoCategoryOptions = (activityId: string, at: At) =>
  read<CategoriesReply>('/photolive/category/select', { activityId }, at)
export const savePhotoCategory = (data: Params, at: At) =>
  apiPost('/photolive/category/save', data, undefined, at)
export const updatePhotoCategory = (data: Params, at: At) =>
  apiPost('/photolive/category/update', data, undefined, at)
export const deletePhotoCategories = (ids: string[], at: At) =>
  apiPost('/photolive/category/delete', ids, undefined, at)

/**
 * Thirty seconds, for the two face calls that change the index.
 */
const half = { timeout: 30_000 }
export const getPhotoFaceStats = (activityId: string, at: At) =>
  read<{ stats?: Row; data?: Row }>('/photolive/face/stats', { activityId }, at)
/**
 * A POST that only asks, hence `reads`; indexing and clearing don't carry that mark, because they
 * change something.
 */
export const checkPhotoFaceHealth = (activityId: string, at: At) =>
  apiPost<{ health?: Row; data?: Row }>(
    '/photolive/face/checkHealth',
    { activityId },
    undefined,
    { timeout: 25_000, reads: true },
    at,
  )
export const indexPhotoFaces = (data: Params, at: At) =>
  apiPost<{ result?: Row; data?: Row }>('/photolive/face/indexActivity', data, undefined, half, at)
export const clearPhotoFaces = (activityId: string, at: At) =>
  apiPost<{ removed?: number }>('/photolive/face/clearActivity', { activityId }, undefined, half, at)
