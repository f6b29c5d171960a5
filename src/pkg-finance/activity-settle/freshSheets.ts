import { Outdated } from '@/components/useAction.ts'
import { round2 } from '@/services/format/number.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { readSheet } from '../books/readSheet.ts'
import {
  isCancelledSettle,
  settleOutstanding,
  settleUninvoicedAmount,
  type ActivitySettle,
} from '../books/settleSheets.ts'
import type { Settlement } from './useSettlement.ts'

/** What came in counts, too: above the full amount nothing more is left, however often the same money is registered. */
const standOf = (sheet: ActivitySettle) =>
  [
    settleOutstanding(sheet),
    settleUninvoicedAmount(sheet),
    isCancelledSettle(sheet),
    round2(sheet.arrivePrice),
    round2(sheet.arriveInvoice),
  ].join()

/**
 * Right before money or an invoice is registered, or a sheet goes: the books are open, and what is left on the sheets
 * is what the user saw. `action` as in `useBooksLock`
 */
export async function refuseOutdated(
  { page, lock }: Settlement,
  action: string,
  seen: readonly ActivitySettle[],
) {
  await lock.guard(action)
  const { values, failed } = await sixAtATime(seen, ({ id }) => readSheet(id, page.at))
  if (failed[0]) throw failed[0].error
  if (!values.every((now, n) => standOf(now) === standOf(seen[n]!)))
    throw new Outdated('结算单已有变动，请核对后再操作')
}
