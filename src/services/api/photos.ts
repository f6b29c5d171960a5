import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// The photo-live album

export const listPhotoItems = (query: Params, at?: At) => apiGet('/photolive/item/list', query, silent, at)
export const getPhotoItemStats = (activityId: string, at?: At) =>
  apiGet('/photolive/item/stats', { activityId }, silent, at)
export const listPhotoCategoryOptions = (activityId: string, at?: At) =>
  apiGet('/photolive/category/select', { activityId }, silent, at)
export const togglePhotoItemStatus = (id: string, status: number, at?: At) =>
  apiPost('/photolive/item/toggleStatus', {}, { id, status }, at)
export const topPhotoItem = (id: string, at?: At) => apiPost(p`/photolive/item/top/${id}`, {}, undefined, at)
export const batchUpdatePhotoItemStatus = (data: Params, at?: At) =>
  apiPost('/photolive/item/batchUpdateStatus', data, undefined, at)
export const deletePhotoItems = (ids: string[], at?: At) =>
  apiPost('/photolive/item/delete', ids, undefined, at)
export const getPhotoFaceStats = (activityId: string, at?: At) =>
  apiGet('/photolive/face/stats', { activityId }, silent, at)
