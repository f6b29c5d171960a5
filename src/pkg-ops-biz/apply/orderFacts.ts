/*
 * Condenses an order into short lines: where the attendee belongs, and what the dossier holds
 * beyond the row. Missing parts drop out, and a fixed text stands in when nothing is left.
 */
import { joined } from '@/services/format/facts.ts'
import { INVOICE_ISSUED, invoiceStates } from '@/services/format/invoice.ts'
import { isOne } from '@/services/format/record.ts'
import type { ApplyOrder } from '../apply-orders/applyOrders.ts'

export const orderUnitLine = ({ unit, office, duties }: ApplyOrder) =>
  joined(unit, office, duties) || '未填写单位'

/** What else the dossier holds of an order */
export function orderMarks({ credit, remarks, row }: ApplyOrder): string[] {
  // An unmet condition leaves a falsy entry that the filter removes. An order with remarks and a
  // pickup gives 含接送站 and 有备注.
  return [
    credit && '含转账凭证',
    isOne(row.isInvoice) &&
      invoiceStates[Number(row.invoiceStatus) === INVOICE_ISSUED ? 'issued' : 'open'].label,
    (isOne(row.isPickup) || isOne(row.isDropoff)) && '含接送站',
    remarks && '有备注',
  ].filter((mark) => !!mark) as string[]
}

export const orderDossierCue = (order: ApplyOrder) =>
  joined(...orderMarks(order)) || '表单 Q&A · 发票 · 会务关联 · 审计流水'
