import { apiGet, optionsOf, type At, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'

/** The caller shows the failure, or keeps what it has. */
export const silent = { silentError: true }
/** A write whose caller says the failure */
export const quietly = (at: At) => optionsOf(at, silent)
/** A GET that only asks: its page shows what it has, or why it has nothing. */
export const read = <T = unknown>(url: string, params?: Params, ...at: At[]) =>
  apiGet<T>(url, params, silent, ...at)
/** The server reads pictures, asks an AI or changes many records. */
export const slow = { timeout: 60_000 }
/** The server asks the payment channel before it answers. */
export const asksChannel = { timeout: 30_000 }
/** Others stand in line behind it */
export const inLine = { timeout: 8000 }
/** Somebody waits, or it's asked again soon anyway */
export const once = { retry: 0 }
/** A GET that changes something */
export const writes = { writes: true }

/** For calls where "ALL" means no tenant at all. Elsewhere it stands for the usual one. */
export const exactTenant = (at: At): At => (typeof at === 'string' && at ? { appidOverride: at } : at)

/** The tenant named by the caller, for requests that also carry it as a value. */
export const tenantOf = (at: At) => normalizeAppid(optionsOf(at).appidOverride)

/** For lists that want the tenant as a value too. */
export const inTenant = (query: Params, at: At): Params => ({ ...query, appid: tenantOf(at) || query.appid })
