import { apiGet, apiPost, buildApiUrl, type At } from '../request.ts'

interface StageCommand {
  activityId: string
  placeId: string
  commandType: string
  text?: string
  level?: string
}

// The stage consoles, and the review after a talk

export const getStageReviewLiveWall = (activityId: string, at?: At) =>
  apiGet('/place/stage/review/liveWall', { activityId }, at)
export const sendStageReviewCommand = (
  { activityId, placeId, commandType, text, level }: StageCommand,
  at?: At,
) =>
  apiPost(
    '/place/stage/review/sendCommand',
    { activityId, placeId, commandType, type: commandType, text, level: level || 'WARN' },
    undefined,
    at,
  )
export const listStageReviewConsents = (activityId: string, placeId?: string, at?: At) =>
  apiGet('/place/stage/review/consents', { activityId, placeId }, at)
export const getStageReviewSummary = (activityId: string, placeId: string, at?: At) =>
  apiGet('/place/stage/review/summary', { activityId, placeId }, at)
export const buildStageCompliancePackUrl = (activityId: string) =>
  buildApiUrl('/place/stage/review/exportCompliancePack', { activityId })
