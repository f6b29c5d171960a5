import { pagesOf } from '@/components/pagesOf.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { listApplyOrders } from '@/services/api/apply.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toOrder, type ApplyOrder } from './applyOrders.ts'

/** An order as it is now. No call answers one by its id, so it is searched for by its number. */
export async function searchOrder(page: PageState, wanted: { id: string; orderSn: string; mobile?: string }) {
  const { id, orderSn, mobile } = wanted
  const load = pagesOf(page, listApplyOrders, toOrder)
  const found = await load({ page: 1, limit: 30 }, { keyword: orderSn || mobile || undefined })
  const rows = found?.list
  return rows?.find((order) => order.id === id) ?? rows?.find((order) => orderSn && order.orderSn === orderSn)
}

/** All orders that were placed together. */
export const readBatch = (page: PageState, batchNo: string): Promise<ApplyOrder[]> => {
  const load = pagesOf(page, listApplyOrders, toOrder)
  return readAll(
    (range) => load(range, { batchNo }),
    ({ id }) => id,
    50,
  )
}
