/*
 * Loads the conference's expert categories and changes them: one at a time through the form, or in
 * bulk from a preset or the agenda. All writes share one lock. Except for sorting, they then
 * reload both the categories and, through the caller's `reload`, the experts; sorting touches only
 * the categories.
 */
import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteGuestCategory,
  guestCategories,
  initGuestCategoryPreset,
  saveGuestCategory,
  syncGuestCategoriesFromSchedule,
  updateGuestCategory,
  updateGuestCategorySort,
} from '@/services/api/expertCategories.ts'
import { toastInfo, toastSuccess } from '@/services/feedback.ts'
import { categoriesOf, categoryBody, syncSummary, toCategoryForm, type GuestCategory } from './category.ts'

/** The conference's categories of experts; `reload` loads the experts, whom some changes put elsewhere. */
export function useCategories(page: PageState, reload: () => unknown) {
  // Kept apart from `list` so that the form can ask the server afresh without changing what is on
  // screen.
  const read = async () => categoriesOf(await guestCategories(page.activityId, page.at))
  const list = useLoad(read)
  const lock = ref(false)
  const write = {
    lock,
    reload: () => {
      void list.reload({ quiet: true })
      void reload()
    },
  }

  const form = useRecordForm({
    name: '分类',
    // Editing starts from the server's present values; a category deleted meanwhile gives
    // undefined.
    load: async (id) => (await read()).find((category) => category.id === id),
    // Without a category the number of known ones sets the weight: with three in the list, a new
    // one starts at 40.
    toForm: (sent?: GuestCategory) => toCategoryForm(sent, list.value?.length),
    wrong: ({ name }) => (name.trim() ? '' : '请输入分类名称'),
    async save(typed, sent) {
      const body = { activityId: page.activityId, ...categoryBody(typed) }
      await (sent ? updateGuestCategory({ id: sent.id, ...body }, page.at) : saveGuestCategory(body, page.at))
      toastSuccess(sent ? '分类已更新' : '分类已创建')
    },
    // The typed name is trimmed here because `categoryBody` also trims it before sending.
    find: async ({ name }) => (await read()).find((category) => category.name === name.trim())?.id,
    ...write,
  })

  const remove = useAction(
    async ({ id }: GuestCategory) => {
      await deleteGuestCategory(id, page.at)
      toastSuccess('分类已删除')
    },
    {
      ...write,
      ask: ({ name, guestCount }) => ({
        title: '删除专家分类',
        content: guestCount
          ? `分类【${name}】下当前关联 ${guestCount} 位专家，删除后这些专家的分类标记将被清空（不会删除专家本人），确认删除吗？`
          : `确认删除分类【${name}】吗？`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除分类失败',
    },
  )

  /** The new order shows at once, and holds only if the server takes it. */
  const move = useAction(
    async (from: number, step: 1 | -1) => {
      // The list must be loaded, and `from + step` must stay inside it: an index of -1 would count
      // from the end.
      const before = list.value!
      const order = [...before]
      // The inner splice runs first, so the target index refers to the shortened list. Moving A
      // down in A, B, C leaves B, C and inserts A at 1, giving B, A, C.
      order.splice(from + step, 0, ...order.splice(from, 1))
      list.value = order
      try {
        // The whole list is renumbered 10, 20, 30, so equal weights from before can't leave the
        // order open.
        await updateGuestCategorySort(
          order.map(({ id }, n) => ({ id, orderBy: (n + 1) * 10 })),
          page.at,
        )
      } catch (error) {
        list.value = before
        throw error
      }
      toastSuccess('分类排序已保存')
    },
    { lock, reload: list.reload, failed: '保存排序失败' },
  )

  const addPreset = useAction(
    async () => {
      await initGuestCategoryPreset(page.activityId, page.at)
      toastSuccess('已载入经典预设分类')
    },
    {
      ...write,
      ask: () => ({
        title: '载入学术会议预设分类',
        content:
          '将自动补齐「大会主席 / 会议主持 / 会议讲者 / 讨论嘉宾」4 个经典分类（已有同名分类会自动跳过），确认继续？',
      }),
      failed: '载入预设分类失败',
    },
  )

  const syncWithAgenda = useAction(
    async () => {
      const reply = await syncGuestCategoriesFromSchedule(page.activityId, page.at)
      // The counts may lie under `result`, under `data` or in the reply itself.
      toastInfo(syncSummary(reply.result ?? reply.data ?? reply), 2800)
    },
    {
      ...write,
      ask: () => ({
        title: '从日程角色一键同步分类',
        content:
          '系统将自动扫描本场会议日程中的「主持」「讲者」「讨论嘉宾」角色，一键补齐对应分类并将专家自动归入对应分类，确认执行？',
      }),
      failed: '从日程同步分类失败',
    },
  )

  return reactive({ list, form, busy: lock, remove, move, addPreset, syncWithAgenda })
}
