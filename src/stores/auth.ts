import { defineStore } from 'pinia'
import { computed, reactive, ref, toRefs } from 'vue'
import { relaunch } from '@/platform/pages.ts'
import { LOGIN, type RoutePath } from '@/platform/routes.ts'
import {
  getActivityEntitlement,
  getAuthContext,
  getMobileEntitlement,
  requestLogout,
  type ActivityEntitlementPayload,
  type SessionUser,
} from '@/services/api/account.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { CallOptions } from '@/services/request.ts'
import { normalizeAppid, removeSession, sessionKeys, writeSession } from '@/services/session.ts'
import type { ModuleCode, PermCode } from './access/catalog.ts'
import { decideAccess, normalizeEntitlement, toTexts } from './access/decision.ts'
import { mapLegacyPermission } from './access/legacyPermissions.ts'
import { specOf, type PageAccessSpec } from './access/specs.ts'
import { clearStoredSession, readStoredSession } from './authSession.ts'

const RIGHTS_FRESH_MS = 30_000
/** A page start waits for these, and nobody asked for them: short and silent */
const background: CallOptions = { silentError: true, retry: 0, timeout: 8000 }

/** What the hub and the session's context say about a conference. */
export interface ActivityHubRights extends ActivityEntitlementPayload {
  entitlement?: ActivityEntitlementPayload | null
  roleInfo?: { isController?: boolean; isVerifierOnly?: boolean; permissions?: string[] } | null
}

export interface AccessStateOptions {
  /** "tenant" asks for the account, whatever the conference */
  scope?: 'tenant'
  /** The current conference unless given */
  activityId?: string
}

interface KnownRights {
  payload: ActivityEntitlementPayload
  /** The number of the request that brought them */
  request: number
  loadedAt: number
}

const present = <T extends object>(record: T | null | undefined): Partial<T> =>
  Object.fromEntries(
    Object.entries(record ?? {}).filter(([, value]) => value !== null && value !== undefined),
  ) as Partial<T>

