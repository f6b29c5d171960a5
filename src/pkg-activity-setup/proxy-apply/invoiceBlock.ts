/*
 * Holds what is typed about an invoice and turns it into three things: a complaint about what is
 * missing, a line for the confirmation question, and the fields of the request. Both the single
 * and the team registration use it, differing in the wording picked by `whose`. With `isWanted`
 * off all three come out empty, so details typed earlier may stay in the block without being
 * checked or sent.
 */
import {
  isPersonalTitleType,
  isSpecialInvoiceNature,
  usualInvoice,
  type InvoiceChoice,
} from '@/services/tables/invoiceTitles.ts'
import { trimmed } from './registrationForm.ts'

/** What an invoice names. The bank's details stand on special ones alone. */
export const newInvoice = () => ({
  isWanted: false,
  ...usualInvoice,
  invoiceName: '',
  invoiceCode: '',
  invoiceContent: '会议费',
  invoiceRemark: '',
  invoiceAddress: '',
  invoiceMobile: '',
  invoiceBank: '',
  invoiceAccount: '',
})
export type InvoiceBlock = ReturnType<typeof newInvoice>

/**
 * A personal title goes without a tax number, except on a special invoice, where the nature
 * outweighs the title.
 */
export const asksTaxNo = ({ invoiceNature, invoiceType }: InvoiceChoice) =>
  !isPersonalTitleType(invoiceType) || isSpecialInvoiceNature(invoiceNature)

export const bankFields = [
  { name: 'invoiceAddress', label: '注册地址', hint: '企业注册地址' },
  { name: 'invoiceMobile', label: '注册电话', hint: '企业注册电话' },
  { name: 'invoiceBank', label: '开户银行', hint: '企业开户行' },
  { name: 'invoiceAccount', label: '银行账号', hint: '企业银行账号' },
] as const

const words = {
  single: {
    title: '已开启开票，请填写发票抬头',
    taxNo: '企业/专票请填写纳税人识别号',
    bank: '增值税专用发票请填写',
  },
  team: {
    title: '已开启统一发票，请填写发票抬头',
    taxNo: '已开启统一发票，企业或专票请填写纳税人识别号',
    bank: '团报增值税专用发票必须填写',
  },
}

/** What is missing, in words */
export function invoiceFault(invoice: InvoiceBlock, whose: keyof typeof words): string {
  if (!invoice.isWanted) return ''
  const { title, taxNo, bank } = words[whose]
  if (!invoice.invoiceName.trim()) return title
  if (asksTaxNo(invoice) && !invoice.invoiceCode.trim()) return taxNo
  // False for an ordinary invoice, undefined when all four are filled, else the first blank one in
  // the order of `bankFields`; its label completes the sentence, as in 增值税专用发票请填写开户银行.
  const missing =
    isSpecialInvoiceNature(invoice.invoiceNature) && bankFields.find(({ name }) => !invoice[name].trim())
  return missing ? bank + missing.label : ''
}

/** For the question: the block stays filled in for the next one. */
export const invoiceNote = ({ isWanted, invoiceName }: InvoiceBlock) =>
  isWanted ? `开票：${invoiceName.trim()}` : ''

/**
 * `isWanted` is taken out because each request sends it under a name of its own.
 */
export const invoiceBody = ({ isWanted, ...invoice }: InvoiceBlock) => (isWanted ? trimmed(invoice) : {})
