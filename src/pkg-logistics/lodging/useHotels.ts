import { computed, reactive, ref, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { findHotelActivitiesByActivity, listHotelActivities } from '@/services/api/hotels.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toHotel, type Hotel } from './hotelRecords.ts'

/** The hotels of the page's conference. */
export function useHotelList(page: PageState) {
  /** The list knows more of each; whoever may not ask for it gets the names at least. */
  async function read(): Promise<Hotel[]> {
    if (!page.activityId) return []
    const load = pagesOf(page, listHotelActivities, toHotel)
    const listed = await readAll(load, ({ id }) => id).catch(() => [])
    if (listed.length) return listed
    const reply = await findHotelActivitiesByActivity(page.activityId, page.at)
    return (reply.result ?? reply.list ?? reply.data ?? []).map(toHotel)
  }
  return useLoad(read)
}

/**
 * The conference's hotels, and which of them the page shows: `id` is a `hotelActivityId`. Where a page can show them
 * all, "" stands for that; elsewhere the first is chosen.
 */
export function useHotels(page: PageState, { all = false } = {}) {
  const list = useHotelList(page)
  const id = ref(normalizeId(page.query.hotelActivityId))
  const byId = computed(() => new Map(list.value?.map((hotel) => [hotel.id, hotel])))
  watch(byId, (known) => {
    if (all && !known.has(id.value)) id.value = ''
    if (!all) id.value ||= list.value?.[0]?.id ?? ''
  })
  const chosen = computed(() => byId.value.get(id.value))
  return reactive({
    list,
    id,
    chosen,
    /** Of a page that shows one hotel: two conferences may share it */
    title: computed(() => joined(page.name, chosen.value?.name ?? (list.value && '请选择合作酒店'))),
    options: computed(() => list.value?.map((hotel) => ({ value: hotel.id, label: hotel.name })) ?? []),
    nameOf: (hotelActivityId: string) => byId.value.get(hotelActivityId)?.name ?? '',
  })
}
