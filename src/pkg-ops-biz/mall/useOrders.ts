/*
 * Keeps the shop's orders: the list, the counts by status, the search by a scanned code and the
 * export. The filter is the caller's own object and is changed in place. The list remembers the
 * question it was last loaded with, and the export uses that one, so the file matches the rows on
 * screen even if the filter has been edited since.
 */
import { reactive } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { buildMallOrderExportUrl, getMallOrderStats, listMallOrders } from '@/services/api/mall.ts'
import { toastWarning } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { countOf } from '@/services/format/record.ts'
import { extractMallOrderSn, toMallOrder, type MallOrder } from './orders.ts'

/** What was ordered in the account's shop: counted, found and exported. */
export function useOrders(at: string, filter: { key: string; status: string }) {
  const list = usePagedList({
    question: () => ({
      status: filter.status || undefined,
      key: filter.key || undefined,
    }),
    async load(part, question) {
      const { page } = await listMallOrders({ ...question, ...part }, at)
      return { list: page?.list?.map(toMallOrder), totalCount: page?.totalCount }
    },
    key: ({ id }: MallOrder) => id,
  })

  // Asks for a page of one row, as just the total matters. No status counts all orders.
  async function countByList(status?: string) {
    const { page } = await listMallOrders({ status, page: 1, limit: 1 }, at)
    return countOf(page?.totalCount)
  }
  const counts = useLoad(async () => {
    // A failed request isn't shown: it leaves an empty row, and the counting below takes over.
    const reply = await getMallOrderStats(at).catch(() => undefined)
    const row = reply?.data ?? reply?.stats ?? reply?.result ?? {}
    // Tests for the names and not for their values, so that a count of 0 is still an answer.
    if ('all' in row || 'waitShip' in row) {
      const [all, waitShip, shipped] = [row.all, row.waitShip, row.shipped].map((value) => countOf(value))
      return { all, waitShip, shipped, completed: countOf(row.completed ?? row.finished) }
    }
    const asked = [undefined, 'WAIT_SHIP', 'SHIPPED', 'COMPLETED']
    // Results come in the order of `asked`, whichever request ends first, so the names on the left
    // must keep that order.
    const [all, waitShip, shipped, completed] = await Promise.all(asked.map(countByList))
    return { all, waitShip, shipped, completed }
  })

  const reload = (how?: { quiet: boolean }) => Promise.all([counts.reload({ quiet: true }), list.reload(how)])

  function show(status: string) {
    // Choosing the same status again sends no request.
    if (filter.status === status) return
    filter.status = status
    void list.reload()
  }

  /** The only order that a code names, once it is found. What failed, the list says itself. */
  async function find(code: string): Promise<MallOrder | undefined> {
    const orderSn = extractMallOrderSn(code)
    if (!orderSn) return undefined
    // The status is cleared, or an order in another state than the one being filtered wouldn't be
    // found.
    Object.assign(filter, { key: orderSn, status: '' })
    if (!(await list.reload())) return undefined
    if (!list.rows.length) toastWarning(`未查到订单 ${orderSn}`)
    // If several orders match, none is returned, and staff choose from the list.
    return list.rows.length === 1 ? list.rows[0] : undefined
  }

  /** What the list shows, as a table */
  function download() {
    if (!at) return toastWarning('请先选择具体公众号后再导出订单')
    const { status, key } = list.question ?? {}
    // With SHIPPED chosen the file is 商城订单_SHIPPED.csv; without a status it is 商城订单.csv.
    const name = ['商城订单', status].filter(Boolean).join('_')
    return openOwnFile(buildMallOrderExportUrl({ status, key }), `${name}.csv`, at)
  }

  return reactive({ filter, list, counts, reload, show, find, download })
}
