/*
 * Adds hotels and room types, and changes where a hotel is or how a room type is offered. A new
 * hotel gets two records, one in the library and one that binds it to the conference by `hotelId`.
 * A new room type gets a stock row for each day from its first to its last.
 */
import { on } from '../core.ts'
import { nightsIn } from './hotelOrders.ts'
import {
  findHotel,
  findRoomType,
  hotelRow,
  hotels,
  library,
  newHotel,
  newRoomType,
  roomTypes,
} from './hotels.ts'
import { newStock, stocks } from './hotelStocks.ts'
import { newId, oneOf } from '../keep.ts'

/** Hotels and room types that are new, or offered differently. */
on('POST /hotel/hotelactivity/quickCreateAndBind', ({ body }) => {
  // `appid` is taken out so that it isn't stored, and the map picture because it goes on the bound
  // hotel, not on the library entry.
  const { activityId, appid: _, navigationMapImage = '', ...fields } = body
  const blank = { name: '', star: 0, address: '', mobile: '', longitude: '', latitude: '', imageUrl: '' }
  const known = { ...blank, ...fields, id: newId() }
  library.value.push(known)
  const hotel = newHotel({ id: newId(), activityId: String(activityId), hotelId: known.id })
  hotels.value.push({ ...hotel, hotelNavigationMapImage: navigationMapImage })
  return { hotelActivity: hotelRow(hotel) }
})
on('POST /hotel/hotelactivity/quickUpdateHotelLocation', ({ body }) => {
  const { id, longitude, latitude, navigationMapImage } = body
  const hotel = findHotel(id)
  hotel.hotelNavigationMapImage = navigationMapImage
  Object.assign(oneOf(library.value, hotel.hotelId), { longitude, latitude })
})

const family = '/hotel/hotelactivityroom'
on(`GET ${family}/payCapabilities`, () => ({
  fuiouAvailable: true,
  wxDirectAvailable: true,
  aliDirectAvailable: false,
}))
on(`POST ${family}/save`, ({ body: { inDate, outDate, stockNumber, ...fields } }) => {
  const [id, hotelActivityId] = [newId(), Number(fields.hotelActivityId)]
  const type = newRoomType({ ...fields, id, hotelActivityId })
  roomTypes.value.push(type)
  // The last day gets a row too: the 1st to the 3rd make three, not two.
  const days = [...nightsIn({ inDate, outDate }), outDate]
  stocks.value.push(...days.map((day) => newStock(id, day, stockNumber)))
  return { hotelActivityRoom: type }
})
on(`POST ${family}/update`, ({ body }) => {
  const type = findRoomType(body.id)
  // The two ids come last so that the body can't change them; stock rows and order lines refer to
  // the type by its id.
  Object.assign(type, { ...body, id: type.id, hotelActivityId: type.hotelActivityId })
})
