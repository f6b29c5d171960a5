import { readNumber } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'

/** What the agenda changes of a hall; the live room and its settings belong to other pages. */
const texts = [
  'name',
  'nameEn',
  'cover',
  'advice',
  'meetingPlatform',
  'meetingNo',
  'meetingPassword',
  'meetingUrl',
] as const

export type PlaceForm = ReturnType<typeof toPlaceForm>

export const toPlaceForm = (record: Row = {}) => ({
  ...textsOf(record, ...texts),
  /** Orders the halls */
  paixu: textOf(record.paixu) || '0',
})

export const placeChange = ({ paixu, ...form }: PlaceForm): Row => ({
  ...textsOf(form, ...texts),
  paixu: Math.floor(Math.max(0, readNumber(paixu) || 0)),
})
