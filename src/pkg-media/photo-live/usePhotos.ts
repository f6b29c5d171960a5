import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import {
  batchUpdatePhotoItemCategory,
  batchUpdatePhotoItemStatus,
  deletePhotoItems,
  listPhotoItems,
} from '@/services/api/photos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readAll } from '@/services/manyCalls.ts'
import { photoMatchesFilters, statusOf, toPhoto, type Photo, type PhotoFilters } from './photos.ts'

const PAGE = 20
const FEW = 5 // left of those that are loaded: whoever goes through them finds the next ones there

const idOf = ({ id }: Photo) => id

/** The photos that the filters let through, and what is done with many of them. */
export function usePhotos(page: PageState, reload: (how: { quiet: boolean }) => unknown) {
  const filter = reactive<PhotoFilters>({ status: 'all', categoryId: '' })
  const load = pagesOf(page, listPhotoItems, toPhoto)
  const list = usePagedList({
    question: () => ({ status: statusOf(filter.status), categoryId: filter.categoryId }),
    load,
    key: idOf,
    limit: PAGE,
  })
  const selection = useSelection({ rows: () => list.rows, key: idOf, hidden: 'dropped' })

  function show(change: Partial<PhotoFilters>) {
    Object.assign(filter, change)
    selection.clear()
    return list.reload()
  }

  /** A photo as it is now, undefined if it's gone. No call reads a single one; most stand where they stood. */
  async function find(id: string) {
    const place = Math.max(0, list.rows.map(idOf).indexOf(id))
    const isIt = (photo: Photo) => photo.id === id
    const likely = await load({ page: 1 + Math.floor(place / PAGE), limit: PAGE })
    return likely?.list?.find(isIt) ?? (await readAll(load, idOf)).find(isIt)
  }

  /** Puts a changed photo in its place; answers whether it's still in the list. */
  function take(photo: Photo): boolean {
    if (!photoMatchesFilters(photo, filter)) return drop(photo.id)
    const isShown = list.rows.some(({ id }) => id === photo.id)
    list.replace(photo)
    // What is on its way may be older, and so may be what another filter has brought meanwhile
    if (list.reloading || !isShown) void list.reload({ quiet: true })
    return true
  }

  function drop(id: string): false {
    list.remove(id)
    if (list.reloading || (!list.rows.length && !list.ended)) void list.reload({ quiet: true })
    else if (list.rows.length <= FEW) void list.more()
    return false
  }

  // ---------- Many of them ----------

  const busy = ref(false)
  /** What a reload has taken out of the list while the question stood there isn't ticked any more. */
  const forAll = { lock: busy, reload }

  const turnAll = useAction(
    async (status: 0 | 1) => {
      const { ids } = selection
      if (!ids.length) return false
      await batchUpdatePhotoItemStatus({ activityId: page.activityId, ids, status }, page.at)
      selection.clear()
      toastSuccess(`已${status ? '批量上架' : '批量隐藏'} ${ids.length} 张`)
    },
    {
      ask: (status) => ({
        title: status ? '确认批量上架' : '确认批量隐藏',
        content: `确定将已选中的 ${selection.ids.length} 张照片${status ? '全部上架展示' : '全部隐藏下架'}吗？`,
        confirmText: status ? '批量上架' : '批量隐藏',
      }),
      ...forAll,
      failed: '批量操作失败',
    },
  )

  const removeAll = useAction(
    async () => {
      const { ids } = selection
      if (!ids.length) return false
      await deletePhotoItems(ids, page.at)
      selection.clear()
      toastSuccess(`已删除 ${ids.length} 张照片`)
    },
    {
      ask: () => ({
        title: '确认批量删除照片',
        content: `确定永久删除选中的 ${selection.ids.length} 张现场照片吗？删除后观众相册与人脸索引将同步移除，不可恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      ...forAll,
      failed: '批量删除失败',
    },
  )

  const moveAll = useAction(
    async (categoryId: string, name: string) => {
      const { ids } = selection
      if (!ids.length) return false
      const move = { activityId: page.activityId, ids, categoryId: categoryId || null }
      await batchUpdatePhotoItemCategory(move, page.at)
      selection.clear()
      toastSuccess(`已移动 ${ids.length} 张至「${name}」`)
    },
    { ...forAll, failed: '移动分类失败' },
  )

  return reactive({
    list,
    filter,
    show,
    find,
    take,
    drop,
    selection,
    busy,
    turnAll,
    removeAll,
    moveAll,
  })
}

export type Photos = ReturnType<typeof usePhotos>
