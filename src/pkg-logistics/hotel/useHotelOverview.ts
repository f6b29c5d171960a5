/*
 * Loads three sets of dashboard figures: counts, a trend over seven days, and risks. They share
 * one question, the chosen hotel or nothing for the whole conference, but load separately, so one
 * can be there while another is missing. Replies are reduced to plain numbers and rows, and
 * riskCount joins what two of the loads say about risks.
 */
import { computed, reactive } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import {
  getHotelDashboardOverview,
  getHotelDashboardTrends,
  listHotelDashboardRisks,
} from '@/services/api/hotels.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { toRisk } from './hotelRisks.ts'

/**
 * Keeps month and day of an ISO date: '2024-03-05' becomes '03-05'. A missing date becomes ''.
 */
const toTrend = (row: Row) => ({
  date: String(row.date ?? '').slice(5, 10),
  occupied: countOf(row.occupiedUnits),
  capacity: countOf(row.totalCapacityUnits),
  rate: countOf(row.occupancyRate),
  risks: countOf(row.riskCount),
})

/** The figures of all hotels or of one, how full they were, and what needs a look. */
export function useHotelOverview({ page, hotels }: Pick<HotelDesk, 'page' | 'hotels'>) {
  const question = () => (hotels.id ? { hotelActivityId: hotels.id } : {})

  // Sections that are missing from the reply are read through `?.`. Waiting orders are reported in
  // two places and the larger wins: 3 under assignments and 5 under orders give 5.
  const counts = useLoad(async (asked) => {
    const { data = {} } = await getHotelDashboardOverview(page.activityId, asked, page.at)
    const { orders, rooms, assignments, risks } = data as Record<string, Row | undefined>
    return {
      orders: countOf(orders?.effectiveOrderCount),
      occupied: countOf(rooms?.occupiedRoomCount),
      pending: Math.max(countOf(assignments?.pendingOrderCount), countOf(orders?.unassignedCount)),
      risks: countOf(risks?.totalCount),
    }
  }, question)

  const trends = useLoad(async (asked) => {
    const today = formatDay()
    // Six days back and today make seven: if today is the 10th, the range starts on the 4th.
    const from = addDays(today, -6)
    const reply = await getHotelDashboardTrends(page.activityId, from, today, asked, page.at)
    return (reply.list ?? []).map(toTrend)
  }, question)

  // The total is never below the number of rows at hand: 3 rows with a totalCount of 0 give 3.
  const risks = useLoad(async (asked) => {
    const { page: found } = await listHotelDashboardRisks(page.activityId, asked, page.at)
    const rows = (found?.list ?? []).map(toRisk)
    return { rows, total: Math.max(rows.length, countOf(found?.totalCount)) }
  }, question)

  // For riskCount the larger figure wins: 4 in the counts and 6 in the risks give 6. With only the
  // counts loaded it is 4, and a loaded 0 stays 0 instead of undefined.
  return reactive({
    counts,
    trends,
    risks,
    /** Absent until one of them has loaded */
    riskCount: computed(() =>
      counts.value || risks.value ? Math.max(counts.value?.risks ?? 0, risks.value?.total ?? 0) : undefined,
    ),
    reload: () => Promise.all([counts, trends, risks].map((part) => part.reload({ quiet: true }))),
  })
}
