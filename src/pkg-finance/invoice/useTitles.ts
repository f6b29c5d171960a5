/*
 * Loads the billing details of the conference and manages the library of invoice titles. A keyword
 * sends the list through `search`, which merges two sources, while an empty one browses page by
 * page if the user may list. The form finds its record through the same `search`, with `shown`
 * supplying the texts to look for. Form and deletion share a lock and reload the list.
 */
import { computed, reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { readActivityConfig } from '@/services/activityConfig.ts'
import {
  deleteInvoiceTitle,
  findInvoiceByInvoiceName,
  listInvoiceTitles,
  saveInvoiceTitle,
  updateInvoiceTitle,
} from '@/services/api/invoices.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { rowsOf, textsOf } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { findById } from './findById.ts'
import { mergeTitles, toTitle, toTitleForm, type InvoiceTitle } from './invoices.ts'

/** In whose name the conference itself is billed, and the companies that are looked up by name. */
export function useTitles(page: PageState) {
  const auth = useAuthStore()
  const may = (what: string) => computed(() => auth.canPerm(`invoice:invoice:${what}`))
  const rights = reactive({
    list: may('list'),
    add: may('save'),
    edit: may('update'),
    remove: may('delete'),
  })

  const header = useLoad(async () => {
    // Without an activity nothing is requested, and the texts are read from an empty object.
    const config = page.activityId ? await readActivityConfig(page.activityId, page.at) : {}
    return {
      ...textsOf(config, 'invoiceBuyerName', 'invoiceBuyerTaxNo', 'invoiceItemName'),
      ...textsOf(config, 'invoiceRemarkRule', 'invoiceBankAndAddress'),
    }
  })

  // ---------- The library ----------

  async function browse(query: { page: number; limit: number; name?: string }) {
    const { page: found } = await listInvoiceTitles(query, page.at)
    return { ...found, list: rowsOf(found?.list).map(toTitle) }
  }
  /** Whoever may not list them still finds them by name. */
  async function search(name: string): Promise<InvoiceTitle[]> {
    // Settling both lets one source stand in for the other. Without the right to list, the second
    // is simply empty and can't fail.
    const outcomes = await Promise.allSettled([
      findInvoiceByInvoiceName(name, page.at).then(({ result }) => rowsOf(result).map(toTitle)),
      rights.list ? browse({ page: 1, limit: 100, name }).then(({ list }) => list) : [],
    ])
    const found = outcomes.map((outcome) => (outcome.status === 'fulfilled' ? outcome.value : undefined))
    const failed = outcomes.find((outcome) => outcome.status === 'rejected')
    // An error surfaces only if nothing was found: two titles from one source hide a failure of
    // the other, but none at all beside a failure must not pass for no match.
    if (failed && !found.some((titles) => titles?.length)) throw failed.reason
    return mergeTitles(found[0] ?? [], found[1] ?? [], name)
  }

  const filter = reactive({ keyword: '' })
  const list = usePagedList({
    question: () => ({ name: filter.keyword }),
    async load(range, { name }) {
      // A search comes back whole, so there are no further pages to ask for.
      if (name) return { list: await search(name), hasMore: false }
      return rights.list ? browse(range) : { list: [] }
    },
    // A title may come without an id; name and tax number together then tell the rows apart.
    key: ({ id, invoiceName, invoiceCode }: InvoiceTitle) => id || `${invoiceName}_${invoiceCode}`,
  })
  watch(filter, () => list.reload())

  const lock = ref(false)
  const write = { lock, reload: list.reload }

  // Must be set before the form loads a record: `edit` does so for a known title, `find` for one
  // looked up by its contents.
  let shown: InvoiceTitle
  const once = useRequestId(() => createRepeatToken(page.at))
  const form = useRecordForm({
    ...write,
    name: '常用抬头',
    load: (id) => findById(id, [shown.invoiceName, shown.invoiceCode], search),
    toForm: (title?: InvoiceTitle) => toTitleForm(title),
    wrong({ invoiceName, invoiceCode }) {
      if (!invoiceName.trim()) return '请输入发票抬头'
      return invoiceCode.trim() ? '' : '请输入纳税人识别码（税号）'
    },
    async save(form, title) {
      // Every form field has to be a string, because each is trimmed here.
      const texts = Object.fromEntries(Object.entries(form).map(([name, text]) => [name, text.trim()]))
      // A new title has no `title`, so no id is added, and the same test picks saving over
      // updating.
      const body = { ...(title && { id: title.id }), ...texts }
      const send = title ? updateInvoiceTitle : saveInvoiceTitle
      await once(body, (repeatToken) => send({ repeatToken, ...body }, page.at))
      toastSuccess(title ? '常用抬头已更新' : '常用抬头已新增')
    },
    async find({ invoiceName, invoiceCode }) {
      const found = await search(invoiceName.trim())
      // The name alone isn't enough: a company of the same name with another tax number is passed
      // over, and then no id is returned.
      const it = found.find((title) => title.invoiceCode === invoiceCode.trim())
      if (it) shown = it
      return it?.id
    },
  })
  function edit(title: InvoiceTitle) {
    shown = title
    form.open(title.id)
  }

  const remove = useAction(
    async ({ id }: InvoiceTitle) => {
      await deleteInvoiceTitle([id], page.at)
      toastSuccess('常用抬头已删除')
    },
    {
      ask: ({ invoiceName }) => ({
        title: '删除常用发票抬头',
        content: `确定要从抬头库删除「${invoiceName || '该抬头'}」吗？删除后前台联想将不再匹配该条记录。`,
        tone: 'danger',
        confirmText: '确认删除',
      }),
      ...write,
      failed: '删除常用抬头失败',
    },
  )

  return reactive({
    ...useKeyword(filter, list.reload),
    rights,
    header,
    list,
    form,
    edit,
    remove,
    busy: lock,
    /** Absent until they are known, and for whoever may only search */
    count: computed(() => (rights.list || list.question?.name ? list.count : undefined)),
    /** What the list shows was searched for */
    isSearch: computed(() => !!list.question?.name),
    // The header reloads quietly, so only the list is reloaded in the ordinary way.
    reload: () => Promise.all([header.reload({ quiet: true }), list.reload()]),
  })
}
