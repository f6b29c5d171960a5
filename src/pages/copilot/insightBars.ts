/*
 * Reads an insight card out of a loose record and turns its rows into bars for the chat. The bars
 * are built from the card alone: the columns for label and value are settled first, then lengths
 * are scaled to the longest bar shown.
 */
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** The figures of an answer */
export interface CopilotInsightCard {
  title: string
  dimensionLabel: string
  summaryKpis: { label: string; value: string }[]
  rows: Row[]
  columns: { key: string; label: string }[]
  labelKey: string
  valueKey: string
  metricUnit: string
}

export const toInsightCard = (data: Row): CopilotInsightCard => ({
  ...textsOf(data, 'title', 'dimensionLabel', 'labelKey', 'valueKey', 'metricUnit'),
  summaryKpis: rowsOf(data.summaryKpis).map((kpi) => textsOf(kpi, 'label', 'value')),
  rows: rowsOf(data.rows),
  columns: rowsOf(data.columns).map((column) => textsOf(column, 'key', 'label')),
})

const MOST = 6
const SHORTEST = 6 // percent: a bar of nothing can still be seen

/** The first lines of the card's table as bars, the longest one full. */
export function buildInsightBars({ rows, columns, labelKey, valueKey, metricUnit }: CopilotInsightCard) {
  const first = rows[0]
  if (!first) return []
  const label = labelKey || columns[0]?.key || Object.keys(first)[0]
  // Judged by the first row only: with hall "A", chair "陈" and seats "40", seats is the figure. If
  // none qualifies, the second column is taken.
  const isFigure = ({ key }: { key: string }) => key !== label && toNumberOr(first[key], null) !== null
  const value = valueKey || (columns.find(isFigure) ?? columns[1])?.key
  if (!label || !value) return []

  const shown = rows.slice(0, MOST)
  // Negative figures get no length, though their text still shows the sign.
  const lengths = shown.map((row) => Math.max(0, toNumberOr(row[value], 0)))
  // At least 1, so that rows of zeros don't divide by zero. Values of 40 and 10 give 100 and 25
  // percent.
  const longest = Math.max(1, ...lengths)
  return shown.map((row, n) => ({
    label: textOf(row[label]) || `项 ${n + 1}`,
    display: [textOf(row[value]) || '0', metricUnit].filter(Boolean).join(' '),
    percent: Math.max(SHORTEST, Math.round((100 * lengths[n]!) / longest)),
  }))
}
