import type { Row } from '../format/record.ts'
import { apiGet, type At, type Params } from '../request.ts'
import { exactTenant, inTenant, silent } from './options.ts'

// An account's money at a glance. "ALL" stands for all accounts

export const getFinanceCockpitOverview = (lite = false, at?: At) =>
  apiGet<{ kpi?: Row; data?: { kpi?: Row } }>(
    '/price/finance/cockpit/overview',
    lite ? { lite } : undefined,
    silent,
    exactTenant(at),
  )
export const getFinanceCockpitTrends = (months = 6, at?: At) =>
  apiGet<{ trends?: Row[]; data?: { trends?: Row[] } }>(
    '/price/finance/cockpit/trends',
    { months },
    silent,
    exactTenant(at),
  )
export const listFinanceCockpitRecentActivities = (limit = 8, at?: At) =>
  apiGet<{ list?: Row[]; data?: { list?: Row[] } }>(
    '/price/finance/cockpit/recent-activities',
    { limit },
    silent,
    exactTenant(at),
  )

/** What is open: how many, and how much in yuan */
type FinancialRadar = Partial<
  Record<
    `${'unmatchedWater' | 'pendingReceivable' | 'pendingInvoice' | 'pendingTransform'}${'Count' | 'Amount'}`,
    number
  >
>
export const getSettleFinancialRadar = (at?: At) =>
  apiGet<{ radar?: FinancialRadar; data?: { radar?: FinancialRadar } }>(
    '/activity/activitysettle/financialRadar',
    inTenant({}, at),
    silent,
    exactTenant(at),
  )
/** What all conferences are doing in a period; for administrators of the platform */
export const getCentralDashboard = (query: Params, at?: At) =>
  apiGet<{ data?: Row }>('/activity/dashboard/central', inTenant(query, at), silent, exactTenant(at))
