/*
 * Puts waiting guests into rooms in one of two ways, decided by how many items are open: a single
 * item can take several room numbers, while two or more go together into one. Opening fills the
 * items, from which the picker, the draft check and the submit all take their data. A submit sends
 * one of three requests; when the backend refuses, the orders are read again to find out whether a
 * guest or the room was taken meanwhile. Emptying the items closes the sheet, after a success as
 * well as after a guest turned out to be gone.
 */
import { computed, reactive, shallowRef } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import {
  assignHotelRoomNumberBatch,
  assignHotelRoomNumbersMultiOrderBatch,
  batchAssignHotelRoomNumbers,
} from '@/services/api/hotelRooms.ts'
import { quietly } from '@/services/api/options.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { isRefusal } from '@/services/request.ts'
import { pendingAssignItemsOf, type PendingAssignItem } from '../lodging/hotelOrders.ts'
import { useRoomPicker } from '../lodging/useRoomPicker.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { readHotelOrder } from './readHotelOrder.ts'
import type { usePendingRooms } from './usePendingRooms.ts'

/** Rooms for one order, or one room for several that were ticked. */
export function useMultiAssign(
  { page, lock, reload }: HotelDesk,
  selection: ReturnType<typeof usePendingRooms>['selection'],
) {
  /** The sheet is open while there are any */
  const items = shallowRef<readonly PendingAssignItem[]>([])
  const together = computed(() => items.value.length > 1)
  /** Who really sleeps there */
  const guest = reactive({ contact: '', mobile: '' })
  // Several guests share one room, so the picker is asked for 1 number then. A single item with 3
  // rooms remaining asks for 3.
  const picker = useRoomPicker(page, () => {
    const [first] = items.value
    return first && { ...first, count: together.value ? 1 : first.remainingCount }
  })

  // Prefilled contact data is no draft by itself: it has to differ from the first item, or a
  // number must have been picked.
  useDraft(() => {
    const [first] = items.value
    const isNamed = first && (guest.contact !== first.contact || guest.mobile !== first.mobile)
    return first !== undefined && (isNamed || picker.numbers.length > 0)
  })

  // An empty list is ignored and leaves the sheet as it was. The items must be set before the
  // picker opens, because its query is built from them.
  function open(wanted: readonly PendingAssignItem[]) {
    const [first] = wanted
    if (!first) return
    items.value = wanted
    Object.assign(guest, { contact: first.contact, mobile: first.mobile })
    void picker.open()
  }

  // One keeper of request ids for each endpoint, since the three bodies differ in shape.
  const once = {
    room: useRequestId(() => makeRequestId('mob_pin')),
    newRoom: useRequestId(() => makeRequestId('mob_multi')),
    order: useRequestId(() => makeRequestId('mob_assign')),
  }

  // Contact data comes from each item here, not from the guest form, which describes one person
  // and would give everybody in the room the same name.
  function shareRoom(number: string) {
    const { checkSex } = picker.form
    const tag = picker.form.tag.trim() || undefined
    const sleepers = items.value.map(({ orderDetailId, hotelActivityRoomId, contact, mobile }) => ({
      orderDetailId,
      hotelActivityRoomId,
      checkSex,
      tag,
      contact: contact || undefined,
      mobile: mobile || undefined,
    }))
    // A number the picker knows has an id, and the room is then addressed by it, with the room
    // type left out of each sleeper. A number without an id is sent as text, together with the
    // room type and the permission to create it.
    const numberId = picker.idOf(number)
    if (numberId) {
      const body = {
        numberId,
        items: sleepers.map(({ hotelActivityRoomId: _, ...sleeper }) => sleeper),
      }
      return once.room(body, (requestId) =>
        batchAssignHotelRoomNumbers({ ...body, requestId }, quietly(page.at)),
      )
    }
    const body = {
      items: sleepers.map((sleeper) => ({
        ...sleeper,
        roomNumber: [number],
        createMissingRoomNumbers: true,
      })),
    }
    return once.newRoom(body, (requestId) =>
      assignHotelRoomNumbersMultiOrderBatch({ ...body, requestId }, quietly(page.at)),
    )
  }

  function giveRooms(roomNumber: string[]) {
    // The cast holds because this runs only when the items are not together, and submit has found
    // a number by then.
    const [{ orderDetailId, hotelActivityRoomId, contact, mobile }] = items.value as [PendingAssignItem]
    const { checkSex, tag, mode } = picker.form
    // An emptied guest field falls back to the order's own value, and is left out if that is empty
    // too. Missing room numbers are created only in the custom mode.
    const body = {
      orderDetailId,
      hotelActivityRoomId,
      roomNumber,
      checkSex,
      tag: tag.trim() || undefined,
      contact: guest.contact.trim() || contact || undefined,
      mobile: guest.mobile.trim() || mobile || undefined,
      createMissingRoomNumbers: mode === 'custom',
    }
    return once.order(body, (requestId) =>
      assignHotelRoomNumberBatch({ ...body, requestId }, quietly(page.at)),
    )
  }

  /** A colleague was faster: with a guest, who is left out then, or with the room. */
  async function learnFromRefusal() {
    // Each order is read afresh and its pending items are collected by key. With A and B open and
    // only A still pending, B is the one who is gone: B is unticked, the sheet closes and the
    // message names B.
    const { values, failed } = await sixAtATime(items.value, ({ orderId }) => readHotelOrder(page, orderId))
    const waiting = new Set(pendingAssignItemsOf(values).map(({ key }) => key))
    // A failed read proves something only if it was a refusal. After any other failure, or with an
    // order line that has no id, nobody is declared gone.
    const isKnown =
      failed.every(({ error }) => isRefusal(error)) && // the order was deleted
      values.every(({ line }) => line.id) // else nobody has said what was booked
    const gone = items.value.filter(({ key }) => isKnown && !waiting.has(key))
    // With all guests still waiting, the room is taken to be the cause. This returns normally, so
    // submit goes on to throw the backend's own error.
    if (!gone.length) return picker.dropTaken()
    selection.untick(...gone.map(({ key }) => key))
    items.value = []
    const names = gone.map(({ contact }) => contact || '入住人')
    // Thrown from inside submit's catch block, so it replaces the refusal as the error that is
    // reported.
    throw new Outdated(`${namesInQuestion(names, '人')}已分房或已退单，请核对后再操作`)
  }

  const submit = useAction(
    async () => {
      const { numbers, count } = picker
      const [first] = numbers
      if (!first) throw new Error('请先选择或输入至少一个房号')
      // Numbers the picker left out count too: 2 numbers and 1 left out make 3, which is refused
      // for a count of 2. When sharing, the limit doesn't apply, as just the first number is used.
      if (!together.value && numbers.length + picker.leftOut > count)
        throw new Error(`最多可分 ${count} 个房号`)
      try {
        await (together.value ? shareRoom(first) : giveRooms(numbers))
      } catch (error) {
        if (isRefusal(error)) await learnFromRefusal()
        throw error
      }
      // The message has to be built before the items are emptied, since both the wording and the
      // number of orders come from them.
      toastSuccess(
        together.value ? `已将 ${items.value.length} 单排入 ${first}` : `已分配房号 ${numbers.join('、')}`,
      )
      items.value = []
      selection.pick(false)
    },
    {
      lock,
      reload,
      failed: '分房失败',
      recheck: () => Promise.all([reload(), picker.rooms.reload({ quiet: true })]),
    },
  )

  return reactive({
    items,
    together,
    guest,
    picker,
    open,
    submit,
    close: () => void (items.value = []),
  })
}
