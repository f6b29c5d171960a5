/*
 * Changes the pay status of chosen experts. The form keeps only their ids; the experts are looked
 * up among the ledger's rows, and payChangeOf narrows them to those the wanted status can apply
 * to. Before asking, the ledger is read anew, so question and saved ids come from its present
 * state. The reactive change gives the sheet the same narrowing while it is open.
 */
import { computed, reactive, type Ref } from 'vue'
import { Outdated } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { guestUpdatePayStatus } from '@/services/api/expertFees.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { FEE_FAILED, FEE_PAID, feePayStatus } from '../experts/expert.ts'
import { payChangeOf, payQuestion, type PayStatus } from './feeLedger.ts'
import type { FeeLedger } from './useFeeLedger.ts'

const payForm = (ids: string[] = [], payStatus: PayStatus = FEE_PAID, payRemark = '') => ({
  ids,
  payStatus,
  payRemark,
})
type PayForm = ReturnType<typeof payForm>

/** Says what became of payments. What counts is how the ledger stands now, not how it looked when it was opened. */
export function usePayments({ page, list, selection, reload }: FeeLedger, lock: Ref<boolean>) {
  /** Whom the ledger no longer shows has changed meanwhile, or was hidden by a search. */
  const listed = ({ ids }: PayForm) => list.rows.filter(({ id }) => ids.includes(id))

  async function readAnew(form: PayForm) {
    // A failed reload stops here with the list's own error, since the rows left over may be
    // outdated.
    if (!(await list.reload({ quiet: true }))) throw list.error
    const change = payChangeOf(listed(form), form.payStatus)
    // Everyone may have dropped out since the sheet was opened; then there is nothing to ask or
    // send.
    if (!change.ids.length) throw new Outdated('没有符合核发条件的记录')
    return { ids: change.ids, question: payQuestion(change, form.payStatus) }
  }
  const agreed = useAgreed(readAnew, '专家劳务刚有更新，请核对后再操作')

  const form = useRecordForm({
    name: '核发状态',
    toForm: () => payForm(),
    // A failed payment needs a reason, and spaces alone don't count as one.
    wrong: ({ payStatus, payRemark }) =>
      payStatus === FEE_FAILED && !payRemark.trim() ? '标记打款失败必须填写原因' : '',
    ask: async (): Promise<HostModalOptions> => (await agreed.ask(form.value!)).question,
    async save(typed) {
      // Not typed.ids: those may include experts the change doesn't apply to. With three chosen
      // and one dropped, two are sent and the toast says 2.
      const { ids } = await agreed.still(typed)
      const { payStatus, payRemark } = typed
      await guestUpdatePayStatus({ ids, payStatus, payRemark: payRemark.trim() || undefined }, page.at)
      toastSuccess(`已更新 ${ids.length} 人为${feePayStatus(payStatus).label}`)
      selection.clear()
    },
    failed: '更新核发状态失败',
    lock,
    reload,
  })

  // While no form is open the fallback has no ids, so this is empty.
  const experts = computed(() => listed(form.value ?? payForm()))
  return reactive({
    form,
    experts,
    change: computed(() => payChangeOf(experts.value, form.value?.payStatus ?? FEE_PAID)),
    open: (...about: Parameters<typeof payForm>) => form.open('', payForm(...about)),
  })
}
