/*
 * Keeps one form with a row for each ticked sheet and registers all the invoices in one request.
 * Rows are made on opening and keyed by sheet id, while the sheets themselves are read anew
 * through `picked`, so the lines join typed values with current amounts. Asking notes which sheets
 * the user saw, and saving compares them before anything is sent.
 */
import { computed, reactive } from 'vue'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { batchInvoiceActivitySettles } from '@/services/api/settlement.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { formatDay } from '@/services/format/date.ts'
import { forPeople } from '@/services/format/words.ts'
import { ELECTRONIC, SPECIAL_INVOICE, type ActivitySettle } from '../books/settleSheets.ts'
import {
  batchFault,
  batchQuestion,
  batchRecords,
  summarizeBatchInvoice,
  toBatchRow,
  type BatchInvoiceRow,
  type BatchLine,
} from './batchInvoice.ts'
import { refuseOutdated } from './freshSheets.ts'
import type { Settlement } from './useSettlement.ts'

/** Invoices for all sheets that are ticked. `done`: they are registered */
export function useBatchInvoice(
  settlement: Settlement,
  picked: () => readonly ActivitySettle[],
  done: () => void,
) {
  const { page, ledger } = settlement
  /** What can be applied to all lines; but for the day it's remembered for the next batch */
  const common = reactive({
    invoiceType: SPECIAL_INVOICE,
    invoiceBillType: ELECTRONIC,
    taxRate: '6',
    payDate: '',
  })

  // The sheets as they are now: a colleague may invoice one while the form is open
  const linesOf = (rows: Record<string, BatchInvoiceRow>) =>
    picked().flatMap((sheet): BatchLine[] => (rows[sheet.id] ? [[sheet, rows[sheet.id]!]] : []))
  // May name `form` before it is declared, as a computed runs only once it is read.
  const lines = computed((): BatchLine[] => linesOf(form.value ?? {}))

  /** What the question spoke of */
  let seen: readonly ActivitySettle[]
  const form = useRecordForm({
    name: '批量发票',
    // A sheet ticked later has no row, and `linesOf` leaves it out.
    toForm: () => Object.fromEntries(picked().map((sheet) => [sheet.id, toBatchRow(sheet)])),
    wrong: (rows) => batchFault(linesOf(rows)),
    ask(): HostModalOptions {
      // Noted here and not in `save`, so that changes made while the question stands are noticed.
      seen = picked()
      return batchQuestion(lines.value)
    },
    async save(rows) {
      // Fixed before the first wait: ticks that change meanwhile don't alter the batch or its
      // verb.
      const sent = linesOf(rows)
      const { verb } = summarizeBatchInvoice(sent)
      // Has to come before the request; if it rejects, nothing is registered.
      await refuseOutdated(settlement, '批量发票登记', seen)
      const { msg } = await batchInvoiceActivitySettles(batchRecords(sent, common.payDate), page.at)
      toastSuccess((forPeople(msg) || `批量登记${verb}成功`).slice(0, 24))
      done()
    },
    closesUnsure: () => true,
    unsure: '上次登记结果未确认，请先核对开票进度。\n',
    failed: '批量登记发票失败',
    reload: () => ledger.reload({ quiet: true }),
  })

  function open() {
    // Set at each opening, or the batch would go out with an empty or an earlier day.
    common.payDate = formatDay()
    form.open()
  }
  // Overwrites what was typed in single rows. For an ordinary invoice the rows keep their rate, as
  // spreading `false` into them adds nothing. The day isn't copied: it's sent once for the whole
  // batch.
  function applyToAll() {
    const { invoiceType, invoiceBillType, taxRate } = common
    for (const row of Object.values(form.value ?? {}))
      Object.assign(row, { invoiceType, invoiceBillType }, invoiceType === SPECIAL_INVOICE && { taxRate })
    toastSuccess('已应用到全部已选结算单')
  }

  return reactive({
    form,
    lines,
    sum: computed(() => summarizeBatchInvoice(lines.value)),
    common,
    open,
    applyToAll,
  })
}
