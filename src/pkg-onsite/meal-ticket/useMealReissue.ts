/*
 * Looks up guests for one chosen meal and gives a guest a ticket for it, either left unused or
 * verified in the same step. The chosen `ruleId` ties the parts together: it goes into the
 * lookup's question, so choosing another meal reloads the list. `reissueMealOnly` runs through
 * `useMealWrite`, which takes a turn and names the page reload. `reissueAndVerifyMeal` takes its
 * turn itself, then closes the panel and hands a result card to the desk.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { playScanTone } from '@/platform/sound.ts'
import { reissueAndVerifyMealForVerifier, searchMealReissueUsersForVerifier } from '@/services/api/meals.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { formatClock } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { VOIDED } from '@/services/format/labels.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { cardOfMeal } from './mealResults.ts'
import { isGeneral, type MealTicketRule } from './mealTickets.ts'
import type { MealDesk } from './useMealDesk.ts'
import { useMealLookup } from './useMealLookup.ts'
import type { MealPage } from './useMealPage.ts'
import { useMealWrite } from './useMealWrite.ts'

/** A registered guest who has no ticket for the meal, or a voided one. */
type MealGuest = ReturnType<typeof toMealGuest>

/**
 * The id falls back to the row's own `id` when `activityUserId` normalizes to nothing. This id is
 * both the lookup's key and what the two actions send.
 */
const toMealGuest = (row: Row) => ({
  ...textsOf(row, 'mobile', 'unit', 'signNo'),
  activityUserId: normalizeId(row.activityUserId) || normalizeId(row.id),
  contact: textOf(row.contact) || textOf(row.userName) || '参会人',
  wasVoided: Number(row.ticketUserStatus) === VOIDED,
})

/** Gives guests a ticket at the door, when they have none. */
export function useMealReissue(meals: MealPage, desk: MealDesk) {
  const visible = ref(false)
  const ruleId = ref('')
  const rules = computed(() => meals.rules.filter((rule) => !isGeneral(rule)))
  const rule = computed(() => rules.value.find(({ id }) => id === ruleId.value))

  const lookup = useMealLookup({
    question: () => ({ activityId: meals.page.activityId, ticketId: ruleId.value }),
    async load(query) {
      const { page } = await searchMealReissueUsersForVerifier(query, meals.page.at)
      // A reply without a page gives a `list` of undefined instead of throwing; the page's other
      // fields pass through unchanged.
      return { ...page, list: page?.list?.map(toMealGuest) }
    },
    key: ({ activityUserId }) => activityUserId,
    limit: 20,
  })

  /** Begins with the meal that is served now. */
  function openReissue() {
    const served = rules.value.filter(({ isLive }) => isLive)
    const locked = rules.value.find(({ id }) => id === meals.lockedId)
    // The locked meal wins, then the earlier choice if it is live, then the first live meal, then
    // the earlier choice even if not live, then the first of all. With A and B live and B chosen
    // before, B stays; had C been chosen, which isn't live, A would be taken.
    const best =
      locked ?? served.find(({ id }) => id === ruleId.value) ?? served[0] ?? rule.value ?? rules.value[0]
    chooseRule(best?.id ?? '')
    visible.value = true
  }

  // The meals may come late
  watch(rules, () => visible.value && !ruleId.value && openReissue())

  function chooseRule(id: string) {
    // Reopening on the same meal keeps the lookup as it is. With no meals yet, the id stays empty
    // and the watcher above tries again once the rules arrive.
    if (id === ruleId.value) return
    ruleId.value = id
    void lookup.reload()
  }

  const reissueMealOnly = useMealWrite(
    meals,
    async ({ activityUserId }: MealGuest, { id }: MealTicketRule) => {
      await meals.family.reissue(id, activityUserId, meals.page.at)
      playScanTone('success')
      toastSuccess('餐票已补发')
    },
    {
      ask: ({ contact }, { name }) => ({
        title: '仅补发餐票确认',
        content: `确认为「${contact}」补发一张「${name}」（暂不核销）？`,
        confirmText: '确认补发',
      }),
      failed: '补发失败',
    },
  )

  const reissueAndVerifyMeal = useAction(
    async ({ contact, activityUserId }: MealGuest, { id: ticketId, name: ticketName }: MealTicketRule) => {
      // Read before the request waits for its turn, so the card shows when the action began and
      // not when the reply came.
      const about = { ticket: `${contact} · ${ticketName}`, time: formatClock() }
      const query = { activityId: meals.page.activityId, ticketId, activityUserId }
      const { logId } = await meals.turns
        .take(() => reissueAndVerifyMealForVerifier(query, meals.page.at))
        .catch((error: unknown) => {
          // The error is thrown on after the tone, so that `useAction` still sees the failure and
          // nothing below runs: the panel stays open with its results.
          playScanTone('error')
          throw error
        })
      visible.value = false
      lookup.clear()
      const held = { contact, ticketName, distributionType: 1 as const }
      await desk.show({
        ...cardOfMeal(about, held, normalizeId(logId)),
        title: '补发并核销成功',
        quiet: true,
      })
      toastSuccess('补发并核销成功')
    },
    {
      ask: ({ contact }, { name }) => ({
        title: '补发并核销确认',
        content: `确认为「${contact}」补发「${name}」并立即核销？`,
        confirmText: '补发并核销',
      }),
      failed: '补发失败',
      recheck: meals.reloadMealPage,
      refused: meals.reloadMealPage,
    },
  )

  return reactive({
    visible,
    rules,
    rule,
    lookup,
    openReissue,
    chooseRule,
    reissueMealOnly,
    reissueAndVerifyMeal,
  })
}
