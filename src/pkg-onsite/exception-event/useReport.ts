/*
 * Drives the dialog that reports a new work order: a record form checks, confirms and sends it,
 * while a separate flag shows or hides it. When a reply was lost, `find` looks for the same report
 * among the stored orders and keeps the row in `arrived`, which `load` hands back. The form shares
 * the `busy` lock with the other actions on orders.
 */
import { computed, reactive, ref, toRef, watch } from 'vue'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { saveExceptionEvent } from '@/services/api/exceptions.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import type { WorkOrders } from './useWorkOrders.ts'
import { isReported, presetReport, reportBody, reportFault, toReport } from './workOrders.ts'

/** Reports what has gone wrong. */
export function useReport(orders: WorkOrders) {
  const { page } = orders
  /** What had got through, though its reply was lost */
  let arrived: Row | undefined

  const form = useRecordForm({
    name: '工单',
    load: async () => arrived,
    toForm: toReport,
    wrong: reportFault,
    async save(report, sent, touched) {
      // Photos that were never uploaded aren't part of the body, so they alone must not count as a
      // change and send a report that is already stored a second time.
      touched.delete('unsent')
      // Written anew since then, it is another report
      if (!sent || touched.size) await saveExceptionEvent(reportBody(report, page.activityId), page.at)
      toastSuccess('异常工单已提交')
    },
    async find(report) {
      const found = await orders.findByTitle(report.title.trim())
      // The title only narrows the search; the whole body has to match. No match empties `arrived`
      // again.
      arrived = found.find((row) => isReported(row, report, page.activityId))
      return arrived && normalizeId(arrived.id)
    },
    ask(): HostModalOptions {
      const { type, title, unsent } = form.value!
      const left = unsent.length ? `${unsent.length} 张凭证尚未上传，不会随工单提交。` : ''
      return {
        title: '提交异常工单',
        content: `确认上报「${type}」工单：${title.trim()}？${left}`,
        confirmText: '确认提交',
      }
    },
    failed: '提交失败',
    lock: toRef(orders, 'busy'),
    reload: orders.list.reload,
  })

  /** Put aside, it keeps what was written */
  const shown = ref(false)
  function open(presets?: Parameters<typeof presetReport>[0]) {
    if (presets) form.open('', presetReport(presets))
    else if (!form.opened) form.open()
    shown.value = true
  }

  // What was handed over goes before the query, and one without a `presetType` is passed over.
  const presets = [page.handed, page.query].find(({ presetType }) => presetType)
  if (presets)
    watch(
      () => page.ready,
      () => open(presets),
      { once: true },
    )

  return reactive({
    form,
    open,
    visible: computed(() => shown.value && form.opened),
    hide: () => (shown.value = false),
  })
}

export type Report = ReturnType<typeof useReport>
