/*
 * Lists the tabs over the orders, each with the query fields that it adds to the request. Most
 * narrow by payment status, but 待审 style filtering goes by `verifyStatus`. Status codes are sent
 * as text, and the filter's type is derived from the list.
 */
import {
  PAID,
  REFUND_ASKED,
  REFUNDED,
  UNPAID,
  UNVERIFIED,
  payStatusLabel,
  verifyStatusLabel,
} from '@/services/format/labels.ts'

/** Cancelled orders and failed refunds show under 全部 only. */
export const orderFilters = [
  { value: 'all', label: '全部', asks: {} },
  { value: 'paid', label: payStatusLabel(PAID, 'tabs'), asks: { status: `${PAID}` } },
  { value: 'unpaid', label: payStatusLabel(UNPAID, 'tabs'), asks: { status: `${UNPAID}` } },
  {
    value: 'pendingVerify',
    label: verifyStatusLabel(UNVERIFIED, 'tabs'),
    asks: { verifyStatus: `${UNVERIFIED}` },
  },
  { value: 'refunding', label: payStatusLabel(REFUND_ASKED, 'tabs'), asks: { status: `${REFUND_ASKED}` } },
  { value: 'refunded', label: payStatusLabel(REFUNDED, 'tabs'), asks: { status: `${REFUNDED}` } },
] as const

export type ApplyOrderFilter = (typeof orderFilters)[number]['value']
