/*
 * Offers three forms over the same stock: one day, the ticked cells, or a range of days for
 * several room types. Each builds its request with a helper from stockChange, and they share one
 * lock, one reload and one way to end an unsure save. The day form serves both editing and
 * transfer, so the open tab decides how it is checked and what is sent. The day is read again when
 * its form loads, and its logs follow the id of the cell shown.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  batchSaveHotelRoomStockCells,
  listHotelRoomStockLogs,
  quickBatchSetupHotelRoomStock,
  quickSaveHotelRoomStockCell,
} from '@/services/api/hotelStock.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import type { HotelRoom } from '../lodging/hotelRecords.ts'
import { pricesClash } from './amounts.ts'
import type { StockCell } from './stockCells.ts'
import {
  batchChange,
  batchFault,
  dayChange,
  dayFault,
  newBatchForm,
  newRangeForm,
  rangeChange,
  rangeFault,
  rangeMeans,
  toDayForm,
  transferChange,
  transferFault,
} from './stockChange.ts'
import { toStockLog } from './stockLog.ts'

export type DayTab = 'edit' | 'transfer' | 'logs'

interface Calendar {
  page: PageState
  /** The day as the backend has it now */
  readCell: (cell: StockCell) => Promise<StockCell>
  /**
   * A function, so that each form is made from the room types of that moment.
   */
  rooms: () => HotelRoom[]
  selection: { picked: StockCell[]; clear: () => void }
  reload: (how: { quiet: true }) => unknown
}

/** The three ways to change what is on sale. None knows a change sent twice, so that a lost reply closes them all. */
export function useStockSheet({ page, readCell, rooms, selection, reload }: Calendar) {
  const lock = ref(false)
  // All three forms get the same lock ref, so a lock taken by one holds for the others too.
  const shared = { reload, lock, failed: '保存房态失败', closesUnsure: () => true }

  // ---------- One day ----------

  const tapped = shallowRef<StockCell>()
  const tab = ref<DayTab>('edit')

  const day = useRecordForm({
    ...shared,
    name: '房态',
    // Reads the day anew, because the tapped cell is only as fresh as the grid.
    load: () => readCell(tapped.value!),
    toForm: (cell = tapped.value!) => toDayForm(cell),
    // Before the day has been read there is no cell to check against, so the default takes the
    // tapped one.
    wrong: (form, cell = tapped.value!) =>
      tab.value === 'transfer' ? transferFault(form) : dayFault(form, cell),
    clash: pricesClash,
    async save(form, sent, touched, shown: StockCell) {
      const cell = sent!
      // Another id means that the day's stock record isn't the one the form showed. Throwing here
      // keeps numbers typed for the old state from being sent.
      if (cell.id !== shown.id) throw new Outdated('当日库存刚刚已补建，请核对后再操作')
      const isTransfer = tab.value === 'transfer'
      // The tab open at the time of saving picks the change. Only an edit looks at the touched
      // fields.
      const change = isTransfer ? transferChange(form, cell) : dayChange(form, cell, touched)
      await quickSaveHotelRoomStockCell(change, page.at)
      toastSuccess(isTransfer ? '库存调拨成功' : '当日房态已更新')
    },
  })
  /** As it was tapped, until it has been read */
  const cell = computed(() => day.sent ?? tapped.value)

  function openDay(wanted: StockCell) {
    // The day form reads tapped while it loads, so this has to come before day.open. The tab goes
    // back to editing, or a day opened after a transfer would be checked and saved as one.
    tapped.value = wanted
    tab.value = 'edit'
    day.open(wanted.key)
  }

  const logs = useLoad(
    async (stockId) => {
      // A day without a stock record has no id to ask logs for, so the list is empty without a
      // request.
      if (!stockId) return []
      const reply = await listHotelRoomStockLogs(stockId, { limit: 40 }, page.at)
      return rowsOf(reply.list ?? reply.page?.list ?? reply.result).map(toStockLog)
    },
    () => cell.value?.id,
  )
  function show(wanted: DayTab) {
    tab.value = wanted
    // openDay doesn't read the logs, so each visit to their tab does.
    if (wanted === 'logs') void logs.reload()
  }

  // ---------- Many days ----------

  const batch = useRecordForm({
    ...shared,
    name: '批量调控',
    toForm: newBatchForm,
    wrong: (form) => batchFault(form, selection.picked.length),
    async save(form) {
      // Counted before the request, so the toast tells how many cells were sent even if the ticks
      // change meanwhile.
      const count = selection.picked.length
      await batchSaveHotelRoomStockCells(batchChange(form, selection.picked), page.at)
      toastSuccess(`已批量更新 ${count} 格`)
      // Reached only when the save went through. A failed one throws earlier and leaves the ticks
      // for another try.
      selection.clear()
    },
  })

  const range = useRecordForm({
    ...shared,
    name: '铺房设置',
    // This blank form has no start day; openRange hands over one that begins with the day it was
    // given.
    toForm: () => newRangeForm(rooms(), ''),
    wrong: rangeFault,
    async save(form) {
      await quickBatchSetupHotelRoomStock(rangeChange(form), page.at)
      toastSuccess('区间房态铺设完成')
    },
    // The return type is written out because ask reads range within the initializer of range,
    // where TypeScript can't infer it without going round in a circle.
    ask(): HostModalOptions {
      const form = range.value!
      const names = rooms()
        .filter(({ id }) => form.roomIds.includes(id))
        .map(({ name }) => name)
      return { title: '一键批量铺设房态', content: rangeMeans(form, names), confirmText: '确认铺房' }
    },
  })

  return reactive({
    day,
    cell,
    tab,
    show,
    openDay,
    logs,
    batch,
    range,
    openRange: (start: string) => range.open('', newRangeForm(rooms(), start)),
  })
}
