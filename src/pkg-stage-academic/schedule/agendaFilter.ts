import { wordsHold } from '@/services/format/search.ts'
import type { ScheduleItem, ScheduleTopic } from './agenda.ts'

/** What the page shows of the agenda that it has loaded. */
export interface AgendaFilter {
  /** "2025-05-01"; empty: all */
  day: string
  search: string
  /** What a row is found by, as `toWords` makes it */
  wordsOf: (row: ScheduleItem | ScheduleTopic) => string
}

export interface ShownTopic {
  topic: ScheduleTopic
  /** Those of its items that the filter lets through */
  items: ScheduleItem[]
}

/** A topic that is found shows all its items; one that isn't shows those that are. */
export const shownTopics = (topics: readonly ScheduleTopic[], { day, search, wordsOf }: AgendaFilter) =>
  topics.flatMap((topic): ShownTopic[] => {
    const isFound = wordsHold(wordsOf(topic), search)
    const items = topic.schedules.filter(
      (item) => (!day || item.dateStr === day) && (isFound || wordsHold(wordsOf(item), search)),
    )
    const stands = isFound && (!day || topic.dateStr === day)
    return items.length || stands ? [{ topic, items }] : []
  })

export const shownItems = (items: readonly ScheduleItem[], { day, search, wordsOf }: AgendaFilter) =>
  items.filter((item) => (!day || item.dateStr === day) && wordsHold(wordsOf(item), search))
