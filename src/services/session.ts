import { readJson, readText, removeText, writeText } from '@/platform/storage.ts'

/**
 * The session on the device. The auth store writes it, every call to the backend reads it afresh.
 * Token and user are shared by all windows; tenant and conference belong to each window, and a new window begins
 * with those used last.
 */
export const sessionKeys = {
  token: 'kzn_mobile_token',
  appid: 'kzn_mobile_appid',
  user: 'kzn_mobile_user',
  signIn: 'kzn_mobile_signed_in',
  accounts: 'kzn_mobile_accounts',
  flags: 'kzn_mobile_flags',
  entitlement: 'kzn_mobile_entitlement',
  currentActivity: 'kzn_mobile_current_activity',
  apiBase: 'kzn_mobile_api_base',
  deviceId: 'kzn_mobile_device_id',
} as const

type SessionKey = (typeof sessionKeys)[keyof typeof sessionKeys]

const ownedByWindow = new Set<SessionKey>([sessionKeys.appid, sessionKeys.currentActivity])

export const readSession = (key: SessionKey) =>
  (ownedByWindow.has(key) && readText(key, 'window')) || readText(key)

/** A stored record; empty when it is absent or unreadable. */
export const readSessionRecord = <T extends object>(key: SessionKey): Partial<T> =>
  ((ownedByWindow.has(key) && readJson(key, 'window')) || readJson(key) || {}) as Partial<T>

export function writeSession(key: SessionKey, text: string) {
  if (ownedByWindow.has(key)) writeText(key, text, 'window')
  writeText(key, text)
}

export function removeSession(key: SessionKey) {
  if (ownedByWindow.has(key)) removeText(key, 'window')
  removeText(key)
}

/** This window begins anew, with the tenant and conference used last. */
export const forgetWindow = () => ownedByWindow.forEach((key) => removeText(key, 'window'))

/** The text of a tenant's appid; empty for none and for "ALL", the view over all tenants. */
export function normalizeAppid(value: unknown): string {
  const appid = String(value ?? '').trim()
  return appid.toUpperCase() === 'ALL' ? '' : appid
}

export const getToken = () => readSession(sessionKeys.token)
export const getStoredAppid = () => readSession(sessionKeys.appid)

export const getCurrentActivityAppid = () =>
  normalizeAppid(readSessionRecord<{ appid: string }>(sessionKeys.currentActivity).appid)

const random = () => Math.random().toString(36).slice(2, 10)

export function getDeviceId(): string {
  const kept = readText(sessionKeys.deviceId)
  if (kept.length >= 8) return kept
  const made = `dev_${Date.now().toString(36)}_${random()}`
  if (writeText(sessionKeys.deviceId, made)) return made
  removeText(sessionKeys.deviceId)
  return 'dev_ephemeral'
}
