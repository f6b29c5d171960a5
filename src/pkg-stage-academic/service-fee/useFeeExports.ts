/*
 * Starts the exports of a conference's experts, follows their progress and copies links to the
 * results. The archive of everything is one job, held in `pack` and asked about by a timer until
 * it is over. The archives for halls are a list of up to ten jobs, fetched again after one is
 * created or retried. The bank list and the identity cards need no job, only a link. Nothing is
 * downloaded here: links go to the clipboard as full addresses.
 */
import { reactive, shallowRef } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { sayFailure, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  batchPayTemplateUrl,
  expertMaterialsJobStart,
  expertMaterialsJobStatus,
  idCardPrintPdfUrl,
  venueExportJobCreate,
  venueExportJobDownloadUrl,
  venueExportJobList,
  venueExportJobRetry,
} from '@/services/api/expertExports.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { jobStates, type Lamp } from '@/services/format/labels.ts'
import { countOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { isOutage } from '@/services/request.ts'
import { defaultServerAddress } from '@/services/settings.ts'

/**
 * Keyed by the lower-case states of the hall jobs; the archive of everything has upper-case states
 * of its own.
 */
const statuses: Record<string, Lamp> = {
  pending: jobStates.queued,
  processing: jobStates.packing,
  generated: jobStates.generated,
  failed: jobStates.failed,
  expired: { ...jobStates.expired, tone: 'danger' },
}

type VenueExportJob = ReturnType<typeof toVenueExportJob>

function toVenueExportJob(row: Row) {
  const id = normalizeId(row.id)
  const { fileName, createOn, status } = textsOf(row, 'fileName', 'createOn', 'status')
  // A status that isn't in the table shows as the server wrote it, and an empty one as still in
  // progress.
  const state: Lamp = statuses[status] ?? { label: status || '处理中', tone: 'warn' }
  // Without a file name the last six characters of the id stand in: job 1234567890 becomes
  // #567890.
  return { id, name: fileName || `任务 #${id.slice(-6)}`, createOn, status, state }
}

/** Everything about the experts in one archive, while the server packs it */
interface MaterialsPack {
  jobId: string
  fileName: string
  status: string
  percent: number
  downloadUrl: string
}
/**
 * Only these two stop the timer's questions; under any other status the job goes on being asked
 * about.
 */
const isOver = ({ status }: MaterialsPack) => ['COMPLETED', 'FAILED'].includes(status)

/** Archives and lists for the finance department. Their links are opened on a computer. */
export function useFeeExports(page: PageState) {
  // Read once, so the page must know its conference by the time this runs.
  const { activityId } = page

  // ---------- Everything in one archive ----------

  const pack = shallowRef<MaterialsPack>()
  const startPack = useAction(
    async () => {
      const { jobId, fileName } = await expertMaterialsJobStart({ activityId }, page.at)
      if (!jobId) throw new Error('创建打包任务失败')
      const name = fileName || '专家资料全案包.zip'
      // Shown until the first reply comes. The running status is what lets the next `look` ask
      // about this job.
      pack.value = { jobId, fileName: name, status: 'RUNNING', percent: 5, downloadUrl: '' }
    },
    { failed: '启动打包失败' },
  )

  async function look() {
    const asked = pack.value
    if (!asked || isOver(asked)) return
    // `pack` is replaced as a whole and never changed in place, and a shallow ref hands back the
    // very same object. Identity therefore tells whether a newer job or reply came in meanwhile;
    // without this check, a late answer about an old job would overwrite it.
    const isStill = () => pack.value === asked
    try {
      const reply = await expertMaterialsJobStatus(asked.jobId, page.at)
      if (!isStill()) return
      // Caught just below, so a failure the server reports takes the same way as one of the call.
      if (reply.status === 'FAILED') throw new Error(textOf(reply.errorMsg) || '打包失败')
      // Empty texts are dropped, so a reply without a file name or link keeps the one from before.
      const told = Object.entries(textsOf(reply, 'fileName', 'status', 'downloadUrl'))
      const percent = countOf(reply.percent, asked.percent)
      pack.value = { ...asked, ...Object.fromEntries(told.filter(([, text]) => text)), percent }
      if (reply.status === 'COMPLETED') toastSuccess('全案包已生成，可下载或转发')
    } catch (error) {
      if (isOutage(error) || !isStill()) return // a lost reply ends nothing: it's asked again
      // Makes `isOver` true, so nothing more is asked until another pack is started.
      pack.value = { ...asked, status: 'FAILED' }
      sayFailure(error, '打包失败')
    }
  }
  usePageTimer(2000, look)

  // ---------- An archive a hall ----------

  const jobs = useLoad(async () => {
    const reply = await venueExportJobList({ activityId, page: 1, limit: 10 }, page.at)
    return rowsOf(reply.page?.list).map(toVenueExportJob)
  })
  // The first load starts during setup, and nothing waits for it.
  void jobs.reload({ quiet: true })

  const createJob = useAction(
    async () => {
      await venueExportJobCreate({ activityId }, page.at)
      toastSuccess('会场劳务资料包任务已提交')
    },
    { failed: '创建任务失败', reload: jobs.reload },
  )
  const retryJob = useAction(
    async ({ id }: VenueExportJob) => {
      await venueExportJobRetry(id, page.at)
      toastSuccess('已重新加入队列')
    },
    { failed: '重试失败', reload: jobs.reload },
  )

  // A relative path is completed with the default server's address, so the link also opens outside
  // the app; a full one keeps its own host.
  const copyLink = (url: string, done: string) => copyText(new URL(url, defaultServerAddress).href, done)
  const copyForComputer = (url: string) => copyLink(url, '导出链接已复制，可在电脑浏览器下载')
  const copyToForward = (url: string) => copyLink(url, '下载链接已复制，可转发微信')

  return reactive({
    pack,
    startPack,
    jobs,
    createJob,
    retryJob,
    copyToForward,
    copyBankList: () => copyForComputer(batchPayTemplateUrl(activityId)),
    copyIdCards: () => copyForComputer(idCardPrintPdfUrl(activityId)),
    copyJob: ({ id }: VenueExportJob) => copyToForward(venueExportJobDownloadUrl(id)),
  })
}
