/*
 * Narrows the hall's seats in a chain of computed values: by part, then by state and words, then
 * down to the first `limit` of them. The selection works on all the seats but is told which are
 * shown. Any change of the filter clears the ticks and goes back to the first 40.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useSelection } from '@/components/useSelection.ts'
import type { SeatHall, SeatSlot } from '@/renderer/seatRecords.ts'
import {
  groupTabs,
  hasWords,
  isUsable,
  seatFilters,
  seatsOfGroup,
  type SeatFilterName,
} from './seatGroups.ts'

const STEP = 40
/**
 * One shared array: a new [] each time would look like a change to all that depends on it.
 */
const noSeats: SeatSlot[] = []

/** The hall's seats: narrowed by part, state and words, shown bit by bit, and ticked. */
export function useSeatList(hall: () => SeatHall | undefined) {
  const filter = reactive({ group: '', status: 'all' as SeatFilterName, keyword: '' })
  const limit = ref(STEP)

  const slots = computed(() => hall()?.slots ?? noSeats)
  const usable = computed(() => slots.value.filter(isUsable))
  const tabs = computed(() => groupTabs(hall()?.zones ?? [], usable.value))
  /** The part that was chosen may be gone. */
  const group = computed(() => (tabs.value.some(({ value }) => value === filter.group) ? filter.group : ''))

  // Taken from all the slots, not only the usable ones, so the states can count those as well.
  const inGroup = computed(() => seatsOfGroup(slots.value, group.value))
  const states = computed(() =>
    seatFilters.map((state) => {
      const { value, label, shows } = state
      const count = inGroup.value.filter(shows).length
      // A state is coloured only while it has seats and isn't the chosen one; at a count of 0 it
      // stays plain.
      const tone = 'tone' in state && count > 0 && value !== filter.status ? state.tone : undefined
      return { value, label: value === 'all' ? label : `${label} (${count})`, tone }
    }),
  )
  const listed = computed(() => {
    const { shows } = seatFilters.find(({ value }) => value === filter.status)!
    return inGroup.value.filter(shows).filter(hasWords(filter.keyword))
  })
  const shown = computed(() => listed.value.slice(0, limit.value))

  const selection = useSelection({
    rows: () => slots.value,
    shown: () => shown.value,
    key: ({ id }: SeatSlot) => id,
    hidden: 'dropped',
  })

  watch(filter, () => {
    selection.clear()
    limit.value = STEP
  })

  return reactive({
    filter,
    group,
    usable,
    tabs,
    states,
    rows: shown,
    selection,
    total: computed(() => listed.value.length),
    loadingMore: false,
    ended: computed(() => shown.value.length === listed.value.length),
    // The limit may run past the end: with 95 seats listed it goes 40, 80, 120, and the slice then
    // holds all 95, which sets `ended`.
    more: () => void (limit.value += STEP),
    all: () => void (limit.value = listed.value.length),
    /** Another hall: its parts have other names, its seats other ids. */
    begin() {
      selection.pick(false)
      filter.group = ''
      // Needed here too, since the watcher doesn't run when no filter field changed. State and
      // words are kept for the next hall.
      limit.value = STEP
    },
  })
}
