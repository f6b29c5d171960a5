/*
 * Answers the requests about hotel handovers and settlements, both built from the guests that
 * guestsOf finds for a hotel and a period. A handover batch keeps the guest list as it stood at
 * creation, so that changesSince can later compare it with the present one. A settlement prices
 * each guest's nights, takes in the hotel's amounts through importBill, and can't be confirmed
 * while a difference has no resolution. Both kinds of record start at status 1 and climb through
 * advance to 3, one step at a time.
 */
import { FileReply, on, paged, records, Refusal, stamp } from '../core.ts'
import { guestsIn, handovers } from './hotelHandovers.ts'
import { findLine, nightsIn } from './hotelOrders.ts'
import { findRoomType, hotelNameOf } from './hotels.ts'
import { matching, oneOf } from '../keep.ts'
import { onceById } from '../settings.ts'

/** Hotels are told who comes, and paid for who came. */
type Period = { hotelActivityId?: unknown; startDate?: string; endDate?: string }
/**
 * Serves a request's query or body as well as a stored batch, so the id may come as text or number
 * and is made a number here. A missing date is passed on as an empty string.
 */
const guestsOf = ({ hotelActivityId, startDate = '', endDate = '' }: Period) =>
  guestsIn(Number(hotelActivityId), startDate, endDate)

/**
 * The leading byte order mark lets spreadsheet programs recognise UTF-8; without it some show the
 * Chinese text garbled. Null and undefined cells come out empty, because join writes them so.
 */
const csv = (name: string, rows: unknown[][]) =>
  new FileReply(`${name}.csv`, `\uFEFF${rows.map((row) => row.join()).join('\r\n')}`, 'text/csv')

/**
 * One counter numbers batches, settlements and settlement items alike. resolveDifference depends
 * on this: it finds a settlement by an item's id alone, so no two items may share one.
 */
let lastId = 89_100

// ---------- Handover ----------

const ofHandovers = '/hotel/handover'
type Batch = (typeof handovers.value)[number]
const findBatch = (id: unknown) => oneOf(handovers.value, id, '交接批次不存在')
/**
 * Leaves the guests out, so that lists carry only the batch's own fields.
 */
const batchRow = ({ items: _, ...batch }: Batch) => batch

on(`GET ${ofHandovers}/preview`, ({ query }) => ({ list: guestsOf(query) }))
on(
  `POST ${ofHandovers}/create`,
  onceById(({ body }) => {
    const { activityId, startDate, endDate, recipientName = '', recipientMobile = '', remarks = '' } = body
    const hotelActivityId = Number(body.hotelActivityId)
    const id = ++lastId
    // Counts the batches this hotel already has, whatever their period: with two present the new
    // one is version 3. It has to run before the unshift, or the new batch would count itself.
    const version = handovers.value.filter((one) => one.hotelActivityId === hotelActivityId).length + 1
    handovers.value.unshift({
      id,
      activityId: String(activityId),
      hotelActivityId,
      hotelName: hotelNameOf(hotelActivityId),
      batchNo: `JJ20260${id}`,
      status: 1,
      startDate,
      endDate,
      version,
      recipientName,
      recipientMobile,
      remarks,
      receivedAt: '',
      items: guestsOf(body),
    })
  }),
)
on(`GET ${ofHandovers}/list`, ({ query }) => paged(matching(handovers.value.map(batchRow), query), query))
on(`GET ${ofHandovers}/info/:id`, (_call, id) => {
  const batch = findBatch(id)
  // The remarks are looked up on the order at each request, so they are the present ones rather
  // than those at handover.
  const items = batch.items.map((one) => ({
    ...one,
    planInDate: one.inDate,
    orderRemarks: findLine(one.orderDetailId).order.remarks,
  }))
  return { result: { ...batchRow(batch), items } }
})

/**
 * Matches guests by id and compares nothing but the room number, so a changed date or name doesn't
 * show. If the batch holds guest 1 in 101 and guest 2 in 102, and now there are guest 1 in 105 and
 * guest 3, the result is UPDATE for 1, ADD for 3 and, at the end, REMOVE for 2.
 */
