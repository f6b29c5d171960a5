import { records, stamp } from '../core.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { attendees, channels, type ApplyChannel, type Attendee } from '../world.ts'

/** Who registered for which conference, and their orders: they alone say who has paid, and whose voucher waits for review. */
export interface ApplyOrder {
  id: number
  activityId: string
  activityUserId: number
  orderSn: string
  applyActivityChannelConfigId: number
  applyActivityChannelConfigName: string
  createOn: string
  /** 0 unpaid, 1 paid, 2 cancelled, 3 asked back, 4 refunded */
  status: number
  /** 0 waits, 1 approved, 2 rejected */
  verifyStatus: number
  isVerify: number
  /** 0 WeChat, 1 Alipay, 2 bank transfer, 3 on site; absent for what costs nothing */
  source?: number
  totalAmount: number
  payAmount: number
  payTime?: string
  payTransaction?: string
  /** Vouchers by their path: replies name the host */
  credit: string
  remarks: string
  batchNo?: string
  refundAmount?: number
  [field: string]: unknown
}

const prices: Record<number, number> = { 11: 800, 12: 400, 13: 0 }

const newcomer = (id: number, contact: string, unit: string): Attendee => ({
  id,
  activityId: '1001',
  contact,
  unit,
  mobile: `138000000${id - 5000}`,
  code: '',
  signNo: '',
  remarks: '',
  vip: false,
  channelId: 11,
  applyChannelName: '正式代表',
  applyOrderId: id + 2000,
  orderSn: `BM20260${id + 2000}`,
})

/** What some of them said of themselves; of the invited ones, their expert's record tells more. */
const profiles: Record<string, object> = {
  沈嘉禾: {
    gender: '女',
    age: '34',
    idCard: '330102199201011044',
    office: '心内科',
    duties: '科室副主任',
    job: '副主任医师',
    areaName: '云岭省 云杉市',
    email: 'shenjh@yunshan.example',
    isHotel: '是',
    attend: '线下',
  },
  赵世杰: {
    gender: '男',
    age: '41',
    office: '全科门诊',
    duties: '站长',
    job: '主治医师',
    areaName: '云岭省 松岭市',
    email: 'zhaosj@songling.example',
    isHotel: '否',
    attend: '线下',
    hours: '6',
    basic: '是',
    twelve: '是',
  },
}

/** Everybody who registered, for whichever conference */
export const people = records<Attendee[]>(() => [
  ...attendees.value.map((one) => Object.assign(one, profiles[one.contact])),
  newcomer(5046, '宁见山', '云杉市第一人民医院'),
  newcomer(5047, '阮清禾', '临江医科大学附属医院'),
  newcomer(5048, '祝云帆', '青禾县人民医院'),
  newcomer(5049, '郁北辰', '临江医科大学附属医院'),
])
export const guestOf = (id: unknown) => people.value.find((one) => String(one.id) === String(id))
export const personOf = ({ activityUserId }: ApplyOrder) => guestOf(activityUserId)!

/** For doors, canteen and badges */
const newCode = (guest: number) => `KZ-${guest - 5000}`

/** Whoever comes in by a list has no order, and perhaps no channel. */
export function addGuest(
  activityId: string,
  channel: ApplyChannel | undefined,
  fields: Pick<Attendee, 'contact' | 'mobile'> & Partial<Attendee>,
) {
  const id = Math.max(...people.value.map((one) => one.id)) + 1
  const guest: Attendee = {
    unit: '',
    ...fields,
    id,
    activityId,
    code: newCode(id),
    signNo: String(id - 4000),
    remarks: '',
    vip: false,
    channelId: channel?.id ?? 0,
    applyChannelName: channel?.name ?? '',
    applyOrderId: 0,
    orderSn: '',
  }
  people.value.push(guest)
  return guest
}

/** Only what is paid online has a number. */
export const paid = ({ id, totalAmount, source = 0 }: ApplyOrder, payTime = stamp()) => ({
  status: 1,
  payAmount: totalAmount,
  ...(totalAmount && { payTime, payTransaction: source < 2 ? `42000020260${id}` : undefined }),
})
const unpaid = { status: 0, payAmount: 0, payTime: undefined, payTransaction: undefined }
const voucher = (name: string) => pictureOf(`${name} 转账凭证`)

