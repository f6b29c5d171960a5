/*
 * Holds the learner whose details are open, reads their videos, and marks these as finished or
 * sets them back, singly or all together. open sets the learner and asks for the videos; after a
 * change both the videos and the learner are read again through loadAgain. The learner shown is
 * the one read since the change, or else the row that was opened. One lock covers both actions, so
 * the page can tell that either is at work.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  listVodTrainingUserVideos,
  markVodTrainingComplete,
  resetVodTrainingProgress,
} from '@/services/api/training.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf } from '@/services/format/record.ts'
import { toLearnerVideo, type Learner, type LearnerVideo } from './learners.ts'

/** One learner's courses: marked as finished, or begun anew. */
export function useLearner(page: PageState, readAgain: (learner: Learner) => Promise<Learner>) {
  // Undefined while nobody is open. The id of the courses query and the learner shown both depend
  // on it.
  const opened = shallowRef<Learner>()
  /** As they are since something was changed */
  const since = useLoad(() => readAgain(opened.value!))

  // The second function supplies the id that the first receives; it is empty when nobody is open.
  const courses = useLoad(
    async (activityUserId) => {
      const query = { activityId: page.activityId, activityUserId }
      const reply = await listVodTrainingUserVideos(query, page.at)
      return {
        videos: rowsOf(reply.list ?? reply.data).map(toLearnerVideo),
        categories: rowsOf(reply.categories).map(({ id, name }) => ({
          value: normalizeId(id) || '0',
          label: textOf(name) || '未分类课程',
        })),
      }
    },
    () => opened.value?.id ?? '',
  )
  const categoryId = ref('')
  // A chosen category that the new reply no longer has would leave an empty list with nothing to
  // explain it, so the choice falls back to '', which shows all videos.
  watch(
    () => courses.value,
    (now) => now?.categories.some(({ value }) => value === categoryId.value) || (categoryId.value = ''),
  )

  function open(chosen: Learner) {
    // Without an id the server can't be asked about this learner, so whoever was open before
    // stays.
    if (!chosen.id) return
    opened.value = chosen
    // What was read again belongs to the learner before and would otherwise be shown in place of
    // the new one, as since goes before opened.
    since.clear()
    categoryId.value = ''
    void courses.reload({ quiet: true })
  }

  // Reading the learner again goes through readAgain of the page, which also reloads the ledger.
  const loadAgain = () => Promise.all([courses.reload({ quiet: true }), since.reload({ quiet: true })])

  const lock = ref(false)
  const whose = ({ contact }: Learner) => contact || '该学员'
  const titleOf = ({ filename }: LearnerVideo) => filename || '该课程'

  // Both calls take the same arguments. Without a video the videoId is left out entirely, and the
  // request then stands for the learner as a whole.
  const send = async (call: typeof markVodTrainingComplete, { id }: Learner, video?: LearnerVideo) => {
    const { activityId, at } = page
    await call({ activityId, activityUserId: id, ...(video && { videoId: video.id }) }, at)
  }
  const options = { lock, reload: loadAgain }

  const finish = useAction(
    async (one: Learner, video: LearnerVideo | undefined) => {
      await send(markVodTrainingComplete, one, video)
      toastSuccess(video ? '已标记单课完课' : '已全部标记为完课')
    },
    {
      ...options,
      // The presence of a video decides here, in send and in the message afterwards, so question,
      // request and message agree on one course or all.
      ask: (one, video) =>
        video
          ? {
              title: '标记单课完课',
              content: `确认将学员「${whose(one)}」的课程《${titleOf(video)}》人工标记为【已完课】？`,
              confirmText: '确认标完课',
            }
          : {
              title: '一键标记全部完课',
              content: `确认将学员「${whose(one)}」本场会议所有必修录播课标记为【已完课】？`,
              confirmText: '全部标完课',
            },
      failed: '标记完课失败，请重试',
    },
  )

  const restart = useAction(
    async (one: Learner, video: LearnerVideo | undefined) => {
      await send(resetVodTrainingProgress, one, video)
      toastSuccess(video ? '已重置单课进度' : '已重置全部学习进度')
    },
    {
      ...options,
      ask: (one, video) =>
        video
          ? {
              title: '重置单课进度',
              content: `确认清零学员「${whose(one)}」在《${titleOf(video)}》的学习进度？清零后需重新观看。`,
              confirmText: '确认重置',
              tone: 'danger',
            }
          : {
              title: '重置学员全部进度',
              content: `高危操作：确认清空学员「${whose(one)}」本场会议所有录播课的学习记录与完课状态？`,
              confirmText: '确认全部重置',
              tone: 'danger',
            },
      failed: '重置进度失败，请重试',
    },
  )

  return reactive({
    learner: computed(() => opened.value && (since.value ?? opened.value)),
    /** For the notice that what shows is older than what was done */
    shown: computed(() => ({
      state: courses.state,
      stale: courses.stale || since.stale,
      loadedAt: courses.loadedAt,
      reload: loadAgain,
    })),
    courses,
    categoryId,
    open,
    busy: lock,
    finish,
    restart,
    videos: computed(() =>
      (courses.value?.videos ?? []).filter((one) => !categoryId.value || one.categoryId === categoryId.value),
    ),
    // Clearing opened also makes the courses' id empty and the learner undefined.
    close() {
      since.clear()
      opened.value = undefined
    },
  })
}
