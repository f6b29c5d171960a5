/*
 * Keeps one opened settlement sheet with its payment and invoice logs, and registers money on it.
 * The id picks the line in the ledger and is what the record and both logs are loaded by; sheet
 * merges line and record and feeds the forms. For a payment, an invoice or a removal, ask stores
 * the sheet in seen, and the save then checks that same sheet for changes before it sends. The
 * three forms and the removal share one lock.
 */
import { computed, reactive, ref, watch } from 'vue'
import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import {
  deleteActivitySettles,
  invoiceActivitySettle,
  listSettleInvoiceLogs,
  listSettlePriceLogs,
  onlyUpdateActivitySettle,
  payActivitySettle,
} from '@/services/api/settlement.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { readYuan } from '@/services/format/number.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { readSheet } from '../books/readSheet.ts'
import { toInvoiceLog, toPriceLog, type ActivitySettle } from '../books/settleSheets.ts'
import { refuseOutdated } from './freshSheets.ts'
import { settleCardTitle } from './ledger.ts'
import {
  invoiceBody,
  invoiceFault,
  invoiceQuestion,
  invoiceVerb,
  makeInvoice,
  makePayment,
  paymentBody,
  paymentFault,
  paymentQuestion,
  payVerb,
  type InvoiceForm,
  type PaymentForm,
} from './registrations.ts'
import type { useSettleOptions } from './useSettleOptions.ts'
import type { Settlement } from './useSettlement.ts'

