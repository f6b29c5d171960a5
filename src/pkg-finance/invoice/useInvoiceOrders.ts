/*
 * Lists registrations that want an invoice, and lets their titles be edited and their files
 * uploaded. `filter` decides what the server is asked; what comes back is narrowed again,
 * completed from the pool and matched to the chosen state, which makes `rows`. Editing goes
 * through `useInvoiceRequest` and uploading through `useInvoiceFile`; both write to the attendee,
 * by `activityUserId`, and are given `changed` to reload with, so the caller decides what else is
 * refreshed.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useInvoiceFile } from '@/components/useInvoiceFile.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { listApplyOrders, updateActivityUser, uploadActivityUserInvoice } from '@/services/api/apply.ts'
import { chooseDeed, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import { joined } from '@/services/format/facts.ts'
import { readAll } from '@/services/manyCalls.ts'
import { changesIn } from './invoiceForm.ts'
import {
  completeFrom,
  needsInvoice,
  orderFilters,
  toRequest,
  type InvoiceRequest,
  type OrderFilter,
} from './invoices.ts'
import { requestDeeds } from './requestDeeds.ts'
import type { InvoicePool } from './useInvoicePool.ts'
import { useInvoiceRequest } from './useInvoiceRequest.ts'
import { useOrderFigures } from './useOrderFigures.ts'

const DOSSIER = 'pkg-ops-biz/apply/detail'

/** Registrations that want an invoice: what stands on it, and the invoice itself. */
export function useInvoiceOrders(page: PageState, pool: InvoicePool, changed: () => unknown) {
  const filter = reactive({ keyword: '', state: 'all' as OrderFilter })
  // The `!` holds as long as `state` is one of the values in `orderFilters`, which its type
  // ensures.
  const chosen = computed(() => orderFilters.find(({ value }) => value === filter.state)!)
  const loadPage = pagesOf(page, listApplyOrders, toRequest)
  const list = usePagedList({
    // 'all' and 'special' ask the same, as neither has a status: special ones are picked out in
    // `rows`.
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

  // Follows the pool, so rows are completed anew once it arrives, without asking for the list
  // again. `shows` has to come after completing: an order may get its special nature only from the
  // pool.
  const completed = computed(() => completeFrom(pool.whole.value ?? []))
  /** A server may pass over what it's asked. */
  const rows = computed(() => list.rows.filter(needsInvoice).map(completed.value).filter(chosen.value.shows))

  const { counts, ...sums } = useOrderFigures(list, loadPage, () => filter.state)

  // ---------- What stands on it ----------

  const lock = ref(false)
  const write = { lock, reload: changed }

  const request = useInvoiceRequest(page, {
    ...write,
    title: '编辑报名开票抬头',
    // Reads all pages for the keyword, whatever the filter says, and without `isInvoice`, so that
    // registrations wanting none can be found, too.
    async search(keyword) {
      const found = await readAll(
        (range) => loadPage(range, { keyword }),
        ({ id }) => id,
      )
      return found.map(completed.value)
    },
    /** An attendee's own name and number are those of badge and door. */
    ask(form, order) {
      // Each is undefined unless changed to something not empty. Changing only 139 to 137 asks
      // about the old name with 137.
      const { contact, mobile } = changesIn(form, order)
      if (!contact && !mobile) return undefined
      const name = `${contact ?? order.contact} ${mobile ?? order.mobile}`
      return { title: '修改参会人信息', content: `参会人姓名和手机号将同时改为「${name}」，确认继续？` }
    },
    // The id sent is the attendee's, not the order's. Details the pool had filled in are sent
    // along, since the registration itself lacks them.
    async save(form, order) {
      const { activityUserId: id } = order
      await updateActivityUser({ id, activityId: page.activityId, ...changesIn(form, order) }, page.at)
      toastSuccess('开票抬头已保存')
    },
  })

  // ---------- The invoice itself ----------

  const library = useLibraryPick(() => page.at)
  // The order whose file is on its way. It's never emptied: `uploading` heeds it only while
  // `file.busy`.
  const uploadingTo = ref('')
  const file = useInvoiceFile({
    library,
    whose: ({ contact, invoiceName }: InvoiceRequest) => joined(contact, invoiceName),
    async take({ url, name }, { activityUserId: id }) {
      await uploadActivityUserInvoice({ id, invoiceFileUrl: url, invoiceFileName: name }, page.at)
      toastSuccess('电子发票已绑定')
    },
    failed: '绑定电子发票失败',
    cut: 32,
    reload: changed,
  })
  // Busy is checked before `uploadingTo` is set, or a second tap would move the mark to an order
  // that isn't being uploaded.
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

  // Editing needs an attendee's id, as saving writes to it. A file can be replaced from here only
  // where there is one already.
  const choose = (order: InvoiceRequest) =>
    chooseDeed({
      title: order.contact || '参会人',
      actions: [
        ...requestDeeds(order),
        !!order.activityUserId && { label: '编辑抬头', icon: 'edit', run: () => request.open(order) },
        !!order.invoiceFileUrl && { label: '重传发票', icon: 'upload', run: () => upload(order) },
        !!order.id && page.mayOpen(DOSSIER) && { label: '档案', icon: 'file', run: () => openDossier(order) },
      ],
    })

  return reactive({
    ...useKeyword(filter, list.reload),
    ...sums,
    filter,
    list,
    rows,
    counts,
    request,
    library,
    upload,
    open,
    choose,
    uploading: computed(() => (file.busy ? uploadingTo.value : '')),
    // The counts reload quietly whatever is asked; `how` is for the list alone.
    reload: (how?: { quiet: boolean }) => Promise.all([counts.reload({ quiet: true }), list.reload(how)]),
  })
}
