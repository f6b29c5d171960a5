import type { Row } from '../format/record.ts'
import { apiGet, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, silent } from './options.ts'

/** Services put their rows in different places. */
export interface LogReply {
  list?: Row[]
  data?: Row[]
  result?: Row[]
}

/** What was done in one conference, or in all of an account. "ALL" stands for all accounts. */
export const listBizOperationLogPage = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>(
    '/sys/bizoperationlog/page',
    inTenant(query, at),
    silent,
    exactTenant(at),
  )
export const listBizOperationLogsByBiz = (query: Params, at?: At) =>
  apiGet<LogReply>('/sys/bizoperationlog/listByBiz', query, silent, at)
/** Which methods of the server ran, for whom and how long. */
export const listSysLogs = (query: Params, at?: At) =>
  apiGet<{ page?: PageResult<Row> }>('/sys/log/list', query, silent, exactTenant(at))
