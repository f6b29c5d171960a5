import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deletePhotoCategories,
  listPhotoCategories,
  listPhotoCategoryOptions,
  savePhotoCategory,
  updatePhotoCategory,
  type CategoriesReply,
} from '@/services/api/photos.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { nextPaixu, toCategoryForm, toPhotoCategory, type PhotoCategory } from './album.ts'

const MOST = 100

/** The album's categories. `changed`: photos name theirs. */
export function useCategories(page: PageState, changed: () => unknown) {
  // The rows may come as `page.list`, `list` or `data`, tried in that order; a reply with none of
  // them gives an empty list. The `page` here is the reply's and hides the outer one.
  const toList = ({ page, list, data }: CategoriesReply, isBrief?: boolean) =>
    (page?.list ?? list ?? data ?? []).map((row) => toPhotoCategory(row, isBrief))
  async function read() {
    const { activityId, at } = page
    return toList(await listPhotoCategories({ activityId, page: 1, limit: MOST }, at))
  }
  /** While the list fails, a short one stands in. */
  const readNames = () =>
    read().catch(async () => toList(await listPhotoCategoryOptions(page.activityId, page.at), true))
  const load = useLoad(readNames)
  const list = computed(() => load.value ?? [])
  const nameOf = (id: string) => list.value.find((one) => one.id === id)?.name ?? '未分类'

  // Goes through `read`, not `readNames`: an update sends name, paixu and status back, so a brief
  // row won't do. If the full read fails, this fails too.
  async function current(wanted: string) {
    const now = (await read()).find(({ id }) => id === wanted)
    if (!now) throw new Outdated('分类已有变动，请核对后再操作')
    return now
  }

  const busy = ref(false)
  function reload() {
    changed()
    return load.reload({ quiet: true })
  }

  /** Those that stood there before a new one was sent */
  let known: string[] = []
  const form = useRecordForm({
    name: '分类',
    load: current,
    toForm: toCategoryForm,
    lock: busy,
    reload,
    wrong({ name }) {
      const { length } = name.trim()
      return !length ? '请输入分类名称' : length > 100 ? '分类名称不能超过 100 个字符' : ''
    },
    async save({ name, paixu, status }, sent) {
      const { activityId, at } = page
      // Text that doesn't start with a number gives 0: "12" becomes 12, "" and "abc" become 0.
      const category = { activityId, name: name.trim(), paixu: Number.parseInt(paixu) || 0, status }
      known = list.value.map(({ id }) => id)
      if (sent) await updatePhotoCategory({ id: sent.id, ...category }, at)
      else await savePhotoCategory(category, at)
      toastSuccess(sent ? '分类已更新' : '分类已新建')
    },
    // An older category of the same name must not pass for the new one: with "4" in `known`, a
    // match under "4" is skipped and one under "9" is returned.
    find: async ({ name }) =>
      (await readNames()).find((one) => one.name === name.trim() && !known.includes(one.id))?.id,
  })

  const turn = useAction(
    async ({ id }: PhotoCategory, status: 0 | 1) => {
      // The update carries the whole category, so name and paixu are read anew; those of the
      // tapped row could undo a colleague's edit.
      const { name, paixu } = await current(id)
      await updatePhotoCategory({ id, activityId: page.activityId, name, paixu, status }, page.at)
      toastSuccess(status ? '已设为前台显示' : '已设为前台隐藏')
    },
    { lock: busy, failed: '操作失败，请重试', reload },
  )

  const remove = useAction(
    async ({ id }: PhotoCategory) => {
      await deletePhotoCategories([id], page.at)
      toastSuccess('分类已删除')
    },
    {
      ask: ({ name, photoCount, isBrief }) => ({
        title: '删除相册分类',
        content: `确定删除分类「${name}」吗？该分类下的${isBrief ? '' : ` ${photoCount} 张`}照片不会被删除，将自动保留并转为「未分类」。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      lock: busy,
      failed: '删除分类失败',
      reload,
    },
  )

  return reactive({
    load,
    list,
    nameOf,
    busy,
    form,
    turn,
    remove,
    create() {
      if (page.activityId) form.open('', toCategoryForm({ paixu: nextPaixu(list.value) }))
    },
  })
}

export type Categories = ReturnType<typeof useCategories>