/** Who is signed in, in which tenant and conference, and what they may do there. */
export const useAuthStore = defineStore('auth', () => {
  const session = reactive(readStoredSession())
  /** Rises when another tenant is selected: pages watch it and load again */
  const tenantVersion = ref(0)
  const contextLoaded = ref(false)

  // ---------- Session ----------

  /** Requests from before a sign-in, a sign-out or a change of tenant have another epoch: their replies are dropped */
  let epoch = 0
  const contextsRunning = new Map<string, Promise<void>>()

  /** The device is the truth: the request layer reads it too, and other windows write it. */
  function load() {
    const stored = readStoredSession()
    if (stored.token !== session.token) {
      contextLoaded.value = false
      forgetRights()
    }
    if (stored.activeAppid && stored.activeAppid !== session.activeAppid) tenantVersion.value++
    Object.assign(session, stored)
  }

  function save(key: Parameters<typeof writeSession>[0], value: string | object) {
    writeSession(key, typeof value === 'string' ? value : JSON.stringify(value))
    load()
  }

  function hydrate() {
    load()
    refreshContextWhenNeeded()
  }

  function refreshContextWhenNeeded(activityId = session.currentActivityId) {
    const { activeAppid, accounts } = session
    const named = activeAppid === 'ALL' || accounts.some(({ appid, name }) => appid === activeAppid && name)
    if (!contextLoaded.value || !accounts.length || !named)
      refreshContext(activityId, background).catch(() => {})
  }

  function refreshContext(activityId = '', at?: CallOptions): Promise<void> {
    if (!session.token) return Promise.resolve()
    const id = normalizeId(activityId)
    const running = id ? contextsRunning.get(id) : contextsRunning.values().next().value
    if (running) return running
    const request = loadContext(id, at).finally(() => {
      if (contextsRunning.get(id) === request) contextsRunning.delete(id)
    })
    contextsRunning.set(id, request)
    return request
  }

  async function loadContext(id: string, at?: CallOptions) {
    const began = epoch
    const request = ++requests
    const context = (await getAuthContext(id || undefined, at)).data ?? {}
    if (began !== epoch) return
    contextLoaded.value = true
    const { user, accounts, authMode, identityType = session.identityType, activityContext } = context
    const { isSuperAdmin, isSystemAdmin, canSwitchAccount, sysPermissions = session.sysPermissions } = context
    if (user) save(sessionKeys.user, user)
    if (accounts) save(sessionKeys.accounts, accounts)
    if (authMode) save(sessionKeys.entitlement, { authMode, identityType })
    save(sessionKeys.flags, { isSuperAdmin, isSystemAdmin, canSwitchAccount, sysPermissions })

    const activityId = normalizeId(activityContext?.activityId) || id || session.currentActivityId
    if (activityContext?.appid) setCurrentActivityAppid(activityContext.appid, activityId)
    takeServersTenant(context.activeAppid?.trim())
    if (activityContext) syncActivityHubEntitlement(activityId, activityContext, request)
  }

  /** The server's choice holds for users who can't switch, and in place of a tenant that isn't theirs. */
  function takeServersTenant(appid = '') {
    const { activeAppid, accounts, canSwitchAccount, currentActivityAppid } = session
    const own = activeAppid === 'ALL' || accounts.some((account) => account.appid === activeAppid)
    if (!appid || appid === activeAppid || (canSwitchAccount && own)) return
    save(sessionKeys.appid, appid)
    if (normalizeAppid(appid) && currentActivityAppid !== appid) setCurrentActivity('')
  }

  function applyLoginSuccess(token: string, user: SessionUser | null, appid = '') {
    const userId = normalizeId(user?.userId)
    // Another user inherits nothing
    if (!userId || userId !== readStoredSession().user?.userId) clearStoredSession()
    removeSession(sessionKeys.entitlement)
    if (user) writeSession(sessionKeys.user, JSON.stringify(user))
    const tenant = (appid || user?.appid || '').trim()
    if (tenant) writeSession(sessionKeys.appid, tenant)
    save(sessionKeys.token, token)
  }

  /** False: nobody is signed in, and the login page opens. */
  function ensureAuthenticated(activityId?: string): boolean {
    load()
    if (session.token) refreshContextWhenNeeded(activityId)
    else relaunch(`/${LOGIN}`)
    return session.token !== ''
  }

  function logout() {
    requestLogout().catch(() => {}) // takes the token along before it is cleared
    clearStoredSession()
    load()
    relaunch(`/${LOGIN}`)
  }

  // ---------- Tenant, conference, server ----------

  /** `appid` may be "ALL". */
  function switchAppid(appid: string) {
    const next = appid.trim()
    if (next === session.activeAppid) return
    removeSession(sessionKeys.entitlement)
    forgetRights()
    writeSession(sessionKeys.currentActivity, '{}') // not removed: another window's would show through
    save(sessionKeys.appid, next)
  }

  /** What isn't given stays, as long as the conference does. */
  function setCurrentActivity(activityId: string | number, name?: string, appid?: string) {
    const id = normalizeId(activityId)
    const same = id === session.currentActivityId
    save(sessionKeys.currentActivity, {
      id,
      name: name ?? (same ? session.currentActivityName : ''),
      appid:
        normalizeAppid(appid) ||
        (same && session.currentActivityAppid) ||
        (id && normalizeAppid(session.activeAppid)),
    })
  }

  /** The tenant of this conference turned out; nothing happens when another one is current by now. */
  function setCurrentActivityAppid(appid: string, activityId: string) {
    const id = normalizeId(activityId)
    if (id && id === session.currentActivityId) setCurrentActivity(id, undefined, appid)
  }

  /** Empty: the default server. */
  const setServerBaseUrl = (url: string) => save(sessionKeys.apiBase, url.trim().replace(/\/+$/, ''))

  // ---------- Rights in a conference ----------

  /** What the backend said, by conference; known until a later answer or another session */
  const rights = reactive(new Map<string, KnownRights>())
  /** Older permission texts, by conference */
  const permissions = reactive(new Map<string, string[]>())
  const rightsRunning = new Map<string, Promise<ActivityEntitlementPayload | null>>()
  let requests = 0

  function forgetRights() {
    epoch++
    contextsRunning.clear()
    rightsRunning.clear()
    rights.clear()
    permissions.clear()
  }

  const rightsIn = (activityId: string) =>
    normalizeEntitlement(rights.get(activityId)?.payload, {
      ...session,
      activityPermissions: permissions.get(activityId) ?? [],
    })
  const currentRights = computed(() => rightsIn(session.currentActivityId))

  /** An answer never replaces that of a later request. */
  function takeRights(activityId: string, payload: ActivityEntitlementPayload, request: number) {
    if (request > (rights.get(activityId)?.request ?? 0))
      rights.set(activityId, { payload, request, loadedAt: Date.now() })
  }

  /** The next page start asks again; until then the known rights hold. */
  function invalidateActivityEntitlement(activityId?: string) {
    const id = normalizeId(activityId)
    for (const [key, known] of rights)
      if (!id || key === id) rights.set(key, { ...known, request: ++requests, loadedAt: 0 })
    if (id) rightsRunning.delete(id)
    else rightsRunning.clear()
  }

  function syncActivityHubEntitlement(activityId: string, data: ActivityHubRights, request = ++requests) {
    const id = normalizeId(activityId)
    if (!id) return
    const { isController, isVerifierOnly: isVerifier, permissions: ofRole } = data.roleInfo ?? {}
    const payload: ActivityEntitlementPayload = {
      authMode: session.authMode,
      ...present(data),
      ...present({ isController, isVerifier, permissions: ofRole }),
      ...present(data.entitlement),
    }
    if (payload.permissions) permissions.set(id, toTexts(payload.permissions))
    // Without grants it says nothing about rights
    if (payload.moduleCodes || payload.permCodes) takeRights(id, payload, request)
  }

  async function loadRights(id: string) {
    const began = epoch
    const request = ++requests
    const payload = await getMobileEntitlement(id)
      .catch(() => getActivityEntitlement(id))
      .catch(() => null)
    if (!payload || began !== epoch) return null
    takeRights(id, payload, request)
    if (payload.appid) setCurrentActivityAppid(payload.appid, id)
    return payload
  }

  /** Null when they couldn't be loaded: what was known before still holds. */
  function refreshActivityEntitlement(activityId?: string, force = false) {
    const id = normalizeId(activityId) || session.currentActivityId
    if (!id || !session.token) return Promise.resolve(null)
    const known = rights.get(id)
    if (!force && known && Date.now() - known.loadedAt <= RIGHTS_FRESH_MS)
      return Promise.resolve(known.payload)
    const running = rightsRunning.get(id)
    if (!force && running) return running
    const request = loadRights(id).finally(() => {
      if (rightsRunning.get(id) === request) rightsRunning.delete(id)
    })
    rightsRunning.set(id, request)
    return request
  }

  /** What every page of a conference calls first: makes it the current one and loads the user's rights in it. */
  async function ensureActivityEntitlement(activityId?: string, force = false) {
    const id = normalizeId(activityId) || session.currentActivityId
    const entered = id !== session.currentActivityId
    if (entered) setCurrentActivity(id)
    const context =
      entered || !contextLoaded.value ? refreshContext(id, background).catch(() => {}) : undefined
    const answer = await refreshActivityEntitlement(id, force)
    if (!answer) await context // it may know the rights too
    return answer
  }

  // ---------- Questions about rights: answered at once, from what is known ----------

  function getAccessState(page: RoutePath | PageAccessSpec, { scope, activityId }: AccessStateOptions = {}) {
    const ofAccount = scope === 'tenant'
    const spec = typeof page === 'string' ? specOf(page, ofAccount) : page
    return decideAccess(rightsIn(ofAccount ? '' : normalizeId(activityId) || session.currentActivityId), spec)
  }

  const canModule = (moduleCode: ModuleCode, permCode?: PermCode, options?: AccessStateOptions) =>
    getAccessState({ moduleCode, anyPermCodes: permCode && [permCode] }, options).allowed

  const canAnyPerms = (moduleCode: ModuleCode, anyPermCodes: PermCode[], options?: AccessStateOptions) =>
    getAccessState({ moduleCode, anyPermCodes }, options).allowed

  /** Asks for an older permission text, in the current conference. */
  function canPerm(legacyPerm: string): boolean {
    if (session.isSuperAdmin) return true
    const { enforced, activityPermissions } = currentRights.value
    const today = enforced && mapLegacyPermission(legacyPerm)
    if (today) return canModule(today.moduleCode, today.permCode)
    return (
      session.isSystemAdmin ||
      activityPermissions.includes('*') ||
      [...activityPermissions, ...session.sysPermissions].includes(legacyPerm)
    )
  }

  return {
    ...toRefs(session),
    tenantVersion,
    contextLoaded,
    isLoggedIn: computed(() => session.token !== ''),
    activeAccountName: computed(() => {
      const { activeAppid, accounts } = session
      if (activeAppid === 'ALL') return '全部公众号'
      return accounts.find(({ appid }) => appid === activeAppid)?.name || accounts[0]?.name || '当前公众号'
    }),
    /** The tenant that work on the current conference belongs to */
    effectiveActivityAppid: computed(
      () => normalizeAppid(session.activeAppid) || session.currentActivityAppid,
    ),
    hydrate,
    refreshContext,
    applyLoginSuccess,
    ensureAuthenticated,
    logout,
    switchAppid,
    setCurrentActivity,
    setCurrentActivityAppid,
    setServerBaseUrl,

    /** The conference whose rights are known: the current one, or none */
    activityEntitlementId: computed(() =>
      rights.has(session.currentActivityId) ? session.currentActivityId : '',
    ),
    isActivityEnforced: computed(() => currentRights.value.enforced),
    activityHasAccess: computed(() => currentRights.value.hasAccess),
    activityIsAdminAccount: computed(() => currentRights.value.isAdminAccount),
    activityIsAdmin: computed(() => currentRights.value.isAdmin),
    activityIsController: computed(() => currentRights.value.isController),
    activityIsVerifier: computed(() => currentRights.value.isVerifier),
    activityPermissions: computed(() => currentRights.value.activityPermissions),
    invalidateActivityEntitlement,
    syncActivityHubEntitlement,
    refreshActivityEntitlement,
    ensureActivityEntitlement,
    getAccessState,
    canModule,
    canAnyPerms,
    canPerm,
  }
})
