/*
 * Edits a hotel order through three separate forms: contact, booking line and invoice title. They
 * share the same way of loading the order, the same lock and the same reload, while each has its
 * own checks, its own handling of concurrent changes and its own endpoint. The room types offered
 * for the booking follow the hotel of the order that is open in the booking form.
 */
import { computed, reactive, watch } from 'vue'
import { clashFrom, clashOf, newsOf } from '@/components/formMerge.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  updateHotelOrderContact,
  updateHotelOrderDetail,
  updateHotelOrderInvoice,
} from '@/services/api/hotelOrders.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { isMobile, readMobile } from '@/services/format/mobile.ts'
import { flagOf, textOf } from '@/services/format/record.ts'
import type { HotelOrder } from '../lodging/hotelOrders.ts'
import { roomBookingTypeLabel } from '../lodging/hotelRecords.ts'
import { readRoomTypes } from '../lodging/readRoomTypes.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { readHotelOrder } from './readHotelOrder.ts'

/**
 * Shown as the reason why a booking can't be saved while its line has a room number.
 */
export const LOCKED = '该订单已分配房号，如需改房型/日期/数量，请先在「分房/履历」或分房台释放房号后再改单。'

/** Its placeholder, and what stands in it while nobody has said otherwise */
export const invoiceFields = [
  { name: 'invoiceNature', label: '发票种类', hint: '普通发票/增值税专票', usual: '普通发票' },
  { name: 'invoiceContent', label: '开票内容', hint: '住宿费', usual: '住宿费' },
  { name: 'invoiceName', label: '发票抬头', hint: '单位全称或个人姓名' },
  { name: 'invoiceCode', label: '纳税人识别号', hint: '统一社会信用代码' },
  { name: 'invoiceEmail', label: '收票邮箱', hint: '接收电子票邮箱' },
  { name: 'invoiceBank', label: '开户银行', hint: '专票选填' },
  { name: 'invoiceAccount', label: '银行账号', hint: '专票选填' },
  { name: 'invoiceAddress', label: '注册地址', hint: '专票选填' },
  { name: 'invoiceMobile', label: '注册电话', hint: '专票选填' },
] as const
const bankFields = ['invoiceBank', 'invoiceAccount', 'invoiceAddress', 'invoiceMobile'] as const
/**
 * Taken from the table above, which also drives the form and the saved body: a row added there is
 * edited and sent without further changes here.
 */
type InvoiceText = (typeof invoiceFields)[number]['name']

/**
 * Also works without an order: texts are then blank, apart from those with a usual value. That
 * value also replaces an empty text of an existing order, so opening the form can show something
 * the order doesn't have yet.
 */
function toInvoiceForm({ sent = {} }: Partial<HotelOrder> = {}) {
  const texts = invoiceFields.map((field) => [
    field.name,
    textOf(sent[field.name]) || ('usual' in field ? field.usual : ''),
  ])
  return {
    isInvoice: flagOf(sent.isInvoice),
    ...(Object.fromEntries(texts) as Record<InvoiceText, string>),
  }
}

