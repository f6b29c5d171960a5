/*
 * Loads an account's bank movements page by page and narrows them for display. Bank and direction
 * are part of the question to the server, so changing them reloads the list; state and search
 * words just filter rows that are already here. `shown` applies all four, and the figures are
 * summed from it, so they cover the loaded rows that pass and not the whole account.
 */
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { listPriceWaters } from '@/services/api/bankFlows.ts'
import { listPriceBanks } from '@/services/api/settlement.ts'
import { rowsOf } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'
import { MATCHED, figuresOfWaters, toPriceWater, type PriceWater } from './bankFlows.ts'
import type { WaterFilter } from './entrance.ts'
import { useChoices } from './useChoices.ts'
import type { Account } from './useFinanceCenter.ts'

/** What the bank says has moved. Bank and direction are asked for; state and words narrow what has loaded. */
export function useBankFlows(account: Account, state: WaterFilter) {
  // The unfiltered state, used both to reset and to compare. 'matched' keeps rows whose status is
  // MATCHED, 'all' keeps any, and another state keeps those that are not matched.
  const everything = { state: 'all' as WaterFilter, key: '', type: '' as '' | '0' | '1', priceBankId: '' }
  // The caller's state goes over 'all', so the list may count as narrowed from the start.
  // `narrowed` compares JSON, so both objects need the same keys in the same order.
  const filter = reactive({ ...everything, state })

  const list = usePagedList({
    question: () => ({ at: account.at, priceBankId: filter.priceBankId, type: filter.type }),
    load: async (part, { at, ...asked }) => {
      const { page } = await listPriceWaters({ ...asked, ...part }, at)
      return { ...page, list: rowsOf(page?.list).map(toPriceWater) }
    },
    key: ({ id }) => id,
    limit: 40,
  })
  const banks = useChoices(listPriceBanks, () => account.at)

  const reload = (how?: { quiet: boolean }) => Promise.all([banks.reload({ quiet: true }), list.reload(how)])
  // State and words are missing here because they need no new request.
  watch([() => filter.type, () => filter.priceBankId], () => list.reload())

  const isFound = ({ accName, name, tranFlow, priceBankName, activityName, accNumber }: PriceWater) =>
    finds(filter.key, accName, name, tranFlow, priceBankName, activityName, accNumber)
  /** A server may pass over what it's asked. */
  const shown = computed(() =>
    list.rows.filter(
      (water) =>
        (filter.state === 'all' || (water.status === MATCHED) === (filter.state === 'matched')) &&
        (!filter.type || String(water.type) === filter.type) &&
        (!filter.priceBankId || water.priceBankId === filter.priceBankId) &&
        isFound(water),
    ),
  )

  // An id and not the row itself, so that after a reload the opened record is the fresh one. It is
  // undefined when the id is empty or no longer in the list.
  const openedId = ref('')
  return reactive({
    account,
    filter,
    list,
    banks,
    shown,
    reload,
    more: list.more,
    figures: computed(() => figuresOfWaters(shown.value)),
    /** Filters that fold away */
    narrower: computed(() => filter.type !== '' || filter.priceBankId !== ''),
    narrowed: computed(() => JSON.stringify(filter) !== JSON.stringify(everything)),
    // Resetting a bank or direction that was set also sets off the watch above and reloads;
    // resetting state and words alone doesn't.
    widen: () => Object.assign(filter, everything),
    openedId,
    opened: computed(() => list.rows.find(({ id }) => id === openedId.value)),
  })
}
