/*
 * Loads the tenant's conferences page by page and keeps the counts and shortcuts that go with
 * them. Each load takes a snapshot of tenant, keyword and time scope as its question, and answers
 * are checked against the question still current. A change of tenant clears the filters and loads
 * again. Opening a conference makes it the current one before leaving the page.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { push } from '@/platform/pages.ts'
import { addressOf, type RoutePath } from '@/platform/routes.ts'
import { takeActivityListDirty } from '@/services/activityList.ts'
import { getHomeSummary } from '@/services/api/workbench.ts'
import type { PageResult } from '@/services/request.ts'
import { matchesPlatformPerms } from '@/stores/access/decision.ts'
import { platformAccessSpecs } from '@/stores/access/specs.ts'
import { useAuthStore } from '@/stores/auth.ts'
import {
  cardShortcuts,
  toActivityCard,
  toCounts,
  type CardShortcut,
  type HomeActivityCard,
  type HomeSummaryCounts,
  type HomeSummaryData,
  type TimeScope,
} from './homeRules.ts'

/** The conferences of the selected tenant, and the ways into them. */
export function useHome() {
  const auth = useAuthStore()

  const page = usePage({
    scope: 'platform',
    start: load,
    show: () => load({ quiet: true }),
    // The refresh swallows its own failure, so it can't make the pull fail when the list itself
    // loads.
    pull: () => Promise.all([auth.refreshContext().catch(() => {}), load()]),
    // Wrapped in a function because `list` is declared further down and may be read only once it
    // exists.
    reachBottom: () => list.more(),
  })

  // ---------- The list ----------

  const timeScope = ref<TimeScope>('ALL')
  const keyword = ref('')
  // Kept with its tenant, so `counts` can hide the figures of the previous one after a switch.
  const summary = shallowRef<{ appid: string; counts: HomeSummaryCounts }>()

  const question = () => ({
    appid: auth.activeAppid,
    keyword: keyword.value.trim(),
    timeScope: timeScope.value,
  })
  type Question = ReturnType<typeof question>

  const list = usePagedList({ question, load: loadPage, key: ({ id }) => id })

  async function loadPage(
    range: { page: number; limit: number },
    asked: Question,
  ): Promise<PageResult<HomeActivityCard>> {
    const { data = {} } = await getHomeSummary<HomeSummaryData>({ ...asked, ...range })
    // Compared by identity, not content: a reload may have put a new question in place while this
    // answer was under way.
    const isLate = asked !== list.question
    // The figures come from the first page of the current question; further pages and late answers
    // leave them alone.
    if (data.summary && range.page === 1 && !isLate)
      summary.value = { appid: asked.appid, counts: toCounts(data) }
    return { list: data.items?.map(toActivityCard), totalCount: data.total, hasMore: data.hasMore }
  }

  function clearFilters() {
    timeScope.value = 'ALL'
    keyword.value = ''
  }

  // False before the first question, so the watcher below doesn't start a load of its own ahead of
  // the page's.
  const showsOtherTenant = () => list.question !== undefined && list.question.appid !== auth.activeAppid

  async function load(how?: { quiet: boolean }) {
    if (!auth.activeAppid) await auth.refreshContext().catch(() => {}) // knows the user's tenant
    // Filters must be cleared before the reload, which builds its question from them.
    if (takeActivityListDirty() || showsOtherTenant()) clearFilters()
    await list.reload(how)
  }

  watch(
    () => auth.activeAppid,
    () => showsOtherTenant() && load(),
  )

  function showAll() {
    clearFilters()
    return list.reload()
  }

  function setTimeScope(scope: TimeScope) {
    // Choosing the selected scope again costs no request.
    if (scope === timeScope.value) return
    timeScope.value = scope
    void list.reload()
  }

  // ---------- Ways in ----------

  const isAdmin = computed(() => auth.isSuperAdmin || auth.isSystemAdmin)
  const mayCreate = computed(() => auth.getAccessState(platformAccessSpecs.newActivity).allowed)
  const shortcuts = computed(() => {
    // Rights of the account and of the conference count together for the families. An
    // administrator passes without either check.
    const held = [...auth.sysPermissions, ...auth.activityPermissions]
    const isOpen = ({ perms, family }: CardShortcut) =>
      isAdmin.value || perms.some(auth.canPerm) || matchesPlatformPerms(held, family)
    return cardShortcuts.filter(isOpen)
  })

  function openActivity({ id, name, appid }: HomeActivityCard, path: RoutePath = 'pages/hub/index') {
    // The name and tenant are handed over from the card, so they are known before the next page
    // has loaded anything.
    auth.setCurrentActivity(id, name, appid)
    push(addressOf(path, { activityId: id }))
  }

  return reactive({
    page,
    list,
    timeScope,
    keyword,
    showAll,
    setTimeScope,
    /** Absent until the tenant's are loaded */
    counts: computed(() => (summary.value?.appid === auth.activeAppid ? summary.value.counts : undefined)),
    mayCreate,
    shortcuts,
    openActivity,
    createActivity: () => push(addressOf('pkg-activity-setup/activity-form/index', { mode: 'create' })),
  })
}
