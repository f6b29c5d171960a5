import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

// Invoices that attendees ask for, and invoice titles

export const listInvoiceCollects = (query: Params, at?: At) =>
  apiGet('/activity/activityinvoicecollect/list', query, silent, at)
export const updateInvoiceCollect = (data: Params, at?: At) =>
  apiPost('/activity/activityinvoicecollect/update', data, undefined, at)
export const deleteInvoiceCollect = (ids: string[], at?: At) =>
  apiPost('/activity/activityinvoicecollect/delete', ids, undefined, at)
export const syncInvoiceCollectsFromRegistrations = (activityId: string, at?: At) =>
  apiPost('/activity/activityinvoicecollect/syncFromRegistrations', {}, { activityId }, at)

export const listInvoiceTitles = (query: Params, at?: At) =>
  apiGet('/invoice/invoice/list', query, silent, at)
export const saveInvoiceTitle = (data: Params, at?: At) =>
  apiPost('/invoice/invoice/save', data, undefined, at)
export const updateInvoiceTitle = (data: Params, at?: At) =>
  apiPost('/invoice/invoice/update', data, undefined, at)
export const deleteInvoiceTitle = (ids: string[], at?: At) =>
  apiPost('/invoice/invoice/delete', ids, undefined, at)
export const findInvoiceByInvoiceName = (invoiceName: string, at?: At) =>
  apiGet('/web/invoice/findByInvoiceName', { invoiceName }, silent, at)
