/*
 * Reads and writes evaluation templates, takes in scores for a conference, and fetches the
 * results. The calls for templates can do without `at`, while those for scores and results require
 * it. Results come for one conference, with its id in the path, or across conferences, where
 * `exactTenant` wraps `at`. Several answers may carry their content in one of two fields, so
 * callers have to look at both.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, read, tenantOf } from './options.ts'

// How well a conference was delivered: templates with their criteria (the whole platform's), scores, and what the
// server sums up

export const listEvaluationTemplates = ({ page = 1, limit = 100, ...filter }: Params = {}, at?: At) =>
  read<{ page?: PageResult<Row> }>('/activity/evaluationtemplate/list', { page, limit, ...filter }, at)
/**
 * Sends no page or limit, unlike the list above.
 */
export const listAllEvaluationTemplatesWithCriteria = (at?: At) =>
  read<{ list?: Row[] }>('/activity/evaluationtemplate/listAllWithCriteria', undefined, at)
export const getEvaluationTemplate = (id: string, at?: At) =>
  read<{ evaluationTemplate?: Row; data?: Row }>(p`/activity/evaluationtemplate/info/${id}`, undefined, at)
export const saveEvaluationTemplate = (data: Params, at?: At) =>
  apiPost('/activity/evaluationtemplate/save', data, undefined, at)
export const updateEvaluationTemplate = (data: Params, at?: At) =>
  apiPost('/activity/evaluationtemplate/update', data, undefined, at)
/**
 * The array of ids is the whole body, so a single template still goes in as ['5'].
 */
export const deleteEvaluationTemplates = (ids: string[], at?: At) =>
  apiPost('/activity/evaluationtemplate/delete', ids, undefined, at)
/**
 * The values go in the third argument and the body stays undefined; saving and updating a template
 * do it the other way round.
 */
export const updateEvaluationTemplateStatus = (id: string, status: 0 | 1, at?: At) =>
  apiPost('/activity/evaluationtemplate/updateStatus', undefined, { id, status }, at)

/** Templates, criteria, and the scores that a conference has so far */
export const getEvaluationForm = (activityId: string, at: At) =>
  read<{ formData?: unknown; data?: unknown }>(
    p`/activity/activityevaluation/getEvaluationForm/${activityId}`,
    undefined,
    at,
  )
/**
 * One score for one criterion of one template. A form with three criteria filled in makes three of
 * these.
 */
export interface EvaluationScore {
  activityId: string
  templateId: string
  criteriaId: string
  /**
   * The type sets no range, and nothing here checks one.
   */
  score: number
  /**
   * Required, so an item without a remark still needs a string.
   */
  remark: string
}
/**
 * `activityId` goes out twice, in each item and beside the array; the two are not compared here.
 */
export const submitEvaluation = (activityId: string, items: EvaluationScore[], at: At) =>
  apiPost('/activity/activityevaluation/submitEvaluation', items, { activityId }, at)
/**
 * A request of its own: `submitEvaluation` doesn't call it.
 */
export const recalculateEvaluationSummary = (activityId: string, at: At) =>
  apiPost(p`/activity/activityevaluation/recalculateSummary/${activityId}`, undefined, undefined, at)

/**
 * Either field may be null as well as absent, so callers must handle a conference without a
 * summary.
 */
export const getEvaluationOverall = (activityId: string, at: At) =>
  read<{ summary?: Row | null; data?: Row | null }>(
    p`/activity/activityevaluationsummary/overall/${activityId}`,
    undefined,
    at,
  )
export const getEvaluationReport = (activityId: string, at: At) =>
  read<Row>(p`/activity/activityevaluationsummary/report/${activityId}`, undefined, at)

// All conferences of a tenant; "ALL" asks for every tenant's

export const getEvaluationOverview = (at: At) =>
  read<{ overview?: Row; data?: Row }>(
    '/activity/activityevaluationsummary/overview',
    { appid: tenantOf(at) },
    exactTenant(at),
  )
/**
 * `limit` has a default but stands before the required `at`, so getEvaluationRanking(undefined,
 * at) is the way to ask for 20.
 */
export const getEvaluationRanking = (limit = 20, at: At) =>
  read<{ ranking?: Row[]; data?: Row[] }>(
    '/activity/activityevaluationsummary/ranking',
    { limit, appid: tenantOf(at) },
    exactTenant(at),
  )
/**
 * `inTenant` makes the query out of the caller's filter and `at`, where the ranking sets `appid`
 * itself.
 */
export const fetchEvaluationSummaryPage = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>(
    '/activity/activityevaluationsummary/page',
    inTenant(query, at),
    exactTenant(at),
  )
/** One for each conference, with the state of its books */
export const listEvaluationSummaryActivities = (at: At) =>
  read<{ summaries?: Row[] }>('/activity/activityevaluationsummary/allActivities', undefined, exactTenant(at))
