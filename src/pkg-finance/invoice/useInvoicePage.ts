/*
 * Builds the state that the three invoice tabs share through `sharedByPage`. `usePage` drives it:
 * its start, pull and bottom callbacks go to `load`, `reload` and the list of the open tab. Orders
 * and pool are both given `changed`, which quietly reloads the two together, while titles stand
 * apart.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { onPageEvent } from '@/services/pageEvents.ts'
import { useInvoiceOrders } from './useInvoiceOrders.ts'
import { useInvoicePool } from './useInvoicePool.ts'
import { useTitles } from './useTitles.ts'

const tabs = ['apply', 'collect', 'titles'] as const

/** Who gets which invoice: registrations, the pool of what attendees left, the library of titles. */
function createInvoicePage() {
  // Made first because `tab` reads `page.query`. The callbacks name constants declared further
  // down, so none may run before this function has got past them.
  const page = usePage({
    scope: 'either',
    start: load,
    pull: reload,
    reachBottom: () => ({ apply: orders, collect: pool, titles })[tab.value].list.more(),
  })
  const tab = ref(tabs.find((one) => one === page.query.tab) ?? 'apply')

  const pool = useInvoicePool(page, changed)
  const orders = useInvoiceOrders(page, pool, changed)
  const titles = useTitles(page)

  /** Registrations are completed from the pool, and the pool from them. */
  function changed(): unknown {
    return Promise.all([orders.reload({ quiet: true }), pool.reload({ quiet: true })])
  }
  onPageEvent('apply:order-updated', () => page.ready && changed())

  function load() {
    // False when the library is neither open nor permitted; `Promise.all` takes such a plain value
    // as already settled.
    const library = (tab.value === 'titles' || titles.rights.list) && titles.reload()
    return Promise.all([orders.reload(), pool.reload(), library])
  }
  function reload() {
    if (tab.value === 'titles') return titles.reload()
    return tab.value === 'collect' ? pool.reload() : Promise.all([orders.reload(), pool.reload()])
  }
  // Fetches a library that `load` left out, on the first visit only: once `loadedAt` is set,
  // coming back sends nothing.
  watch(tab, (now) => now === 'titles' && page.ready && !titles.list.loadedAt && titles.reload())

  /** The code that leads attendees to the pool */
  const codeOpen = ref(false)

  return reactive({
    page,
    tab,
    orders,
    pool,
    titles,
    reload,
    codeOpen,
    reloading: computed(() => ({ apply: orders, collect: pool, titles })[tab.value].list.reloading),
  })
}

export const { start: startInvoicePage, use: useInvoicePage } = sharedByPage(createInvoicePage)