/** Guest, booking and invoice title of an order, each in a form of its own. */
export function useOrderForms({ page, lock, reload }: HotelDesk) {
  const write = { load: (id: string) => readHotelOrder(page, id), lock, reload }

  const contact = useRecordForm({
    ...write,
    name: '联系信息',
    toForm: (order?: HotelOrder) => ({
      contact: order?.contact ?? '',
      mobile: order?.mobile ?? '',
      remarks: order?.remarks ?? '',
      syncToAssignments: true,
    }),
    // The phone number is normalised in the same way here and in the save, so what was checked is
    // what gets sent.
    wrong(form) {
      if (!form.contact.trim()) return '请输入入住人姓名'
      return isMobile(readMobile(form.mobile)) ? '' : '请输入正确的 11 位手机号'
    },
    // Only the remarks are compared by hand here: what was typed, what the form was opened with,
    // and what the order says now.
    clash: (typed, seen, now) => clashOf('订单备注', typed.remarks, seen.remarks, now.remarks),
    async save(form, order, touched) {
      const body = {
        orderId: order!.id,
        contact: form.contact.trim(),
        remarks: form.remarks.trim(),
        mobile: readMobile(form.mobile),
        // Else a new remark would give everybody in the order's rooms the same name
        syncToAssignments: form.syncToAssignments && (touched.has('contact') || touched.has('mobile')),
      }
      await updateHotelOrderContact(body, page.at)
      toastSuccess('联系信息已保存')
    },
  })

  const booking = useRecordForm({
    ...write,
    name: '订单明细',
    // Defaults cover a form without an order: quantity 1 and no dates, which the check below
    // refuses until both are filled in.
    toForm(order?: HotelOrder) {
      const {
        hotelActivityRoomId = '',
        roomType = 0,
        number = 1,
        inDate = '',
        outDate = '',
      } = order?.line ?? {}
      return { hotelActivityRoomId, roomType, number, inDate, outDate }
    },
    // A room number on the line blocks the whole form, whatever was changed. After that a quantity
    // of 0 is refused.
    wrong({ number, inDate, outDate }, order) {
      if (order?.line.assignNumber) return LOCKED
      if (!number) return '请输入有效的预订数量'
      // Dates are compared as text, which works as long as both are written year first with padded
      // months and days. Leaving on the day of arrival is refused, and so is an empty date on
      // either side.
      return inDate && outDate > inDate ? '' : '退房日期必须晚于入住日期'
    },
    clash(typed, { line: seen }, { line: now }) {
      // The form holds the id of a room type but not its name. The name is borrowed from the
      // current order if the ids agree and left blank otherwise, so that the comparison below can
      // work with words instead of ids.
      const mine = {
        ...typed,
        roomName: typed.hotelActivityRoomId === now.hotelActivityRoomId ? now.roomName : '',
      }
      // Compares one field across three versions: mine, the one the form was opened with, and the
      // current one.
      const news = (what: string, wordOf: (stay: typeof mine) => string) =>
        newsOf(what, wordOf(mine), wordOf(seen), wordOf(now))
      return clashFrom(
        news('预订房型', ({ roomName }) => roomName),
        news('入住类型', ({ roomType }) => roomBookingTypeLabel(roomType)),
        news('预订数量', ({ number }) => String(number)),
        news('入住日期', ({ inDate }) => inDate),
        news('退房日期', ({ outDate }) => outDate),
      )
    },
    ask: () => ({
      title: '确认修改订单明细',
      content: '将释放旧库存、扣减新日期/房型库存并按最新房价重算总金额，确定继续吗？',
      confirmText: '确认改单',
    }),
    async save(form, order) {
      // The line's id is sent, not the order's, along with all five form fields, changed or not.
      await updateHotelOrderDetail({ detailId: order!.line.id, ...form }, page.at)
      toastSuccess('改单成功，库存已更新')
    },
    failed: '改单失败',
  })

  /** Of the order's own hotel */
  const types = useLoad(
    (hotelActivityId) => readRoomTypes(page, hotelActivityId),
    () => booking.sent?.line.hotelActivityId ?? '',
  )
  // The hotel is undefined while no order is loaded, and nothing is fetched then. Orders of the
  // same hotel don't trigger it again, so the list already loaded serves them too.
  watch(
    () => booking.sent?.line.hotelActivityId,
    (hotel) => hotel && types.reload({ quiet: true }),
  )
  /** Without them the order keeps its own. */
  const typeOptions = computed(() => {
    const { hotelActivityRoomId: value = '', roomName = '' } = booking.sent?.line ?? {}
    // A single option with the order's own type keeps the field filled while the list is loading,
    // failed or empty.
    if (!types.value?.length) return [{ value, label: roomName || '标准房型' }]
    return types.value.map(({ id, name }) => ({ value: id, label: name }))
  })

  const invoice = useRecordForm({
    ...write,
    name: '发票信息',
    toForm: toInvoiceForm,
    // One company's: a title with another's tax number would be worse than none
    together: [['isInvoice', 'invoiceName', 'invoiceCode', ...bankFields]],
    // The switch is taken out first because the remaining values are all texts and can be trimmed
    // alike.
    async save({ isInvoice, ...texts }, order) {
      const trimmed = Object.entries(texts).map(([name, text]) => [name, text.trim()])
      // The form has no field for the invoice type, so the order's own is sent back with the rest,
      // or the default if it has none.
      const invoiceType = textOf(order!.sent.invoiceType) || '企业'
      const body = { id: order!.id, isInvoice, invoiceType, ...Object.fromEntries(trimmed) }
      await updateHotelOrderInvoice(body, page.at)
      toastSuccess('发票信息已保存')
    },
  })

  return reactive({ contact, booking, typeOptions, invoice })
}
