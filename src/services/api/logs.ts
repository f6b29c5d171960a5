import { apiGet, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

export const listBizOperationLogPage = (query: Params, at?: At) =>
  apiGet('/sys/bizoperationlog/page', query, silent, at)
export const listBizOperationLogsByBiz = (query: Params, at?: At) =>
  apiGet('/sys/bizoperationlog/listByBiz', query, silent, at)
export const listSysLogs = (query: Params, at?: At) => apiGet('/sys/log/list', query, silent, at)
export const listPayLogsByOrderSn = (orderSn: string, at?: At) =>
  apiGet('/sys/paylog/listByOrderSn', { orderSn }, silent, at)
