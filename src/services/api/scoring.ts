import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Judges' marks in the hall
/** Neither of them: the conference has no scoring yet. */
export const getMeetingScoreConfig = (activityId: string, at: At) =>
  read<{ config?: Row | null; data?: Row | null }>(
    p`/activity/meetingscoreconfig/info/${activityId}`,
    undefined,
    at,
  )
/** Replaces the whole configuration: a saved form or item that isn't sent is archived. */
export const saveMeetingScoreConfig = (config: Params, at: At) =>
  apiPost('/activity/meetingscoreconfig/saveOrUpdate', config, undefined, at)
export const getMeetingScoreSummary = (activityId: string, at: At) =>
  read<{ summary?: Row; data?: Row }>(
    '/activity/meetingscorerecord/summary',
    { activityId, includeRecords: false },
    at,
  )
export const listMeetingScoreRecords = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/meetingscorerecord/list', query, at)
export const meetingScoreExportUrl = (activityId: string) =>
  buildApiUrl('/activity/meetingscorerecord/export', { activityId })
