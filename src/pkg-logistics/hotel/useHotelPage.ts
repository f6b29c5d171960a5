/*
 * Joins the parts of the hotel desk into one page state and decides what has to load. The parts
 * receive the same desk object, so they work on one page, one choice of hotel, one lock and one
 * reload. A watch on the tabs and filters calls loadShown, which refreshes only lists whose
 * question or age no longer fits. A write ends in reloadShown, which moves changedAt forward and
 * so makes earlier loads old. Ways to other places, such as openRisk, set tab and filter and leave
 * the loading to that watch.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { toastInfo } from '@/services/feedback.ts'
import { onPageEvent } from '@/services/pageEvents.ts'
import { pendingAssignItemOf, type HotelOrder } from '../lodging/hotelOrders.ts'
import type { HotelRoomNumber } from '../lodging/hotelRooms.ts'
import { useHotels } from '../lodging/useHotels.ts'
import type { HotelDesk } from './hotelDesk.ts'
import type { HotelRisk, RiskTarget } from './hotelRisks.ts'
import type { SummaryTab } from './hotelSummary.ts'
import type { OrderDeed } from './orderDeeds.ts'
import { useAssignTags } from './useAssignTags.ts'
import { useHandoverTab } from './useHandoverTab.ts'
import { useHotelDoors } from './useHotelDoors.ts'
import { useHotelForms } from './useHotelForms.ts'
import { useHotelOrder } from './useHotelOrder.ts'
import { useHotelOrders } from './useHotelOrders.ts'
import { useHotelOverview } from './useHotelOverview.ts'
import { useHotelRights } from './useHotelRights.ts'
import { useHotelSale } from './useHotelSale.ts'
import { useMultiAssign } from './useMultiAssign.ts'
import { useNewRooms } from './useNewRooms.ts'
import { usePendingRooms } from './usePendingRooms.ts'
import { useRoomAssigns } from './useRoomAssigns.ts'
import { useRoomChange } from './useRoomChange.ts'
import { useRoomDetail } from './useRoomDetail.ts'
import { useRoomGrid } from './useRoomGrid.ts'

export type HotelTab = 'overview' | 'orders' | 'rooms' | 'hotels' | 'settle'
export type RoomsTab = 'pending' | 'assigns' | 'grid'

/** The desk for all hotels of a conference: joins its parts, and loads what shows. */
function createHotelPage() {
  // These callbacks use constants that are declared further down, such as hotels and detail. They
  // must not run before createHotelPage has finished, or they would reach a constant that isn't
  // set yet.
  const page = usePage({
    start: reload,
    show: reload,
    pull: reload,
    // On the overview and settlement tabs `shown` is undefined and nothing more is fetched.
    reachBottom: () => shown.value?.list.more(),
  })
  const rights = useHotelRights(page)
  const hotels = useHotels(page, { all: true })
  const tab = ref<HotelTab>('overview')
  const roomsTab = ref<RoomsTab>('pending')

  // reloadShown can be named here because function declarations are hoisted. The lock is the very
  // ref that the page gives out as `busy`.
  const desk: HotelDesk = { page, hotels, rights, lock: ref(false), reload: reloadShown }
  const overview = useHotelOverview(desk)
  const orders = useHotelOrders(desk)
  const pending = usePendingRooms(desk)
  const assigns = useRoomAssigns(desk)
  const grid = useRoomGrid(desk)
  // A change here refreshes the overview figures only. It doesn't move changedAt, so the order and
  // room lists aren't taken for old.
  const settling = useHandoverTab(page, desk.lock, overview.reload)

  // ---------- Loading ----------

  const lists = { pending, assigns, grid }
  /** What the page shows below its figures */
  const shown = computed(() =>
    tab.value === 'orders' ? orders : tab.value === 'rooms' ? lists[roomsTab.value] : undefined,
  )
  /** Lists that were loaded before this are old */
  let changedAt = 1

  function loadShown({ quiet = false } = {}) {
    if (!page.ready) return
    // The settlement tab has no filters here, so age alone decides. It uses the older of its two
    // ledgers.
    if (tab.value === 'settle') return settling.loadedAt < changedAt && settling.reload({ quiet })
    if (!shown.value) return
    // The tabs of the rooms count what stands in the others
    const parts = tab.value === 'rooms' ? Object.values(lists) : [orders]
    // A list loaded at 1000 is fetched again after a change at 2000; one loaded at 3000 with the
    // same question is left alone. The questions are compared as JSON because asks() may build a
    // new object on each call, which would never be identical to the old one.
    const old = parts.filter(
      ({ list, asks }) =>
        JSON.stringify(list.question) !== JSON.stringify(asks()) || list.loadedAt < changedAt,
    )
    // Only the visible list may load openly; those behind the other room tabs refresh quietly.
    return Promise.all(old.map((part) => part.list.reload({ quiet: quiet || part !== shown.value })))
  }
  // The getter builds a new array on each run, so the callback fires whenever something that it
  // read changes, and loadShown decides whether a load is due. Stringifying the question makes the
  // watch depend on each field in it. The callback is wrapped so that the watched values don't
  // arrive as loadShown's options.
  watch(
    () => [tab.value, roomsTab.value, JSON.stringify(shown.value?.asks())],
    () => loadShown(),
  )

  const reloadFigures = () => Promise.all([overview.reload(), orders.total.reload({ quiet: true })])
  // Only the figures need this. The order list follows the hotel by itself, since its asks()
  // contains the id and the watch above reads it.
  watch(
    () => hotels.id,
    () => page.ready && reloadFigures(),
  )
  // changedAt has to move before loadShown looks at it, or the lists would still pass as fresh.
  // Lists that aren't on screen are not fetched now, but their age makes them reload when their
  // tab is opened. An open order sheet is refreshed as well.
  function reloadShown() {
    changedAt = Date.now()
    return Promise.all([reloadFigures(), loadShown({ quiet: true }), detail.reload()])
  }
  // Adds the hotel list, which reloadShown leaves out. Without a conference there is nothing to
  // ask for.
  async function reload() {
    if (page.activityId) await Promise.all([hotels.list.reload({ quiet: true }), reloadShown()])
  }
  onPageEvent('hotel-data-changed', () => page.ready && reload())

  // ---------- What can be done ----------

  const detail = useHotelOrder(desk)
  const assigning = useMultiAssign(desk, pending.selection)

  // An order from which no item can be made doesn't open the assignment; the user is sent to its
  // details instead.
  function assignOrder(order: HotelOrder) {
    const item = pendingAssignItemOf(order)
    if (item) assigning.open([item])
    else toastInfo('该订单缺少房型明细，请先查看详情')
  }
  // The Record type demands an entry for each OrderDeed, so a new deed fails to compile until it
  // is handled here.
  const deeds: Record<OrderDeed, (order: HotelOrder) => unknown> = {
    syncPay: orders.syncPay,
    refund: orders.refund,
    refuse: orders.refuse,
    assign: assignOrder,
  }

  const room = useRoomDetail(desk)
  const offers = {
    forms: useHotelForms(desk),
    sale: useHotelSale(desk),
    newRooms: useNewRooms(desk),
    room,
    tags: useAssignTags(desk),
  }

  // ---------- Ways further ----------

  /** What the summary opens on */
  const summary = ref<SummaryTab>()
  /** Whose booking code shows; "": that of all hotels */
  const bookingCode = ref<string>()
  // orders.find() also clears the status filter, which could otherwise hide the order. Tab and
  // filter change in the same tick, so the watch fires once for both.
  function locateOrder(keyword: string) {
    tab.value = 'orders'
    orders.find(keyword)
  }

  function showRooms(which: RoomsTab) {
    tab.value = 'rooms'
    roomsTab.value = which
  }

  /** Who has the room now, and who will. */
  async function showAssigns({ number }: HotelRoomNumber) {
    // When leave() answers with something falsy, neither tab nor filter is touched.
    if (!(await room.status.leave())) return
    showRooms('assigns')
    assigns.find(number, 'number', '1')
  }

  /** To where the risk is dealt with, and there to the record that it names. */
  function openRisk({ target, roomNumber, roomName, contact, orderSn, hotelActivityId }: HotelRisk) {
    // The order number is preferred to the contact, and below it the room number to the room name;
    // either may end up empty.
    const order = orderSn || contact
    // Inside this function `room` is a search text and hides the room detail of the same name
    // outside.
    const room = roomNumber || roomName
    const found = (what: string, text: string, nothing: string) =>
      text ? `已定位${what}：${text}` : `已跳转至${nothing}`
    // Each way is a function, so only the one for the risk's target changes tabs and filters. It
    // returns the words for the toast, which name the record searched for or, when the risk names
    // none, just the place.
    const ways: Record<RiskTarget, () => string> = {
      orders() {
        locateOrder(order)
        return found('订单筛选', order, '订单列表')
      },
      pending() {
        showRooms('pending')
        pending.find(order)
        return '已定位至待分房队列'
      },
      grid() {
        showRooms('grid')
        grid.find(room, roomNumber)
        return found('房态', room, '物理房态网格')
      },
      assigns() {
        showRooms('assigns')
        // The second argument must name the field that the text came from. A risk with room number
        // '801' searches by 'number'; without a room it is 'orderSn' if there is an order number,
        // and 'contact' otherwise.
        assigns.find(roomNumber || order, roomNumber ? 'number' : orderSn ? 'orderSn' : 'contact')
        return found('分房记录', roomNumber || order, '分房管理')
      },
      settle() {
        // Without the right the tab stays where it is and the toast says which permission is
        // lacking.
        if (!rights.settlement) return '缺少「酒店交接与结算」敏感子权限'
        tab.value = 'settle'
        return '已跳转至交接结算'
      },
    }
    // Moves from one chosen hotel to the risk's own, since the filters would otherwise search the
    // wrong hotel. When all hotels are shown the choice stays empty, as the risk's hotel is
    // covered already.
    if (hotels.id && hotelActivityId) hotels.id = hotelActivityId
    toastInfo(ways[target]())
  }

  return reactive({
    page,
    hotels,
    rights,
    tab,
    roomsTab,
    busy: desk.lock,
    reload: reloadShown,
    overview,
    orders,
    pending,
    assigns,
    grid,
    settling,
    summary,
    bookingCode,
    locateOrder,
    showAssigns,
    ...offers,
    ...useHotelDoors(desk),
    showRooms,
    openRisk,
    detail,
    assigning,
    change: useRoomChange(desk),
    act: (deed: OrderDeed, order: HotelOrder) => deeds[deed](order),
    pendingCount: computed(() => pending.total ?? overview.counts.value?.pending),
  })
}

export const { start: startHotelPage, use: useHotelPage } = sharedByPage(createHotelPage)
