import { listOf } from './record.ts'

/** An absolute http(s) address, taken apart; nothing else is one. */
export function parseHttpUrl(text: string): URL | undefined {
  if (!/^\s*https?:\/\//i.test(text)) return undefined
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}

/** The web addresses in one text: a JSON list of addresses or of records with a `url`, else pieces between , ; and line ends. */
export function parseHttpUrlList(text: string): string[] {
  const pieces = listOf(text) ?? text.split(/[,;\r\n]/)
  return pieces
    .map((piece) => (piece && typeof piece === 'object' ? (piece as { url?: unknown }).url : piece))
    .map((piece) => String(piece ?? '').trim())
    .filter(parseHttpUrl)
}
