import type { Row } from '../format/record.ts'
import { apiPost, p, type At } from '../request.ts'
import { read } from './options.ts'

// The categories of a conference's experts, which also order the poster wall on the attendee site

interface CategoryFields {
  activityId: string
  name: string
  /** Posters side by side */
  posterCols: number
  /** 1: its experts stand on the wall */
  isShowPoster: number
  orderBy: number
}

export const guestCategories = (activityId: string, at: At) =>
  read<Partial<Record<'list' | 'data' | 'result', Row[]>>>(
    '/activity/activityguestcategory/list',
    { activityId },
    at,
  )
export const saveGuestCategory = (data: CategoryFields, at: At) =>
  apiPost('/activity/activityguestcategory/save', data, undefined, at)
export const updateGuestCategory = (data: CategoryFields & { id: string }, at: At) =>
  apiPost('/activity/activityguestcategory/update', data, undefined, at)
export const deleteGuestCategory = (id: string, at: At) =>
  apiPost(p`/activity/activityguestcategory/delete/${id}`, {}, undefined, at)
export const updateGuestCategorySort = (order: { id: string; orderBy: number }[], at: At) =>
  apiPost('/activity/activityguestcategory/updateSort', order, undefined, at)
/** Adds the usual ones that are missing. */
export const initGuestCategoryPreset = (activityId: string, at: At) =>
  apiPost('/activity/activityguestcategory/initPreset', { activityId, presetType: 'academic' }, undefined, at)
/** Puts each expert into the category of their role in the agenda. */
export const syncGuestCategoriesFromSchedule = (activityId: string, at: At) =>
  apiPost<{ result?: Row; data?: Row } & Row>(
    '/activity/activityguestcategory/syncFromSchedule',
    { activityId },
    undefined,
    at,
  )

interface CategoryOfMany {
  ids: string[]
  categoryId: string
  categoryName: string
}
export const guestBatchSetCategory = (data: CategoryOfMany, at: At) =>
  apiPost('/activity/activityguest/batchSetCategory', data, undefined, at)
