import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

export const listPaperSubmissions = (query: Params, at?: At) =>
  apiGet('/paper/submission/list', query, silent, at)
export const getPaperSubmission = (id: string, at?: At) =>
  apiGet(p`/paper/submission/info/${id}`, undefined, silent, at)
export const listPaperSubmissionStatusLogs = (id: string, at?: At) =>
  apiGet(p`/paper/submission/statusLogs/${id}`, undefined, silent, at)
export const updatePaperSubmissionStatus = (data: Params, at?: At) =>
  apiPost('/paper/submission/updateStatus', data, undefined, at)
export const regeneratePaperAcceptanceLetter = (id: string, at?: At) =>
  apiPost(p`/paper/submission/regenerateAcceptanceLetter/${id}`, {}, undefined, at)
