/*
 * Runs two kinds of export job on the server and builds addresses for downloads. Both kinds follow
 * the same course: start a job, look at its state, then open the download address with its
 * `jobId`. The address builders send nothing and don't look at a job's state, so the caller has to
 * know that it is ready.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Archives that the server packs, and documents for the finance department

export const venueExportJobList = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityguestvenueexport/job/list', query, at)
export const venueExportJobCreate = (data: { activityId: string }, at: At) =>
  apiPost('/activity/activityguestvenueexport/job', data, undefined, at)
/**
 * Acts on an existing job by the id in the path; the body is empty.
 */
export const venueExportJobRetry = (jobId: string, at: At) =>
  apiPost(p`/activity/activityguestvenueexport/job/${jobId}/retry`, {}, undefined, at)
export const venueExportJobCancel = (jobId: string, at: At) =>
  apiPost(p`/activity/activityguestvenueexport/job/${jobId}/cancel`, {}, undefined, at)
export const venueExportJobDownloadUrl = (jobId: string) =>
  buildApiUrl(p`/activity/activityguestvenueexport/job/${jobId}/download`)

/**
 * `activityId` goes in the third argument beside an empty body. `jobId` is optional in the answer,
 * so check it before asking for the state.
 */
export const expertMaterialsJobStart = (query: { activityId: string }, at: At) =>
  apiPost<{ jobId?: string; fileName?: string }>(
    '/activity/activityguest/startExportExpertMaterialsJob',
    {},
    query,
    { timeout: 30_000 },
    at,
  )
export const expertMaterialsJobStatus = (jobId: string, at: At) =>
  read<Row>('/activity/activityguest/exportExpertMaterialsJobStatus', { jobId }, at)
/**
 * Here `jobId` is a parameter, while the venue download has it in the path.
 */
export const expertMaterialsJobDownloadUrl = (jobId: string) =>
  buildApiUrl('/activity/activityguest/downloadExportExpertMaterialsZip', { jobId })

/**
 * Needs the conference alone: there is no job to start or wait for.
 */
export const idCardPrintPdfUrl = (activityId: string) =>
  buildApiUrl('/activity/activityguest/exportIdCardPrintPdf', { activityId })
export const batchPayTemplateUrl = (activityId: string) =>
  buildApiUrl('/activity/activityguest/exportBatchPayTemplate', { activityId })
