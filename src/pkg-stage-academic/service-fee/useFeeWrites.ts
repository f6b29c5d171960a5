/*
 * Holds the single changes staff make to experts: fee, special mark, new expert, document check
 * and filling from the archive. All of them spread the same write options, so they share the
 * caller's lock and reload the ledger. setFee and setMark copy ids and names into the form on
 * opening, so ticking other rows later doesn't change whom a sheet is about. Overwriting one
 * expert's fee is first checked against what the server holds now.
 */
import { reactive, type Ref } from 'vue'
import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useSeen } from '@/components/useSeen.ts'
import {
  guestBatchFillFromArchive,
  guestBatchSetServiceFee,
  guestBatchSpecialMark,
} from '@/services/api/expertFees.ts'
import { guestInfo } from '@/services/api/experts.ts'
import { guestInspectIdCard } from '@/services/api/expertTrips.ts'
import { showHostToast, toastSuccess, whileLoading, type HostModalOptions } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { readYuan } from '@/services/format/number.ts'
import { idCardVerify, toExpert, type Expert } from '../experts/expert.ts'
import { useNewExpert } from '../experts/useNewExpert.ts'
import { isAmount, nameOf, toFillCounts, WRONG_AMOUNT } from './feeLedger.ts'
import type { FeeLedger } from './useFeeLedger.ts'

/** Whom a sheet is about */
const about = (experts: readonly Expert[]) => ({
  ids: experts.map(({ id }) => id),
  names: experts.map(nameOf),
})

/**
 * The defaults let toForm build an empty form from the same shape. Only a single expert has a
 * current fee: one at 500 gives '500', while two leave it blank.
 */
const feeChange = (experts: readonly Expert[] = [], amount = '') => ({
  ...about(experts),
  mode: 'overwrite' as 'overwrite' | 'add',
  /** What it is now, of one expert */
  current: experts.length === 1 ? String(experts[0]!.serviceFee) : '',
  amount,
  /** Whose fee changes has to sign again */
  resetSigned: false,
  remark: '',
})
type FeeChange = ReturnType<typeof feeChange>
const markChange = (experts: readonly Expert[] = [], text = '') => ({ ...about(experts), text })

