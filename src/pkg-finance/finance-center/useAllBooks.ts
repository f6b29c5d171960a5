import { computed, reactive } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listEvaluationSummaryActivities } from '@/services/api/evaluation.ts'
import { listFinanceCockpitRecentActivities } from '@/services/api/finance.ts'
import { getSettlementLockStatus, listActivitySettles } from '@/services/api/settlement.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { isRefusal } from '@/services/request.ts'
import { toActivitySettle, type ActivitySettle } from '../books/settleSheets.ts'
import {
  aggregateSettlesByActivity,
  isFound,
  locksOf,
  settleRiskFilters,
  sumOfMoney,
  type RiskFilter,
} from './bookSummaries.ts'
import type { Account } from './useFinanceCenter.ts'

interface Question {
  activityId: string
  at: string
}

/** Some lists are closed to some of those who keep books: then the other one has to do. */
async function unlessRefused(lists: Promise<Row[]>[]) {
  const outcomes = await Promise.allSettled(lists)
  const errors = outcomes.flatMap((one) => (one.status === 'rejected' ? [one.reason as unknown] : []))
  const outage = errors.find((error) => !isRefusal(error))
  if (outage || errors.length === lists.length) throw outage ?? errors[0]
  return outcomes.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []))
}

async function readLocks({ activityId, at }: Question) {
  const lists = activityId
    ? [getSettlementLockStatus(activityId, at).then(({ locked }) => [{ activityId, isLocked: locked }])]
    : [
        listFinanceCockpitRecentActivities(50, at).then(({ list, data }) => rowsOf(list ?? data?.list)),
        listEvaluationSummaryActivities(at).then(({ summaries }) => rowsOf(summaries)),
      ]
  return locksOf(...(await unlessRefused(lists)))
}

/** The books of all conferences, or of one: who owes, what is to be invoiced, whose books are still open. */
export function useAllBooks(account: Account, state: RiskFilter) {
  const filter = reactive({ state, key: '' })
  const question = () => ({ activityId: account.activityId, at: account.at })
  const load = async (part: object, { activityId, at }: Question) => {
    const { page } = await listActivitySettles({ activityId, ...part }, at)
    return { ...page, list: rowsOf(page?.list).map(toActivitySettle) }
  }
  const key = ({ id }: ActivitySettle) => id
  let first: ReturnType<typeof load>

  const list = usePagedList({
    question,
    /** The first page shows soon, the second brings all the rest: a conference's debt may stand on the last one. */
    async load(at, asked) {
      if (at.page === 1) return (first = load(at, asked))
      const all = readAll((part) => (part.page === 1 ? first : load(part, asked)), key, at.limit)
      return { list: await all, hasMore: false }
    },
    ...{ key, limit: 200 },
  })
  const locks = useLoad(readLocks, question)

  async function reload(how?: { quiet: boolean }) {
    void locks.reload({ quiet: true })
    if (await list.reload(how)) await list.more()
  }

  const summaries = computed(() => aggregateSettlesByActivity(list.rows, locks.value))
  const shown = computed(() => {
    const { keeps } = settleRiskFilters.find(({ value }) => value === filter.state)!
    return summaries.value.filter((one) => keeps(one) && isFound(one, filter.key))
  })

  return reactive({
    ...{ filter, list, locks, shown, reload, more: list.more },
    /** Nobody knows yet which books are open */
    awaitsLocks: computed(() => filter.state === 'unlocked' && !locks.value),
    sums: computed(() => sumOfMoney(shown.value)),
    narrowed: computed(() => filter.state !== 'all' || filter.key !== ''),
    widen: () => Object.assign(filter, { state: 'all', key: '' }),
  })
}
