import type { Row } from '../format/record.ts'
import { apiGet, apiPost, type At, type PageResult, type Params } from '../request.ts'
import { slow } from './options.ts'

// Rooms on sale, day by day

type Paged = { page?: PageResult<Row> } & PageResult<Row>

export const listHotelRoomStocks = (query: Params, at?: At) =>
  apiGet<Paged>('/hotel/hotelactivityroomstock/list', { page: 1, limit: 500, ...query }, at)
export const quickSaveHotelRoomStockCell = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickSaveCell', data, undefined, at)
export const quickBatchSetupHotelRoomStock = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickBatchSetup', data, undefined, slow, at)
export const batchSaveHotelRoomStockCells = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/batchSaveCells', data, undefined, slow, at)

export const listHotelRoomStockLogs = (stockId: string, query?: Params, at?: At) =>
  apiGet<Paged & { result?: Row[] }>(
    '/hotel/hotelactivityroomstocklog/list',
    { stockId, page: 1, limit: 50, ...query },
    at,
  )
export const listHotelRoomStockLogPage = (query: Params, at?: At) =>
  apiGet<Paged>('/hotel/hotelactivityroomstocklog/page', { page: 1, limit: 30, ...query }, at)
