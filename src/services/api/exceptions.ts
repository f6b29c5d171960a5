/*
 * Lists, counts, records and handles exception work orders, and uploads files for them. The calls
 * are split between two roots: listing, saving, handling and uploading go to `/web`, while
 * counting, reading one, updating and deleting go to `/activity`. Keep that split in mind when
 * changing a path, since the two lists are different endpoints.
 */
import { apiUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, read } from './options.ts'

// Exception work orders and their photos
type Counted = { stats?: unknown }

export const listExceptionEvents = (query: Params, at: At) =>
  read<Counted & { page?: PageResult<Row> }>('/web/activityexceptionevent/list', query, at)
/** Asks for one record only: the figures beside it count. */
export const countExceptionEvents = (activityId: string, at: At) =>
  read<Counted>('/activity/activityexceptionevent/list', { activityId, page: 1, limit: 1 }, at)
export const getExceptionEvent = (id: string, at: At) =>
  read<{ event?: Row }>(p`/activity/activityexceptionevent/info/${id}`, undefined, at)
/**
 * Creates under `/web`, though `updateExceptionEvent` changes records under `/activity`.
 */
export const saveExceptionEvent = (data: Params, at: At) =>
  apiPost('/web/activityexceptionevent/save', data, undefined, at)
/** What anybody on site may do: the state and a note. */
export const handleExceptionEvent = (data: { id: string; status: string; handleResult: string }, at: At) =>
  apiPost('/web/activityexceptionevent/handle', data, undefined, at)
/**
 * Takes whatever fields the caller sends, where handling is held by its type to an id, a state and
 * a note.
 */
export const updateExceptionEvent = (data: Params, at: At) =>
  apiPost('/activity/activityexceptionevent/update', data, undefined, at)
export const deleteExceptionEvents = (ids: string[], at: At) =>
  apiPost('/activity/activityexceptionevent/delete', ids, undefined, at)
/**
 * The two undefined arguments keep `at` in fifth place.
 */
export const uploadWebFile = (file: File, at: At) =>
  apiUpload('/web/upload', file, undefined, undefined, exactTenant(at))
