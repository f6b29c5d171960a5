/*
 * Puts six separately loaded parts of an account's finances into one reactive object, handed to
 * `sharedByPage`. Each part is a `useLoad`: its second function answers what to ask for, its first
 * fetches that and shapes the reply. A change of `months` or `period` reloads the one part that
 * depends on it. The page's start, show and pull, and a change of `tenantVersion`, go through
 * `reload`, which takes all six in `loads`; `all`, `reloading` and `health` are derived from what
 * they hold.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { getEvaluationOverview } from '@/services/api/evaluation.ts'
import {
  getCentralDashboard,
  getFinanceCockpitOverview,
  getFinanceCockpitTrends,
  getSettleFinancialRadar,
  listFinanceCockpitRecentActivities,
} from '@/services/api/finance.ts'
import { rowsOf } from '@/services/format/record.ts'
import { unlessDenied } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { evaluationOverviewOf } from '../books/deliveryGrades.ts'
import {
  cockpitPeriodRange,
  financeHealthDimensions,
  toDashboard,
  toKpi,
  toMonth,
  toRadar,
  toRecentActivity,
  type CockpitPeriod,
} from './cockpit.ts'

/** The money of an account, or of all of them, and what their conferences are doing. */
function createCockpit() {
  const auth = useAuthStore()
  const page = usePage({
    scope: 'platform',
    // `reload` is declared further down, so it's wrapped: naming it directly here would read a
    // constant before it exists, and throw.
    start: () => reload(),
    show: () => reload(),
    pull: () => reload(),
  })
  // A function, so that whoever calls it gets the account active by then; an empty id asks for
  // 'ALL'.
  const account = () => ({ at: auth.activeAppid || 'ALL' })

  const kpi = useLoad(async ({ at }) => {
    const reply = await getFinanceCockpitOverview(true, at)
    // The figures may stand at the top of the reply or under `data`; with neither, `toKpi` gets an
    // empty record.
    return toKpi(reply.kpi ?? reply.data?.kpi ?? {})
  }, account)
  const radar = useLoad(async ({ at }) => {
    const reply = await getSettleFinancialRadar(at)
    return toRadar(reply.radar ?? reply.data?.radar ?? {})
  }, account)
  const evaluation = useLoad(
    async ({ at }) => evaluationOverviewOf(await unlessDenied(getEvaluationOverview(at))),
    account,
  )

  const months = ref<6 | 12>(6)
  const trends = useLoad(
    async ({ at, count }) => {
      // `data` has to be taken out first, since the default of `list` reads it. The default steps
      // in for undefined only: a null `trends` goes on to `rowsOf` as it is.
      const { data, trends: list = data?.trends } = await getFinanceCockpitTrends(count, at)
      return rowsOf(list).map(toMonth)
    },
    () => ({ ...account(), count: months.value }),
  )
  watch(months, () => trends.reload())

  const recent = useLoad(async ({ at }) => {
    const { data, list = data?.list } = await listFinanceCockpitRecentActivities(8, at)
    return rowsOf(list).map(toRecentActivity)
  }, account)

  const period = ref<CockpitPeriod>('week')
  /** null: only administrators of the platform see it */
  const dashboard = useLoad(
    async ({ at, ...range }) => {
      // A reply without `data` ends as null rather than undefined, so `all` still counts it as a
      // value that came.
      const { data } = (await unlessDenied(getCentralDashboard(range, at))) ?? {}
      return data ? toDashboard(data) : null
    },
    () => ({ ...account(), ...cockpitPeriodRange(period.value) }),
  )
  watch(period, () => dashboard.reload())

  // ---------- All of it ----------

  const loads = [kpi, radar, evaluation, trends, recent, dashboard]
  const reload = () => Promise.all(loads.map((load) => load.reload({ quiet: true })))
  // Before the page is ready a change of tenant is passed over.
  watch(
    () => auth.tenantVersion,
    () => page.ready && reload(),
  )

  /** One word for all of them: where nothing came, why loading failed; else how old the oldest figures are */
  const all = computed(() => {
    // A stale part that has no value yet shows no old figures, so it doesn't count.
    const old = loads.filter(({ stale, value }) => stale && value !== undefined)
    // One part that hasn't failed is enough for 'filled'. Stale parts loaded at 100 and 250 give a
    // `loadedAt` of 100; with none stale it is Infinity, so heed `stale` first.
    return {
      state: loads.every(({ state }) => state === 'failed') ? 'failed' : 'filled',
      error: kpi.error,
      stale: old.length > 0,
      loadedAt: Math.min(...old.map(({ loadedAt }) => loadedAt)),
      reload,
    }
  })

  const openBooks = (activityId: string, tab?: 'evaluation') =>
    push(addressOf('pkg-finance/activity-settle/index', { activityId, tab }))
  const openCenter = (query: { tab?: string; preset?: string } = {}) =>
    push(addressOf('pkg-finance/finance-center/index', query))

  return reactive({
    page,
    kpi,
    radar,
    evaluation,
    months,
    trends,
    recent,
    period,
    dashboard,
    all,
    reload,
    openBooks,
    openCenter,
    reloading: computed(() => loads.some((load) => load.reloading)),
    /** Some figures of the account are still dashes, since loading them failed */
    incomplete: computed(() => [kpi, radar, evaluation].some(({ state }) => state === 'failed')),
    health: computed(() =>
      financeHealthDimensions({
        kpi: kpi.value,
        radar: radar.value,
        evaluation: evaluation.value,
        recent: recent.value,
      }),
    ),
  })
}

export const { start: startCockpit, use: useCockpit } = sharedByPage(createCockpit)
