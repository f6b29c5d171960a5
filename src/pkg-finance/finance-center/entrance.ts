/*
 * Reads from a query which tab shows, which filters are set and whether `openDict` holds. Text is
 * trimmed and lowercased, then a preset's filters are laid over 'all'.
 */
import type { Query } from '@/platform/routes.ts'
import type { RiskFilter } from './bookSummaries.ts'

// What the page begins with: other pages lead to one of its tabs, and to what is open there

const tabs = ['settle', 'water', 'transform', 'evaluation'] as const
export type FinanceTab = (typeof tabs)[number]

export type WaterFilter = 'all' | 'pending' | 'matched'
export type TransformFilter = 'all' | 'unsettled' | 'settled'
interface Filters {
  settle: RiskFilter
  water: WaterFilter
  transform: TransformFilter
}

/**
 * A Map doesn't find inherited names such as 'constructor', as a plain object would. One preset
 * may filter several tabs.
 */
const presets = new Map<string, Partial<Filters>>([
  ['unpaid', { settle: 'debt' }],
  ['debt', { settle: 'debt' }],
  ['invoice', { settle: 'uninvoiced' }],
  ['uninvoiced', { settle: 'uninvoiced' }],
  ['unlocked', { settle: 'unlocked' }],
  ['unmatched', { water: 'pending' }],
  ['pending', { water: 'pending', transform: 'unsettled' }],
  ['matched', { water: 'matched' }],
  ['unsettled', { transform: 'unsettled' }],
  ['settled', { transform: 'settled' }],
])

export function parseFinanceCenterQuery(query: Query) {
  const [wanted, preset] = [query.tab, query.preset].map((text = '') => text.trim().toLowerCase())
  // An unknown preset spreads undefined, which leaves each filter at 'all'.
  const filters: Filters = { settle: 'all', water: 'all', transform: 'all', ...presets.get(preset!) }
  // 'dict' is no tab: it shows 'settle' with `openDict` true.
  return { tab: tabs.find((tab) => tab === wanted) ?? 'settle', openDict: wanted === 'dict', filters }
}
