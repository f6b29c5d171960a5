import type { Row } from '../format/record.ts'
import { apiGet, buildApiUrl, type At, type PageResult, type Params } from '../request.ts'
import { silent } from './options.ts'

// How long attendees have watched: each hall credits them a few seconds at a time

export const getHourLogAnalysis = (query: Params, at?: At) =>
  apiGet<{ data?: { metrics?: Row; placeComparison?: Row[] } }>(
    '/place/placeactivityhourlog/analysis',
    query,
    silent,
    at,
  )
export const pageHourLogSummary = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> } & PageResult<Row>>(
    '/place/placeactivityhourlog/summaryPage',
    query,
    silent,
    at,
  )
export const getHourLogUserDetail = (query: Params, at?: At) =>
  apiGet<{ data?: { summary?: Row; flowList?: Row[] } }>(
    '/place/placeactivityhourlog/userDetail',
    query,
    silent,
    at,
  )
export const buildHourLogExportUrl = (filters: Params) =>
  buildApiUrl('/place/placeactivityhourlog/export', filters)
/** Summary, every flow, and the analysis: what authorities ask for. */
export const buildHourLogFullExportUrl = (filters: Params) =>
  buildApiUrl('/place/placeactivityhourlog/exportFull', {
    ...filters,
    sheetSummary: 1,
    sheetFlow: 1,
    sheetAnalysis: 1,
  })
