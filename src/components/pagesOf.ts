import type { PageState } from './page/usePage.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import type { At, PageResult, Params } from '@/services/request.ts'

/** Rows stand in `page`, or beside `code` as `list` or `result` */
type Reply<Stats> = { page?: PageResult<Row>; result?: unknown; stats?: Stats } & PageResult<Row>

/** How a list of the page's conference loads a page; without a conference it's empty. */
export const pagesOf =
  <Entry, Stats = undefined>(
    page: PageState,
    ask: (query: Params, at: At) => Promise<Reply<Stats>>,
    toEntry: (row: Row) => Entry,
  ) =>
  async (range: { page: number; limit: number }, question?: object) => {
    const { activityId } = page
    if (!activityId) return undefined
    const reply = await ask({ activityId, ...question, ...range }, page.at)
    const { list, totalCount = reply.totalCount, hasMore } = reply.page ?? reply
    return { list: (list ?? rowsOf(reply.result)).map(toEntry), totalCount, hasMore, stats: reply.stats }
  }
