import { activityConfigFindByActivityId, activityConfigSaveOrUpdate } from './api/activities.ts'
import { createRepeatToken } from './api/repeatToken.ts'
import { normalizeId } from './format/id.ts'
import type { Row } from './format/record.ts'
import type { At } from './request.ts'

/** A conference's settings: one record that several pages share, and that a save replaces. Empty while it has none. */
export async function readActivityConfig(activityId: string, at: At): Promise<Row> {
  const { activityConfig, result, data } = await activityConfigFindByActivityId(activityId, at)
  return activityConfig ?? result ?? data ?? {}
}

/** Changes some of them, over the record as it is now. Nothing is sent when that can't be read. */
export async function changeActivityConfig(activityId: string, change: Row, at: At) {
  const record = await readActivityConfig(activityId, at)
  const repeatToken = await createRepeatToken(at)
  if (!repeatToken) throw new Error('获取防重提交令牌失败，请重试')
  const id = normalizeId(record.id)
  const sent = { ...record, ...change, ...(id && { id }), activityId, repeatToken }
  await activityConfigSaveOrUpdate(sent, !!id, at)
}
