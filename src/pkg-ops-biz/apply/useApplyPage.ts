/*
 * Assembles the registration page from its parts: orders, invite codes, delegations, sign numbers
 * and decisions, all around one page object. Loading fills orders, channels and members together,
 * and page events later refresh the orders quietly. Decisions read an order through searchOrder
 * and report back through `orders.reload`, while deeds turn the row's buttons into those
 * decisions. The whole is created once per page and shared with its components through
 * sharedByPage.
 */
import { reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useChannels } from '@/components/useChannels.ts'
import { push } from '@/platform/pages.ts'
import { addressOf, type RoutePath } from '@/platform/routes.ts'
import { chooseDeed } from '@/services/feedback.ts'
import { onPageEvent } from '@/services/pageEvents.ts'
import type { ApplyOrder } from '../apply-orders/applyOrders.ts'
import { listWords } from '../apply-orders/listWords.ts'
import { searchOrder } from '../apply-orders/orderSearch.ts'
import { useOrderDecisions } from '../apply-orders/useOrderDecisions.ts'
import { useOrderRights } from '../apply-orders/useOrderRights.ts'
import type { ApplyOrderFilter } from './orderFilters.ts'
import { useInviteCodes } from './useInviteCodes.ts'
import { useOrderDeeds } from './useOrderDeeds.ts'
import { useOrders } from './useOrders.ts'
import { useSignNos } from './useSignNos.ts'
import { useTeamMembers } from './useTeamMembers.ts'

const tabs = ['orders', 'codes', 'teams'] as const
type ApplyPageTab = (typeof tabs)[number]

/** The desk for everybody who registers: orders, codes of the channels, delegations. */
function createApplyPage() {
  // `load` is a hoisted function, so it can be handed over here, but it uses constants defined
  // further down. It must not run before createApplyPage has got past them.
  const page = usePage({
    start: load,
    pull: load,
    // Looks up the list of the open tab at the moment of scrolling, so only that one fetches more.
    reachBottom: () => ({ orders, codes, teams })[tab.value].list.more(),
  })
  const rights = useOrderRights(page)
  // The query is checked against the known tabs; a missing or unknown name opens the orders.
  const tab = ref<ApplyPageTab>(tabs.find((one) => one === page.query.tab) ?? 'orders')
  // Values handed over later can switch the tab too. Here an unknown name keeps the current tab
  // instead of going back to the orders.
  watch(
    () => page.handed,
    ({ tab: wanted }) => (tab.value = tabs.find((one) => one === wanted) ?? tab.value),
  )

  const channels = useChannels(page)
  const orders = useOrders(page, channels)
  const codes = useInviteCodes(page, channels)
  const teams = useTeamMembers(page)
  // Takes the list's own reload, so that newly written numbers can show in the rows.
  const signNos = useSignNos(page, channels, orders.list.reload)

  const decisions = useOrderDecisions({
    page,
    words: listWords,
    changed: orders.reload,
    // Passed as a function because the right is computed: it is looked up at each decision and not
    // frozen at setup.
    mayRefund: () => rights.refund,
    read: (shown) => searchOrder(page, shown),
  })
  const deeds = useOrderDeeds(decisions, rights, openOrder)

  async function load() {
    // Without a conference there is nothing to ask for, so the load ends at once. Otherwise the
    // three requests run side by side, and a pull lasts until all are done.
    if (page.activityId)
      await Promise.all([orders.reload(), channels.load.reload({ quiet: true }), teams.list.reload()])
  }
  // Events that arrive before the page is ready are ignored.
  onPageEvent('apply:order-updated', () => page.ready && orders.reload({ quiet: true }))
  onPageEvent('apply:channels-updated', () => page.ready && orders.list.reload({ quiet: true }))

  /** From another tab a figure leads to all orders that it counts; among the orders it narrows what shows. */
  function show(state: ApplyOrderFilter) {
    if (tab.value !== 'orders') Object.assign(orders.filter, { keyword: '', channelId: '' })
    tab.value = 'orders'
    orders.filter.state = state
  }

  // ---------- Other pages ----------

  const go = (path: RoutePath, query = {}) => push(addressOf(path, { activityId: page.activityId, ...query }))
  // An order without an id can't be opened. The number goes along because searchOrder, which looks
  // orders up afresh, uses it as its keyword.
  function openOrder({ id, orderSn }: ApplyOrder) {
    if (id) go('pkg-ops-biz/apply/detail', { orderId: id, orderSn })
  }
  const openChannels = () => go('pkg-activity-setup/apply-channels/index')

  // Entries whose right is missing come out as false in the list of actions; the export is offered
  // regardless of these rights.
  const openTools = () =>
    chooseDeed({
      title: '工具',
      actions: [
        (rights.order || rights.config) && {
          label: '代客报名',
          desc: '单人/团报',
          icon: 'plus',
          // The channel is read on tapping: the orders' filter wins, then the channel of the codes
          // if that tab is open, otherwise none is preset.
          run: () =>
            go('pkg-activity-setup/proxy-apply/index', {
              channelId: orders.filter.channelId || (tab.value === 'codes' ? codes.channelId : ''),
            }),
        },
        rights.config && {
          label: '通道配置',
          icon: 'layers',
          run: openChannels,
          desc: channels.list.length ? `${channels.list.length} 个报名通道` : undefined,
        },
        rights.order && { label: '批量生成签到序号', icon: 'list', run: signNos.open },
        { label: '导出报名名单 Excel', icon: 'download', run: orders.download },
      ],
    })

  return reactive({
    page,
    rights,
    tab,
    channels,
    orders,
    codes,
    teams,
    signNos,
    decisions,
    deeds,
    show,
    openOrder,
    openChannels,
    openTools,
  })
}

export const { start: startApplyPage, use: useApplyPage } = sharedByPage(createApplyPage)
