import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { getHotelOrder, listHotelOrders } from '@/services/api/hotelOrders.ts'
import { normalizeId } from '@/services/format/id.ts'
import { payStatusLabel } from '@/services/format/labels.ts'
import { textOf, withListed } from '@/services/format/record.ts'
import { isRefusal, unlessDenied } from '@/services/request.ts'
import { toHotelOrder, type HotelOrder } from '../lodging/hotelOrders.ts'

/** As it is now */
export async function readHotelOrder(page: PageState, id: string) {
  const { hotelOrder, data } = await getHotelOrder(id, page.at)
  const sent = hotelOrder ?? data
  if (!sent) throw new Outdated('酒店订单不存在或已删除')
  const readRow = async () => {
    const query = { activityId: page.activityId, keyword: textOf(sent.orderSn) || id, page: 1, limit: 20 }
    const reply = await unlessDenied(listHotelOrders(query, page.at))
    return reply?.page?.list?.find((row) => normalizeId(row.id) === id)
  }
  return toHotelOrder(await withListed(sent, readRow, 'hotelOrderDetailEntities'))
}

/** Reads it again, and stops where the guest has paid meanwhile, or a colleague has refunded or deleted it. */
export async function checkOrder(page: PageState, { id, status }: HotelOrder) {
  const now = await readHotelOrder(page, id).catch((error: unknown) => {
    throw isRefusal(error) ? new Outdated(error.message) : error
  })
  if (now.status !== status)
    throw new Outdated(`订单状态已变为「${payStatusLabel(now.status)}」，请核对后再操作`)
  return now
}
