import { getPlaceActivityInfo, updatePlaceActivity } from './api/places.ts'
import { normalizeId } from './format/id.ts'
import type { Row } from './format/record.ts'
import type { At } from './request.ts'

/**
 * One record holds all of a hall: its name, the live room, the sign-in gate, the training. An update replaces it, so
 * whoever changes a part sends the rest as it is now.
 */
export async function readPlace(id: string, at: At): Promise<Row> {
  const { placeActivity, data } = await getPlaceActivityInfo(id, at)
  const record = placeActivity ?? (data?.placeActivity as Row | undefined) ?? data
  if (!normalizeId(record?.id)) throw new Error('未获取到有效会场详情数据')
  return record!
}

/** What an update sends. Views are counted by the server, and only `virtualPvCount` is ever set by hand. */
export function placeWith(record: Row, change: Row): Row {
  const counted = ['pvCount', 'uvCount', 'virtualPvCount', 'virtualUvCount']
  return {
    ...Object.fromEntries(Object.entries(record).filter(([name]) => !counted.includes(name))),
    clearVodStartTime: false,
    clearVodEndTime: false,
    virtualPvCountManual: false,
    ...change,
    id: normalizeId(record.id),
    activityId: normalizeId(record.activityId),
  }
}

/** Changes some fields of a hall. Nothing is sent when it can't be read. */
export const changePlace = async (id: string, change: Row, at: At) =>
  updatePlaceActivity(placeWith(await readPlace(id, at), change), at)
