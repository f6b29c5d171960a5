/*
 * Starts or stops the sale of a hotel and removes hotels from the conference, as two actions with
 * the same lock and reload. Both change the hotel list, so their reload fetches it together with
 * the desk.
 */
import { reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { deleteHotelActivity, updateHotelActivityQuickConfig } from '@/services/api/hotels.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Hotel } from '../lodging/hotelRecords.ts'
import type { HotelDesk } from './hotelDesk.ts'

/** Hotels are opened and stopped for guests, and leave the conference. */
export function useHotelSale({ page, hotels, lock, reload }: HotelDesk) {
  const write = { lock, reload: () => Promise.all([hotels.list.reload({ quiet: true }), reload()]) }

  const turn = useAction(
    async ({ id, orderBy }: Hotel, status: number) => {
      // The error is thrown again after the list has been asked for, so the action still fails and
      // the lines below, with their success message, are skipped.
      await updateHotelActivityQuickConfig({ id, status, orderBy }, page.at).catch((error) => {
        void hotels.list.reload({ quiet: true }) // a colleague may have taken the hotel out
        throw error
      })
      // Puts the new status into the list right away, ahead of the reload. Only the hotel
      // concerned is copied; a list that hasn't loaded stays undefined.
      hotels.list.value = hotels.list.value?.map((hotel) => (hotel.id === id ? { ...hotel, status } : hotel))
      toastSuccess(status ? '已开启前台销售' : '已停售该酒店')
    },
    { ...write, failed: '修改销售状态失败' },
  )
  const remove = useAction(
    async ({ id }: Hotel) => {
      await deleteHotelActivity([id], page.at)
      // The desk can't stay on a hotel that has left the conference; '' takes it back to all
      // hotels. Another choice is untouched.
      if (hotels.id === id) hotels.id = ''
      toastSuccess('已移除合作酒店')
    },
    {
      ...write,
      // The question warns that the server refuses hotels with orders; nothing here tests for them
      // beforehand.
      ask: ({ name }) => ({
        title: '解除合作酒店关联',
        content: `确定移除「${name}」吗？已有订单的酒店将被后端保护拦截。`,
        confirmText: '确认移除',
        tone: 'danger',
      }),
      failed: '移除酒店失败',
    },
  )
  return reactive({ turn, remove })
}
