import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Somebody who may book a hotel on the whitelist's terms. */
export type WhitelistEntry = ReturnType<typeof toWhitelistEntry>

export const toWhitelistEntry = (row: Row) => ({
  ...textsOf(row, 'contact', 'mobile', 'remark', 'bookedOrderSn', 'bookedOrderStatusText'),
  id: normalizeId(row.id),
  isBooked: isOne(row.bookedStatus),
})

export const nameOf = ({ contact, mobile }: { contact: string; mobile: string }) =>
  contact || mobile || '该成员'

/** A registrant who may be put on the list. */
export type WhitelistCandidate = ReturnType<typeof toWhitelistCandidate>

export function toWhitelistCandidate(row: Row) {
  const { mobile, unit } = textsOf(row, 'mobile', 'unit')
  const userId = normalizeId(row.userId)
  const contact = textOf(row.contact) || textOf(row.username)
  return { key: `${userId || normalizeId(row.id) || contact}_${mobile}`, userId, contact, mobile, unit }
}
