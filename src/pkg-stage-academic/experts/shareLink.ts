import type { Row } from '@/services/format/record.ts'

const inLink = /[^\s'"<>，。；！？、）】》]/.source
const webLink = new RegExp(`https?://${inLink}+`)
/** Without a path it may be anything, such as "1.2.Abstract" */
const bareLink = new RegExp(`(?:^|[\\s：:])((?:[a-z\\d-]+\\.)+[a-z]{2,}/${inLink}+)`, 'i')

/** The first link in a text. */
export function extractFirstUrl(text: string): string {
  const bare = () => bareLink.exec(text.trim())?.[1]
  return webLink.exec(text)?.[0] ?? (bare() ? `https://${bare()}` : '')
}

const fields = ['shortUrl', 'selfSignShortUrl', 'targetUrl', 'selfSignUrl', 'url', 'link', 'result']

/** The link that a reply holds, in one of several fields or in the midst of a message. */
export function extractShareLink(reply: unknown): string {
  if (typeof reply === 'string') return extractFirstUrl(reply)
  const texts = fields.map((field) => Object(reply)[field] as Row[string])
  return texts.map((text) => (typeof text === 'string' ? extractFirstUrl(text) : '')).find(Boolean) ?? ''
}
