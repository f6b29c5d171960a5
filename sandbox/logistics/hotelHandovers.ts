import { records, stamp } from '../core.ts'
import { dayOf } from './hotelOrders.ts'
import { assignRow, assigns } from './hotelRooms.ts'
import { hotelNameOf, YUNSHAN_HOTEL } from './hotels.ts'

/** What was handed over to a hotel stays as it was then, wherever the guests have moved since. */
interface Handover {
  id: number
  activityId: string
  hotelActivityId: number
  hotelName: string
  batchNo: string
  /** 1 made, 2 sent, 3 confirmed by the hotel, 4 void */
  status: number
  startDate: string
  endDate: string
  version: number
  recipientName: string
  recipientMobile: string
  remarks: string
  receivedAt: string
  items: ReturnType<typeof assignRow>[]
}

/** Who sleeps in the hotel in these days, by room */
export const guestsIn = (hotelActivityId: number, startDate: string, endDate: string) =>
  assigns.value
    .filter(({ status, inDate, outDate }) => status && inDate <= endDate && outDate > startDate)
    .map(assignRow)
    .filter((one) => one.hotelActivityId === hotelActivityId)
    .sort((a, b) => Number(a.roomNumber) - Number(b.roomNumber))

export const handovers = records<Handover[]>(() => [
  {
    id: 89_001,
    activityId: '1001',
    hotelActivityId: YUNSHAN_HOTEL,
    hotelName: hotelNameOf(YUNSHAN_HOTEL),
    batchNo: 'JJ2026001',
    status: 2,
    startDate: dayOf(),
    endDate: dayOf(2),
    version: 1,
    receivedAt: '',
    createOn: stamp(-1, '16:00:00'),
    recipientName: '云杉宾馆前厅部',
    recipientMobile: '13900008101',
    remarks: '',
    items: guestsIn(YUNSHAN_HOTEL, dayOf(), dayOf(2)).map((one) =>
      one.contact === '袁若琳' ? { ...one, roomNumber: '819' } : one,
    ),
  },
])
