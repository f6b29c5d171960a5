/*
 * Loads an account's groups and ties creating, editing, deleting and choosing them to `chosen`, a
 * ref that the caller hands in and the form goes on using. Steps that put the chosen group out of
 * use also empty `chosen`, so the conference isn't left pointing at it. The first load starts as
 * soon as the function is called. A reload tells the caller through `changed` before it fetches
 * the list again.
 */
import { reactive, type Ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deleteActivityGroups,
  listActivityGroups,
  saveActivityGroup,
  updateActivityGroup,
} from '@/services/api/activityGroups.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { cleanFormId } from '@/services/format/id.ts'
import {
  groupFault,
  groupPayload,
  newGroupForm,
  toActivityGroup,
  toGroupForm,
  type ActivityGroup,
} from './activityGroup.ts'

interface Options {
  appid: string
  /** The group that the conference is in, "" for none */
  chosen: Ref<string>
  /** What the form offers has changed */
  changed: () => unknown
}

/** An account's series of conferences, to look after them and to choose one. */
export function useActivityGroups({ appid, chosen, changed }: Options) {
  const read = async () => ((await listActivityGroups(appid)).list ?? []).map(toActivityGroup)
  const list = useLoad(read)
  void list.reload()

  const isInUse = () => list.value?.some(({ id, status }) => id === chosen.value && status)

  async function reload() {
    // Has to be taken before the list is replaced. A group that was already out of use then gives
    // no difference below, and the conference keeps it.
    const wasInUse = isInUse()
    changed()
    // Out of use after all, though the reply was lost
    if ((await list.reload({ quiet: true })) && wasInUse && !isInUse()) chosen.value = ''
  }

  const form = useRecordForm({
    name: '分组',
    // Fetches the groups again instead of looking in `list`, so the form opens with what is stored
    // now; a group that is gone gives undefined.
    load: async (id) => (await read()).find((group) => group.id === id),
    toForm: (group?: ActivityGroup) => (group ? toGroupForm(group) : newGroupForm(list.value?.length ?? 0)),
    wrong: groupFault,
    async save(typed, group) {
      if (group) {
        await updateActivityGroup(groupPayload(typed, appid, group.id), appid)
        // One that was out of use before keeps its conferences
        if (group.status && !typed.status && group.id === chosen.value) chosen.value = ''
        return toastSuccess('分组已更新')
      }
      const { group: made } = await saveActivityGroup(groupPayload(typed, appid), appid)
      // A new group is chosen at once, but only if it was saved in use and the reply holds a
      // usable id; otherwise the earlier choice stays.
      if (typed.status && cleanFormId(made?.id)) chosen.value = cleanFormId(made?.id)
      toastSuccess('分组已创建')
    },
    alike: async ({ name }) =>
      (await read()).filter((group) => group.name === name.trim()).map(({ id }) => id),
    reload,
  })

  const removeOne = useAction(
    async ({ id }: ActivityGroup) => {
      await deleteActivityGroups([id], appid)
      if (id === chosen.value) chosen.value = ''
      toastSuccess('分组已删除')
    },
    {
      ask: ({ name }) => ({
        title: '删除确认',
        content: `确定删除分组「${name}」吗？删除后无法恢复。`,
        tone: 'danger',
      }),
      failed: '删除分组失败',
      cut: 32,
      reload,
    },
  )

  async function remove(group: ActivityGroup) {
    const { name, activityCount } = group
    // Only a group without conferences gets as far as the deletion. The count is that of the entry
    // passed in, so it is as old as the loaded list.
    if (!activityCount) return removeOne(group)
    await hostDialog.alert({
      title: '无法删除分组',
      content: `「${name}」下当前仍有 ${activityCount} 场关联会议，请先移出分组或改归其他分组后再删除。`,
      confirmText: '我知道了',
    })
  }

  /** Answers whether the conference is in it now. */
  function choose({ id, status }: ActivityGroup): boolean {
    if (status) chosen.value = id
    else toastWarning('该分组已停用，请先启用后再选择')
    return status !== 0
  }

  return reactive({ list, form, remove, removing: removeOne, choose, chosen })
}
