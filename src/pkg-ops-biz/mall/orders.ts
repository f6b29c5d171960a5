/*
 * Turns raw order rows into the shape that the mall pages use, and answers questions about them:
 * what staff can do next, what to call an order or a log entry, and which order a scanned text
 * means. `toMallOrder` settles missing fields and fallbacks once. It also puts the status in
 * capitals, which `deedOf` relies on to find its entry.
 */
import { normalizeId } from '@/services/format/id.ts'
import { mallOrderStatusLabel, stateChoices } from '@/services/format/labels.ts'
import { isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** An order of the gift mall. Amounts are yuan, as they came. */
export type MallOrder = ReturnType<typeof toMallOrder>

type Amount = number | string | null | undefined

const toItem = (row: Row) => ({
  name: textOf(row.productName) || '伴手礼商品',
  sku: textOf(row.skuName),
  imageUrl: textOf(row.imageUrl),
  price: (row.unitPrice ?? row.totalAmount) as Amount,
  quantity: Number(row.quantity) || 1,
})

export function toMallOrder(row: Row) {
  // The amounts may be numbers, text or missing, and aren't converted. The fallbacks below use
  // `??`, so a zero stays: paid 0 of 71 gives an `amount` of 0, not 71.
  const { productAmount, freightAmount, totalAmount, payAmount, paidAmount } = row as Record<string, Amount>
  return {
    ...textsOf(row, 'orderSn', 'receiverMobile', 'buyerRemark', 'adminRemark', 'transactionId'),
    ...textsOf(row, 'shippingCompany', 'shippingNo', 'invoiceTitle', 'invoiceTaxNo', 'cancelReason'),
    ...textsOf(row, 'createOn', 'paidOn', 'shippedOn', 'completedOn'),
    id: normalizeId(row.id),
    status: textOf(row.status).toUpperCase(),
    receiverName: textOf(row.receiverName) || textOf(row.contact),
    address: formatMallAddress(row),
    wantsInvoice: isOne(row.invoiceRequired),
    items: rowsOf(row.items).map(toItem),
    logs: rowsOf(row.logs),
    goods: productAmount ?? totalAmount,
    freight: freightAmount ?? 0,
    amount: payAmount ?? totalAmount ?? productAmount,
    paid: paidAmount ?? payAmount ?? totalAmount,
  }
}

export function formatMallAddress(row: Row): string {
  // The four parts are joined without spaces. The single address line is used only when all of
  // them are empty, so the two are never mixed.
  const parts = [row.provinceName, row.cityName, row.districtName, row.addressDetail].map(textOf)
  return parts.join('') || textOf(row.receiverAddress)
}

/**
 * An order without a number is called by its id, as in "订单#7".
 */
export const orderName = ({ orderSn, id }: Pick<MallOrder, 'orderSn' | 'id'>) => orderSn || `订单#${id}`

const statuses = ['WAIT_PAY', 'WAIT_SHIP', 'SHIPPED', 'COMPLETED', 'REFUNDING', 'REFUNDED', 'CANCELLED']
export const mallOrderStatusOptions = [
  { value: '', label: '全部' },
  ...stateChoices(mallOrderStatusLabel, statuses),
]

/** The one thing that an order waits for. Others wait for somebody else, or for nothing. */
const deeds = {
  WAIT_PAY: { key: 'close', label: '关闭订单', full: '关闭待付单', tone: 'undo' },
  WAIT_SHIP: { key: 'ship', label: '立即发货', full: '立即发货', tone: 'go' },
  SHIPPED: { key: 'ship', label: '改物流', full: '修改物流', tone: undefined },
} as const
export const deedOf = ({ status }: Pick<MallOrder, 'status'>) =>
  Object.hasOwn(deeds, status) ? deeds[status as keyof typeof deeds] : undefined

/** The order number in a scanned code, a link or a typed text. */
export function extractMallOrderSn(text: string): string {
  // Three forms are tried in turn: a "MALL:" prefix, an `orderSn` parameter, and the bare text.
  // The parameter is sought in the text itself and not through a URL parser, so one behind a "#"
  // is found too.
  const code = text.trim()
  if (/^MALL:/i.test(code)) return code.slice(5).trim()
  const value = /[?&]orderSn=([^&#]*)/i.exec(code)?.[1]
  // Only a missing parameter falls back to the whole text. An empty one, as in "?orderSn=", gives
  // an empty answer.
  if (value === undefined) return code
  try {
    return decodeURIComponent(value).trim()
  } catch {
    // A broken escape such as "%ZZ" makes decoding throw; the raw value is then used.
    return value.trim()
  }
}

const actions: Record<string, string> = {
  CREATE: '创建订单',
  PAY: '支付成功',
  SHIP: '订单发货',
  UPDATE_SHIPPING: '修改物流信息',
  CONFIRM_RECEIPT: '确认收货',
  COMPLETE: '订单完成',
  CANCEL: '取消 / 关闭订单',
  CLOSE: '后台关闭订单',
  REMARK: '更新后台备注',
}

export function mallOrderLogActionLabel({ action, toStatus }: Row): string {
  const code = textOf(action).toUpperCase()
  // A known action wins over the state it led to. An unknown "AUDIT" with "SHIPPED" is named after
  // the state, and without one it stays "AUDIT".
  return actions[code] ?? (textOf(toStatus) ? mallOrderStatusLabel(toStatus) : code || '状态变更')
}
