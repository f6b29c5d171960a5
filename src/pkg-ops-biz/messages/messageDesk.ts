import type { PageState } from '@/components/page/usePage.ts'
import type { Row } from '@/services/format/record.ts'
import type { At, PageResult, Params } from '@/services/request.ts'

/** What all parts of the page stand on */
export interface MessageDesk {
  page: PageState
  /** The account that sends text messages; empty while none is chosen */
  readonly appid: string
  /** The account whose followers get template messages; empty where all accounts are in view */
  readonly wechatAppid: string
  /** May send what costs money */
  readonly canSend: boolean
  balance: { value?: number | null; reload: (how?: { quiet: boolean }) => Promise<boolean> }
}

/** How a list of the sending account loads a page, narrowed to the conference if there is one. */
export const accountPages =
  <Entry>(
    desk: MessageDesk,
    ask: (query: Params, at: At) => Promise<{ page?: PageResult<Row> }>,
    toEntry: (row: Row) => Entry,
  ) =>
  async (range: { page: number; limit: number }, question: object = {}) => {
    const activityId = desk.page.activityId || undefined
    const { page } = await ask({ activityId, ...question, ...range }, desk.appid)
    return { ...page, list: page?.list?.map(toEntry) }
  }
