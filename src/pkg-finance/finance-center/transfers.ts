/*
 * Turns rows of advanced or held money into transfers, works out how far they have come, and
 * carries them through the edit form to the body that is saved. A transfer has two legs of the
 * same price: `buyPriceStatus` and `buyArrivePrice` follow what is paid out, `priceStatus` and
 * `arrivePrice` what comes in. Amounts and status labels are derived from these on each call and
 * not stored. For editing, the path is toTransferForm, transferFault, transferBody; transferClash
 * compares the transfer as it was seen with the one there is now.
 */
import { isSame } from '@/components/formMerge.ts'
import { splitDateTime } from '@/services/format/date.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { readYuan, round2 } from '@/services/format/number.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import { COST, INCOME, SETTLED, figuresOf, idsOf } from '../books/settleSheets.ts'

/** Money advanced for a counterparty, or held for it (往来款), until as much has moved back */
export const toTransfer = (row: Row) => ({
  ...idsOf(row, 'id', 'transformUnitId', 'priceBankId', 'activityId'),
  ...textsOf(row, 'appid', 'name', 'transformUnitName', 'priceBankName', 'activityName', 'activityCode'),
  ...textsOf(row, 'transformDate', 'remarks', 'createOn'),
  /** `arrivePrice`: received so far; `buyArrivePrice`: paid so far */
  ...figuresOf(row, 'type', 'price', 'arrivePrice', 'buyArrivePrice'),
  ...figuresOf(row, 'priceStatus', 'buyPriceStatus'),
})
export type PriceTransform = ReturnType<typeof toTransfer>

/** Which way the money moves first */
export const transferTypeLabel = (type: number) => (type === INCOME ? '收入暂存' : '支出垫付')

// ---------- How far it has come ----------

type Moved = Pick<PriceTransform, 'price' | 'arrivePrice' | 'buyArrivePrice'>

/** What is open counts both ways: out and back. */
export function transformAmounts({ price, arrivePrice, buyArrivePrice }: Moved) {
  // Held at 0, so a leg that moved more than the price leaves nothing open instead of a negative
  // amount that would shrink the other leg's.
  const least0 = (yuan: number) => Math.max(0, round2(yuan))
  // The order pairs `buyArrivePrice` with paidOut and `arrivePrice` with receivedIn; the cast
  // hides a mix-up from the type checker.
  const [total, paidOut, receivedIn] = [price, buyArrivePrice, arrivePrice].map(least0) as [
    number,
    number,
    number,
  ]
  // With a price of 1000, all of it paid out and 400 back, 0 is unpaid and 600 unreceived, so 600
  // is pending. Before anything moves, 2000 is pending: both legs in full.
  const [unpaidOut, unreceivedIn] = [least0(total - paidOut), least0(total - receivedIn)]
  return {
    total,
    paidOut,
    receivedIn,
    unpaidOut,
    unreceivedIn,
    pendingTotal: round2(unpaidOut + unreceivedIn),
  }
}

type States = Pick<PriceTransform, 'priceStatus' | 'buyPriceStatus'>
export const isTransformSettled = ({ priceStatus, buyPriceStatus }: States) =>
  priceStatus === SETTLED && buyPriceStatus === SETTLED
/**
 * A status of 0 on both legs, which is how transferBody starts a new transfer.
 */
export const isUntouched = ({ priceStatus, buyPriceStatus }: States) => !priceStatus && !buyPriceStatus

/**
 * The order of the checks matters: once "both settled" is ruled out, a settled paying leg means
 * that the money still has to come back.
 */
export function transformSettleStatus(transfer: States): Lamp {
  if (isTransformSettled(transfer)) return { label: '已完全结清', tone: 'ok' }
  if (isUntouched(transfer)) return { label: '待收付', tone: 'warn' }
  if (transfer.buyPriceStatus === SETTLED) return { label: '待收回款', tone: 'danger' }
  // Here the paying leg is still open. If the receiving one is settled, paying out is what
  // remains; otherwise at least one leg has begun and neither is done.
  return { label: transfer.priceStatus === SETTLED ? '待出账付' : '部分核销', tone: 'info' }
}