function changesSince(batch: Batch) {
  const now = guestsOf(batch)
  const sameAs = (one: { id: number }) => (other: { id: number }) => other.id === one.id
  return [
    ...now.flatMap((one) => {
      const then = batch.items.find(sameAs(one))
      if (!then) return [{ ...one, type: 'ADD', remarks: '' }]
      if (then.roomNumber === one.roomNumber) return []
      return [{ ...one, type: 'UPDATE', remarks: `房号由 ${then.roomNumber} 变更为 ${one.roomNumber}` }]
    }),
    ...batch.items
      .filter((one) => !now.some(sameAs(one)))
      .map((one) => ({ ...one, type: 'REMOVE', remarks: '' })),
  ]
}
on(`GET ${ofHandovers}/:id/changes`, (_call, id) => ({ list: changesSince(findBatch(id)) }))

/**
 * Batches and settlements share this step. The status must be exactly `from`, so repeating a call
 * is refused: after markSent a batch is at 2, and a second markSent expects 1.
 */
function advance(record: { status: number }, from: number) {
  if (record.status !== from) throw new Refusal('当前状态不能执行该操作')
  record.status++
}
on(`POST ${ofHandovers}/markSent`, ({ query }) => advance(findBatch(query.id), 1))
on(`POST ${ofHandovers}/acknowledge`, ({ query }) => {
  const batch = findBatch(query.id)
  // Throws when the batch isn't at 2, so it comes before the stamp and a refused call leaves
  // receivedAt alone.
  advance(batch, 2)
  batch.receivedAt = stamp()
})

on(`GET ${ofHandovers}/:id/exportRoster`, (_call, id) =>
  csv('入住名单', [
    ['房号', '姓名', '手机', '房型', '入住', '退房'],
    ...findBatch(id).items.map((one) => [
      one.roomNumber,
      one.contact,
      one.mobile,
      one.roomName,
      one.inDate,
      one.outDate,
    ]),
  ]),
)
// Writes a row for each night of each guest, so a stay of three nights fills three rows.
on(`GET ${ofHandovers}/:id/exportRoomLedger`, (_call, id) =>
  csv('房号流水', [
    ['日期', '房号', '姓名'],
    ...findBatch(id).items.flatMap((one) => nightsIn(one).map((day) => [day, one.roomNumber, one.contact])),
  ]),
)
on(`GET ${ofHandovers}/:id/exportChanges`, (_call, id) =>
  csv('交接变更单', [
    ['变更', '房号', '姓名', '说明'],
    ...changesSince(findBatch(id)).map((one) => [one.type, one.roomNumber, one.contact, one.remarks]),
  ]),
)

// ---------- Settlement ----------

const ofSettlements = '/hotel/settlement'

/** Free for the guest isn't free for the conference. */
const linesOf = (period: Period) =>
  guestsOf(period).map(({ roomNumber, contact, roomName, hotelActivityRoomId, roomType, ...stay }) => {
    const { startDate = '', endDate = '' } = period
    // Only nights inside the period are paid, both ends included: with nights on the 1st, 2nd and
    // 3rd and a period from the 2nd, two count. Dates are compared as text, and a missing endDate
    // leaves no nights.
    const roomNights = nightsIn(stay).filter((day) => startDate <= day && day <= endDate).length
    const { price, bedPrice, bedNumber } = findRoomType(hotelActivityRoomId)
    // A truthy roomType means a bed was booked rather than a room. Without a bedPrice, the room's
    // price is shared among its beds: 400 with 2 beds is 200 a night, so 600 for three nights. The
    // price is the room type's own, not that of the day's stock.
    const systemAmount = roomNights * (roomType ? (bedPrice ?? price / bedNumber) : price)
    const { mobile, inDate, outDate } = stay
    return { roomNumber, contact, mobile, roomName, inDate, outDate, roomNights, systemAmount }
  })

type Line = ReturnType<typeof linesOf>[number]
/**
 * A priced stay with the hotel's answer beside it. Until a bill is imported, hotelAmount and
 * differenceAmount are both 0.
 */
interface Item extends Line {
  id: number
  hotelAmount: number
  differenceAmount: number
  /** Absent until there is a bill */
  differenceType?: 'NONE' | 'AMOUNT'
  /**
   * Empty means unanswered, which blocks confirm if the item has a difference.
   */
  resolution: string
}
interface Settlement {
  id: number
  activityId: string
  hotelActivityId: number
  hotelName: string
  settlementNo: string
  /** 1 made, 2 reconciled, 3 confirmed */
  status: number
  startDate: string
  endDate: string
  confirmedAt: string
  items: Item[]
}
const settlements = records<Settlement[]>(() => [])
const findSettlement = (id: unknown) => oneOf(settlements.value, id, '结算单不存在')

