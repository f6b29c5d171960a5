/** A record as the backend sent it: a field may be absent, or of another kind. Pages tidy it where it arrives. */
export type Row = Record<string, unknown>

export const rows = (value: unknown): Row[] => (Array.isArray(value) ? value : [])
export const text = (value: unknown) => String(value ?? '').trim()
export const texts = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, text(row[name])])) as Record<Name, string>
