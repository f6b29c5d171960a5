import type { Row } from '../format/record.ts'
import { buildApiUrl, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// How long attendees have watched: each hall credits them a few seconds at a time

export const getHourLogAnalysis = (query: Params, at: At) =>
  read<{ data?: { metrics?: Row; placeComparison?: Row[] } }>(
    '/place/placeactivityhourlog/analysis',
    query,
    at,
  )
export const pageHourLogSummary = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> } & PageResult<Row>>('/place/placeactivityhourlog/summaryPage', query, at)
export const getHourLogUserDetail = (query: Params, at: At) =>
  read<{ data?: { summary?: Row; flowList?: Row[] } }>('/place/placeactivityhourlog/userDetail', query, at)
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
