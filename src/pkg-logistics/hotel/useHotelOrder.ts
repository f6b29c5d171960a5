/*
 * Holds the state of one order's sheet: the order itself, its room assignments and its stay
 * events, with the actions to cancel it, delete it or copy a check-in note. The three loads take
 * the same id as their question, and that id also decides whether the sheet is open. Opening shows
 * the row from the list first and then fetches the rest. Cancelling and deleting call checkOrder
 * before they write, close the sheet on success and share the desk's lock and reload.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { cancelHotelOrder, deleteHotelOrder } from '@/services/api/hotelOrders.ts'
import { listHotelRoomAssignsByOrder, listHotelStayEventsByOrder } from '@/services/api/hotelRooms.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { CANCELLED, PAID, REFUND_ASKED, REFUND_FAILED } from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'
import { orderNumber, type HotelOrder } from '../lodging/hotelOrders.ts'
import { toRoomAssign } from '../lodging/hotelRooms.ts'
import { stayEventsOf } from '../lodging/stayEvents.ts'
import { checkInNote } from './checkInNote.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { checkOrder, readHotelOrder } from './readHotelOrder.ts'
import { useOrderForms } from './useOrderForms.ts'
import { useOrderPapers } from './useOrderPapers.ts'

export type OrderPart = 'base' | 'invoice' | 'assign'

/** One order whole: what was booked, its papers, its rooms and their history. */
export function useHotelOrder(desk: HotelDesk) {
  const { page, lock } = desk
  /** The sheet is open while there is one */
  const id = ref('')
  const part = ref<OrderPart>('base')

  const record = useLoad(
    (orderId) => readHotelOrder(page, orderId),
    () => id.value,
  )
  const assigns = useLoad(
    async (orderId) => {
      const { result, list } = await listHotelRoomAssignsByOrder(orderId, page.at)
      return (result ?? list ?? []).map(toRoomAssign)
    },
    () => id.value,
  )
  const events = useLoad(
    async (orderId) => {
      const { result, list } = await listHotelStayEventsByOrder(orderId, page.at)
      return stayEventsOf(list ?? result ?? [], 'order')
    },
    () => id.value,
  )

  // Does nothing while no order is open, so the desk can include it in each of its reloads.
  // Otherwise the three loads refresh together and quietly.
  const reload = () =>
    id.value ? Promise.all([record, assigns, events].map((one) => one.reload({ quiet: true }))) : undefined

  /** What the list knows of it shows until the whole has come. */
  const listed = shallowRef<HotelOrder>()
  // The id has to be set before reload(), which returns at once while it is empty. The part goes
  // back to 'base', so a sheet doesn't open on the tab that was used for the order before.
  function open(order: HotelOrder) {
    listed.value = order
    id.value = order.id
    part.value = 'base'
    void reload()
  }
  // Only the id is emptied. `listed` keeps the last row, so `order` doesn't lose its fallback as
  // the sheet closes.
  const close = () => void (id.value = '')

  const write = { lock, reload: desk.reload }
  const guestOf = ({ contact }: HotelOrder) => contact || '入住人'
  /** Nobody can refund it afterwards */
  function moneyNote({ status, refund, paid }: HotelOrder) {
    // A paid order with a refund of 300 warns that 300 won't be returned; a cancelled one with 300
    // paid says that 300 hasn't been returned yet. A cancelled order with nothing paid, or one in
    // another status, gives '' and the question starts without a note.
    if ([PAID, REFUND_ASKED].includes(status) && refund)
      return `已付 ${yuan(refund)} 不会退回，需要退款请先办理退款。`
    return [CANCELLED, REFUND_FAILED].includes(status) && paid ? `已付 ${yuan(paid)} 尚未退回。` : ''
  }

  const cancel = useAction(
    async (order: HotelOrder) => {
      // Comes before the write, so a rejection here means that no cancellation is sent and the
      // sheet stays open.
      await checkOrder(page, order)
      await cancelHotelOrder(order.id, page.at)
      toastSuccess('订单已取消')
      close()
    },
    {
      ...write,
      ask: (order) => ({
        title: '确认取消酒店订单',
        content: `${moneyNote(order)}确定取消「${guestOf(order)}」的订单并自动释放对应房态库存吗？`,
        confirmText: '确认取消',
        tone: 'danger',
      }),
      failed: '取消订单失败',
    },
  )
  const remove = useAction(
    async (order: HotelOrder) => {
      // As with cancelling, a rejection here stops the deletion. It matters more in this case, as
      // the question itself says that the order is physically removed.
      await checkOrder(page, order)
      await deleteHotelOrder([order.id], page.at)
      toastSuccess('订单已删除')
      close()
    },
    {
      ...write,
      ask: (order) => ({
        title: '危险操作：删除酒店订单',
        content: `${moneyNote(order)}「${guestOf(order)}」的订单 ${orderNumber(order)}：删除将释放库存、清除分房记录并物理移除该订单，仅用于测试单/错单清理。确定删除吗？`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除订单失败',
      recheck() {
        close() // it may be gone: the list knows
        return desk.reload()
      },
    },
  )

  const order = computed(() => record.value ?? listed.value)
  // The name on the order's own line comes first, then the desk's name for that hotel, then a
  // general word. The `!` needs an order that has been opened at least once. Creating the computed
  // early does no harm, because its getter runs only when it is read.
  const hotelName = computed(() => {
    const { hotelName: name, hotelActivityId } = order.value!.line
    return name || desk.hotels.nameOf(hotelActivityId) || '合作酒店'
  })

  return reactive({
    id,
    part,
    order,
    hotelName,
    record,
    assigns,
    events,
    open,
    close,
    reload,
    cancel,
    remove,
    forms: useOrderForms(desk),
    papers: useOrderPapers(desk),
    // Needs an opened order, like hotelName. If the assignments haven't loaded, the note is built
    // from an empty list of rooms.
    copyNote: () =>
      copyText(
        checkInNote(order.value!, hotelName.value, assigns.value ?? []),
        '入住凭条已复制，可直接发微信通知参会人',
      ),
  })
}