/** What staff change in the ledger. One write at a time. */
export function useFeeWrites(ledger: FeeLedger, lock: Ref<boolean>) {
  const { page, selection } = ledger
  const write = { lock, reload: ledger.reload }

  // ---------- Amounts ----------

  /** What one expert gets isn't written over unseen. */
  const seenFee = useSeen(
    async ({ ids }: FeeChange) => {
      // Taking the first id is enough because save runs this check for exactly one expert.
      const { activityGuest, data } = await guestInfo(ids[0]!, page.at)
      const record = activityGuest ?? data
      // Turned into a string to match form.current, which is what setFee handed to saw.
      return record && String(toExpert(record).serviceFee)
    },
    (seen, now, { amount }): string => {
      const news = clashFrom(newsOfYuan('劳务金额', amount, seen, now))
      // Say the sheet opened at 500 and the fee is 800 by now. When that is news, current becomes
      // 800; a typed 650 stays, but an amount still at 500 was never edited and follows to 800.
      if (news) fee.fill({ current: now, ...(amount === seen && { amount: now }) })
      return news
    },
  )

  const fee = useRecordForm({
    ...write,
    name: '劳务费',
    toForm: () => feeChange(),
    wrong: ({ amount }) => (isAmount(amount) ? '' : WRONG_AMOUNT),
    async save(form) {
      const { ids, mode, amount, resetSigned, remark } = form
      // Adding builds on whatever the fee is by then, and several experts have no single amount
      // that was seen, so neither is checked.
      if (ids.length === 1 && mode === 'overwrite') await seenFee.check(form)
      const change = {
        activityId: page.activityId,
        guestIds: ids,
        mode,
        resetSignedWhenFeeChanged: resetSigned,
        serviceFee: readYuan(amount),
        remark: remark.trim() || undefined,
      }
      const reply = await guestBatchSetServiceFee(change, page.at)
      // The counts may stand at the top of the reply or inside result. If neither has an updated
      // count, everyone asked for is taken as updated.
      const updated = reply.updatedCount ?? reply.result?.updatedCount ?? ids.length
      const skipped = reply.skippedCount ?? reply.result?.skippedCount
      // With 4 updated and 1 skipped this reads 已更新 4 人，跳过 1 人; with none skipped it ends in 劳务费.
      toastSuccess(`已更新 ${updated} 人${skipped ? `，跳过 ${skipped} 人` : '劳务费'}`, 2400)
      selection.clear()
    },
    // Repeating an overwrite gives the same fee, but repeating an addition doesn't: 100 added
    // twice to 500 makes 700. So a send with unknown outcome is treated differently for additions.
    closesUnsure: ({ mode }) => mode === 'add',
    failed: '设定劳务费失败',
  })

  // ---------- Notes ----------

  const mark = useRecordForm({
    ...write,
    name: '特殊标记',
    toForm: () => markChange(),
    ask(): HostModalOptions | undefined {
      const { names, text } = mark.value!
      // Only wiping the marks of two or more experts needs a confirmation; a new text, or a single
      // expert, is saved straight away.
      if (text.trim() || names.length < 2) return undefined
      return {
        title: '清除特殊标记',
        content: `未填写标记，将清除 ${names.length} 位专家${namesInQuestion(names, '位')}已有的特殊标记，确认执行？`,
        confirmText: '确认清除',
        tone: 'danger',
      }
    },
    async save({ ids, text }) {
      // A blank text is sent as an empty mark, which clears the present one.
      await guestBatchSpecialMark({ ids, specialMark: text.trim() }, page.at)
      toastSuccess('特殊标记已更新')
      selection.clear()
    },
    failed: '设置标记失败',
  })

  // ---------- New experts ----------

  const newcomer = useNewExpert({
    ...write,
    page,
    more: () => ({ serviceFee: '' }),
    wrong({ name, serviceFee }) {
      if (!name.trim()) return '请输入专家姓名'
      // The first fee is optional, so a blank one passes and only something typed has to be an
      // amount.
      return !serviceFee.trim() || isAmount(serviceFee) ? '' : '初始劳务金额无效'
    },
    // A blank fee is left out of the body, so readYuan never gets it and the server isn't told an
    // amount nobody entered.
    body: ({ serviceFee }) => (serviceFee.trim() ? { serviceFee: readYuan(serviceFee) } : {}),
    done: () => void toastSuccess('专家已新增'),
  })

  // ---------- Identity documents and bank cards ----------

  const inspect = useAction(
    async ({ id }: Expert) => {
      const { result } = await whileLoading('AI 巡检证件中...', () => guestInspectIdCard(id, page.at))
      showHostToast(`巡检完成：${idCardVerify(result?.idCardVerifyStatus).label}`, { duration: 2400 })
    },
    { ...write, failed: 'AI 证件巡检失败' },
  )

  const fillFromArchive = useAction(
    async (ids: string[]) => {
      const { activityId } = page
      // Limited to the given ids, unlike the job over the whole conference in useFeeTools.
      const fill = () => guestBatchFillFromArchive({ activityId, ids }, page.at)
      const { filled } = toFillCounts(await whileLoading('往期库补齐中...', fill))
      toastSuccess(`成功补齐 ${filled} 人`, 2400)
      selection.clear()
    },
    { ...write, failed: '往期库补齐失败' },
  )

  return reactive({
    fee,
    mark,
    newcomer,
    inspect,
    fillFromArchive,
    setFee(...change: Parameters<typeof feeChange>) {
      const form = feeChange(...change)
      // Records what staff see as the sheet opens; seenFee.check in save later compares the
      // server's fee with it.
      seenFee.saw(form.current)
      fee.open('', form)
    },
    setMark: (...change: Parameters<typeof markChange>) => mark.open('', markChange(...change)),
  })
}
