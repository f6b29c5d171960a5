/*
 * Fetches what a stage review shows, sends commands to a hall, and builds the addresses of two
 * exports. The fetching and sending functions take `at` and return a promise; the two URL builders
 * return at once and send nothing.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// The halls' playback consoles, what speakers allow, and the review of a run

export const getStageReviewLiveWall = (activityId: string, at: At) =>
  read<{ data?: Row }>('/place/stage/review/liveWall', { activityId }, at)
/** Of one hall, or of the whole conference */
export const listStageReviewConsents = (activityId: string, placeId: string | undefined, at: At) =>
  read<{ data?: Row[] }>('/place/stage/review/consents', { activityId, placeId }, at)

interface StageCommand {
  activityId: string
  placeId: string
  commandType: string
  text?: string
  level?: string
}
/**
 * `commandType` goes out twice, also as `type`. The fallback uses `||`, so an empty `level` counts
 * as none: '' and undefined both become 'WARN', while 'INFO' stays.
 */
export const sendStageReviewCommand = (
  { activityId, placeId, commandType, text, level }: StageCommand,
  at: At,
) =>
  apiPost(
    '/place/stage/review/sendCommand',
    { activityId, placeId, commandType, type: commandType, text, level: level || 'WARN' },
    undefined,
    at,
  )

export const getStageReviewSummary = (activityId: string, placeId: string, at: At) =>
  read<{ data?: Row }>('/place/stage/review/summary', { activityId, placeId }, at)
export const listStageReviewSchedules = (activityId: string, placeId: string, at: At) =>
  read<{ data?: Row[] }>('/place/stage/review/schedules', { activityId, placeId }, at)
export const listStageReviewLogs = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/place/stage/review/logs', query, at)

/**
 * Needs both ids, as it covers one hall; the compliance pack below takes the conference alone.
 */
export const stageReviewCsvUrl = (activityId: string, placeId: string) =>
  buildApiUrl('/place/stage/review/exportCsv', { activityId, placeId })
export const buildStageCompliancePackUrl = (activityId: string) =>
  buildApiUrl('/place/stage/review/exportCompliancePack', { activityId })
