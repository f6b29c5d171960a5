const ORDINARY = '普通发票'
const COMPANY = '企业/事业单位'

export const invoiceNatureOptions = [ORDINARY, '增值税专用发票'].map((value) => ({ value, label: value }))
export const invoiceTitleTypeOptions = [COMPANY, '个人/非企业单位'].map((value) => ({ value, label: value }))

/** A special VAT invoice, in whatever words */
export const isSpecialInvoiceNature = (nature: string) => nature.includes('专')
export const isPersonalTitleType = (type: string) => type.includes('个人')

/** An invoice's kind, and whose title stands on it */
export interface InvoiceChoice {
  invoiceNature: string
  invoiceType: string
}

export const usualInvoice: InvoiceChoice = { invoiceNature: ORDINARY, invoiceType: COMPANY }

/** A person gets no special VAT invoice: the other choice gives way to the one just made. */
export function chooseInvoice(now: InvoiceChoice, made: Partial<InvoiceChoice>): InvoiceChoice {
  const choice = { ...now, ...made }
  if (isSpecialInvoiceNature(made.invoiceNature ?? '')) choice.invoiceType = COMPANY
  if (isPersonalTitleType(made.invoiceType ?? '')) choice.invoiceNature = ORDINARY
  return choice
}