/**
 * `status` is the position in the list below, so entries can't be reordered: 1 gives 部分付款, or 部分收款
 * with `receives`. The last three read the same both ways, and a number outside 0 to 5 gives 处理中.
 */
export function transformPayStateLabel(status: number, receives = false): string {
  const move = receives ? '收款' : '付款'
  const states = [`未${move}`, `部分${move}`, `全部${move}`, '已取消', '部分退款', '全部退款']
  return states[status] ?? '处理中'
}

export const HAS_MOVED = '往来款已有变动，请核对后再操作'
/** What a form says when a colleague was faster */
export const transferClash = (_form: unknown, seen: PriceTransform, now: PriceTransform) =>
  isSame(seen, now) ? '' : HAS_MOVED

// ---------- Form ----------

export interface TransferForm {
  name: string
  /**
   * INCOME or COST: toTransferForm turns whatever isn't INCOME into COST, also for a new transfer.
   */
  type: number
  priceText: string
  transformUnitId: string
  activityId: string
  priceBankId: string
  /**
   * Written with dashes in the form, while transferBody sends slashes.
   */
  transformDate: string
  remarks: string
}

/** "2026-05-12" */
export const formatTransformDate = (text: string) =>
  splitDateTime(text).date || text.trim().slice(0, 10).replaceAll('/', '-')

export const toTransferForm = (transfer?: PriceTransform): TransferForm => ({
  name: transfer?.name ?? '',
  type: transfer?.type === INCOME ? INCOME : COST,
  priceText: transfer ? String(transfer.price) : '',
  transformUnitId: transfer?.transformUnitId ?? '',
  activityId: transfer?.activityId ?? '',
  priceBankId: transfer?.priceBankId ?? '',
  transformDate: formatTransformDate(transfer?.transformDate ?? ''),
  remarks: transfer?.remarks ?? '',
})

/**
 * Gives the first fault, or '' if there is none.
 */
export function transferFault({ transformUnitId, priceText }: TransferForm): string {
  if (!transformUnitId) return '请选择往来单位'
  const price = readYuan(priceText)
  // Negated on purpose of NaN, which is neither above 0 nor below it: `price <= 0` would let it
  // through.
  if (!(price > 0)) return '请输入大于 0 的往来金额'
  return price > 999_999_999 ? '往来金额超出合理范围' : ''
}

/** What is saved of a form, but for the token. A new transfer begins with nothing moved. */
export function transferBody(form: TransferForm, id: string, appid: string) {
  // For an update, null names a bank, activity or date that was emptied, so that it is cleared and
  // not kept. A new transfer has nothing to clear.
  const none = id ? null : undefined // an update keeps what it doesn't name
  // The moved amounts and states are set to 0 for a new transfer and left out of an update, so
  // editing a name doesn't wipe what was paid or received. A blank name gets a default by type,
  // and "2026-05-12" leaves as "2026/05/12".
  return {
    ...(id ? { id } : { priceStatus: 0, buyPriceStatus: 0, arrivePrice: 0, buyArrivePrice: 0 }),
    name: form.name.trim() || (form.type ? '往来收款登记' : '往来付款登记'),
    price: readYuan(form.priceText),
    type: form.type,
    transformUnitId: form.transformUnitId,
    activityId: form.activityId || none,
    priceBankId: form.priceBankId || none,
    transformDate: formatTransformDate(form.transformDate).replaceAll('-', '/') || none,
    remarks: form.remarks.trim(),
    appid: appid || undefined,
  }
}

/** What was paid or received: `price` below 0 was paid */
export const toTransferLog = (row: Row) => ({
  ...idsOf(row, 'id'),
  ...textsOf(row, 'priceBankName', 'payTime', 'remarks'),
  ...figuresOf(row, 'price'),
})