/** One sheet that is opened: what was settled and invoiced on it, and what is registered now */
export function useSettleSheet(settlement: Settlement, { banks }: ReturnType<typeof useSettleOptions>) {
  const { page, ledger } = settlement
  const id = ref('')
  const tab = ref<'price' | 'invoice'>('price')
  // A function, because the accounts may arrive after setup.
  const accounts = () => banks.value ?? []

  // ---------- What is known of it ----------

  const record = useLoad(
    (asked) => readSheet(asked, page.at),
    () => id.value,
  )
  // The rows come under result or data; data is used only if result is null or undefined.
  const logsOf = <Log>(read: typeof listSettlePriceLogs, toLog: (row: Row) => Log) =>
    useLoad(
      async (asked) => {
        const { result, data } = await read(asked, page.at)
        return rowsOf(result ?? data).map(toLog)
      },
      () => id.value,
    )
  const payments = logsOf(listSettlePriceLogs, toPriceLog)
  const invoices = logsOf(listSettleInvoiceLogs, toInvoiceLog)

  // Without a line in the ledger there is no sheet, even if its record has loaded. While the
  // record is missing or stale, the line alone serves.
  const sheet = computed((): ActivitySettle | undefined => {
    const line = ledger.value?.sheets.find((one) => one.id === id.value)
    const now = record.stale ? undefined : record.value
    if (!line || !now) return line
    // Names that the fresh record lacks are taken from the line. The field "name" itself isn't
    // among them, since the ending is matched with a capital N.
    const named = Object.entries(line).filter(([field]) => field.endsWith('Name') && !now[field as 'name'])
    const bank = accounts().find((one) => one.id === now.priceBankId)
    // The line may still carry the name of a former account, so the one looked up by the fresh id
    // goes first. It's spread last to win over the names from the line.
    const priceBankName = now.priceBankName || bank?.name || line.priceBankName
    return { ...now, ...Object.fromEntries(named), priceBankName }
  })

  const parts = [record, payments, invoices]
  const load = () => Promise.all(parts.map((part) => part.reload({ quiet: true })))
  // The ledger is included because sheet takes its line from there.
  const reload = () => Promise.all([load(), ledger.reload({ quiet: true })])

  function open(one: ActivitySettle) {
    // What was written for another sheet, which a colleague has deleted meanwhile, isn't for this one
    for (const form of [payment, invoice, clientPaid]) form.close()
    // Set before load is called, since the record and both logs take their id from here.
    id.value = one.id
    tab.value = 'price'
    parts.forEach((part) => part.clear()) // opened again, it may have been edited since
    // Not waited for: the ledger's line shows in the meantime.
    void load()
  }
  const close = () => void (id.value = '')

  // ---------- What is registered ----------

  const lock = ref(false)
  /** What a question spoke of */
  let seen: ActivitySettle
  const common = {
    lock,
    reload,
    closesUnsure: () => true,
    unsure: '上次登记结果未确认，请先核对流水。\n',
  }

  const payment = useRecordForm({
    ...common,
    name: '收付款登记',
    failed: '登记收付款失败',
    // Needs an opened sheet, as the proposed amount and account come from it.
    toForm: () => makePayment(sheet.value!, accounts()),
    wrong: (form: PaymentForm) => paymentFault(form, accounts(), sheet.value),
    ask(): HostModalOptions {
      seen = sheet.value!
      return paymentQuestion(payment.value!, seen, accounts())
    },
    // Works from seen and not from sheet.value, which a reload may replace between the question
    // and the request. What is sent is thus what the question spoke of.
    async save(form) {
      await refuseOutdated(settlement, '登记收付款', [seen])
      await payActivitySettle(paymentBody(form, seen), page.at)
      toastSuccess(`${payVerb(seen)}成功`)
      // Turns to the log in which the new entry will appear.
      tab.value = 'price'
    },
  })

  const invoice = useRecordForm({
    ...common,
    name: '发票登记',
    failed: '登记发票失败',
    toForm: () => makeInvoice(sheet.value!),
    wrong: (form: InvoiceForm) => invoiceFault(form, sheet.value),
    ask(): HostModalOptions {
      seen = sheet.value!
      return invoiceQuestion(invoice.value!, seen)
    },
    async save(form) {
      // Has to come before the request: if it throws, no invoice is registered.
      await refuseOutdated(settlement, '登记发票', [seen])
      await invoiceActivitySettle(invoiceBody(form, seen), page.at)
      toastSuccess(`${invoiceVerb(seen)}成功`)
      tab.value = 'invoice'
    },
  })

  /** A colleague may have registered the same money: an amount that nobody typed over is still what is left. */
  const follow = (
    form: { value?: { price: string }; fill: (fields: { price: string }) => void },
    proposed: (from: ActivitySettle) => string,
  ) =>
    watch(
      () => sheet.value && proposed(sheet.value),
      (now, before) => {
        // With 1000 left and 300 paid by a colleague, the proposal falls to 700. A field that
        // still holds the old proposal follows; one where 500 was typed keeps it. Once the sheet
        // is gone there is no proposal and nothing is filled in.
        if (now !== undefined && form.value?.price === before) form.fill({ price: now })
      },
    )
  follow(payment, (from) => makePayment(from, accounts()).price)
  follow(invoice, (from) => makeInvoice(from).price)

  const once = useRequestId(() => createRepeatToken(page.at), '获取提交令牌失败，请重试')
  const clientPaid = useRecordForm({
    name: '客户付金额',
    lock,
    reload,
    load: (asked) => readSheet(asked, page.at),
    toForm: (sent?: ActivitySettle) => ({ clientPrice: String(sent?.clientPrice ?? 0) }),
    // Zero is allowed. Asking for >= 0 instead of refusing < 0 also turns down NaN, which fails
    // both comparisons.
    wrong: ({ clientPrice }) => (readYuan(clientPrice) >= 0 ? '' : '请输入大于等于 0 的客户付金额'),
    clash: (typed, seen, now) =>
      clashFrom(newsOfYuan('客户付金额', typed.clientPrice, seen.clientPrice, now.clientPrice)),
    async save({ clientPrice }, sent) {
      // This is the conference's lock; the plain name lock means the local busy flag here.
      await settlement.lock.guard('修改客户付金额')
      const body = { id: sent!.id, activityId: page.activityId, clientPrice: readYuan(clientPrice) }
      await once(body, (repeatToken) => onlyUpdateActivitySettle({ repeatToken, ...body }, page.at))
      toastSuccess('客户付金额已更新')
    },
  })

  const remove = useAction(
    async () => {
      // Relies on ask having set seen first.
      await refuseOutdated(settlement, '删除结算单', [seen])
      await deleteActivitySettles([seen.id], page.at)
      toastSuccess('结算单已删除')
      // Reached only after the deletion went through, so a failed one leaves the sheet open.
      close()
    },
    {
      ask() {
        seen = sheet.value!
        return {
          title: '确认删除结算单',
          content: `删除「${settleCardTitle(seen)}」将同步回滚该单关联的收付款及开票流水，操作不可撤销，确定继续？`,
          tone: 'danger',
        }
      },
      failed: '删除结算单失败',
      lock,
      reload,
    },
  )

  return reactive({
    sheet,
    tab,
    payments,
    invoices,
    open,
    close,
    payment,
    invoice,
    clientPaid,
    remove,
    busy: lock,
  })
}
