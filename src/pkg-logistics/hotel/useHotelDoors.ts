/*
 * Opens other hotel pages by pushing an address with the conference's activityId and a
 * hotelActivityId that comes from the caller or from the desk's current choice.
 */
import { addressOf, type RoutePath } from '@/platform/routes.ts'
import { push } from '@/platform/pages.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** Pages that one comes to from the hotel desk, for the hotel that it shows unless another is named. */
export function useHotelDoors({ page, hotels }: Pick<HotelDesk, 'page' | 'hotels'>) {
  const go = (path: RoutePath, query: Record<string, string>) =>
    push(addressOf(path, { activityId: page.activityId, ...query }))
  // Gives '' while the hotel list hasn't loaded or is empty.
  const hotelOrFirst = () => hotels.id || (hotels.list.value?.[0]?.id ?? '')

  return {
    // Hands over the choice as it stands: with no hotel chosen the page gets '' and not the first
    // hotel.
    bookForGuest: () => go('pkg-logistics/hotel/create-order', { hotelActivityId: hotels.id }),
    // The default steps in for undefined only, so an explicit '' is passed on; openSettlement
    // below replaces '' too.
    openCalendar: (hotelActivityId = hotelOrFirst()) =>
      go('pkg-logistics/hotel/room-calendar', { hotelActivityId }),
    openWhitelist: (hotelActivityId: string) => go('pkg-logistics/hotel/whitelist', { hotelActivityId }),
    openSettlement: (tab: 'handover' | 'settle', hotelActivityId = '') =>
      go('pkg-logistics/hotel/handover-settle', { tab, hotelActivityId: hotelActivityId || hotelOrFirst() }),
  }
}
