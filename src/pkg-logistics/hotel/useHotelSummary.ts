/*
 * Loads the two halves of a hotel overview: booking figures with order statistics, and the room
 * reconciliation with its issue rows. Both loads start as soon as the composable is called and run
 * independently, so one can fail or be reloaded without the other. They share one scope, built
 * once from the arguments, so another hotel needs another call.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getHotelOrderBookingSummary, getHotelOrderStatistics } from '@/services/api/hotelOrders.ts'
import {
  getHotelRoomAssignReconcile,
  listHotelRoomAssignReconcileDetails,
} from '@/services/api/hotelRooms.ts'
import { unlessDenied } from '@/services/request.ts'
import { toBookingSummary, toReconciliation } from './hotelSummary.ts'

/** What is booked, and whether everybody who paid has a room. Without a hotel: in all of them. */
export function useHotelSummary({ activityId, at }: PageState, hotelActivityId: string) {
  const scope = { activityId, hotelActivityId: hotelActivityId || undefined }

  const booking = useLoad(async () => {
    const [summary, statistics] = await Promise.all([
      getHotelOrderBookingSummary(scope, at),
      unlessDenied(getHotelOrderStatistics(scope, at)),
    ])
    // The statistics may be undefined, and then an empty record stands in for them and the booking
    // figures still show.
    return toBookingSummary(
      summary.summary ?? summary.result ?? summary.data ?? {},
      statistics?.statistics ?? statistics?.result ?? statistics?.data ?? {},
    )
  })
  const reconciliation = useLoad(async () => {
    // Issues are read from the first page of 50, so there can be fewer rows than the counters
    // report.
    const [counters, issues] = await Promise.all([
      getHotelRoomAssignReconcile(scope, at),
      listHotelRoomAssignReconcileDetails({ ...scope, page: 1, limit: 50 }, at),
    ])
    return toReconciliation(
      counters.reconcile ?? counters.result ?? counters.data ?? {},
      issues.page?.list ?? issues.list ?? issues.result ?? [],
    )
  })
  void booking.reload()
  void reconciliation.reload()
  return reactive({ booking, reconciliation })
}
