import { clashFrom, newsOf } from '@/components/formMerge.ts'
import { invoiceStates } from '@/services/format/invoice.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import {
  chooseInvoice,
  invoiceTitleTypeOptions,
  isPersonalTitleType,
  isSpecialInvoiceNature,
  usualInvoice,
  type InvoiceChoice,
} from '@/services/tables/invoiceTitles.ts'
import { needsInvoice, titleAndTaxNo, toRequest, type InvoiceRequest, type InvoiceTitle } from './invoices.ts'

export type InvoiceRequestForm = ReturnType<typeof toRequestForm>

const special = ['invoiceAddress', 'invoiceMobile', 'invoiceBank', 'invoiceAccount'] as const
const ofCompany = ['invoiceCode', ...special] as const
export type CompanyField = (typeof ofCompany)[number]

const [company, person] = invoiceTitleTypeOptions.map(({ value }) => value) as [string, string]
const spellings: Record<string, string> = {
  '': company,
  企业单位: company,
  企事业单位: company,
  '个人/非企业': person,
  '个人/非企事业单位': person,
  个人: person,
}

export const toRequestForm = (sent: InvoiceRequest) => ({
  ...textsOf(sent, 'invoiceName', 'invoiceContent', 'contact', 'mobile', 'invoiceRemark', ...ofCompany),
  isInvoice: Number(needsInvoice(sent)),
  invoiceNature: sent.invoiceNature || usualInvoice.invoiceNature,
  invoiceType: spellings[sent.invoiceType] ?? sent.invoiceType,
})

/** One company's, as a whole: a title with another's tax number would be worse than none */
export const inWhoseName = ['isInvoice', 'invoiceType', 'invoiceName', ...ofCompany] as const

/** Somebody else has changed in whose name it is written, or the remark, while it was changed here, too */
export function clash(form: InvoiceRequestForm, seen: InvoiceRequest, now: InvoiceRequest) {
  const [mine, before, theirs] = [form, toRequestForm(seen), toRequestForm(now)].map((one) =>
    JSON.stringify(inWhoseName.map((name) => one[name])),
  )
  const isOther = before !== theirs && mine !== theirs
  const name = needsInvoice(now) ? titleAndTaxNo(now) || '未填写发票抬头' : invoiceStates.unwanted.label
  return clashFrom(
    isOther ? `开票资料已有变动，现为「${name}」` : '',
    newsOf('备注信息', form.invoiceRemark, seen.invoiceRemark, now.invoiceRemark),
  )
}

const clear = (form: InvoiceRequestForm, ...names: (keyof InvoiceRequestForm)[]) =>
  void Object.assign(form, Object.fromEntries(names.map((name) => [name, ''])))

/** Whoever wants none has no title either. */
export function want(form: InvoiceRequestForm, isInvoice: number) {
  form.isInvoice = isInvoice
  if (!isInvoice) clear(form, 'invoiceNature', 'invoiceType', 'invoiceName', 'invoiceContent', ...ofCompany)
  else if (!form.invoiceNature) Object.assign(form, usualInvoice)
}

export function choose(form: InvoiceRequestForm, made: Partial<InvoiceChoice>) {
  const { invoiceNature, invoiceType } = chooseInvoice(form, made)
  Object.assign(form, { invoiceNature, invoiceType })
  if (made.invoiceType === person) clear(form, 'invoiceCode')
  if (made.invoiceType === person || made.invoiceNature === usualInvoice.invoiceNature)
    clear(form, ...special)
}

export const wantsTaxNo = ({ invoiceType }: InvoiceChoice) => !isPersonalTitleType(invoiceType)
export const wantsBank = (choice: InvoiceChoice) =>
  wantsTaxNo(choice) && isSpecialInvoiceNature(choice.invoiceNature)

/**
 * A company out of the library. `before`: whose details stand in the form. They go with it, or one company's invoice would
 * name another's bank account; what was typed since stays.
 */
export function takeTitle(
  form: InvoiceRequestForm,
  title: InvoiceTitle,
  { before, typed }: { before: string; typed: Set<string> },
) {
  if (title.invoiceName !== before) clear(form, ...ofCompany.filter((name) => !typed.has(name)))
  for (const name of ofCompany.filter((one) => title[one])) {
    form[name] = title[name]
    typed.delete(name)
  }
  form.invoiceName = title.invoiceName
  if (title.invoiceCode) form.invoiceType = company
}

/** The form as it's sent: nothing that its kind of invoice doesn't name */
export function toBody(form: InvoiceRequestForm) {
  const isWanted = !!form.isInvoice
  const isCompany = isWanted && wantsTaxNo(form)
  const isSpecial = isWanted && wantsBank(form)
  const when = (named: boolean, text: string) => (named ? text.trim() : '')
  return {
    isInvoice: form.isInvoice,
    invoiceNature: when(isWanted, isCompany ? form.invoiceNature : usualInvoice.invoiceNature),
    invoiceType: when(isWanted, form.invoiceType),
    invoiceName: when(isWanted, form.invoiceName),
    invoiceCode: when(isCompany, form.invoiceCode),
    invoiceContent: when(isWanted, form.invoiceContent),
    contact: form.contact.trim(),
    mobile: form.mobile.trim(),
    invoiceAddress: when(isSpecial, form.invoiceAddress),
    invoiceMobile: when(isSpecial, form.invoiceMobile),
    invoiceBank: when(isSpecial, form.invoiceBank),
    invoiceAccount: when(isSpecial, form.invoiceAccount),
    invoiceRemark: form.invoiceRemark.trim(),
  }
}

/**
 * What differs from a registration as it was sent: the pool's details are new to it. An attendee never loses their own name
 * and number.
 */
export function changesIn(
  form: InvoiceRequestForm,
  { row }: InvoiceRequest,
): Partial<ReturnType<typeof toBody>> {
  const was: Row = { ...toRequest(row), isInvoice: Number(row.isInvoice) }
  const differing = Object.entries(toBody(form)).filter(
    ([name, value]) => value !== was[name] && (value !== '' || !['contact', 'mobile'].includes(name)),
  )
  return Object.fromEntries(differing)
}
