import { toNumberOr } from '@/services/format/number.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { FEE_WAIVED } from '../experts/expert.ts'
import { maskBankCard, maskIdCard } from '../experts/masks.ts'

/** What an expert is paid, and whether they may be: the dossier's own block, and the expert's record. */
export type GuestFeeView = ReturnType<typeof toFeeView>

/** "6222 **** 1234" and "尾号1234" give "1234". */
export function lastFourDigits(value: unknown): string {
  const text = textOf(value)
  const digits = text.replace(/\D/g, '')
  return digits.length < 4 ? text.replace(/^\*+/, '').trim().slice(-4) : digits.slice(-4)
}

export function toFeeView(block: Row, record?: Row) {
  const own = record ?? {}
  /** Of a code that never came: the first one, unless the record is missing */
  const none = record ? 0 : undefined
  /** Where the block has a field, it counts, empty or not */
  const given = (name: string) => block[name] ?? own[name]
  /** The record knows more of the person than the block */
  const kept = (name: string) => textOf(own[name]) || textOf(block[name])
  const bankCard = kept('bank')
  const bankLast4 = lastFourDigits(block.bankLast4) || lastFourDigits(bankCard)
  return {
    /** Without the expert's record, what is missing may only be unknown */
    whole: !!record,
    serviceFee: toNumberOr(given('serviceFee'), 0),
    grossFee: toNumberOr(given('grossFee'), undefined),
    taxAmount: toNumberOr(given('taxAmount'), undefined),
    netFee: toNumberOr(given('netFee') ?? own.afterTaxStandard, undefined),
    payStatus: toNumberOr(given('payStatus'), 0),
    payRemark: textOf(given('payRemark')),

    bankName: textOf(block.bankName ?? own.kaihuhang),
    bankCard,
    bankLast4,
    hasBankCard: block.hasBankCard === true || !!bankLast4,
    idCard: kept('idCard'),
    idCardType: kept('idCardType') || '身份证',
    idCardZheng: kept('idCardZheng'),
    idCardFan: kept('idCardFan'),
    idCardVerifyStatus: toNumberOr(own.idCardVerifyStatus ?? block.idCardVerifyStatus, none),
    idCardVerifyMsg: kept('idCardVerifyMsg'),

    isSigned: isOne(given('isServiceSign')),
    serviceSignTime: textOf(given('serviceSignTime')),
    signDocUrl: textOf(block.serviceSign ?? block.signPdfUrl ?? own.serviceSign ?? own.serviceFeePdfUrl),

    invoiceUrl: textOf(given('serviceFeeInvoice')),
    invoiceNo: kept('invoiceNo'),
    invoiceAmount: toNumberOr(own.invoiceAmount ?? block.invoiceAmount, undefined),
    invoiceBuyerName: kept('invoiceBuyerName'),
    invoiceBuyerTaxNo: kept('invoiceBuyerTaxNo'),
    invoiceVerifyStatus: toNumberOr(own.invoiceVerifyStatus ?? block.invoiceVerifyStatus, none),
    invoiceVerifyMsg: kept('invoiceVerifyMsg'),
  }
}

/** `plain`: whoever pays has to read it */
export function idCardText({ idCard, whole }: GuestFeeView, plain: boolean): string {
  if (!idCard && !whole) return '-'
  return plain && idCard ? idCard : maskIdCard(idCard)
}

export function bankCardText(fee: GuestFeeView, plain: boolean): string {
  const { bankCard, bankLast4, hasBankCard, whole } = fee
  if (bankCard) return plain ? bankCard : maskBankCard(bankCard)
  if (bankLast4) return plain ? `尾号 ${bankLast4}` : `**** **** **** ${bankLast4}`
  if (hasBankCard) return '已采集'
  return whole ? '未采集' : '-'
}

/** Why the fee can't be paid yet; the ledger of all experts has a check of its own. */
export function payoutBlockers(fee: GuestFeeView): string[] {
  if (fee.payStatus === FEE_WAIVED) return ['专家已放弃领取劳务费']
  if (!fee.whole) return ['完整资料未加载']
  const reasons: [unknown, string][] = [
    [!fee.isSigned, '未完成劳务费电子签字'],
    [!fee.hasBankCard, '未采集银行卡号'],
    [fee.idCardVerifyStatus === 2, '身份证AI核验异常待复核'],
  ]
  return reasons.flatMap(([is, reason]) => (is ? [reason] : []))
}
