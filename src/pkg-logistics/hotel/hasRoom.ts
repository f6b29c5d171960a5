import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { listHotelRoomAssigns } from '@/services/api/hotelRooms.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toRoomAssign, type HotelRoomAssign } from '../lodging/hotelRooms.ts'

export const MOVED = '该分房记录刚有变动，请核对后再操作'

/** Whether the guest still has the room that was asked about, or has `next` already: colleagues move people, too. */
export async function hasRoom(page: PageState, one: HotelRoomAssign, next = one.roomNumber) {
  const { hotelActivityId, orderSn, roomNumber } = one
  const question = { hotelActivityId, ...(orderSn ? { orderSn } : { number: roomNumber }) }
  const load = pagesOf(page, listHotelRoomAssigns, toRoomAssign)
  const found = await readAll(
    (range) => load(range, question),
    ({ id }) => id,
  )
  const now = found.find(({ id }) => id === one.id)
  return !!now?.valid && [roomNumber, next].includes(now.roomNumber)
}
