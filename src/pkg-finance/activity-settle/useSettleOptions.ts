import { watch } from 'vue'
import type { SheetOption } from '@/components/kit/OptionSheet.vue'
import { useLoad } from '@/components/useLoad.ts'
import { listClients, listPriceBanks, listPriceConfigs, listSuppliers } from '@/services/api/settlement.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textsOf } from '@/services/format/record.ts'
import type { Settlement } from './useSettlement.ts'

/** Accounts, subjects, clients and suppliers of the conference's tenant */
export function useSettleOptions({ page, ledger }: Settlement) {
  const listed = (read: typeof listPriceBanks) =>
    useLoad(
      async (at) => {
        const { result, data } = await read(at)
        return rowsOf(result ?? data).map((row) => ({
          id: normalizeId(row.id),
          ...textsOf(row, 'name', 'account', 'address', 'mobile'),
        }))
      },
      () => page.at,
    )
  const lists = {
    banks: listed(listPriceBanks),
    subjects: listed(listPriceConfigs),
    clients: listed(listClients),
    suppliers: listed(listSuppliers),
  }
  // They don't change while somebody keeps books; what is missing is asked for again
  watch(
    () => ledger.loadedAt,
    () => Object.values(lists).forEach((list) => list.value?.length || list.reload({ quiet: true })),
  )
  return lists
}
type SettleOptions = ReturnType<typeof useSettleOptions>
export type PriceBankOption = NonNullable<SettleOptions['banks']['value']>[number]

/** For a field; what a sheet names stays to choose, though it's listed no longer. */
export function optionsFor(list: SettleOptions['banks'], named = { id: '', name: '' }): SheetOption[] {
  const options = (list.value ?? []).map(({ id, name, account, address, mobile }) => ({
    value: id,
    label: name,
    desc: joined(address, account, mobile),
  }))
  const { id, name } = named
  return !id || options.some(({ value }) => value === id) ? options : [{ value: id, label: name }, ...options]
}
