import { apiGet, apiPost, buildApiUrl, p, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

export const venueExportJobList = (query: Params, at?: At) =>
  apiGet('/activity/activityguestvenueexport/job/list', query, silent, at)
export const venueExportJobCreate = (data: Params, at?: At) =>
  apiPost('/activity/activityguestvenueexport/job', data, undefined, at)
export const venueExportJobRetry = (jobId: string, at?: At) =>
  apiPost(p`/activity/activityguestvenueexport/job/${jobId}/retry`, {}, undefined, at)
export const venueExportJobCancel = (jobId: string, at?: At) =>
  apiPost(p`/activity/activityguestvenueexport/job/${jobId}/cancel`, {}, undefined, at)
export const venueExportJobDownloadUrl = (jobId: string) =>
  buildApiUrl(p`/activity/activityguestvenueexport/job/${jobId}/download`)

export const expertMaterialsJobStart = (query: Params, at?: At) =>
  apiPost('/activity/activityguest/startExportExpertMaterialsJob', {}, query, { timeout: 30_000 }, at)
export const expertMaterialsJobStatus = (jobId: string, at?: At) =>
  apiGet('/activity/activityguest/exportExpertMaterialsJobStatus', { jobId }, silent, at)
export const expertMaterialsJobDownloadUrl = (jobId: string) =>
  buildApiUrl('/activity/activityguest/downloadExportExpertMaterialsZip', { jobId })

export const idCardPrintPdfUrl = (activityId: string) =>
  buildApiUrl('/activity/activityguest/exportIdCardPrintPdf', { activityId })
export const batchPayTemplateUrl = (activityId: string) =>
  buildApiUrl('/activity/activityguest/exportBatchPayTemplate', { activityId })
