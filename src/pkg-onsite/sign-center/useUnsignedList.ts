import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { searchSignAttendees } from '@/services/api/checkin.ts'
import { filterUnsignedAttendees, type SignAttendee } from './signRecords.ts'

const LIMIT = 30
const AT_ONCE = 3 // pages searched in one go, where the server doesn't filter

const nobodyYet = {
  asked: {} as Record<string, string>,
  rows: [] as SignAttendee[],
  page: 0,
  /** Rows looked through so far */
  scanned: 0,
  total: 0,
  /** The server sends only people who are missing */
  filtered: true,
}
type Found = typeof nobodyYet

const isWhole = ({ rows, scanned, total, filtered }: Found) => (filtered ? rows.length : scanned) >= total

/** Who hasn't checked in yet. Where the server doesn't filter, its pages are searched here. */
export function useUnsignedList(conference: PageState, question: () => Record<string, string>) {
  const loadingMore = ref(false)
  const list = useLoad(async (asked) => {
    let all = await search({ ...nobodyYet, asked })
    // Down to where it was unfolded: whoever comes back finds their place
    while (all.page < found.value.page && !isWhole(all)) all = await search(all)
    return all
  }, question)
  const found = computed((): Found => list.value ?? nobodyYet)
  const state = computed(() => {
    if (found.value.rows.length) return 'filled'
    if (list.stale) return list.reloading ? 'loading' : 'failed'
    return list.state === 'filled' ? 'empty' : list.state
  })

  async function search({ asked, ...from }: Found): Promise<Found> {
    let { rows, page, scanned, total, filtered } = from
    for (let searched = 0; searched < AT_ONCE; searched++) {
      const query = { ...asked, onlyValid: true, signStatus: 'unsigned', page: ++page, limit: LIMIT }
      const reply = filterUnsignedAttendees((await searchSignAttendees(query, conference.at)).page)
      const known = new Set(rows.map(({ activityUserId }) => activityUserId))
      rows = [...rows, ...reply.rows.filter(({ activityUserId }) => !known.has(activityUserId))]
      total = reply.totalCount
      scanned += reply.rawCount
      filtered &&= reply.serverFiltered
      if (filtered || reply.rows.length || reply.rawCount < LIMIT || scanned >= total) break
    }
    return { asked, rows, page, scanned, total, filtered }
  }

  let newest: Promise<boolean> | undefined
  const reload = (how?: { quiet?: boolean }) => (newest = list.reload(how))

  async function more() {
    if (loadingMore.value || isWhole(found.value)) return
    loadingMore.value = true
    try {
      let before, all
      do {
        await newest
        before = found.value
        if (isWhole(before)) return
        all = await search(before)
      } while (found.value !== before) // a reload has come between
      list.value = all
      // Some have come meanwhile, and later ones moved up past this page
      if (all.total !== before.total) void reload({ quiet: true })
    } catch (error) {
      sayFailure(error, '加载失败，请检查网络后重试')
    } finally {
      loadingMore.value = false
    }
  }

  return reactive({
    rows: computed(() => found.value.rows),
    total: computed(() => found.value.total),
    scanned: computed(() => found.value.scanned),
    filtered: computed(() => found.value.filtered),
    ended: computed(() => isWhole(found.value)),
    state,
    stale: computed(() => list.stale),
    loadedAt: computed(() => list.loadedAt),
    error: computed(() => list.error),
    loadingMore,
    reload,
    more,
  })
}
