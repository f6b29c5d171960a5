/*
 * Takes a code, asks the backend to verify one meal for it and shows the outcome as a single card.
 * Scanned, typed and handed-over codes become a MealScan in toScan, pass through the intake and
 * run in verifyMealCode, each within a turn. When the backend finds several tickets, the turn
 * stays open until staff choose one, and verifyMealHolderTicket finishes it. Both requests go
 * through judge, which turns API failures into cards, and outcomes end in show, which also sounds
 * the tone and refreshes the page.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isCovered, push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { playScanTone } from '@/platform/sound.ts'
import { verifyMealByUserTicketForVerifier, verifyMealTicketForVerifier } from '@/services/api/meals.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { formatClock } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { ApiError, isOutage, isUnconfirmed } from '@/services/request.ts'
import { useAnswers } from '../desk/useAnswers.ts'
import { useCodeIntake } from '../desk/useCodeIntake.ts'
import {
  cardOfBusy,
  cardOfLostReply,
  cardOfMeal,
  cardOfRefusal,
  cardOfWait,
  mealExceptionText,
  type MealResultCard,
  type MealSubject,
} from './mealResults.ts'
import {
  mealHolder,
  toMealTicketUser,
  toMealVerifyCandidate,
  type MealTicketUser,
  type MealVerifyCandidate,
} from './mealTickets.ts'
import type { MealPage } from './useMealPage.ts'

/** What holds for a code from the moment it is taken in. */
interface MealScan {
  code: string
  /** The meal that the desk is locked to; "": whatever fits */
  ticketId: string
  ticketName: string
}

