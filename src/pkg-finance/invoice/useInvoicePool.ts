/*
 * Holds the invoice details collected apart from registrations: a paged list that follows the
 * filter, a complete copy in `whole`, and the sums above them. A changed filter reloads the list,
 * and each finished load may refresh the sums. Editing, syncing and deleting share one lock and
 * end in `changed`, which the caller supplies to reload whatever depends on the pool.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  deleteInvoiceCollect,
  listInvoiceCollects,
  syncInvoiceCollectsFromRegistrations,
  updateInvoiceCollect,
} from '@/services/api/invoices.ts'
import { chooseDeed, toastSuccess } from '@/services/feedback.ts'
import { invoiceStates } from '@/services/format/invoice.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toBody } from './invoiceForm.ts'
import { toRequest, type InvoiceRequest } from './invoices.ts'
import { requestDeeds } from './requestDeeds.ts'
import { useInvoiceRequest } from './useInvoiceRequest.ts'

/**
 * `asks` is spread into the question sent to the server. The entry for everything must stay
 * without `isInvoice`, because the sums below take the absence of that key to mean an unnarrowed
 * list.
 */
export const poolFilters = [
  { value: 'all', label: '全部', figure: '总登记', asks: {} },
  {
    value: 'need',
    label: invoiceStates.wanted.label,
    figure: invoiceStates.wanted.label,
    asks: { isInvoice: 1 },
  },
  {
    value: 'none',
    label: invoiceStates.unwanted.label,
    figure: invoiceStates.unwanted.label,
    asks: { isInvoice: 0 },
  },
  { value: 'special', label: '增值税专票', figure: '其中专票', asks: { isInvoice: 1, invoiceNature: '专' } },
] as const
export type PoolFilter = (typeof poolFilters)[number]['value']

/**
 * What the server doesn't send is derived: 10 in all and 4 needed leave 6 without. The floor of 0
 * keeps counts that disagree, such as 4 and 10, from showing -6.
 */
const toStats = (row: Row) => {
  const [all, need] = [countOf(row.totalCount), countOf(row.needInvoiceCount)]
  return {
    all,
    need,
    none: Math.max(0, all - need),
    special: countOf(row.specialInvoiceCount),
    linked: countOf(row.appliedCount),
    alone: countOf(row.unappliedCount),
  }
}

/** What attendees have left for their invoices, apart from their registrations. */
export function useInvoicePool(page: PageState, changed: () => unknown) {
  const filter = reactive({ keyword: '', kind: 'all' as PoolFilter })
  const loadPage = pagesOf(page, listInvoiceCollects, toRequest)
  const list = usePagedList({
    // The assertion holds because `PoolFilter` is derived from the same array, so a kind without
    // an entry doesn't compile.
    question: () => ({
      key: filter.keyword || undefined,
      ...poolFilters.find(({ value }) => value === filter.kind)!.asks,
    }),
    load: loadPage,
    key: ({ id }: InvoiceRequest) => id,
  })
  // Watching the reactive object covers keyword and kind alike. The wrapper keeps the watcher's
  // own arguments from reaching `reload` as options.
  watch(filter, () => list.reload())

  /** Of the whole pool, whatever the list is narrowed to */
  const stats = shallowRef<Partial<ReturnType<typeof toStats>>>({})
  watch(
    () => list.loadedAt,
    () => {
      // Sums from the server win, even a total of 0. Without them only an unnarrowed list may set
      // `all`, and the other figures stay. With the filter for unwanted invoices `isInvoice` is 0,
      // which is why the key's presence is tested and not its value.
      const { stats: sent, question } = list
      if (sent?.totalCount != null) stats.value = toStats(sent)
      else if (question && !question.key && !('isInvoice' in question))
        stats.value = { ...stats.value, all: list.total }
    },
  )

  // Serves two callers: `whole` with an empty key, and the edit form, which looks for its record
  // by the texts on it.
  const search = (key: string) =>
    readAll(
      (range) => loadPage(range, { key }),
      ({ id }) => id,
    )
  /** All of it: orders are completed from it */
  const whole = useLoad(() => search(''))

  // One lock for all three writes, so that they can exclude each other.
  const lock = ref(false)
  const write = { lock, reload: changed }

  const request = useInvoiceRequest(page, {
    ...write,
    title: '编辑/修正开票资料',
    search,
    async save(form, { id }) {
      await updateInvoiceCollect({ id, activityId: page.activityId, ...toBody(form) }, page.at)
      toastSuccess('开票资料已保存')
    },
  })

  const sync = useAction(
    async () => {
      const { summary } = await syncInvoiceCollectsFromRegistrations(page.activityId, page.at)
      // The three names must keep the order of the variables they are unpacked into.
      const [added, filled, skipped] = ['insertedCount', 'updatedCount', 'skippedCount'].map((name) =>
        countOf(summary?.[name]),
      )
      toastSuccess(`同步完成：新增 ${added} · 补全 ${filled} · 跳过 ${skipped}`)
    },
    {
      ask: () => ({
        title: '从报名表同步开票信息',
        content:
          '将把本场有效报名单中已填写的发票抬头与税号同步补齐到独立收集池（已有完整抬头记录不会被覆盖），确认继续？',
        confirmText: '立即同步',
      }),
      ...write,
      failed: '同步开票信息失败',
    },
  )

  const remove = useAction(
    async ({ id }: InvoiceRequest) => {
      await deleteInvoiceCollect([id], page.at)
      toastSuccess('记录已删除')
    },
    {
      // The prompt names the record by its title, else by its contact, else in general words.
      ask: ({ invoiceName, contact }) => ({
        title: '删除发票收集记录',
        content: `确定要删除「${invoiceName || contact || '该条登记记录'}」的独立收集记录吗？删除后无法恢复。`,
        tone: 'danger',
        confirmText: '确认删除',
      }),
      ...write,
      failed: '删除记录失败',
    },
  )

  const choose = (request: InvoiceRequest) =>
    chooseDeed({
      title: request.contact || '收票联系人',
      actions: [
        ...requestDeeds(request),
        { label: '删除', icon: 'trash', danger: true, run: () => remove(request) },
      ],
    })

  return reactive({
    ...useKeyword(filter, list.reload),
    filter,
    list,
    stats,
    whole,
    request,
    sync,
    choose,
    total: computed(() => stats.value.all),
    // `how` applies to the list alone; `whole` reloads quietly in either case.
    reload: (how?: { quiet: boolean }) => Promise.all([list.reload(how), whole.reload({ quiet: true })]),
  })
}

export type InvoicePool = ReturnType<typeof useInvoicePool>
