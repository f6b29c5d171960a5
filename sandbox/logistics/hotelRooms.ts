/*
 * Keeps the rooms, the assignments that put guests in them and the log of what happened, and
 * decides whether a guest fits. An assignment points to an order line and to a room; occupancy
 * isn't stored but added up from the assignments that overlap the days asked for. Assigning runs
 * the checks, adds the record, then logs it; moving and releasing change the record in place and
 * log that too. The rows at the end join these lists with orders and hotels for replies.
 */
import { records, Refusal, stamp } from '../core.ts'
import { bookedIn, dayOf, findLine, inHotel, orders, type Line, type Order } from './hotelOrders.ts'
import { findRoomType, FORUM_TWIN, KING, LAKE_TWIN, TWIN, type RoomType } from './hotels.ts'
import { oneOf } from '../keep.ts'
import { attendees } from '../world.ts'

/** Which rooms the hotels have, and who sleeps in them. */
export interface Room {
  id: number
  number: string
  hotelActivityRoomId: number
  /**
   * Anything but NORMAL keeps new guests out; those already inside stay assigned.
   */
  roomStatus: 'NORMAL' | 'LOCKED' | 'MAINTENANCE'
  statusReason: string
}

/**
 * The first rooms and later ones share this counter, so their ids differ. `allOrNothing` doesn't
 * turn it back, which only leaves gaps.
 */
let lastRoom = 83_000
export const newRoom = (hotelActivityRoomId: number, number: number | string): Room => ({
  id: ++lastRoom,
  number: String(number),
  hotelActivityRoomId,
  roomStatus: 'NORMAL',
  statusReason: '',
})
const roomsFrom = (type: number, first: number, count: number) =>
  Array.from({ length: count }, (_, n) => newRoom(type, first + n))

export const rooms = records<Room[]>(() => {
  const made = [
    ...roomsFrom(TWIN, 801, 20),
    ...roomsFrom(KING, 1201, 4),
    ...roomsFrom(LAKE_TWIN, 301, 6),
    ...roomsFrom(FORUM_TWIN, 1001, 150),
  ]
  const broken = made.find(({ number }) => number === '1204')!
  return made.map((room) =>
    room === broken ? { ...room, roomStatus: 'MAINTENANCE', statusReason: '空调漏水' } : room,
  )
})

export const findRoom = (id: unknown) => oneOf(rooms.value, id, '物理房号不存在或已删除')
export const typeOf = ({ hotelActivityRoomId }: { hotelActivityRoomId: number }) =>
  findRoomType(hotelActivityRoomId)
/** Rooms of the same hotel, whatever their type */
export const roomNumbered = ({ hotelActivityId }: RoomType, number: string) =>
  rooms.value.find(
    (room) => room.number === number && inHotel({ hotelActivityId: String(hotelActivityId) })(room),
  )

// ---------- Who sleeps where ----------

export interface Assign {
  id: number
  orderDetailId: number
  hotelActivityRoomNumberId: number
  /**
   * The one who sleeps there, who may be another person than the contact of the order.
   */
  contact: string
  mobile: string
  tag: string
  /** 0: the room was given back */
  status: number
  /**
   * Copied from the line when the room is given, so a later change to the line doesn't reach it.
   */
  inDate: string
  outDate: string
}

let lastAssign = 85_000
export const assigns = records<Assign[]>(() => {
  const put = (contact: string, number: string, sleeper = contact) => {
    const [line] = orders.value.find((order) => order.contact === contact)!.lines
    const { mobile } = attendees.value.find((guest) => guest.contact === sleeper)!
    return {
      id: ++lastAssign,
      orderDetailId: line!.id,
      contact: sleeper,
      mobile,
      tag: '',
      status: 1,
      hotelActivityRoomNumberId: rooms.value.find((room) => room.number === number)!.id,
      inDate: line!.inDate,
      outDate: line!.outDate,
    }
  }
  // The slice takes guests 22 to 37, sixteen in all, into rooms 803 to 818; each must be the
  // contact of an order, or `put` finds no line.
  return [
    { ...put('陈一诺', '1201'), tag: 'VIP专家' },
    put('林知远', '801'),
    put('林知远', '802', '周可心'),
    ...attendees.value.slice(21, 37).map(({ contact }, n) => put(contact, String(803 + n))),
  ]
})

export const findAssign = (id: unknown) => oneOf(assigns.value, id, '分房记录不存在')
/**
 * Those given back are left out, so releasing a room makes `leftOf` rise again.
 */
