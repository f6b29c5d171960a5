import { normalizeId } from '../format/id.ts'
import { toNumberOr } from '../format/number.ts'
import { textOf, type Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { once, read } from './options.ts'

// Recorded training and who has watched it

/** The ledger of learners, and the figures of the whole training beside it. */
export const getVodTrainingSummary = (query: Params, at: At) =>
  read<{ kpi?: Row; page?: PageResult<Row>; records?: Row[] } & PageResult<Row>>(
    '/place/vodtraining/summary',
    query,
    at,
  )
export const vodTrainingExportUrl = (filter: Params) => buildApiUrl('/place/vodtraining/export', filter)
export const listVodTrainingUserVideos = (query: Params, at: At) =>
  read<{ list?: Row[]; data?: Row[]; categories?: Row[] }>('/place/vodtraining/userVideos', query, at)
export const markVodTrainingComplete = (data: Params, at: At) =>
  apiPost('/place/vodtraining/markComplete', data, undefined, at)
export const resetVodTrainingProgress = (data: Params, at: At) =>
  apiPost('/place/vodtraining/resetProgress', data, undefined, at)

/** How the conference trains: halls with an attendance check, and whether its live rooms ask for a registration. */
export async function loadTrainingSettings(activityId: string, at: At) {
  const reply = await read<Row>(p`/place/placeactivity/vodTrainingAuth/${activityId}`, undefined, once, at)
  return {
    trainingPlaceCount: toNumberOr(reply.trainingPlaceCount, 0),
    defaultTrainingPlaceId: normalizeId(reply.defaultTrainingPlaceId),
    defaultTrainingPushKey: textOf(reply.defaultTrainingPushKey),
    liveNeedApply: toNumberOr(reply.liveNeedApply, 0),
  }
}
