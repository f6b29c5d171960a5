import { appOrigin, send, TransportError } from '@/platform/http.ts'
import { LOGIN } from '@/platform/routes.ts'
import { askForSignIn, topPage } from '@/platform/pages.ts'
import { getAppVersionInfo } from './appVersion.ts'
import { toastFailure, toastWarning } from './feedback.ts'
import { parseHttpUrl } from './format/url.ts'
import {
  getCurrentActivityAppid,
  getDeviceId,
  getStoredAppid,
  getToken,
  normalizeAppid,
  readSession,
  removeSession,
  sessionKeys,
} from './session.ts'
import { defaultServerAddress, defaultServerBaseUrl, objectStorageHosts } from './settings.ts'

/** "transport": no reply. "auth": the session ended. "server": the backend, or something on the way, said no. */
type FailureKind = 'transport' | 'auth' | 'server'

export class ApiError extends Error {
  name = 'ApiError'
  readonly kind: FailureKind
  /** The answer's HTTP status, or what a gateway wrote in its place */
  readonly status: number
  /** The backend's own code. Absent when it didn't answer: a gateway's page, a Wi-Fi's login, a fault without words */
  readonly code: number | undefined
  /** A toast has said it already */
  readonly reported: boolean
  /** It only asked: whatever became of the reply, nothing has changed on the server */
  readonly read: boolean
  /** The message is the answer's own, not ours */
  readonly hasWords: boolean

  constructor(
    message: string,
    { kind, status = 0, code, reported = false, read = false, hasWords = false, cause }: ApiFailure,
  ) {
    super(message, { cause })
    this.kind = kind
    this.status = status
    this.code = code
    this.reported = reported
    this.read = read
    this.hasWords = hasWords
  }
}

interface ApiFailure {
  kind: FailureKind
  status?: number
  code?: number
  reported?: boolean
  read?: boolean
  hasWords?: boolean
  cause?: unknown
}

const TOO_MANY = 429
/** What stands before the backend answers with these, often in words of its own. They say nothing about the record. */
const gatewayCodes = [TOO_MANY, 502, 503, 504]

/** Nobody answered, or not the backend: what was sent may be sent again later. */
export const isOutage = (error: unknown) =>
  error instanceof ApiError &&
  (error.kind === 'transport' || (error.kind === 'server' && error.code === undefined))

/** The backend has said no: nothing was done, and what shows here may be old. */
export const isRefusal = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.kind === 'server' && !isOutage(error)

/** Nothing was done: the backend has said no, or the call was turned away on its way there. */
export const isUndone = (error: unknown) =>
  isRefusal(error) || (error instanceof ApiError && error.status === TOO_MANY)

/** The server answered with this code, or with words that say the same: not every backend has a code for it. */
const isAnswered = (error: unknown, code: number, words: RegExp) =>
  error instanceof ApiError &&
  error.kind === 'server' &&
  !gatewayCodes.includes(error.status) &&
  ([error.status, error.code].includes(code) || words.test(error.message))

/** It isn't for this user: another answer, such as "busy", says nothing about that. */
export const isPermissionDeniedError = (error: unknown) =>
  isAnswered(error, 403, /\b403\b|无权|权限|授权|forbidden|denied|unauthorized/i)

/** An older backend, which doesn't know the call */
export const isMissing = (error: unknown) => isAnswered(error, 404, /\b404\b|not found|路径不存在/i)

/** What isn't for this user is none, not a failure. */
export const unlessDenied = <Reply>(reply: Promise<Reply>) =>
  reply.catch((error: unknown) => {
    if (isPermissionDeniedError(error)) return undefined
    throw error
  })

/** A write whose reply was lost: nobody knows whether it was done. */
export const isUnconfirmed = (error: unknown) =>
  isOutage(error) && !isUndone(error) && !(error as ApiError).read

export type Params = Record<string, unknown>

export interface CallOptions {
  header?: Record<string, string>
  /** Milliseconds for each attempt */
  timeout?: number
  /** Further attempts of a GET that got no reply */
  retry?: number
  /** A GET that changes something: never repeated */
  writes?: boolean
  /** A POST that only asks */
  reads?: boolean
  /** The caller says the failure */
  silentError?: boolean
  /** A 401 doesn't end the session */
  skipAuthRedirect?: boolean
  /** The call's tenant, in place of every other source; "" and "ALL" send none */
  appidOverride?: string
}

/** Where a call is made: a tenant's appid (none when empty), or options. */
export type At = string | CallOptions | undefined

interface ApiRequestOptions extends CallOptions {
  url: string
  method?: 'GET' | 'POST'
  params?: Params
  data?: unknown
}

/** A successful reply. Payloads stand in `data`, `result` or `page`, or beside `code`: T names them. */
export type ApiEnvelope<T = unknown> = { code: number; msg?: string } & T

