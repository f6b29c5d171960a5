import { computed, reactive, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { listHotelOrders } from '@/services/api/hotelOrders.ts'
import { toastInfo } from '@/services/feedback.ts'
import {
  orderNeedsAssignment,
  pendingAssignItemsOf,
  toHotelOrder,
  type HotelOrder,
} from '../lodging/hotelOrders.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** Paid orders whose guests have no room yet. */
export function usePendingRooms({ page, hotels }: HotelDesk) {
  const filter = reactive({ keyword: '' })
  const asks = () => ({
    hotelActivityId: hotels.id,
    status: '1',
    drilldown: 'PENDING_ASSIGN',
    ...filter,
  })
  const list = usePagedList({
    question: asks,
    load: pagesOf(page, listHotelOrders, toHotelOrder),
    key: ({ id }: HotelOrder) => id,
    limit: 30,
  })

  const items = computed(() => pendingAssignItemsOf(list.rows))
  /** The server sends only orders that wait; one that can't tell sends all that are paid, to be gone through. */
  const sorted = computed(() => list.rows.every(orderNeedsAssignment))
  const count = computed(() => {
    if (list.count === undefined || (!sorted.value && !list.ended)) return undefined
    return list.ended ? items.value.length : Math.max(items.value.length, list.count)
  })

  // ---------- Several share a room ----------

  const selection = useSelection({ rows: () => items.value, key: ({ key }) => key })
  /** All of one room type: that of the first, even while a search hides it */
  watch(
    () => selection.picked,
    (picked) => {
      const [first] = picked
      const other = picked.find((item) => item.hotelActivityRoomId !== first!.hotelActivityRoomId)
      if (!other) return
      selection.untick(other.key)
      toastInfo('同房拼床需选择同一酒店同一房型订单')
    },
  )

  return reactive({
    ...useKeyword(filter, list.reload),
    filter,
    asks,
    list,
    items,
    sorted,
    find: (keyword: string) => void (filter.keyword = keyword),
    selection,
    count,
    /** For the page's head: a search doesn't change it */
    total: computed(() => (filter.keyword ? undefined : count.value)),
  })
}
