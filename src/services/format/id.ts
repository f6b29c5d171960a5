/** Ids travel as trimmed text; null, "null", "undefined" and blanks are none. Compare ids only after this. */
export function normalizeId(value: unknown): string {
  const id = String(value ?? '').trim()
  return id === 'null' || id === 'undefined' ? '' : id
}
