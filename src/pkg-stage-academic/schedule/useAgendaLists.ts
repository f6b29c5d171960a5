import { computed, reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { guestSchedulePage, scheduleListByTopic, schedulesList } from '@/services/api/agenda.ts'
import { toWords } from '@/services/format/search.ts'
import {
  normalizeExpertTasks,
  normalizeScheduleItem,
  normalizeTopic,
  scheduleDateLabel,
  sortScheduleItems,
  type ExpertScheduleView,
  type ScheduleItem,
  type ScheduleTopic,
} from './agenda.ts'
import { shownItems, shownTopics, type AgendaFilter } from './agendaFilter.ts'
import { computeSameHallOverlaps } from './overlaps.ts'
import type { Lookups } from './useLookups.ts'

export type AgendaView = 'topic' | 'timeline' | 'expert'

/** Whom the expert view lists: with tasks, due at two places at once, or with several tasks on a day */
type ConflictType = 'all' | 'time' | 'sameDay'

const UNFOLDED = 3 // of many topics; the first screen stays short

/** The agenda in its three views: by topic, in one line, by expert. */
export function useAgendaLists(page: PageState, lookups: Lookups, conflicts: { opened: boolean }) {
  const view = ref<AgendaView>('topic')
  const filter = reactive({ placeId: '', day: '', search: '' })
  const who = reactive({ conflictType: 'all' as ConflictType, guestName: '' })
  /** What the server is asked for; day and search only narrow what shows */
  const question = () => ({ placeId: filter.placeId })
  const isSifted = () => filter.day !== '' || filter.search.trim() !== '' || conflicts.opened

  // ---------- Lists ----------

  /** A search unfolds what it finds; after it, all is folded as it was */
  const folds = reactive({ usual: new Set<string>(), found: new Set<string>() })
  const kind = computed(() => (filter.search.trim() ? 'found' : 'usual'))
  watch(kind, () => folds.found.clear())
  const known = new Set<string>()
  const topics = usePagedList({
    question,
    async load(range, asked) {
      const result = await pagesOf(page, scheduleListByTopic, normalizeTopic)(range, asked)
      const list = sortScheduleItems(result?.list ?? [])
      if (range.page === 1 && list.length > UNFOLDED + 1)
        for (const { id } of list.slice(UNFOLDED)) if (!known.has(id)) folds.usual.add(id)
      for (const { id } of list) known.add(id)
      return result && { ...result, list }
    },
    key: ({ id }: ScheduleTopic) => id,
    limit: 50,
    whole: () => view.value !== 'timeline' && isSifted(),
  })
  const items = usePagedList({
    question,
    load: pagesOf(page, schedulesList, (row) => normalizeScheduleItem(row)),
    key: ({ id }: ScheduleItem) => id,
    limit: 100,
    whole: () => view.value === 'timeline' && isSifted(),
  })
  /** How many talks there are, however many topics have been unfolded */
  const talkCount = useLoad(async (asked) => {
    const query = { activityId: page.activityId, ...asked, page: 1, limit: 1 }
    return (await schedulesList(query, page.at)).page?.totalCount
  }, question)

  const opened = ref(new Set<string>())
  const experts = usePagedList({
    question: () => ({ ...who, guestName: who.guestName.trim() }),
    async load(range, asked) {
      const result = await pagesOf(page, guestSchedulePage, normalizeExpertTasks)(range, asked)
      const first = result?.list?.slice(0, 5).map(({ activityGuestId }) => activityGuestId)
      if (range.page === 1 && asked.conflictType === 'time') opened.value = new Set(first)
      return result
    },
    key: ({ activityGuestId }: ExpertScheduleView) => activityGuestId,
    limit: 30,
  })

  const lists = { topic: topics, timeline: items, expert: experts }

  // ---------- Loading ----------

  /** Views whose list is as the agenda is now */
  const current = new Set<AgendaView>()

  function load(one: AgendaView, how?: { quiet: boolean }) {
    current.add(one)
    return lists[one].reload(how)
  }
  /** The other views load again when they are opened. Topics always do: overlaps are found in them. */
  function reload(how?: { quiet: boolean }) {
    current.clear()
    const now = new Set<AgendaView>(['topic', view.value])
    return Promise.all([talkCount.reload(how), ...[...now].map((one) => load(one, how))])
  }

  watch(view, (now) => {
    if (!current.has(now) || lists[now].stale) void load(now)
  })
  watch(
    () => filter.placeId,
    () => {
      known.clear()
      folds.usual.clear()
      void reload()
    },
  )
  watch(
    () => lookups.places.value,
    (places) => {
      if (places?.every(({ id }) => id !== filter.placeId)) filter.placeId = ''
    },
  )

  // ---------- What shows ----------

  /** Made once a row, since every letter of a search asks for them */
  const wordsOf = computed((): AgendaFilter['wordsOf'] => {
    const words = new WeakMap<object, string>()
    const { placeNameOf, topicNameOf } = lookups
    return (row) => {
      const known = words.get(row)
      if (known !== undefined) return known
      const people =
        'people' in row
          ? [topicNameOf(row), ...row.people.map(({ name }) => name), row.fallbackSpeakers]
          : row.roles.flatMap(({ names }) => names)
      const all = toWords(row.name, placeNameOf(row), ...people)
      words.set(row, all)
      return all
    }
  })
  const asked = computed(() => ({
    day: filter.day,
    search: filter.search.trim(),
    wordsOf: wordsOf.value,
  }))

  const sortedTopics = computed(() => sortScheduleItems(topics.rows))
  const sortedItems = computed(() => sortScheduleItems(items.rows))
  const talks = computed(() => sortedTopics.value.flatMap(({ schedules }) => schedules))
  /** Overlaps are looked for among the talks that have loaded */
  const compared = computed(() => (view.value === 'timeline' && items.rows.length ? items : topics))
  const overlaps = computed(() =>
    computeSameHallOverlaps(compared.value === items ? sortedItems.value : talks.value, filter.day),
  )

  /** The conference's days, and those on which it has something all the same */
  const days = computed(() => {
    const labels = new Map(lookups.days.value?.map(({ dateStr, label }) => [dateStr, label]))
    for (const { dateStr } of [...topics.rows, ...talks.value, ...items.rows])
      if (dateStr && !labels.has(dateStr)) labels.set(dateStr, scheduleDateLabel(undefined, dateStr))
    return [...labels]
      .map(([value, label]) => ({ value, label }))
      .sort((a, b) => (a.value < b.value ? -1 : 1))
  })

  const inSight = computed(() => shownTopics(sortedTopics.value, asked.value))
  const folded = computed(() => folds[kind.value])
  const allFolded = computed(() => inSight.value.every(({ topic }) => folded.value.has(topic.id)))
  const fold = (id: string) => void (folded.value.delete(id) || folded.value.add(id))
  const turn = (id: string) => void (opened.value.delete(id) || opened.value.add(id))
  const foldAll = () =>
    void (folds[kind.value] = new Set(allFolded.value ? [] : inSight.value.map(({ topic }) => topic.id)))

  return reactive({
    view,
    filter,
    who,
    topics,
    items,
    experts,
    talkCount,
    days,
    shownTopics: inSight,
    shownItems: computed(() => shownItems(sortedItems.value, asked.value)),
    compared,
    overlaps,
    /** None are said to be there only once all have loaded */
    overlapCount: computed(() => {
      const { count, ended } = compared.value
      const haveAllLoaded = count !== undefined && ended
      return overlaps.value.pairs.length || (haveAllLoaded ? 0 : undefined)
    }),
    /** By id, wherever it is loaded */
    topicOf: (id: string) => topics.rows.find((topic) => topic.id === id),
    itemOf: (id: string) => [...talks.value, ...items.rows].find((item) => item.id === id),
    folded,
    fold,
    allFolded,
    foldAll,
    opened,
    turn,
    /** Something narrows what shows */
    narrowed: computed(() => !!(filter.placeId || filter.day || asked.value.search)),
    clearFilter: () => void Object.assign(filter, { placeId: '', day: '', search: '' }),
    reload,
    more: () => lists[view.value].more(),
  })
}

export type AgendaLists = ReturnType<typeof useAgendaLists>
