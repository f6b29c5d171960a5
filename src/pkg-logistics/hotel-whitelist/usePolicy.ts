/*
 * Keeps two record forms for one hotel, one for the stock mode and one for the match and payment
 * rules, filled from the same kind of reply. A watcher opens both for the hotel's id, at setup and
 * after each change of it, and `reload` reads both again quietly. Either save sends the hotel id
 * of that moment along with its own fields.
 */
import { reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  applyHotelWhitelistMode,
  getHotelWhitelistModeInfo,
  updateHotelWhitelistMatchRule,
} from '@/services/api/hotelWhitelist.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { toNumberOr } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'

/** The terms of a hotel's whitelist: one key each for its stock and for its people. */
export function usePolicy(page: PageState, hotels: { id: string }) {
  // The record may lie under `info`, `result` or `data`; failing these, the reply itself counts as
  // the record.
  async function load(hotelActivityId: string): Promise<Row> {
    const reply = await getHotelWhitelistModeInfo(hotelActivityId, page.at)
    return reply.info ?? reply.result ?? reply.data ?? reply
  }
  // Spread into both forms, so they hold the very same `lock` ref.
  const shared = { load, stays: true, lock: ref(false) }

  const stock = useRecordForm({
    ...shared,
    name: '免库存策略',
    // `hotelMode` counts where `whitelistStockMode` is null or undefined; a 0 sent there stands.
    toForm: (sent: Row = {}) => ({ mode: toNumberOr(sent.whitelistStockMode ?? sent.hotelMode, 0) }),
    async save({ mode }) {
      const policy = { hotelActivityId: hotels.id, whitelistStockMode: mode }
      const { affectedRooms } = await applyHotelWhitelistMode(policy, page.at)
      toastSuccess(`已下发至 ${affectedRooms ?? '全部'} 个房型`)
    },
  })

  const people = useRecordForm({
    ...shared,
    name: '匹配与缴费规则',
    toForm: (sent: Row = {}) => ({
      whitelistMatchRule: toNumberOr(sent.whitelistMatchRule, 1),
      whitelistPayMode: toNumberOr(sent.whitelistPayMode, 1),
    }),
    async save(rules) {
      await updateHotelWhitelistMatchRule({ hotelActivityId: hotels.id, ...rules }, page.at)
      toastSuccess('白名单匹配与缴费规则已保存')
    },
  })

  const both = [stock, people]
  watch(
    () => hotels.id,
    (id) => both.forEach((form) => form.open(id)),
    { immediate: true },
  )
  const reload = () => Promise.all(both.map((form) => form.reload({ quiet: true })))
  return reactive({ stock, people, reload })
}
