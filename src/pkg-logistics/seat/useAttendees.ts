/*
 * Offers the people a seat can be given to, narrowed by a choice between unseated and all and by a
 * keyword. `everybody` is called inside the computed values, so counts and rows follow whatever
 * reactive data it reads.
 */
import { computed, reactive, ref } from 'vue'
import type { SeatAttendee } from '@/renderer/seatRecords.ts'
import { hasWords } from './seatGroups.ts'

type Whose = 'unseated' | 'all'

/** Whom a seat can be given: first those who have none. */
export function useAttendees(everybody: () => readonly SeatAttendee[]) {
  const whose = ref<Whose>('unseated')
  const keyword = ref('')
  const unseated = computed(() => everybody().filter(({ assignedSlotId }) => !assignedSlotId))
  // The keyword comes after this, so the counts in `choices` stay put while somebody types.
  const offered = computed(() => (whose.value === 'unseated' ? unseated.value : everybody()))

  return reactive({
    whose,
    keyword,
    unseated,
    show: (wanted: Whose) => void (whose.value = wanted),
    choices: computed(() => [
      { value: 'unseated' as Whose, label: `仅未排座 (${unseated.value.length})` },
      { value: 'all' as Whose, label: `全部参会人 (${everybody().length})` },
    ]),
    rows: computed(() => offered.value.filter(hasWords(keyword.value))),
  })
}

export type Attendees = ReturnType<typeof useAttendees>
