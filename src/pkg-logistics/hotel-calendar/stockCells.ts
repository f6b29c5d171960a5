/*
 * Builds the cells of a calendar with room types on one side and days on the other. Stocks are
 * indexed by room type and day, and cellOf looks one up, filling in a blank stock and the prices
 * of the room type where the day has none.
 */
import { addDays, parseTime } from '@/services/format/date.ts'
import { round2 } from '@/services/format/number.ts'
import type { HotelRoom } from '../lodging/hotelRecords.ts'
import { toHotelRoomStock, type HotelRoomStock } from '../lodging/hotelStock.ts'

const nothing = toHotelRoomStock({})

const cellKey = (roomId: string, day: string) => `${roomId}|${day}`

export type StockIndex = Map<string, HotelRoomStock>
export const indexStocks = (stocks: HotelRoomStock[]): StockIndex =>
  new Map(
    stocks
      .filter((stock) => stock.hotelActivityRoomId && stock.stockDate)
      .map((stock) => [cellKey(stock.hotelActivityRoomId, stock.stockDate), stock]),
  )

/** The stock of a room type on a day; without an `id` nothing was put on sale yet. */
export type StockCell = ReturnType<typeof cellOf>

/**
 * A price of 0 on the day counts as a price; only a missing one gives way to that of the room
 * type.
 */
export function cellOf(room: HotelRoom, day: string, stocks: StockIndex) {
  const key = cellKey(room.id, day)
  const stock = stocks.get(key) ?? { ...nothing, hotelActivityRoomId: room.id, stockDate: day }
  const { price = 0, bedPrice } = room
  return {
    ...stock,
    key,
    roomName: room.name,
    price: stock.price ?? price,
    bedPrice: stock.bedPrice ?? bedPrice,
  }
}

export const weekFrom = (start: string) => Array.from({ length: 7 }, (_, n) => addDays(start, n))

/** At most two decimals, and no zeros at their end */
export const formatStockNumber = (value: number | null) => String(round2(value ?? 0))

/**
 * Halves count too: 2.5 rooms left is 'warn', 0 or less is 'danger'.
 */
export const spareTone = ({ spareNumber }: StockCell) =>
  spareNumber <= 0 ? 'danger' : spareNumber <= 3 ? 'warn' : undefined

/** "05-12" and "周二" */
export const monthDay = (day: string) => day.slice(5)
/**
 * getDay() counts from Sunday as 0, so the characters have to start with 日.
 */
export const weekday = (day: string) => `周${'日一二三四五六'[new Date(parseTime(day) ?? 0).getDay()]}`
