/*
 * Fetches the room types of one hotel and converts each row to a `HotelRoom`; a reply with neither
 * `result` nor `list` gives an empty list.
 */
import type { PageState } from '@/components/page/usePage.ts'
import { findHotelRoomsByHotelActivity } from '@/services/api/hotels.ts'
import { toHotelRoom, type HotelRoom } from './hotelRecords.ts'

/** What a hotel offers; without a hotel nothing. */
export async function readRoomTypes(page: PageState, hotelActivityId = ''): Promise<HotelRoom[]> {
  if (!hotelActivityId) return []
  const reply = await findHotelRoomsByHotelActivity(hotelActivityId, page.at)
  return (reply.result ?? reply.list ?? []).map(toHotelRoom)
}
