/*
 * Turns the deeds open to an order into calls: of works out which ones the rights allow, run opens
 * the matching decision, and choose shows a sheet with the dossier, contact and invoice entries
 * and the remaining deeds. Deeds picked in the sheet go through run as well, so both ways end in
 * the same decisions. No state is held here.
 */
import { copyText } from '@/services/clipboard.ts'
import { chooseDeed } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import { isOne } from '@/services/format/record.ts'
import { callPhone } from '@/services/otherApps.ts'
import type { ApplyOrder } from '../apply-orders/applyOrders.ts'
import type { OrderDecisions } from '../apply-orders/useOrderDecisions.ts'
import { orderDeeds, type Deed } from './orderDeeds.ts'
import { orderDossierCue } from './orderFacts.ts'

/** What the keys of an order do. */
export function useOrderDeeds(
  decisions: OrderDecisions,
  rights: { order: boolean; refund: boolean },
  openOrder: (order: ApplyOrder) => void,
) {
  const of = (order: ApplyOrder) => orderDeeds(order, rights)

  // The last branch takes all other keys and passes the key on, so a key newly added to Deed lands
  // in the order review unless it gets a branch of its own.
  function run(key: Deed['key'], order: ApplyOrder) {
    if (key === 'refund') decisions.openRefund(order)
    else if (key === 'refundBatch') decisions.openBatchRefund(order)
    else if (key === 'refuse') decisions.openRefundRejection(order)
    else decisions.openOrderReview(order, key)
  }

  /** All that can be done with an order, but for what its row offers */
  async function choose(order: ApplyOrder) {
    const { contact, username, orderSn, mobile, invoiceName, invoiceCode } = order
    // Without a tax code, the trim removes the space left at the end.
    const copyInvoice = () =>
      copyText(`${invoiceName} ${invoiceCode}`.trim(), invoiceCode ? '抬头与税号已复制' : '发票抬头已复制')
    // An entry whose condition fails stays in the array as false. The invoice entry also appears
    // when an invoice was asked for without a name, but disabled. Deeds that have waits set are
    // left out.
    const actions = [
      {
        label: '查看完整档案',
        desc: orderDossierCue(order),
        icon: 'file' as const,
        run: () => openOrder(order),
      },
      !!mobile && { label: '拨打', desc: mobile, icon: 'phone' as const, run: () => callPhone(mobile) },
      !!mobile && {
        label: '复制手机',
        icon: 'copy' as const,
        run: () => copyText(mobile, '手机号已复制'),
      },
      (!!invoiceName || isOne(order.row.isInvoice)) && {
        label: '复制发票抬头',
        icon: 'receipt' as const,
        disabled: !invoiceName,
        run: copyInvoice,
        desc: invoiceName ? joined(invoiceName, invoiceCode) : '已申请开票（待补填抬头）',
      },
      ...of(order)
        .filter(({ waits }) => !waits)
        .map(({ key, label }) => ({
          label,
          icon: 'wallet' as const,
          danger: true,
          run: () => run(key, order),
        })),
    ]
    await chooseDeed({ title: contact || username || '参会人', subtitle: orderSn, actions })
  }

  return { of, run, choose }
}
