/** Ids travel as trimmed text; null, "null", "undefined" and blanks are none. Compare ids only after this. */
export function normalizeId(value: unknown): string {
  const id = String(value ?? '').trim()
  return id === 'null' || id === 'undefined' ? '' : id
}

/** The first of these values that is an id */
export const firstId = (...values: unknown[]) => values.map(normalizeId).find(Boolean) ?? ''

/** For fields that hold 0 where there is none */
export function cleanFormId(value: unknown): string {
  const id = normalizeId(value)
  return id === '0' ? '' : id
}
