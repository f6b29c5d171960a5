import { listOf } from './record.ts'
import { parseHttpUrl } from './url.ts'

/** The web addresses in one text: a JSON list of addresses or of records with a `url`, else pieces between , ; and line ends. */
export function parseHttpUrlList(text: string): string[] {
  const pieces = listOf(text) ?? text.split(/[,;\r\n]/)
  return pieces
    .map((piece) => (piece && typeof piece === 'object' ? (piece as { url?: unknown }).url : piece))
    .map((piece) => String(piece ?? '').trim())
    .filter(parseHttpUrl)
}
