import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { listHotelRoomStocks } from '@/services/api/hotelStock.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { dayOf } from './hotelRecords.ts'

/** What is on sale of a room type on one day. */
export type HotelRoomStock = ReturnType<typeof toHotelRoomStock>

export const toHotelRoomStock = (row: Row) => ({
  id: normalizeId(row.id),
  hotelActivityRoomId: normalizeId(row.hotelActivityRoomId),
  stockDate: dayOf(row.stockDate),
  number: toNumberOr(row.number, 0),
  alreadyNumber: toNumberOr(row.alreadyNumber, 0),
  spareNumber: toNumberOr(row.spareNumber, 0),
  /** Null: the room type's own */
  price: toNumberOr(row.price, null),
  bedPrice: toNumberOr(row.bedPrice, null),
  whitelistPrice: toNumberOr(row.whitelistPrice, null),
  /** Null: no quota */
  whitelistNumber: toNumberOr(row.whitelistNumber, null),
  whitelistSpareNumber: toNumberOr(row.whitelistSpareNumber, 0),
})

/** All days that have stock: one that is missing reads as not on sale, and would be written over. */
export const readHotelStocks = (page: PageState, question: { hotelActivityId: string }) =>
  readAll(
    (range) => pagesOf(page, listHotelRoomStocks, toHotelRoomStock)(range, question),
    ({ id }) => id,
    500,
  )
