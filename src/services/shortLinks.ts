import { createShortLink } from './api/tenants.ts'
import { copyText } from './clipboard.ts'
import { showHostToast } from './feedback.ts'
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

const ask = async (link: SiteLink) =>
  link.appid ? textOf((await createShortLink({ ...link }, link.appid)).shortUrl) : ''

/** The short link, or the long one with a word why. `name`: what the long one is called. */
export async function shortLinkOf(link: SiteLink, name: string): Promise<string> {
  try {
    const short = await ask(link)
    if (!short && link.appid) showHostToast(`短链暂不可用，已使用${name}`)
    return short || link.targetUrl
  } catch {
    showHostToast('短链生成失败，已自动切换为原链接', { tone: 'error' })
    return link.targetUrl
  }
}

/**
 * Copies a short link, or the long one where none can be had, and says which in the words for it. Answers the short
 * link. Whoever asked may leave before it comes: then it's dropped.
 */
export async function copyShortLink(
  link: SiteLink,
  said: { short: string; long: string },
  left?: Promise<unknown>,
): Promise<string> {
  let made = ''
  const text = ask(link).then(
    (short) => (made = short) || link.targetUrl,
    () => link.targetUrl,
  )
  const wanted = left ? Promise.race([text, left.then(() => '')]) : text
  const dropped = () => {}
  await copyText(wanted, () => (made ? said.short : void showHostToast(said.long)), dropped)
  return made
}
