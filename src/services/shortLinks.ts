import { createShortLink } from './api/tenants.ts'
import { copyText } from './clipboard.ts'
import { textOf } from './format/record.ts'

interface SiteLink {
  /** The tenant; without one there are no short links */
  appid: string
  /** The tenant's attendee site */
  baseUrl: string
  targetUrl: string
  /** What the link opens, and whose it is: the backend counts by these */
  businessType: string
  businessId: string
}

/** Copies a short link, or the long one where none can be had. Answers the short link. */
export async function copyShortLink(link: SiteLink, name: string): Promise<string> {
  const ask = async () =>
    link.appid ? textOf((await createShortLink({ ...link }, link.appid)).shortUrl) : ''
  let made = ''
  const text = ask().then(
    (short) => (made = short) || link.targetUrl,
    () => link.targetUrl,
  )
  await copyText(text, () => `${name}${made ? '短链' : '链接'}已复制`)
  return made
}
