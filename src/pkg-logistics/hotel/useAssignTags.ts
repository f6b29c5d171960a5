/*
 * Holds the panel in which staff manage the tags for marking rooms: whether it is open, the tags
 * of the current activity, the name being typed, and the actions to add and remove one. Both
 * actions run under the lock of the whole hotel page, but reload the tag list alone. `open` has to
 * come first in the usual course, as it clears the name and loads the tags afresh.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  deleteHotelAssignTag,
  findHotelAssignTagsByActivity,
  saveHotelAssignTag,
} from '@/services/api/hotelRooms.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import type { HotelDesk } from './hotelDesk.ts'

interface AssignTag {
  id: string
  name: string
}

/** What staff mark rooms with while they give them out. */
export function useAssignTags({ page, lock }: HotelDesk) {
  const opened = ref(false)
  const list = useLoad(
    async (activityId) => {
      const reply = await findHotelAssignTagsByActivity(activityId, page.at)
      // `result` wins over `list`, even when empty; tags without a name are left out.
      return (reply.result ?? reply.list ?? [])
        .map((row): AssignTag => ({ id: normalizeId(row.id), name: textOf(row.name) }))
        .filter(({ name }) => name)
    },
    () => page.activityId,
  )

  const name = ref('')
  const write = { lock, reload: list.reload }
  const add = useAction(
    async () => {
      // A name of blanks alone ends here, with no call and no message.
      const typed = name.value.trim()
      if (!typed) return false
      const known = list.value ?? []
      // Saving is skipped for a name already there, but the field is cleared and success reported
      // all the same: the tag exists, as was wanted.
      const isThere = known.some((tag) => tag.name === typed) // since a lost reply, for example
      if (!isThere) {
        // `paixu` puts the new tag after the loaded ones: with three known it gets 4.
        const tag = { activityId: page.activityId, name: typed, paixu: known.length + 1 }
        await saveHotelAssignTag(tag, page.at)
      }
      name.value = ''
      toastSuccess('标签已添加')
    },
    { ...write, failed: '添加标签失败' },
  )
  const remove = useAction(
    async ({ id }: AssignTag) => {
      await deleteHotelAssignTag([id], page.at)
      toastSuccess('标签已删除')
    },
    {
      ...write,
      ask: (tag) => ({
        title: '删除分房标签',
        content: `确定删除标签「${tag.name}」吗？`,
        confirmText: '删除',
        tone: 'danger',
      }),
      failed: '删除标签失败',
    },
  )

  // The panel shows at once and the tags follow, since the reload isn't awaited.
  function open() {
    name.value = ''
    opened.value = true
    void list.reload()
  }
  return reactive({ opened, open, list, name, add, remove })
}