export const assignsOf = (line: Line) =>
  assigns.value.filter(({ orderDetailId, status }) => status && orderDetailId === line.id)
/** Rooms or beds of the line that nobody has yet */
export const leftOf = (line: Line) => Math.max(0, line.number - assignsOf(line).length)

const bedsOf = (assign: Assign) => {
  const { line } = findLine(assign.orderDetailId)
  // A whole room fills all its beds even with one sleeper; a booked bed fills one.
  return line.roomType ? 1 : typeOf(findRoom(assign.hotelActivityRoomNumberId)).bedNumber
}
type Stay = { inDate: string; outDate: string }
/** Who sleeps in the room for at least one night of the stay; a booked room is theirs alone. */
export function sleepers(room: Room, { inDate, outDate }: Stay, but?: Assign) {
  // Two stays clash only if they share a night: a guest leaving on the 12th doesn't clash with one
  // arriving that day. ISO days compare correctly as strings. `but` leaves out the assignment that
  // is being moved.
  const found = assigns.value.filter(
    (assign) =>
      assign.status &&
      assign !== but &&
      assign.hotelActivityRoomNumberId === room.id &&
      assign.inDate < outDate &&
      assign.outDate > inDate,
  )
  return { found, beds: found.reduce((sum, assign) => sum + bedsOf(assign), 0) }
}
/**
 * The tilde makes the end sort after the day itself but before the next one: "2026-05-10~" lets in
 * a guest who arrives on the 10th, not one of the 11th. Whoever leaves on the 10th is out, as
 * `outDate` must be later than the day.
 */
export const tonight = (day = dayOf()): Stay => ({ inDate: day, outDate: `${day}~` })

export interface Place {
  contact?: string
  mobile?: string
  tag?: string
  checkSex?: boolean
}
function refuseIfTaken(room: Room, line: Line, stay: Stay, { checkSex }: Place, but?: Assign) {
  const capacity = typeOf(room).bedNumber
  const { found, beds } = sleepers(room, stay, but)
  if (room.hotelActivityRoomId !== line.hotelActivityRoomId)
    throw new Refusal(`房号 ${room.number} 不属于该房型`)
  if (room.roomStatus !== 'NORMAL') throw new Refusal(`房号 ${room.number} 已锁定或维修`)
  // In a room of two beds with one taken, another bed makes 2 and fits, while a whole room makes 3
  // and is refused.
  if (beds + (line.roomType ? 1 : capacity) > capacity) throw new Refusal(`房号 ${room.number} 已满房`)
  // Past the check above, only guests with booked beds can be left here, so this compares male
  // beds with female ones.
  const others = found.map(({ orderDetailId }) => findLine(orderDetailId).line.roomType)
  if (checkSex && others.some((roomType) => roomType !== line.roomType))
    throw new Refusal(`房号 ${room.number} 已有异性入住，不能拼床`)
}

/** Puts a guest of the line into the room, or refuses. */
export function assign(line: Line, room: Room, place: Place) {
  const { order } = findLine(line.id)
  if (order.status !== 1) throw new Refusal('仅已付款订单可分房')
  if (!leftOf(line)) throw new Refusal('该订单已全部分房')
  refuseIfTaken(room, line, line, place)
  const made: Assign = {
    id: ++lastAssign,
    orderDetailId: line.id,
    hotelActivityRoomNumberId: room.id,
    status: 1,
    contact: place.contact || order.contact,
    mobile: place.mobile || order.mobile,
    tag: place.tag ?? '',
    inDate: line.inDate,
    outDate: line.outDate,
  }
  assigns.value.unshift(made)
  note('ASSIGN', made)
}

export function move(one: Assign, room: Room, place: Place) {
  // The guest's own assignment is passed last so that it doesn't take up a bed against itself, as
  // when the old and new room are the same.
  refuseIfTaken(room, findLine(one.orderDetailId).line, one, place, one)
  // Read before the room id is overwritten; the event is made afterwards and so carries the new
  // room.
  const from = findRoom(one.hotelActivityRoomNumberId).number
  one.hotelActivityRoomNumberId = room.id
  note('CHANGE', one, `由 ${from} 换至 ${room.number}`)
}

export function release(one: Assign) {
  one.status = 0
  note('RELEASE', one)
}

