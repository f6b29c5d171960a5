/*
 * Holds the filters of the roster, its paged list and the selection made from its rows. A change
 * of the print status or of an advanced filter reloads the list through the watcher, while a new
 * keyword takes effect at the next reload.
 */
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { listApplyOrdersForPrint } from '@/services/api/badges.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { toBadgeRosterEntry, type BadgeRosterFilters } from './badgeModel.ts'

/**
 * The blank values double as the list of names: watcher, counter and reset follow it, so a filter
 * added here is covered by the three.
 */
const anybody = { applyActivityChannelConfigId: '', badgeType: '', status: '', verifyStatus: '' }
const advanced = Object.keys(anybody) as (keyof typeof anybody)[]

/** Who gets a badge: filtered, and chosen for a PDF. */
export function useBadgeRoster(desk: BadgeDesk) {
  const filters = reactive<BadgeRosterFilters>({ keyword: '', printStatus: 'unprinted', ...anybody })

  const load = pagesOf(desk.page, listApplyOrdersForPrint, toBadgeRosterEntry)
  const list = usePagedList({
    question: () => ({ ...filters }),
    // The choice 'all' goes out as an empty printStatus.
    load: (range, { printStatus, ...query }) =>
      load(range, { ...query, printStatus: printStatus === 'all' ? '' : printStatus }),
    key: ({ id }) => id,
  })

  // Every choice asks anew; the keyword waits for its key
  watch(
    () => [filters.printStatus, ...advanced.map((name) => filters[name])],
    () => void list.reload(),
  )

  const selection = useSelection({ rows: () => list.rows, key: ({ id }) => id, hidden: 'dropped' })

  return reactive({
    filters,
    filterOpen: ref(false),
    filterCount: computed(() => advanced.filter((name) => filters[name]).length),
    // Keyword and print status keep their values.
    resetFilters: () => void Object.assign(filters, anybody),
    list,
    selection,
  })
}
