/*
 * Joins the tabs of one account's money into a desk that a page shares, along with the counts of
 * what is still open. The tabs get the same reactive `account`, through which they follow the
 * center's values and report changes back by `changed`. Loading is lazy: it starts once the page
 * is ready, covers the tab in view, and reaches another tab when that is opened. `loaded`
 * remembers which tabs are up to date, and a change empties it.
 */
import { computed, reactive, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getSettleFinancialRadar } from '@/services/api/finance.ts'
import { countOf } from '@/services/format/record.ts'
import { pendingWord } from './bankFlows.ts'
import { useAllBooks } from './useAllBooks.ts'
import { useBankFlows } from './useBankFlows.ts'
import { useDictionary } from './useDictionary.ts'
import { useEvaluations } from './useEvaluations.ts'
import { useFinanceCenter, type Account } from './useFinanceCenter.ts'
import { useTransfers } from './useTransfers.ts'

/** What is still open on an account, and where it shows */
export const openItems = [
  { key: 'unmatchedWater', label: `${pendingWord}流水`, tab: 'water', state: 'pending' },
  { key: 'pendingReceivable', label: '待催尾款', tab: 'settle', state: 'debt' },
  { key: 'pendingInvoice', label: '款到待开票', tab: 'settle', state: 'uninvoiced' },
  { key: 'pendingTransform', label: '未结往来', tab: 'transform', state: 'unsettled' },
] as const

/** One account's money: what is open, and a tab for each kind. */
function createAccountDesk() {
  const center = useFinanceCenter()
  const { page, filters } = center

  const radar = useLoad(
    async (at) => {
      const reply = await getSettleFinancialRadar(at)
      // The figures come either at the top of the reply or under `data`. With neither, throwing
      // makes it a failed load instead of an empty success.
      const found = reply.radar ?? reply.data?.radar
      if (!found) throw new Error('待办数据读取失败')
      return found
    },
    () => center.at,
  )

  // `reactive` unwraps the computed values, so tabs read `account.at` as plain text and still
  // follow it. `changed` can be named before its place because function declarations are hoisted.
  const account: Account = reactive({
    at: computed(() => center.at),
    activityId: computed(() => page.activityId),
    activityName: computed(() => page.name),
    changed,
  })
  const settle = useAllBooks(account, filters.settle)
  const water = useBankFlows(account, filters.water)
  const transform = useTransfers(account, filters.transform)
  const evaluation = useEvaluations(account)
  const dict = useDictionary(account, center.openDict)

  // The keys must be the values of `center.tab`, which picks from here.
  const tabs = { settle, water, transform, evaluation }
  /** The others load when they are next seen */
  const loaded = new Set<string>()
  function load(how?: { quiet: boolean }) {
    // Marked before the answer is there, so that leaving the tab and coming back meanwhile doesn't
    // ask twice.
    loaded.add(center.tab)
    return tabs[center.tab].reload(how)
  }
  const reload = (how?: { quiet: boolean }) => Promise.all([radar.reload({ quiet: true }), load(how)])
  function changed() {
    // The tab in view marks itself again through `load`; the others ask anew when they are next
    // opened.
    loaded.clear()
    return reload({ quiet: true })
  }
  // `immediate` covers a page that is ready before the desk is made.
  watch(
    () => page.ready,
    (ready) => ready && reload(),
    { immediate: true },
  )
  // Before the page is ready this does nothing: the watch above then loads whichever tab is chosen
  // by that time.
  watch(
    () => center.tab,
    (tab) => page.ready && !loaded.has(tab) && load(),
  )

  /** A figure leads to all that it counts: of the whole account, whatever was looked for before. */
  function show(key: string) {
    // `key` has to be one of openItems, as the `!` takes for granted. Watchers run after this
    // function has ended, so a tab that loads because of the switch already sees the new filter.
    const { tab, state } = openItems.find((item) => item.key === key)!
    center.tab = tab
    if (tab === 'settle') settle.showsAll = true
    // Widening comes first because it sets the state back to 'all', which would undo the one
    // assigned next.
    tabs[tab].widen()
    Object.assign(tabs[tab].filter, { state })
  }

  const desk = reactive({
    radar,
    ...tabs,
    dict,
    reload,
    changed,
    show,
    /** Absent until they are known */
    counts: computed(() => {
      // Each key names its figure by adding "Count": `unmatchedWater` reads `unmatchedWaterCount`.
      const found = radar.value
      return found && Object.fromEntries(openItems.map(({ key }) => [key, countOf(found[`${key}Count`])]))
    }),
    /** The one whose records show; empty for none */
    shownItem: computed(
      () =>
        openItems.find(({ tab, state }) => tab === center.tab && tabs[tab].filter.state === state)?.key ?? '',
    ),
    more: () => tabs[center.tab].more(),
    list: computed(() => tabs[center.tab].list),
  })
  center.desk = desk
  return desk
}

export const { start: startAccountDesk, use: useAccountDesk } = sharedByPage(createAccountDesk)
