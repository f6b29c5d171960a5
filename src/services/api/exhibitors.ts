/*
 * Keeps a conference's exhibitors and the template that their list is shown with. Exhibitors are
 * listed by query and then read, changed or deleted by id, while the template belongs to the
 * conference and is found by `activityId`.
 */
import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

/** Rows may lack the long introductions; the record has them. */
export const listMerchants = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/merchant/merchant/list', query, at)
/**
 * The record may come as `merchant` or as `data`; callers have to try both.
 */
export const getMerchant = (id: string, at: At) =>
  read<{ merchant?: Row; data?: Row }>(p`/merchant/merchant/info/${id}`, undefined, at)
export const saveMerchant = (data: Params, at: At) => apiPost('/merchant/merchant/save', data, undefined, at)
export const updateMerchant = (data: Params, at: At) =>
  apiPost('/merchant/merchant/update', data, undefined, at)
/**
 * Takes an array despite its singular name: one exhibitor is deleted with ['7'].
 */
export const deleteMerchant = (ids: string[], at: At) =>
  apiPost('/merchant/merchant/delete', ids, undefined, at)

// How the list of exhibitors looks on the attendee site
export const getMerchantTemplate = (activityId: string, at: At) =>
  read<{ merchantTemplate?: string }>(p`/merchant/merchant/getMerchantTemplate/${activityId}`, undefined, at)
/**
 * Sends `activityId` in the body, while reading the template puts it in the path.
 */
export const updateMerchantTemplate = (activityId: string, merchantTemplate: string, at: At) =>
  apiPost<{ merchantTemplate?: string }>(
    '/merchant/merchant/updateMerchantTemplate',
    { activityId, merchantTemplate },
    undefined,
    at,
  )
