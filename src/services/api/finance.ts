import type { Row } from '../format/record.ts'
import { type At, type Params } from '../request.ts'
import { exactTenant, inTenant, read } from './options.ts'

// An account's money at a glance. "ALL" stands for all accounts

export const getFinanceCockpitOverview = (lite = false, at: At) =>
  read<{ kpi?: Row; data?: { kpi?: Row } }>(
    '/price/finance/cockpit/overview',
    lite ? { lite } : undefined,
    exactTenant(at),
  )
export const getFinanceCockpitTrends = (months = 6, at: At) =>
  read<{ trends?: Row[]; data?: { trends?: Row[] } }>(
    '/price/finance/cockpit/trends',
    { months },
    exactTenant(at),
  )
export const listFinanceCockpitRecentActivities = (limit = 8, at: At) =>
  read<{ list?: Row[]; data?: { list?: Row[] } }>(
    '/price/finance/cockpit/recent-activities',
    { limit },
    exactTenant(at),
  )

/** What is open: how many, and how much in yuan */
type FinancialRadar = Partial<
  Record<
    `${'unmatchedWater' | 'pendingReceivable' | 'pendingInvoice' | 'pendingTransform'}${'Count' | 'Amount'}`,
    number
  >
>
export const getSettleFinancialRadar = (at: At) =>
  read<{ radar?: FinancialRadar; data?: { radar?: FinancialRadar } }>(
    '/activity/activitysettle/financialRadar',
    inTenant({}, at),
    exactTenant(at),
  )
/** What all conferences are doing in a period; for administrators of the platform */
export const getCentralDashboard = (query: Params, at: At) =>
  read<{ data?: Row }>('/activity/dashboard/central', inTenant(query, at), exactTenant(at))
