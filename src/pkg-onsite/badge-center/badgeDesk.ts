import type { Ref } from 'vue'
import { figure } from '@/components/kit/tone.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { quietly } from '@/services/api/options.ts'
import type { Row } from '@/services/format/record.ts'
import { type At, type PageResult, type Params } from '@/services/request.ts'

/** What all parts of the badge page work with. */
export interface BadgeDesk {
  page: PageState
  /** One change, or one print, at a time */
  lock: Ref<boolean>
}

type Reply = { page?: PageResult<Row> } & PageResult<Row>

/** How a list of the conference loads a page; without a conference it's empty. */
export const pagesOf =
  <Entry>(desk: BadgeDesk, ask: (query: Params, at: At) => Promise<Reply>, toEntry: (row: Row) => Entry) =>
  async (at: { page: number; limit: number }, question: object | undefined) => {
    const { activityId } = desk.page
    if (!activityId) return undefined
    const reply = await ask({ activityId, ...question, ...at }, quietly(desk.page.at))
    const { list, totalCount } = reply.page ?? reply
    return { list: list?.map(toEntry), totalCount }
  }

/** How many there are; a dash until it's known */
export const totalOf = ({ state, total }: { state: string; total: number }) =>
  figure(state === 'filled' || state === 'empty' ? total : undefined)
