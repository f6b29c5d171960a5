import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction, type ActionOptions } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchUpdatePhotoItemCategory,
  deletePhotoItems,
  togglePhotoItemStatus,
  topPhotoItem,
  updatePhotoItem,
} from '@/services/api/photos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import {
  isPhotoPinned,
  toPhotoForm,
  toPhotoPayload,
  validatePhotoItemEdit,
  type Photo,
  type PhotoForm,
} from './photos.ts'
import type { Photos } from './usePhotos.ts'

const PAINTED = 60 // ms: the photo shows its new state before the figures ask for the network
const TWICE = 300 // ms between the taps of a double tap: by then another photo may lie under the finger

interface Surroundings {
  page: PageState
  photos: Photos
  nameOf: (categoryId: string) => string
  reloadFigures: () => unknown
}

/** One photo after the other: published or hidden, pinned, deleted, edited. */
export function useReview({ page, photos, nameOf, reloadFigures }: Surroundings) {
  const opened = shallowRef<Photo>()
  const index = computed(() => photos.list.rows.findIndex(({ id }) => id === opened.value?.id))
  /** It stays open, whatever a reload brings; a colleague may have taken it out of the list */
  const photo = computed(() => photos.list.rows[index.value] ?? opened.value)
  /** Where it stood last */
  const place = ref(0)
  watch(index, (now) => now >= 0 && (place.value = now), { flush: 'sync' })

  /** Pinning moves it away: the review goes on beside where it stood */
  const beside = shallowRef<{ next?: Photo; previous?: Photo }>()
  const rowOf = (one?: Photo) => photos.list.rows.find(({ id }) => id === one?.id)

  const next = computed(() =>
    beside.value
      ? rowOf(beside.value.next)
      : photos.list.rows[index.value < 0 ? place.value : index.value + 1],
  )
  const previous = computed(() =>
    beside.value ? rowOf(beside.value.previous) : photos.list.rows[place.value - 1],
  )
  function show(one?: Photo) {
    opened.value = one
    beside.value = undefined
  }

  /** Shows what has become of a photo, undefined if it's gone. Where it leaves the list, the next one follows. */
  function settle(id: string, now?: Photo) {
    const follower = next.value ?? previous.value
    const stays = now ? photos.take(now) : photos.drop(id)
    if (opened.value?.id !== id) return
    if (stays) opened.value = now
    else show(follower)
  }

  async function current(id: string) {
    const now = await photos.find(id)
    if (!now) throw new Outdated('照片已有变动，请核对后再操作')
    return now
  }

  // ---------- With one tap ----------

  const busy = ref(false)
  let tappedAt = 0

  function actionOnOne(
    run: (photo: Photo) => Promise<unknown>,
    options: Pick<ActionOptions<[Photo]>, 'ask' | 'failed'>,
  ) {
    let acting = ''
    function recheck() {
      const id = acting
      reloadFigures()
      return photos.find(id).then(
        (now) => settle(id, now),
        () => {},
      )
    }
    const act = useAction(run, {
      ...options,
      lock: busy,
      reload: () => setTimeout(reloadFigures, PAINTED),
      recheck,
      refused: recheck,
    })
    return async (photo: Photo) => {
      const now = performance.now()
      if (busy.value || now - tappedAt < TWICE) return
      tappedAt = now
      acting = photo.id
      await act(photo)
    }
  }

  const turn = actionOnOne(
    async (photo) => {
      const status = photo.status ? 0 : 1
      await togglePhotoItemStatus(photo.id, status, page.at)
      settle(photo.id, { ...photo, status })
      toastSuccess(status ? '已上架展示' : '已隐藏下架')
    },
    { failed: '操作失败，请重试' },
  )

  const pin = actionOnOne(
    async (photo) => {
      if (isPhotoPinned(photo)) {
        const now = await current(photo.id)
        const unpinned = { ...now, isTop: false, paixu: isPhotoPinned(now) ? 0 : now.paixu }
        await updatePhotoItem(toPhotoPayload(unpinned, page.activityId), page.at)
        settle(photo.id, unpinned)
        toastSuccess('已取消置顶')
      } else {
        await topPhotoItem(photo.id, page.at)
        settle(photo.id, { ...photo, isTop: true, paixu: -1 })
        toastSuccess('已设为置顶精选')
      }
      if (opened.value?.id === photo.id) beside.value = { next: next.value, previous: previous.value }
      void photos.list.reload({ quiet: true }) // its place has changed
    },
    { failed: '操作失败，请重试' },
  )

  const remove = actionOnOne(
    async ({ id }) => {
      await deletePhotoItems([id], page.at)
      settle(id)
      toastSuccess('已删除照片')
    },
    {
      ask: () => ({
        title: '删除照片',
        content: '确认永久删除这张照片？删除后观众相册与人脸索引将同步移除。',
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除照片失败',
    },
  )

  // ---------- In a form ----------

  /** The next photo takes the place of one that is gone, once the form closes: a save reads it again before. */
  async function read(id: string) {
    try {
      return await current(id)
    } catch (error) {
      if (error instanceof Outdated && !busy.value) settle(id)
      throw error
    }
  }

  const form = useRecordForm({
    name: '照片信息',
    load: read,
    lock: busy,
    reload: reloadFigures,
    toForm: (sent?: Photo) => toPhotoForm(sent!),
    wrong: validatePhotoItemEdit,
    async save({ categoryId, ...typed }: PhotoForm, sent, touched) {
      const edited = {
        ...sent!,
        categoryId,
        categoryName: nameOf(categoryId),
        paixu: Number.parseInt(typed.paixu),
        likeCount: Number.parseInt(typed.likeCount),
      }
      const { activityId } = page
      if (touched.has('paixu') || touched.has('likeCount')) {
        await updatePhotoItem(toPhotoPayload(edited, activityId), page.at)
      } else if (touched.size) {
        const move = { activityId, ids: [edited.id], categoryId: categoryId || null }
        await batchUpdatePhotoItemCategory(move, page.at)
      }
      settle(edited.id, { ...edited, isTop: edited.paixu < 0 })
      toastSuccess('照片信息已更新')
    },
  })

  /** What is typed belongs to this photo: it is asked about before another one follows. */
  const afterwards = (act: (photo: Photo) => unknown) => async () => {
    if (!form.opened || (await form.leave())) await act(photo.value!)
  }

  async function step(to: Photo) {
    const isEditing = form.opened
    if (isEditing && !(await form.leave())) return
    tappedAt = 0 // whoever turned to it means this photo
    show(to)
    if (isEditing) form.open(to.id)
  }

  return reactive({
    photo,
    index,
    next,
    previous,
    step,
    form,
    busy,
    turn,
    pin,
    open: show,
    close: afterwards(() => show()),
    turnOpen: afterwards(turn),
    pinOpen: afterwards(pin),
    removeOpen: afterwards(remove),
  })
}

export type Review = ReturnType<typeof useReview>
