import type { HostModalOptions } from '@/services/feedback.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { PAID } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { unitOf } from '../lodging/hotelRecords.ts'
import { nightsBetween } from './stockCheck.ts'

/** A room, or beds, that staff book for a guest */
export const bookingForm = () => ({
  hotelActivityRoomId: '',
  roomType: 0,
  quantity: 1,
  inDate: formatDay(),
  outDate: addDays(formatDay(), 1),
  contact: '',
  mobile: '',
  /** The whole order, in yuan */
  priceText: '',
  status: PAID,
  source: 3,
  remarks: '',
})
export type BookingForm = ReturnType<typeof bookingForm>

/** Which rooms the guest gets at once; absent: that is done later */
export type RoomNumbers = readonly string[] | undefined

/** Empty is free of charge, once the prices are known. */
export const totalOf = (form: BookingForm, priced: boolean) =>
  round2(readNumber(form.priceText) ?? (priced ? 0 : NaN))

/** The first thing that has to be put right, in words. */
export function wrongInBooking(form: BookingForm, priced: boolean, numbers: RoomNumbers): string {
  const { hotelActivityRoomId, inDate, outDate, contact, mobile, quantity } = form
  const total = totalOf(form, priced)
  if (!hotelActivityRoomId) return '请先选择合作酒店与房型'
  if (!nightsBetween(inDate, outDate)) return '退房日期必须晚于入住日期'
  if (!contact.trim() || !isMobile(mobile)) return '请填写入住人姓名与 11 位手机号'
  if (Number.isNaN(total) || total < 0) return '请输入有效的订单总额（0 表示免单）'
  if (numbers && numbers.length !== quantity) return `快速分房需精确选择 ${quantity} 个房号`
  return ''
}

/** `usual`: what the nights cost by themselves, as far as that is known */
export function bookingQuestion(
  form: BookingForm,
  numbers: RoomNumbers,
  usual: { total?: number; isFresh: boolean },
): HostModalOptions {
  const { contact, mobile, inDate, outDate, quantity, roomType } = form
  const total = totalOf(form, true)
  const nights = nightsBetween(inDate, outDate)
  return {
    title: numbers ? '确认录单并立即分房' : '确认创建酒店订单',
    content: [
      `${contact.trim()}（${mobile}）`,
      `${inDate} ~ ${outDate}（${nights}晚 · ${quantity}${unitOf(roomType)}）`,
      `总额：¥${total}`,
      ...([undefined, total].includes(usual.total) ? [] : [`与参考价 ¥${usual.total} 不同`]),
      ...(usual.isFresh ? [] : ['参考价加载失败，可能已有变动']),
      ...(numbers ? [`立即落房：${numbers.join('、')}`] : []),
    ].join('\n'),
    confirmText: '确认提交',
  }
}

export function bookingPayload(form: BookingForm, numbers: RoomNumbers) {
  const { quantity: number, priceText: _, contact, mobile, remarks, ...rest } = form
  return {
    ...rest,
    number,
    dayNumber: nightsBetween(form.inDate, form.outDate),
    price: totalOf(form, true),
    contact: contact.trim(),
    mobile,
    remarks: remarks.trim(),
    status: numbers ? PAID : form.status, // only who has paid gets a room
  }
}
