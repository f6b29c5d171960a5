import { computed, nextTick, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { readHotelStocks } from '../lodging/hotelStock.ts'
import { readRoomTypes } from '../lodging/readRoomTypes.ts'
import { useHotels } from '../lodging/useHotels.ts'
import type { BookingForm } from './bookingForm.ts'
import { checkStock } from './stockCheck.ts'

/** The hotel, its room types, and what is left of them in the nights of the form. */
export function useStay(page: PageState, form: BookingForm) {
  const hotels = useHotels(page)
  const rooms = useLoad(
    (hotelActivityId) => readRoomTypes(page, hotelActivityId),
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
  /** To the first day on sale from today on, unless somebody has picked a day. */
  function moveDates() {
    const today = formatDay()
    const days = stocks.value?.map(({ stockDate }) => stockDate).filter((day) => day >= today) ?? []
    const [first = today] = days.sort()
    if (datesPicked || first === form.inDate || days.includes(form.inDate)) return
    Object.assign(form, { inDate: first, outDate: addDays(first, 1), priceText: '' })
  }

  async function loadStocks() {
    if (!(await stocks.reload({ quiet: true }))) return
    moveDates()
    if (!form.priceText) suggestTotal()
  }
  /** For a question, as colleagues change prices: a night without one costs what its room type does. */
  async function refresh() {
    const reads = [rooms, stocks].map((one) => one.reload({ quiet: true }))
    return (await Promise.all(reads)).every(Boolean)
  }
  function chooseRoom(id: string) {
    form.hotelActivityRoomId = id
    form.priceText = ''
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

  // With what follows each of them
  useBackOnline(() => stocks.state === 'failed', loadStocks)
  useBackOnline(() => rooms.state === 'failed', loadRooms)
  useBackOnline(() => hotels.list.state === 'failed', start)

  function chooseDay(which: 'inDate' | 'outDate', day: string) {
    if (!day) return
    form[which] = day
    datesPicked = true
    if (form.outDate <= form.inDate) form.outDate = addDays(form.inDate, 1)
    suggestTotal()
  }

  return reactive({
    hotels,
    rooms,
    stocks,
    check,
    suggestTotal,
    start,
    loadRooms,
    loadStocks,
    refresh,
    chooseHotel,
    chooseRoom,
    chooseDay,
  })
}
