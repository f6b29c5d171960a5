import { computed, reactive, ref, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listEvaluationSummaryActivities } from '@/services/api/evaluation.ts'
import { listFinanceCockpitRecentActivities } from '@/services/api/finance.ts'
import { getSettlementLockStatus, listActivitySettles } from '@/services/api/settlement.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { isPermissionDeniedError } from '@/services/request.ts'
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

async function readLocks({ activityId, at }: Question) {
  const lists: Promise<Row[]>[] = activityId
    ? [getSettlementLockStatus(activityId, at).then(({ locked }) => [{ activityId, isLocked: locked }])]
    : [
        listFinanceCockpitRecentActivities(50, at).then(({ list, data }) => rowsOf(list ?? data?.list)),
        listEvaluationSummaryActivities(at).then(({ summaries }) => rowsOf(summaries)),
      ]
  const { values, failed } = await sixAtATime(lists, (list) => list)
  // Some lists are closed to some of those who keep books: then the other one has to do
  const fault = failed.find(({ error }) => !isPermissionDeniedError(error) || !values.length)
  if (fault) throw fault.error
  return locksOf(...values)
}

/** The books of all conferences, or of one: who owes, what is to be invoiced, whose books are still open. */
export function useAllBooks(account: Account, state: RiskFilter) {
  const filter = reactive({ state, key: '' })
  /** Where the page is that of one conference */
  const showsAll = ref(false)
  const question = () => ({ activityId: showsAll.value ? '' : account.activityId, at: account.at })

  const list = usePagedList({
    question,
    load: async (part, { activityId, at }) => {
      const { page } = await listActivitySettles({ activityId, ...part }, at)
      return { ...page, list: rowsOf(page?.list).map(toActivitySettle) }
    },
    key: ({ id }) => id,
    limit: 200,
    whole: () => true, // a conference's debt may stand on the last page
  })
  const locks = useLoad(readLocks, question)

  const reload = (how?: { quiet: boolean }) => Promise.all([locks.reload({ quiet: true }), list.reload(how)])

  watch(showsAll, () => account.activityId && reload())

  const summaries = computed(() => aggregateSettlesByActivity(list.rows, locks.value))
  const shown = computed(() => {
    const { keeps } = settleRiskFilters.find(({ value }) => value === filter.state)!
    return summaries.value.filter((one) => keeps(one) && isFound(one, filter.key))
  })

  return reactive({
    filter,
    showsAll,
    list,
    locks,
    shown,
    reload,
    more: list.more,
    /** Nobody knows yet which books are open */
    awaitsLocks: computed(() => filter.state === 'unlocked' && !locks.value),
    sums: computed(() => sumOfMoney(shown.value)),
    narrowed: computed(() => filter.state !== 'all' || filter.key !== ''),
    widen: () => Object.assign(filter, { state: 'all', key: '' }),
  })
}
