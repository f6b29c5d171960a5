/*
 * Loads the whitelist of a hotel activity and the people who match a keyword, side by side, and
 * merges both lists into the rows to show. The first load starts on the call itself, and a search
 * repeats both.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  findHotelWhitelistByHotelActivity,
  listHotelWhitelistCandidates,
} from '@/services/api/hotelWhitelist.ts'
import { mergeGuests } from './guests.ts'

/** Whom a hotel's rooms can be booked for. Either half shows while the other hasn't come. */
export function useGuests(page: PageState, hotelActivityId: string) {
  const keyword = ref('')
  const whitelist = useLoad(async () => {
    const { list, result } = await findHotelWhitelistByHotelActivity(hotelActivityId, page.at)
    return list ?? result ?? []
  })
  const registered = useLoad(
    async (wanted) => {
      const reply = await listHotelWhitelistCandidates(
        { hotelActivityId, keyword: wanted || undefined, page: 1, limit: 40 },
        page.at,
      )
      return reply.page?.list ?? reply.list ?? []
    },
    () => keyword.value.trim(),
  )
  const reload = () => Promise.all([whitelist.reload({ quiet: true }), registered.reload({ quiet: true })])
  void reload()

  // The keyword of the last search. The rows are merged with this one, so typing doesn't change
  // them before search() runs.
  const searched = ref('')
  function search() {
    searched.value = keyword.value
    return reload()
  }

  const rows = computed(() => mergeGuests(whitelist.value ?? [], registered.value ?? [], searched.value))
  const halves = [whitelist, registered]
  const state = computed(() => {
    if (rows.value.length) return 'filled'
    // Rows come first, then 'loading', then 'failed': while one half still loads and the other has
    // failed, the state is 'loading'. Only with neither is it 'empty'.
    return ['loading', 'failed'].find((one) => halves.some((half) => half.state === one)) ?? 'empty'
  })
  return reactive({
    keyword,
    rows,
    state,
    error: computed(() => halves.find((half) => half.state === 'failed')?.error),
    /** Somebody may be missing */
    partly: computed(() => halves.some((half) => half.state === 'failed')),
    reload,
    search,
  })
}
