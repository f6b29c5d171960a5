import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { listApplyOrdersForPrint } from '@/services/api/badges.ts'
import { pagesOf, type BadgeDesk } from './badgeDesk.ts'
import { toBadgeRosterEntry, type BadgeRosterFilters } from './badgeModel.ts'

const anybody = { applyActivityChannelConfigId: '', badgeType: '', status: '', verifyStatus: '' }
const advanced = Object.keys(anybody) as (keyof typeof anybody)[]

/** Who gets a badge: filtered, and chosen for a PDF. */
export function useBadgeRoster(desk: BadgeDesk) {
  const filters = reactive<BadgeRosterFilters>({ keyword: '', printStatus: 'unprinted', ...anybody })
  /** Order ids, as they were chosen */
  const selectedIds = ref<string[]>([])

  const load = pagesOf(desk, listApplyOrdersForPrint, toBadgeRosterEntry)
  const list = usePagedList({
    question: () => ({ ...filters }),
    load: (at, { printStatus, ...query }) =>
      load(at, { ...query, printStatus: printStatus === 'all' ? '' : printStatus }),
    key: ({ id }) => id,
  })

  // Every choice asks anew; the keyword waits for its key
  watch(
    () => [filters.printStatus, ...advanced.map((name) => filters[name])],
    () => void list.reload(),
  )

  // Nobody is ticked who isn't in the list
  watch(
    () => list.rows,
    (rows) => {
      const shown = new Set(rows.map(({ id }) => id))
      selectedIds.value = selectedIds.value.filter((id) => shown.has(id))
    },
  )

  const allSelected = computed(
    () => list.rows.length > 0 && list.rows.every(({ id }) => selectedIds.value.includes(id)),
  )
  function toggleAll() {
    const shown = list.rows.map(({ id }) => id)
    selectedIds.value = allSelected.value ? [] : [...new Set([...selectedIds.value, ...shown])]
  }

  return reactive({
    filters,
    filterOpen: ref(false),
    filterCount: computed(() => advanced.filter((name) => filters[name]).length),
    resetFilters: () => void Object.assign(filters, anybody),
    list,
    selectedIds,
    allSelected,
    toggleAll,
  })
}
