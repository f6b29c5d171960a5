/*
 * Lists verifications and takes single ones back. The list follows the locked meal and, for
 * managers with the filter open, a contact and a result as well. To revoke, managers give a reason
 * in a sheet while verifiers only confirm a dialog; both ways end in revokeMealVerify. The sheet
 * works through a promise: revoke waits until answer is called.
 */
import { reactive, ref, shallowRef, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { mealVerifyLogStates, toMealVerifyLog } from './mealTickets.ts'
import type { MealDesk } from './useMealDesk.ts'
import type { MealPage } from './useMealPage.ts'
import { useMealWrite } from './useMealWrite.ts'

/**
 * Each query is spread into the request. Success also asks for isRevoked 0, so a verification that
 * was taken back shows under revoked and not there.
 */
export const mealLogResultFilters = [
  { value: '', label: '全部结果', query: {} },
  { value: 'success', label: mealVerifyLogStates.passed.label, query: { verifyResult: 1, isRevoked: 0 } },
  { value: 'fail', label: mealVerifyLogStates.failed.label, query: { verifyResult: 0 } },
  { value: 'revoked', label: mealVerifyLogStates.revoked.label, query: { isRevoked: 1 } },
] as const

export const mealRevokeReasons = ['误扫错人', '重复核销', '现场更换餐次', '测试核销回退']

/** A verification that is to be taken back. */
interface MealRevokeTarget {
  logId: string
  holder: string
  ticketName: string
}

/** Every verification, and how one is taken back. */
export function useMealLog(meals: MealPage, desk: MealDesk) {
  /** Closed, it narrows nothing: nobody overlooks a filter that is out of sight */
  const filtering = ref(false)
  const contact = ref('')
  const result = ref<(typeof mealLogResultFilters)[number]['value']>('')

  const records = usePagedList({
    // When the filter is closed or the mode isn't manager, false is spread, which adds nothing.
    // Open, with " Li " and revoked, it adds contact "Li" and isRevoked 1.
    question: () => ({
      activityId: meals.page.activityId,
      ticketId: meals.lockedId,
      ...(filtering.value &&
        meals.mode === 'manager' && {
          contact: contact.value.trim(),
          ...mealLogResultFilters.find(({ value }) => value === result.value)?.query,
        }),
    }),
    async load(range, question) {
      const { page } = await meals.family.listLogs({ ...question, ...range }, meals.page.at)
      return { ...page, list: page?.list?.map(toMealVerifyLog) }
    },
    key: ({ id }) => id,
  })
  // The contact isn't watched: typing alone asks nothing until the list is reloaded.
  watch([filtering, result], () => records.reload())

  // ---------- Taking one back ----------

  /** The manager's sheet is open for it */
  const revoking = shallowRef<MealRevokeTarget>()
  const reason = ref('')
  // Settles the sheet that is open; each new sheet replaces it.
  let answer: (sure: boolean) => void

  function askForReason(target: MealRevokeTarget) {
    // A reason left from the last sheet mustn't go with this one.
    reason.value = ''
    revoking.value = target
    return new Promise<boolean>((resolve) => {
      answer = (sure) => {
        // The sheet closes on yes and no alike, before revoke goes on.
        revoking.value = undefined
        resolve(sure)
      }
    })
  }

  async function revoke(target: MealRevokeTarget) {
    if (meals.mode === 'manager') {
      const sure = await askForReason(target)
      // The reason is read only after the answer, so it holds what was entered last. Blank or only
      // spaces, it gives way to the fixed text.
      if (sure) await revokeMealVerify(target.logId, reason.value.trim() || '移动管理台人工撤销核销')
      return
    }
    const sure = await hostDialog.confirm({
      title: '撤销餐票核销',
      content: `确认撤销「${target.holder}」的本次核销记录（5 分钟内有效）？`,
      confirmText: '确认撤销',
      tone: 'danger',
    })
    if (sure) await revokeMealVerify(target.logId, '移动端现场撤销核销')
  }

  const revokeMealVerify = useMealWrite(
    meals,
    async (logId: string, reason: string) => {
      const { activityId, at } = meals.page
      await meals.family.revoke({ activityId, logId, reason }, at)
      toastSuccess('已撤销核销并恢复次数')
      // The desk's card would go on showing a verification that no longer counts. Cards of other
      // verifications stay.
      if (desk.card?.logId === logId) desk.card = undefined
    },
    { failed: '撤销失败' },
  )

  return reactive({
    filtering,
    contact,
    result,
    records,
    revoke,
    revoking,
    reason,
    // Wrapped because the inner answer is unset until a sheet opens and differs for each one.
    answer: (sure: boolean) => answer(sure),
  })
}
