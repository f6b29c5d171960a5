import { normalizeId } from '../format/id.ts'
import { toNumberOr } from '../format/number.ts'
import { textOf, type Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { once, silent } from './options.ts'

// Recorded training and who has watched it

export const getVodTrainingSummary = (query: Params, at?: At) =>
  apiGet('/place/vodtraining/summary', query, silent, at)
export const listVodTrainingUserVideos = (query: Params, at?: At) =>
  apiGet('/place/vodtraining/userVideos', query, at)
export const markVodTrainingComplete = (data: Params, at?: At) =>
  apiPost('/place/vodtraining/markComplete', data, undefined, at)
export const resetVodTrainingProgress = (data: Params, at?: At) =>
  apiPost('/place/vodtraining/resetProgress', data, undefined, at)

/** How the conference trains: halls with an attendance check, and whether its live rooms ask for a registration. */
export async function loadTrainingSettings(activityId: string, at?: At) {
  const reply = await apiGet<Row>(
    p`/place/placeactivity/vodTrainingAuth/${activityId}`,
    undefined,
    { ...silent, ...once },
    at,
  )
  return {
    trainingPlaceCount: toNumberOr(reply.trainingPlaceCount, 0),
    defaultTrainingPlaceId: normalizeId(reply.defaultTrainingPlaceId),
    defaultTrainingPushKey: textOf(reply.defaultTrainingPushKey),
    liveNeedApply: toNumberOr(reply.liveNeedApply, 0),
  }
}
