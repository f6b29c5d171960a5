/*
 * Holds the state of a hotel's calendar page: room types, stock by day, the stock log, the week in
 * view and the ticked cells. A change of hotels.id runs openHotel, which drops the ticks, reloads
 * and moves the week to the first day with stock. The grid is computed from rooms, stocks and the
 * week, so none of them has to redraw it. The day sheet and the room type form get this state
 * passed in and call the same reload after a change.
 */
import { computed, reactive, ref, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { deleteHotelRoom } from '@/services/api/hotels.ts'
import { listHotelRoomStockLogPage } from '@/services/api/hotelStock.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { addDays, formatDay } from '@/services/format/date.ts'
import { type HotelRoom } from '../lodging/hotelRecords.ts'
import { readHotelStocks } from '../lodging/hotelStock.ts'
import { readRoomTypes } from '../lodging/readRoomTypes.ts'
import { useHotels } from '../lodging/useHotels.ts'
import { cellOf, indexStocks, weekFrom, type StockCell } from './stockCells.ts'
import { toStockLog, type StockLog } from './stockLog.ts'
import { useRoomTypeForm } from './useRoomTypeForm.ts'
import { useStockSheet } from './useStockSheet.ts'

export type CalendarTab = 'calendar' | 'rooms' | 'logs'

/** What a hotel offers: its room types, and how many of them are on sale on which day. */
function createRoomCalendar() {
  // The function start is hoisted, but reload is a const further down, so an arrow looks it up
  // only at the moment of the pull.
  const page = usePage({ start, pull: () => reload() })
  const hotels = useHotels(page)
  const tab = ref<CalendarTab>('calendar')

  // ---------- The chosen hotel ----------

  const ofHotel = () => ({ hotelActivityId: hotels.id })
  const readRooms = () => readRoomTypes(page, hotels.id)
  const rooms = useLoad(readRooms, ofHotel)
  // Has a default question so that readCell can call it bare, outside useLoad, and get fresh
  // stocks without touching the ones on screen.
  const readStocks = async (question = ofHotel()) => indexStocks(await readHotelStocks(page, question))
  const stocks = useLoad(readStocks, ofHotel)
  const logs = usePagedList({
    question: ofHotel,
    load: pagesOf(page, listHotelRoomStockLogPage, toStockLog),
    key: ({ id }: StockLog) => id,
    limit: 30,
  })

  // Only the room types follow the caller's quiet; stocks and logs are reloaded quietly in any
  // case. Logs are left out unless their tab is open, and the false that stands in for them does
  // no harm in Promise.all.
  const reload = ({ quiet = false } = {}) =>
    Promise.all([
      rooms.reload({ quiet }),
      stocks.reload({ quiet: true }),
      tab.value === 'logs' && logs.reload({ quiet: true }),
    ])
  // As reload skips the logs on other tabs, they have to be read when their tab opens.
  watch(tab, (now) => now === 'logs' && logs.reload())

  function start() {
    // A hotel known from the beginning is opened without waiting for the list. If there is none
    // yet, the watch on hotels.id opens it once an id is set.
    if (hotels.id) void openHotel()
    return hotels.list.reload()
  }
  /** Begins with the first day on sale: that is when the guests come. */
  async function openHotel() {
    // The ticks belong to cells of the hotel shown before, so they go before the new one is read.
    selection.clear()
    await reload()
    // The check also protects toFirstDay, which takes stocks.value for granted. A hotel without
    // stock keeps the week in view.
    if (stocks.value?.size) toFirstDay()
  }
  watch(() => hotels.id, openHotel)

  // ---------- Seven days at a time ----------

  const from = ref(formatDay())
  const days = computed(() => weekFrom(from.value))
  // Counts in whole weeks: turn(-1) goes back 7 days, turn(2) goes on 14.
  const turn = (weeks: number) => void (from.value = addDays(from.value, 7 * weeks))
  function toFirstDay() {
    // The days are sorted as text, which gives the earliest only while they are written year first
    // with padded months and days. With no stocks at all the default makes it today.
    const [first = formatDay()] = [...stocks.value!.values()].map(({ stockDate }) => stockDate).sort()
    from.value = first
  }

  // Until the stocks are there an empty Map stands in, so each room type still gets its seven
  // cells.
  const rows = computed(() =>
    (rooms.value ?? []).map((room) => ({
      room,
      cells: days.value.map((day) => cellOf(room, day, stocks.value ?? new Map())),
    })),
  )

  /** Days of several weeks and room types can be picked for one change. */
  const selection = useSelection({
    // Only the cells of the week in view are offered as rows.
    rows: () => rows.value.flatMap(({ cells }) => cells),
    key: ({ key }: StockCell) => key,
  })
  function toggleRow(cells: StockCell[]) {
    // A row is unticked only if all its cells are ticked; otherwise the missing ones are added and
    // the Set drops doubles. With a and b ticked, a row of b and c gives a, b, c, and the same row
    // again leaves a.
    const keys = cells.map(({ key }) => key)
    if (keys.every((key) => selection.ids.includes(key))) selection.untick(...keys)
    else selection.ids = [...new Set([...selection.ids, ...keys])]
  }
  function press(cell: StockCell) {
    // Outside picking a tap opens the day. While picking, it ticks or unticks the one cell.
    if (!selection.picking) return stock.openDay(cell)
    if (selection.ids.includes(cell.key)) selection.untick(cell.key)
    else selection.ids = [...selection.ids, cell.key]
  }

  // ---------- What staff change ----------

  const readCell = async ({ hotelActivityRoomId, stockDate }: StockCell) =>
    cellOf(
      rooms.value!.find(({ id }) => id === hotelActivityRoomId)!,
      stockDate,
      await readStocks(),
    )
  // readCell finds its room type in the loaded rooms but reads the stocks anew, so the sheet works
  // on the present day while the grid waits for reload. The rooms go in as a function, because a
  // reload replaces the list.
  const stock = useStockSheet({ page, readCell, rooms: () => rooms.value ?? [], selection, reload })
  const roomType = useRoomTypeForm({ page, hotels, readRooms, reload })
  /** Without an id a new one */
  function openRoomType(id = '') {
    // While the room types aren't loaded nothing opens: the form needs the list to tell a new room
    // type from those that were there.
    if (!hotels.id) toastWarning('请先关联合作酒店')
    else if (rooms.value) roomType.open(id, rooms.value)
  }

  const removeRoom = useAction(
    async ({ id }: HotelRoom) => {
      await deleteHotelRoom([id], page.at)
      toastSuccess('房型已删除')
    },
    {
      ask: ({ name }) => ({
        title: '确认删除房型',
        content: `确定删除房型「${name}」吗？已有有效订单的房型将被服务端拦截保护。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除房型失败',
      reload,
    },
  )

  return reactive({
    page,
    hotels,
    tab,
    rooms,
    stocks,
    logs,
    reload,
    from,
    days,
    turn,
    toFirstDay,
    rows,
    selection,
    toggleRow,
    press,
    stock,
    // Reads from at the moment of the tap, so the range begins with the first day of the week in
    // view.
    openRange: () => stock.openRange(from.value),
    roomType,
    openRoomType,
    removeRoom,
  })
}

export const { start: startRoomCalendar, use: useRoomCalendar } = sharedByPage(createRoomCalendar)
