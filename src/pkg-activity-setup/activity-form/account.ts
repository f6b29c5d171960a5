import type { TenantAccount } from '@/services/api/account.ts'
import { normalizeAppid } from '@/services/session.ts'

interface Choice {
  selectedAppid?: string
  activeAppid?: string
  userAppid?: string
  /** Whoever may work in several accounts chooses one */
  mayChoose: boolean
}

/** The account that a new conference belongs to. `error` says why there is none yet. */
export function resolveFormTenant({ selectedAppid, activeAppid, userAppid, mayChoose }: Choice) {
  const candidates = mayChoose ? [selectedAppid, activeAppid] : [userAppid, activeAppid, selectedAppid]
  const appid = candidates.map(normalizeAppid).find(Boolean) ?? ''
  const missing = mayChoose
    ? '当前为「全部公众号」聚合视角，请先选择具体归属公众号后再建会或选择素材'
    : '当前账号未绑定归属公众号，请联系管理员配置'
  return { appid, locked: !mayChoose, error: appid ? '' : missing }
}

/** Each account once. What a later list says of it counts, unless it says nothing. */
export function mergeAccounts(...lists: (readonly Partial<TenantAccount>[])[]): TenantAccount[] {
  const merged = new Map<string, TenantAccount>()
  for (const { appid: sent, name, ...rest } of lists.flat()) {
    const appid = normalizeAppid(sent)
    const known = merged.get(appid)
    if (appid) merged.set(appid, { ...known, ...rest, appid, name: name || known?.name || appid })
  }
  return [...merged.values()]
}
