import { answers, formOf } from './applyForm.ts'
import { addGuest, addOrder, paid, people, withdrawalOf, type ApplyOrder } from '../ops-biz/applyOrders.ts'
import { note } from '../finance/operationLogs.ts'
import { on, Refusal, stamp, type Call } from '../core.ts'
import { oneOf } from '../keep.ts'
import { channels, type ApplyChannel } from '../world.ts'

/** Staff register others: whoever comes in here is an attendee like all, with an approved order. */

/** What the channel costs now: its stages end at a time, or when they are full. */
function priceOf({ priceMode, price, priceTiers, currentNumber }: ApplyChannel): number {
  if (priceMode !== 1 || !priceTiers) return Number(price)
  let places = 0
  const now = priceTiers.find(({ endTime, maxNumber }) => {
    places += maxNumber ?? 0
    return !(endTime && endTime <= stamp()) && !(maxNumber && currentNumber >= places)
  })
  return (now ?? priceTiers.at(-1)!).price
}

/** Where somebody may register: once in each conference, and again after a refund */
function channelFor({ mobile, applyActivityChannelConfigId: id }: Call['body']): ApplyChannel {
  const channel = oneOf(channels.value, id, '报名通道不存在或已删除')
  const own = people.value.filter((one) => one.mobile === mobile && one.activityId === channel.activityId)
  if (!own.every(withdrawalOf)) throw new Refusal(`${mobile} 已报名本场会议`)
  return channel
}

function register(person: Call['body'], { payTransaction, ...order }: Partial<ApplyOrder>): ApplyOrder {
  const { contact, mobile, applyExtraVos, applyActivityChannelConfigId: _, ...fields } = person
  const channel = channelFor(person)
  const guest = addGuest(channel.activityId, channel, { ...fields, contact, mobile })
  answers.value.set(guest.id, applyExtraVos ?? [])
  const made = addOrder(guest, order)
  if (!made.status && made.credit) Object.assign(made, { isVerify: 1, verifyStatus: 0 })
  // What costs nothing is never owed
  if (made.status === 1 || !made.totalAmount)
    Object.assign(made, { ...paid(made), ...(payTransaction && { payTransaction }) })
  return made
}

const paymentOf = ({ status, source, payTransaction, credit, remarks }: Call['body']) => ({
  status,
  source,
  payTransaction,
  credit,
  remarks,
})
/** Fields of the order: all others are the attendee's. */
const ofOrder = ['activityId', 'payAmount', ...Object.keys(paymentOf({}))]

on('POST /activity/activityuserapplyorder/createOrderAdmin', (call) => {
  const { body } = call
  const person = Object.fromEntries(Object.entries(body).filter(([name]) => !ofOrder.includes(name)))
  const made = register(person, { ...paymentOf(body), totalAmount: body.payAmount })
  note(call, made, '后台代客报名')
  return { data: { orderId: made.id, orderSn: made.orderSn } }
})

let lastBatch = 2041
on('POST /activity/activityuserapplyorder/createBatchOrderAdmin', (call) => {
  const { body } = call
  const { proxyUserName, proxyUserMobile, userList } = body
  const batchNo = `TB202${++lastBatch}`
  // All of them, or none; at the price that holds now, however many the team takes of its places
  const prices = (userList as Call['body'][]).map(channelFor).map(priceOf)
  const invoice = Object.entries(body).filter(([name]) => name.startsWith('invoice'))
  const papers = { ...Object.fromEntries(invoice), isInvoice: body.isUnifiedInvoice }
  const made = (userList as Call['body'][]).map((person, n) =>
    register(
      { ...person, ...papers },
      {
        ...paymentOf(body),
        isProxyOrder: 1,
        batchNo,
        proxyUserName,
        proxyUserMobile,
        totalAmount: prices[n],
      },
    ),
  )
  for (const order of made) note(call, order, '团队批量代报', batchNo)
  const totalAmount = made.reduce((sum, order) => sum + order.totalAmount, 0)
  return { batchNo, orderIds: made.map(({ id }) => id), userCount: made.length, totalAmount }
})

on('GET /apply/applyactivityconfig/findByChannelId/:id', (_call, id) => ({
  result: formOf(Number(oneOf(channels.value, id).formOf ?? id)),
}))
