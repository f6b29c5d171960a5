/*
 * Decides which buttons a dossier offers, from the order's state, the attendee and the user's
 * rights. Each deed is listed with a flag that says whether it applies; the groups are then
 * filtered, and the first with anything left is the answer. Groups are never mixed, so their order
 * is the priority.
 */
import { PAID, REFUND_ASKED, UNPAID } from '@/services/format/labels.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import { applyOrderAmount, canApproveOrder } from '../apply-orders/applyOrders.ts'
import { approval } from '../apply-orders/decisionWords.ts'
import type { Dossier } from './dossier.ts'

type About = Pick<Dossier, 'order' | 'attendeeId' | 'signType' | 'invoice'>
type Rights = Record<'order' | 'refund' | 'invoice' | 'checkin', boolean>

export interface DossierDeed {
  key:
    | 'reject'
    | 'pass'
    | 'refuse'
    | 'refund'
    | 'invoice'
    | 'checkIn'
    | 'sync'
    | 'voucher'
    | 'more'
    | 'edit'
    | 'reload'
  text: string
  tone?: 'main' | 'go' | 'undo'
}
type Offer = DossierDeed & { offered: boolean }

/** What the order's state asks for: the first of these groups that offers any. */
export function dossierDeeds({ order, attendeeId, signType, invoice }: About, rights: Rights): DossierDeed[] {
  const { status } = order
  // Rights are folded in here, so a user without the order right skips the review group and may
  // get a later one for the same order.
  const reviews = rights.order && canApproveOrder(order)
  const refunds = rights.refund && status === REFUND_ASKED
  const isPaid = status === PAID
  const isUnpaid = rights.order && status === UNPAID
  // An order that can be reviewed may also be unpaid: since the review stands first, its deeds
  // hide the payment ones.
  const groups: Offer[][] = [
    [
      { key: 'reject', text: '驳回', tone: 'undo', offered: reviews },
      { key: 'pass', text: approval(order), tone: 'main', offered: reviews },
    ],
    [
      { key: 'refuse', text: '驳回退款', tone: 'undo', offered: refunds },
      { key: 'refund', text: '同意退款', tone: 'main', offered: refunds },
    ],
    [
      {
        key: 'refund',
        text: '办理退款',
        tone: 'undo',
        offered: isPaid && rights.refund && applyOrderAmount(order) > 0,
      },
      {
        key: 'invoice',
        text: invoice.invoiceFileUrl ? '重传发票' : '上传电子发票',
        offered: isPaid && rights.invoice && !!attendeeId,
      },
      {
        ...(signType === CHECK_IN ? { text: '撤签', tone: 'undo' } : { text: '签到', tone: 'go' }),
        key: 'checkIn',
        offered: isPaid && rights.checkin && !!attendeeId,
      },
    ],
    [
      { key: 'sync', text: '同步微信支付', offered: isUnpaid },
      { key: 'voucher', text: '补传凭证', offered: isUnpaid },
      { key: 'more', text: '更多', offered: isUnpaid },
    ],
    [
      { key: 'edit', text: '编辑档案', offered: rights.order && !!attendeeId },
      { key: 'reload', text: '刷新状态', offered: true },
    ],
  ]
  // Finds a group in any case, because the last one offers the reload without conditions. Removing
  // that entry would break the `!`.
  return groups.map((deeds) => deeds.filter(({ offered }) => offered)).find(({ length }) => length)!
}
