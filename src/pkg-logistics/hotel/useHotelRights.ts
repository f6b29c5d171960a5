import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** What the user may do with the hotels of the page's conference. */
export function useHotelRights(page: PageState) {
  const auth = useAuthStore()
  const may = (perm: 'hotel:room_stock' | 'hotel:order' | 'hotel:assign' | 'hotel:settlement') =>
    computed(() => auth.canModule('hotel', perm, { activityId: page.activityId }))
  return reactive({
    stock: may('hotel:room_stock'),
    order: may('hotel:order'),
    assign: may('hotel:assign'),
    settlement: may('hotel:settlement'),
  })
}
