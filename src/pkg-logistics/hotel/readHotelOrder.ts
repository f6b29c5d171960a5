import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { getHotelOrder, listHotelOrders } from '@/services/api/hotelOrders.ts'
import { normalizeId } from '@/services/format/id.ts'
import { payStatusLabel } from '@/services/format/labels.ts'
import { textOf, withListed } from '@/services/format/record.ts'
import { isRefusal, unlessDenied } from '@/services/request.ts'
import { toHotelOrder, type HotelOrder } from '../lodging/hotelOrders.ts'

/** As it is now, with nothing that only the list has to tell */
async function readRecord(page: PageState, id: string) {
  const { hotelOrder, data } = await getHotelOrder(id, page.at)
  const sent = hotelOrder ?? data
  if (!sent) throw new Outdated('酒店订单不存在或已删除')
  return sent
}

/** As it is now, with what was booked */
export async function readHotelOrder(page: PageState, id: string) {
  const sent = await readRecord(page, id)
  const readRow = async () => {
    const query = { activityId: page.activityId, keyword: textOf(sent.orderSn) || id, page: 1, limit: 20 }
    const reply = await unlessDenied(listHotelOrders(query, page.at)).catch((error: unknown) => {
      throw isRefusal(error) ? new Error(error.message) : error // it refuses the list, not the order
    })
    return reply?.page?.list?.find((row) => normalizeId(row.id) === id)
  }
  return toHotelOrder(await withListed(sent, readRow, 'hotelOrderDetailEntities'))
}

/** Reads it again, and stops where the guest has paid meanwhile, or a colleague has refunded or deleted it. */
export async function checkOrder(page: PageState, { id, status }: HotelOrder) {
  const sent = await readRecord(page, id).catch((error: unknown) => {
    throw isRefusal(error) ? new Outdated(error.message) : error
  })
  const now = toHotelOrder(sent)
  if (now.status !== status)
    throw new Outdated(`订单状态已变为「${payStatusLabel(now.status)}」，请核对后再操作`)
  return now
}
