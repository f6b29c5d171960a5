/*
 * Lists conferences with their evaluation summaries, page by page, beside an overview for the
 * whole account. State, keyword and conference go to the server, while the quadrant filters the
 * rows that have loaded. Where the page belongs to one conference, the list begins with that one
 * and `showsAll` opens it to the others. If the server answers such a question with other
 * conferences, findOne looks for the right one in up to two further steps.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import {
  fetchEvaluationSummaryPage,
  getEvaluationOverall,
  getEvaluationOverview,
} from '@/services/api/evaluation.ts'
import { rowsOf } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { evaluationOverviewOf, type QuadrantKey } from '../books/deliveryGrades.ts'
import { toEvaluationSummary, type EvaluationSummary } from './evaluations.ts'
import type { Account } from './useFinanceCenter.ts'

const LIMIT = 15
/**
 * Serves as the start, as what `widen` restores, and as what `narrowed` compares with.
 */
const everything = { state: 'all' as 'all' | '0' | '1', quadrant: 'all' as QuadrantKey | 'all', keyword: '' }

/** Each conference's quality against its money. A page of one conference begins with that one. */
export function useEvaluations(account: Account) {
  const auth = useAuthStore()
  const filter = reactive({ ...everything })
  // Not part of `everything`, so widening the filters leaves a page of one conference with that
  // one.
  const showsAll = ref(false)

  const load = async (query: object, at: string) => {
    const { page } = await fetchEvaluationSummaryPage({ ...query }, at)
    return { ...page, list: rowsOf(page?.list).map((row) => toEvaluationSummary(row)) }
  }

  /** Some servers answer with all conferences, whichever is asked for. */
  async function findOne(id: string, sent: EvaluationSummary[], { at, activityName, status }: Question) {
    const isIt = ({ activityId }: EvaluationSummary) => activityId === id
    // The conference's own name may be asked for just while no keyword was typed, as it would take
    // the keyword's place.
    const isNamed = account.activityName && !activityName
    if (!sent.some(isIt) && isNamed) {
      // Second try: ask by name. Names needn't be unique, so the rows that come back are still
      // matched by id.
      const query = { page: 1, limit: 30, activityName: account.activityName, status }
      sent = (await load(query, at)).list
    }
    // Last try: the conference's overall result. This call takes neither keyword nor state, so
    // with either set the conference would show without being known to match; the list then stays
    // empty.
    if (!sent.some(isIt) && !activityName && !status) {
      const { summary, data } = await getEvaluationOverall(id, at)
      // The order counts: the account's name is a default that the reply may replace, and the id
      // is put last so that the reply can't change it.
      const named = { activityName: account.activityName, ...(summary ?? data), activityId: id }
      sent = [toEvaluationSummary(named, false)]
    }
    // Holds the one conference or nothing. There is no next page, whatever the server said of its
    // longer list.
    return { list: sent.filter(isIt), hasMore: false }
  }

  const question = () => ({
    at: account.at,
    activityId: showsAll.value ? '' : account.activityId,
    activityName: filter.keyword,
    status: filter.state === 'all' ? '' : filter.state,
  })
  type Question = ReturnType<typeof question>
  const list = usePagedList({
    question,
    // `asked` is the question this page belongs to. findOne gets it whole, so its further requests
    // use the same account, keyword and state even if the filter has moved on.
    load: async (part, asked) => {
      const { at, ...query } = asked
      const found = await load({ ...part, ...query }, at)
      // One foreign row is enough to tell that the id was passed over. An empty answer isn't taken
      // for that and stands as it is.
      const isPassedOver = query.activityId && found.list.some((one) => one.activityId !== query.activityId)
      return isPassedOver ? findOne(query.activityId, found.list, asked) : found
    },
    key: ({ activityId }) => activityId,
    limit: LIMIT,
  })
  // The quadrant isn't watched: it's applied to loaded rows in `shown`, so few may show while more
  // pages wait.
  watch([showsAll, () => filter.state, () => filter.keyword], () => list.reload())

  // Asked by account alone, so neither filters nor `showsAll` change it.
  const overview = useLoad(
    async (at) => evaluationOverviewOf(await getEvaluationOverview(at)),
    () => account.at,
  )

  const { typed, search } = useKeyword(filter, list.reload)
  const widen = () => Object.assign(filter, everything)

  return reactive({
    account,
    filter,
    showsAll,
    list,
    overview,
    typed,
    search,
    widen,
    more: list.more,
    shown: computed(() =>
      list.rows.filter(({ quadrant }) => filter.quadrant === 'all' || quadrant.key === filter.quadrant),
    ),
    narrowed: computed(() => JSON.stringify(filter) !== JSON.stringify(everything)),
    reload: (how?: { quiet: boolean }) => Promise.all([overview.reload({ quiet: true }), list.reload(how)]),
    /** The tab of the commissions shows to them only */
    mayPay: ({ activityId }: EvaluationSummary) =>
      auth.canModule('exhibitor_biz', 'exhibitor_biz:commission', { activityId }),
    open: (
      { activityId, activityName }: Pick<EvaluationSummary, 'activityId' | 'activityName'>,
      tab: string,
    ) => push(addressOf('pkg-finance/activity-settle/index', { activityId, activityName, tab })),
  })
}
