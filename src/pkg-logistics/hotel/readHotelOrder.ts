import type { PageState } from '@/components/page/usePage.ts'
import { getHotelOrder } from '@/services/api/hotelOrders.ts'
import { quietly } from '@/services/api/options.ts'
import { toHotelOrder } from '../lodging/hotelOrders.ts'

/** As it is now */
export async function readHotelOrder(page: PageState, id: string) {
  const { hotelOrder, data } = await getHotelOrder(id, quietly(page.at))
  const sent = hotelOrder ?? data
  if (!sent) throw new Error('酒店订单不存在或已删除')
  return toHotelOrder(sent)
}
