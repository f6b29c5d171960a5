import type { Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, silent, tenantOf } from './options.ts'

// How well a conference was delivered: templates with their criteria, scores, and what the server sums up

export const listEvaluationTemplates = ({ page = 1, limit = 100, ...filter }: Params = {}, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>(
    '/activity/evaluationtemplate/list',
    { page, limit, ...filter },
    silent,
    at,
  )
export const listAllEvaluationTemplatesWithCriteria = (at?: At) =>
  apiGet<{ list?: Row[] }>('/activity/evaluationtemplate/listAllWithCriteria', undefined, silent, at)
export const getEvaluationTemplate = (id: string, at?: At) =>
  apiGet<{ evaluationTemplate?: Row; data?: Row }>(
    p`/activity/evaluationtemplate/info/${id}`,
    undefined,
    silent,
    at,
  )
export const saveEvaluationTemplate = (data: Params, at?: At) =>
  apiPost('/activity/evaluationtemplate/save', data, undefined, at)
export const updateEvaluationTemplate = (data: Params, at?: At) =>
  apiPost('/activity/evaluationtemplate/update', data, undefined, at)
export const deleteEvaluationTemplates = (ids: string[], at?: At) =>
  apiPost('/activity/evaluationtemplate/delete', ids, undefined, at)
export const updateEvaluationTemplateStatus = (id: string, status: 0 | 1, at?: At) =>
  apiPost('/activity/evaluationtemplate/updateStatus', undefined, { id, status }, at)

/** Templates, criteria, and the scores that a conference has so far */
export const getEvaluationForm = (activityId: string, at?: At) =>
  apiGet<{ formData?: unknown; data?: unknown }>(
    p`/activity/activityevaluation/getEvaluationForm/${activityId}`,
    undefined,
    silent,
    at,
  )
export interface EvaluationScore {
  activityId: string
  templateId: string
  criteriaId: string
  score: number
  remark: string
}
export const submitEvaluation = (activityId: string, items: EvaluationScore[], at?: At) =>
  apiPost('/activity/activityevaluation/submitEvaluation', items, { activityId }, at)
export const recalculateEvaluationSummary = (activityId: string, at?: At) =>
  apiPost(p`/activity/activityevaluation/recalculateSummary/${activityId}`, undefined, undefined, at)

export const getEvaluationOverall = (activityId: string, at?: At) =>
  apiGet<{ summary?: Row | null; data?: Row | null }>(
    p`/activity/activityevaluationsummary/overall/${activityId}`,
    undefined,
    silent,
    at,
  )
export const getEvaluationReport = (activityId: string, at?: At) =>
  apiGet<Row>(p`/activity/activityevaluationsummary/report/${activityId}`, undefined, silent, at)

// All conferences of a tenant; "ALL" asks for every tenant's

export const getEvaluationOverview = (at?: At) =>
  apiGet<{ overview?: Row; data?: Row }>(
    '/activity/activityevaluationsummary/overview',
    { appid: tenantOf(at) },
    silent,
    exactTenant(at),
  )
export const getEvaluationRanking = (limit = 20, at?: At) =>
  apiGet<{ ranking?: Row[]; data?: Row[] }>(
    '/activity/activityevaluationsummary/ranking',
    { limit, appid: tenantOf(at) },
    silent,
    exactTenant(at),
  )
export const fetchEvaluationSummaryPage = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>(
    '/activity/activityevaluationsummary/page',
    inTenant(query, at),
    silent,
    exactTenant(at),
  )
/** One for each conference, with the state of its books */
export const listEvaluationSummaryActivities = (at?: At) =>
  apiGet<{ summaries?: Row[] }>(
    '/activity/activityevaluationsummary/allActivities',
    undefined,
    silent,
    exactTenant(at),
  )
