import { normalizeId } from '@/services/format/id.ts'
import { payStatusLabel, payStatusTone, roomAssignWords } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { paidOrDue } from '@/services/format/orderMoney.ts'
import { firstText, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { toStageConsent } from '../experts/consents.ts'
import { attendStates, expertTypes } from '../experts/expert.ts'
import { toFeeView } from './feeView.ts'
import { toAcademicTasks } from './tasks.ts'
import { toTripCards } from './trips.ts'

/** All that a conference knows of one expert. */
export type Dossier = ReturnType<typeof toDossier>

/**
 * Taken by position, so the order of `attendStates` counts: a swap there would put the wrong words
 * beside codes 0, 1 and 2 below.
 */
const { open, yes, no } = attendStates
/** Codes of this page: the list of experts writes 0 for no, and nothing for open. */
export const attendance = [
  { value: 0, label: open.on.dossierForm, said: open.on.dossier, tone: open.tone },
  { value: 1, label: yes.label, said: yes.label, tone: yes.tone },
  { value: 2, label: no.label, said: no.label, tone: no.tone },
] as const

/**
 * Codes may come as text: "2" finds the entry with value 2. Null counts as 0; undefined or an
 * unreadable code becomes NaN, matches nothing and falls back to the first entry.
 */
export const attendanceOf = (code: unknown) =>
  attendance.find(({ value }) => value === Number(code)) ?? attendance[0]

/** `record`: the expert's own one, which knows more; absent when it couldn't be loaded. */
export function toDossier(data: Row, record?: Row) {
  // `Object(undefined)` and `Object(null)` give an empty object, so a reply without `guest` can be
  // read field by field without throwing.
  const guest = Object(data.guest) as Row
  return {
    guest,
    record,
    ...textsOf(guest, 'name', 'mobile', 'unit', 'duties', 'email'),
    englishName: textOf(record?.englishName),
    assistantMobile: textOf(guest.assistantMobile) || textOf(record?.assistantMobile),
    expertType: textOf(guest.expertType) || expertTypes[0],
    attendance: attendanceOf(guest.isAttend),
    specialMark: textOf(record?.specialMark ?? guest.specialMark),
    /** A letter of their own */
    invitationUrl: textOf(record?.invitationUrl ?? guest.invitationUrl),
    trips: toTripCards(rowsOf(data.trips), record),
    hotels: rowsOf(data.hotelOrders).map(toHotelStay),
    consents: rowsOf(data.stageConsents).map(toStageConsent),
    tasks: toAcademicTasks(data.academicTasks),
    fee: toFeeView(Object(data.serviceFee) as Row, record),
  }
}

// ---------- The profile ----------

export type ProfileForm = ReturnType<typeof toProfileForm>

export function toProfileForm({ guest, record, assistantMobile, specialMark }: Dossier) {
  // An empty text in the block gives way to the record: `unit` '' there and "A" in the record fill
  // the field with "A".
  const either = (name: string) => textOf(guest[name]) || textOf(record?.[name])
  return {
    name: either('name'),
    unit: either('unit'),
    duties: either('duties'),
    mobile: either('mobile'),
    assistantMobile,
    email: either('email'),
    isAttend: attendanceOf(guest.isAttend ?? record?.isAttend).value,
    specialMark,
  }
}

/** What has to be put right first. The server may show a number only masked: then it stays as it is. */
export function profileFault({ name, mobile, specialMark }: ProfileForm): string {
  // The first fault found is the one returned; an empty string means that the form may go.
  if (!name.trim()) return '专家姓名不能为空'
  // No number at all is allowed. One asterisk is enough to skip the format check, so "138****1234"
  // passes as it is.
  if (mobile.trim() && !mobile.includes('*') && !isMobile(mobile)) return '请输入正确的 11 位专家手机号'
  // Counted after trimming, in UTF-16 units: 64 pass, 65 don't, and an emoji takes at least two as
  // a rule.
  return specialMark.trim().length > 64 ? '会务备注长度不能超过 64 字' : ''
}

// ---------- Hotels ----------

function toHotelStay(order: Row) {
  // Only the first detail row is used. The empty object stands in for an order without details, so
  // the fallbacks below can read from it.
  const detail = rowsOf(order.hotelOrderDetailEntities)[0] ?? {}
  const id = normalizeId(order.id)
  const orderSn = textOf(order.orderSn)
  // Hotel, room and room number prefer the order to its detail, the two dates prefer the detail.
  // Dates are cut to ten characters: "2026-10-18 14:00:00" shows as "2026-10-18", and an empty one
  // as "-".
  return {
    id,
    orderSn,
    name:
      firstText(order.hotelName, order.hotelActivityName, detail.hotelName) || `酒店订单 #${orderSn || id}`,
    status: { label: payStatusLabel(order.status), tone: payStatusTone(order.status) },
    room: firstText(order.roomName, detail.roomName, detail.hotelActivityRoomName) || '标准间',
    roomNumber: firstText(order.roomNumber, detail.roomNumber) || roomAssignWords[0],
    inDate: firstText(detail.inDate, order.inDate).slice(0, 10) || '-',
    outDate: firstText(detail.outDate, order.outDate).slice(0, 10) || '-',
    amount: paidOrDue(order),
  }
}
