import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'

/** What the user may do with the hotels of the page's conference. */
export function useHotelRights(page: PageState) {
  return reactive({
    stock: computed(() => page.may('hotel:room_stock')),
    order: computed(() => page.may('hotel:order')),
    assign: computed(() => page.may('hotel:assign')),
    settlement: computed(() => page.may('hotel:settlement')),
  })
}
