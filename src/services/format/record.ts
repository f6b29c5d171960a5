import { toNumberOr } from './number.ts'

/** What the backend sends is tidied where it arrives: texts are texts, absent ones empty. */
export type Row = Record<string, unknown>

export const rowsOf = (value: unknown): Row[] => (Array.isArray(value) ? value : [])
export const textOf = (value: unknown) => String(value ?? '').trim()
/** A number of things: never below 0 */
export const countOf = (value: unknown, absent = 0) => Math.max(0, toNumberOr(value, absent))

export const textsOf = <Name extends string>(row: Row, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, textOf(row[name])])) as Record<Name, string>

/** The first of these values that says something */
export const firstText = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? ''
/** Services name one thing differently: the first of these fields that says something */
export const firstTextOf = (row: Row, ...names: string[]) => firstText(...names.map((name) => row[name]))
/** The first of these fields that is there, as it came: 0, false and "" count */
export const firstValueOf = (row: Row, ...names: string[]) =>
  names.map((name) => row[name]).find((value) => value !== undefined && value !== null)

/** Codes are compared in capitals, however they are sent */
export const codeOf = (value: unknown) => textOf(value).toUpperCase()

/** A flag that is set: 1, "1" or true. Where some are set unless the backend says otherwise, `absent` is 1. */
export const isOne = (flag: unknown, absent = 0) => toNumberOr(flag, absent) === 1
/** The same as a form's switch holds it, and as it's sent */
export const flagOf = (flag: unknown, absent = 0): number => (isOne(flag, absent) ? 1 : 0)

export const isRecord = (value: unknown): value is Row =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * A record with these fields, which only a list has to tell: where its own reply says nothing there, they come from its
 * row, read anew. Never the whole row: a remark that a colleague has cleared would come back with the next save.
 */
export async function withListed(
  sent: Row,
  readRow: () => Promise<Row | undefined>,
  ...names: string[]
): Promise<Row> {
  const missing = names.filter((name) => sent[name] === undefined || sent[name] === null)
  if (!missing.length) return sent
  const listed = await readRow()
  return { ...sent, ...Object.fromEntries(missing.map((name) => [name, listed?.[name] ?? sent[name]])) }
}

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
