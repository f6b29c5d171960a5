import { computed, shallowRef, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import type { PageResult } from '@/services/request.ts'
import { countsOf, tallyOf, type InvoiceRequest, type OrderFilter } from './invoices.ts'

interface OrderList {
  rows: InvoiceRequest[]
  total: number
  ended: boolean
  state: string
  question?: { invoiceStatus?: number; keyword?: string }
}
type LoadPage = (
  range: { page: number; limit: number },
  question: object,
) => Promise<PageResult<InvoiceRequest> | undefined>

/** How many invoices are wanted, open and issued: by the server, or as far as the orders have loaded. */
export function useOrderFigures(list: OrderList, loadPage: LoadPage, filter: () => OrderFilter) {
  const counts = useLoad(async () => {
    const total = (invoiceStatus?: number) => loadPage({ page: 1, limit: 1 }, { isInvoice: 1, invoiceStatus })
    return countsOf(await Promise.all([total(), total(1), total(2)]))
  })

  /** The orders without a filter, as they were loaded last: only they can be counted here */
  const loaded = shallowRef<{ rows: InvoiceRequest[]; total: number; ended: boolean }>()
  watch(
    () => list.rows,
    (rows) => {
      const { question, total, ended, state } = list
      if (state === 'loading') return
      if (!question?.invoiceStatus && !question?.keyword) return void (loaded.value = { rows, total, ended })
      const newer = new Map(rows.map((order) => [order.id, order]))
      if (loaded.value)
        loaded.value = { ...loaded.value, rows: loaded.value.rows.map((old) => newer.get(old.id) ?? old) }
    },
  )
  const figures = computed(() => {
    const { rows, ended } = loaded.value ?? {}
    const tally = rows && tallyOf(rows)
    // A special one may have been called off while the list was narrowed
    const isWhole = ended && (rows === list.rows || tally!.all === counts.value?.all)
    return { ...tally, ...counts.value, special: isWhole ? tally!.special : undefined }
  })
  /** What the sums, or the rows of a filter that works here, leave out yet */
  const partly = computed(() => {
    const counted = filter() === 'special' ? list : counts.value ? undefined : loaded.value
    if (!counted || counted.ended) return ''
    return `按已加载 ${counted.rows.length} / ${counted.total} 笔统计`
  })

  return { counts, figures, partly }
}
