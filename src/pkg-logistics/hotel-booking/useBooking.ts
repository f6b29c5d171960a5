/*
 * Keeps the form with which staff book a hotel stay for a guest, and sends it as an order, with or
 * without room numbers. useStay works on the same form and supplies hotel, stocks and prices; the
 * picker supplies room numbers, which count only while `assigns` is on. Whether `numbers` is
 * defined then decides the check, the status, the payload and which request is made. Before
 * sending, the mobile is tidied, the form checked and the prices refreshed for the question; the
 * form is checked again on submission.
 */
import { computed, reactive, ref, watch } from 'vue'
import { currentPage } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { back, topPage } from '@/platform/pages.ts'
import { createAndAssignHotelOrder, createHotelOrder } from '@/services/api/hotelOrders.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { PAID, paidWord } from '@/services/format/labels.ts'
import { readMobile } from '@/services/format/mobile.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { useRoomPicker } from '../lodging/useRoomPicker.ts'
import { bookingForm, bookingPayload, bookingQuestion, wrongInBooking } from './bookingForm.ts'
import type { HotelBookingCandidate } from './guests.ts'
import { useStay } from './useStay.ts'

/** Staff book for a guest, at a price of their own, and may hand out the room at once. */
function createBooking() {
  const here = currentPage()
  const page = usePage({
    start: () => stay.start(),
    // The stocks are reloaded on return only while no guest details or remarks have been entered.
    show: () => isTouched() || stay.loadStocks(),
  })
  const form = reactive(bookingForm())
  // Room, dates, quantity and price don't count as something typed.
  const isTouched = () => !!(form.contact || form.mobile || form.remarks)
  const stay = useStay(page, form)

  // ---------- The guest, and the room ----------

  function take({ contact, mobile }: HotelBookingCandidate) {
    Object.assign(form, { contact, mobile })
    toastSuccess(`已带入 ${contact}`)
  }

  const mayAssign = computed(() => page.may('hotel:assign'))
  /** Hands out the room in the same step */
  const assigns = ref(false)
  const picker = useRoomPicker(page, () => ({
    ...form,
    hotelActivityId: stay.hotels.id,
    count: form.quantity,
  }))
  // Undefined and empty differ: undefined skips the check of room numbers, while an empty list
  // fails it. With quantity 2, assigning switched on and nothing picked, the order is refused.
  const numbers = computed(() => (assigns.value ? picker.numbers : undefined))
  watch(assigns, (on) => on && picker.open())
  // Picked numbers belong to one room type, so another type empties them.
  watch(
    () => form.hotelActivityRoomId,
    () => (picker.form.picked = []),
  )
  watch(
    () => [form.hotelActivityRoomId, form.inDate],
    () => assigns.value && picker.rooms.reload({ quiet: true }),
  )
  // While rooms are assigned the status reads as paid, without touching form.status. Switching off
  // brings back what was chosen before.
  const status = computed({
    get: () => (assigns.value ? PAID : form.status),
    set(wanted) {
      if (assigns.value && !wanted) toastWarning(`开启快速分房时需为${paidWord}状态`)
      else form.status = wanted
    },
  })

  // ---------- The order ----------

  /** Others may have taken what was left. */
  function loadRest() {
    void stay.stocks.reload({ quiet: true })
    if (assigns.value) void picker.rooms.reload({ quiet: true })
  }

  function refuseWrong() {
    // Until the stocks are loaded an empty price is refused; afterwards it means 0, free of
    // charge.
    const fault = wrongInBooking(form, stay.stocks.value !== undefined, numbers.value)
    if (fault) throw new Error(fault)
  }
  const once = useRequestId(() => makeRequestId('mob_co'))
  const submit = useAction(
    async () => {
      refuseWrong()
      const { checkSex, tag } = picker.form
      // Undefined when no room is assigned, and spreading that into the content adds no fields.
      const place = numbers.value && { roomNumbers: numbers.value, checkSex, tag: tag.trim() || undefined }
      const { id: hotelActivityId, chosen } = stay.hotels
      const hotel = { hotelId: chosen?.hotelId || undefined, hotelActivityId }
      // Built without the request id, because `once` gets this content to go with the id it hands
      // out.
      const content = {
        activityId: page.activityId,
        ...hotel,
        ...bookingPayload(form, numbers.value),
        ...place,
      }
      const create = numbers.value ? createAndAssignHotelOrder : createHotelOrder
      // A refusal may mean that the stock has changed, so it is loaded again. The error is thrown
      // on, or the action would count as a success.
      await once(content, (requestId) => create({ ...content, requestId }, page.at)).catch((error) => {
        loadRest()
        throw error
      })
      sendPageEvent('hotel-data-changed')
      toastSuccess(numbers.value ? `录单并分房成功（${numbers.value.join('、')}）` : '酒店订单创建成功', 2000)
      // This also makes isTouched false before back(), so the sent order no longer counts as an
      // unsaved draft.
      Object.assign(form, { contact: '', mobile: '', remarks: '' }) // whoever comes back books for somebody else
      await new Promise((read) => setTimeout(read, 600))
      // Somebody may have moved on during the 600 ms; going back then would close a different
      // page.
      if (topPage.value === here) back()
    },
    {
      async ask() {
        // Written back to the form before the check, so the number that is checked, shown in the
        // question and sent is the same.
        form.mobile = readMobile(form.mobile)
        refuseWrong()
        // Has to finish before the question is put together, as stay.check gives the reference
        // price. If it fails the question is still asked, with a line saying that the price may
        // have changed.
        const isFresh = await stay.refresh()
        return bookingQuestion(form, numbers.value, { total: stay.check?.total, isFresh })
      },
      failed: '录单失败，请稍后重试',
      unsure: '上次提交结果未确认，订单可能已创建；内容不变时再次提交不会重复。\n',
      // The order may exist even though no answer came, so other pages are told to look again.
      recheck: () => sendPageEvent('hotel-data-changed'),
    },
  )

  useDraft(isTouched, {
    title: '放弃未提交的订单',
    content: '已填写的内容还没有提交。',
  })

  return reactive({ page, form, stay, take, mayAssign, assigns, picker, status, submit })
}

export const { start: startBooking, use: useBooking } = sharedByPage(createBooking)
