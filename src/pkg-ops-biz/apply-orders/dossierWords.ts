/*
 * Words the dossier's review, refund and batch refund: sheet titles, facts, placeholders and the
 * confirmation questions. The words are computed from the order that is handed in, and nothing is
 * sent or stored here. The `ask` of a review is finished data, while that of a refund is a
 * function, since its text needs the amount that is typed later.
 */
import { REFUND_ASKED, paidWord } from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'
import { applyOrderAmount, hasTransferVoucher, paidAmount } from './applyOrders.ts'
import { approval, whom, type DecisionWords, type Verdict } from './decisionWords.ts'

/** How 报名完整档案 speaks of its decisions. `groupSize`: how many registered together. */
export const dossierWords = (groupSize: () => number | string): DecisionWords => ({
  // Titles and questions are built for all three verdicts and then picked by key, so a new verdict
  // fails to compile until both records have it.
  review(order, verdict, remark) {
    const amount = yuan(applyOrderAmount(order))
    const byVoucher = hasTransferVoucher(order)
    const titles: Record<Verdict, string> = {
      pass: `${approval(order)}确认`,
      reject: byVoucher ? '驳回凭证审核' : '驳回报名审核',
      force: `强制标记${paidWord}确认`,
    }
    const contents: Record<Verdict, string> = {
      pass: `确认${approval(order)}${whom(order)}（${amount}）？${byVoucher ? `通过后订单将流转为${paidWord}。` : ''}`,
      reject: `确认驳回${whom(order)}的审核申请？原因：${remark}`,
      force: `高危确认：将普通未支付订单（${amount}）强制标记为${paidWord}？说明：${remark}`,
    }
    // Both refusing and forcing ask in the danger tone; a plain approval alone gets the primary
    // one.
    return {
      title: titles[verdict],
      facts: [
        { label: '参会人', value: `${order.contact || '-'} (${order.mobile || '-'})` },
        { label: '订单金额', value: amount },
      ],
      placeholder:
        verdict === 'reject'
          ? `请填写驳回原因${byVoucher ? '，例如凭证模糊或金额不符' : ''}`
          : byVoucher
            ? '可填写银行回单核对流水号或到账说明'
            : '可填写审核通过说明或备注',
      ask: {
        title: titles[verdict],
        content: contents[verdict],
        tone: verdict === 'pass' ? 'primary' : 'danger',
      },
    }
  },
  refund: (order) => ({
    title: order.status === REFUND_ASKED ? '同意退款申请' : '办理订单退款',
    facts: [
      { label: '对象', value: `${order.contact || '-'} (${order.orderSn})` },
      { label: '实付金额', value: yuan(paidAmount(order)) },
    ],
    reason: order.refundReason || '移动端管理员办理退款',
    ask: (amount) => ({
      title: '确认原路退款',
      content: `确认为${whom(order)}原路退款 ${amount}？退款后不可撤销！`,
    }),
  }),
  // `groupSize` is called when the words are asked for, not when they are set up, so a count that
  // arrives later still shows.
  batchRefund: ({ batchNo }) => ({
    title: '同批次批量退款',
    facts: [{ label: '对象', value: `批次 ${batchNo}（共 ${groupSize()} 人）` }],
    reason: '移动端团报同批次整批退款',
    // The argument is no amount here but a finished phrase of the form 「共 2 人：…，合计 …」, placed
    // between two sentences.
    ask: (people) => ({
      title: '确认同批次批量退款',
      content: `确定对批次「${batchNo}」内所有已付/退款中订单执行整批原路退款？${people}。此操作不可撤销！`,
    }),
  }),
  amountPlaceholder: '输入退款金额',
  rejectionPlaceholder: `请填写驳回退款的理由，订单将恢复为${paidWord}状态`,
  reviewing: '提交中...',
  refunding: '退款处理中...',
})
