/*
 * Combines the sheets of one conference with filters, ticks, forms and export. Everything derives
 * from the loaded ledger, so a reload passes through to the rows shown, the counts by type, the
 * ticked sheets and their sum. The options are made before the opened sheet because that one needs
 * their accounts, and a new sheet takes the first account from the same list.
 */
import { computed, reactive, watch } from 'vue'
import { figure } from '@/components/kit/tone.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useSelection } from '@/components/useSelection.ts'
import { buildSettleExportUrl } from '@/services/api/settlement.ts'
import { openOwnFile } from '@/services/files.ts'
import { round2 } from '@/services/format/number.ts'
import { COST, INCOME, settleUninvoicedAmount, type ActivitySettle } from '../books/settleSheets.ts'
import { pickFault } from './batchInvoice.ts'
import { makeActivitySettleForm } from './settleForm.ts'
import { allSettles, buildSettleExportQuery, filterSettles, typeFilters } from './settleFilters.ts'
import { useBatchInvoice } from './useBatchInvoice.ts'
import { useSettleForm } from './useSettleForm.ts'
import type { Settlement } from './useSettlement.ts'
import { useSettleOptions } from './useSettleOptions.ts'
import { useSettleSheet } from './useSettleSheet.ts'

/** The sheets of the conference: which of them show, which are ticked, and what is done with them */
function createLedger(settlement: Settlement) {
  const { page, ledger, lock } = settlement
  const sheets = computed(() => ledger.value?.sheets ?? [])

  // ---------- Which show ----------

  const filters = reactive({ ...allSettles })
  // The type is left out because it's chosen apart from the others. Blank texts and 'all' don't
  // count, so two filled fields beside one at 'all' give 2.
  const narrowed = computed(() => {
    const { typeFilter: _type, ...rest } = filters
    return Object.values(rest).filter((value) => value.trim() && value !== 'all').length
  })
  // Here the type does count, unlike in narrowed.
  const filtered = computed(() => narrowed.value > 0 || filters.typeFilter !== 'all')
  const types = computed(() =>
    typeFilters.map(({ value, label }) => {
      // Counted with the other filters at their defaults, so a label tells how many sheets of its
      // kind exist, not how many show. Before the ledger has come, figure gets the missing value
      // and not a 0.
      const count = filterSettles(sheets.value, { ...allSettles, typeFilter: value }).length
      return { value, label: `${label} (${figure(ledger.value && count)})` }
    }),
  )
  // The filters are a copy of allSettles, so the defaults are still intact to be assigned back.
  function widen() {
    Object.assign(filters, allSettles)
    return settlement.reload()
  }

  // ---------- Which are ticked ----------

  const selection = useSelection({ rows: () => sheets.value, key: ({ id }) => id, hidden: 'dropped' })
  // An id whose sheet has left the ledger drops out here.
  const picked = computed(() => sheets.value.filter(({ id }) => selection.ids.includes(id)))
  const faultOf = (sheet: ActivitySettle) =>
    selection.ids.includes(sheet.id) ? '' : pickFault(sheet, picked.value)

  // Elsewhere nothing is ticked, but what was ticked is there when one comes back
  watch(
    () => settlement.tab,
    () => void (selection.picking = false),
  )
  // Closing the accounts clears the ticks themselves, whereas leaving the tab only ends the
  // picking.
  watch(
    () => lock.closed,
    (closed) => closed && selection.pick(false),
  )

  // ---------- What is done with them ----------

  const options = useSettleOptions(settlement)
  const form = useSettleForm(settlement)
  /** Of the kind that shows */
  const create = () =>
    form.open('', {
      ...makeActivitySettleForm(filters.typeFilter === 'income' ? INCOME : COST),
      priceBankId: options.banks.value?.[0]?.id ?? '',
    })
  const sheet = useSettleSheet(settlement, options)
  // Takes functions, so the batch works on what is ticked at the moment of the call and can clear
  // it afterwards.
  const batch = useBatchInvoice(
    settlement,
    () => picked.value,
    () => selection.pick(false),
  )

  /** What the conference is called, also while its own record is out of reach */
  const title = computed(
    () => page.name || (sheets.value.find(({ activityName }) => activityName)?.activityName ?? ''),
  )
  function download() {
    // A run of forbidden characters or spaces becomes one underscore, so "A/ B" turns into "A_B".
    // The cut at 30 comes before the ending is added, which therefore stays whole.
    const name = (title.value || '当前会议财务结算').replace(/[\\/:*?"<>|\s]+/g, '_').slice(0, 30)
    const url = buildSettleExportUrl(buildSettleExportQuery(page.activityId, filters, page.at))
    return openOwnFile(url, `${name}_结算台账.xlsx`, page.at)
  }

  return reactive({
    shown: computed(() => filterSettles(sheets.value, filters)),
    filters,
    narrowed,
    filtered,
    types,
    widen,
    selection,
    picked,
    faultOf,
    options,
    form,
    create,
    sheet,
    batch,
    title,
    download,
    /** What can still be invoiced on those that are ticked */
    pickedSum: computed(() =>
      round2(picked.value.reduce((sum, one) => sum + settleUninvoicedAmount(one), 0)),
    ),
  })
}

export const { start: startLedger, use: useLedger } = sharedByPage(createLedger)
