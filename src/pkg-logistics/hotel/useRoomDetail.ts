/*
 * Shows one room with its state and its history of stays, and lets the state be changed or the
 * room be deleted. The room handed to open is the shared state: the state form, the history and
 * the deletion all take their id from it. Form and history load separately, so the history can be
 * slow or fail while the state is edited.
 */
import { reactive, shallowRef } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import {
  deleteHotelRoomNumbers,
  listHotelRoomNumbers,
  listHotelStayEventsByRoomNumber,
  updateHotelRoomNumberStatus,
} from '@/services/api/hotelRooms.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toRoomNumber, type HotelRoomNumber } from '../lodging/hotelRooms.ts'
import { stayEventsOf } from '../lodging/stayEvents.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** A room with its guests and its history; it can be locked, repaired, or taken out while nobody sleeps there. */
export function useRoomDetail({ page, lock, reload }: HotelDesk) {
  const room = shallowRef<HotelRoomNumber>()
  const once = useRequestId(() => makeRequestId('mob_rn_st'))

  const status = useRecordForm({
    name: '房态',
    async load(id) {
      // Rooms are listed by hotel and number, so the current record is found by searching for the
      // number first and then picking the matching id from all pages. A room that is gone gives
      // undefined.
      const { hotelActivityId, number } = room.value!
      const rooms = await readAll(
        (range) => pagesOf(page, listHotelRoomNumbers, toRoomNumber)(range, { hotelActivityId, number }),
        (one) => one.id,
      )
      return rooms.find((one) => one.id === id)
    },
    toForm: (now?: HotelRoomNumber) => ({ roomStatus: now!.roomStatus, reason: now!.statusReason }),
    // Only the explanation is compared here, in its typed, first seen and current versions.
    clash: (typed, seen, now) => clashOf('状态说明', typed.reason, seen.statusReason, now.statusReason),
    async save({ roomStatus, reason }) {
      // The endpoint takes a list of ids; here it's always this one room.
      const change = { ids: [room.value!.id], roomStatus, reason: reason.trim() }
      await once(change, (requestId) => updateHotelRoomNumberStatus({ ...change, requestId }, page.at))
      toastSuccess('物理房态已更新')
    },
    reload,
    failed: '更新房态失败',
    lock,
  })

  const events = useLoad(
    async (id) => {
      // Before a room is opened there is no id, and the history is empty without a request.
      if (!id) return []
      const reply = await listHotelStayEventsByRoomNumber(id, page.at)
      return stayEventsOf(reply.list ?? reply.result ?? [], 'room')
    },
    () => room.value?.id,
  )

  const remove = useAction(
    async () => {
      await deleteHotelRoomNumbers([room.value!.id], page.at)
      toastSuccess('物理房号已删除')
      // The form belongs to a room that no longer exists, so it closes once the deletion has
      // succeeded. After a failure it stays open.
      status.close()
    },
    {
      ask: () => ({
        title: '确认删除物理房号',
        content: `确定删除房号「${room.value!.number}」吗？仅支持删除无有效在住房客的空闲房号。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除房号失败',
      lock,
      reload,
    },
  )

  function open(wanted: HotelRoomNumber) {
    // Must come before the two loads, which read the hotel, the number and the id from it.
    room.value = wanted
    status.open(wanted.id)
    void events.reload({ quiet: true })
  }
  return reactive({ room, status, events, remove, open })
}
