import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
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

const tones = ['slate', 'warn', 'info', 'ok', 'slate'] as const
/** What a page calls the states from 0 to 4: draft, made, sent or reconciled, confirmed, void. */
export const stateIn =
  (other: string, ...labels: string[]) =>
  ({ status = -1 }: { status?: number }): { label: string; tone: Tone } => ({
    label: labels[status] ?? other,
    tone: tones[status] ?? 'slate',
  })

export const handoverTitle = ({ hotelName, batchNo, id }: HotelHandoverBatch) =>
  hotelName || `交接单 #${batchNo || id}`
export const settlementTitle = ({ hotelName, settlementNo, id }: HotelSettlement) =>
  hotelName || `结算单 #${settlementNo || id}`
