import { apiPost, p, type At, type Params } from '../request.ts'
import type { TenantAccount } from './account.ts'
import { inLine, once, read, silent } from './options.ts'

/** What anybody may know of a tenant, its attendee site above all. */
export interface WxAccountPublicMeta {
  appid?: string
  name?: string
  baseUrl?: string
  type?: number | null
  verified?: boolean | null
}

export const getWxAccountPublicMeta = (appid: string, at?: At) =>
  read<{ data?: WxAccountPublicMeta; wxAccount?: WxAccountPublicMeta }>(
    p`/manage/wxAccount/publicMeta/${appid}`,
    undefined,
    appid,
    once,
    at,
  )
/** Staff's view of it, with the fee rate of its payment channel in percent. Figures wait for that. */
export const getWxAccountInfo = (appid: string, at?: At) =>
  read<{ wxAccount?: Params; data?: Params }>(
    p`/manage/wxAccount/info/${appid}`,
    undefined,
    appid,
    once,
    inLine,
    at,
  )
/** Every tenant that a conference can be created for */
export const listAllWxAccounts = () =>
  read<{ list?: Partial<TenantAccount>[] }>('/manage/wxAccount/listAll', undefined)
/** Somebody waits to copy it, and takes the long link instead. */
export async function createShortLink(link: Params, at?: At) {
  type Reply = { shortUrl?: string; data?: { shortUrl?: string } }
  const reply = await apiPost<Reply>('/manage/shortLink/create', link, undefined, silent, inLine, at)
  return { shortUrl: reply.shortUrl ?? reply.data?.shortUrl }
}
