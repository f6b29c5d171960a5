/*
 * Reads and writes the room stock of hotels and reads its change logs. The lists put default
 * paging before the caller's query, so the caller's values win. Both batch writes add `slow`; the
 * single cell goes without it.
 */
import type { Row } from '../format/record.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Rooms on sale, day by day

type Paged = { page?: PageResult<Row> } & PageResult<Row>

/**
 * A query with limit 100 leaves as page 1 and limit 100. Rows may come under `page` or at the top
 * level.
 */
export const listHotelRoomStocks = (query: Params, at: At) =>
  read<Paged>('/hotel/hotelactivityroomstock/list', { page: 1, limit: 500, ...query }, at)
export const quickSaveHotelRoomStockCell = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickSaveCell', data, undefined, at)
export const quickBatchSetupHotelRoomStock = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickBatchSetup', data, undefined, slow, at)
export const batchSaveHotelRoomStockCells = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivityroomstock/batchSaveCells', data, undefined, slow, at)

/**
 * `query` may be undefined, which spreads to nothing. A `stockId` inside it would replace the
 * argument.
 */
export const listHotelRoomStockLogs = (stockId: string, query: Params | undefined, at: At) =>
  read<Paged & { result?: Row[] }>(
    '/hotel/hotelactivityroomstocklog/list',
    { stockId, page: 1, limit: 50, ...query },
    at,
  )
export const listHotelRoomStockLogPage = (query: Params, at: At) =>
  read<Paged>('/hotel/hotelactivityroomstocklog/page', { page: 1, limit: 30, ...query }, at)
