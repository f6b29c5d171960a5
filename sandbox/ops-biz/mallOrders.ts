/*
 * Seeds the shops' orders and serves their list, figures, details, export and changes of status.
 * The seed numbers 24 orders for the first tenant, one for each entry of `states`, and derives
 * amounts, times and logs from that number; one more order belongs to the second tenant. Reads go
 * through `own`, so a call sees its tenant's orders alone. Changes go through `move`, which checks
 * the status, writes the fields and adds a log entry. Open orders hold goods back by way of
 * `lockedOf`, and stock itself falls when an order is shipped.
 */
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { finds, oneOf } from '../keep.ts'
import { own, products, type Owned, type Product, type Sku } from './mallGoods.ts'
import { attendees, HAIJIA, YUNSHAN } from '../world.ts'

/** What guests ordered in the gift shops: it alone says what is kept back for them. */

interface Item {
  id: number
  productId: number
  skuId: number
  productName: string
  skuName: string
  imageUrl: string
  unitPrice: number
  quantity: number
}
interface Order extends Owned, Record<string, unknown> {
  orderSn: string
  status: string
  receiverName: string
  receiverMobile: string
  items: Item[]
  logs: { id: number; action: string; toStatus: string; createOn: string; remark?: string }[]
}

/** Whoever has one of these keeps goods back that nobody else can buy. */
const open = ['WAIT_PAY', 'WAIT_SHIP', 'REFUNDING']
/** In the order in which they came */
const states = [
  'CANCELLED',
  'REFUNDED',
  ...Array<string>(10).fill('COMPLETED'),
  ...Array<string>(5).fill('SHIPPED'),
  'REFUNDING',
  ...Array<string>(4).fill('WAIT_SHIP'),
  'WAIT_PAY',
  'WAIT_PAY',
]
/**
 * What an order has behind it in each status. The position of a step sets the hour of its log
 * entry, and the presence of PAY or SHIP decides whether the order gets its payment and courier
 * fields. The last step is the one whose log entry names the status.
 */
const steps: Record<string, string[]> = {
  WAIT_PAY: ['CREATE'],
  CANCELLED: ['CREATE', 'CANCEL'],
  WAIT_SHIP: ['CREATE', 'PAY'],
  REFUNDING: ['CREATE', 'PAY', ''],
  REFUNDED: ['CREATE', 'PAY', ''],
  SHIPPED: ['CREATE', 'PAY', 'SHIP'],
  COMPLETED: ['CREATE', 'PAY', 'SHIP', 'CONFIRM_RECEIPT'],
}
const couriers = ['顺丰速运', '京东物流', '山海快运']

function itemOf(order: number, bought: Product, { id, specName, price }: Sku, quantity = 1): Item {
  return {
    id: order * 10,
    productId: bought.id,
    skuId: id,
    productName: bought.name,
    skuName: specName,
    imageUrl: String(bought.coverUrl),
    unitPrice: price,
    quantity,
  }
}

/**
 * `n` runs from 1 to 24 and must have both an attendee and a status at `n - 1`. Odd numbers buy
 * the first badge SKU, even ones the second.
 */
function order(n: number): Order {
  const { contact, mobile } = attendees.value[n - 1]!
  const status = states[n - 1]!
  const [badge, tea] = [products.value[0]!, products.value[1]!]
  const items = [itemOf(n, badge, badge.skus[n % 2 ? 0 : 1]!)]
  // Order 5 is the one with two items: 59 + 2 × 128 = 315, enough for free freight. `itemOf` would
  // give both items the id 50, so the second takes 51.
  if (n === 5) items.push({ ...itemOf(n, tea, tea.skus[0]!, 2), id: n * 10 + 1 })
  const productAmount = items.reduce((sum, { unitPrice, quantity }) => sum + unitPrice * quantity, 0)
  // A single badge stays below 199 and pays freight: order 1 comes to 59 + 12 = 71, order 2 to 99
  // + 12 = 111.
  const freightAmount = productAmount >= 199 ? 0 : 12
  // Order 24 gets the day offset -1, orders 20 to 23 get -2, and so on back to -7 for orders 1 to
  // 3. Steps lie an hour apart: order 1 is created at 11:11 and its second step follows at 12:11.
  // Adding 10 keeps the minutes at two digits.
  const timeOfStep = (step: number) => stamp(Math.floor((n - 24) / 4) - 1, `${11 + step}:${10 + n}:00`)
  const done = steps[status]!
  // Null for a step that the order hasn't reached, so an unpaid order has no `paidOn`.
  const timeOf = (action: string) => (done.includes(action) ? timeOfStep(done.indexOf(action)) : null)
  return {
    id: 9000 + n,
    appid: YUNSHAN,
    orderSn: `GM${1000 + n}`,
    status,
    items,
    receiverName: contact,
    receiverMobile: mobile,
    provinceName: '云杉省',
    cityName: '云杉市',
    districtName: '松岭区',
    addressDetail: `云杉路 ${n} 号`,
    productAmount,
    freightAmount,
    totalAmount: productAmount + freightAmount,
    payAmount: productAmount + freightAmount,
    ...(done.includes('PAY') && { paidAmount: productAmount + freightAmount, transactionId: `4200${n}2026` }),
    ...(done.includes('SHIP') && { shippingCompany: couriers[n % 3], shippingNo: `YD10086${100 + n}` }),
    ...(n === 19 && {
      buyerRemark: '会后再寄，谢谢',
      invoiceRequired: 1,
      invoiceTitle: '云杉市第一人民医院',
      invoiceTaxNo: '12330100YS1001023X',
    }),
    ...(status === 'CANCELLED' && { cancelReason: '超时未付款' }),
    createOn: timeOfStep(0),
    paidOn: timeOf('PAY'),
    shippedOn: timeOf('SHIP'),
    completedOn: timeOf('CONFIRM_RECEIPT'),
    logs: done.map((action, step) => ({
      id: n * 100 + step,
      action,
      createOn: timeOfStep(step),
      remark: { SHIP: `${couriers[n % 3]} YD10086${100 + n}`, CANCEL: '超时未付款' }[action] ?? '',
      toStatus: step === done.length - 1 ? status : '',
    })),
  }
}

