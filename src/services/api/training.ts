import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// Recorded training and who has watched it

export const getVodTrainingSummary = (query: Params, at?: At) =>
  apiGet('/place/vodtraining/summary', query, silent, at)
export const listVodTrainingUserVideos = (query: Params, at?: At) =>
  apiGet('/place/vodtraining/userVideos', query, at)
export const markVodTrainingComplete = (data: Params, at?: At) =>
  apiPost('/place/vodtraining/markComplete', data, undefined, at)
export const resetVodTrainingProgress = (data: Params, at?: At) =>
  apiPost('/place/vodtraining/resetProgress', data, undefined, at)
