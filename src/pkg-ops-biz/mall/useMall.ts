/*
 * Joins the parts of the shop's page for one account and decides what is loaded when. The account
 * is read once, at creation, and handed to each part as `at`. Parts reach each other through
 * callbacks: the order desk reloads the orders, and the stock part writes to the cards of the
 * goods. The tab decides which list is reloaded and which one grows at the bottom of the page.
 */
import { computed, reactive, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useGoods } from './useGoods.ts'
import { useMallView } from './useMallView.ts'
import { useOrderDesk } from './useOrderDesk.ts'
import { useOrders } from './useOrders.ts'
import { useShop } from './useShop.ts'
import { useStock } from './useStock.ts'

/** One account's gift shop. Another account gets a new one, so that nothing of this one outlives it. */
function createMall() {
  const auth = useAuthStore()
  const view = useMallView()
  const at = auth.effectiveActivityAppid
  // With all accounts chosen and none in effect there is no shop to ask, so `reload` does nothing.
  const isBlocked = auth.activeAppid === 'ALL' && !at

  const page = usePage({
    scope: 'platform',
    start: reload,
    pull: reload,
    reachBottom: () => (view.tab === 'orders' ? orders : goods).list.more(),
  })
  const accountName = computed(
    () => auth.accounts.find(({ appid }) => appid === at)?.name || auth.activeAccountName,
  )
  const orders = useOrders(at, view.orders)
  const desk = useOrderDesk(at, orders.reload)

  const goods = useGoods(at, view.products)
  const stock = useStock(at, goods.show)
  const shop = useShop(at, () => accountName.value)

  async function reload() {
    if (isBlocked) return
    if (view.tab === 'orders') await orders.reload()
    else
      await Promise.all([
        ...[orders.counts, shop.settings].map((load) => load.reload({ quiet: true })),
        goods.reload(),
      ])
  }
  // Loads a tab whose list hasn't asked anything yet. Going back to a tab that has loaded keeps
  // its rows.
  watch(
    () => view.tab,
    () => page.ready && !(view.tab === 'orders' ? orders : goods).list.question && reload(),
  )

  /** Whoever scans an order wants to deal with it; what was opened meanwhile stays. */
  async function scan(code: string) {
    view.tab = 'orders'
    const found = await orders.find(code)
    // Looked at after the search, because staff may have opened an order while it ran.
    if (!found || desk.busy) return
    if (found.status === 'WAIT_SHIP') void desk.run('ship', found)
    else desk.open(found)
  }

  return reactive({
    page,
    at,
    accountName,
    isBlocked,
    view,
    orders,
    desk,
    goods,
    stock,
    shop,
    reload,
    scan,
  })
}

export const { start: startMall, use: useMall } = sharedByPage(createMall)
