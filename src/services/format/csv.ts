type Cell = string | number | null | undefined

/** Spreadsheets run a text that begins like a formula; a leading "'" keeps it a text. */
export const guardFormula = (text: string) => (/^\s*[=+\-@]/.test(text) ? `'${text}` : text)

export const csvQuoted = (text: string) => `"${text.replaceAll('"', '""')}"`

function csvCell(value: Cell): string {
  if (typeof value === 'number') return String(value)
  return csvQuoted(guardFormula((value ?? '').replace(/\r\n?/g, '\n')))
}

/** A table for spreadsheets: columns as title and cell. */
export function toCsv<Row>(
  columns: [title: string, cell: (row: Row) => Cell][],
  rows: readonly Row[],
): string {
  const lines = [columns.map(([title]) => title), ...rows.map((row) => columns.map(([, cell]) => cell(row)))]
  return `\uFEFF${lines.map((line) => line.map(csvCell).join()).join('\r\n')}`
}
