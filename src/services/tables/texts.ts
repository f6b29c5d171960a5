import { parseHttpUrl } from '../format/url.ts'
import { legacyOssHost, ossBaseUrl, platformOssHost } from '../settings.ts'

/** People type both commas. */
export const splitCommaList = (text?: string | null) =>
  (text ?? '')
    .split(/[,，]/)
    .map((part) => part.trim())
    .filter(Boolean)

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

export const escapeHtml = (text?: string | null) => (text ?? '').replace(/[&<>"]/g, (char) => entities[char]!)
export const escapeHtmlAttr = (text?: string | null) => escapeHtml(text).replaceAll("'", '&#39;')

const ossHosts = [legacyOssHost, platformOssHost]

/** One address for an object, whichever host of the storage serves it: for comparing. */
export function canonicalOssUrl(address?: string | null): string {
  const plain = (address ?? '').trim().split('?')[0]!
  const url = parseHttpUrl(plain)
  return url && ossHosts.includes(url.host) ? ossBaseUrl + url.pathname : plain
}

const plainOss = new RegExp(`http://(?=${ossHosts.join('|').replaceAll('.', '\\.')})`, 'gi')

/** Pictures within a text are asked for over https, else a page served over https leaves them out. */
export const forceHttpsOssInText = (text?: string | null) => (text ?? '').replace(plainOss, 'https://')
