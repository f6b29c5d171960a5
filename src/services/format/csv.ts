type Cell = string | number | null | undefined

/** Spreadsheets run a text that begins like a formula; a leading "'" keeps it a text. */
function csvCell(value: Cell): string {
  if (typeof value === 'number') return String(value)
  const text = (value ?? '').replace(/\r\n?/g, '\n')
  const guarded = /^\s*[=+\-@]/.test(text) ? `'${text}` : text
  return `"${guarded.replaceAll('"', '""')}"`
}

/** A table for spreadsheets: columns as title and cell. */
export function toCsv<Row>(
  columns: [title: string, cell: (row: Row) => Cell][],
  rows: readonly Row[],
): string {
  const lines = [columns.map(([title]) => title), ...rows.map((row) => columns.map(([, cell]) => cell(row)))]
  return `\uFEFF${lines.map((line) => line.map(csvCell).join()).join('\r\n')}`
}
