/*
 * Keeps the videos and chapters of one hall and runs what can be done to them: choose a chapter,
 * reorder, pull, switch, remove and edit. The chosen chapter is the question behind the video
 * list, and an unsaved order of ids lies over that list until it is saved or dropped. The actions
 * and the form share one lock and one way to reload, which first tells the caller that something
 * changed. Loading starts as soon as the composable is called, so the hall's ids must be known by
 * then.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchSortPlaceVideos,
  deletePlaceVideos,
  getPlaceVideo,
  listPlaceVideoCategories,
  listPlaceVideos,
  pullPlaceVideo,
  updatePlaceVideo,
} from '@/services/api/hallVideos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { countOf, rowsOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import {
  buildVideoUpdatePayload,
  renumberPaixu,
  toHallChapter,
  toHallVideo,
  toVideoForm,
  UNCATEGORIZED,
  type HallVideo,
  type HallVideoWords,
} from './hallVideos.ts'

interface Hall {
  /**
   * May be empty; it is then left out of what the server is asked.
   */
  activityId: string
  placeId: string
  /** Names its recordings in the cloud; a hall may get it while this lives */
  readonly pushKey: string
  /**
   * Goes along as the last argument of each call to the server.
   */
  at: string
}

/** The videos of one hall, for as long as what shows them lives: another hall gets another one, by a `:key`. */
export function useHallVideos(hall: Hall, words: HallVideoWords, changed: () => unknown = () => {}) {
  // Read once, so a later change of these two goes unnoticed. `pushKey` is left on `hall` and read
  // when needed, because it may arrive later.
  const { placeId, at } = hall
  // Spreading an empty string adds nothing, so without an activity the key is absent instead of
  // empty.
  const place = { placeId, ...(hall.activityId && { activityId: hall.activityId }) }

  // ---------- Chapters and videos ----------

  /** Empty: all; or UNCATEGORIZED, or a chapter */
  const chapterId = ref('')
  const chapters = useLoad(async () => {
    const { list, uncategorizedCount, totalCount } = await listPlaceVideoCategories(placeId, at)
    return {
      list: rowsOf(list).map(toHallChapter),
      uncategorized: countOf(uncategorizedCount),
      total: countOf(totalCount),
    }
  })
  const videos = useLoad(
    (categoryId) =>
      readAll(
        async (part) => {
          // The empty choice becomes undefined, which means all chapters; UNCATEGORIZED is sent as
          // it stands.
          const query = { ...part, ...place, categoryId: categoryId || undefined }
          const { page, list } = await listPlaceVideos(query, at)
          // The answer may hold its videos in `page` or directly in `list`; both end up in the
          // same shape.
          const found = page ?? { list }
          return { ...found, list: found.list?.map(toHallVideo) }
        },
        ({ id }) => id,
      ),
    () => chapterId.value,
  )

  function reload(how?: { quiet: boolean }) {
    // Chapter counts change with the videos, so both are read again. Nobody waits for the
    // chapters: the result is that of the videos alone.
    void chapters.reload({ quiet: true })
    return videos.reload(how)
  }
  void reload({ quiet: true })

  /** Ids as somebody has put them, not saved yet: it lasts through a reload */
  const order = shallowRef<string[]>()
  // There is a draft exactly while `order` is set, even if moves back and forth have restored the
  // old sequence.
  const mayDrop = useDraft(() => order.value !== undefined, {
    title: '放弃未保存的排序',
    content: '已调整的视频顺序还没有保存。',
    cancelText: '继续调整',
  })
  function show(id: string) {
    // Must come before the reload, which reads the chapter from here. The order goes too, since
    // its ids belong to the chapter just left.
    chapterId.value = id
    order.value = undefined
    return videos.reload()
  }
  // Gives false, and changes nothing, when somebody would rather keep the unsaved order.
  const choose = async (id: string) => (await mayDrop()) && show(id)
  /** Its chapter is gone, and with it the order that somebody has put */
  const leaveChapter = () => show('')

  watch(
    () => chapters.value,
    (now) => {
      // The first two are no chapters of the server's and always count as known; otherwise
      // choosing them would lead straight back to all.
      const known = ['', UNCATEGORIZED, ...(now?.list ?? []).map(({ id }) => id)]
      if (now && !known.includes(chapterId.value)) void leaveChapter()
    },
  )

  // ---------- Their order ----------

  const rows = computed(() => {
    const all = videos.value ?? []
    const placeOf = ({ id }: HallVideo) => {
      // Videos that the order doesn't know, such as newly pulled ones, go to the end.
      const index = order.value!.indexOf(id)
      return index < 0 ? Infinity : index
    }
    // Two unknown videos give Infinity - Infinity, which is NaN; `|| 0` makes them equal, and the
    // stable sort keeps them as loaded. With the order b, a and the videos a, b, c, the result is
    // b, a, c.
    return order.value ? all.toSorted((a, b) => placeOf(a) - placeOf(b) || 0) : all
  })

  // Swaps a video with its neighbour, starting from the rows as shown, so that several moves add
  // up. There must be a neighbour on that side.
  function move(video: HallVideo, by: 1 | -1) {
    const ids = rows.value.map(({ id }) => id)
    const from = ids.indexOf(video.id)
    ;[ids[from], ids[from + by]] = [ids[from + by]!, ids[from]!]
    // A new array each time: a shallowRef notices only replacement, not changes inside.
    order.value = ids
  }

  /** All that belongs to a hall waits for one another. */
  const busy = ref(false)
  // Both the uncategorized videos and the whole list go out with null as their chapter.
  const sorted = () => ({
    ...place,
    categoryId: chapterId.value === UNCATEGORIZED ? null : chapterId.value || null,
  })
  const afterwards = {
    lock: busy,
    reload: (how: { quiet: boolean }) => {
      changed()
      return reload(how)
    },
  }

  const saveOrder = useAction(
    async () => {
      // All rows go along, not just the moved ones: b, a, c are sent with the weights 10, 20, 30.
      await batchSortPlaceVideos({ ...sorted(), items: renumberPaixu(rows.value), naturalSort: false }, at)
      // Only after the server has agreed: if the call fails, the order stays and can be saved
      // again.
      order.value = undefined
      toastSuccess(words.sorted)
    },
    { ...afterwards, failed: words.sortFailed },
  )

  const sortNaturally = useAction(
    async () => {
      // No items are sent, as the server works out this order itself. Success also discards an
      // order put by hand.
      await batchSortPlaceVideos({ ...sorted(), naturalSort: true }, at)
      order.value = undefined
      toastSuccess('已按自然顺序重排')
    },
    {
      ...afterwards,
      // The server sorts by chapter, and knows none for these
      ask: () => ({
        title: words.natural.title,
        content:
          words.natural.content + (chapterId.value === UNCATEGORIZED ? words.natural.uncategorized : ''),
        confirmText: '立即重排',
      }),
      failed: '自然排序失败，请重试',
    },
  )

  const pull = useAction(
    async () => {
      await pullPlaceVideo(hall.pushKey.trim(), at)
      toastSuccess(words.pull.done)
    },
    {
      ...afterwards,
      ask: () => ({ title: words.pull.title, content: words.pull.content, confirmText: '立即拉取' }),
      failed: words.pull.failed,
    },
  )

  // ---------- One of them ----------

  const turn = useAction(
    async ({ id, status }: HallVideo) => {
      // Sends just the id and the flipped status: 1 becomes 0, and 0 becomes 1. The message below
      // goes by the status before the change.
      await updatePlaceVideo({ id, status: status ? 0 : 1 }, at)
      toastSuccess(status ? words.turned.off : words.turned.on)
    },
    { ...afterwards, failed: words.turned.failed },
  )

  const remove = useAction(
    async ({ id }: HallVideo) => {
      await deletePlaceVideos([id], false, at)
      toastSuccess('已移除该回放记录')
    },
    {
      ...afterwards,
      // An unnamed video is asked about by its id.
      ask: ({ id, filename }) => ({
        title: '高危确认：移除回放视频',
        content: `确认从当前直播间移除回放《${filename || id}》吗？\n\n安全说明：该操作仅解除当前会场绑定并隐藏回放，不会物理删除阿里云云端源片。`,
        confirmText: '确认移除',
        tone: 'danger',
      }),
      failed: '移除回放记录失败，请重试',
    },
  )

  const form = useRecordForm({
    name: '视频信息',
    // Returns the server's row as it came; saving needs its other fields again.
    async load(id) {
      const { placeActivityVideo, data } = await getPlaceVideo(id, at)
      return placeActivityVideo ?? data
    },
    toForm: (sent?: Row) => toVideoForm(sent ?? {}),
    wrong: ({ filename }) => (filename.trim() ? '' : words.form.noName),
    async save(typed, sent, touched) {
      // `sent` is the row that was loaded. The required flag and the status override it only if
      // somebody touched them.
      await updatePlaceVideo(buildVideoUpdatePayload(sent!, typed, touched), at)
      toastSuccess(words.form.saved)
    },
    failed: words.form.failed,
    ...afterwards,
  })

  // `reactive` unwraps the refs, so users read `videos.rows` and the like without `.value`.
  return reactive({
    words,
    canPull: computed(() => hall.pushKey.trim() !== ''),
    busy,
    reload,
    chapters,
    chapterId,
    choose,
    leaveChapter,
    videos,
    rows,
    move,
    mayDrop,
    isMoved: computed(() => order.value !== undefined),
    saveOrder,
    sortNaturally,
    pull,
    turn,
    remove,
    form,
  })
}

export type HallVideos = ReturnType<typeof useHallVideos>
