/*
 * Checks how the summaries choose among fields that may be absent, null, empty or 0.
 */
import { expect, it } from 'vitest'
import { toBookingSummary, toReconciliation } from './hotelSummary.ts'

it('takes the first figure that is there, and the first list that holds something', () => {
  const summary = toBookingSummary(
    {
      effectiveOrderCount: 5,
      paidAmount: 720,
      totalRoomNights: null,
      unpaidOrderCount: 2,
      hotels: { count: 1 },
      byHotel: [{ name: '湖畔酒店', paidAmount: 0, totalAmount: 420 }],
      dates: [],
      byDate: [{ businessDate: '2027-03-01 00:00:00', totalRooms: 3 }],
    },
    { effectiveOrderCount: 0, totalRoomNights: 4 },
  )
  // The statistics' 0 orders beat the summary's 5, and the null room nights are passed over for 4.
  expect(summary).toMatchObject({ orders: 0, paid: 720, nights: 4, unpaid: 2 })
  expect(toBookingSummary({ paidAmount: 0 }, {})).toMatchObject({ orders: undefined, paid: 0 })
  // `hotels` is no list here, so `byHotel` serves; its paid amount of 0 beats the total of 420.
  expect(summary.hotels).toMatchObject([{ name: '湖畔酒店', amount: 0, rooms: [] }])
  expect(summary.days).toEqual([{ date: '2027-03-01', rooms: 3, beds: 0 }])
})

it('counts issues that are not listed, and finds an order by what an issue names', () => {
  // Two issues are listed but 120 counted, so 120 is the total.
  const { total, issues } = toReconciliation({ issueCount: 120 }, [{ mobile: '13800000004' }, {}])
  expect([total, issues[0], issues[1]!.order]).toMatchObject([
    120,
    { title: '核对差异', kind: '待核查', order: '13800000004' },
    '',
  ])
})
