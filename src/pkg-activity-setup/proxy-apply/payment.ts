import { PAID, paidWord, unpaidWord } from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'

/** How a registration was paid, as staff record it */
export const proxyOrderStatusOptions = [
  { value: 1, label: `${paidWord} / 已确认` },
  { value: 0, label: unpaidWord },
]
export const proxyPaySources = [
  { value: 2, label: '对公 / 银行转账' },
  { value: 3, label: '现场 / 线下已收' },
  { value: 0, label: '微信支付' },
  { value: 1, label: '支付宝' },
]

export const newPayment = () => ({
  status: PAID,
  source: 2,
  payTransaction: '',
  remarks: '',
  /** The voucher's address: one at most */
  credit: [] as string[],
  /** One that hasn't got through */
  unsent: [] as File[],
})
export type Payment = ReturnType<typeof newPayment>

/** Who has just taken as much as the key said is told that it costs something else by now. */
export const priceNote = (shown: number, now: number) =>
  shown === now ? '' : `票价刚有变动，原为 ${yuan(shown)}`
export const unsentNote = ({ unsent }: Payment) => (unsent.length ? '付款凭证尚未上传，不会随报名提交' : '')

export const paymentBody = ({ status, source, payTransaction, credit, remarks }: Payment) => ({
  status,
  source,
  payTransaction: payTransaction.trim(),
  credit: credit[0] ?? '',
  remarks: remarks.trim(),
})
