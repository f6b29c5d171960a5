import { ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import type { SeatAttendee, SeatHall, SeatSlot } from '@/renderer/seatRecords.ts'
import type { useSeatHalls } from '@/renderer/useSeatHalls.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { isUnconfirmed } from '@/services/request.ts'

/** What a question relies on, read from the hall */
export type About = (hall: SeatHall) => unknown

/** Who holds these seats. */
export function holdersOf(seats: readonly SeatSlot[]): About {
  const ids = new Set(seats.map(({ id }) => id))
  return ({ slots }) =>
    slots
      .filter(({ id }) => ids.has(id))
      .map(({ id, occupied, assignment }) => [id, occupied, assignment?.activityUserId, assignment?.contact])
}

/** Where these people sit. */
export function seatsOfPeople(people: readonly SeatAttendee[]): About {
  const ids = new Set(people.map(({ id }) => id))
  return ({ attendees }) =>
    attendees.filter(({ id }) => ids.has(id)).map(({ id, assignedSlotId }) => [id, assignedSlotId])
}

interface Change {
  about: About
  question: HostModalOptions
  /** Answers what is said when it's done */
  send: (venueId: string) => Promise<string>
  /** What closes, or isn't ticked any more */
  then?: () => unknown
  /** A repeat would undo it or add somebody: `then` also follows a lost reply */
  once?: boolean
}

const LONG_AGO = 60_000

/** Changes to the hall on screen, one at a time. Colleagues move people, too: what was asked has to be true still. */
export function useSeatWrites(page: PageState, halls: ReturnType<typeof useSeatHalls>) {
  const { hall, shownId } = halls
  const lock = ref(false)
  const reload = () => halls.open(halls.hallId.value, { quiet: true })

  /** Between question and request: answers the hall's id, and throws when others were faster. */
  function watchFor(about: About) {
    const venueId = shownId.value
    const before = JSON.stringify(about(hall.value!))
    return async () => {
      const isRecent = !hall.stale && !hall.reloading && Math.abs(Date.now() - hall.loadedAt) < LONG_AGO
      const now = isRecent && shownId.value === venueId ? hall.value! : await halls.readHall(venueId)
      if (JSON.stringify(about(now)) !== before) throw new Outdated('座位已有变动，请核对后再操作')
      return venueId
    }
  }

  /** `plan` says what is asked and sent; nothing, when it can't be done now. */
  function change<Args extends unknown[]>(failed: string, plan: (...args: Args) => Change | undefined) {
    let planned: (Change & { confirm: () => Promise<string> }) | undefined
    return useAction<Args>(
      async () => {
        if (!planned) return false
        const { confirm, send, then, once } = planned
        const venueId = await confirm()
        try {
          toastSuccess(await send(venueId))
        } catch (error) {
          if (once && isUnconfirmed(error)) then?.()
          throw error
        }
        then?.()
      },
      {
        ask(...args) {
          const wanted = plan(...args)
          planned = wanted && { ...wanted, confirm: watchFor(wanted.about) }
          return wanted?.question
        },
        failed,
        cut: 32,
        lock,
        reload,
      },
    )
  }

  return { page, lock, reload, watchFor, change }
}

export type SeatWrites = ReturnType<typeof useSeatWrites>
