import type { Row } from '../format/record.ts'
import { type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inTenant, read } from './options.ts'

/** Services put their rows in different places. */
export interface LogReply {
  list?: Row[]
  data?: Row[]
  result?: Row[]
}

/** What was done in one conference, or in all of an account. "ALL" stands for all accounts. */
export const listBizOperationLogPage = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/sys/bizoperationlog/page', inTenant(query, at), exactTenant(at))
export const listBizOperationLogsByBiz = (query: Params, at: At) =>
  read<LogReply>('/sys/bizoperationlog/listByBiz', query, at)
/** Which methods of the server ran, for whom and how long. */
export const listSysLogs = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/sys/log/list', query, exactTenant(at))
