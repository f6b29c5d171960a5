/*
 * Lets staff create, edit and delete the chapters of one hall and switch a video between required
 * and optional. The three actions share the busy flag of the hall's video list, and all hand over
 * the same reload, which tells the caller of the change and then reads the videos again. Chapters
 * are looked up in the full list from the server, both for editing and for finding equal names.
 */
import { computed, reactive, toRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchUpdatePlaceVideos,
  deletePlaceVideoCategories,
  listPlaceVideoCategories,
  savePlaceVideoCategory,
  updatePlaceVideoCategory,
} from '@/services/api/hallVideos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { toHallChapter, type HallChapter, type HallVideo } from '../hall-videos/hallVideos.ts'
import type { HallVideos } from '../hall-videos/useHallVideos.ts'

interface Hall {
  activityId: string
  placeId: string
  at: string
}

/** The chapters of one hall's courses, and what everybody has to finish. */
export function useChapters({ activityId, placeId, at }: Hall, videos: HallVideos, changed: () => unknown) {
  // Sent with each change; activityId is left out altogether when it is empty.
  const place = { placeId, ...(activityId && { activityId }) }
  const afterwards = {
    lock: toRef(videos, 'busy'),
    // The caller hears of the change first and isn't waited for; only the reading of the videos is
    // handed back.
    reload(how: { quiet: boolean }) {
      changed()
      return videos.reload(how)
    },
  }
  const readAll = async () => rowsOf((await listPlaceVideoCategories(placeId, at)).list).map(toHallChapter)

  const form = useRecordForm({
    name: '章节',
    // One chapter is picked out of the whole list. An id that is no longer there gives undefined.
    load: async (id) => (await readAll()).find((chapter) => chapter.id === id),
    // A new chapter starts as required and with status 1; an existing 0 is kept, because ??
    // replaces only null and undefined.
    toForm: (sent?: HallChapter) => ({
      name: sent?.name ?? '',
      description: sent?.description ?? '',
      isRequired: sent?.isRequired ?? 1,
      status: sent?.status ?? 1,
    }),
    wrong: ({ name }) => (name.trim() ? '' : '请输入章节名称'),
    // A chapter that was loaded is updated under its id, otherwise a new one is created. Name and
    // description are trimmed here, after the spread of what was typed.
    async save(typed, sent) {
      const chapter = { ...place, ...typed, name: typed.name.trim(), description: typed.description.trim() }
      if (sent) await updatePlaceVideoCategory({ id: sent.id, ...chapter }, at)
      else await savePlaceVideoCategory(chapter, at)
      toastSuccess(sent ? '章节已更新' : '章节已创建')
    },
    // Compares with the trimmed name, as that is what save sends.
    alike: async ({ name }) =>
      (await readAll()).filter((chapter) => chapter.name === name.trim()).map(({ id }) => id),
    failed: '保存章节失败，请重试',
    ...afterwards,
  })

  const remove = useAction(
    async ({ id }: HallChapter) => {
      await deletePlaceVideoCategories({ ...place, ids: [id] }, at)
      // The list would otherwise stay on a chapter that is gone. Leaving isn't awaited, so the
      // deletion doesn't wait for it.
      if (videos.chapterId === id) void videos.leaveChapter()
      toastSuccess('章节已删除')
    },
    {
      ask: ({ name }) => ({
        title: '删除课程章节',
        content: `确认删除章节「${name}」吗？删除后下属视频与学员学习进度均保留，视频会自动移入「未分类」。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除章节失败，请重试',
      ...afterwards,
    },
  )

  const turnRequired = useAction(
    async ({ id, isRequired }: HallVideo) => {
      // Sends the opposite of what the passed row says: a video with isRequired 1 is sent 0 and
      // reported as optional.
      await batchUpdatePlaceVideos({ ...place, ids: [id], isRequired: isRequired ? 0 : 1 }, at)
      toastSuccess(isRequired ? '已设为选修课' : '已设为必修课')
    },
    { ...afterwards, failed: '切换必修/选修状态失败' },
  )

  return reactive({
    form,
    remove,
    turnRequired,
    /** The one whose videos show */
    chosen: computed(() => videos.chapters.value?.list.find(({ id }) => id === videos.chapterId)),
  })
}

export type Chapters = ReturnType<typeof useChapters>
