/*
 * Bundles the changes staff can make to experts: adding, attendance, deletion, categories and trip
 * recognition, together with the notices from `useGuestNotices`. One lock is handed to every part,
 * and it is also what `busy` shows. The choosers first let staff pick from a menu and then pass
 * the choice to the action that writes. Batch work reads the ticked ids from the desk's selection
 * and ends the picking once it has succeeded.
 */
import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { guestBatchSetCategory } from '@/services/api/expertCategories.ts'
import { guestUpdate } from '@/services/api/experts.ts'
import { guestTripBatchRecognizePending } from '@/services/api/expertTrips.ts'
import { chooseAction, toastSuccess, whileLoading } from '@/services/feedback.ts'
import { openAttachment } from '@/services/files.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { countOf } from '@/services/format/record.ts'
import { attendOptions, type AttendOption, type Expert } from '../experts/expert.ts'
import type { ArchiveGuest } from '../experts/newExpert.ts'
import { useExpertDeletion } from '../experts/useExpertDeletion.ts'
import { useNewExpert } from '../experts/useNewExpert.ts'
import type { GuestCategory } from './category.ts'
import { useGuestNotices } from './useGuestNotices.ts'

/** What the actions need of the list, and what they load again. */
export interface GuestDesk {
  page: PageState
  filter: { categoryId: string }
  /**
   * `ids` and `names` describe the ticked experts; `pick` switches ticking on or off.
   */
  selection: { ids: string[]; names: string[]; pick: (on: boolean) => void; clear: () => void }
  /**
   * `value` is undefined until the categories have loaded.
   */
  categories: { value?: GuestCategory[] }
  reload: () => unknown
}

/** What can be done with one expert, or with all that are ticked: one thing at a time. */
export function useGuestActions(desk: GuestDesk) {
  const { page, filter, selection, categories, reload } = desk
  const lock = ref(false)
  // Spread into the actions below, so that they exclude one another and load the same data again.
  const write = { lock, reload }

  const adding = useNewExpert({
    page,
    ...write,
    // A new expert starts in the category the list is filtered by, or in none if the filter is
    // empty.
    more: () => ({ categoryId: filter.categoryId, isAttend: 1 as AttendOption['value'], remark: '' }),
    wrong: ({ name }) => (name.trim() ? '' : '请填写专家姓名'),
    // Spreading an empty string or `false` adds no key, so blank choices are left out of the
    // request. The remark typed as `remark` is sent as `specialMark`.
    body: ({ categoryId, isAttend, remark }) => ({
      ...(categoryId && { categoryId }),
      ...(remark.trim() && { specialMark: remark.trim() }),
      ...(isAttend !== -1 && { isAttend }),
    }),
    done: ({ name }) => toastSuccess(`已新增专家「${name.trim()}」`),
  })
  function takeArchived(guest: ArchiveGuest) {
    adding.take(guest)
    toastSuccess(`已带入往期专家「${guest.name}」档案`)
  }

  const setAttendance = useAction(
    async ({ id }: Expert, { value, label }: AttendOption) => {
      // Here -1 is sent as null, while adding an expert leaves the key out: an update has to name
      // the field to empty it.
      const isAttend = value === -1 ? null : value
      await guestUpdate({ id, activityId: page.activityId, isAttend }, page.at)
      toastSuccess(`已更新为「${label}」`)
    },
    { ...write, failed: '更新参会状态失败' },
  )
  async function changeGuestAttendance(expert: Expert) {
    const actions = attendOptions.map(({ value, label, desc }) => ({
      label: value === expert.isAttend ? `${label}（当前）` : label,
      desc,
    }))
    const chosen = await chooseAction({ title: `修改「${expert.name || '专家'}」参会状态`, actions })
    // `chosen` is a position in `attendOptions`, and 0 is a valid one, hence the comparison with
    // null. The menu must keep the order of the options.
    if (chosen !== null) await setAttendance(expert, attendOptions[chosen]!)
  }

  function lookAtInvitation({ name, invitationUrl: url }: Expert) {
    const whose = name || '专家'
    return openAttachment({ url, name: `${whose}_专属邀请函.pdf`, title: `${whose}专属邀请函` }, page.at)
  }

  const remove = useExpertDeletion({
    page,
    ...write,
    done(experts) {
      selection.pick(false)
      toastSuccess(`已删除 ${experts.length} 位专家`)
    },
    recheck() {
      selection.clear() // whoever is gone can't stay ticked for the next message
      return reload()
    },
  })

  const batchSetGuestCategory = useAction(
    async ({ id: categoryId, name: categoryName }: GuestCategory) => {
      // The ids are sent before picking ends. If the request fails, the next line is not reached
      // and the ticks stay for another try.
      await guestBatchSetCategory({ ids: selection.ids, categoryId, categoryName }, page.at)
      selection.pick(false)
      toastSuccess(`已归类到「${categoryName}」`)
    },
    { ...write, failed: '批量分类失败' },
  )
  async function chooseCategory() {
    // Taken once, so that the chosen position still points to the same category even if the list
    // is reloaded while the menu is open.
    const known = categories.value ?? []
    const chosen = await chooseAction({
      title: `批量设置分类（已选 ${selection.ids.length} 位）`,
      subtitle: known.length ? namesInQuestion(selection.names, '位') : '本场会议尚未配置专家分类',
      actions: known.map(({ name }) => ({ label: name })),
    })
    if (chosen !== null) await batchSetGuestCategory(known[chosen]!)
  }

  const recognizePendingTrips = useAction(
    async () => {
      const { result = {} } = await whileLoading('AI 解析行程中...', () =>
        guestTripBatchRecognizePending(page.activityId, page.at),
      )
      // `successCount` wins even when it is 0, since `??` passes over only null and undefined.
      const read = countOf(result.successCount ?? result.recognizedCount)
      toastSuccess(`已完成识别 ${read}/${countOf(result.totalCount, read)} 条行程`)
    },
    {
      ...write,
      ask: () => ({
        title: 'AI 批量识别行程截图',
        content: '将自动扫描本会议专家已上传但尚未解析的机票/高铁截图并补全班次与到达时间，确认启动？',
      }),
      failed: 'AI 行程识别失败',
    },
  )

  return reactive({
    busy: lock,
    adding,
    takeArchived,
    changeGuestAttendance,
    lookAtInvitation,
    remove,
    chooseCategory,
    recognizePendingTrips,
    ...useGuestNotices(desk, lock),
  })
}
