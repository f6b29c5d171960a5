import { computed, reactive, ref, watch } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { usePage } from '@/components/page/usePage.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  listMealTickets,
  listMealTicketsForVerifier,
  mealFamily,
  type MealMode,
} from '@/services/api/meals.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import { isPermissionDeniedError } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { coalesce } from '../desk/coalesce.ts'
import { useTurns } from '@/components/useTurns.ts'
import { mayManageMeals, normalizeMealTicket, toMealAnalysis } from './mealTickets.ts'
import { useMealConference } from './useMealConference.ts'

export const mealPageTabs = [
  { value: 'verify', label: '极速核销' },
  { value: 'rules', label: '餐次发券' },
  { value: 'ledger', label: '餐票台账' },
  { value: 'settlement', label: '对账导出' },
] as const
type MealPageTab = (typeof mealPageTabs)[number]['value']

/** A list or a record that shows on this page. */
interface Followed {
  reload: (how: { quiet: boolean }) => unknown
  more?: () => unknown
}

const MINUTE = 60_000

/** Who works here and as what, the conference's meals, the one that the desk is locked to, and what keeps all fresh. */
export function useMealPage() {
  const auth = useAuthStore()
  const page = usePage({
    start,
    show() {
      tick()
      void reloadMealPage() // the other desks go on verifying
    },
    pull: refresh,
    reachBottom: () => followed.find(({ shown }) => shown())?.list.more?.(),
  })
  const turns = useTurns()

  // ---------- Manager or verifier ----------

  /** "degraded": the managers' side gave no answer. Undefined until it is known. */
  const standing = ref<MealMode | 'degraded'>()
  /** Why the managers' side didn't answer */
  let fault: unknown
  const mode = computed((): MealMode => (standing.value === 'manager' ? 'manager' : 'verifier'))
  const family = computed(() => mealFamily[mode.value])
  const modeKnown = new Promise<void>((resolve) => watch(standing, () => resolve(), { once: true }))

  const asked = mealPageTabs.find(({ value }) => value === page.query.tab)
  const tab = ref<MealPageTab>(asked?.value ?? 'verify')
  watch(standing, (now) => now !== 'manager' && (tab.value = 'verify'))

  /** Whoever may manage asks as a manager; a refusal, or no answer, leads to the verifier's desk. */
  async function listRules(): Promise<Row[]> {
    const { activityId } = page
    if (standing.value !== 'verifier' && mayManageMeals(auth)) {
      try {
        const reply = await listMealTickets(activityId, page.at)
        standing.value = 'manager'
        return reply.page?.list ?? []
      } catch (error) {
        const denied = isPermissionDeniedError(error)
        if (standing.value === 'manager' && !denied) throw error
        standing.value = denied ? 'verifier' : 'degraded'
        fault = error
      }
    } else {
      standing.value = 'verifier'
    }
    const reply = await listMealTicketsForVerifier(activityId, page.at)
    return reply.page?.list ?? []
  }

  // ---------- Meals and figures ----------

  const records = useLoad(listRules)
  const now = ref(Date.now())
  function tick() {
    now.value = Date.now()
  }
  usePageTimer(MINUTE / 4, tick)
  /** What is served follows the clock. */
  const rules = computed(() => records.value?.map((record) => normalizeMealTicket(record, now.value)) ?? [])

  /** "": verifications take whatever meal fits */
  const lockedId = ref('')
  const locked = computed(() => rules.value.find(({ id }) => id === lockedId.value))
  watch(
    () => records.value,
    () => {
      if (!lockedId.value || locked.value) return
      lockedId.value = ''
      toastWarning('锁定的餐次已不存在，已改为自动匹配')
    },
  )

  const conference = useMealConference(page, () => mode.value === 'manager')
  const counters = useLoad(async () => {
    const { analysis } = await family.value.getAnalysis(page.activityId, page.at)
    return toMealAnalysis({ ...analysis })
  })

  // ---------- Keeping it fresh ----------

  const followed: { list: Followed; shown: () => boolean }[] = []
  const started = ref(false)

  /**
   * It loads whenever it comes into sight, for another meal, and with every reload of the page; and goes on loading
   * where the page ends.
   */
  function follow(list: Followed, shown: () => boolean) {
    followed.push({ list, shown })
    watch([() => started.value && shown(), lockedId], ([now]) => now && list.reload({ quiet: true }))
  }

  /** After every change. Says nothing when it fails; what was loaded stays. */
  const reloadMealPage = coalesce(async () => {
    const quiet = { quiet: true }
    const rest = () => [
      counters.reload(quiet),
      conference.load(),
      ...followed.filter(({ shown }) => started.value && shown()).map(({ list }) => list.reload(quiet)),
    ]
    if (standing.value === 'degraded') await records.reload(quiet).then(() => Promise.all(rest()))
    else await Promise.all([records.reload(quiet), ...rest()])
  })

  // It tells who works here, and so which side the others ask
  useBackOnline(() => records.state === 'failed', reloadMealPage)

  /** Somebody asked for it. */
  async function refresh() {
    await reloadMealPage()
    if (records.stale || standing.value === 'degraded')
      sayFailure(records.error ?? fault, '刷新失败，请检查网络后重试')
  }

  async function retryManagerMode() {
    if (records.reloading) return
    await refresh()
    if (mode.value === 'manager') toastSuccess('已恢复完整管理视角')
  }

  async function start() {
    await records.reload({ quiet: true })
    started.value = true
    await counters.reload({ quiet: true })
  }

  return reactive({
    page,
    turns,
    standing,
    mode,
    family,
    modeKnown,
    tab,
    records,
    rules,
    now,
    lockedId,
    locked,
    counters,
    conference,
    follow,
    reloadMealPage,
    refresh,
    retryManagerMode,
  })
}

export type MealPage = ReturnType<typeof useMealPage>
