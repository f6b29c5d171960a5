/*
 * Builds an order from the call, checks it against stock and only then puts it in the list, so a
 * refusal leaves none behind. One call stops there; the other also gives the new line its rooms at
 * once.
 */
import { on, stamp, type Call } from '../core.ts'
import { assignAll } from './hotelRoomDesk.ts'
import { newOrder, orders } from './hotelOrders.ts'
import { allOrNothing } from './hotelRooms.ts'
import { quote } from './hotelStocks.ts'
import { onceById } from '../settings.ts'

/** Orders that staff take for a guest, at a price of their own. */
function book({ body }: Call) {
  const { activityId, contact, mobile, remarks, status, source, price } = body
  const { hotelActivityRoomId, roomType, number, inDate, outDate } = body
  const order = newOrder({
    activityId: String(activityId),
    contact,
    mobile,
    remarks,
    status,
    source,
    createOn: stamp(),
    totalAmount: price,
    payAmount: status ? price : 0,
    line: { hotelActivityRoomId: Number(hotelActivityRoomId), roomType, number, inDate, outDate },
  })
  const [line] = order.lines
  quote(line!) // refuses what isn't in stock
  orders.value.push(order)
  return line!
}

on(
  'POST /hotel/hotelorder/createOrder',
  onceById((call) => void book(call)),
)
on(
  'POST /hotel/hotelorder/createAndAssign',
  onceById((call) => {
    const { roomNumbers: roomNumber, checkSex, tag } = call.body
    // `book` runs inside the guarded callback, so when a room is refused, the order it has just
    // pushed goes too.
    allOrNothing(() =>
      assignAll([
        { orderDetailId: book(call).id, roomNumber, checkSex, tag, createMissingRoomNumbers: true },
      ]),
    )
  }),
)
