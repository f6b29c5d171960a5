import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useInvoiceFile } from '@/components/useInvoiceFile.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { listApplyOrders, updateActivityUser, uploadActivityUserInvoice } from '@/services/api/apply.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import { joined } from '@/services/format/facts.ts'
import { toBody } from './invoiceForm.ts'
import {
  completeFrom,
  countsOf,
  needsInvoice,
  orderFilters,
  tallyOf,
  toRequest,
  type InvoiceRequest,
  type OrderFilter,
} from './invoices.ts'
import type { InvoicePool } from './useInvoicePool.ts'
import { chooseDeed, requestDeeds } from './requestDeeds.ts'
import { useInvoiceRequest } from './useInvoiceRequest.ts'

const DOSSIER = 'pkg-ops-biz/apply/detail'

/** Registrations that want an invoice: what stands on it, and the invoice itself. */
export function useInvoiceOrders(page: PageState, pool: InvoicePool, changed: () => unknown) {
  const filter = reactive({ keyword: '', state: 'all' as OrderFilter })
  const chosen = computed(() => orderFilters.find(({ value }) => value === filter.state)!)
  const loadPage = pagesOf(page, listApplyOrders, toRequest)
  const list = usePagedList({
    question: () => ({
      isInvoice: 1,
      invoiceStatus: chosen.value.invoiceStatus,
      keyword: filter.keyword || undefined,
    }),
    load: loadPage,
    key: ({ id }: InvoiceRequest) => id,
    limit: 50,
  })
  watch(filter, () => list.reload())

  const completed = computed(() => completeFrom(pool.whole.value ?? []))
  /** A server may pass over what it's asked. */
  const rows = computed(() => list.rows.filter(needsInvoice).map(completed.value).filter(chosen.value.shows))

  // ---------- Figures ----------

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
    const tally = loaded.value && tallyOf(loaded.value.rows)
    return { ...tally, ...counts.value, special: loaded.value?.ended ? tally!.special : undefined }
  })
  /** What the figures, or the rows of a filter that works here, leave out yet */
  const partly = computed(() => {
    const { rows: known = [], total = 0, ended = true } = loaded.value ?? {}
    return ended || (counts.value && filter.state !== 'special')
      ? ''
      : `按已加载 ${known.length} / ${total} 笔统计`
  })

  // ---------- What stands on it ----------

  const lock = ref(false)
  const write = { lock, reload: changed }

  /** The attendee's own name and number, for badge and door */
  function renamed(form: Pick<InvoiceRequest, 'contact' | 'mobile'>, order: InvoiceRequest) {
    const fields = (['contact', 'mobile'] as const).map((name) => [name, form[name].trim()] as const)
    return Object.fromEntries(fields.filter(([name, text]) => text && text !== order[name]))
  }

  const request = useInvoiceRequest(page, {
    ...{ ...write, title: '编辑报名开票抬头' },
    async search(keyword) {
      const found = await loadPage({ page: 1, limit: 100 }, { keyword })
      return (found?.list ?? []).map(completed.value)
    },
    ask(form, order) {
      const person = { contact: order.contact, mobile: order.mobile, ...renamed(form, order) }
      if (!Object.keys(renamed(form, order)).length) return undefined
      const name = `${person.contact} ${person.mobile}`
      return { title: '修改参会人信息', content: `参会人姓名和手机号将同时改为「${name}」，确认继续？` }
    },
    /** Only what differs from the order as it was sent: the pool's details count as new. */
    async save(form, order) {
      const { contact: _, mobile: __, ...body } = toBody(form)
      const was = { ...toRequest(order.row), isInvoice: Number(order.row.isInvoice) }
      const differing = Object.entries(body).filter(
        ([name, value]) => value !== was[name as keyof typeof body],
      )
      const { activityUserId: id } = order
      const changes = { ...renamed(form, order), ...Object.fromEntries(differing) }
      await updateActivityUser({ id, activityId: page.activityId, ...changes }, page.at)
      toastSuccess('开票抬头已保存')
    },
  })

  // ---------- The invoice itself ----------

  const library = useLibraryPick(() => page.at)
  const uploadingTo = ref('')
  const file = useInvoiceFile({
    library,
    whose: ({ contact, invoiceName }: InvoiceRequest) => joined(contact, invoiceName),
    async take({ url, name }, { activityUserId: id }) {
      await uploadActivityUserInvoice({ id, invoiceFileUrl: url, invoiceFileName: name }, page.at)
      toastSuccess('电子发票已绑定')
    },
    ...{ failed: '绑定电子发票失败', cut: 32, ...write },
  })
  function upload(order: InvoiceRequest) {
    if (!order.activityUserId) return toastWarning('缺少参会用户ID，无法上传电子发票')
    if (file.busy) return
    uploadingTo.value = order.id
    void file.choose(order)
  }
  const open = ({ invoiceFileUrl: url, invoiceFileName: name }: InvoiceRequest) =>
    openAttachment({ url, name: name || '电子发票.pdf' }, page.at)

  const openDossier = ({ id: orderId, orderSn }: InvoiceRequest) =>
    push(addressOf(DOSSIER, { activityId: page.activityId, orderId, orderSn }))

  const choose = (order: InvoiceRequest) =>
    chooseDeed(order.contact || '参会人', [
      ...requestDeeds(order),
      !!order.activityUserId && { label: '编辑抬头', icon: 'edit', run: () => request.open(order) },
      !!order.invoiceFileUrl && { label: '重传发票', icon: 'upload', run: () => upload(order) },
      !!order.id && page.mayOpen(DOSSIER) && { label: '档案', icon: 'file', run: () => openDossier(order) },
    ])

  return reactive({
    ...useKeyword(filter, list.reload),
    ...{ filter, list, rows, figures, partly, request, library, upload, open, choose },
    uploading: computed(() => (file.busy ? uploadingTo.value : '')),
    reload: (how?: { quiet: boolean }) => Promise.all([counts.reload({ quiet: true }), list.reload(how)]),
  })
}
