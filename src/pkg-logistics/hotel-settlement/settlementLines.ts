/*
 * Shapes the server's rows for handovers and settlements and puts their codes into words. guestOf
 * reads what all these rows share about a guest, and each mapper adds the days, nights, amounts or
 * remarks its own list needs. handoverChange and differenceLabel then turn the codes into labels,
 * while hasDifference tells whether an item needs attention.
 */
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { dayOf } from '../lodging/hotelRecords.ts'

/**
 * Spread first into each mapper. A row without a contact is shown as 入住人, so that a line has a
 * name.
 */
const guestOf = (row: Row) => ({
  ...textsOf(row, 'roomNumber', 'roomName', 'mobile'),
  contact: textOf(row.contact) || '入住人',
})

/** A room that a handover or a settlement would hold */
export const toPreviewLine = (row: Row) => ({
  ...guestOf(row),
  inDate: dayOf(row.planInDate || row.inDate),
  outDate: dayOf(row.planOutDate || row.outDate),
  roomNights: countOf(row.roomNights),
  systemAmount: toNumberOr(row.systemAmount, 0),
})

/** A guest as the hotel was told */
export const toSnapshotItem = (row: Row) => ({
  ...guestOf(row),
  orderRemarks: textOf(row.orderRemarks),
  date: dayOf(row.businessDate || row.planInDate),
})

/** What the hotel doesn't know yet */
export const toChange = (row: Row) => ({ ...guestOf(row), ...textsOf(row, 'type', 'hotelName', 'remarks') })

/**
 * The keys have three letters because handoverChange cuts the type to that length: "CANCELLED"
 * becomes CAN and "changed" becomes CHA. An unknown type is shown as it came, an empty one as 变更.
 */
const changes: Record<string, Lamp> = {
  ADD: { label: '新增入住', tone: 'ok' },
  REM: { label: '取消/退房', tone: 'danger' },
  CAN: { label: '取消/退房', tone: 'danger' },
  UPD: { label: '房号/信息变更', tone: 'warn' },
  CHA: { label: '房号/信息变更', tone: 'warn' },
  MOD: { label: '房号/信息变更', tone: 'warn' },
}
/** "ADD" or "ADDED", as the server's version has it */
export const handoverChange = ({ type }: { type: string }): Lamp =>
  changes[type.slice(0, 3).toUpperCase()] ?? { label: type || '变更', tone: 'warn' }

/**
 * An amount that can't be read becomes 0, so the fields stay numbers for sums and for yuan.
 */
export const toSettlementItem = (row: Row) => ({
  ...guestOf(row),
  id: normalizeId(row.id),
  resolution: textOf(row.resolution),
  roomNights: countOf(row.roomNights),
  systemAmount: toNumberOr(row.systemAmount, 0),
  hotelAmount: toNumberOr(row.hotelAmount, 0),
  differenceAmount: toNumberOr(row.differenceAmount, 0),
  differenceType: textOf(row.differenceType),
})
export type SettlementItem = ReturnType<typeof toSettlementItem>

/**
 * Looked up in upper case. A code that isn't listed is shown as it came, and only an empty one
 * reads 待核对.
 */
const differences: Record<string, string> = {
  NONE: '一致',
  AMOUNT: '金额差异',
  NIGHTS: '房晚差异',
  HOTEL_MISSING: '酒店未提供',
  SYSTEM_MISSING: '系统无记录',
}
/** Without a bill nothing has been compared yet. */
export const differenceLabel = ({ differenceType: type }: SettlementItem) =>
  differences[type.toUpperCase()] ?? (type || '待核对')
/**
 * An empty type means not compared yet and counts as no difference, just like "NONE" or "none".
 * "AMOUNT" gives true.
 */
export const hasDifference = ({ differenceType }: SettlementItem) =>
  !['', 'NONE'].includes(differenceType.toUpperCase())