/** A code in, one meal out: not two, not none, and never without a word. */
export function useMealDesk(meals: MealPage) {
  const { page, turns } = meals
  const continuous = ref(false)
  const typed = ref('')
  /** Undefined until the scanner sheet is first needed */
  const scanning = ref<boolean>()

  // ---------- Codes ----------

  const intake = useCodeIntake<MealScan>({
    listens: () => page.ready,
    admit(code) {
      // A form is open: its answer would lie below
      if (isCovered() && !scanning.value && !candidates.value.length) return void playScanTone('warning')
      return toScan(code)
    },
    // The turn spans the whole check, the wait for staff to choose included.
    verify: (scan) => turns.take(() => verifyMealCode(scan)),
  })

  async function toScan(code: string): Promise<MealScan | undefined> {
    // Until it is known who works here nothing can be asked, so the waiting card shows at once
    // that the code was taken.
    if (!meals.standing) card.value = cardOfWait({ code, time: formatClock() })
    await meals.modeKnown
    meals.tab = 'verify'
    // Read after the wait and then kept with the scan: locking the desk to another meal later
    // doesn't change a code that is already queued.
    return { code, ticketId: meals.lockedId, ticketName: meals.locked?.name ?? '' }
  }

  const { scanCode } = page.handed
  watch(
    () => page.ready,
    async () => {
      // A page opened with a code handles it once, as soon as the page is ready.
      const scan = scanCode && (await toScan(scanCode))
      if (scan) await intake.add(scan)
    },
    { once: true },
  )

  async function submitTyped() {
    const code = typed.value
    // Emptied before the wait, so that a slow answer can't wipe out the next code being typed.
    typed.value = ''
    await intake.enter(code)
  }

  function openScanner() {
    card.value = undefined // it isn't the next guest's
    scanning.value = true
  }

  // ---------- Results ----------

  const card = shallowRef<MealResultCard>()
  const answers = useAnswers<MealResultCard>((result) => (card.value = result))

  async function show(result: MealResultCard) {
    await answers.show(() => result)
    playScanTone(result.kind === 'passed' ? 'success' : 'error')
    // Not awaited: the next guest needn't wait for the lists to refresh.
    void meals.reloadMealPage()
  }

  /** Asks the backend; whatever isn't a yes goes to the card. */
  async function judge<Reply>(about: MealSubject, ask: () => Promise<Reply>): Promise<Reply | undefined> {
    try {
      return await answers.expect(ask(), cardOfWait(about))
    } catch (error) {
      // Other errors are faults of the program, not answers, and go on to the caller. An
      // unconfirmed request is told apart first, because the meal may have been taken although no
      // reply came.
      if (!(error instanceof ApiError)) throw error
      if (isUnconfirmed(error)) await show(cardOfLostReply(about))
      else await show(isOutage(error) ? cardOfBusy(about) : cardOfRefusal(about, error.message))
    }
  }

  // ---------- Verifying ----------

  async function verifyMealCode(scan: MealScan) {
    const { code, ticketId, ticketName } = scan
    const about = { code, place: ticketName, time: formatClock() }
    const reply = await judge(about, () =>
      verifyMealTicketForVerifier(
        { activityId: page.activityId, scanCode: code, ticketId },
        quietly(page.at),
      ),
    )
    // The card already says why.
    if (!reply) return
    if (isOne(reply.needSelect)) {
      const found = reply.candidates?.map(toMealVerifyCandidate) ?? []
      if (!found.length) return show(cardOfRefusal(about, '没有可核销的餐票'))
      const chosen = await chooseCandidate(found)
      // Closing the list gives undefined: nothing is verified.
      return chosen && verifyMealHolderTicket(chosen, scan)
    }
    const { ticketUser } = reply
    // The reply's own meal name goes first; the locked meal's name only fills a gap.
    const held = toMealTicketUser({ ...ticketUser, ticketName: ticketUser?.ticketName || ticketName })
    await show(cardOfMeal(about, held, normalizeId(reply.logId)))
  }

  const candidates = shallowRef<MealVerifyCandidate[]>([])
  // Settles the open choice; each new list puts its own function here.
  let decide: (chosen?: MealVerifyCandidate) => void

  /** The scans behind it wait until staff have chosen, or closed the list. */
  async function chooseCandidate(found: MealVerifyCandidate[]) {
    await answers.read()
    playScanTone('warning')
    // The former guest's result would otherwise stay up beside the new list.
    card.value = undefined
    candidates.value = found
    return new Promise<MealVerifyCandidate | undefined>((resolve) => {
      decide = (chosen) => {
        // Emptied whether a ticket was chosen or not, which also tells admit that this cover is
        // gone.
        candidates.value = []
        resolve(chosen)
      }
    })
  }

  /** A ticket that staff picked: after the scan of a badge, or by its holder's name. Runs within a turn. */
  async function verifyMealHolderTicket(ticket: MealTicketUser, scan?: MealScan) {
    const { id: ticketUserId, ticketName } = ticket
    const about = { code: scan?.code, ticket: `${mealHolder(ticket)} · ${ticketName}`, time: formatClock() }
    // The ticket's own meal counts first. After that a scan's "" is kept by ??, so a scan taken in
    // unlocked isn't tied to a meal that was locked since; only without a scan does the present
    // lock count.
    const ticketId = ticket.ticketId || (scan?.ticketId ?? meals.lockedId)
    // 2 goes with a scan, 3 with a ticket picked without one.
    const query = { activityId: page.activityId, ticketUserId, ticketId, credentialType: scan ? 2 : 3 }
    const reply = await judge(about, () => verifyMealByUserTicketForVerifier(query, quietly(page.at)))
    if (!reply) return
    // Without a scan the card is marked quiet and the toast tells of the success.
    await show({ ...cardOfMeal(about, ticket, normalizeId(reply.logId)), quiet: !scan })
    if (!scan) toastSuccess('核销成功')
  }

  // ---------- Incidents ----------

  const mayReport = computed(() => page.may('onsite_sign:exception'))

  function reportMealException(refused: MealResultCard) {
    const { activityId } = page
    const presets = { presetType: '餐票异常', presetDesc: mealExceptionText(refused) }
    push(addressOf('pkg-onsite/exception-event/index', { activityId }), presets)
  }

  return reactive({
    continuous,
    typed,
    scanning,
    openScanner,
    submitTyped,
    readCode: intake.read,
    waiting: intake.waiting,
    card,
    show,
    candidates,
    mayReport,
    reportMealException,
    // Looks decide up at each call, since it is unset until the first list opens and changes with
    // every list.
    choose: (chosen?: MealVerifyCandidate) => decide(chosen),
    verifyMealHolderTicket,
  })
}

export type MealDesk = ReturnType<typeof useMealDesk>
