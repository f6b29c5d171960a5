/*
 * Lists the items of one settlement and saves the explanation for a difference. The list and the
 * form both go through read, so the form starts from the server's present text and not from the
 * row on screen. Page and ledger come from the shared desk, which a saved explanation therefore
 * brings up to date as well.
 */
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getHotelSettlement, resolveHotelSettlementDifference } from '@/services/api/hotelSettlement.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { hasDifference, toSettlementItem, type SettlementItem } from './settlementLines.ts'
import { useSettlementDesk } from './useSettlementDesk.ts'

/** The rooms of a settlement. What the hotel asks beyond our own figures needs a word of explanation. */
export function useSettlementItems(settlementId: string) {
  const desk = useSettlementDesk()
  const { page } = desk

  // Keeps the server's order. The list below then sorts by hasDifference as 1 or 0: of three items
  // where only the second differs, that one comes first and the other two stay in order.
  async function read() {
    const { result, data } = await getHotelSettlement(settlementId, page.at)
    return rowsOf((result ?? data)?.items).map(toSettlementItem)
  }
  /** Those that need a word first */
  const items = useLoad(async () =>
    (await read()).sort((a, b) => Number(hasDifference(b)) - Number(hasDifference(a))),
  )
  void items.reload()

  const resolution = useRecordForm({
    name: '差异裁决',
    // The reply holds the whole settlement, so the item is picked by its id. If it is gone the
    // form gets undefined and begins empty.
    load: async (id) => (await read()).find((item) => item.id === id),
    toForm: (item?: SettlementItem) => ({ resolution: item?.resolution ?? '' }),
    // Spaces alone don't count as an explanation. save trims in the same way, so what was checked
    // is what is sent.
    wrong: (form) => (form.resolution.trim() ? '' : '请填写差异处理说明'),
    async save(form, item) {
      await resolveHotelSettlementDifference(
        { itemId: item!.id, resolution: form.resolution.trim() },
        page.at,
      )
      toastSuccess('差异裁决已保存')
    },
    failed: '保存裁决失败',
    // The settlement's entry in the ledger is read again along with its items, so both show the
    // same state.
    reload: (how) => Promise.all([items.reload(how), desk.settlements.list.reload(how)]),
  })
  return { items, resolution }
}
