/*
 * Filters a conference's meals by keyword, keeps a selection among them and runs batch writes on
 * the rules it is given. Issuing and switching send the ids straight away, while deletion first
 * reads each meal afresh, because its confirmation states how many tickets will be lost. Each
 * write goes through `useMealWrite`. Changing the tab clears the keyword and ends the selection.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useSelection } from '@/components/useSelection.ts'
import {
  batchIssueMealTickets,
  batchSetMealTicketStatus,
  deleteMealTickets,
  getMealTicket,
  listMealTickets,
} from '@/services/api/meals.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { withListed } from '@/services/format/record.ts'
import { mealKindLabel, normalizeMealTicket, type MealTicketRule } from './mealTickets.ts'
import type { MealPage } from './useMealPage.ts'
import { useMealWrite } from './useMealWrite.ts'

/** As the backend has them now: others may have changed, issued or deleted them since the list was loaded. */
async function fetchMealRules(meals: MealPage, ids: string[]): Promise<MealTicketRule[]> {
  const { activityId, at } = meals.page
  /** Only the list has to count the tickets: read once for all */
  let list: ReturnType<typeof listMealTickets> | undefined
  const rowOf = async (id: string) => {
    // `??=` stores the promise before it settles, so ids read in parallel share one list request.
    // The variable lives for a single call, so the next call asks again.
    const { page } = await (list ??= listMealTickets(activityId, at))
    return page?.list?.find((row) => normalizeId(row.id) === id)
  }
  const read = async (id: string) => {
    const { mealTicket } = await getMealTicket(id, at)
    // A meal deleted meanwhile fails the whole read, so no confirmation is shown for a partly
    // missing set.
    if (!mealTicket) throw new Error('该餐次已不存在')
    const rule = normalizeMealTicket(await withListed(mealTicket, () => rowOf(id), 'issuedCount'))
    return { ...rule, activityId: rule.activityId || activityId }
  }
  try {
    // The rules come back in the order of the ids, and a single failed read rejects them all. The
    // list is then reloaded without waiting, and the caller still gets the error.
    return await Promise.all(ids.map(read))
  } catch (error) {
    void meals.reloadMealPage()
    throw error
  }
}
/**
 * One id gives either exactly one rule or an error, which is what the non-null assertion relies
 * on.
 */
export const fetchMealRule = async (meals: MealPage, id: string) => (await fetchMealRules(meals, [id]))[0]!

/** The meals of a conference, and what is done with several of them. */
export function useMealRules(meals: MealPage) {
  const keyword = ref('')
  // A meal matches when its name, its venue or the label of its kind contains the keyword,
  // ignoring case. An empty keyword is contained in every text, so it hides nothing.
  const rules = computed(() => {
    const wanted = keyword.value.toLowerCase()
    return meals.rules.filter(({ name, venueLocation, mealType }) =>
      [name, venueLocation, mealKindLabel(mealType)].some((text) => text.toLowerCase().includes(wanted)),
    )
  })

  const selection = useSelection({
    rows: () => meals.rules,
    shown: () => rules.value,
    key: ({ id }) => id,
    hidden: 'dropped',
  })
  watch(
    () => meals.tab,
    () => {
      keyword.value = ''
      selection.pick(false)
    },
  )
  // Runs when the number of meals changes, but ends the selection only when none are left: going
  // from 3 to 2 keeps it, going from 1 to 0 closes it.
  watch(
    () => meals.rules.length,
    (left) => left || selection.pick(false),
  )

  // ---------- What is done with them ----------

  const idsOf = (rules: MealTicketRule[]) => rules.map(({ id }) => id)

  const issueAll = useMealWrite(
    meals,
    async (rules: MealTicketRule[]) => {
      const { count } = await batchIssueMealTickets(idsOf(rules), meals.page.at)
      toastSuccess(`批量发放完成，共新增 ${count ?? 0} 张`)
    },
    {
      ask: ({ length }) => ({
        title: '批量发券确认',
        content: `确定批量发放所选 ${length} 个餐次？已领券人员不会重复发放。`,
        confirmText: '批量发放',
      }),
      failed: '批量发放失败',
    },
  )

  const word = (status: 0 | 1) => (status ? '启用' : '停用')
  const switchAll = useMealWrite(
    meals,
    async (rules: MealTicketRule[], status: 0 | 1) => {
      // The toast prefers the backend's count, even a 0; the number of chosen meals stands in only
      // when the reply has no count.
      const { count } = await batchSetMealTicketStatus(idsOf(rules), status, meals.page.at)
      toastSuccess(`已批量${word(status)} ${count ?? rules.length} 个餐次`)
    },
    {
      ask: ({ length }, status) => ({
        title: `批量${word(status)}确认`,
        content: `确定批量${word(status)}所选 ${length} 个餐次？`,
        confirmText: `批量${word(status)}`,
      }),
      failed: '操作失败',
    },
  )

  const deleteFresh = useMealWrite(
    meals,
    async (rules: MealTicketRule[]) => {
      await deleteMealTickets(idsOf(rules), meals.page.at)
      toastSuccess('餐次已删除')
    },
    { ask: deletionOf, failed: '删除失败' },
  )
  async function deleteMealRules(rules: MealTicketRule[]) {
    // If the fresh read throws, `deleteFresh` is never called and nothing is asked or deleted.
    // Otherwise the question is built from the counts just read, not from those in the list on
    // screen.
    await deleteFresh(await fetchMealRules(meals, idsOf(rules)))
  }

  return reactive({
    selection,
    keyword,
    rules,
    issueAll,
    switchAll,
    deleteMealRules,
  })
}

/** Names what it hits, and what goes with it. */
function deletionOf(rules: MealTicketRule[]): HostModalOptions {
  // Issued counts of 3 and 0 add up to 3, so the warning speaks of 3 tickets; a sum of 0 leaves
  // the warning out altogether.
  const issued = rules.reduce((sum, { issuedCount }) => sum + issuedCount, 0)
  const several = rules.length > 1
  const names = namesInQuestion(
    rules.map(({ name }) => name),
    '个',
  )
  const loss = issued ? `将同步级联删除已发放的 ${issued} 张餐票及关联核销记录，不可恢复！` : ''
  return {
    title: several ? '批量删除餐次' : '删除餐次确认',
    content: `确定删除${several ? `所选 ${rules.length} 个餐次` : ''}${names}？${loss}`,
    confirmText: '确认删除',
    tone: 'danger',
  }
}