/** Several places at once: when one is refused, none is taken. */
export function allOrNothing<T>(write: () => T): T {
  const kept = [orders, rooms, assigns, stayEvents] as { value: unknown[] }[]
  // Copies, because writers push and unshift into these same arrays. Only the lists are restored:
  // a field changed on an existing record would stay changed, so `write` should add new records,
  // as `assign` does.
  const before = kept.map(({ value }) => [...value])
  try {
    return write()
  } catch (error) {
    kept.forEach((records, n) => (records.value = before[n]!))
    throw error
  }
}

// ---------- What happened in the rooms ----------

interface StayEvent {
  id: number
  eventType: string
  eventTime: string
  orderId: number
  roomNumberId: number
  roomNumber: string
  contact: string
  operatorName: string
  remarks: string
}

let lastEvent = 87_000
const eventOf = (eventType: string, one: Assign, remarks = '', eventTime = stamp()): StayEvent => ({
  id: ++lastEvent,
  eventType,
  eventTime,
  remarks,
  contact: one.contact,
  operatorName: 'admin',
  orderId: findLine(one.orderDetailId).order.id,
  roomNumberId: one.hotelActivityRoomNumberId,
  roomNumber: findRoom(one.hotelActivityRoomNumberId).number,
})
/** The latest first */
export const stayEvents = records<StayEvent[]>(() =>
  assigns.value.map((one) => eventOf('ASSIGN', one, '', stamp(-2, '15:30:00'))),
)
/**
 * Takes room and order from the assignment as it is now, so it has to be called after the change.
 */
const note = (type: string, one: Assign, remarks?: string) =>
  void stayEvents.value.unshift(eventOf(type, one, remarks))

// ---------- As replies show them ----------

const numbersOf = (line: Line) =>
  assignsOf(line)
    .map((one) => findRoom(one.hotelActivityRoomNumberId).number)
    .sort()

/**
 * `lines` is taken out and comes back as `hotelOrderDetailEntities`, with the room numbers of each
 * line; `roomNumber` joins those of the whole order.
 */
export function orderRow({ lines, ...order }: Order) {
  return {
    ...order,
    roomNumber: lines.flatMap(numbersOf).join('、'),
    hotelOrderDetailEntities: lines.map((line) => ({
      ...line,
      ...bookedIn(line),
      assignNumber: assignsOf(line).length,
      assignRoomNumbers: numbersOf(line).join('、'),
    })),
  }
}

/**
 * The hotel and room name come from the booked line, the number from the room itself, so a move
 * shows at once.
 */
export function assignRow(one: Assign) {
  const { order, line } = findLine(one.orderDetailId)
  return {
    ...one,
    ...bookedIn(line),
    activityId: order.activityId,
    orderSn: order.orderSn,
    hotelActivityRoomId: line.hotelActivityRoomId,
    roomType: line.roomType,
    roomNumber: findRoom(one.hotelActivityRoomNumberId).number,
  }
}

export function roomRow(room: Room, day?: string) {
  const { found, beds } = sleepers(room, tonight(day))
  const capacityUnits = typeOf(room).bedNumber
  const isBlocked = room.roomStatus !== 'NORMAL'
  // A blocked room shows BLOCKED even with guests in it. Otherwise one of two beds taken is
  // PARTIAL, and both are FULL.
  const occupancyType = isBlocked ? 'BLOCKED' : beds >= capacityUnits ? 'FULL' : beds ? 'PARTIAL' : 'EMPTY'
  return {
    ...room,
    ...bookedIn(room),
    floor: room.number.slice(0, -2),
    capacityUnits,
    occupiedUnits: beds,
    occupancyType,
    effectiveStatus: isBlocked ? room.roomStatus : occupancyType,
    riskCode: room.roomStatus === 'MAINTENANCE' ? 'UNDER_REPAIR' : '',
    occupants: found.map((one) => ({
      contact: one.contact,
      inDate: one.inDate,
      outDate: one.outDate,
      tag: one.tag,
      gender: ['', '男', '女'][findLine(one.orderDetailId).line.roomType],
    })),
  }
}

/** The rooms that somebody of this number has in an order, their own or that of others */
export const roomsIn = ({ lines }: Order, mobile: string) =>
  lines
    .flatMap(assignsOf)
    .filter((one) => one.mobile === mobile)
    .map(assignRow)

/** Somebody of this number has a bed in the conference, in an order of their own or of others. */
export const isHoused = ({ activityId, mobile }: { activityId: string; mobile: string }) =>
  orders.value.some(
    (order) =>
      order.activityId === activityId &&
      order.status === 1 &&
      (order.mobile === mobile || roomsIn(order, mobile).length > 0),
  )
