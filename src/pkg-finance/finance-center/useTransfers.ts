/*
 * Shows an account's transfers with their sums, and holds the forms for paying and correcting
 * them. The server is asked by account and counterparty only; state and search text narrow the
 * loaded rows here. Both forms get `read` for the current record and `changed` for what follows a
 * write.
 */
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { listTransformUnits } from '@/services/api/transfers.ts'
import { round2 } from '@/services/format/number.ts'
import { finds } from '@/services/format/search.ts'
import type { TransformFilter } from './entrance.ts'
import { loadTransfers, readTransfers } from './readTransfers.ts'
import { isTransformSettled, transformAmounts, type PriceTransform } from './transfers.ts'
import { useChoices } from './useChoices.ts'
import type { Account } from './useFinanceCenter.ts'
import { usePayment } from './usePayment.ts'
import { useTransferForm } from './useTransferForm.ts'

/** What was advanced or held for others, and has to be balanced by the opposite movement. */
export function useTransfers(account: Account, state: TransformFilter) {
  const everything = { state: 'all' as TransformFilter, key: '', transformUnitId: '' }
  // The key order is that of `everything`, on which the text comparison in `narrowed` relies.
  const filter = reactive({ ...everything, state })

  const list = usePagedList({
    // Only what the server filters by stands here; typing a search text changes nothing in the
    // question.
    question: () => ({ at: account.at, transformUnitId: filter.transformUnitId }),
    load: (part, { at, ...asked }) => loadTransfers({ ...asked, ...part }, at),
    key: ({ id }) => id,
    limit: 30,
  })
  const units = useChoices(listTransformUnits, () => account.at)
  const reload = (how?: { quiet: boolean }) => Promise.all([units.reload({ quiet: true }), list.reload(how)])
  // The counterparty is part of the question, so a new one needs new rows and not just another
  // selection.
  watch(
    () => filter.transformUnitId,
    () => list.reload(),
  )

  const isFound = ({
    transformUnitName,
    name,
    activityName,
    activityCode,
    priceBankName,
    remarks,
  }: PriceTransform) =>
    finds(filter.key, transformUnitName, name, activityName, activityCode, priceBankName, remarks)
  // The counterparty is compared here too, so rows of an earlier question don't appear under a
  // newly chosen one.
  const shown = computed(() =>
    list.rows.filter(
      (one) =>
        (filter.state === 'all' || isTransformSettled(one) === (filter.state === 'settled')) &&
        (!filter.transformUnitId || one.transformUnitId === filter.transformUnitId) &&
        isFound(one),
    ),
  )
  // Sums cover the shown rows only, so they grow as further pages load and shrink with the search.
  const figures = computed(() => {
    const amounts = shown.value.map(transformAmounts)
    const sum = (field: keyof (typeof amounts)[number]) =>
      round2(amounts.reduce((total, one) => total + one[field], 0))
    return {
      total: sum('total'),
      paidOut: sum('paidOut'),
      receivedIn: sum('receivedIn'),
      pendingTotal: sum('pendingTotal'),
      openCount: shown.value.filter((one) => !isTransformSettled(one)).length,
    }
  })

  // ---------- One of them ----------

  const openedId = ref('')
  const opened = computed(() => list.rows.find(({ id }) => id === openedId.value))

  /** As the server has it now; one that was just made may not be in the list yet. */
  async function read(id: string): Promise<PriceTransform | undefined> {
    const known = list.rows.find((one) => one.id === id)
    // Asking by the row's own counterparty and company keeps the reply small and correct under
    // "ALL"; an unlisted transfer is searched for without a counterparty.
    const all = await readTransfers(known?.transformUnitId, known?.appid || account.at)
    const found = all.find((one) => one.id === id)
    // The row in the list is brought up to date along with the form, and nothing is added if the
    // id is gone.
    if (found) list.replace(found)
    return found
  }
  function changed() {
    // Closes the opened transfer before the account is told and its lists reload.
    openedId.value = ''
    return account.changed()
  }

  return reactive({
    account,
    filter,
    list,
    units,
    shown,
    figures,
    reload,
    more: list.more,
    openedId,
    opened,
    narrowed: computed(() => JSON.stringify(filter) !== JSON.stringify(everything)),
    // Clearing a chosen counterparty also sets off the watcher above, and with it a reload.
    widen: () => Object.assign(filter, everything),
    payment: usePayment(account, read, changed),
    form: useTransferForm(account, units, read, changed),
  })
}
