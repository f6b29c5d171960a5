/*
 * Loads the days, halls, topics and experts of one conference and turns the server's rows into
 * options with a normalised id and a name, or a fallback where the name is empty. Each list is a
 * load with its own state; the names by id and the select options are computed from them and
 * follow a reload by themselves. `reload` and `missing` cover the days, halls and topics, while
 * the experts are fetched on their own when a sheet asks.
 */
import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { dateBetween } from '@/services/api/activities.ts'
import { topicsByActivity } from '@/services/api/agenda.ts'
import { guestList } from '@/services/api/experts.ts'
import { findPlacesByActivity } from '@/services/api/places.ts'
import { formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toScheduleDate, toScheduleDays } from './agenda.ts'

/**
 * A hall's id may stand in either field, and `placeActivityId` wins. The day comes from the first
 * filled one of the three dates, so a topic without a start time can still land on its day.
 */
const toTopicOption = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name) || '专场时段',
  placeId: normalizeId(row.placeActivityId) || normalizeId(row.placeId),
  dateStr: toScheduleDate(textOf(row.startTime) || textOf(row.date) || textOf(row.activityDate)),
})

const toGuestOption = (row: Row) => ({
  ...textsOf(row, 'unit', 'duties', 'mobile'),
  id: normalizeId(row.id),
  name: textOf(row.name) || '未命名专家',
})

/** What the sheets choose from: the conference's days, halls, topics and experts. */
export function useLookups(page: PageState) {
  const days = useLoad(async () => {
    // `??` skips only null and undefined, so an empty `result` array already counts as the answer
    // and `list` isn't looked at.
    const { result, list, data } = await dateBetween(page.activityId, page.at)
    return toScheduleDays(result ?? list ?? data)
  })
  const places = useLoad(async () => {
    const { result } = await findPlacesByActivity(page.activityId, page.at)
    return rowsOf(result).map(({ id, name }) => ({ id: normalizeId(id), name: textOf(name) || '会场' }))
  })
  const topics = useLoad(async () => {
    const { result } = await topicsByActivity(page.activityId, page.at)
    return rowsOf(result).map(toTopicOption)
  })
  /** Loaded by the first sheet that needs them: their records are long */
  const experts = useLoad(async () => {
    const { activityId } = page
    const load = async (range: object) => (await guestList({ activityId, ...range }, page.at)).page
    return (await readAll(load, ({ id }) => normalizeId(id))).map(toGuestOption)
  })

  // Before the halls have loaded this is `new Map(undefined)`, an empty map, so a lookup falls
  // through to ''.
  const placeNames = computed(() => new Map(places.value?.map(({ id, name }) => [id, name])))
  const placeOptions = computed(() =>
    (places.value ?? []).map(({ id, name }) => ({ value: id, label: name })),
  )
  const topicNames = computed(() => new Map(topics.value?.map(({ id, name }) => [id, name])))
  // The order decides: if halls and topics have both failed, only the text about the halls shows.
  const missing = computed(() =>
    [
      { load: days, text: '会议日期加载失败' },
      { load: places, text: '会场列表加载失败' },
      { load: topics, text: '专场列表加载失败' },
    ].find(({ load }) => load.state === 'failed'),
  )

  return reactive({
    days,
    places,
    placeOptions,
    topics,
    experts,
    /** As a record says it, else as the choices do */
    placeNameOf: (row: { placeId: string; placeName?: string }) =>
      row.placeName || placeNames.value.get(row.placeId) || '',
    topicNameOf: (item: { topicId: string; topicName: string }) =>
      item.topicName || topicNames.value.get(item.topicId) || '',
    /** What a new record begins with, where nothing else tells its day */
    defaultDay: computed(() => days.value?.[0]?.dateStr ?? formatDay()),
    /** Names the first of them that can't be offered */
    missing: computed(() => missing.value?.text ?? ''),
    reload: (how?: { quiet: boolean }) => Promise.all([days, places, topics].map((load) => load.reload(how))),
  })
}

export type Lookups = ReturnType<typeof useLookups>
