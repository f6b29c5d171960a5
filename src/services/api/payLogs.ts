import type { Row } from '../format/record.ts'
import { buildApiUrl, type At, type PageResult, type Params } from '../request.ts'
import type { LogReply } from './logs.ts'
import { exactTenant, inTenant, read } from './options.ts'

// What attendees paid, and what the payment channels pay out. "ALL" stands for all accounts

export const pagePayLogs = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/sys/paylog/page', inTenant(query, at), exactTenant(at))
export const getPayLogStats = (query: Params, at: At) =>
  read<{ stats?: Row; data?: Row }>('/sys/paylog/stats', inTenant(query, at), exactTenant(at))
/** What a channel pays out together, a day each */
export const getPayLogDailySummary = (query: Params, at: At) =>
  read<{ data?: { list?: Row[] } }>(
    '/sys/paylog/dailySummary',
    inTenant({ ...query, onlyActive: 1 }, at),
    exactTenant(at),
  )
/** All that a channel has said of one order. The settle mode and fee rate, where given, are what fees are worked out by */
export const listPayLogsByOrderSn = (query: { orderSn: string } & Params, at: At) =>
  read<LogReply>('/sys/paylog/listByOrderSn', inTenant(query, at), exactTenant(at))

export const payLogExportUrl = (query: Params, at: At) =>
  buildApiUrl('/sys/paylog/export', inTenant(query, at))
/** Days and single payments in one workbook */
export const payLogCombinedExportUrl = (query: Params, at: At) =>
  buildApiUrl(
    '/sys/paylog/exportCombined',
    inTenant({ ...query, viewType: 'PAY_SUCCESS', onlyActive: 1 }, at),
  )
export const payLogDailySummaryExportUrl = (query: Params, at: At) =>
  buildApiUrl(
    '/sys/paylog/exportDailySummary',
    inTenant({ ...query, viewType: 'DAILY_SUMMARY', onlyActive: 1 }, at),
  )
