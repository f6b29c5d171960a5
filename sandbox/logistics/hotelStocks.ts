/*
 * Holds the rooms on sale as a record for each room type and day, and prices order lines against
 * them. The number taken isn't kept anywhere: takenOn counts it from the live orders, so a
 * cancelled booking frees its rooms without any write here. Lookups go by type and day through
 * stockOn, and quote uses both to refuse or price a line.
 */
import { daysLater, on, paged, records, Refusal } from '../core.ts'
import { dayOf, inHotel, isLive, nightsIn, orders, type Line } from './hotelOrders.ts'
import { findRoomType, FORUM_TWIN, hotels, KING, LAKE_TWIN, roomTypes, TWIN } from './hotels.ts'
import { copyRecords } from '../keep.ts'

/** Rooms on sale, day by day. How many are taken follows from the orders. */
export interface Stock {
  id: number
  hotelActivityRoomId: number
  stockDate: string
  /**
   * Rooms in normal sale, those already taken included. The whitelist's quota is held apart in
   * whitelistNumber.
   */
  number: number
  price: number
  /**
   * Null makes quote fall back on the room type's bedPrice, then on a share of the room's price.
   */
  bedPrice: number | null
  whitelistPrice: number | null
  whitelistNumber: number | null
}

let lastStock = 0
/**
 * Copies the type's prices, so a later change of the type doesn't reach stock already made. The
 * caller has to put the result into stocks.
 */
export function newStock(hotelActivityRoomId: number, stockDate: string, number: number): Stock {
  const { price, bedPrice } = findRoomType(hotelActivityRoomId)
  return {
    id: ++lastStock,
    hotelActivityRoomId,
    stockDate,
    number,
    price,
    bedPrice,
    whitelistPrice: null,
    whitelistNumber: null,
  }
}

const onSale = (type: number, number: number, from: number, days: number) =>
  Array.from({ length: days }, (_, n) => newStock(type, dayOf(from + n), number))

export const stocks = records<Stock[]>(() => {
  // Must be set before the records below are made, because newStock counts on from it.
  lastStock = 860_000
  return [
    ...onSale(TWIN, 20, -1, 5),
    ...onSale(KING, 4, -1, 5),
    ...onSale(LAKE_TWIN, 6, -1, 5),
    ...roomTypes.value
      .filter(({ activityId }) => activityId === '1003')
      .flatMap(({ id }) => onSale(id, id === FORUM_TWIN ? 150 : 20, 0, 60)),
  ]
})

/** With their room types, and the same rooms on sale */
export function copyHotels(from: string, to: string) {
  // The order matters: types need the new hotel ids and stocks the new type ids. Both maps go from
  // the old id, as text, to the new one.
  const ofHotels = copyRecords(hotels, from, to)
  const ofTypes = copyRecords(roomTypes, from, to, (type) => ({
    ...type,
    hotelActivityId: ofHotels.get(String(type.hotelActivityId))!,
  }))
  const copies = stocks.value.flatMap((stock) => {
    const hotelActivityRoomId = ofTypes.get(String(stock.hotelActivityRoomId))
    // Stock of a type that wasn't copied yields an empty array, which flatMap drops.
    return hotelActivityRoomId ? { ...stock, id: ++lastStock, hotelActivityRoomId } : []
  })
  stocks.value.push(...copies)
}

/**
 * Shifts the days in place. Orders keep their dates here, though takenOn matches them with stock
 * by day.
 */
export function moveStocks(of: string, days: number) {
  const own = roomTypes.value.filter(({ activityId }) => activityId === of).map(({ id }) => id)
  for (const stock of stocks.value)
    if (own.includes(stock.hotelActivityRoomId)) stock.stockDate = daysLater(stock.stockDate, days)
}

export const stockOn = (type: number, day: string) =>
  stocks.value.find(({ hotelActivityRoomId, stockDate }) => hotelActivityRoomId === type && stockDate === day)

/** Rooms that a line takes each night: a bed in a double is half a room. */
export const roomsOf = ({ hotelActivityRoomId, roomType, number }: Line) =>
  roomType ? number / findRoomType(hotelActivityRoomId).bedNumber : number

/** Rooms that orders hold on that day */
export const takenOn = (type: number, day: string, but?: Line) =>
  orders.value
    .filter(isLive)
    .flatMap(({ lines }) => lines)
    .filter((line) => line !== but && line.hotelActivityRoomId === type)
    .filter(({ inDate, outDate }) => inDate <= day && day < outDate)
    .reduce((sum, line) => sum + roomsOf(line), 0)

/** What the line costs; refused where a night has too few rooms. `instead` gives its own back first. */
export function quote(line: Line, instead?: Line) {
  const { bedPrice, bedNumber } = findRoomType(line.hotelActivityRoomId)
  return nightsIn(line).reduce((sum, day) => {
    const stock = stockOn(line.hotelActivityRoomId, day)
    if (!stock) throw new Refusal(`${day} 未铺设库存`)
    // `instead` is left out by identity, so it must be the very line object held in the orders,
    // not a copy. With 20 rooms and 6 taken, one of them by `instead`, 15 are spare.
    const spare = stock.number - takenOn(line.hotelActivityRoomId, day, instead)
    if (spare < roomsOf(line)) throw new Refusal(`${day} 仅剩 ${spare} 间，库存不足`)
    // Without any bed price, a room at 400 with 2 beds costs 200 a bed. The price is then
    // multiplied by the beds or rooms booked. Nothing is reserved here; a line takes its rooms by
    // being in a live order.
    const price = line.roomType ? (stock.bedPrice ?? bedPrice ?? stock.price / bedNumber) : stock.price
    return sum + price * line.number
  }, 0)
}

export function stockRow(stock: Stock) {
  const { hotelActivityRoomId: type, stockDate, number } = stock
  const alreadyNumber = takenOn(type, stockDate)
  return {
    ...stock,
    alreadyNumber,
    spareNumber: number - alreadyNumber,
    whitelistSpareNumber: stock.whitelistNumber,
    roomName: findRoomType(type).name,
  }
}

on('GET /hotel/hotelactivityroomstock/list', ({ query }) =>
  paged(stocks.value.filter(inHotel(query)).map(stockRow), query),
)
