import { normalizeId } from '../format/id.ts'
import { toNumberOr } from '../format/number.ts'
import { rowsOf, textOf, type Row } from '../format/record.ts'
import { apiGet, type At } from '../request.ts'
import { once, silent } from './options.ts'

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
export async function loadVideoCategories(activityId: string, at?: At): Promise<VideoCategory[]> {
  const query = { activityId, onlyEnabled: 'true' }
  const { list, data } = await apiGet<{ list?: Row[]; data?: Row[] }>(
    '/place/placeactivityvideocategory/listByActivity',
    query,
    { ...silent, ...once },
    at,
  )
  return rowsOf(list ?? data).map(toVideoCategory)
}
