/*
 * Words the same decisions for the list of orders, as one constant object, since nothing beyond
 * the order itself is needed. A voucher changes what is said: the review then speaks of a bank
 * transfer and of the status that follows. The batch question gets its people and their sum from
 * the caller.
 */
import { REFUND_ASKED, paidWord, unpaidWord } from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'
import { applyOrderAmount, hasTransferVoucher, paidAmount } from './applyOrders.ts'
import { approval, whom, type DecisionWords } from './decisionWords.ts'

/** How 报名管理 speaks of its decisions. */
export const listWords: DecisionWords = {
  // The remark that the type passes third isn't taken here, so the question doesn't repeat a typed
  // reason.
  review(order, verdict) {
    const amount = yuan(applyOrderAmount(order))
    const facts = [
      { label: '姓名', value: `${order.contact || '参会人'} ${order.mobile}` },
      { label: '金额', value: amount },
      { label: '通道', value: order.channel || '-' },
    ]
    // With a voucher, both questions also tell what becomes of the order: back to unpaid when
    // rejected, on to paid when approved.
    const byVoucher = hasTransferVoucher(order)
    if (verdict === 'reject')
      return {
        title: '确认驳回报名审核',
        facts,
        placeholder: `请填写驳回原因${byVoucher ? '，例如回单模糊或金额不符' : ''}`,
        ask: {
          title: '二次确认：驳回报名审核',
          content: byVoucher
            ? `确认驳回${whom(order)}的凭证审核？驳回后银行转账订单将回退为${unpaidWord}状态。`
            : `确认驳回${whom(order)}的报名审核？`,
          tone: 'danger',
        },
      }
    return {
      title: `${approval(order)}确认`,
      facts,
      placeholder: byVoucher ? '可填写对公流水核对说明或备注' : '可填写审核通过说明或备注',
      ask: {
        title: `二次确认：${approval(order)}`,
        content: `确认${approval(order)}${whom(order)}（${amount}）？${byVoucher ? `通过后订单将标记为${paidWord}。` : ''}`,
        tone: 'primary',
      },
    }
  },
  // An attendee who asked for the money is answered with 同意退款申请; otherwise staff start the refund
  // themselves. Their own reason, where given, fills the field first.
  refund: (order) => ({
    title: order.status === REFUND_ASKED ? '同意退款申请' : '办理订单退款',
    facts: [
      { label: '对象', value: `${order.contact || '参会人'} (${order.orderSn})` },
      { label: '实付', value: yuan(paidAmount(order)) },
    ],
    reason: order.refundReason || '移动端管理员退款',
    ask: (amount) => ({
      title: '确认办理原路退款',
      content: `确认为${whom(order)}原路退款 ${amount}？退款后不可撤销。`,
    }),
  }),
  batchRefund: ({ batchNo }) => ({
    title: '同批次团报批量退款',
    facts: [{ label: '对象', value: `批次 ${batchNo}` }],
    reason: '移动端团报批次整批退款',
    // `people` already holds names, head count and total, so this text adds the batch number
    // alone.
    ask: (people) => ({
      title: '确认同批次整批退款',
      content: `确定对团报批次「${batchNo}」内所有可退订单执行整批原路退款？${people}。退款后不可撤销。`,
    }),
  }),
  amountPlaceholder: '请输入退款金额',
  rejectionPlaceholder: `请填写驳回退款原因，订单将恢复为${paidWord}状态`,
  reviewing: '处理中...',
  refunding: '退款中...',
}
