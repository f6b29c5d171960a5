import type { SessionUser, TenantAccount } from '@/services/api/account.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { getApiBase } from '@/services/request.ts'
import {
  getStoredAppid,
  getToken,
  normalizeAppid,
  readSessionRecord,
  removeSession,
  sessionKeys,
  writeSession,
} from '@/services/session.ts'
import { normalizeAuthMode, toTexts } from './access/decision.ts'

interface SessionFlags {
  isSuperAdmin: boolean
  isSystemAdmin: boolean
  canSwitchAccount: boolean
  sysPermissions: string[]
}

interface CurrentActivity {
  id: string
  name: string
  appid: string
}

/** The session as the device keeps it. What is missing or unreadable is empty, and the rest still counts. */
export function readStoredSession() {
  const user = readSessionRecord<SessionUser>(sessionKeys.user)
  const accounts = readSessionRecord<TenantAccount[]>(sessionKeys.accounts)
  const flags = readSessionRecord<SessionFlags>(sessionKeys.flags)
  const mode = readSessionRecord<{ authMode: string; identityType: string }>(sessionKeys.entitlement)
  const activity = readSessionRecord<CurrentActivity>(sessionKeys.currentActivity)
  const userId = normalizeId(user.userId)
  return {
    serverBaseUrl: getApiBase(),
    token: getToken(),
    /** The selected tenant; "ALL" for all of the user's */
    activeAppid: getStoredAppid(),
    user: userId ? { ...user, userId } : null,
    accounts: (Array.isArray(accounts) ? accounts : []) as TenantAccount[],
    isSuperAdmin: isOne(flags.isSuperAdmin),
    isSystemAdmin: isOne(flags.isSystemAdmin),
    canSwitchAccount: isOne(flags.canSwitchAccount),
    sysPermissions: toTexts(flags.sysPermissions),
    authMode: normalizeAuthMode(mode.authMode),
    identityType: mode.identityType ?? '',
    currentActivityId: normalizeId(activity.id),
    currentActivityName: activity.name ?? '',
    currentActivityAppid: normalizeAppid(activity.appid),
  }
}

export type Session = ReturnType<typeof readStoredSession>

/** What is undefined stays as it is. An emptied record is written, not removed: another window's would show through. */
export function writeStoredSession(values: {
  [name in keyof typeof sessionKeys]?: string | object | undefined
}) {
  for (const [name, value] of Object.entries(values)) {
    const key = sessionKeys[name as keyof typeof sessionKeys]
    if (value !== undefined) writeSession(key, typeof value === 'string' ? value : JSON.stringify(value))
  }
}

/** Everything of the user, but for the mark by which they are known again. What is the device's own stays, too. */
export function clearStoredSession() {
  const { apiBase: _base, deviceId: _device, signIn: _mark, ...ofUser } = sessionKeys
  Object.values(ofUser).forEach(removeSession)
}
