import { computed, onBeforeUnmount, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listMerchants } from '@/services/api/exhibitors.ts'
import { readAll } from '@/services/manyCalls.ts'
import { filterExhibitors, summarizeExhibitors, toExhibitor, type Exhibitor } from './exhibitor.ts'

const TYPING = 280 // ms between two letters

export const idOf = ({ id }: Exhibitor) => id

/** The conference's exhibitors: a list that can be searched, and figures over all of them. */
export function useDirectory(page: PageState) {
  const filters = reactive({ name: '', isBig: '' })
  const asked = computed(() => ({ ...filters, name: filters.name.trim() }))

  const loadPage = pagesOf(page, listMerchants, toExhibitor)

  /** All of them, read once for each reload; a failed reading is forgotten */
  let everybody: Promise<Exhibitor[]> | undefined
  const readEverybody = () =>
    (everybody ??= readAll(loadPage, idOf).catch((error: unknown) => {
      everybody = undefined
      throw error
    }))

  /** The server may search the Chinese names only. Where it finds none, the device looks through all of them. */
  async function search(range: { page: number; limit: number }, question: typeof filters) {
    const found = await loadPage(range, question)
    if (range.page > 1 || found?.list?.length || !question.name) return found
    const matching = filterExhibitors(await readEverybody(), question)
    return { list: matching, totalCount: matching.length }
  }
  const list = usePagedList({ question: () => asked.value, load: search, key: idOf, limit: 30 })
  const isWhole = computed(() => list.count !== undefined && !list.question?.name && !list.question?.isBig)

  /** Follows the list's first page, which may hold them all. */
  const all = useLoad(async () => (isWhole.value && list.ended ? list.rows : readEverybody()))

  async function reload(how?: { quiet: boolean }) {
    everybody = undefined
    const loaded = await list.reload(how)
    void all.reload({ quiet: true })
    return loaded
  }

  // ---------- What shows ----------

  /** The list holds what is asked for now. */
  const isAnswered = computed(
    () => list.state !== 'loading' && JSON.stringify(list.question) === JSON.stringify(asked.value),
  )
  /** A server may pass over the level */
  const ofLevel = (rows: readonly Exhibitor[], { isBig } = asked.value) =>
    filterExhibitors(rows, { isBig, name: '' })
  /** While the server searches, the device shows what it finds itself. */
  const rows = computed(() =>
    isAnswered.value ? ofLevel(list.rows) : filterExhibitors(all.value ?? list.rows, asked.value),
  )
  const state = computed(() => {
    if (rows.value.length) return 'filled'
    if (!isAnswered.value) return 'loading'
    return list.state === 'failed' ? 'failed' : 'empty'
  })

  // ---------- Searching ----------

  let typing: ReturnType<typeof setTimeout> | undefined
  function searchNow() {
    clearTimeout(typing)
    return list.reload()
  }
  watch(
    () => asked.value.name,
    () => {
      clearTimeout(typing)
      if (page.ready && !isAnswered.value) typing = setTimeout(searchNow, TYPING)
    },
  )
  onBeforeUnmount(() => clearTimeout(typing))

  return reactive({
    filters,
    list,
    rows,
    state,
    isAnswered,
    searchNow,
    reload,
    isNarrowed: computed(() => !!(asked.value.name || asked.value.isBig)),
    error: computed(() => list.error),
    /** The list or the figures over it */
    stale: computed(() => list.stale || all.stale),
    loadedAt: computed(() => Math.min(list.loadedAt, all.loadedAt || Infinity)),
    /** How many rows the filters leave */
    count: computed(() =>
      isAnswered.value && rows.value.length === list.rows.length ? list.total : rows.value.length,
    ),
    /** How many there are at all */
    total: computed(() => (isWhole.value ? list.count : all.value?.length)),
    figures: computed(() => all.value && summarizeExhibitors(all.value)),
    /** All that is asked for, also what the list hasn't loaded */
    async readAsked() {
      const question = asked.value // whatever is typed meanwhile
      return ofLevel(await readAll((range) => search(range, question), idOf), question)
    },
    async findByName(name: string) {
      const found = await readAll((range) => loadPage(range, { name }), idOf)
      return found.filter((exhibitor) => exhibitor.name === name).map(idOf)
    },
  })
}

export type Directory = ReturnType<typeof useDirectory>
