/*
 * Shows one seating hall with its chosen chair and its missing guests, and checks guests in from
 * there. All of it derives from the hall's slots, so a newly read hall updates the chair, the
 * missing and the VIPs together. The proxy follows the missing guests to learn whom this hall
 * still names.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import type { SeatSlot } from '@/renderer/seatRecords.ts'
import { useSeatHalls } from '@/renderer/useSeatHalls.ts'
import { updateSeatVenueStatus, type MadeSeatVenue } from '@/services/api/seats.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { SignDesk } from './signDesk.ts'
import type { ProxySign } from './useProxySign.ts'

/** Who has arrived in one of the conference's seating halls. */
export function useHeatmap(desk: SignDesk, proxy: ProxySign) {
  const choice = useSeatHalls(desk.page, (halls) => halls.find(({ published }) => published) ?? halls[0])
  const { hall, hallId, shownId, saving } = choice
  /** It was left for another tab, and may still name whoever has come since: nobody is checked in from it */
  const old = shallowRef<typeof hall.value>()
  // Compared by identity: a newly read hall ends this by itself, while a failed read leaves the
  // old one marked. Without the first check, undefined would equal undefined before any hall is
  // there.
  const isOld = computed(() => !!hall.value && hall.value === old.value)
  function reload(how?: { quiet: boolean }) {
    // Has to come before the reload, while hall still holds what was on the screen.
    if (!how?.quiet) old.value = hall.value
    return choice.reload(how)
  }

  const seatId = ref('')
  watch(hallId, () => (seatId.value = ''))
  const seat = computed(() => hall.value?.slots.find(({ id }) => id && id === seatId.value))
  // Stays undefined without a hall: follow skips that, whereas an empty list would mean that
  // nobody is missing.
  const missing = computed(() => hall.value?.slots.filter(({ assignment, signed }) => assignment && !signed))
  const missingVips = computed(() => missing.value?.filter(({ isVip }) => isVip) ?? [])

  const guestsOf = (seats?: SeatSlot[]) => seats?.map(({ assignment }) => assignment!)
  proxy.follow(
    () => guestsOf(missing.value),
    () => shownId.value,
  )
  proxy.guardTaps(() => guestsOf(missingVips.value))
  // The hall id must be the one given to follow, or 'done' would be judged by another list.
  const proxyState = ({ assignment }: SeatSlot) => proxy.stateOf(assignment!, shownId.value, isOld.value)

  let signedSeat = ''
  function proxySign({ id, assignment }: SeatSlot) {
    signedSeat = id
    void proxy.quickProxySign(assignment!, hall)
  }
  // A chair that is let go shows its new colour
  watch(seat, (now, before) => {
    // The same chair before and after: moving from a free chair to a signed one is no arrival.
    const arrived = now?.signed && before?.id === now.id && !before.signed
    if (arrived && now.id === signedSeat) seatId.value = ''
  })

  const publish = useAction(
    async () => {
      await updateSeatVenueStatus(shownId.value, 1, desk.page.at)
      toastSuccess('排座厅已发布')
      await desk.refresh()
    },
    { failed: '发布失败', lock: saving, recheck: reload, refused: reload },
  )

  /** A hall was made, and is looked at. */
  function onCreated(made: MadeSeatVenue) {
    choice.look(made)
    void desk.refresh()
  }

  // reload comes after the spread, so it replaces the one from choice, which marks nothing as old.
  return reactive({
    ...choice,
    reload,
    seatId,
    seat,
    missingVips,
    proxyState,
    proxySign,
    publish,
    onCreated,
  })
}
