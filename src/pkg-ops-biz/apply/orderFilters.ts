import { payStatusLabel, verifyStatusLabel } from '@/services/format/labels.ts'

/** Cancelled orders and failed refunds show under 全部 only. */
export const orderFilters = [
  { value: 'all', label: '全部', asks: {} },
  { value: 'paid', label: payStatusLabel(1, 'tabs'), asks: { status: '1' } },
  { value: 'unpaid', label: payStatusLabel(0, 'tabs'), asks: { status: '0' } },
  { value: 'pendingVerify', label: verifyStatusLabel(0, 'tabs'), asks: { verifyStatus: '0' } },
  { value: 'refunding', label: payStatusLabel(3, 'tabs'), asks: { status: '3' } },
  { value: 'refunded', label: payStatusLabel(4, 'tabs'), asks: { status: '4' } },
] as const

export type ApplyOrderFilter = (typeof orderFilters)[number]['value']
