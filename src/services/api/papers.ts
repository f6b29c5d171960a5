/*
 * Covers a call for papers from its settings to the figures on its reviews. A conference id finds
 * the call, and the call's id then leads to reviewer groups, automatic assignment and statistics,
 * while assignments and scores are found by the paper's id. Lookups go through `read` and leave
 * failures to the caller; changes are posted without `silentError`. Because replies differ in
 * where they keep their content, `Found`, `Rows` and `Page` describe the places where a caller has
 * to look.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// The call for papers: its settings, papers, reviewers, reviews and figures

/** A record stands under its name, a list in `list`; both may be in `data` instead */
type Found<Name extends string> = { [name in Name | 'data']?: Row | null }
/**
 * `Rows<'logs'>` allows `logs` or `data`, and plain `Rows` allows `list` or `data`. Both fields
 * are optional, so a reader needs a fallback for when neither is there. Unlike in `Found`, null
 * isn't expected here.
 */
type Rows<Name extends string = 'list'> = { [name in Name | 'data']?: Row[] }
type Page = { page?: PageResult<Row> }

/** A conference has one at most. */
export const getPaperCallByActivity = (activityId: string, at: At) =>
  read<Found<'paperCall'>>(p`/paper/call/findByActivityId/${activityId}`, undefined, at)
export const savePaperCall = (data: Params, at: At) => apiPost('/paper/call/save', data, undefined, at)
export const updatePaperCall = (data: Params, at: At) => apiPost('/paper/call/update', data, undefined, at)

export const listPaperSubmissions = (query: Params, at: At) => read<Page>('/paper/submission/list', query, at)
/** With authors and files, which a list leaves out */
export const getPaperSubmission = (id: string, at: At) =>
  read<Found<'submission'>>(p`/paper/submission/info/${id}`, undefined, at)
/**
 * Takes the paper's id, and is the one list here that stands under `logs` instead of `list`.
 */
export const listPaperSubmissionStatusLogs = (id: string, at: At) =>
  read<Rows<'logs'>>(p`/paper/submission/statusLogs/${id}`, undefined, at)
export const submitPaperSubmission = (data: Params, at: At) =>
  apiPost('/paper/submission/submit', data, undefined, at)
/** Replaces the paper's fields, authors and files with what is sent. */
export const updatePaperSubmissionBaseInfo = (data: Params, at: At) =>
  apiPost('/paper/submission/updateBaseInfo', data, undefined, at)
/**
 * `remark` may be left out here, but the batch call below requires one, even if it's an empty
 * text.
 */
export const updatePaperSubmissionStatus = (data: { id: string; status: string; remark?: string }, at: At) =>
  apiPost('/paper/submission/updateStatus', data, undefined, at)
/**
 * One status and one remark go to all the papers in `ids`; papers that need different remarks need
 * separate calls.
 */
export const batchUpdatePaperSubmissionStatus = (
  data: { ids: string[]; status: string; remark: string },
  at: At,
) => apiPost('/paper/submission/batchUpdateStatus', data, undefined, at)
export const deletePaperSubmissions = (ids: string[], at: At) =>
  apiPost('/paper/submission/delete', ids, undefined, at)
/**
 * The id is in the path, so the body stays empty. The reply may lack `acceptanceLetterUrl`, so
 * check it before using it as a link.
 */
export const regeneratePaperAcceptanceLetter = (id: string, at: At) =>
  apiPost<{ acceptanceLetterUrl?: string }>(
    p`/paper/submission/regenerateAcceptanceLetter/${id}`,
    {},
    undefined,
    at,
  )

export const updatePosterPublishStatus = (data: { id: string; posterPublishStatus: number }, at: At) =>
  apiPost('/paper/submission/updatePosterPublishStatus', data, undefined, at)
export const batchUpdatePosterPublishStatus = (
  data: { ids: string[]; posterPublishStatus: number },
  at: At,
) => apiPost('/paper/submission/batchUpdatePosterPublishStatus', data, undefined, at)
export const batchUpdatePosterRecommend = (data: { ids: string[]; posterRecommend: number }, at: At) =>
  apiPost('/paper/submission/batchUpdatePosterRecommend', data, undefined, at)

export const listPaperReviewers = (query: Params, at: At) => read<Page>('/paper/reviewer/list', query, at)
/**
 * Takes the conference's id and answers with plain rows, where `listPaperReviewers` answers with a
 * page.
 */
export const listPaperReviewersByActivity = (activityId: string, at: At) =>
  read<Rows>(p`/paper/reviewer/listByActivityId/${activityId}`, undefined, at)
export const savePaperReviewer = (data: Params, at: At) =>
  apiPost('/paper/reviewer/save', data, undefined, at)
export const updatePaperReviewer = (data: Params, at: At) =>
  apiPost('/paper/reviewer/update', data, undefined, at)
export const deletePaperReviewers = (ids: string[], at: At) =>
  apiPost('/paper/reviewer/delete', ids, undefined, at)

/** Who reviews which topic */
export const listReviewerGroups = (paperCallId: string, at: At) =>
  read<Rows>('/paper/reviewer/group/list', { paperCallId }, at)
/**
 * One record ties one reviewer to one category within one call for papers, so two reviewers for a
 * category take two saves.
 */
export const saveReviewerGroup = (
  data: { paperCallId: string; categoryId: string; reviewerId: string },
  at: At,
) => apiPost('/paper/reviewer/group/save', data, undefined, at)
export const deleteReviewerGroups = (ids: string[], at: At) =>
  apiPost('/paper/reviewer/group/delete', ids, undefined, at)

export const listAssignmentsBySubmission = (id: string, at: At) =>
  read<Rows>(p`/paper/assignment/findBySubmission/${id}`, undefined, at)
/**
 * Names one paper and any number of reviewers for it.
 */
export const assignReviewersManually = (
  data: { submissionId: string; reviewerIds: string[]; operatorId?: string },
  at: At,
) => apiPost('/paper/assignment/assignManual', data, undefined, at)
/**
 * Only the call for papers is named: which reviewer gets which paper is left to the server.
 */
export const assignReviewersAutomatically = (data: { paperCallId: string; operatorId?: string }, at: At) =>
  apiPost('/paper/assignment/assignAuto', data, undefined, at)
export const deletePaperAssignments = (ids: string[], at: At) =>
  apiPost('/paper/assignment/delete', ids, undefined, at)

/** A line for each dimension that a reviewer has marked */
export const listScoresBySubmission = (id: string, at: At) =>
  read<Rows>(p`/paper/score/findBySubmission/${id}`, undefined, at)
/**
 * Both ids are needed to pick out one reviewer's marks on one paper, and they go as parameters,
 * not in the path.
 */
export const getReviewerScoreDetail = (query: { submissionId: string; reviewerId: string }, at: At) =>
  read<Found<'detail'>>('/paper/score/reviewerDetail', query, at)

/**
 * Wants the id of the call for papers, not of the conference, as does `getReviewProgress`;
 * `getPaperCallByActivity` gets from one to the other.
 */
export const getSubmissionStats = (paperCallId: string, at: At) =>
  read<Found<'stats'>>(p`/paper/statistics/submissionStats/${paperCallId}`, undefined, at)
export const getReviewProgress = (paperCallId: string, at: At) =>
  read<Found<'progress'>>(p`/paper/statistics/reviewProgress/${paperCallId}`, undefined, at)
