import { records, Refusal, stamp, type Call } from '../core.ts'
import { findHotel, findRoomType, hotelNameOf, KING, LAKE_TWIN, roomTypes, TWIN } from './hotels.ts'
import { oneOf } from '../keep.ts'
import { pathOfFile } from '../media/files.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { attendees } from '../world.ts'

/** Who has booked what. The rooms that they got, `hotelRooms.ts` says. */
export interface Line {
  /** `orderDetailId` */
  id: number
  hotelActivityRoomId: number
  /** 0 a whole room, 1 a male bed, 2 a female bed */
  roomType: number
  number: number
  /** Days */
  inDate: string
  outDate: string
}

export interface Order {
  id: number
  activityId: string
  orderSn: string
  /** 0 to pay, 1 paid, 2 cancelled, 3 asks for a refund, 4 refunded */
  status: number
  contact: string
  mobile: string
  remarks: string
  totalAmount: number
  payAmount: number
  /** 0 WeChat, 1 Alipay, 2 bank, 3 on site */
  source: number
  lines: Line[]
  [field: string]: unknown
}

export const dayOf = (days = 0) => stamp(days).slice(0, 10)
const DAY = 86_400_000
export const nightsOf = ({ inDate, outDate }: { inDate: string; outDate: string }) =>
  Math.max(0, Math.round((Date.parse(outDate) - Date.parse(inDate)) / DAY))
/** Each night of a stay, by its day */
export const nightsIn = (stay: { inDate: string; outDate: string }) =>
  Array.from({ length: nightsOf(stay) }, (_, n) =>
    new Date(Date.parse(stay.inDate) + n * DAY).toISOString().slice(0, 10),
  )

/** What the pay channel says of one that is paid */
export const paymentOf = ({ id }: Pick<Order, 'id'>, payTime: unknown) => ({
  payTime,
  payTransaction: `42000020260${id}`,
})

let lastOrder = 81_000
export function newOrder({ line, ...fields }: Partial<Order> & { line: Partial<Line> }): Order {
  const id = ++lastOrder
  const order: Order = {
    id,
    activityId: '1001',
    orderSn: `HT20260${id}`,
    status: 1,
    contact: '',
    mobile: '',
    remarks: '',
    totalAmount: 0,
    payAmount: 0,
    source: 0,
    refundReason: '',
    credit: '',
    createOn: stamp(-6, '10:20:00'),
    isInvoice: 0,
    invoiceNature: '普通发票',
    invoiceType: '企业',
    invoiceContent: '住宿费',
    invoiceName: '',
    invoiceCode: '',
    invoiceEmail: '',
    invoiceFileUrl: '',
    invoiceFileName: '',
    ...fields,
    lines: [
      {
        id: id * 10,
        hotelActivityRoomId: TWIN,
        roomType: 0,
        number: 1,
        inDate: dayOf(),
        outDate: dayOf(2),
        ...line,
      },
    ],
  }
  return order.payAmount ? { ...order, ...paymentOf(order, order.createOn) } : order
}

/** Two nights of the guest whose check-in code is "KZ-01", or whichever number it is */
function booked(n: number, line: Partial<Line>, more: Partial<Order> = {}) {
  const { contact, mobile } = attendees.value[n - 1]!
  const { price, bedPrice } = findRoomType(line.hotelActivityRoomId ?? TWIN)
  const totalAmount = (line.roomType ? bedPrice! : price) * (line.number ?? 1) * 2
  return newOrder({ contact, mobile, totalAmount, payAmount: totalAmount, ...more, line })
}

/** The oldest first */
export const orders = records<Order[]>(() => {
  lastOrder = 81_000
  const king = { hotelActivityRoomId: KING }
  return [
    booked(1, king, { totalAmount: 0, payAmount: 0, source: 3, remarks: '特邀专家，会务组统一结算' }),
    booked(
      2,
      { number: 2 },
      {
        isInvoice: 1,
        invoiceName: '临江医科大学附属医院',
        invoiceCode: '12330100YS1001021X',
        invoiceEmail: 'kz2@yunshan.example',
        invoiceFileUrl: pathOfFile('春季心血管年会-会议通知.pdf'),
        invoiceFileName: '林知远-住宿发票.pdf',
      },
    ),
    booked(4, { roomType: 1 }),
    booked(6, { roomType: 1 }),
    booked(20, king, { source: 2, credit: pictureOf('孟子涵 转账凭证') }),
    booked(5, king, { status: 0, payAmount: 0 }),
    booked(11, { hotelActivityRoomId: LAKE_TWIN }, { status: 3, refundReason: '行程有变，无法参会' }),
    ...Array.from({ length: 12 }, (_, n) => booked(22 + n, {})),
    // Today's: without them, a week or month may begin with nothing but a refund
    ...Array.from({ length: 4 }, (_, n) => booked(34 + n, {}, { createOn: stamp() })),
  ]
})

export const findOrder = (id: unknown) => oneOf(orders.value, id, '酒店订单不存在或已删除')
/** It holds its rooms, paid or not */
export const isLive = ({ status }: Order) => status !== 2 && status !== 4
export function findLine(id: unknown) {
  const order = orders.value.find(({ lines }) => lines.some((line) => String(line.id) === String(id)))
  if (!order) throw new Refusal('订单明细不存在')
  return { order, line: oneOf(order.lines, id) }
}

type Typed = { hotelActivityRoomId: number }

/** The names that go with a room type */
export const bookedIn = ({ hotelActivityRoomId }: Typed) => {
  const type = findRoomType(hotelActivityRoomId)
  const { id, hotelId } = findHotel(type.hotelActivityId)
  return { hotelActivityId: id, hotelId, hotelName: hotelNameOf(id), roomName: type.name }
}

/** Of a conference, or of one of its hotels or room types */
export const inHotel =
  ({ activityId, hotelActivityId, hotelActivityRoomId }: Call['query']) =>
  (row: Typed) => {
    const type = roomTypes.value.find(({ id }) => String(id) === String(row.hotelActivityRoomId))
    return (
      !!type && // else it was deleted
      (!activityId || type.activityId === activityId) &&
      (!hotelActivityId || String(type.hotelActivityId) === hotelActivityId) &&
      (!hotelActivityRoomId || String(type.id) === hotelActivityRoomId)
    )
  }
export const ordersOf = (query: Call['query']) =>
  orders.value.filter(({ lines }) => lines.some(inHotel(query)))