const special: Record<string, (order: ApplyOrder) => Partial<ApplyOrder>> = {
  周可心: () => ({ ...unpaid, source: 2, credit: voucher('周可心'), isVerify: 1, verifyStatus: 0 }),
  沈嘉禾: () => ({ isVerify: 1, verifyStatus: 0 }),
  田园慧: () => ({
    status: 3,
    payAmount: 640,
    refundReason: '临时有手术',
    refundApplyTime: stamp(-1, '21:40:00'),
  }),
  宁见山: () => unpaid,
  阮清禾: ({ totalAmount }) => ({
    ...unpaid,
    source: 2,
    credit: JSON.stringify([voucher('阮清禾')]),
    isVerify: 1,
    verifyStatus: 0,
    creditAiStatus: 'SUCCESS',
    creditAiMatchLevel: 'DUPLICATE',
    creditAiAmount: totalAmount,
    creditAiTransactionNo: '2026041600387',
    creditAiPayeeName: '云杉医学会',
  }),
  祝云帆: (order) => ({
    ...refunded(order, order.totalAmount),
    refundReason: '行程有变',
    refundApplyTime: stamp(-5, '09:12:00'),
    refundTime: stamp(-3, '16:05:00'), // never paid out with his payment, nor with what comes in today
  }),
  郁北辰: () => ({ ...unpaid, status: 2 }),
}
/** What the conference keeps of a payment */
export const keptOf = ({ payAmount, refundAmount = 0 }: ApplyOrder) => payAmount - refundAmount
const batch = ['万里云', '段青峰', '汪若水', '田园慧', '郁北辰']

export const refunded = ({ id }: ApplyOrder, refundAmount: number) => ({
  status: 4,
  refundAmount,
  refundTime: stamp(),
  refundOrderNo: `TK20260${id}`,
})

const orderFor = (person: Attendee, fields: Partial<ApplyOrder>): ApplyOrder => ({
  id: person.applyOrderId,
  activityId: person.activityId,
  activityUserId: person.id,
  orderSn: person.orderSn,
  applyActivityChannelConfigId: person.channelId,
  applyActivityChannelConfigName: person.applyChannelName,
  createOn: stamp(),
  verifyStatus: 1,
  isVerify: 0,
  credit: '',
  remarks: '',
  totalAmount: 0,
  status: 0,
  payAmount: 0,
  ...fields,
})

export const orders = records<ApplyOrder[]>(() => {
  const placer = people.value.find(({ contact }) => contact === '贺兰芝')!
  return people.value.map((person, n) => {
    const totalAmount = prices[person.channelId]!
    const createOn = stamp(Math.floor(n / 4) - 17, `${10 + (n % 4)}:${10 + n}:00`)
    const order = orderFor(person, { createOn, totalAmount, source: totalAmount ? 0 : undefined })
    Object.assign(order, paid(order, createOn))
    if (batch.includes(person.contact)) {
      const { contact: proxyUserName, mobile: proxyUserMobile } = placer
      Object.assign(order, { batchNo: 'TB2026041', isProxyOrder: 1, proxyUserName, proxyUserMobile })
    }
    return Object.assign(order, special[person.contact]?.(order))
  })
})

/** A channel counts whoever comes, and whoever gets their money back. */
export function countIn({ applyActivityChannelConfigId: id }: ApplyOrder, change: number) {
  const channel = channels.value.find((one) => one.id === id)
  if (channel) channel.currentNumber += change
}

/** The first order of somebody is their registration. */
export function addOrder(person: Attendee, fields: Partial<ApplyOrder>) {
  const id = Math.max(...orders.value.map((one) => one.id)) + 1
  const orderSn = `BM20260${id}`
  if (!person.applyOrderId) Object.assign(person, { applyOrderId: id, orderSn })
  const order = orderFor(person, { ...fields, id, orderSn })
  orders.value.push(order)
  countIn(order, 1)
  return order
}

/** Whoever pays late gets their code then. */
export function pay(order: ApplyOrder) {
  Object.assign(order, paid(order))
  personOf(order).code ||= newCode(order.activityUserId)
}

/** Absent for somebody who came in by a list, without an order */
export const orderOf = ({ applyOrderId }: Pick<Attendee, 'applyOrderId'>) =>
  orders.value.find(({ id }) => id === applyOrderId)

const withdrawn: Record<number, string> = { 2: '该报名已取消', 4: '该报名已退款' }
/** Why somebody isn't expected any more */
export const withdrawalOf = (guest: Attendee) => withdrawn[orderOf(guest)?.status ?? 1]

/**
 * Whom the doors of a conference know, if only to refuse them. Whoever has withdrawn stands last: their number may be
 * registered anew.
 */
export const registeredAt = (activityId: string | undefined) =>
  people.value
    .filter((one) => one.activityId === activityId && one.code)
    .sort((a, b) => Number(!!withdrawalOf(a)) - Number(!!withdrawalOf(b)))
export const guestsOf = (activityId: string | undefined) =>
  registeredAt(activityId).filter((one) => !withdrawalOf(one))
