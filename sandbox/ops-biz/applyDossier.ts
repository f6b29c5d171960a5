/*
 * Joins what several modules know about one conference registration into a single reply, and lets
 * staff change the attendee behind it. A request names an order, find resolves it, and personOf
 * leads from there to the attendee whose profile, answers, hotel stays, meal tickets and seat are
 * collected. Both read calls share gather but return its parts under different names. The two POST
 * calls start from the attendee's id instead, change the stored record in place and then log the
 * action against that attendee's order.
 */
import { orderRow } from './applyDesk.ts'
import { codeUsedBy } from '../activity-setup/inviteCodes.ts'
import { answers, formOf } from '../activity-setup/applyForm.ts'
import { orders, people, personOf, type ApplyOrder } from './applyOrders.ts'
import { lastSignOf } from '../onsite/checkin.ts'
import { on, Refusal, stamp, type Call } from '../core.ts'
import { hosted } from '../media/files.ts'
import { seatOf } from '../logistics/halls.ts'
import { bookedIn, ordersOf } from '../logistics/hotelOrders.ts'
import { orderRow as hotelOrderRow, roomsIn } from '../logistics/hotelRooms.ts'
import { invoiceOf } from '../finance/invoices.ts'
import { oneOf } from '../keep.ts'
import { issueDue } from '../onsite/meals.ts'
import { isValid, logs, ruleOf, ticketRow, tickets } from '../onsite/mealRecords.ts'
import { note } from '../finance/operationLogs.ts'
import type { Attendee } from '../world.ts'

/** All that is known of one registration, gathered from the families that own it. */
function find({ query }: Call, orderId = query.orderId) {
  // Either key is enough, and the first order that fits wins. Ids are numbers, so they become text
  // before they are compared with what the URL carries.
  const order = orders.value.find(({ id, orderSn }) => String(id) === orderId || orderSn === query.orderSn)
  if (!order) throw new Refusal('报名订单不存在')
  return order
}

function gather(order: ApplyOrder, call: Call) {
  const person = personOf(order)
  // Somebody without a sign record gets signType 0 and no signTime.
  const { signType = 0, signTime } = lastSignOf(person.id) ?? {}
  return {
    activityUser: {
      ...person,
      ...invoiceOf(person, call),
      signType,
      signTime,
      activityId: order.activityId,
      orderId: order.id,
    },
    formConfigs: formOf(order.applyActivityChannelConfigId),
    extraAnswers: (answers.value.get(person.id) ?? []).map((answer) => ({
      ...answer,
      value: hosted(answer.value, call),
    })),
  }
}

/** What they have booked, and the rooms that others have booked for them */
const staysOf = ({ activityId, mobile }: Attendee) =>
  ordersOf({ activityId }).flatMap((order) => {
    const own = roomsIn(order, mobile)
    // An order placed under another mobile counts only if it holds a room for this one; flatMap
    // drops the empty array.
    if (order.mobile !== mobile && !own.length) return []
    const { inDate: checkInDate, outDate: checkOutDate } = order.lines[0]!
    const roomNumber = own.map((room) => room.roomNumber).join('、')
    // Later spreads win. On somebody else's order the room numbers shrink to this person's own, so
    // 301 and 302 read 301、302, and both amounts are blanked.
    return {
      ...hotelOrderRow(order),
      ...bookedIn(order.lines[0]!),
      checkInDate,
      checkOutDate,
      ...(order.mobile !== mobile && { roomNumber, payAmount: undefined, totalAmount: undefined }),
    }
  })

function mealsOf({ id, activityId }: Attendee) {
  // Has to run before the tickets are read, so that what it issues is already in this reply.
  issueDue(activityId)
  return tickets.value
    .filter(({ attendeeId }) => attendeeId === id)
    .map((ticket) => ({
      ...ticketRow(ticket),
      mealDate: ruleOf(ticket).startTime.slice(0, 10),
      verifyTime: logs.value.find((log) => log.ticketId === ticket.id && isValid(log))?.verifyTime,
    }))
}

on('GET /mobile/admin/bff/attendeeDossier', (call) => {
  const order = find(call)
  const person = personOf(order)
  // Without a batch number the sibling count is 0; with one, the order itself is counted too, so a
  // batch of five gives 5.
  const { batchNo } = order
  return {
    data: {
      order: { ...orderRow(order, call), inviteCode: codeUsedBy(person) },
      ...gather(order, call),
      batchSiblingsCount: batchNo ? orders.value.filter((one) => one.batchNo === batchNo).length : 0,
      hotelOrders: staysOf(person),
      mealTickets: mealsOf(person),
      seatInfo: seatOf(person.id) ?? null,
    },
  }
})

on('GET /activity/activityuserapplyorder/applyUserInfoAdmin/:id', (call, orderId) => {
  const { activityUser, formConfigs, extraAnswers } = gather(find(call, orderId), call)
  return {
    activityUserEntity: activityUser,
    applyActivityConfigEntities: formConfigs,
    extraConfig: extraAnswers,
  }
})

/** Only what a call names is written. */
on('POST /activity/activityuser/update', (call) => {
  // The id is taken out so that the assignment below can't overwrite it, and the extra answers
  // because they live in their own map, keyed by person.
  const { applyExtraVos, id, ...changes } = call.body
  const person = oneOf(people.value, id, '参会人不存在')
  Object.assign(person, changes)
  // Replaces the whole set of answers; a call that leaves them out keeps the old ones.
  if (applyExtraVos) answers.value.set(person.id, applyExtraVos)
  note(
    call,
    orders.value.find(({ activityUserId }) => activityUserId === person.id)!,
    '编辑参会人档案',
  )
})

on('POST /activity/activityuser/uploadInvoice', (call) => {
  const { id, invoiceFileUrl, invoiceFileName } = call.body
  const person = oneOf(people.value, id, '参会人不存在')
  Object.assign(person, { invoiceFileUrl, invoiceFileName, invoiceStatus: 2, invoiceUploadTime: stamp() })
  note(
    call,
    orders.value.find(({ activityUserId }) => activityUserId === person.id)!,
    '绑定电子发票',
  )
})
