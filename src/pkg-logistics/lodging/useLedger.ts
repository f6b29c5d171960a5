import { reactive, type Ref } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import type { At } from '@/services/request.ts'

/** What takes a record on from the state that it's in */
export interface Step<Entry> {
  text: string
  ask: (entry: Entry) => HostModalOptions
  send: (id: string, at: At) => Promise<unknown>
  done: string
  failed: string
}

interface LedgerOptions<Entry> {
  page: PageState
  load: Parameters<typeof pagesOf<Entry>>[1]
  toEntry: (row: Row) => Entry
  /** Absent: all hotels */
  question?: () => { hotelActivityId?: string }
  limit: number
  steps: Record<number, Step<Entry>>
  lock: Ref<boolean>
  /** After a step that was taken, or may have been */
  changed?: () => unknown
}

/** Handovers or settlements, each with the one step that its state allows. */
export function useLedger<Entry extends { id: string; status?: number }>(options: LedgerOptions<Entry>) {
  const { page, load, toEntry, question, limit, steps, lock, changed } = options
  const list = usePagedList({
    question,
    load: pagesOf(page, load, toEntry),
    key: ({ id }: Entry) => id,
    limit,
  })

  /** What was read in the question must still be true: amounts can't be taken back. */
  async function checkAgain(entry: Entry) {
    if (!(await list.reload({ quiet: true }))) throw list.error
    const now = list.rows.find(({ id }) => id === entry.id)
    if (!isSame(now, entry)) throw new Outdated('记录刚有更新，请核对后再操作')
  }
  const reload = () => {
    changed?.()
    return list.reload({ quiet: true })
  }
  const actions = new Map(
    Object.entries(steps).map(([status, { ask, send, done, failed }]) => [
      Number(status),
      useAction(
        async (entry: Entry) => {
          await checkAgain(entry)
          await send(entry.id, page.at)
          toastSuccess(done)
        },
        { ask, failed, lock, reload },
      ),
    ]),
  )

  return reactive({
    list,
    busy: lock,
    /** What its key says; undefined when there is nothing to do */
    stepOf: ({ status }: Entry) => steps[status ?? 0]?.text,
    take: async (entry: Entry) => actions.get(entry.status ?? 0)?.(entry),
  })
}
