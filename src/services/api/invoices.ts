/*
 * Works on two separate record sets: the invoice requests of a conference and the stored invoice
 * titles. Each has its list, update and delete calls, and only the titles have a save. Requests
 * can also be synced from registrations.
 */
import type { Row } from '../format/record.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Invoices that attendees ask for, and invoice titles

export const listInvoiceCollects = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; stats?: Row }>('/activity/activityinvoicecollect/list', query, at)
export const updateInvoiceCollect = (data: Params, at: At) =>
  apiPost('/activity/activityinvoicecollect/update', data, undefined, at)
export const deleteInvoiceCollect = (ids: string[], at: At) =>
  apiPost('/activity/activityinvoicecollect/delete', ids, undefined, at)
/**
 * Sends the activity's id beside an empty body and adds `slow`. `summary` may be missing from the
 * reply.
 */
export const syncInvoiceCollectsFromRegistrations = (activityId: string, at: At) =>
  apiPost<{ summary?: Row }>(
    '/activity/activityinvoicecollect/syncFromRegistrations',
    {},
    { activityId },
    slow,
    at,
  )

export const listInvoiceTitles = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/invoice/invoice/list', query, at)
export const saveInvoiceTitle = (data: Params, at: At) =>
  apiPost('/invoice/invoice/save', data, undefined, at)
export const updateInvoiceTitle = (data: Params, at: At) =>
  apiPost('/invoice/invoice/update', data, undefined, at)
export const deleteInvoiceTitle = (ids: string[], at: At) =>
  apiPost('/invoice/invoice/delete', ids, undefined, at)
/**
 * `result` is `unknown` on purpose of the type: callers must check its shape before they use it.
 */
export const findInvoiceByInvoiceName = (invoiceName: string, at: At) =>
  read<{ result?: unknown }>('/web/invoice/findByInvoiceName', { invoiceName }, at)
