/** Cancelled orders and failed refunds show under 全部 only. */
export const orderFilters = [
  { value: 'all', label: '全部', asks: {} },
  { value: 'paid', label: '已付', asks: { status: '1' } },
  { value: 'unpaid', label: '待付', asks: { status: '0' } },
  { value: 'pendingVerify', label: '待审', asks: { verifyStatus: '0' } },
  { value: 'refunding', label: '退款中', asks: { status: '3' } },
  { value: 'refunded', label: '已退', asks: { status: '4' } },
] as const

export type ApplyOrderFilter = (typeof orderFilters)[number]['value']
