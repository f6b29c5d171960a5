import { computed, nextTick, reactive, ref, watch } from 'vue'
import { currentPage, usePageGuard } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { back, topPage } from '@/platform/pages.ts'
import { createAndAssignHotelOrder, createHotelOrder } from '@/services/api/hotelOrders.ts'
import { findHotelRoomsByHotelActivity } from '@/services/api/hotels.ts'
import { quietly } from '@/services/api/options.ts'
import { makeRequestId } from '@/services/api/requestId.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { compactMobiles } from '@/services/format/mobile.ts'
import { sendPageEvent } from '@/services/pageEvents.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toHotelRoom } from '../lodging/hotelRecords.ts'
import { readHotelStocks } from '../lodging/hotelStock.ts'
import { useHotels } from '../lodging/useHotels.ts'
import { useRoomPicker } from '../lodging/useRoomPicker.ts'
import { bookingForm, bookingPayload, bookingQuestion, wrongInBooking } from './bookingForm.ts'
import type { HotelBookingCandidate } from './guests.ts'
import { checkStock } from './stockCheck.ts'

/** Staff book for a guest, at a price of their own, and may hand out the room at once. */
function createBooking() {
  const auth = useAuthStore()
  const here = currentPage()
  const page = usePage({ start })
  const hotels = useHotels(page)
  const form = reactive(bookingForm())

  // ---------- The hotel, its room types, and what is left of them ----------

  const rooms = useLoad(
    async (hotelActivityId) => {
      const { result, list } = await findHotelRoomsByHotelActivity(hotelActivityId, quietly(page.at))
      return (result ?? list ?? []).map(toHotelRoom)
    },
    () => hotels.id,
  )
  const room = computed(() => rooms.value?.find(({ id }) => id === form.hotelActivityRoomId))
  const stocks = useLoad(
    (question) => readHotelStocks(page, question),
    () => ({ hotelActivityId: hotels.id, hotelActivityRoomId: form.hotelActivityRoomId }),
  )
  const check = computed(() => room.value && stocks.value && checkStock(room.value, stocks.value, form))
  /** Of the stay as it is now; empty until it is known */
  const suggestTotal = () => void (form.priceText = check.value ? String(check.value.total) : '')
  watch(() => [form.roomType, form.quantity], suggestTotal)

  let datesPicked = false
  /** To the first day on sale, unless somebody has picked a day. */
  function moveDates() {
    const days = stocks.value?.map(({ stockDate }) => stockDate).sort() ?? []
    const first = days.find((day) => day >= formatDay())
    if (datesPicked || !first || days.includes(form.inDate)) return
    Object.assign(form, { inDate: first, outDate: addDays(first, 1) })
  }

  async function loadStocks() {
    if (!(await stocks.reload({ quiet: true }))) return
    moveDates()
    if (!form.priceText) suggestTotal()
  }
  function chooseRoom(id: string) {
    form.hotelActivityRoomId = id
    form.priceText = ''
    picker.form.picked = []
    return id && loadStocks()
  }
  async function loadRooms() {
    if (hotels.id && (await rooms.reload({ quiet: true }))) await chooseRoom(rooms.value?.[0]?.id ?? '')
  }
  function chooseHotel(id: string) {
    hotels.id = id
    form.hotelActivityRoomId = form.priceText = ''
    return loadRooms()
  }
  async function start() {
    await hotels.list.reload({ quiet: true })
    await nextTick() // the first is chosen
    await loadRooms()
  }

  function chooseDay(which: 'inDate' | 'outDate', day: string) {
    if (!day) return
    form[which] = day
    datesPicked = true
    if (form.outDate <= form.inDate) form.outDate = addDays(form.inDate, 1)
    suggestTotal()
  }

  // ---------- The guest, and the room ----------

  function take({ contact, mobile }: HotelBookingCandidate) {
    Object.assign(form, { contact, mobile })
    toastSuccess(`已带入 ${contact}`)
  }

  const mayAssign = computed(() => auth.canModule('hotel', 'hotel:assign', { activityId: page.activityId }))
  /** Hands out the room in the same step */
  const assigns = ref(false)
  const picker = useRoomPicker(page, () => ({ ...form, hotelActivityId: hotels.id, count: form.quantity }))
  const numbers = computed(() => (assigns.value ? picker.numbers : undefined))
  watch(assigns, (on) => on && picker.open())
  watch(
    () => [form.hotelActivityRoomId, form.inDate],
    () => assigns.value && picker.rooms.reload({ quiet: true }),
  )
  const status = computed({
    get: () => (assigns.value ? 1 : form.status),
    set(wanted) {
      if (assigns.value && !wanted) toastWarning('开启快速分房时需为已付款状态')
      else form.status = wanted
    },
  })

  // ---------- The order ----------

  const fault = () => wrongInBooking(form, stocks.value !== undefined, numbers.value)
  const once = useRequestId(() => makeRequestId('mob_co'))
  const submit = useAction(
    async () => {
      const wrong = fault()
      if (wrong) {
        toastWarning(wrong)
        return false
      }
      const content = {
        ...{
          activityId: page.activityId,
          hotelId: hotels.chosen?.hotelId || undefined,
          hotelActivityId: hotels.id,
        },
        ...bookingPayload(form, numbers.value),
        ...(numbers.value && {
          ...{
            roomNumbers: numbers.value,
            checkSex: picker.form.checkSex,
            tag: picker.form.tag.trim() || undefined,
          },
        }),
      }
      const create = numbers.value ? createAndAssignHotelOrder : createHotelOrder
      await once(content, (requestId) => create({ ...content, requestId }, page.at))
      sendPageEvent('hotel-data-changed')
      toastSuccess(numbers.value ? `录单并分房成功（${numbers.value.join('、')}）` : '酒店订单创建成功', 2000)
      await new Promise((read) => setTimeout(read, 600))
      if (topPage.value === here) back()
      else Object.assign(form, { contact: '', mobile: '', remarks: '' }) // whoever comes back books for somebody else
    },
    {
      ask() {
        form.mobile = compactMobiles(form.mobile).trim()
        return fault() ? undefined : bookingQuestion(form, numbers.value)
      },
      failed: '录单失败，请稍后重试',
      unsure: '上次提交结果未确认，订单可能已创建；内容不变时再次提交不会重复。\n',
      recheck() {
        sendPageEvent('hotel-data-changed')
        return stocks.reload({ quiet: true })
      },
    },
  )

  usePageGuard(() => {
    if (!form.contact && !form.mobile && !form.remarks) return true
    return hostDialog.confirm({
      ...{ title: '放弃未提交的订单', content: '已填写的内容还没有提交。' },
      ...{ confirmText: '放弃', cancelText: '继续填写' },
    })
  })

  return reactive({
    ...{ page, hotels, form, rooms, room, stocks, check, suggestTotal, loadStocks },
    ...{
      start,
      chooseHotel,
      chooseRoom,
      loadRooms,
      chooseDay,
      take,
      mayAssign,
      assigns,
      picker,
      status,
      submit,
    },
  })
}

export const { start: startBooking, use: useBooking } = sharedByPage(createBooking)
