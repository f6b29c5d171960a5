import { computed, reactive } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listEvaluationSummaryActivities } from '@/services/api/evaluation.ts'
import { listFinanceCockpitRecentActivities } from '@/services/api/finance.ts'
import { getSettlementLockStatus, listActivitySettles } from '@/services/api/settlement.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { isRefusal } from '@/services/request.ts'
import { toActivitySettle } from '../books/settleSheets.ts'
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

/** Some lists are closed to some of those who keep books. */
const unlessRefused = (rows: Promise<Row[]>) =>
  rows.catch((error: unknown) => {
    if (isRefusal(error)) return []
    throw error
  })

async function readLocks({ activityId, at }: Question) {
  const lists = activityId
    ? [getSettlementLockStatus(activityId, at).then(({ locked }) => [{ activityId, isLocked: locked }])]
    : [
        listFinanceCockpitRecentActivities(50, at).then(({ list, data }) => rowsOf(list ?? data?.list)),
        listEvaluationSummaryActivities(at).then(({ summaries }) => rowsOf(summaries)),
      ]
  return locksOf(...(await Promise.all(lists.map(unlessRefused))))
}

/** The books of all conferences, or of one: who owes, what is to be invoiced, whose books are still open. */
export function useAllBooks(account: Account, state: RiskFilter) {
  const filter = reactive({ state, key: '' })
  const question = () => ({ activityId: account.activityId, at: account.at })

  const list = usePagedList({
    question,
    load: async (part, { activityId, at }) => {
      const { page } = await listActivitySettles({ activityId, ...part }, at)
      return { ...page, list: rowsOf(page?.list).map(toActivitySettle) }
    },
    key: ({ id }) => id,
    limit: 200,
  })
  const locks = useLoad(readLocks, question)

  /** A conference's sums need all its sheets: the debt may stand on the last page. */
  async function readOn() {
    for (let before = -1; !list.ended && list.rows.length > before;) {
      before = list.rows.length
      await list.more()
    }
  }
  async function reload(how?: { quiet: boolean }) {
    void locks.reload({ quiet: true })
    if (await list.reload(how)) await readOn()
  }

  const summaries = computed(() => aggregateSettlesByActivity(list.rows, locks.value))
  const shown = computed(() => {
    const { keeps } = settleRiskFilters.find(({ value }) => value === filter.state)!
    return summaries.value.filter((one) => keeps(one) && isFound(one, filter.key))
  })

  return reactive({
    ...{ filter, list, locks, shown, reload, more: readOn },
    /** Nobody knows yet which books are open */
    awaitsLocks: computed(() => filter.state === 'unlocked' && !locks.value),
    sums: computed(() => sumOfMoney(shown.value)),
    narrowed: computed(() => filter.state !== 'all' || filter.key !== ''),
    widen: () => Object.assign(filter, { state: 'all', key: '' }),
  })
}
