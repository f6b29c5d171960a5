import { toNumberOr } from './number.ts'

/** What the backend sends is tidied where it arrives: texts are texts, absent ones empty. */
export type Row = Record<string, unknown>

export const rowsOf = (value: unknown): Row[] => (Array.isArray(value) ? value : [])
export const textOf = (value: unknown) => String(value ?? '').trim()
/** A number of things: never below 0 */
export const countOf = (value: unknown, absent = 0) => Math.max(0, toNumberOr(value, absent))

export const textsOf = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, textOf(row[name])])) as Record<Name, string>

/** Services name one thing differently: the first of these fields that says something */
export const firstTextOf = (row: Row, ...names: string[]) =>
  names.map((name) => textOf(row[name])).find(Boolean) ?? ''

/** A record, which some fields hold as its JSON text: a copy. Empty for whatever else they hold. */
export function recordOf(value: unknown): Row {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return typeof record === 'object' && !Array.isArray(record) ? { ...record } : {}
  } catch {
    return {}
  }
}

/** A list, which some fields hold as its JSON text; undefined for whatever else they hold. */
export function listOf(value: unknown): unknown[] | undefined {
  if (Array.isArray(value)) return value
  const text = textOf(value)
  if (!text.startsWith('[') || !text.endsWith(']')) return undefined
  try {
    return JSON.parse(text) as unknown[]
  } catch {
    return undefined
  }
}
