import type { Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import type { useHotels } from '../lodging/useHotels.ts'
import type { useHotelRights } from './useHotelRights.ts'

/** What the parts of the hotel page have in common. */
export interface HotelDesk {
  page: PageState
  /** "" for all of them */
  hotels: ReturnType<typeof useHotels>
  rights: ReturnType<typeof useHotelRights>
  /** One write at a time */
  lock: Ref<boolean>
  /** Orders, rooms or figures have changed: loads what shows, and the rest once it shows. */
  reload: () => unknown
}
