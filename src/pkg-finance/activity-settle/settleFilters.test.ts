/*
 * Holds the page's filters against six sheets in different states of payment and invoicing, then
 * checks the export's address for one choice of filters. The two are tested apart because they
 * follow different rules.
 */
import { expect, it } from 'vitest'
import { buildSettleExportUrl } from '@/services/api/settlement.ts'
import { toActivitySettle } from '../books/settleSheets.ts'
import { allSettles, buildSettleExportQuery, filterSettles, type SettleFilters } from './settleFilters.ts'

/**
 * "all" has no price status of its own: it counts as paid by its amounts alone, 100 of 100.
 */
const sheets = [
  { name: 'nothing', type: 1, price: 100, isInvoice: 1 },
  { name: 'a part', type: 1, price: 100, arrivePrice: 99.9, priceStatus: 1, isInvoice: 1, invoiceStatus: 1 },
  { name: 'all', price: 100, arrivePrice: 100, supplierName: 'Songling', isInvoice: 1, invoiceStatus: 2 },
  { name: 'cancelled', price: 100, priceStatus: 3 },
  { name: 'partly refunded', type: 1, price: 100, arrivePrice: 40, priceStatus: 4 },
  { name: 'refunded', type: 1, price: 100, arrivePrice: 100, priceStatus: 5 },
].map(toActivitySettle)

// The groups overlap: "partly refunded", with 40 of 100, is both unpaid and partial, and "all" is
// both partial and paid. "refunded" is found under cancelled though its money had all arrived.
it.each<[Partial<SettleFilters>, string[]]>([
  [{ typeFilter: 'expense' }, ['all', 'cancelled']],
  [{ priceStatusFilter: 'unpaid' }, ['nothing', 'a part', 'partly refunded']],
  [{ priceStatusFilter: 'partial' }, ['a part', 'all', 'partly refunded']],
  [{ priceStatusFilter: 'paid' }, ['all']],
  [{ priceStatusFilter: 'cancelled' }, ['cancelled', 'refunded']],
  [{ invoiceStatusFilter: 'pending' }, ['nothing', 'a part']],
  [{ invoiceStatusFilter: 'none', typeFilter: 'income' }, ['partly refunded', 'refunded']],
  [{ keyword: ' songL ' }, ['all']],
])('%o shows %o', (filters, names) =>
  expect(filterSettles(sheets, { ...allSettles, ...filters }).map(({ name }) => name)).toEqual(names),
)

// The pattern runs to the end of the address, so neither the empty keyword nor the app id 'ALL'
// may appear in it.
it('exports what the server takes for the same', () => {
  const filters: SettleFilters = { ...allSettles, typeFilter: 'expense', invoiceStatusFilter: 'none' }
  expect(buildSettleExportUrl(buildSettleExportQuery('7', filters, 'ALL'))).toMatch(
    /\/wx\/activity\/activitysettle\/export\?activityId=7&type=0&isInvoice=0$/,
  )
})
