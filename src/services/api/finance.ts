import { apiGet, type At, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { silent } from './options.ts'

// The finance cockpit

export const getFinanceCockpitOverview = (lite = false, at?: At) =>
  apiGet('/price/finance/cockpit/overview', lite ? { lite } : undefined, silent, at)
export const getFinanceCockpitTrends = (months = 6, at?: At) =>
  apiGet('/price/finance/cockpit/trends', { months }, silent, at)
export const listFinanceCockpitRecentActivities = (limit = 8, at?: At) =>
  apiGet('/price/finance/cockpit/recent-activities', { limit }, silent, at)
/** `appid` narrows the figures; it isn't the call's tenant. */
export const getSettleFinancialRadar = (appid?: string, at?: At) =>
  apiGet('/activity/activitysettle/financialRadar', { appid: normalizeAppid(appid) }, silent, at)
export const getCentralDashboard = (query: Params, at?: At) =>
  apiGet('/activity/dashboard/central', query, silent, at)