export interface PageResult<Row> {
  list?: Row[]
  totalCount?: number
  totalPage?: number
  /** False: this was the last page, whatever was counted */
  hasMore?: boolean
}

const TIMEOUT = 18_000
const RETRY_PAUSE = 350

/** Calls that concern a tenant as a whole take the conference's tenant only when they name a conference. */
const tenantScopedPaths = [
  '/mobile/admin/auth/',
  '/mobile/admin/dashboard',
  '/mobile/admin/activities',
  '/mobile/admin/alerts',
  '/mobile/admin/bff/alerts',
  '/mobile/admin/bff/homeSummary',
  '/mobile/admin/context',
  '/mobile/admin/switch-account',
  '/mobile/admin/copilot',
  '/mobile/admin/version/',
  '/manage/wxAccount/',
  '/activity/activity/list',
  '/activity/activity/findByAppid',
  '/price/pricewater/',
  '/price/pricetransform/',
  '/sys/bizoperationlog/',
  '/sys/paylog/',
  '/sys/region/',
  '/ai/admin/copilot/',
]

/** A path whose values come from records or scanned codes: each is encoded; one that would change the path is refused. */
export function p(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  const encoded = values.map((value) => {
    const text = String(value).trim()
    if (!text || text === '.' || text === '..') throw new Error('缺少编号')
    return encodeURIComponent(text)
  })
  return String.raw({ raw: texts }, ...encoded)
}

export function getApiBase(): string {
  const address = readSession(sessionKeys.apiBase).trim().replace(/\/+$/, '')
  // Anything else would be read as a path of the app's own host
  return parseHttpUrl(address) ? address : defaultServerBaseUrl
}

/** A server, however its address is written; unless given, the one that the device talks to */
export function getServerName(address = getApiBase()): string {
  const { host, pathname } = new URL(address || '/', appOrigin)
  return host + pathname.replace(/\/+$/, '')
}

/** The host of a server that somebody has set on this device; empty for the default one. */
export function otherHostOf(address: string): string {
  const server = parseHttpUrl(address)
  return !server || server.href === parseHttpUrl(defaultServerAddress)?.href ? '' : server.host
}

export function buildApiUrl(path: string, query: Params = {}): string {
  const rooted = path.startsWith('/') ? path : `/${path}`
  const full = rooted.startsWith('/wx/') ? rooted : `/wx${rooted}`
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  const joint = pairs.length === 0 ? '' : full.includes('?') ? '&' : '?'
  return getApiBase() + full + joint + pairs.join('&')
}

/** Whether the session's credentials may go with a file's address. */
export function isBackendFileUrl(url: string): boolean {
  if (url.trim().startsWith('/wx/')) return true
  const target = parseHttpUrl(url)
  if (!target?.pathname.startsWith('/wx/')) return false
  if (objectStorageHosts.some((host) => target.hostname.includes(host))) return false
  return [appOrigin, parseHttpUrl(getApiBase())?.origin].includes(target.origin)
}

/**
 * The session for a file that somebody else has named, staff or guest: only for the backend's own. None where the
 * address has a query, as all GET calls that write do: such a link would act for whoever taps it.
 */
export const tokenForFile = (url: string) => (isBackendFileUrl(url) && !url.includes('?') ? getToken() : '')

interface AppidScope {
  url: string
  storedAppid?: string
  appidOverride?: string
  currentActivityAppid?: string
  params?: Params
  data?: unknown
}

const namesActivity = (record: unknown) =>
  typeof record === 'object' &&
  record !== null &&
  !Array.isArray(record) &&
  'activityId' in record &&
  String(record.activityId ?? '').trim() !== ''

