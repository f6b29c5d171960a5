import { apiGet, apiPost, type At, type Params } from '../request.ts'

// Rooms on sale, day by day

export const listHotelRoomStocks = (query: Params, at?: At) =>
  apiGet('/hotel/hotelactivityroomstock/list', { page: 1, limit: 500, ...query }, at)
export const quickSaveHotelRoomStockCell = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickSaveCell', data, undefined, at)
export const quickBatchSetupHotelRoomStock = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/quickBatchSetup', data, undefined, at)
export const batchSaveHotelRoomStockCells = (data: Params, at?: At) =>
  apiPost('/hotel/hotelactivityroomstock/batchSaveCells', data, undefined, at)

export const listHotelRoomStockLogs = (stockId: string, query?: Params, at?: At) =>
  apiGet('/hotel/hotelactivityroomstocklog/list', { stockId, page: 1, limit: 50, ...query }, at)
export const listHotelRoomStockLogPage = (query: Params, at?: At) =>
  apiGet('/hotel/hotelactivityroomstocklog/page', { page: 1, limit: 30, ...query }, at)
