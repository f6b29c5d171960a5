import { computed, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { findHotelAssignTagsByActivity, listHotelRoomNumbers } from '@/services/api/hotelRooms.ts'
import { toastInfo } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { parseRoomNumbers, roomUnavailable, toRoomOnOffer, type HotelRoomNumber } from './hotelRooms.ts'

/** Which rooms are looked for. */
export interface RoomWish {
  hotelActivityId: string
  hotelActivityRoomId: string
  /** 0 a whole room, 1 and 2 a bed */
  roomType: number
  /** The first night */
  inDate: string
  /** How many numbers */
  count: number
}

/** More are never sent at once */
const MOST_TYPED = 50

/** All rooms of one type, and who sleeps there on the first night. */
export const readRooms = (page: PageState, wish: Omit<RoomWish, 'roomType' | 'count'>) => {
  const { hotelActivityId, hotelActivityRoomId, inDate } = wish
  const question = { hotelActivityId, hotelActivityRoomId, includeOccupants: true, statisticsDate: inDate }
  return readAll(
    (range) => pagesOf(page, listHotelRoomNumbers, toRoomOnOffer)(range, question),
    ({ id }) => id,
  )
}

/** A whole room has to be empty, a bed needs one that is free. */
const roomFits = (room: HotelRoomNumber, roomType: number) =>
  !roomUnavailable(room) && (roomType !== 0 || !room.occupied)

/** Nobody looks for the last free room behind a hundred that are taken. */
export const freeFirst = (rooms: HotelRoomNumber[], isFree: (room: HotelRoomNumber) => boolean) =>
  [...rooms].sort((a, b) => Number(isFree(b)) - Number(isFree(a)))

/** Rooms for a guest: picked from those that the hotel has, or typed. */
export function useRoomPicker(page: PageState, wish: () => RoomWish | undefined) {
  const blank = () => ({
    mode: 'pick' as 'pick' | 'custom',
    keyword: '',
    picked: [] as string[],
    typed: '',
    tag: '',
    /** No man and woman in the beds of one room */
    checkSex: true,
  })
  const form = reactive(blank())

  const rooms = useLoad(
    async (asked?: Omit<RoomWish, 'roomType' | 'count'>) =>
      asked?.hotelActivityRoomId ? readRooms(page, asked) : [],
    () => {
      const { hotelActivityId = '', hotelActivityRoomId = '', inDate = '' } = wish() ?? {}
      return { hotelActivityId, hotelActivityRoomId, inDate }
    },
  )
  watch(
    () => rooms.value,
    (found) => found?.length === 0 && wish()?.hotelActivityRoomId && (form.mode = 'custom'),
  )
  const tags = useLoad(async () => {
    const { result, list } = await findHotelAssignTagsByActivity(page.activityId, page.at)
    return (result ?? list ?? []).flatMap(({ name }) => textOf(name) || [])
  })

  const count = computed(() => Math.max(1, wish()?.count ?? 1))
  const fits = (room: HotelRoomNumber) => roomFits(room, wish()?.roomType ?? 0)
  const typed = computed(() => parseRoomNumbers(form.typed))

  function pick(room: HotelRoomNumber) {
    const { number } = room
    if (form.picked.includes(number)) form.picked = form.picked.filter((one) => one !== number)
    else if (!fits(room)) toastInfo('该房号已满房或维修/锁定')
    else if (count.value === 1) form.picked = [number]
    else if (form.picked.length >= count.value) toastInfo(`本单只需选 ${count.value} 个房号`)
    else form.picked = [...form.picked, number]
  }

  /** After a refusal: a room that went to somebody else is picked no longer. */
  async function dropTaken() {
    if (!(await rooms.reload({ quiet: true }))) return
    const free = rooms.value!.filter(fits).map(({ number }) => number)
    form.picked = form.picked.filter((number) => free.includes(number))
  }

  return reactive({
    form,
    rooms,
    tags,
    count,
    fits,
    pick,
    dropTaken,
    shown: computed(() => {
      const keyword = form.keyword.trim().toLowerCase()
      const found = rooms.value?.filter(({ number }) => number.toLowerCase().includes(keyword))
      return freeFirst(found ?? [], fits)
    }),
    /** The chosen room numbers */
    numbers: computed(() => (form.mode === 'pick' ? form.picked : typed.value.slice(0, MOST_TYPED))),
    leftOut: computed(() => (form.mode === 'pick' ? 0 : Math.max(0, typed.value.length - MOST_TYPED))),
    idOf: (number: string) => rooms.value?.find((room) => room.number === number)?.id,
    /** Starts afresh */
    open() {
      Object.assign(form, blank())
      void tags.reload({ quiet: true })
      return rooms.reload()
    },
  })
}
export type RoomPickerState = ReturnType<typeof useRoomPicker>
