/*
 * Runs the decisions about an order as three forms: review, refund and rejection of a refund
 * request. An opener goes through `begin`, which puts the order into the shared `order` ref, and
 * then opens its form. There `wrong` vets the input, `ask` words the question and `save` reads the
 * order again before it sends. A refund's `ask` also fills `agreed`, which `save` relies on, so it
 * has to run first. The forms share one lock, and `changed` serves as their reload.
 */
import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  confirmApplyOrderBatchRefund,
  confirmApplyOrderRefund,
  rejectApplyOrderRefund,
  updateApplyOrderVerifyStatus,
} from '@/services/api/apply.ts'
import { toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { fileAddress } from '@/services/format/fileName.ts'
import {
  APPROVED,
  REFUND_ASKED,
  REJECTED,
  UNPAID,
  paidWord,
  payStatusLabel,
  verifyStatusLabel,
} from '@/services/format/labels.ts'
import { readYuan, round2, yuan } from '@/services/format/number.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { canApproveOrder, canReview, isRefundable, paidAmount, type ApplyOrder } from './applyOrders.ts'
import { creditAlert } from './creditCheck.ts'
import { missingRemarks, whom, type DecisionWords, type Verdict } from './decisionWords.ts'
import { readBatch } from './orderSearch.ts'

interface DecisionOptions {
  page: PageState
  words: DecisionWords
  mayRefund: () => boolean
  /** The order as it is now */
  read: (shown: ApplyOrder) => Promise<ApplyOrder | undefined>
  /** Shows, and tells other pages, what may have changed: after a success, a lost reply, or when others were faster */
  changed: (how: { quiet: true }) => unknown
  /**
   * A page can pass its own lock to keep other work and decisions apart; without one, the
   * decisions still exclude each other.
   */
  lock?: Ref<boolean>
}

const NO_RIGHT = '缺少「报名退款与驳回」敏感子权限'

/** What was paid, what proves it, and what the AI has against that */
const proofOf = ({ vouchers, creditCheck, row }: ApplyOrder) =>
  [...vouchers.map(fileAddress), creditAlert(creditCheck)?.title, Number(row.payAmount ?? 0)].join(' ')

/** Who gets money back, how much, and whether they asked for it */
const sharesOf = (orders: readonly ApplyOrder[]) =>
  orders.map((order) => `${order.id} ${paidAmount(order)} ${order.status}`).join()

/** Whose refund was sent without a reply: on either page, the next question says so. */
const unconfirmed = new Set<string>()

/**
 * The request is already under way when it is passed in; this only waits for it and notes a
 * missing reply.
 */
async function sendRefund(orders: readonly ApplyOrder[], request: Promise<unknown>) {
  try {
    await request
  } catch (error) {
    // Only an unconfirmed outcome is noted: a refund that was plainly refused leaves no doubt for
    // the next question to mention.
    if (isUnconfirmed(error)) for (const { id } of orders) unconfirmed.add(id)
    // Thrown on, so that the form still treats the refund as failed.
    throw error
  }
}

/**
 * The three decisions about an order: its review, a refund, and a refund request that is turned down. Colleagues decide
 * too, and attendees pay meanwhile: so the order is read again before anything is sent.
 */
export function useOrderDecisions(options: DecisionOptions) {
  const { page, words, mayRefund, read, changed, lock = ref(false) } = options
  /** As the open sheet shows it */
  const order = shallowRef<ApplyOrder>()
  const shared = { lock, reload: changed }

  /** Ends it unless the order is still the one that staff have decided about. */
  async function check(isOpen: (now: ApplyOrder) => boolean, close: () => void) {
    // Kept apart because `order.value` is replaced below, while the comparison needs what staff
    // saw.
    const shown = order.value!
    const now = await read(shown)
    // Covers an empty result as well as a different order: searchOrder can fall back to a match by
    // order number whose id differs.
    if (now?.id !== shown.id) throw new Outdated('未找到该报名订单，请刷新后重试')
    if (!isOpen(now)) {
      // Names whichever state moved: with an unchanged payment status it must be the verification,
      // otherwise the payment status is told.
      const state =
        now.status === shown.status ? verifyStatusLabel(now.verifyStatus) : payStatusLabel(now.row.status)
      void changed({ quiet: true })
      close()
      throw new Outdated(`订单状态已变为「${state}」，请核对后再操作`)
    }
    // Stored before the proof is compared, so the sheet shows the new facts even though this
    // attempt ends. A second attempt then compares against them and passes if nothing else has
    // moved.
    order.value = now
    if (proofOf(now) !== proofOf(shown)) throw new Outdated('订单已有变动，请核对后再操作')
  }

  // ---------- Review ----------

  const isOffered: Record<Verdict, (now: ApplyOrder) => boolean> = {
    pass: canApproveOrder,
    reject: canReview,
    // Forcing is for unpaid orders alone; once a payment has come in, check ends the decision.
    force: ({ status }) => status === UNPAID,
  }

  const review = useRecordForm({
    name: '审核备注',
    toForm: () => ({ verdict: 'pass' as Verdict, remark: '' }),
    wrong: ({ verdict, remark }) => (remark.trim() ? '' : missingRemarks[verdict]),
    ask: (): HostModalOptions =>
      words.review(order.value!, review.value!.verdict, review.value!.remark.trim()).ask,
    async save({ verdict, remark }) {
      const { verifyStatus } = order.value!
      // The verification status must be the one on display, even if the verdict would still be
      // possible under another. Object.is also matches NaN with NaN, which === would take for a
      // change.
      const isOpen = (now: ApplyOrder) => Object.is(now.verifyStatus, verifyStatus) && isOffered[verdict](now)
      await check(isOpen, review.close)
      await updateApplyOrderVerifyStatus(
        {
          id: order.value!.id,
          verifyStatus: verdict === 'reject' ? REJECTED : APPROVED,
          verifyRemark: remark.trim() || undefined,
          forceMarkPaid: verdict === 'force' || undefined,
        },
        page.at,
      )
      toastSuccess(verdict === 'reject' ? '已驳回申请' : '已审核通过')
    },
    failed: '审核失败',
    ...shared,
  })

  // ---------- Refunds ----------

  /** Who gets money back, as the question named them */
  let agreed: ApplyOrder[] = []
  // Reads the batch afresh on each call: once for the question and once more before sending. An
  // empty result ends the action rather than asking about nobody.
  const refundable = async () => {
    const orders = (await readBatch(page, order.value!.batchNo)).filter(isRefundable)
    if (!orders.length) throw new Outdated('该批次没有可退款的订单')
    return orders
  }
  function sharesInQuestion() {
    const names = namesInQuestion(
      agreed.map(({ contact }) => contact || '参会人'),
      '人',
    )
    const sum = agreed.reduce((all, one) => all + paidAmount(one), 0)
    return `共 ${agreed.length} 人：${names}，合计 ${yuan(sum)}`
  }
  const wordsOfRefund = (ofBatch: boolean) => words[ofBatch ? 'batchRefund' : 'refund'](order.value!)
  // Gives an empty field instead of "0" when no paid amount is known, so staff have to type one.
  const proposal = (about: ApplyOrder) => String(paidAmount(about) || '')

  function wrongAmount(typed: string) {
    const amount = readYuan(typed)
    // Written as a negation so that NaN, which fails every comparison, is refused along with 0 and
    // negative amounts.
    if (!(amount > 0)) return '请输入有效的退款金额'
    const limit = paidAmount(order.value!)
    // The cap applies only when a paid amount is known. With 100 paid, 100 passes and 100.01 is
    // refused; with a limit of 0 the comparison is skipped.
    return limit && amount > round2(limit) ? `退款金额不能超过实付 ${yuan(limit)}` : ''
  }

  const refund = useRecordForm({
    name: '退款',
    toForm: () => ({ ofBatch: false, amount: '', reason: '' }),
    wrong({ ofBatch, amount }) {
      if (!mayRefund()) return NO_RIGHT
      return ofBatch ? '' : wrongAmount(amount)
    },
    async ask(): Promise<HostModalOptions> {
      const { ofBatch, amount } = refund.value!
      // Remembers exactly whom the question names; `save` measures the fresh batch against this
      // list.
      agreed = ofBatch ? await refundable() : [order.value!]
      const question = wordsOfRefund(ofBatch).ask(ofBatch ? sharesInQuestion() : yuan(readYuan(amount)))
      const doubt = agreed.some(({ id }) => unconfirmed.has(id)) ? '上次退款结果未确认，可能仍在办理。' : ''
      return { ...question, content: doubt + question.content, tone: 'danger' }
    },
    async save({ ofBatch, amount, reason }) {
      const refundReason = reason.trim() || '移动端管理员退款'
      if (ofBatch) {
        // Compares id, amount and status of the orders in sequence. If one of three has been
        // refunded meanwhile, the strings differ and nothing is sent, because staff agreed to
        // another sum.
        if (sharesOf(await refundable()) !== sharesOf(agreed))
          throw new Outdated('订单已有变动，请核对后再操作')
        const { batchNo } = order.value!
        await sendRefund(agreed, confirmApplyOrderBatchRefund({ batchNo, refundReason }, page.at))
        return void toastSuccess('批次退款成功')
      }
      // Needed after a failed check, when `order.value` may already be the fresh order. If the
      // sheet proposed 100 and 80 is paid now, an untouched 100 becomes 80, while a typed 50
      // stays.
      const shown = order.value!
      try {
        await check(({ status }) => status === shown.status, refund.close)
      } catch (error) {
        // An amount that nobody has typed follows what was paid
        if (refund.value && amount === proposal(shown)) refund.value.amount = proposal(order.value!)
        throw error
      }
      // The amount goes out as read by readYuan, not as typed. The id still fits, since check lets
      // no other id through.
      const content = { id: shown.id, refundAmount: String(readYuan(amount)), refundReason }
      await sendRefund(agreed, confirmApplyOrderRefund(content, page.at))
      toastSuccess('退款成功')
    },
    closesUnsure: () => true,
    failed: '退款失败',
    ...shared,
  })

  const rejection = useRecordForm({
    name: '驳回理由',
    toForm: () => ({ reason: '' }),
    wrong({ reason }) {
      if (!mayRefund()) return NO_RIGHT
      return reason.trim() ? '' : '请填写驳回退款理由'
    },
    ask: () => ({
      title: '确认驳回退款申请',
      content: `驳回后${whom(order.value!)}的订单将恢复为${paidWord}状态。确认继续？`,
      tone: 'danger',
    }),
    async save({ reason }) {
      // Once the request is no longer pending, for instance because a colleague has refunded it,
      // there is nothing left to turn down.
      await check(({ status }) => status === REFUND_ASKED, rejection.close)
      const rejectReason = reason.trim()
      await rejectApplyOrderRefund({ id: order.value!.id, rejectReason, reason: rejectReason }, page.at)
      toastSuccess('已驳回退款申请')
    },
    closesUnsure: () => true,
    failed: '驳回退款失败',
    ...shared,
  })

  // ---------- Opening ----------

  /** One decision at a time; those about money need their right. */
  function begin(about: ApplyOrder, withMoney: boolean) {
    // A missing right is explained with a toast, whereas a running decision just makes the opener
    // do nothing.
    if (withMoney && !mayRefund()) toastWarning(NO_RIGHT)
    if (lock.value || (withMoney && !mayRefund())) return false
    order.value = about
    return true
  }
  function openRefund(about: ApplyOrder, ofBatch: boolean) {
    // begin must come first: wordsOfRefund reads `order.value`, which would otherwise be empty or
    // the previous order.
    if (!begin(about, true)) return
    refund.open('', {
      ofBatch,
      amount: ofBatch ? '' : proposal(about),
      reason: wordsOfRefund(ofBatch).reason,
    })
  }

  return reactive({
    order,
    words,
    review,
    refund,
    rejection,
    busy: computed(() => lock.value),
    // `begin` returns false when refused, and the && then keeps the form shut.
    openOrderReview: (about: ApplyOrder, verdict: Verdict) =>
      begin(about, false) && review.open('', { verdict, remark: '' }),
    openRefund: (about: ApplyOrder) => openRefund(about, false),
    openBatchRefund: (about: ApplyOrder) => openRefund(about, true),
    openRefundRejection: (about: ApplyOrder) => begin(about, true) && rejection.open(),
  })
}

export type OrderDecisions = ReturnType<typeof useOrderDecisions>
