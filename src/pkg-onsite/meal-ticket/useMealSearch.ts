/*
 * Searches the tickets of guests by name or the like and acts on a ticket that was found. The
 * lookup asks within the current activity and the locked meal. Verifying is handed to the desk
 * inside a turn, voiding goes through `useMealWrite` and so reloads the page, and showing the code
 * only fills `qr`. `voidMealTickets` is returned as well, so other callers can void several
 * tickets at once.
 */
import { reactive, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { searchMealUserTicketsForVerifier } from '@/services/api/meals.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { mealTicketQr } from './mealTicketQr.ts'
import { mealHolder, toMealTicketUser, type MealTicketUser } from './mealTickets.ts'
import type { MealDesk } from './useMealDesk.ts'
import { useMealLookup } from './useMealLookup.ts'
import type { MealPage } from './useMealPage.ts'
import { useMealWrite } from './useMealWrite.ts'

/** Finds tickets by their holder where no code can be read; verifies, voids and shows them. */
export function useMealSearch(meals: MealPage, desk: MealDesk) {
  const lookup = useMealLookup({
    // Being a function, it reads the activity and the locked meal when it is called, so a later
    // change of either is picked up.
    question: () => ({ activityId: meals.page.activityId, ticketId: meals.lockedId }),
    async load(query) {
      const { page } = await searchMealUserTicketsForVerifier(query, meals.page.at)
      return { ...page, list: page?.list?.map(toMealTicketUser) }
    },
    key: ({ id }) => id,
    limit: 30,
  })

  // Uses `useAction` directly, so no page reload is named here as it is for voiding. The turn
  // keeps it from overlapping other work that goes through `meals.turns`.
  const verifyTicket = useAction(
    (ticket: MealTicketUser) => meals.turns.take(() => desk.verifyMealHolderTicket(ticket)),
    {
      ask: (ticket) => ({
        title: '确认核销餐票',
        content: `确认为「${mealHolder(ticket)}」核销「${ticket.ticketName}」？`,
        confirmText: '确认核销',
      }),
      failed: '核销失败',
    },
  )

  // ---------- Voiding ----------

  /** Whoever calls it has asked first. */
  const voidMealTickets = useMealWrite(
    meals,
    async (ids: string[]) => {
      const { count } = await meals.family.voidTickets(ids, meals.page.at)
      toastSuccess(`已作废 ${count ?? ids.length} 张餐票`)
    },
    { failed: '作废失败' },
  )

  async function voidTicket(ticket: MealTicketUser) {
    const sure = await hostDialog.confirm({
      title: '作废餐票确认',
      content: `作废后「${mealHolder(ticket)}」的「${ticket.ticketName}」将立即失效且不可核销，确认作废？`,
      confirmText: '确认作废',
      tone: 'danger',
    })
    // The question is asked here because `voidMealTickets` has no `ask` of its own. Declining
    // sends nothing.
    if (sure) await voidMealTickets([ticket.id])
  }

  // ---------- The ticket's code ----------

  const qr = shallowRef<ReturnType<typeof mealTicketQr>>()

  function showMealTicketQr(ticket: MealTicketUser) {
    // Without a token `qr` keeps its former value and staff get a warning instead.
    if (ticket.qrCodeToken) qr.value = mealTicketQr(ticket, meals.conference.name)
    else toastWarning('该餐票缺少有效券码')
  }

  return reactive({
    lookup,
    verifyTicket,
    voidTicket,
    voidMealTickets,
    qr,
    showMealTicketQr,
  })
}

export type MealSearch = ReturnType<typeof useMealSearch>
