/*
 * Decides which buttons an order gets, from its state and the user's rights. The conditions are
 * worked out first, then a fixed list is filtered by them, so the sequence on screen is that of
 * the list.
 */
import { PAID, REFUND_ASKED } from '@/services/format/labels.ts'
import {
  applyOrderAmount,
  canApproveOrder,
  canRejectOrder,
  isRefundable,
  type ApplyOrder,
} from '../apply-orders/applyOrders.ts'
import { approval } from '../apply-orders/decisionWords.ts'

/** What staff can do with an order, the wanted deed last. Those that somebody waits for stand in its row. */
export function orderDeeds(order: ApplyOrder, rights: { order: boolean; refund: boolean }) {
  const { status, batchNo } = order
  const asksBack = rights.refund && status === REFUND_ASKED
  const passes = rights.order && canApproveOrder(order)
  const rejects = rights.order && canRejectOrder(order)
  // An order that cost nothing has nothing to give back, so no refund is offered for it.
  const refunds = rights.refund && status === PAID && applyOrderAmount(order) > 0
  const ofBatch = rights.refund && isRefundable(order) && !!batchNo
  // `refund` stands here twice with different labels: one answers a request, the other starts from
  // a paid order. Their status conditions keep them from showing together.
  const deeds = [
    { key: 'refuse', label: '驳回退款', tone: 'undo', waits: true, offered: asksBack },
    { key: 'refund', label: '同意退款', tone: 'go', waits: true, offered: asksBack },
    { key: 'reject', label: '驳回', tone: 'undo', waits: passes, offered: rejects },
    { key: 'pass', label: approval(order), tone: 'go', waits: true, offered: passes },
    { key: 'refund', label: '退款', tone: 'undo', waits: false, offered: refunds },
    { key: 'refundBatch', label: '整批退', tone: 'undo', waits: false, offered: ofBatch },
  ] as const
  return deeds.filter(({ offered }) => offered)
}

export type Deed = ReturnType<typeof orderDeeds>[number]
