/*
 * Keeps the state behind the fee ledger: a paged list of experts, the filter and keyword that
 * narrow it, the ticked rows, the summed figures and the dashboard tab. Filter and searched
 * keyword become the list's query, and a reload refreshes list and figures side by side. The
 * reactive object returned at the end is handed to the sibling composables, which work on the same
 * page, selection and reload.
 */
import { computed, reactive, ref, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { push, redirect } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { guestServiceFeeSummary } from '@/services/api/expertFees.ts'
import { guestList, guestWorkbenchSummary } from '@/services/api/experts.ts'
import type { AccessDecision } from '@/stores/access/decision.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toExpert, type Expert } from '../experts/expert.ts'
import { useExpertDashboard } from '../experts/useExpertDashboard.ts'
import { canManageGuestPayout } from '../experts/useExpertRights.ts'
import { buildFeeLedgerQuery, feeFilters, nameOf, toFeeFigures, type FeeFilter } from './feeLedger.ts'

const feeTabs = ['ledger', 'tools', 'dashboard'] as const
export type FeeTab = (typeof feeTabs)[number]

const refusal = {
  allowed: false,
  reason: 'activity_perm_denied',
  lockScope: 'activity',
  title: '无劳务与财税查看权限',
  message:
    '「专家劳务」工作台涉及身份证件、收款银行卡与个税金额等敏感财务数据，当前账号未被授予劳务管理权限。',
} as const

/** What the experts of a conference are paid: who shows, what it adds up to, and who is ticked. */
export function useFeeLedger() {
  const auth = useAuthStore()

  /** Elsewhere a conference whose rights aren't enforced is open; bank cards and taxes never are. */
  function access(decision: AccessDecision): AccessDecision {
    // With enforcement on, the decision stands. Otherwise the payout right alone decides: an
    // account that has it gets in even where the decision said no, and one without it has an
    // allowed decision turned into the refusal above. A decision that already refuses keeps its
    // own reason.
    if (auth.isActivityEnforced) return decision
    if (canManageGuestPayout(auth, page.activityId)) return { ...decision, allowed: true }
    return decision.allowed ? { ...decision, ...refusal } : decision
  }
  const page = usePage({
    access,
    // These hooks have to stay functions: reload, tab, board and list are declared further down,
    // and reading them during this call would throw.
    start: () => reload(),
    show: () => reload({ quiet: true }),
    pull: () => (tab.value === 'dashboard' ? board.reload() : reload()),
    reachBottom: () => tab.value === 'ledger' && list.more(),
  })
  // A missing or unknown tab in the address ends up on the ledger, while tab=tools opens the
  // tools.
  const tab = ref(feeTabs.find((name) => name === page.query.tab) ?? 'ledger')
  const board = useExpertDashboard(page)

  // ---------- Who shows ----------

  const filter = ref<FeeFilter>('all')
  /** As typed; it counts once it is searched for */
  const keyword = ref('')
  const searched = ref('')

  const list = usePagedList({
    question: () => buildFeeLedgerQuery(filter.value, searched.value),
    load: pagesOf(page, guestList, toExpert),
    key: ({ id }: Expert) => id,
  })
  const selection = useSelection({
    rows: () => list.rows,
    key: ({ id }) => id,
    name: nameOf,
  })
  watch(tab, () => selection.pick(false))

  function search() {
    // Has to come before the reload, as the list's question reads searched and not what is being
    // typed.
    searched.value = keyword.value
    return list.reload()
  }
  // Ticks are dropped because they belong to the rows of the old filter. The search at the end
  // also takes over whatever stands in the keyword field, which is why showOnly empties it first.
  function show(wanted: FeeFilter) {
    filter.value = wanted
    tab.value = 'ledger'
    selection.clear()
    return search()
  }
  /** A figure of the dashboard leads to all experts behind it. */
  function showOnly(key: string) {
    keyword.value = ''
    // A key that is no filter value shows everyone.
    return show(feeFilters.find(({ value }) => value === key)?.value ?? 'all')
  }

  // ---------- What it adds up to ----------

  const figures = useLoad(
    async (activityId) => {
      if (!activityId) return toFeeFigures({}, {})
      // Both calls run at once, and if either fails the whole load fails, so counts never stand
      // beside totals that couldn't be read.
      const [counts, totals] = await Promise.all([
        guestWorkbenchSummary(activityId, 'service_fee_sign', page.at),
        guestServiceFeeSummary(activityId, page.at),
      ])
      return toFeeFigures(counts.summary ?? counts.data ?? {}, totals.summary ?? totals.data ?? {})
    },
    () => page.activityId,
  )
  // Only the list heeds how; the figures are refreshed quietly in either case.
  const reload = (how?: { quiet: boolean }) =>
    Promise.all([list.reload(how), figures.reload({ quiet: true })])

  // ---------- Sister pages ----------

  const { activityId } = page
  const openDossier = ({ id: guestId }: Expert) =>
    push(addressOf('pkg-stage-academic/guest-dossier/index', { activityId, guestId }))
  const openExperts = () => redirect(addressOf('pkg-stage-academic/guest-crm/index', { activityId }))

  return reactive({
    page,
    tab,
    board,
    filter,
    keyword,
    list,
    selection,
    search,
    show,
    showOnly,
    figures,
    reload,
    openDossier,
    openExperts,
    total: computed(() => figures.value?.total ?? list.count),
  })
}

export type FeeLedger = ReturnType<typeof useFeeLedger>
