import { textOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'

/** Somebody to book for: invited by the hotel's whitelist, or registered for the conference */
const toGuest = (row: Row, invited: boolean) => ({
  invited,
  contact: textOf(row.contact || row.username),
  mobile: textOf(row.mobile),
  unit: textOf(row.unit),
  remark: textOf(row.remark),
})
export type HotelBookingCandidate = ReturnType<typeof toGuest>

/** Everybody once, the invited first. The registered were searched by the server, the whitelist comes whole. */
export function mergeGuests(whitelist: Row[], registered: Row[], keyword: string): HotelBookingCandidate[] {
  const invited = whitelist
    .map((row) => toGuest(row, true))
    .filter(({ contact, mobile, remark }) => finds(keyword, contact, mobile, remark))
  const all = [...invited, ...registered.map((row) => toGuest(row, false))]
  const known = new Set<string>()
  return all.filter(({ mobile, contact }) => {
    const person = `${mobile}|${contact}`
    return !known.has(person) && known.add(person)
  })
}
