import { computed, reactive } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useMallView } from './useMallView.ts'
import { useOrderDesk } from './useOrderDesk.ts'
import { useOrders } from './useOrders.ts'

/** One account's gift shop. Another account gets a new one, so that nothing of this one outlives it. */
function createMall() {
  const auth = useAuthStore()
  const view = useMallView()
  const at = auth.effectiveActivityAppid
  const isBlocked = auth.activeAppid === 'ALL' && !at

  const page = usePage({
    scope: 'platform',
    ...{ start: reload, pull: reload },
    reachBottom: () => orders.list.more(),
  })
  const orders = useOrders(at, view.orders)
  const desk = useOrderDesk(at, orders.reload)

  async function reload() {
    if (!isBlocked) await orders.reload()
  }

  /** Whoever scans an order wants to deal with it; what was opened meanwhile stays. */
  async function scan(code: string) {
    view.tab = 'orders'
    const found = await orders.find(code)
    if (!found || desk.busy) return
    if (found.status === 'WAIT_SHIP') void desk.run('ship', found)
    else desk.open(found)
  }

  return reactive({
    ...{ page, at, isBlocked, view, orders, desk, reload, scan },
    accountName: computed(
      () => auth.accounts.find(({ appid }) => appid === at)?.name || auth.activeAccountName,
    ),
  })
}

export const { start: startMall, use: useMall } = sharedByPage(createMall)