/**
 * Adds up the totals at each reading instead of storing them, so they follow the items after an
 * import. No items give 0.
 */
function settlementRow({ items, ...settlement }: Settlement) {
  const sum = (field: 'systemAmount' | 'hotelAmount' | 'differenceAmount') =>
    items.reduce((total, item) => total + item[field], 0)
  return {
    ...settlement,
    systemAmount: sum('systemAmount'),
    hotelAmount: sum('hotelAmount'),
    differenceAmount: sum('differenceAmount'),
  }
}

on(`GET ${ofSettlements}/preview`, ({ query }) => ({ list: linesOf(query) }))
on(
  `POST ${ofSettlements}/create`,
  onceById(({ body }) => {
    const { activityId, hotelActivityId, startDate, endDate } = body
    const id = ++lastId
    settlements.value.unshift({
      id,
      activityId: String(activityId),
      hotelActivityId: Number(hotelActivityId),
      hotelName: hotelNameOf(hotelActivityId),
      settlementNo: `JS20260${id}`,
      status: 1,
      startDate,
      endDate,
      confirmedAt: '',
      items: linesOf(body).map((line) => ({
        ...line,
        id: ++lastId,
        hotelAmount: 0,
        differenceAmount: 0,
        resolution: '',
      })),
    })
  }),
)
on(`GET ${ofSettlements}/list`, ({ query }) =>
  paged(matching(settlements.value.map(settlementRow), query), query),
)
on(`GET ${ofSettlements}/info/:id`, (_call, id) => {
  const settlement = findSettlement(id)
  return { result: { ...settlementRow(settlement), items: settlement.items } }
})

/** Whatever the file says, the hotel asks for a late check-out in one room. */
on(`POST ${ofSettlements}/importBill`, ({ query, body }) => {
  // Both refusals come before the loop, so a refused import changes no item. A bill may be
  // imported again until status 3; that overwrites the amounts but keeps the resolutions.
  const settlement = findSettlement(query.id)
  if (!body.file?.size) throw new Refusal('上传文件不能为空')
  if (settlement.status === 3) throw new Refusal('结算单已锁定，不能再导入账单')
  for (const item of settlement.items) {
    // With a systemAmount of 1200, a line in room 1201 gets a hotelAmount of 1780 and type AMOUNT;
    // in other rooms the two amounts are equal and the type is NONE.
    const differenceAmount = item.roomNumber === '1201' ? 580 : 0
    Object.assign(item, {
      hotelAmount: item.systemAmount + differenceAmount,
      differenceAmount,
      differenceType: differenceAmount ? 'AMOUNT' : 'NONE',
    })
  }
})
on(`POST ${ofSettlements}/resolveDifference`, ({ body: { itemId, resolution } }) => {
  // The request names only the item, so the settlement is searched for through its items. Ids are
  // compared as text, since they may arrive as either.
  const settlement = settlements.value.find(({ items }) =>
    items.some(({ id }) => String(id) === String(itemId)),
  )
  if (settlement?.status === 3) throw new Refusal('结算单已锁定，不能再修改裁决')
  oneOf(settlement?.items ?? [], itemId, '结算明细不存在').resolution = resolution
})
on(`POST ${ofSettlements}/reconcile`, ({ query }) => advance(findSettlement(query.id), 1))
on(`POST ${ofSettlements}/confirm`, ({ query }) => {
  const settlement = findSettlement(query.id)
  // A difference in either direction counts, as any amount but 0 is truthy. This is checked before
  // the status, so a settlement still at 1 with open items is refused for those first.
  const open = settlement.items.filter(({ differenceAmount, resolution }) => differenceAmount && !resolution)
  if (open.length) throw new Refusal(`仍有 ${open.length} 项差异未填写裁决说明`)
  // Status 3 locks the settlement: importBill and resolveDifference refuse from here on.
  advance(settlement, 2)
  settlement.confirmedAt = stamp()
})
on(`GET ${ofSettlements}/:id/export`, (_call, id) =>
  csv('酒店结算单', [
    ['房号', '姓名', '房晚', '系统金额', '酒店金额', '差异', '裁决说明'],
    ...findSettlement(id).items.map((one) => [
      one.roomNumber,
      one.contact,
      one.roomNights,
      one.systemAmount,
      one.hotelAmount,
      one.differenceAmount,
      one.resolution,
    ]),
  ]),
)
