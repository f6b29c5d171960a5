/*
 * Lists, changes and unbinds the hotels of a conference, and looks up or deletes their room types.
 * Both deletions first ask whether a live order still points at what is to go, and refuse before
 * anything is removed.
 */
import { on, Refusal } from '../core.ts'
import { isLive, orders } from './hotelOrders.ts'
import { findHotel, findRoomType, hotelRow, hotels, hotelsOf, library, newHotel } from './hotels.ts'
import { roomTypes, typesOf } from './hotels.ts'
import { finds, idsOf, keep } from '../keep.ts'

/** The calls around hotels and their room types. */
const isBooked = (field: 'hotelActivityId' | 'hotelActivityRoomId', ids: string[]) =>
  orders.value.some(
    (order) =>
      isLive(order) &&
      order.lines.some(({ hotelActivityRoomId }) => {
        // A line holds no hotel id, so the hotel is reached through the room type. Cancelled and
        // refunded orders don't count.
        const type = findRoomType(hotelActivityRoomId)
        return ids.includes(String(field === 'hotelActivityId' ? type.hotelActivityId : type.id))
      }),
  )

keep(
  '/hotel/hotelactivity',
  hotels,
  {
    one: 'hotelActivity',
    show: hotelRow,
    check: (hotel) => newHotel({ ...hotel, activityId: String(hotel.activityId) }),
  },
  {
    'GET /findByActivityId/:id': (_call, id) => ({ result: hotelsOf(id) }),
    'GET /selectList': ({ query: { activityId, name } }) => {
      // Hotels already bound to the conference are not offered again.
      const bound = hotelsOf(activityId).map(({ hotelId }) => Number(hotelId))
      const list = library.value.filter((one) => !bound.includes(one.id) && finds(name, one.name))
      return { page: { list, totalCount: list.length } }
    },
    'POST /updateQuickConfig': ({ body: { id, status, orderBy } }) =>
      void Object.assign(findHotel(id), { status, orderBy }),
    'POST /delete': (call) => {
      const gone = idsOf(call)
      if (isBooked('hotelActivityId', gone)) throw new Refusal('该酒店已有订单，不能解绑')
      hotels.value = hotels.value.filter(({ id }) => !gone.includes(String(id)))
      // The room types go with their hotel, or they would point at one that is gone.
      roomTypes.value = roomTypes.value.filter((type) => !gone.includes(String(type.hotelActivityId)))
    },
  },
)

const ofTypes = '/hotel/hotelactivityroom'
on(`GET ${ofTypes}/findByHotelActivityId/:id`, (_call, id) => ({ result: typesOf(id) }))
on(`GET ${ofTypes}/info/:id`, (_call, id) => ({ hotelActivityRoom: findRoomType(id) }))
on(`POST ${ofTypes}/delete`, (call) => {
  const gone = idsOf(call)
  if (isBooked('hotelActivityRoomId', gone)) throw new Refusal('该房型已有有效订单，不能删除')
  roomTypes.value = roomTypes.value.filter(({ id }) => !gone.includes(String(id)))
})
