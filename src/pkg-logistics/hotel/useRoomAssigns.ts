/*
 * Lists room assignments, searches them, releases them and exports them. What is typed narrows the
 * loaded rows at once, while the filter holds what the server is asked; search, find and clear
 * carry the one over into the other. A release first makes sure that the guest still has the room.
 */
import { computed, reactive, ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  cancelHotelRoomAssign,
  hotelRoomAssignExportUrl,
  listHotelRoomAssigns,
} from '@/services/api/hotelRooms.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { finds } from '@/services/format/search.ts'
import { assignStates, toRoomAssign, type HotelRoomAssign } from '../lodging/hotelRooms.ts'
import { hasRoom, MOVED } from './hasRoom.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { assignSearchFields, type AssignField } from './roomSearch.ts'

export const assignStatusFilters = [
  { value: '', label: '全部记录' },
  { value: '1', label: assignStates.valid.label },
  { value: '0', label: assignStates.cancelled.label },
]

/** Who has which room. */
export function useRoomAssigns({ page, hotels, lock, reload }: HotelDesk) {
  /** It narrows what shows at once; the server is asked once it's sent */
  const typed = ref('')
  // Kept apart from the reactive filter, which gets a copy, so that clear can restore these
  // values.
  const blank = { status: '1', keyword: '', field: '' as AssignField | '' }
  const filter = reactive({ ...blank })
  const asks = () => ({ hotelActivityId: hotels.id, ...filter })

  const load = pagesOf(page, listHotelRoomAssigns, toRoomAssign)
  const list = usePagedList({
    question: asks,
    /** The server searches one field at a time: the likeliest first, until one has something. */
    async load(range, { keyword, field, ...query }) {
      if (!keyword) return load(range, query)
      let found: Awaited<ReturnType<typeof load>>
      // A known field is the only one tried. Otherwise a total of 0 moves on to the next field,
      // and the first with a hit ends the loop. The number of rows decides only if the reply has
      // no total. If no field has a hit, the last empty reply is returned.
      for (const one of field ? [field] : assignSearchFields(keyword)) {
        found = await load(range, { ...query, [one]: keyword })
        if (found?.totalCount ?? found?.list?.length) break
      }
      return found
    },
    key: ({ id }) => id,
    limit: 25,
  })

  // Works on the rows loaded so far, so a match on a later page doesn't show until it's loaded or
  // searched for.
  const shown = computed(() =>
    list.rows.filter((one) =>
      finds(typed.value, one.roomNumber, one.contact, one.mobile, one.orderSn, one.hotelName, one.roomName),
    ),
  )

  function search() {
    const keyword = typed.value.trim()
    // An unchanged keyword would leave the filter as it is, so the list is reloaded by hand. A new
    // one drops the known field, which belonged to the previous search.
    if (filter.keyword === keyword) void list.reload()
    else Object.assign(filter, { keyword, field: '' })
  }
  /** Where the field is known, no other is searched. */
  function find(keyword: string, field: AssignField, status = '') {
    typed.value = keyword
    // An empty keyword also clears the field. The status defaults to blank, so cancelled
    // assignments are found too.
    Object.assign(filter, { status, keyword, field: keyword && field })
  }
  function clear() {
    typed.value = ''
    Object.assign(filter, blank)
  }

  const release = useAction(
    async (one: HotelRoomAssign) => {
      // The row may be older than the last change. If the guest no longer has this room, nothing
      // is cancelled.
      if (!(await hasRoom(page, one))) throw new Outdated(MOVED)
      await cancelHotelRoomAssign(one.id, page.at)
      toastSuccess('已释放房号')
    },
    {
      lock,
      reload,
      ask: ({ contact, roomNumber }) => ({
        title: '释放房号确认',
        content: `确认释放「${contact || '该入住人'}」的房号（${roomNumber || '待排'}）？释放后该订单将回到待分房队列。`,
      }),
      failed: '释放房号失败',
    },
  )

  const exportAssigns = useAction(
    () => {
      // The export follows the hotel and the status, but not the keyword.
      const { status } = filter
      const query = { activityId: page.activityId, hotelActivityId: hotels.id, status }
      return openOwnFile(hotelRoomAssignExportUrl(query), '分房表.xlsx', page.at)
    },
    { failed: '导出失败' },
  )

  return reactive({ typed, filter, asks, list, shown, search, find, clear, release, exportAssigns })
}
