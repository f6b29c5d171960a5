/*
 * Reports how far a conference's face index has got, submits photos to it, empties it and checks
 * the face service. Submitting only starts a job on the server: `index` marks `stats` as indexing,
 * and the timer rereads `stats` while that flag is set. `index` and `clear` both hand over
 * `stats.reload`, so they refresh the same figures. The health check keeps its result apart from
 * them.
 */
import { reactive } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  checkPhotoFaceHealth,
  clearPhotoFaces,
  getPhotoFaceStats,
  indexPhotoFaces,
} from '@/services/api/photos.ts'
import { toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { countOf, isRecord } from '@/services/format/record.ts'
import { toFaceHealth, toFaceIndexStats } from './album.ts'

const PAUSE = 4000

/** The index of faces, by which guests find their own photos. */
export function useFaceIndex(page: PageState) {
  const stats = useLoad(async () => {
    const reply = await getPhotoFaceStats(page.activityId, page.at)
    // The figures may lie under `stats`, under `data` or directly in the reply, which is then
    // copied as a whole.
    return toFaceIndexStats(reply.stats ?? reply.data ?? { ...reply })
  })
  // What got lost on the way says nothing about the job: it's asked again
  usePageTimer(PAUSE, () => stats.value?.indexing && stats.reload({ quiet: true }))

  const index = useAction(
    async (reindexFailedOnly: boolean) => {
      const { activityId, at } = page
      const { result, data } = await indexPhotoFaces({ activityId, reindexFailedOnly }, at)
      const reply = result ?? data ?? {}
      const submitted = countOf(reply.submitted)
      // With nothing submitted no job was started, so `stats` is left alone and the polling isn't
      // set off.
      if (submitted) {
        // Whatever becomes of the next read: the job runs, and is asked about
        const known = isRecord(reply.stats) ? toFaceIndexStats(reply.stats) : stats.value!
        // The flag is set even if the reply's own figures lack it, since the timer asks only while
        // it is on. A later read replaces it, and polling ends once that read reports no indexing.
        stats.value = { ...known, indexing: true }
        toastSuccess(`已提交 ${submitted} 张照片异步建档`, 2400)
      } else toastInfo(reindexFailedOnly ? '暂无建档失败的照片' : '暂无待建档或失败的照片')
    },
    {
      ask(failedOnly) {
        // The question quotes these counts, so the figures must have been loaded before `index` is
        // called.
        const { pendingPhotos, failedPhotos } = stats.value!
        const confirmText = '立即提交'
        return failedOnly
          ? {
              title: '仅重试失败项建档',
              confirmText,
              content: `确认仅对当前 ${failedPhotos} 张建档失败的照片重新发起异步人脸建档吗？`,
            }
          : {
              title: '全量 AI 人脸建档',
              confirmText,
              content: `当前待建档 ${pendingPhotos} 张、失败 ${failedPhotos} 张。确认立即提交异步人脸建档队列？`,
            }
      },
      failed: '提交人脸建档失败',
      reload: stats.reload,
    },
  )

  const clear = useAction(
    async () => {
      const { removed } = await clearPhotoFaces(page.activityId, page.at)
      toastSuccess(`已清空 ${countOf(removed)} 条人脸索引`, 2400)
    },
    {
      ask: () => ({
        title: '确认清空会议人脸库',
        content:
          '清空后将移除本场会议在阿里云人脸库中的全部索引记录，前台刷脸找图将暂时无法匹配旧照片（照片原图不会删除，可随时重新全量建档）。确认继续？',
        confirmText: '确认清空',
        tone: 'danger',
      }),
      failed: '清空人脸库失败',
      reload: stats.reload,
    },
  )

  const health = useLoad(async () => {
    const reply = await checkPhotoFaceHealth(page.activityId, page.at)
    return toFaceHealth(reply.health ?? reply.data ?? {})
  })
  const check = useAction(
    async () => {
      // The earlier verdict goes first: if the check fails, it mustn't stand there as the current
      // one.
      health.clear()
      // A quiet reload answers with a falsy value on failure; throwing its stored error lets the
      // action report it. A service that replies but isn't available is a result, not a failure,
      // and gets the warning below.
      if (!(await health.reload({ quiet: true }))) throw health.error
      if (health.value!.available) toastSuccess('人脸服务连通正常')
      else toastWarning('人脸服务未就绪')
    },
    { failed: '人脸服务检测失败' },
  )

  return reactive({ stats, index, clear, health, check })
}
