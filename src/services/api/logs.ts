import type { Row } from '../format/record.ts'
import { apiGet, type At, type Params } from '../request.ts'
import { silent } from './options.ts'

/** Services put their rows in different places. */
export interface LogReply {
  list?: Row[]
  data?: Row[]
  result?: Row[]
}

export const listBizOperationLogPage = (query: Params, at?: At) =>
  apiGet('/sys/bizoperationlog/page', query, silent, at)
export const listBizOperationLogsByBiz = (query: Params, at?: At) =>
  apiGet<LogReply>('/sys/bizoperationlog/listByBiz', query, silent, at)
export const listSysLogs = (query: Params, at?: At) => apiGet('/sys/log/list', query, silent, at)
