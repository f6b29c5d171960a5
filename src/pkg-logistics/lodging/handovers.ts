/*
 * Turns server rows of handovers and settlements into typed records, and a record's status code
 * into the label and tone to show. Both converters keep the code as a number or undefined, and
 * `handoverState` and `settlementState` look it up later, each in its own table. The titles take
 * converted records and prefer the hotel's name. Nothing here keeps state or calls the server.
 */
import { normalizeId } from '@/services/format/id.ts'
import { wordOn, type Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import { dayOf } from './hotelRecords.ts'

/** What a hotel was told about its guests, and what it is to be paid for them. */

/** Absent isn't 0: where the state is unknown, nothing is called void. */
const statusOf = ({ status }: Row) => (status === undefined ? undefined : Number(status))

export const toHandover = (row: Row) => ({
  id: normalizeId(row.id),
  hotelActivityId: normalizeId(row.hotelActivityId),
  status: statusOf(row),
  ...textsOf(row, 'hotelName', 'batchNo', 'version', 'recipientName', 'recipientMobile', 'receivedAt'),
  startDate: dayOf(row.startDate),
  endDate: dayOf(row.endDate),
})
export type HotelHandoverBatch = ReturnType<typeof toHandover>

/**
 * A missing amount reads 0. The difference is taken from the row too, not computed from the other
 * two.
 */
export const toSettlement = (row: Row) => ({
  id: normalizeId(row.id),
  hotelActivityId: normalizeId(row.hotelActivityId),
  status: statusOf(row),
  ...textsOf(row, 'hotelName', 'settlementNo', 'confirmedAt'),
  startDate: dayOf(row.startDate),
  endDate: dayOf(row.endDate),
  systemAmount: toNumberOr(row.systemAmount, 0),
  hotelAmount: toNumberOr(row.hotelAmount, 0),
  differenceAmount: toNumberOr(row.differenceAmount, 0),
})
export type HotelSettlement = ReturnType<typeof toSettlement>

/**
 * This type insists on `other` alone: a table may leave a number out, and `stateIn` then falls
 * back.
 */
type StateTable = Record<number | 'other', Lamp<'hotelTab'>>

const handoverStates: StateTable = {
  0: { label: '草稿', tone: 'slate', on: { hotelTab: '已作废' } },
  1: { label: '待发送', tone: 'warn', on: { hotelTab: '草稿待发' } },
  2: { label: '已发送待确认', tone: 'info' },
  3: { label: '酒店已确认', tone: 'ok' },
  4: { label: '已作废', tone: 'slate' },
  other: { label: '待处理', tone: 'slate', on: { hotelTab: '处理中' } },
}
const settlementStates: StateTable = {
  0: { label: '草稿', tone: 'slate', on: { hotelTab: '已作废' } },
  1: { label: '对账中', tone: 'warn', on: { hotelTab: '待对账' } },
  2: { label: '待确认', tone: 'info', on: { hotelTab: '已对账待确认' } },
  3: { label: '已确认', tone: 'ok', on: { hotelTab: '已确认结算' } },
  4: { label: '已作废', tone: 'slate' },
  other: { label: '对账中', tone: 'slate', on: { hotelTab: '处理中' } },
}

/** `page`: the hotel page's tab has words of its own. */
const stateIn =
  (states: StateTable) =>
  ({ status }: { status?: number }, page?: 'hotelTab'): Lamp => {
    // Two ways lead to `other`: no status at all, and a code without an entry. Among handovers 3
    // finds 酒店已确认, while 9 and undefined both end at 待处理.
    const lamp = states[status ?? 'other'] ?? states.other
    return { label: wordOn(lamp, page), tone: lamp.tone }
  }
export const handoverState = stateIn(handoverStates)
export const settlementState = stateIn(settlementStates)

/**
 * Without a hotel name, batch B7 reads 交接单 #B7; without a batch number the id stands in.
 */
export const handoverTitle = ({ hotelName, batchNo, id }: HotelHandoverBatch) =>
  hotelName || `交接单 #${batchNo || id}`
export const settlementTitle = ({ hotelName, settlementNo, id }: HotelSettlement) =>
  hotelName || `结算单 #${settlementNo || id}`