/**
 * Newest first, as the numbers rise with time. The second tenant's order borrows the address,
 * payment and log of order 19, which waits for shipping; its freight of 12 stays, hence 39 + 12 =
 * 51. Calling `order(19)` anew gives it a log array of its own.
 */
const orders = records<Order[]>(() => {
  const bag = products.value.find(({ appid }) => appid === HAIJIA)!
  const elsewhere = {
    ...order(19),
    id: 9101,
    appid: HAIJIA,
    orderSn: 'HJ2001',
    items: [itemOf(9101, bag, bag.skus[0]!)],
    productAmount: 39,
    totalAmount: 51,
    payAmount: 51,
    paidAmount: 51,
    buyerRemark: '',
  }
  return [...states.map((_, n) => order(n + 1)).reverse(), elsewhere]
})

export const sum = (numbers: number[]) => numbers.reduce((total, one) => total + one, 0)
/** Kept back for orders that may still go out */
export const lockedOf = ({ id }: Sku) =>
  sum(
    orders.value
      .filter(({ status }) => open.includes(status))
      .flatMap(({ items }) => items.filter(({ skuId }) => skuId === id))
      .map(({ quantity }) => quantity),
  )

/**
 * List and export share this filter, so the export holds the same orders as the list, but without
 * pages.
 */
const found = (call: Call) => {
  const { status, key } = call.query
  return own(orders, call).filter(
    (one) =>
      (!status || one.status === status) && finds(key, one.orderSn, one.receiverName, one.receiverMobile),
  )
}

/** Others may have been faster: then it's refused. */
function move(call: Call, id: unknown, from: string, to: string, action: string, fields: object = {}) {
  const one = oneOf(own(orders, call), id, '订单不存在')
  // Checked before the first write, so a refusal leaves the order and its log as they were. An
  // empty `from` skips the check, and an empty `to` keeps the present status.
  if (from && one.status !== from) throw new Refusal('订单状态已变更，请刷新后重试')
  Object.assign(one, fields, { status: to || one.status })
  one.logs.push({ id: Date.now(), action, toStatus: one.status, createOn: stamp() })
  return one
}

on('GET /mall/order/list', (call) =>
  paged(
    found(call).map(({ logs: _, ...one }) => one),
    call.query,
  ),
)
on('GET /mall/order/stats', (call) => {
  // `all` includes statuses without a figure of their own, so the others don't add up to it: the
  // first shop starts with 24 orders, of which 4 wait for shipping, 5 are shipped and 10
  // completed.
  const all = own(orders, call)
  const count = (wanted: string) => all.filter(({ status }) => status === wanted).length
  return {
    data: {
      all: all.length,
      waitShip: count('WAIT_SHIP'),
      shipped: count('SHIPPED'),
      completed: count('COMPLETED'),
    },
  }
})
on('GET /mall/order/info/:id', (call, id) => {
  const { items, logs, ...rest } = oneOf(own(orders, call), id, '订单不存在')
  return { result: { order: rest, items, logs } }
})
on('POST /mall/order/close', (call) => {
  move(call, call.query.id, 'WAIT_PAY', 'CANCELLED', 'CLOSE', { cancelReason: '后台关闭' })
})
const shipping = ({ body: { shippingCompany, shippingNo } }: Call) => ({ shippingCompany, shippingNo })
on('POST /mall/order/ship', (call) => {
  const fields = { ...shipping(call), shippedOn: stamp() }
  // The move comes first: if it is refused, no stock is taken. Once it succeeds, the order no
  // longer counts in `lockedOf`, and the loop takes the same quantity from stock, so what is free
  // to sell stays equal. Shipping order 19 turns 40 in stock with 3 held into 39 with 2, which is
  // 37 free both times.
  const { items } = move(call, call.body.orderId, 'WAIT_SHIP', 'SHIPPED', 'SHIP', fields)
  for (const { skuId, quantity } of items)
    for (const one of products.value.flatMap(({ skus }) => skus)) if (one.id === skuId) one.stock -= quantity
})
// Corrects the courier's details of an order already shipped. The status stays, but the log still
// gets an entry.
on('POST /mall/order/update-shipping', (call) => {
  move(call, call.body.orderId, 'SHIPPED', '', 'UPDATE_SHIPPING', shipping(call))
})
on('POST /mall/order/remark', (call) => {
  move(call, call.body.orderId, '', '', 'REMARK', { adminRemark: call.body.adminRemark })
})
on('GET /mall/order/export', (call) => {
  const rows = found(call).map((one) => [one.orderSn, one.receiverName, one.status, one.payAmount].join())
  return new FileReply('orders.csv', ['订单号,收货人,状态,实付', ...rows].join('\n'), 'text/csv')
})
