import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { sixAtATime } from '@/services/manyCalls.ts'
import type { PageResult } from '@/services/request.ts'
import { sayFailure } from './useAction.ts'
import { useBackOnline } from './useBackOnline.ts'
import { useLatest } from './useLatest.ts'

/** A page, and the figures that the backend sends beside it */
type Page<Row, Stats> = PageResult<Row> & { stats?: Stats }

interface PagedListOptions<Row, Question, Stats> {
  /** What the list shows: taken when the first page loads, and kept for the next ones, totals and exports */
  question?: () => Question
  load: (range: { page: number; limit: number }, question: Question) => Promise<Page<Row, Stats> | undefined>
  key: (row: Row) => string
  limit?: number
  /** All of it loads, at once: what the device looks for, or sums up, may stand on the last page */
  whole?: () => unknown
  /** Of the sheet that shows it: once that is closed, nobody asks for the list any more */
  opened?: Ref<boolean>
}

/**
 * A list that loads page by page. A late reply never wins; a failed load never looks like an empty list; rows stay
 * while they answer the same question.
 */
export function usePagedList<Row, Question = undefined, Stats = undefined>(
  options: PagedListOptions<Row, Question, Stats>,
) {
  const { load, key, limit = 20, whole, opened = ref(true) } = options
  const latest = useLatest()
  const rows = shallowRef<Row[]>([])
  /** Infinite where the server says that more follow, but not how many */
  const total = ref(0)
  const phase = ref<'idle' | 'loading' | 'failed' | 'loaded'>('idle')
  const stale = ref(false)
  const loadedAt = ref(0)
  const loadingMore = ref(false)
  const question = shallowRef<Question>()
  const stats = shallowRef<Stats>()
  const error = shallowRef<unknown>()
  const ask = () => options.question?.() as Question
  let page = 1
  /** Rows taken out since: on the server, the later ones have moved up */
  let gone = 0
  let newest: Promise<boolean>

  const ended = computed(() => rows.value.length >= total.value)
  const state = computed(() => {
    if (rows.value.length) return 'filled'
    return phase.value === 'loaded' ? 'empty' : phase.value === 'failed' ? 'failed' : 'loading'
  })

  function take(result: PageResult<Row> | undefined, before: Row[]) {
    const known = new Set(before.map(key))
    const fresh = (result?.list ?? []).filter((row) => !known.has(key(row)) && known.add(key(row)))
    rows.value = [...before, ...fresh]
    const { totalCount, hasMore } = result ?? {}
    const counted = hasMore === false ? 0 : totalCount || (hasMore ? Infinity : 0)
    total.value = Math.max(rows.value.length, Number(counted))
  }

  /** From the first page down to where it was unfolded: whoever comes back finds their place. */
  async function loadAgain(asked: Question, unfolded: number) {
    const pages = Array.from({ length: unfolded }, (_, n) => n + 1)
    const { values, failed } = await sixAtATime(pages, (n) => load({ page: n, limit }, asked))
    if (failed[0]) throw failed[0].error
    const ended = values.some((result) => result?.hasMore === false)
    return {
      pages: Math.max(1, values.findLastIndex((result) => result?.list?.length) + 1),
      stats: values[0]?.stats,
      result: {
        ...values[0],
        list: values.flatMap((result) => result?.list ?? []),
        hasMore: ended ? false : values.at(-1)?.hasMore,
      },
    }
  }

  /** Answers whether it was loaded. Quiet: a background reload, which says nothing when it fails. */
  const reload = (how?: { quiet?: boolean }): Promise<boolean> => (newest = run(how))

  async function run({ quiet = false } = {}, unfold?: number): Promise<boolean> {
    const asked = ask()
    if (JSON.stringify(asked) !== JSON.stringify(question.value)) {
      rows.value = []
      total.value = 0
      stats.value = undefined
      stale.value = false
      loadingMore.value = false
      page = 1
    }
    question.value = asked
    phase.value = 'loading'
    const before = rows.value.length
    const pages = unfold ?? page + Number(loadingMore.value) // the next one, on its way, comes along
    const goesOn = pages > page
    loadingMore.value = goesOn
    const outcome = await latest.run(() => loadAgain(asked, pages))
    // Overtaken: what the newer one finds answers the same question
    if (!outcome) return JSON.stringify(asked) === JSON.stringify(question.value) && newest
    loadingMore.value = false
    error.value = 'error' in outcome ? outcome.error : undefined
    if ('error' in outcome) {
      phase.value = 'failed'
      stale.value = true
      if (!quiet && rows.value.length) sayFailure(outcome.error, '加载失败，请检查网络后重试')
      return false
    }
    page = outcome.value.pages
    gone = 0
    stats.value = outcome.value.stats
    take(outcome.value.result, [])
    // An empty page, or nothing new: that was all, whatever it counted
    if (goesOn && (page < pages || rows.value.length <= before)) total.value = rows.value.length
    stale.value = false
    loadedAt.value = Date.now()
    phase.value = 'loaded'
    return true
  }

  async function more(): Promise<void> {
    if (loadingMore.value || ended.value) return
    if (rows.value.length && whole?.()) return void (await toEnd())
    if (phase.value === 'loading') return void (await (newest = run({}, page + 1))) // in place of that reload
    loadingMore.value = true
    const known = gone
    const next = Math.floor((page * limit - known) / limit) + 1
    const outcome = await latest.run(() => load({ page: next, limit }, question.value as Question))
    if (!outcome) return
    loadingMore.value = false
    if ('error' in outcome) return sayFailure(outcome.error, '加载失败，请检查网络后重试')
    const before = rows.value.length
    const isReadAgain = next <= page
    page = next
    gone -= known // those taken out meanwhile may have moved its rows up, or not yet
    take(outcome.value, rows.value)
    if (isReadAgain) return more() // it brought only those that have moved up
    if (rows.value.length > before || before >= total.value) return
    // Some have changed places between the pages: read at once, none is missing
    if ((await reload({ quiet: true })) && rows.value.length === before) total.value = before // whatever it counted
  }

  /** All pages that follow, six at a time */
  function toEnd(how?: { quiet: boolean }): Promise<boolean> {
    // A server may give fewer a page than it was asked for
    const pages = Math.ceil((total.value * page) / rows.value.length)
    return (newest = run(how, Number.isFinite(pages) ? pages : page * 2))
  }
  if (whole)
    watch(
      () => phase.value === 'loaded' && rows.value.length && !ended.value && !loadingMore.value && whole(),
      (misses) => misses && toEnd({ quiet: true }),
    )

  useBackOnline(
    () =>
      opened.value && phase.value === 'failed' && JSON.stringify(ask()) === JSON.stringify(question.value),
    reload,
  )

  function replace(row: Row) {
    rows.value = rows.value.map((old) => (key(old) === key(row) ? row : old))
  }

  function remove(id: string) {
    const left = rows.value.filter((row) => key(row) !== id)
    gone += rows.value.length - left.length
    total.value -= rows.value.length - left.length
    rows.value = left
  }

  return reactive({
    rows,
    /** Where nobody has counted them, as many as show */
    total: computed(() => (Number.isFinite(total.value) ? total.value : rows.value.length)),
    /** The total, absent until it is known */
    count: computed(() =>
      ['filled', 'empty'].includes(state.value) && Number.isFinite(total.value) ? total.value : undefined,
    ),
    state,
    /** The first page is under way, whether or not rows show */
    reloading: computed(() => phase.value === 'loading'),
    /** The last reload that ended has failed; the rows, if any, are older ones */
    stale,
    loadedAt,
    loadingMore,
    ended,
    /** Of a list that loads as a whole: how it stands with what is still missing */
    rest: computed(() => {
      if (ended.value || !whole?.()) return undefined
      return phase.value === 'failed' ? 'failed' : 'loading'
    }),
    question,
    /** The figures beside the newest first page */
    stats,
    /** Why the last reload failed */
    error,
    reload,
    more,
    replace,
    remove,
  })
}
