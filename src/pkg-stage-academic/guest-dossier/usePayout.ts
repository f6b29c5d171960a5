/*
 * Runs the fee of one expert: marking it paid, waived or failed, changing the amount, filling in
 * and signing on the spot, and checking identity card and invoice. Marking paid or waived goes
 * through `agreed`, which ties the question to a freshly loaded fee. The three forms load the
 * dossier anew through `fresh` or `whole` and refuse a locked fee. Payments, forms and their
 * questions share the dossier's `busy` lock, and each change reloads the dossier afterwards.
 */
import { reactive, toRef } from 'vue'
import { clashFrom, clashOf, newsOfYuan } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { useInvoiceFile } from '@/components/useInvoiceFile.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  guestAdminFillSign,
  guestBatchSetServiceFee,
  guestRecognizeServiceFeeInvoice,
  guestUpdatePayStatus,
} from '@/services/api/expertFees.ts'
import { guestInspectIdCard } from '@/services/api/expertTrips.ts'
import { hostDialog, showHostToast, toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { readYuan, yuan } from '@/services/format/number.ts'
import { textOf } from '@/services/format/record.ts'
import { FEE_FAILED, idCardVerify, invoiceVerify, isPayLocked } from '../experts/expert.ts'
import type { Dossier } from './dossier.ts'
import { payoutBlockers } from './feeView.ts'
import { useDossier } from './useDossier.ts'

const LOCKED = '已打款或已放弃记录已锁定'
const CHANGED = '专家劳务刚有更新，请核对后再操作'

/**
 * Zero is a valid amount. NaN fails as well, since no comparison with it holds.
 */
const isAmount = (typed: string) => readYuan(typed) >= 0
/**
 * Shared by both forms with an amount: weighs the typed sum against the one seen at first and the
 * one that stands now.
 */
const feeClash = (typed: { serviceFee: string }, seen: Dossier, now: Dossier) =>
  clashFrom(newsOfYuan('劳务金额', typed.serviceFee, seen.fee.serviceFee, now.fee.serviceFee))

/** The expert's fee: how much, whether they have signed for it, and what has become of the payment. */
export function usePayout() {
  const dossier = useDossier()
  const { page, id, reload, fresh, whole } = dossier
  const { activityId } = page
  const lock = toRef(dossier, 'busy')
  const nameOr = (none: string) => dossier.name || none

  // ---------- Payment ----------

  const agreed = useAgreed(async () => {
    // `whole` throws without the expert's record, so nobody is marked paid or waived on half the
    // facts.
    const { fee } = await whole()
    if (isPayLocked(fee)) throw new Outdated(LOCKED)
    // Just what the question rests on: sum, state, card and obstacles. Other changes in the
    // dossier have no part in it.
    const { serviceFee, payStatus, bankLast4 } = fee
    return { serviceFee, payStatus, bankLast4, reasons: payoutBlockers(fee) }
  }, CHANGED)
  // The codes come from the callers: 1 for paid, 3 for waived.
  const setPayStatus = (payStatus: number, payRemark: string) =>
    guestUpdatePayStatus({ ids: [id], payStatus, payRemark }, page.at)

  const markPaid = useAction(
    async () => {
      // Passes through `agreed` again after the answer, as the fee may have changed while the
      // question was open. Any obstacle ends the action before the status is written.
      const { reasons } = await agreed.still()
      if (reasons.length) return false
      await setPayStatus(1, '移动端核验签字与银行卡后确认已打款')
      toastSuccess('已标记劳务费已打款')
    },
    {
      async ask() {
        const { serviceFee, bankLast4, reasons } = await agreed.ask()
        // With obstacles an alert takes the place of the question, and nothing is returned to
        // confirm. Two of them are joined into one sentence: no signature and no card read
        // "未完成劳务费电子签字且未采集银行卡号".
        if (reasons.length)
          return void hostDialog.alert({
            title: '无法标记已打款',
            content: `该专家${reasons.join('且')}，为保障财务合规，请先补齐资料、核验身份证并完成电子签字！`,
          })
        // The last digits can be empty although a card is known, when the block says only
        // `hasBankCard`; then the words say that it was collected.
        const money = `${yuan(serviceFee)}，银行卡尾号 ${bankLast4 || '已采集'}`
        return {
          title: '确认标记劳务费已打款',
          content: `确认将「${nameOr('该专家')}」的劳务费（${money}）标记为已打款？`,
        }
      },
      failed: '更新打款状态失败',
      lock,
      reload,
    },
  )

  const markWaived = useAction(
    async () => {
      // Awaited for its checks alone. The reasons are left aside, since someone who waives the fee
      // needs neither signature nor card.
      await agreed.still()
      await setPayStatus(3, '移动端核实专家放弃领取劳务费')
      toastSuccess('已标记为已放弃')
    },
    {
      async ask() {
        await agreed.ask()
        return {
          title: '确认标记为「已放弃」',
          content: `确认「${nameOr('该专家')}」已明确放弃领取本次劳务费？标记后将退出待打款队列并锁定金额。`,
          tone: 'danger',
        }
      },
      failed: '操作失败',
      lock,
      reload,
    },
  )

  // ---------- What is typed ----------

  const changes = { load: fresh, lock, reload }
  // Without a dossier there is nothing to judge yet, so no fault is given.
  const lockedFault = (sent?: Dossier) => (sent && isPayLocked(sent.fee) ? LOCKED : '')

  const failure = useRecordForm({
    ...changes,
    name: '失败原因',
    // Starts empty and not with the earlier remark, so each failure needs a reason of its own.
    toForm: () => ({ reason: '' }),
    wrong: ({ reason }, sent) => (reason.trim() ? lockedFault(sent) : '请填写打款失败原因'),
    // Compares the reason with the remark seen at first and the one now stored, so that somebody
    // else's newer remark isn't replaced unnoticed.
    clash: (typed, seen, now) =>
      isPayLocked(now.fee) // weighs more, and is said by `wrong`
        ? ''
        : clashOf('打款备注', typed.reason, seen.fee.payRemark, now.fee.payRemark),
    ask(): HostModalOptions {
      const what = `确认将「${nameOr('该专家')}」的劳务费状态标记为「打款失败」？`
      return {
        title: '确认标记打款失败',
        content: `${what}原因：${failure.value!.reason.trim()}`,
        tone: 'danger',
      }
    },
    async save({ reason }) {
      await guestUpdatePayStatus({ ids: [id], payStatus: FEE_FAILED, payRemark: reason.trim() }, page.at)
      toastSuccess('已标记为打款失败')
    },
    failed: '操作失败',
  })

  const amount = useRecordForm({
    ...changes,
    name: '劳务金额',
    // Kept as text because it is typed; `readYuan` turns it into a number only on checking and
    // saving. `resetSigned` is off until chosen.
    toForm: (sent?: Dossier) => ({ serviceFee: String(sent?.fee.serviceFee ?? 0), resetSigned: false }),
    wrong: ({ serviceFee }, sent) => (isAmount(serviceFee) ? lockedFault(sent) : '请输入有效的非负劳务金额'),
    clash: feeClash,
    async save({ serviceFee, resetSigned }) {
      // `resetSigned` goes along under the server's name for it, so an existing signature is only
      // asked to be reset when that was ticked.
      const change = { serviceFee: readYuan(serviceFee), resetSignedWhenFeeChanged: resetSigned }
      await guestBatchSetServiceFee({ activityId, guestIds: [id], mode: 'overwrite', ...change }, page.at)
      toastSuccess('劳务金额已更新')
    },
    failed: '调整金额失败',
  })

  /** The amount that the question has named */
  let confirmed = ''
  // `load` has to follow the spread: it replaces `fresh` by `whole`, as this form writes card and
  // identity numbers and must show the present ones first.
  const payee = useRecordForm({
    ...changes,
    load: whole,
    name: '收款资料',
    toForm(sent?: Dossier) {
      // Needs a loaded dossier, unlike the form for the amount, and would throw without one.
      const { guest, record, fee } = sent!
      return {
        serviceFee: String(fee.serviceFee),
        idCard: fee.idCard,
        bank: fee.bankCard,
        kaihuhang: fee.bankName,
        mobile: textOf(guest.mobile) || textOf(record?.mobile),
      }
    },
    wrong({ serviceFee, idCard, bank, kaihuhang }, sent) {
      if (!isAmount(serviceFee)) return '请输入正确的劳务费金额'
      // Spaces alone count as empty. The mobile number isn't among the required ones.
      const isWhole = [idCard, bank, kaihuhang].every((text) => text.trim())
      return isWhole ? lockedFault(sent) : '身份证号、银行卡号与开户行均不能为空'
    },
    clash: feeClash,
    ask(): HostModalOptions {
      // Keeps the text as typed, for `save` to compare with.
      confirmed = payee.value!.serviceFee
      const money = yuan(readYuan(confirmed))
      return {
        title: '确认现场代填并签字',
        content: `将为「${nameOr('专家')}」提交收款资料（${money}）并直接标记为「已完成签字」，确认继续？`,
      }
    },
    async save({ serviceFee, ...texts }, sent) {
      // Refuses a sum other than the one named in the question. Texts are compared, so "800" and
      // "800.00" count as different.
      if (serviceFee !== confirmed) throw new Outdated(CHANGED)
      // Trims the remaining fields and turns a blank into undefined; after `wrong` has passed,
      // that can only be the mobile number.
      const typed = Object.entries(texts).map(([name, text]) => [name, text.trim() || undefined])
      const name = sent!.name || textOf(sent!.record?.name)
      const person = { id, activityId, name, serviceFee: readYuan(serviceFee) }
      await guestAdminFillSign({ ...person, ...Object.fromEntries(typed) }, page.at)
      toastSuccess('现场代填签字成功')
    },
    failed: '代填签字失败',
  })

  // ---------- Read by the server ----------

  const inspect = useAction(
    async () => {
      // A reply without `result` still gets a label, looked up for an undefined status.
      const { result = {} } = await guestInspectIdCard(id, page.at)
      const { label } = idCardVerify(result.idCardVerifyStatus)
      showHostToast(`AI 证件巡检完成：${label}`, { duration: 2400 }) // its tone is that of the outcome
    },
    { failed: 'AI 证件巡检失败', reload },
  )

  const invoice = useInvoiceFile({
    library: dossier.library,
    title: '从云素材库选择劳务费发票',
    async take({ url: fileUrl }) {
      const asked = { fileUrl, activityGuestId: id, activityId }
      const { result = {} } = await guestRecognizeServiceFeeInvoice(asked, page.at)
      const { label } = invoiceVerify(result.verifyStatus)
      const lines = [
        `发票号：${textOf(result.invoiceNo) || '-'}`,
        `价税合计：${yuan(textOf(result.totalAmount))}`,
        `购买方抬头：${textOf(result.buyerName) || '-'}`,
        `核验结论：${textOf(result.verifyMsg) || label}`,
      ]
      // The reading takes a while, and the result is shown only if this page is still on top;
      // otherwise the alert would cover another one.
      if (dossier.isOnTop())
        void hostDialog.alert({ title: `AI 发票核验：${label}`, content: lines.join('\n') })
    },
    failed: '发票 AI 核验失败',
    reload,
  })

  return reactive({ markPaid, markWaived, failure, amount, payee, inspect, invoice })
}

export type Payout = ReturnType<typeof usePayout>
