type Cell = string | number | null | undefined

/** Spreadsheets run a text that begins like a formula; a leading "'" keeps it a text. */
export const guardFormula = (text: string) => (/^\s*[=+\-@]/.test(text) ? `'${text}` : text)

export const csvQuoted = (text: string) => `"${text.replaceAll('"', '""')}"`

interface CsvStyle {
  /** Of numbers; as many as they have unless given */
  decimals?: number
  /** Titles stand without quotes */
  bareTitles?: boolean
  newline?: string
}

/** A table for spreadsheets: columns as title and cell. */
export function toCsv<Row>(
  columns: [title: string, cell: (row: Row) => Cell][],
  rows: readonly Row[],
  { decimals, bareTitles, newline = '\r\n' }: CsvStyle = {},
): string {
  const written = (value: Cell) => {
    if (typeof value === 'number') return decimals === undefined ? String(value) : value.toFixed(decimals)
    // Spreadsheets keep 15 digits of a number, also of a quoted one. The cell is quoted as a whole: some take what stands
    // before the first quote for the separator.
    if (/^\d{16,}$/.test(value ?? '')) return csvQuoted(`="${value}"`)
    return csvQuoted(guardFormula((value ?? '').replace(/\r\n?/g, '\n')))
  }
  const titles = columns.map(([title]) => (bareTitles ? title : written(title)))
  const lines = [titles, ...rows.map((row) => columns.map(([, cell]) => written(cell(row))))]
  return `\uFEFF${lines.map((line) => line.join()).join(newline)}`
}
