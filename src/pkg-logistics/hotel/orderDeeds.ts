import { orderNeedsAssignment, type HotelOrder } from '../lodging/hotelOrders.ts'

export type OrderDeed = 'syncPay' | 'refund' | 'refuse' | 'assign'

/** What staff can do with an order now: the wanted one stands last, at the right. */
export function orderDeeds(order: HotelOrder, rights: { order: boolean; assign: boolean }) {
  const byStatus: Record<number, [OrderDeed, string, 'go' | 'undo'][]> = {
    0: [['syncPay', '同步支付', 'go']],
    1: [['refund', '发起退款', 'undo']],
    3: [
      ['refuse', '拒绝退款', 'undo'],
      ['refund', '同意退款', 'go'],
    ],
  }
  const deeds = rights.order ? (byStatus[order.status] ?? []) : []
  if (rights.assign && orderNeedsAssignment(order)) deeds.push(['assign', '立即分房', 'go'])
  return deeds.map(([key, label, tone]) => ({ key, label, tone }))
}
