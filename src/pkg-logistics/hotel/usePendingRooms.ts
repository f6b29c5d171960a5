import { computed, reactive, ref, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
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
  const typed = ref('')
  const keyword = ref('')
  const asks = () => ({
    hotelActivityId: hotels.id,
    status: '1',
    drilldown: 'PENDING_ASSIGN',
    keyword: keyword.value,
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

  function search() {
    if (keyword.value === typed.value.trim()) void list.reload()
    else keyword.value = typed.value.trim()
  }
  function find(text: string) {
    typed.value = keyword.value = text
  }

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
    typed,
    keyword,
    asks,
    list,
    items,
    sorted,
    search,
    find,
    selection,
    count,
    /** For the page's head: a search doesn't change it */
    total: computed(() => (keyword.value ? undefined : count.value)),
  })
}
