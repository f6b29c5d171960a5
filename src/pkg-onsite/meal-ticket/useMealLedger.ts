/*
 * Lists issued tickets under a filter and offers managers the actions that fit each ticket. The
 * filter is the question of the paged list: show changes parts of it and reloads, while openLedger
 * resets it and leaves the loading to the tab switch. Picks serve voiding several at once and are
 * dropped whenever the filter or the tab changes, so they don't outlast the list they came from.
 * Voiding and showing a code are left to the search object; verifying and reactivating are written
 * here.
 */
import { reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { playScanTone } from '@/platform/sound.ts'
import { listMealTicketUsers, reissueMealTicketUser, verifyMealByUserTicket } from '@/services/api/meals.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { VOIDED, mealTicketStatuses, stateChoices } from '@/services/format/labels.ts'
import {
  canReactivateTicketUser,
  canVerifyTicketUser,
  canVoidTicketUser,
  isGeneral,
  mealHolder,
  toMealTicketUser,
  type MealTicketUser,
} from './mealTickets.ts'
import type { MealPage } from './useMealPage.ts'
import type { MealSearch } from './useMealSearch.ts'
import { useMealWrite } from './useMealWrite.ts'

export const mealTicketStates = [
  { value: '', label: '全部状态' },
  ...stateChoices((status) => mealTicketStatuses[status].label, ['0', '1', '2'] as const),
]

interface LedgerFilter {
  /** The meal; "": all of them */
  ticketId: string
  /**
   * Taken from mealTicketStates, so a state added there is allowed here as well.
   */
  status: (typeof mealTicketStates)[number]['value']
  keyword: string
}

/** What managers can do with a ticket, and when. */
interface MealTicketAction {
  text: string
  tone?: 'go' | 'undo'
  /**
   * Decides whether the action is offered for a ticket at all.
   */
  may: (ticket: MealTicketUser) => boolean
  run: (ticket: MealTicketUser) => unknown
}

/** Every ticket that was issued, and what managers do with it. */
export function useMealLedger(meals: MealPage, search: MealSearch) {
  const filter = reactive<LedgerFilter>({ ticketId: '', status: '', keyword: '' })
  const records = usePagedList({
    question: () => ({ activityId: meals.page.activityId, ...filter }),
    async load(range, question) {
      const { page } = await listMealTicketUsers({ ...question, ...range }, meals.page.at)
      // Without a list in the reply, list stays undefined for usePagedList to deal with.
      return { ...page, list: page?.list?.map(toMealTicketUser) }
    },
    key: ({ id }) => id,
  })

  function show(change: Partial<LedgerFilter>) {
    Object.assign(filter, change)
    // What was picked under the old filter may not be in the new list.
    selection.pick(false)
    return records.reload()
  }
  function openLedger(ticketId: string) {
    // All three are set, or an old status or keyword would hide tickets of the meal just opened.
    Object.assign(filter, { ticketId, status: '', keyword: '' })
    meals.tab = 'ledger' // loads it
  }
  watch(
    () => meals.records.value,
    () => {
      // Checked when the meals are loaded, not whenever rules change, as those also follow the
      // clock. With the filter on 7 and only 5 and 6 left, the ledger goes back to all meals;
      // status and keyword stay.
      const gone = filter.ticketId && !meals.rules.some(({ id }) => id === filter.ticketId)
      if (gone) void show({ ticketId: '' })
    },
  )

  // ---------- Voiding several ----------

  const selection = useSelection({
    // Only tickets that may be voided can be picked.
    rows: () => records.rows.filter(canVoidTicketUser),
    key: ({ id }) => id,
    // A general ticket is named by its code, others by their holder.
    name: (ticket) => (isGeneral(ticket) ? ticket.qrCodeToken : mealHolder(ticket)),
    hidden: 'resting',
  })
  watch(
    () => meals.tab,
    () => selection.pick(false),
  )

  async function voidPicked() {
    // Taken before the question, so that the tickets counted in it are the ones voided.
    const tickets = selection.picked
    const sure = await hostDialog.confirm({
      title: '批量作废餐票',
      content: `确定批量作废选中的 ${tickets.length} 张未使用餐票${namesInQuestion(selection.names, '张')}？作废后原券码将立即失效不可核销。`,
      confirmText: '确认作废',
      tone: 'danger',
    })
    // The picks stay when the manager declines or the voiding doesn't succeed, ready for another
    // try.
    if (sure && (await search.voidMealTickets(tickets.map(({ id }) => id)))) selection.pick(false)
  }

  // ---------- One ticket ----------

  const verifyLedgerTicket = useMealWrite(
    meals,
    async ({ id: ticketUserId, ticketId }: MealTicketUser) => {
      const { activityId } = meals.page
      await verifyMealByUserTicket({ activityId, ticketUserId, ticketId }, meals.page.at).catch(
        (error: unknown) => {
          playScanTone('error')
          // Thrown on after the tone, so that useMealWrite still learns of the failure and the
          // success lines below are skipped.
          throw error
        },
      )
      playScanTone('success')
      toastSuccess('核销成功')
    },
    {
      ask: (ticket) => ({
        title: '台账人工核销',
        content: `确定为「${mealHolder(ticket)}」核销 1 次「${ticket.ticketName}」？`,
        confirmText: '确认核销',
      }),
      failed: '核销失败',
    },
  )

  const reactivateMealTicket = useMealWrite(
    meals,
    async (ticket: MealTicketUser) => {
      // A ticket that doesn't name its meal takes the one the ledger is filtered by.
      await reissueMealTicketUser(ticket.ticketId || filter.ticketId, ticket.activityUserId, meals.page.at)
      toastSuccess(`已为 ${mealHolder(ticket)} 换发新码`)
    },
    {
      ask: (ticket) => ({
        title: '作废重发激活',
        content: `确定为「${mealHolder(ticket)}」重新激活补发「${ticket.ticketName}」？系统将换发全新二维码，原已作废券码彻底失效。`,
        confirmText: '激活换发新码',
        tone: 'danger',
      }),
      failed: '换发失败',
    },
  )

  // Offered in this order. The conditions are independent, so one ticket can have several actions
  // or none.
  const actions: MealTicketAction[] = [
    { text: '作废', tone: 'undo', may: canVoidTicketUser, run: search.voidTicket },
    {
      text: '电子票码',
      // A voided ticket's code is no longer valid, and an empty token leaves nothing to show.
      may: ({ status, qrCodeToken }) => status !== VOIDED && qrCodeToken !== '',
      run: search.showMealTicketQr,
    },
    { text: '直接核销', tone: 'go', may: canVerifyTicketUser, run: verifyLedgerTicket },
    { text: '激活重发新码', tone: 'go', may: canReactivateTicketUser, run: reactivateMealTicket },
  ]
  const actionsOf = (ticket: MealTicketUser) => actions.filter(({ may }) => may(ticket))

  /** Managers give tickets to many guests at once */
  const reissuing = ref(false)

  return reactive({
    selection,
    filter,
    records,
    show,
    openLedger,
    voidPicked,
    actionsOf,
    reissuing,
  })
}
