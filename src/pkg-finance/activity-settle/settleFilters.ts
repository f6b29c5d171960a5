/*
 * Offers the filter options, applies them to the sheets on the page and translates them into a
 * query for the export. The option lists give the filter types, and those types are the keys of
 * the rule tables, so an option without a rule doesn't compile. `filterSettles` wants all four
 * filters to agree, while the export query uses its own tables further down.
 */
import {
  COST,
  INCOME,
  INVOICED,
  PARTLY_INVOICED,
  PARTLY_SETTLED,
  SETTLE_CANCELLED,
  SETTLED,
  UNINVOICED,
  UNSETTLED,
  isIncomeSettle,
  isOverSettle,
  settleCollectionPercent,
  type ActivitySettle,
} from '../books/settleSheets.ts'
import { settleInvoiceWords, settlePayStates } from './ledger.ts'

// Which sheets show. The server has its own rules for the same words: an export may hold others.

export const typeFilters = [
  { value: 'all', label: '全部' },
  { value: 'income', label: '收入' },
  { value: 'expense', label: '支出' },
] as const
export const priceStatusFilters = [
  { value: 'all', label: '全部结清' },
  { value: 'unpaid', label: '未结清' },
  { value: 'partial', label: '部分结清' },
  { value: 'paid', label: settlePayStates.settled.on.costs },
  { value: 'cancelled', label: settlePayStates.cancelled.label },
] as const
export const invoiceStatusFilters = [
  { value: 'all', label: '全部开票' },
  { value: 'pending', label: '待开/收票' },
  { value: 'partial', label: '部分开/收' },
  { value: 'done', label: settleInvoiceWords.income[2] },
  { value: 'none', label: settleInvoiceWords.none },
] as const
/**
 * Needs the `as const` on the lists; without it every value would widen to string.
 */
type ValueOf<Options extends readonly { value: string }[]> = Options[number]['value']

export interface SettleFilters {
  typeFilter: ValueOf<typeof typeFilters>
  priceStatusFilter: ValueOf<typeof priceStatusFilters>
  invoiceStatusFilter: ValueOf<typeof invoiceStatusFilters>
  keyword: string
}
export const allSettles: SettleFilters = {
  typeFilter: 'all',
  priceStatusFilter: 'all',
  invoiceStatusFilter: 'all',
  keyword: '',
}

type Rules<Filter extends string> = Record<Filter, (sheet: ActivitySettle) => boolean>

const ofType: Rules<SettleFilters['typeFilter']> = {
  all: () => true,
  income: isIncomeSettle,
  expense: (sheet) => !isIncomeSettle(sheet),
}
/**
 * Either the status or the amounts are enough: a sheet with 100 of 100 arrived is paid even if its
 * status lags behind.
 */
const isPaid = (sheet: ActivitySettle) =>
  sheet.priceStatus === SETTLED || settleCollectionPercent(sheet) >= 100
/**
 * These aren't exclusive. A sheet with 40 of 100 arrived shows under unpaid and under partial.
 */
const ofPriceStatus: Rules<SettleFilters['priceStatusFilter']> = {
  all: () => true,
  unpaid: (sheet) => !isOverSettle(sheet) && !isPaid(sheet),
  // Goes by the status first, so a partly settled sheet shows even at 0%. One at 100% stays here
  // as long as its status isn't settled.
  partial: (sheet) =>
    sheet.priceStatus !== SETTLED &&
    !isOverSettle(sheet) &&
    (sheet.priceStatus === PARTLY_SETTLED || settleCollectionPercent(sheet) > 0),
  // Sheets that are over are ruled out first: a refunded one with 100 of 100 arrived would count
  // as paid otherwise.
  paid: (sheet) => !isOverSettle(sheet) && isPaid(sheet),
  cancelled: isOverSettle,
}
const ofInvoiceStatus: Rules<SettleFilters['invoiceStatusFilter']> = {
  all: () => true,
  // Takes in partly invoiced sheets, so whatever shows under partial shows here too.
  pending: ({ isInvoice, invoiceStatus }) => isInvoice === 1 && invoiceStatus !== INVOICED,
  partial: ({ isInvoice, invoiceStatus }) => isInvoice === 1 && invoiceStatus === PARTLY_INVOICED,
  done: ({ isInvoice, invoiceStatus }) => isInvoice === 1 && invoiceStatus === INVOICED,
  none: ({ isInvoice }) => isInvoice === 0,
}

/**
 * Empty fields are dropped before joining, so exactly one space parts two neighbours. A keyword
 * with a space can match across them.
 */
const searchedText = (sheet: ActivitySettle) =>
  [
    sheet.name,
    sheet.clientName,
    sheet.supplierName,
    sheet.priceConfigName,
    sheet.priceBankName,
    sheet.remarks,
  ]
    .filter(Boolean)
    .join(' ')
    .toLowerCase()

/**
 * An empty keyword is part of any text and filters nothing. The order of the sheets stays.
 */
export function filterSettles(sheets: readonly ActivitySettle[], filters: SettleFilters): ActivitySettle[] {
  const wanted = filters.keyword.trim().toLowerCase()
  return sheets.filter(
    (sheet) =>
      ofType[filters.typeFilter](sheet) &&
      ofPriceStatus[filters.priceStatusFilter](sheet) &&
      ofInvoiceStatus[filters.invoiceStatusFilter](sheet) &&
      searchedText(sheet).includes(wanted),
  )
}

const types = { all: {}, income: { type: INCOME }, expense: { type: COST } }
/**
 * Narrower than the page's rules: unpaid asks for the unsettled status alone, while the page also
 * shows partly settled sheets there. Cancelled likewise names one status.
 */
const priceStatuses = {
  all: {},
  unpaid: { priceStatus: UNSETTLED },
  partial: { priceStatus: PARTLY_SETTLED },
  paid: { priceStatus: SETTLED },
  cancelled: { priceStatus: SETTLE_CANCELLED },
}
/**
 * Pending leaves out partly invoiced sheets here, unlike on the page.
 */
const invoiceStatuses = {
  all: {},
  pending: { isInvoice: 1, invoiceStatus: UNINVOICED },
  partial: { isInvoice: 1, invoiceStatus: PARTLY_INVOICED },
  done: { isInvoice: 1, invoiceStatus: INVOICED },
  none: { isInvoice: 0 },
}
/**
 * "all" spreads an empty object, so the query doesn't name that field at all.
 */
export const buildSettleExportQuery = (activityId: string, filters: SettleFilters, appid: string) => ({
  activityId,
  appid,
  name: filters.keyword.trim(),
  ...types[filters.typeFilter],
  ...priceStatuses[filters.priceStatusFilter],
  ...invoiceStatuses[filters.invoiceStatusFilter],
})
