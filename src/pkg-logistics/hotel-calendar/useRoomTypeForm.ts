/*
 * Runs the form that creates or edits a room type of the chosen hotel. openForm remembers the room
 * types there are, opens the form and asks which payment channels are available. Saving goes one
 * of two ways, depending on whether the form was loaded from an existing record. The remembered
 * list later lets find recognise a room type that has just been created.
 */
import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  getHotelRoom,
  getHotelRoomPayCapabilities,
  saveHotelRoom,
  updateHotelRoom,
} from '@/services/api/hotels.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import type { Hotel, HotelRoom } from '../lodging/hotelRecords.ts'
import { pricesClash } from './amounts.ts'
import { changedRoomType, newRoomType, roomTypeFault, toRoomTypeForm } from './roomTypeForm.ts'

interface Calendar {
  page: PageState
  /**
   * Read at each use and not copied, as id and chosen change when another hotel is picked.
   */
  hotels: { id: string; chosen?: Hotel }
  readRooms: () => Promise<HotelRoom[]>
  reload: (how: { quiet: true }) => unknown
}

/** A room type in a form: a new one begins with its first days on sale. */
export function useRoomTypeForm({ page, hotels, readRooms, reload }: Calendar) {
  // Serves both as the owner sent with a room type and as the question for the channels. Without a
  // hotelId the spread adds nothing, so the key is left out and not sent empty.
  const owner = () => {
    const hotelId = hotels.chosen?.hotelId
    return { activityId: page.activityId, hotelActivityId: hotels.id, ...(hotelId && { hotelId }) }
  }
  /** The room types before a new one */
  let known: HotelRoom[] = []

  const form = useRecordForm({
    name: '房型',
    async load(id) {
      const reply = await getHotelRoom(id, page.at)
      return reply.hotelActivityRoom ?? reply.data
    },
    toForm: toRoomTypeForm,
    // Nothing was loaded for a new room type, so !sent tells roomTypeFault that it is checking a
    // new one.
    wrong: (value, sent) => roomTypeFault(value, !sent),
    clash: pricesClash,
    async save(value, sent, touched) {
      // An update is built from the loaded record and the touched fields, a new room type from the
      // form alone.
      if (sent) await updateHotelRoom(changedRoomType(value, sent, touched, owner()), page.at)
      else await saveHotelRoom(newRoomType(value, owner()), page.at)
      toastSuccess(sent ? '房型已更新' : '房型已创建')
    },
    // A name may occur twice, so a match counts only if its id wasn't in known. With "A" known as
    // id 1 and the fresh list holding "A" as 1 and 5, the answer is 5.
    async find({ name }) {
      const isNew = (room: HotelRoom) => !known.some(({ id }) => id === room.id)
      return (await readRooms()).find((room) => room.name === name.trim() && isNew(room))?.id
    },
    reload,
  })

  const channels = useLoad(
    ({ activityId, hotelActivityId }) =>
      getHotelRoomPayCapabilities({ activityId, hotelActivityId }, page.at),
    owner,
  )
  // With no channel open the && passes the empty result on, so the lead-in isn't shown by itself.
  const hint = computed(() => {
    const { fuiouAvailable, wxDirectAvailable, aliDirectAvailable } = channels.value ?? {}
    const open = joined(
      fuiouAvailable && '富友聚合可用',
      wxDirectAvailable && '微信直连可用',
      aliDirectAvailable && '支付宝直连可用',
    )
    return open && `当前公众号通道：${open}`
  })

  function openForm(id: string, rooms: HotelRoom[]) {
    // Must be set before the form opens, or find would compare with the list of an earlier
    // opening. The channels aren't waited for, as they only feed the hint.
    known = rooms
    form.open(id)
    void channels.reload({ quiet: true })
  }
  return reactive({ form, hint, open: openForm })
}
