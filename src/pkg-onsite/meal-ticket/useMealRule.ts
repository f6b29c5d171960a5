/*
 * Binds the actions on a single meal to a getter, so each call reads the rule as it is at that
 * moment. Writes go through `useMealWrite`; editing, copying and the ledger are passed to the
 * shared parts from `useMeals`. The status switch keeps a local `wanted` value over the loaded one
 * until fresh records arrive or the write fails.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { batchSetMealTicketStatus, issueMealTicket } from '@/services/api/meals.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { nextDayMealRuleForm } from './mealForms.ts'
import { isGeneral, type MealTicketRule } from './mealTickets.ts'
import { useMeals } from './useMeals.ts'
import { useMealWrite } from './useMealWrite.ts'

const unread = { failed: '餐次加载失败，请重试' }

/** What is done with one meal; each card's keys are busy for themselves. */
export function useMealRule(rule: () => MealTicketRule) {
  const { meals, rulebook, forms, ledger } = useMeals()

  const setStatus = useMealWrite(
    meals,
    async (status: 0 | 1) => {
      await batchSetMealTicketStatus([rule().id], status, meals.page.at)
      toastSuccess(status ? '已启用餐次' : '已停用餐次')
    },
    { failed: '操作失败' },
  )
  /** The switch answers at once; the next list says how it really is */
  const wanted = ref<0 | 1>()
  const forget = () => (wanted.value = undefined)
  watch(() => meals.records.value, forget)
  // `??` lets a wanted 0 win over a loaded 1: switching off shows 0 at once, while undefined falls
  // back to the rule's own status.
  const status = computed({
    get: () => wanted.value ?? rule().status,
    async set(status) {
      wanted.value = status
      if (await setStatus(status)) return
      // Without a successful write the switch returns to the loaded status, and the reload then
      // brings in what the backend holds.
      forget()
      void meals.reloadMealPage()
    },
  })

  const issueMealRule = useMealWrite(
    meals,
    async () => {
      const { count } = await issueMealTicket(rule().id, meals.page.at)
      toastSuccess(`发放完成，新增 ${count ?? 0} 张`)
    },
    {
      ask: () => ({
        title: '一键发放餐票',
        content: `确定按规则向符合条件的参会人发放「${rule().name}」？已发放用户不会重复发放。`,
        confirmText: '立即发放',
      }),
      failed: '发放失败',
    },
  )

  return reactive({
    status,
    edit: () => forms.rule.open(rule().id),
    remove: useAction(() => rulebook.deleteMealRules([rule()]), unread),
    issue: useAction(() => (isGeneral(rule()) ? forms.askForCodes(rule()) : issueMealRule()), unread),
    // The empty id goes with a prefilled form made from this rule, whereas `edit` passes the
    // rule's own id.
    copy: () => forms.rule.open('', nextDayMealRuleForm(rule())),
    openLedger: () => ledger.openLedger(rule().id),
  })
}
