import { CANCELLED, UNPAID } from './labels.ts'
import { toNumberOr } from './number.ts'
import type { Row } from './record.ts'

/** What was paid for an order; what it costs, as long as nobody has paid. Some cost something, and were free for their guest. */
export function paidOrDue({ status, payAmount, totalAmount }: Row): number {
  const isOpen = Number(status) === UNPAID || (Number(status) === CANCELLED && !toNumberOr(payAmount, 0))
  return toNumberOr(isOpen ? (totalAmount ?? payAmount) : (payAmount ?? totalAmount), 0)
}