/** The tenant that a call works in. */
export function resolveScopedAppid(scope: AppidScope): string {
  const { url, storedAppid, appidOverride, currentActivityAppid, params, data } = scope
  if (appidOverride !== undefined && appidOverride !== null) return normalizeAppid(appidOverride)
  const selected = normalizeAppid(storedAppid)
  if (selected) return selected
  const path = `/${url.split('?')[0]!.replace(/^\//, '')}`.replace(/^\/wx\//, '/')
  const ofTenant = tenantScopedPaths.some((prefix) => path.startsWith(prefix))
  return ofTenant && !namesActivity(params) && !namesActivity(data)
    ? ''
    : normalizeAppid(currentActivityAppid)
}

type CallScope = Pick<AppidScope, 'url' | 'appidOverride' | 'params' | 'data'>

export function applyAppidHeaders(headers: Record<string, string>, call: CallScope): string {
  const scope = resolveScopedAppid({
    ...call,
    storedAppid: getStoredAppid(),
    currentActivityAppid: getCurrentActivityAppid(),
  })
  if (scope) Object.assign(headers, { 'X-Appid': scope, Cookie: `appid=${scope}` })
  return scope
}

function buildVersionHeaders() {
  const { platform, versionName, versionCode, nativeVersionCode } = getAppVersionInfo()
  return {
    'X-Platform': platform,
    'X-App-Version': versionName,
    'X-App-Version-Code': String(versionCode),
    'X-Native-Version-Code': String(nativeVersionCode),
  }
}

/** Who is calling: the same for requests and uploads. */
export const clientHeaders = () => ({
  'X-Client-Type': 'APP_PLUS',
  'X-Device-Id': getDeviceId(),
  ...buildVersionHeaders(),
})

let expiryPending = false

/** Ends the session that a call was sent with. A late 401 of an earlier session changes nothing. */
export function handleSessionExpired(token: string) {
  if (expiryPending || token !== getToken()) return
  if (!token && topPage.value?.path === LOGIN) return // somebody may be signing in already
  expiryPending = true
  removeSession(sessionKeys.token)
  setTimeout(() => {
    askForSignIn()
    toastWarning('会话已失效，请重新登录', 2000) // last: what failed with it has spoken by now
    setTimeout(() => (expiryPending = false), 1500)
  }, 400)
}

/** Some servers write null for what they have nothing for: a caller's own default stands in, as for what is absent. */
const withoutNulls = (reply: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(reply).filter(([, value]) => value !== null))

interface Answer {
  status: number
  body: unknown
  token: string
  read?: boolean
  /** Begins the text of a refusal without words */
  failure: string
}

/** Takes an envelope out of a reply, or throws what it means. Requests and uploads end here. */
export function openEnvelope<T>(
  { status, body, token, read, failure }: Answer,
  options: CallOptions,
): ApiEnvelope<T> {
  const reply: Record<string, unknown> = Object(body)
  const message = typeof reply.msg === 'string' ? reply.msg : ''
  const hasBroken = status >= 500 && !message
  const code = typeof reply.code === 'number' && !hasBroken ? reply.code : undefined
  if (status === 401 || code === 401) {
    if (!options.skipAuthRedirect) handleSessionExpired(token)
    const reported = !options.skipAuthRedirect
    throw new ApiError(message || '未登录或会话已过期', { kind: 'auth', status, code, reported })
  }
  if (code === 200) return withoutNulls(reply) as ApiEnvelope<T>
  const text = message || `${failure} (HTTP ${status})`
  const reported = !options.silentError && toastFailure(text)
  const gateway = [status, Number(reply.code)].find((number) => gatewayCodes.includes(number))
  throw new ApiError(text, {
    kind: 'server',
    status: gateway ?? status,
    code: gateway ? undefined : code,
    reported,
    read,
    hasWords: message !== '',
  })
}

async function apiRequest<T>(options: ApiRequestOptions): Promise<ApiEnvelope<T>> {
  const { method = 'GET', url, params, data, timeout = TIMEOUT } = options
  const token = getToken()
  const headers: Record<string, string> = {
    'Content-Type': 'application/json; charset=utf-8',
    ...clientHeaders(),
    ...options.header,
  }
  if (token) headers.token = token
  applyAppidHeaders(headers, options)
  const body = method === 'POST' ? JSON.stringify(data ?? {}) : undefined
  const call = { method, url: buildApiUrl(url, params), headers, body, timeout }

  const read = method === 'GET' ? !options.writes : options.reads === true
  const attempts = read ? 1 + Math.max(0, options.retry ?? 1) : 1
  for (let attempt = 1; ; attempt++) {
    const reply = await send(call).catch((error: unknown) => {
      if (error instanceof TransportError) return error
      throw error
    })
    if (!(reply instanceof TransportError))
      return openEnvelope<T>({ ...reply, token, read, failure: '请求异常' }, options)
    if (attempt === attempts) {
      const message = reply.message || '网络连接失败，请检查会场信号'
      throw new ApiError(message, { kind: 'transport', read, cause: reply })
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_PAUSE * attempt))
  }
}

/** Later places overlay earlier ones: an operation's own options first, the caller's last. */
export function optionsOf(...places: At[]): CallOptions {
  const options = places.map((at) => {
    if (typeof at !== 'string') return at
    return normalizeAppid(at) ? { appidOverride: normalizeAppid(at) } : {}
  })
  return Object.assign({}, ...options)
}

export const apiGet = <T = unknown>(url: string, params?: Params, ...at: At[]) =>
  apiRequest<T>({ ...optionsOf(...at), url, method: 'GET', params })

export const apiPost = <T = unknown>(url: string, data?: unknown, params?: Params, ...at: At[]) =>
  apiRequest<T>({ ...optionsOf(...at), url, method: 'POST', data, params })
