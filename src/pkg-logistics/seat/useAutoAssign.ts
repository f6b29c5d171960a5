/*
 * Runs automatic seating in two steps: a trial that only forecasts, and the real run, which asks
 * for confirmation first. Both are built from the same options, and the forecast is kept together
 * with the options it was made for. Once these differ, it is no longer quoted in the question. The
 * real run throws the forecast away before sending, then closes the dialog and calls `done`
 * afterwards.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import type { SeatHall } from '@/renderer/seatRecords.ts'
import { autoAssignSeats } from '@/services/api/seats.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import {
  buildAutoAssignRequest,
  newAutoAssignOptions,
  normalizeAutoAssignResult,
  shortage,
  type AutoAssignResult,
} from './autoAssign.ts'
import { holderOf } from './seatGroups.ts'
import type { SeatWrites } from './useSeatWrites.ts'

/** They are on no list: once their seat is cleared, nobody knows of them any more. */
const temporaryGuests = ({ slots }: SeatHall) =>
  slots.filter((seat) => !seat.isLocked && seat.assignment?.isManualGuest).map(holderOf)

/** The server seats everybody by itself. It can be asked first what would come of it. */
export function useAutoAssign(
  { page, lock, change }: SeatWrites,
  hall: () => SeatHall | undefined,
  done: () => void,
) {
  const opened = ref(false)
  const options = ref(newAutoAssignOptions())
  const tried = shallowRef<{ options: string; result: AutoAssignResult }>()
  // Options are compared as text, so switching one on and off again makes the forecast fresh once
  // more. Without a trial there is no text to match, and this is false.
  const isFresh = computed(() => tried.value?.options === JSON.stringify(options.value))

  // Each opening starts from the defaults; choices and forecast of the last time are dropped.
  function open() {
    options.value = newAutoAssignOptions()
    tried.value = undefined
    opened.value = true
  }

  async function send(venueId: string, dryRun: boolean) {
    const { result, data } = await autoAssignSeats(
      buildAutoAssignRequest(venueId, options.value, dryRun),
      page.at,
    )
    return normalizeAutoAssignResult(result ?? data)
  }

  const trying = ref(false)
  const dryRun = useAction(
    async () => {
      trying.value = true
      // Noted before the wait: options changed during the call must not be taken for those the
      // forecast was made with.
      const asked = JSON.stringify(options.value)
      // `finally` ends the waiting state after a failure too. In that case `tried` isn't reached
      // and keeps what it had.
      const result = await send(normalizeId(hall()!.venue.id), true).finally(() => (trying.value = false))
      tried.value = { options: asked, result }
    },
    { failed: '预演测算失败', cut: 32, lock },
  )

  const execute = change('自动排座失败', () => {
    const { overwriteUnlocked } = options.value
    // Guests can lose their seat only if unlocked seats are cleared, so otherwise there is nobody
    // to warn about.
    const guests = overwriteUnlocked ? temporaryGuests(hall()!) : []
    const lost = guests.length ? `其中临时嘉宾${namesInQuestion(guests, '位')}将被移出，需重新录入。` : ''
    const scope = overwriteUnlocked
      ? `注意：已开启「清空未锁定座位后重排」，本厅所有未锁定座位将被清空并重新分配（已锁座位不受影响）。${lost}`
      : '将仅对尚未落座的参会人自动分配剩余空位，现有已排座位不受影响。'
    // A forecast for other options is left out of the question; `result` is then undefined and
    // `filter(Boolean)` drops the empty line.
    const { result } = (isFresh.value && tried.value) || {}
    const forecast = result && `预演测算：预计新落座 ${result.plannedAssignCount} 人${shortage(result)}。`
    return {
      // Reads the guests anew from the hall it is given, since they are the ones the warning
      // names. Without clearing, it is just false.
      about: (now) => overwriteUnlocked && temporaryGuests(now),
      question: {
        title: '确认执行智能排座',
        content: [scope, forecast, '确认立即写入排座表？'].filter(Boolean).join('\n'),
        confirmText: '确认落座',
      },
      async send(venueId) {
        tried.value = undefined // whatever comes of it, other seats are free by then
        const result = await send(venueId, false)
        return result.msg + shortage(result)
      },
      then() {
        opened.value = false
        done()
      },
    }
  })

  return reactive({
    opened,
    open,
    options,
    isFresh,
    trying,
    dryRun,
    execute,
    result: computed(() => tried.value?.result),
  })
}
