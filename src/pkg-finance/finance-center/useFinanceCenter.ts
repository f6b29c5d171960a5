import { computed, reactive, ref, shallowRef } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { parseFinanceCenterQuery } from './entrance.ts'

/** Whose money a tab shows */
export interface Account {
  /** "ALL" for all accounts */
  readonly at: string
  /** Empty: all conferences */
  readonly activityId: string
  readonly activityName: string
  /** To be told after each write: a payment moves the sums of other tabs, too */
  changed: () => unknown
}

/** What the page keeps when another account is chosen; all else belongs to the account's desk. */
function createFinanceCenter() {
  const auth = useAuthStore()
  const desk = shallowRef<Record<'reload' | 'changed' | 'more', () => unknown>>()
  const page = usePage({
    currentConference: false,
    show: () => desk.value?.changed(), // the page above it may have been a conference's settlement
    pull: () => desk.value?.reload(),
    reachBottom: () => desk.value?.more(),
  })
  const { tab: first, openDict, filters } = parseFinanceCenterQuery(page.query)

  return reactive({
    page,
    at: computed(() => (page.activityId ? page.at : auth.activeAppid || 'ALL')),
    tab: ref(first),
    /** What an account's desk begins with */
    filters,
    openDict,
    desk,
    about: computed(() =>
      page.activityId
        ? `本场 · ${page.name || `会议 #${page.activityId}`}`
        : `全局 · ${auth.activeAccountName} · 总结算、流水、往来与质量效益`,
    ),
  })
}

export const { start: startFinanceCenter, use: useFinanceCenter } = sharedByPage(createFinanceCenter)
