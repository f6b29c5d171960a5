import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import { searchSignAttendees } from '@/services/api/checkin.ts'
import { filterUnsignedAttendees, type SignAttendee } from './signRecords.ts'

const LIMIT = 30
const AT_ONCE = 3 // pages searched in one go, where the server doesn't filter
const FAILED = '加载失败，请检查网络后重试'

const nobodyYet = {
  rows: [] as SignAttendee[],
  page: 0,
  /** Rows looked through so far */
  scanned: 0,
  total: 0,
  /** The server sends only people who are missing */
  filtered: true,
}

/** Who hasn't checked in yet. Where the server doesn't filter, its pages are searched here. */
export function useUnsignedList(conference: PageState, question: () => Record<string, string>) {
  const latest = useLatest()
  const found = shallowRef(nobodyYet)
  const phase = ref<'idle' | 'loading' | 'failed' | 'loaded'>('idle')
  const loadingMore = ref(false)
  let asked: Record<string, string> = {}

  const ended = computed(() => {
    const { rows, scanned, total, filtered } = found.value
    return (filtered ? rows.length : scanned) >= total
  })
  const state = computed(() => {
    if (found.value.rows.length) return 'filled'
    return phase.value === 'loaded' ? 'empty' : phase.value === 'failed' ? 'failed' : 'loading'
  })

  async function search(from: typeof nobodyYet) {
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
    return { rows, page, scanned, total, filtered }
  }

  async function reload({ quiet = false } = {}) {
    const next = question()
    if (JSON.stringify(next) !== JSON.stringify(asked)) found.value = nobodyYet
    asked = next
    phase.value = 'loading'
    loadingMore.value = false
    const outcome = await latest.run(() => search(nobodyYet))
    if (!outcome) return
    phase.value = 'value' in outcome ? 'loaded' : 'failed'
    if ('value' in outcome) found.value = outcome.value
    else if (!quiet && found.value.rows.length) sayFailure(outcome.error, FAILED)
  }

  async function more() {
    if (loadingMore.value || phase.value === 'loading' || ended.value) return
    loadingMore.value = true
    const outcome = await latest.run(() => search(found.value))
    if (!outcome) return
    loadingMore.value = false
    if ('value' in outcome) found.value = outcome.value
    else sayFailure(outcome.error, FAILED)
  }

  return reactive({
    rows: computed(() => found.value.rows),
    total: computed(() => found.value.total),
    scanned: computed(() => found.value.scanned),
    filtered: computed(() => found.value.filtered),
    ended,
    state,
    loadingMore,
    reload,
    more,
  })
}
