import { defineStore } from 'pinia'
import { computed, reactive, ref, toRefs } from 'vue'
import { askForSignIn, relaunch } from '@/platform/pages.ts'
import { LOGIN } from '@/platform/routes.ts'
import {
  getActivityEntitlement,
  getAuthContext,
  getMobileEntitlement,
  requestLogout,
  type ActivityEntitlementPayload,
  type AuthContext,
  type SessionUser,
} from '@/services/api/account.ts'
import { normalizeId } from '@/services/format/id.ts'
import { parseHttpUrl } from '@/services/format/url.ts'
import { isPrivacyAgreed } from '@/services/privacy.ts'
import { getApiBase, getServerName, type ApiError } from '@/services/request.ts'
import { getToken, normalizeAppid } from '@/services/session.ts'
import { createRights, present } from './authRights.ts'
import { clearStoredSession, readStoredSession, writeStoredSession } from './authSession.ts'
import { createWindowOwner } from './windowOwner.ts'

/** One request a key at a time: whoever asks meanwhile gets the same answer. */
function share<T>(running: Map<string, Promise<T>>, key: string, ask: () => Promise<T>) {
  const request = ask().finally(() => {
    if (running.get(key) === request) running.delete(key)
  })
  running.set(key, request)
  return request
}

/** Who is signed in, in which tenant and conference, and what they may do there. */
export const useAuthStore = defineStore('auth', () => {
  const owner = createWindowOwner()
  const session = reactive(readStoredSession())
  const rights = createRights(session)
  const contextLoaded = ref(false)
  /** Rises when another tenant is selected: pages watch it and load again */
  const tenantVersion = ref(0)

  /** Rises with every sign-in, sign-out and change of tenant: replies from before it are dropped */
  let epoch = 0
  /** The same holds where somebody has signed in or out in another window */
  const isTimely = (began: number) => began === epoch && session.token === getToken()
  const contextsRunning = new Map<string, Promise<void>>()
  const rightsRunning = new Map<string, Promise<ActivityEntitlementPayload | null>>()

  function beginEpoch() {
    epoch++
    contextsRunning.clear()
    rightsRunning.clear()
    rights.forget()
  }

  /** The device holds the truth: the request layer reads it too, and other windows write it. */
  function load() {
    const isOwners = owner.stays()
    const stored = readStoredSession()
    if (stored.token !== session.token) {
      beginEpoch()
      contextLoaded.value = false
    }
    if (stored.activeAppid && stored.activeAppid !== session.activeAppid) tenantVersion.value++
    Object.assign(session, stored)
    return isOwners
  }

  function save(values: Parameters<typeof writeStoredSession>[0]) {
    writeStoredSession(values)
    load()
  }

  // ---------- Sign-in and sign-out ----------

  /** `server`: the one that was asked, since its address may have changed meanwhile */
  function applyLoginSuccess(token: string, user: SessionUser | null, appid = '', server = getServerName()) {
    const isBack = owner.isBack(user, server)
    // All windows share these: somebody else may have signed in elsewhere meanwhile
    const knowsRights = isBack && owner.isLast()
    const tenant = (appid || user?.appid || '').trim()
    const { currentActivityId: id, currentActivityName: name, currentActivityAppid } = session
    const ownActivity = isBack ? { id, name, appid: currentActivityAppid } : {}
    owner.signIn(token, user, server)
    save({
      user: user ?? {},
      appid: tenant || (isBack ? undefined : ''),
      entitlement: {},
      ...(!knowsRights && { accounts: [], flags: {}, currentActivity: ownActivity }), // another one inherits nothing
      token, // last: it makes other windows look
    })
  }

  /** False: the page that asks has closed, for nobody is signed in, or somebody else. */
  function ensureAuthenticated(activityId?: string): boolean {
    const isOwners = load()
    if (!session.token) askForSignIn()
    else if (isOwners) refreshContextWhenNeeded(activityId)
    return isOwners && session.token !== ''
  }

  function logout() {
    requestLogout().catch(() => {}) // has taken the token along
    clearStoredSession()
    load()
    relaunch(`/${LOGIN}`)
  }

  // ---------- The session's context ----------

  function hydrate() {
    load()
    refreshContextWhenNeeded()
  }

  function refreshContextWhenNeeded(activityId = session.currentActivityId) {
    const { activeAppid, accounts } = session
    const named = accounts.some(({ appid, name }) => activeAppid === 'ALL' || (appid === activeAppid && name))
    if (!contextLoaded.value || !named) refreshContext(activityId).catch(() => {})
  }

  function refreshContext(activityId?: string): Promise<void> {
    if (!getToken() || !isPrivacyAgreed()) return Promise.resolve()
    const id = normalizeId(activityId)
    const running = id ? contextsRunning.get(id) : contextsRunning.values().next().value
    return running ?? share(contextsRunning, id, () => loadContext(id))
  }

  async function loadContext(id: string) {
    const began = epoch
    const request = rights.nextRequest()
    const server = getServerName()
    const { data } = await getAuthContext(id || undefined, { retry: 0, timeout: 8000 })
    if (!isTimely(began)) return
    applyContext(present(data), id, request)
    owner.confirm(session.user, server)
  }

  function applyContext(context: AuthContext, id: string, request: number) {
    const { user, accounts, authMode, identityType = session.identityType, activityContext } = context
    const { isSuperAdmin, isSystemAdmin, canSwitchAccount, sysPermissions = session.sysPermissions } = context
    contextLoaded.value = true
    save({
      user,
      accounts,
      flags: { isSuperAdmin, isSystemAdmin, canSwitchAccount, sysPermissions },
      entitlement: authMode && { authMode, identityType },
    })
    const activityId = normalizeId(activityContext?.activityId) || id || session.currentActivityId
    setCurrentActivityAppid(activityContext?.appid, activityId)
    takeServersTenant(context.activeAppid?.trim())
    if (activityContext) rights.offered.syncActivityHubEntitlement(activityId, activityContext, request)
  }

  /** The server's choice holds for users who can't switch, and where none is chosen. */
  function takeServersTenant(appid = '') {
    const { activeAppid, canSwitchAccount, currentActivityAppid } = session
    if (!appid || appid === activeAppid || (canSwitchAccount && activeAppid)) return
    const elsewhere = currentActivityAppid && normalizeAppid(appid) && currentActivityAppid !== appid
    save({ appid, currentActivity: elsewhere ? {} : undefined })
  }

  // ---------- Tenant, conference, server ----------

  /** `appid` may be "ALL". */
  function switchAppid(appid: string) {
    if (appid.trim() === session.activeAppid) return
    beginEpoch()
    save({ appid: appid.trim(), currentActivity: {}, entitlement: {} })
  }

  /** Name and tenant stay when they aren't given, as long as the conference does. */
  function setCurrentActivity(activityId: string | number, name?: string, appid?: string) {
    const id = normalizeId(activityId)
    const { currentActivityId, currentActivityName, currentActivityAppid, activeAppid } = session
    const same = id === currentActivityId
    const known = same ? currentActivityAppid : rights.appidOf(id)
    const tenant = normalizeAppid(appid) || known || normalizeAppid(activeAppid)
    save({ currentActivity: { id, name: name ?? (same ? currentActivityName : ''), appid: tenant } })
  }

  /** Which tenant the conference belongs to; too late when another conference is current by now. */
  function setCurrentActivityAppid(appid: string | undefined, activityId: string) {
    const id = normalizeId(activityId)
    if (id && id === session.currentActivityId && normalizeAppid(appid))
      setCurrentActivity(id, undefined, appid)
  }

  /** Empty: the default server. False: this is no server's address. */
  function setServerBaseUrl(url: string): boolean {
    const { origin, pathname } = parseHttpUrl(url) ?? { origin: '', pathname: '' }
    const isAddress = origin !== '' || !url.trim()
    if (!isAddress) return false
    writeStoredSession({ apiBase: (origin + pathname).replace(/\/+$/, '') })
    session.serverBaseUrl = getApiBase()
    // Whoever is signed in moves along, if the new server takes their session
    contextsRunning.clear()
    contextLoaded.value = false
    refreshContext(session.currentActivityId).catch(() => {})
    return true
  }

  // ---------- Rights in a conference ----------

  async function loadRights(id: string) {
    const began = epoch
    const request = rights.nextRequest()
    const payload = await getMobileEntitlement(id)
      .catch((error: ApiError) => (error.kind === 'transport' ? null : getActivityEntitlement(id)))
      .catch(() => null)
    if (!payload || !isTimely(began)) return null
    rights.take(id, payload, request)
    setCurrentActivityAppid(payload.appid, id)
    return payload
  }

  /** Null when they couldn't be loaded: what was known before still holds. */
  async function refreshActivityEntitlement(activityId?: string, force = false) {
    const id = normalizeId(activityId) || session.currentActivityId
    if (!id || !session.token) return null
    const known = force ? undefined : (rights.fresh(id) ?? rightsRunning.get(id))
    return known ?? share(rightsRunning, id, () => loadRights(id))
  }

  /** The next page start asks again; until then the known rights hold. */
  function invalidateActivityEntitlement(activityId?: string) {
    const id = normalizeId(activityId)
    rights.outdate(id)
    if (id) rightsRunning.delete(id)
    else rightsRunning.clear()
  }

  /** What every page of a conference calls first: makes it the current one and loads the user's rights in it. */
  async function ensureActivityEntitlement(activityId?: string, force = false) {
    const id = normalizeId(activityId) || session.currentActivityId
    const entered = id !== session.currentActivityId
    if (entered) setCurrentActivity(id)
    const isKnown = contextLoaded.value && rights.offered.activityEntitlementId.value === id
    // The context may know the rights, too
    const context = entered || !isKnown ? refreshContext(id).catch(() => {}) : undefined
    const answer = await refreshActivityEntitlement(id, force)
    if (!answer) await context
    return answer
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
    ownerNumber: owner.number,
    ensureAuthenticated,
    refreshContext,
    isOwner: owner.isBack,
    applyLoginSuccess,
    logout,
    switchAppid,
    setCurrentActivity,
    setCurrentActivityAppid,
    setServerBaseUrl,
    ...rights.offered,
    refreshActivityEntitlement,
    invalidateActivityEntitlement,
    ensureActivityEntitlement,
  }
})
