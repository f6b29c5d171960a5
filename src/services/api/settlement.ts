import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { exactTenant, inTenant, read } from './options.ts'

// The books of conferences: settle sheets, what was paid and invoiced on them, the books' lock, staff commissions

type Found = { result?: Row[]; data?: Row[] }

/** With the invoice logs of the whole conference beside the rows */
export const listActivitySettles = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> & { invoiceLogs?: Row[] } }>(
    '/activity/activitysettle/list',
    inTenant(query, at),
    exactTenant(at),
  )
/** What the server makes of a conference's sheets: one entry for income, one for costs */
export const getActivitySettleAnalysis = (query: Params, at: At) =>
  read<Found>('/activity/activitysettle/analysis', inTenant(query, at), exactTenant(at))
export const getActivitySettle = (id: string, at: At) =>
  read<{ activitySettle?: Row; data?: Row }>(p`/activity/activitysettle/info/${id}`, undefined, at)
export const saveActivitySettle = (data: Params, at: At) =>
  apiPost('/activity/activitysettle/save', data, undefined, at)
export const updateActivitySettle = (data: Params, at: At) =>
  apiPost('/activity/activitysettle/update', data, undefined, at)
/** What the client pays towards a cost, and nothing else */
export const onlyUpdateActivitySettle = (data: Params, at: At) =>
  apiPost('/activity/activitysettle/onlyUpdate', data, undefined, at)
/** Their receipts, payments and invoices go with them. */
export const deleteActivitySettles = (ids: string[], at: At) =>
  apiPost('/activity/activitysettle/delete', ids, undefined, at)
export const payActivitySettle = (data: Params, at: At) =>
  apiPost('/activity/activitysettle/pay', data, undefined, at)
export const invoiceActivitySettle = (data: Params, at: At) =>
  apiPost('/activity/activitysettle/invoice', data, undefined, at)
export const batchInvoiceActivitySettles = (records: Params[], at: At) =>
  apiPost('/activity/activitysettle/batchInvoice', inTenant({ records }, at), undefined, at)
/** The sheets that match, as a spreadsheet */
export const buildSettleExportUrl = (filter: Params) =>
  buildApiUrl('/activity/activitysettle/export', { ...filter, appid: normalizeAppid(filter.appid) })

export const listSettlePriceLogs = (activitySettleId: string, at: At) =>
  read<Found>('/activity/activitysettlepricelog/findByActivitySettleId', { activitySettleId }, at)
export const listSettleInvoiceLogs = (activitySettleId: string, at: At) =>
  read<Found>('/activity/activitysettleinvoicelog/findByActivitySettleId', { activitySettleId }, at)

// What sheets name, for one tenant

const listOfTenant = (path: string, at: At, query: Params = {}) =>
  read<Found>(path, inTenant(query, at), exactTenant(at))

export const listPriceBanks = (at: At) => listOfTenant('/price/pricebank/findAll', at)
export const listPriceConfigs = (at: At) => listOfTenant('/price/priceconfig/findAll', at)
export const listClients = (at: At) => listOfTenant('/client/client/findAll', at)
export const listSuppliers = (at: At) => listOfTenant('/supplier/supplier/findAll', at)

// Closed books

export const getSettlementLockStatus = (activityId: string, at: At) =>
  read<{ locked?: unknown; lockTime?: string; lockUser?: string }>(
    p`/activity/commission/settlement-lock-status/${activityId}`,
    undefined,
    at,
  )
export const lockSettlement = (activityId: string, reason: string, at: At) =>
  apiPost(p`/activity/commission/lock-settlement/${activityId}`, reason ? { reason } : {}, undefined, at)
export const unlockSettlement = (activityId: string, reason: string, at: At) =>
  apiPost(p`/activity/commission/unlock-settlement/${activityId}`, reason ? { reason } : {}, undefined, at)

// Commissions

/** The share of the profit that goes to the staff */
export const updateActivityStatus = (id: string, rate: number, at: At) =>
  apiPost('/activity/activity/updatestatus', { id, rate }, undefined, at)
export const listCommissionRoles = (activityId: string, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityrole/list', { page: 1, limit: 1000, activityId }, at)
export const getActivityRolePermissions = (roleId: string, at: At) =>
  read<Record<'menuIds' | 'moduleCodes' | 'permCodes', unknown>>(
    p`/activity/activityrole/permissions/${roleId}`,
    undefined,
    at,
  )
/** Replaces the member's grants, too. */
export const updateCommissionRole = (data: Params, at: At) =>
  apiPost('/activity/activityrole/update', data, undefined, at)
export const listCommissionPaymentLogs = (activityId: string, at: At) =>
  read<{ paymentLogs?: Row[] }>(p`/activity/commission/payment-logs/${activityId}`, undefined, at)
export const payCommissionIndividual = (data: Params, at: At) =>
  apiPost('/activity/commission/pay-individual', data, undefined, at)
export const directPayCommissions = (data: Params, at: At) =>
  apiPost('/activity/commission/direct-pay', data, undefined, at)
