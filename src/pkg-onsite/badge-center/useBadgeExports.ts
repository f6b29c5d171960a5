/*
 * Lists the PDF jobs, holds the sheet that orders a new one, and runs the actions on a job.
 * Submitting, retrying and cancelling share the desk's lock and the list's reload, while a refresh
 * replaces just one row. An ordinary order and a reprint use the same sheet; `reprint` tells them
 * apart, so `configure` and `close` set it together with `open`.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import {
  badgePdfDownloadUrl,
  cancelBadgePrintExport,
  createBadgePdfExport,
  getBadgePrintExport,
  listBadgePrintExports,
  retryBadgePrintExport,
} from '@/services/api/badges.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastInfo, toastSuccess } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import type { BadgeExportHabits } from './badgeExport.ts'
import { toBadgePrintExport, type BadgePrintExport, type BadgeReprintContext } from './badgeModel.ts'

/** PDFs with many badges, made by the backend in the background. `submitted`: a new one was accepted. */
export function useBadgeExports(desk: BadgeDesk, submitted: () => void) {
  const list = usePagedList({
    load: pagesOf(desk.page, listBadgePrintExports, toBadgePrintExport),
    // `refreshExportJob` relies on this key to find the row that it replaces.
    key: ({ id }: BadgePrintExport) => id,
  })
  const changing = { cut: 28, lock: desk.lock, reload: list.reload }
  const nameOf = ({ templateName }: BadgePrintExport) => templateName || '胸卡 PDF'

  // ---------- A new one ----------

  const open = ref(false)
  /** Set: badges of an earlier batch are printed again */
  const reprint = shallowRef<BadgeReprintContext>()
  // `close` leaves these alone, so the next sheet opens with the same habits.
  const habits = reactive<BadgeExportHabits>({ printMode: 'onsite', autoTemplate: true })

  function configure(context?: BadgeReprintContext) {
    // Called without a context this also drops an earlier one, so that an ordinary export can't
    // turn into a reprint.
    reprint.value = context
    open.value = true
  }
  function close() {
    open.value = false
    reprint.value = undefined
  }

  const once = useRequestId(() => makeRequestId('mob'))
  const submitPdfExportJob = useAction(
    async (choices: object) => {
      // If this fails, nothing below runs: the sheet stays open with its choices and its reprint
      // context, and the roster keeps its selection.
      await once(choices, (requestId) => createBadgePdfExport({ requestId, ...choices }, desk.page.at))
      toastSuccess('已提交 PDF 制证任务')
      close()
      submitted()
    },
    { ...changing, failed: '提交 PDF 任务失败' },
  )

  // ---------- Those under way, and what became of them ----------

  const refreshExportJob = useAction(
    async ({ id }: BadgePrintExport) => {
      const { job } = await getBadgePrintExport(id, desk.page.at)
      // The id of the tapped row is put back over the converted one, so the key stays the same
      // even if the answer lacks it. Without a job in the answer the row stays as it was.
      if (job) list.replace({ ...toBadgePrintExport(job), id })
      toastSuccess('任务进度已刷新')
    },
    { failed: '刷新任务进度失败', lock: desk.lock },
  )

  const confirmRetryExport = useAction(
    async ({ id }: BadgePrintExport) => {
      await retryBadgePrintExport(id, desk.page.at)
      toastSuccess('已重新提交任务')
    },
    {
      ...changing,
      ask: (job) => ({
        title: '重试 PDF 导出任务',
        content: `确认重新生成「${nameOf(job)}」导出任务？`,
        confirmText: '确认重试',
      }),
      failed: '重试失败',
    },
  )

  const confirmCancelExport = useAction(
    async ({ id }: BadgePrintExport) => {
      await cancelBadgePrintExport(id, desk.page.at)
      toastInfo('任务已取消')
    },
    {
      ...changing,
      ask: (job) => ({
        title: '取消导出任务',
        content: `确认取消「${nameOf(job)}」后台制证任务？`,
        confirmText: '确认取消',
        tone: 'danger',
      }),
      failed: '取消失败',
    },
  )

  // Takes no lock, so a download can start while another action runs. A job without a template
  // name is saved as 参会胸卡.pdf.
  const downloadExportPdf = ({ id, templateName }: BadgePrintExport) =>
    openOwnFile(badgePdfDownloadUrl(id), `${templateName || '参会胸卡'}.pdf`, desk.page.at)

  // Wrapping in `reactive` unwraps the refs, so users read `exports.open` without `.value`.
  return reactive({
    list,
    open,
    reprint,
    habits,
    configure,
    close,
    submitPdfExportJob,
    refreshExportJob,
    confirmRetryExport,
    confirmCancelExport,
    downloadExportPdf,
  })
}
