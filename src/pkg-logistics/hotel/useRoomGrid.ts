/*
 * Lists hotel rooms with their occupants and groups them by room type or by floor. Typed text
 * narrows the loaded rows at once; if it is a room number, search also passes it on to the server
 * through the filter. The groups are computed from the rows that remain, so changing the grouping
 * needs no request.
 */
import { computed, reactive, ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { hotelRoomNumberExportUrl, listHotelRoomNumbers } from '@/services/api/hotelRooms.ts'
import { openOwnFile } from '@/services/files.ts'
import { joined } from '@/services/format/facts.ts'
import { finds } from '@/services/format/search.ts'
import { toRoomNumber, type HotelRoomNumber } from '../lodging/hotelRooms.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { isRoomNumber } from './roomSearch.ts'

export const occupancyFilters = [
  { value: '', label: '全部房态' },
  { value: 'EMPTY', label: '空闲' },
  { value: 'PARTIAL', label: '余床/部分占' },
  { value: 'FULL', label: '已满房' },
  { value: 'BLOCKED', label: '维修/锁定' },
]

/** Floors that begin with a number stand in its order, the others after them. */
function byFloor(a: { title: string }, b: { title: string }) {
  // Floors 3楼 and 12楼 give 3 and 12, and 3 - 12 puts the third floor first, where a comparison of
  // texts would put 12 before 3.
  const [one, other] = [parseInt(a.title), parseInt(b.title)]
  if (one >= 0 && other >= 0) return one - other
  // A title without a leading number parses to NaN, for which any comparison is false, hence the
  // negated form. One such title gives 1 - 0 and goes last; two of them give 0 and are compared by
  // name. Negative floors are treated like names.
  return Number(!(one >= 0)) - Number(!(other >= 0)) || a.title.localeCompare(b.title, 'zh')
}

/** The rooms of each type, or on each floor. */
export function groupRooms(
  rooms: readonly HotelRoomNumber[],
  by: 'roomType' | 'floor',
  hotelNameOf: (id: string) => string,
) {
  const groups = new Map<string, { key: string; title: string; rooms: HotelRoomNumber[] }>()
  for (const room of rooms) {
    const name = room.roomName || '标准房型'
    // The id keeps types of the same name in different hotels apart. The name serves as key only
    // for rooms without an id.
    const key = by === 'floor' ? room.floor : room.hotelActivityRoomId || name
    const title =
      by === 'floor' ? room.floor : joined(room.hotelName || hotelNameOf(room.hotelActivityId), name)
    if (!groups.has(key)) groups.set(key, { key, title, rooms: [] })
    groups.get(key)!.rooms.push(room)
  }
  const list = [...groups.values()].map((group) => {
    // Rooms in any other state are in neither count, so the two needn't add up to the size of the
    // group.
    const count = (...states: string[]) =>
      group.rooms.filter(({ occupancy }) => states.includes(occupancy)).length
    return { ...group, vacant: count('vacant'), occupied: count('partial', 'full') }
  })
  // Room types keep the order in which the rooms brought them up.
  return by === 'floor' ? list.sort(byFloor) : list
}

/** All rooms, and who sleeps there tonight. */
export function useRoomGrid({ page, hotels }: HotelDesk) {
  /** It narrows what shows at once; a room number is searched for on the server, once it's sent */
  const typed = ref('')
  const filter = reactive({ occupancyType: '', number: '' })
  const by = ref<'roomType' | 'floor'>('roomType')
  const asks = () => ({ hotelActivityId: hotels.id, ...filter })
  const list = usePagedList({
    question: asks,
    // Occupants are requested for every page, but aren't part of the question, since the user
    // can't change that.
    load: (range, asked) =>
      pagesOf(page, listHotelRoomNumbers, toRoomNumber)(range, { ...asked, includeOccupants: true }),
    key: ({ id }) => id,
    limit: 60,
  })

  // Counts and groups cover the rows loaded so far and still matching, not the whole hotel.
  const groups = computed(() => {
    const shown = list.rows.filter((room) =>
      finds(typed.value, room.number, room.hotelName, room.roomName, room.sleepers),
    )
    return groupRooms(shown, by.value, hotels.nameOf)
  })

  function search() {
    const text = typed.value.trim()
    // Text that isn't a room number clears the server's filter and goes on narrowing the loaded
    // rows only.
    const number = isRoomNumber(text) ? text : ''
    // The same number again leaves the filter unchanged, so the list is reloaded by hand. With no
    // number before or after, nothing is asked.
    if (filter.number === number && number) void list.reload()
    else filter.number = number
  }
  // Text and number are set separately, so the rows can be narrowed by something other than the
  // number asked for. The occupancy filter is dropped, as it could hide the room.
  function find(text: string, number: string) {
    typed.value = text
    Object.assign(filter, { occupancyType: '', number })
  }

  const exportRooms = useAction(
    () => {
      // The whole hotel is exported, whatever is typed or filtered.
      const query = { activityId: page.activityId, hotelActivityId: hotels.id }
      return openOwnFile(hotelRoomNumberExportUrl(query), '房号表.xlsx', page.at)
    },
    { failed: '导出失败' },
  )

  return reactive({ typed, filter, by, asks, list, groups, search, find, exportRooms })
}
