import { formatDateTime, serverDateTime, splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'

/** How an expert comes, and goes home: as it is shown, typed, read off a ticket and sent. */

export const directions = [
  { value: 1, label: '来程' },
  { value: 2, label: '返程' },
]

export const vehicles = [
  { value: 0, label: '飞机' },
  { value: 1, label: '高铁' },
  { value: 2, label: '其他' },
]

const directionOf = ({ doType, type }: Row) => (Number(doType) === 2 || Number(type) === 2 ? 2 : 1)

// Older records have other names for some fields
const numberOf = (row: Row) => textOf(row.inNumber) || textOf(row.chaNumber)
const startOf = (row: Row) => textOf(row.inStartPlace) || textOf(row.inStartCity)
const endOf = (row: Row) => textOf(row.inEndPlace) || textOf(row.inEndCity)

const dayOf = (row: Row) => splitDateTime(textOf(row.inDate) || textOf(row.inStartDate)).date

// ---------- In the list ----------

export type TripCard = ReturnType<typeof toTripCard>

const shuttleStatuses: Record<string, Lamp> = {
  1: { label: '已排车待接', tone: 'info' },
  2: { label: '已上车', tone: 'info' },
  3: { label: '已送达', tone: 'ok' },
}

const shuttleOf = (status: unknown): Lamp | undefined =>
  textOf(status) ? (shuttleStatuses[textOf(status)] ?? { label: '未排车', tone: 'slate' }) : undefined

const toTripCard = (row: Row) => ({
  number: numberOf(row),
  start: startOf(row),
  end: endOf(row),
  image: textOf(row.image),
  /** Only what has one can be changed */
  id: normalizeId(row.id),
  day: dayOf(row),
  direction: directions[directionOf(row) - 1]!,
  terminal: textOf(row.inEndTerminal) || textOf(row.inStartTerminal),
  time:
    [row.inStartDate, row.inEndDate]
      .flatMap((time) => (textOf(time) ? [formatDateTime(textOf(time))] : []))
      .join(' ~ ') ||
    textOf(row.inDate) ||
    '-',
  shuttle: shuttleOf(row.shuttleStatus),
})

/** Before there were trips, arrival and return stood in the expert's record: with its help they still show. */
export function toTripCards(trips: Row[], expert: Row = {}): TripCard[] {
  if (trips.length) return trips.map(toTripCard)
  const { inNumber, inDate, inStartPlace, inEndPlace, inEndDate } = expert
  const { outNumber, outDate, outStartPlace, outEndPlace, outStartDate } = expert
  const arrival = { inNumber, inStartPlace, inEndPlace, inStartDate: textOf(inEndDate) || inDate }
  const way = { inNumber: outNumber, inStartPlace: outStartPlace, inEndPlace: outEndPlace }
  const home = { ...way, doType: 2, inStartDate: textOf(outStartDate) || outDate }
  return [
    ...(textOf(inNumber) || textOf(inDate) || textOf(inEndPlace) ? [toTripCard(arrival)] : []),
    ...(textOf(outNumber) || textOf(outDate) || textOf(outStartPlace) ? [toTripCard(home)] : []),
  ]
}

/** "来程 KN1203（海岬机场 → 临江机场）" */
export const tripName = ({ direction, number, start, end }: TripCard) =>
  `${direction.label} ${number || '未填班次'}（${start || '-'} → ${end || '-'}）`

// ---------- In the form ----------

export type TripForm = ReturnType<typeof toTripForm>

const placeFields = ['inStartPlace', 'inEndPlace', 'inStartTerminal', 'inEndTerminal'] as const

/** Price and `isBuy` have no field: they are kept, or read off a ticket. */
export const toTripForm = (row: Row = {}) => ({
  ...textsOf(row, 'inStartTerminal', 'inEndTerminal', 'inStartDate', 'inEndDate', 'image', 'remarks'),
  doType: directionOf(row),
  inType: toNumberOr(row.inType, 0),
  inNumber: numberOf(row),
  inStartPlace: startOf(row),
  inEndPlace: endOf(row),
  inDate: dayOf(row),
  price: toNumberOr(row.price, 0),
  isBuy: toNumberOr(row.isBuy, 1),
})

export function tripFault({ inNumber, inDate }: TripForm): string {
  if (!inNumber.trim()) return '请填写航班号或高铁车次'
  return inDate ? '' : '请填写行程日期（如 2026-10-18）'
}

/** `loaded`: the trip as the backend sent it. Its pickup and booking fields go back unchanged. */
export function buildTripPayload(form: TripForm, { activityId, activityGuestId }: Owner, loaded: Row = {}) {
  const { doType, inType, price, isBuy } = form
  const texts = textsOf(form, 'inNumber', 'image', 'remarks')
  const places = placeFields.map((name) => [name, form[name].trim() || undefined])
  return {
    ...loaded,
    activityId: normalizeId(loaded.activityId) || activityId,
    activityGuestId: normalizeId(loaded.activityGuestId) || activityGuestId,
    doType,
    type: doType,
    inType,
    price,
    isBuy,
    ...texts,
    ...Object.fromEntries(places),
    // What was emptied must not come back under its older name
    ...(!form.inStartPlace.trim() && { inStartCity: undefined }),
    ...(!form.inEndPlace.trim() && { inEndCity: undefined }),
    inDate: form.inDate.replaceAll('-', '/'),
    inStartDate: serverDateTime(form.inStartDate, '/') || undefined,
    inEndDate: serverDateTime(form.inEndDate, '/') || undefined,
  }
}

interface Owner {
  activityId: string
  activityGuestId: string
}

// ---------- Off a ticket ----------

/** Only what the reading holds. Whether they come or go isn't on a ticket. */
export function toRecognizedTrip(reading: Row): Partial<TripForm> {
  const { doType: _, image: _picture, remarks: _words, ...form } = toTripForm(reading)
  const names = Object.keys(form) as (keyof typeof form)[]
  const read = names.filter((name) => (name === 'inDate' ? form.inDate : textOf(reading[name])))
  return Object.fromEntries(read.map((name) => [name, form[name]]))
}

export const tripSummary = (reading: Row) =>
  textOf(reading.summary) ||
  `${textOf(reading.inNumber) || '未识别班次'} · ${textOf(reading.inStartPlace) || '-'} → ${textOf(reading.inEndPlace) || '-'}`
