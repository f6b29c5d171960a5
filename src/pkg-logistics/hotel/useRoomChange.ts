/*
 * Moves a guest from one room to another. Opening remembers the assignment and loads rooms of the
 * same hotel and type, free ones first; the target is picked from them or typed. Submitting checks
 * the number, asks for confirmation, verifies that the assignment is still as shown and then sends
 * the change. The remembered assignment is the shared state: the room query, the checks and the
 * confirmation read it, and clearing it closes the sheet.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { changeHotelRoomAssign } from '@/services/api/hotelRooms.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastInfo, toastSuccess } from '@/services/feedback.ts'
import { formatDay } from '@/services/format/date.ts'
import { roomUnavailable, type HotelRoomAssign, type HotelRoomNumber } from '../lodging/hotelRooms.ts'
import { freeFirst, readRooms } from '../lodging/useRoomPicker.ts'
import { hasRoom, MOVED } from './hasRoom.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** A guest moves to another room. */
export function useRoomChange({ page, lock, reload }: HotelDesk) {
  /** Who moves; the sheet is open meanwhile */
  const moved = shallowRef<HotelRoomAssign>()
  const target = ref('')
  // Full-width characters become plain ones, so ８０１ is read as 801 and matches the room's number.
  const wanted = () => target.value.normalize('NFKC').trim()
  useDraft(() => moved.value !== undefined && wanted() !== '')

  /** As they are in the first night that is still to come */
  const rooms = useLoad(
    async (asked) => freeFirst(await readRooms(page, asked), (room) => !roomUnavailable(room)),
    () => {
      // A stay that has begun is looked up from today, a later one from its first night. The
      // comparison is one of texts, so both dates need the same year-first form.
      const { hotelActivityId = '', hotelActivityRoomId = '', inDate = '' } = moved.value ?? {}
      const today = formatDay()
      return { hotelActivityId, hotelActivityRoomId, inDate: inDate > today ? inDate : today }
    },
  )

  // Either match is enough, so the room is recognised by its number when the assignment has no
  // matching id.
  const isCurrent = ({ id, number }: HotelRoomNumber) =>
    id === moved.value?.hotelActivityRoomNumberId || number === moved.value?.roomNumber

  // Rooms that can't be taken stay clickable and explain why; the target keeps its previous value
  // then.
  function pick(room: HotelRoomNumber) {
    if (isCurrent(room)) toastInfo('该房号为当前所在房间')
    else if (roomUnavailable(room)) toastInfo(`房号 ${room.number} 当前${room.label}`)
    else target.value = room.number
  }

  const once = useRequestId(() => makeRequestId('mob_chg'))
  const wrong = () => {
    const number = wanted()
    if (!number) return '请选择或输入目标房号'
    return number === moved.value!.roomNumber ? '目标房号与当前房号相同' : ''
  }
  const submit = useAction(
    async () => {
      // The confirmation is skipped for a wrong number, so the reason has to be raised here.
      if (wrong()) throw new Error(wrong())
      // Both values are read once, before the first wait, so that the check, the request and the
      // message speak of the same guest and room even if the sheet changes meanwhile.
      const one = moved.value!
      const roomNumber = wanted()
      if (!(await hasRoom(page, one, roomNumber))) {
        // What the sheet shows is outdated, so it closes and the change is not sent.
        moved.value = undefined
        throw new Outdated(MOVED)
      }
      // Everything but the room number is carried over from the assignment, with the page's
      // activity standing in for a missing one. Other empty values are left out.
      const change = {
        id: one.id,
        hotelActivityRoomId: one.hotelActivityRoomId,
        roomType: one.roomType,
        roomNumber,
        inDate: one.inDate,
        outDate: one.outDate,
        activityId: one.activityId || page.activityId,
        hotelActivityId: one.hotelActivityId || undefined,
        hotelId: one.hotelId || undefined,
        contact: one.contact || undefined,
        mobile: one.mobile || undefined,
        checkSex: true,
        tag: one.tag || undefined,
      }
      try {
        await once(change, (requestId) => changeHotelRoomAssign({ ...change, requestId }, page.at))
      } catch (error) {
        void rooms.reload({ quiet: true }) // somebody else may have the room
        throw error
      }
      // Reached on success only: after a failed change the sheet stays open with the number still
      // in it.
      moved.value = undefined
      toastSuccess(`已换房至 ${roomNumber}`)
    },
    {
      lock,
      reload,
      failed: '换房失败',
      ask: () =>
        wrong()
          ? undefined
          : {
              title: '确认更换房号',
              content: `确认将「${moved.value!.contact || '入住人'}」从房号 ${
                moved.value!.roomNumber || '-'
              } 更换至房号 ${wanted()}？原房号将被自动释放。`,
            },
    },
  )

  return reactive({
    moved,
    target,
    rooms,
    isCurrent,
    pick,
    submit,
    chosen: computed(() => [wanted()]),
    open(one: HotelRoomAssign) {
      // The guest has to be set first, as the room query is built from it. Clearing the list keeps
      // the rooms of the previous guest from showing while the new ones load.
      moved.value = one
      target.value = ''
      rooms.clear()
      void rooms.reload()
    },
    close: () => void (moved.value = undefined),
  })
}
