/*
 * Edits one invoice request and offers companies from the library while its name is typed. `open`
 * clears what the last request left behind, then the form loads the record through the caller's
 * `search`. Typing leads through a delay to `suggest`, and `take` puts a chosen company into the
 * form. Saving, locking and reloading belong to the caller.
 */
import { onBeforeUnmount, reactive, ref, shallowRef, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { findInvoiceByInvoiceName } from '@/services/api/invoices.ts'
import { showHostToast, toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { findById } from './findById.ts'
import {
  clash,
  inWhoseName,
  takeTitle,
  toRequestForm,
  want,
  type CompanyField,
  type InvoiceRequestForm,
} from './invoiceForm.ts'
import { toTitle, type InvoiceRequest, type InvoiceTitle } from './invoices.ts'

/**
 * Milliseconds without another keystroke before the library is asked.
 */
const TYPING = 350

interface Options {
  title: string
  search: (text: string) => Promise<InvoiceRequest[]>
  ask?: (form: InvoiceRequestForm, sent: InvoiceRequest) => HostModalOptions | undefined
  save: (form: InvoiceRequestForm, sent: InvoiceRequest) => Promise<void>
  lock: Ref<boolean>
  reload: () => unknown
}

/** What is to stand on one invoice, corrected by staff, with companies out of the library of titles. */
export function useInvoiceRequest(page: PageState, { title, search, ask, save, ...write }: Options) {
  // `open` must set this before the form opens, since `load` takes its search texts from it.
  let shown: InvoiceRequest
  const form = useRecordForm({
    ...write,
    name: '开票资料',
    load: (id) => findById(id, [shown.orderSn, shown.mobile, shown.contact, shown.invoiceName], search),
    toForm: (sent) => toRequestForm(sent!),
    clash,
    together: [inWhoseName],
    // A title is demanded only when an invoice is wanted, and blanks alone don't count as one.
    wrong: ({ isInvoice, invoiceName }) => (isInvoice && !invoiceName.trim() ? '请填写发票抬头' : ''),
    ask: (): HostModalOptions | undefined => ask?.(form.value!, form.sent!),
    save: (value, sent) => save(value, sent!),
  })

  function open(request: InvoiceRequest) {
    forget()
    typed.clear()
    company = undefined
    shown = request
    form.open(request.id)
  }

  // ---------- Companies out of the library ----------

  const latest = useLatest()
  const suggestions = shallowRef<InvoiceTitle[]>([])
  const looking = ref(false)
  /** Details that staff have typed themselves, and whose the others are */
  const typed = new Set<string>()
  // The name that the form's company details belong to. It is unset until the name is first typed
  // over or a company is taken.
  let company: string | undefined
  let typing: ReturnType<typeof setTimeout> | undefined

  // Ends a lookup at any stage: still waiting, under way or already shown. `looking` is reset here
  // because a dropped lookup returns from `suggest` without doing so.
  function forget() {
    clearTimeout(typing)
    latest.drop()
    looking.value = false
    suggestions.value = []
  }
  onBeforeUnmount(forget)

  async function suggest(name: string, asked = false) {
    looking.value = true
    const outcome = await latest.run(() => findInvoiceByInvoiceName(name, page.at))
    // No outcome means a lookup that was dropped or overtaken, so `looking` and the suggestions
    // are left to whoever holds them now.
    if (!outcome) return
    looking.value = false
    suggestions.value = 'value' in outcome ? rowsOf(outcome.value.result).slice(0, 6).map(toTitle) : []
    // Only a lookup that staff asked for reports failure or an empty result; one started by typing
    // stays silent.
    if (asked && 'error' in outcome) sayFailure(outcome.error, '抬头库联想失败，请检查网络后重试')
    else if (asked && !suggestions.value.length) showHostToast('抬头库未匹配到相关单位', { tone: 'info' })
  }

  function wish(isInvoice: number) {
    want(form.value!, isInvoice)
    forget()
  }
  function typeName(name: string) {
    // Keeps the name from before the first keystroke: going from A to Ab to Abc leaves A, which
    // `take` passes on as `before`.
    company ??= form.value!.invoiceName
    form.value!.invoiceName = name
    const wanted = name.trim()
    forget()
    if (wanted.length > 1) typing = setTimeout(() => suggest(wanted), TYPING)
  }
  function lookUp() {
    const wanted = form.value!.invoiceName.trim()
    if (!wanted) return toastWarning('请先输入单位关键词再联想')
    // Stops the delayed lookup from typing, which would otherwise run a second time after this
    // one. Unlike typing, this path accepts a single character.
    forget()
    return suggest(wanted, true)
  }
  function typeDetail(name: CompanyField, text: string) {
    form.value![name] = text
    typed.add(name)
  }
  function take(title: InvoiceTitle) {
    takeTitle(form.value!, title, { before: company ?? form.value!.invoiceName, typed })
    company = title.invoiceName
    forget()
    toastSuccess('已从抬头库回填')
  }

  return reactive({ title, form, open, suggestions, looking, wish, typeName, typeDetail, lookUp, take })
}

export type InvoiceRequestEditor = ReturnType<typeof useInvoiceRequest>
