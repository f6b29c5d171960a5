/*
 * Tests the auth store against a simulated backend: whom a stored session belongs to, which tenant
 * and conference are selected, and which rights count. A test signs in, sets the replies by path
 * and then checks the store. A fresh Pinia over the same storage plays a reload or a second
 * window. Replies can be held back to make them arrive out of order, and the clock is simulated,
 * so a test decides how old an answer is.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { relaunch, topPage } from '@/platform/pages.ts'
import { recordPrivacyConsent } from '@/services/privacy.ts'
import { getServerName } from '@/services/request.ts'
import { readSession, removeSession, sessionKeys, writeSession } from '@/services/session.ts'
import { useAuthStore } from './auth.ts'

type Answer = object | Promise<object>
/** What the backend says to paths that hold this text; nothing: no reply */
let backend: Record<string, Answer>
let asked: string[]

async function answer(url: string) {
  // Cuts the address up to /wx/, with mobile/admin/ where it follows, and the query:
  // /wx/mobile/admin/auth/logout?t=1 becomes auth/logout.
  const path = url.replace(/^.*?\/wx\/(mobile\/admin\/)?|\?.*/g, '')
  asked.push(path)
  // The first key contained in the path wins, in order of insertion. entitlement/1001 is also part
  // of activity/entitlement/1001, so the longer key has to be added first where the two should
  // differ.
  const found = Object.entries(backend).find(([part]) => path.includes(part))
  // Fails as fetch does without a network, which is a different case from a reply with an error
  // code.
  if (!found) throw new TypeError('Failed to fetch')
  // The reply is spread last, so a code of 401 in it replaces the 200.
  return Response.json({ code: 200, ...(await found[1]) })
}

/** A reply that is still on its way. */
function later() {
  // The promise runs its executor at once, so send is already the real resolve when it is
  // returned.
  let send = (_reply: object) => {}
  const reply = new Promise<object>((resolve) => (send = resolve))
  return { reply, send }
}

/** The app starts: memory is new, the device's storage isn't. */
function start() {
  // Stores created earlier stay usable, so a test can keep one as a window beside the new one.
  setActivePinia(createPinia())
  return useAuthStore()
}

function signedIn(userId = '7') {
  const auth = start()
  auth.applyLoginSuccess(`token-${userId}`, { userId }, 'wxA')
  return auth
}

/**
 * Called without codes it means enforced rights with nothing granted, which is not the same as no
 * answer at all.
 */
const enforce = (...permCodes: string[]) => ({ authMode: 'ENFORCE', moduleCodes: [], permCodes })
/**
 * Asks the store of the Pinia that was activated last, so after a second start() no longer that of
 * the first window.
 */
const mayCheckIn = () => useAuthStore().getAccessState('pkg-onsite/sign-center/index').allowed

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', answer)
  recordPrivacyConsent()
  backend = { 'auth/': {} }
  asked = []
})
afterEach(async () => {
  // Waiting timers run while fetch is still stubbed, so a request they start can't reach the
  // network. Storage is cleared last, which also removes what they wrote.
  await vi.runOnlyPendingTimersAsync()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  Object.values(sessionKeys).forEach(removeSession)
})

it('survives a reload, also with an unreadable record', () => {
  const auth = signedIn()
  auth.setCurrentActivity(1001, 'wxabcdefghijkl')
  // Broken JSON may cost just its own record: accounts come back empty, the rest is restored.
  writeSession(sessionKeys.accounts, '{"broken')
  expect(start()).toMatchObject({
    isLoggedIn: true,
    user: { userId: '7' },
    accounts: [],
    currentActivityId: '1001',
    currentActivityName: 'wxabcdefghijkl',
    effectiveActivityAppid: 'wxA',
  })
})

it('hands nothing on to another user', async () => {
  const auth = signedIn()
  expect(auth.setServerBaseUrl('b.example')).toBe(false)
  backend = { context: { data: { isSuperAdmin: 1, accounts: [{ appid: 'wxA', name: '甲' }] } } }
  // An address copied from the browser is accepted: spaces, page path and closing slash go, while
  // the bare host above was refused.
  auth.setServerBaseUrl(' https://b.example/#/pages/login/index ')
  await auth.refreshContext()
  auth.setCurrentActivity('1001')

  auth.applyLoginSuccess('again', { userId: '7' })
  expect(auth).toMatchObject({ isSuperAdmin: true, currentActivityId: '1001', activeAppid: 'wxA' })
  // Another id clears rights, accounts, tenant and conference. The server address isn't the user's
  // and stays.
  auth.applyLoginSuccess('other', { userId: '8' })
  expect(auth).toMatchObject({ isSuperAdmin: false, accounts: [], currentActivityId: '', activeAppid: '' })
  expect(readSession(sessionKeys.apiBase)).toBe('https://b.example')
})

it.each([
  ['the same one where the server has taken their session', {}, '1001', 'wxA'],
  ['somebody else where it refused it', { code: 401 }, '', ''],
])('the same id on another server is %s', async (_who, answer, activityId, appid) => {
  const auth = signedIn()
  auth.setCurrentActivity('1001')
  backend = { context: answer }
  auth.setServerBaseUrl('http://b.example')
  // A context given by the new server ties user 7 to it; a 401 doesn't. A rejection is swallowed
  // because the test is about what the next login finds.
  await auth.refreshContext().catch(() => {})
  removeSession(sessionKeys.token)
  // It was http before and is https now: with the same host that counts as the same server.
  start().setServerBaseUrl('https://b.example/') // in a second window
  auth.applyLoginSuccess('again', { userId: '7' })
  expect(auth).toMatchObject({ currentActivityId: activityId, activeAppid: appid })
})

it('keeps out whoever signs in elsewhere with the same id, and changes the address then', () => {
  const [here, there] = ['https://b.example', 'https://thief.example']
  const auth = signedIn()
  auth.setServerBaseUrl(here)
  auth.setCurrentActivity('1001')
  removeSession(sessionKeys.token)
  const other = start()
  other.setServerBaseUrl(there)
  other.applyLoginSuccess('theirs', { userId: '7' })
  // Address and user id now both match those of the first window, so neither tells the sessions
  // apart: what counts is where the session was opened.
  other.setServerBaseUrl(here) // the session of another server moves here
  expect(auth.ensureAuthenticated()).toBe(false)

  const late = signedIn('8')
  late.setCurrentActivity('1001')
  late.applyLoginSuccess('theirs', { userId: '8' }, '', 'thief.example') // asked before the address was changed back
  expect(late.currentActivityId).toBe('')
})

it('gives nothing of a late context to whoever has signed in meanwhile in another window', async () => {
  const auth = signedIn()
  const { reply, send } = later()
  backend = { context: reply }
  const context = auth.refreshContext()
  const other = start()
  other.applyLoginSuccess('theirs', { userId: '8' })
  send({ data: { isSuperAdmin: true } })
  await context
  // Reading storage again gives the check its force: a late context written there would show up
  // now, even if this store's memory had been left alone.
  other.hydrate()
  expect(other).toMatchObject({ isSuperAdmin: false, user: { userId: '8' } })
})

it('finds out whom an older build has let in', async () => {
  function letIn(token: string, server = '') {
    // Writes the records directly instead of through applyLoginSuccess, so whatever else that call
    // does is missing.
    writeSession(sessionKeys.apiBase, server)
    writeSession(sessionKeys.user, '{"userId":"7"}')
    writeSession(sessionKeys.token, token)
  }
  letIn('first')
  const auth = start()
  auth.setCurrentActivity('1001')
  // A new token beside the same user record: the id alone suggests that nothing has changed, until
  // the context names user 8.
  letIn('second')
  backend = { context: { data: { user: { userId: '8' } } } } // the record was somebody else's
  expect(auth.ensureAuthenticated()).toBe(true)
  await auth.refreshContext()
  expect(['7', '8'].filter((userId) => auth.isOwner({ userId }, getServerName()))).toEqual(['8'])

  letIn('third', 'https://b.example')
  expect(auth.ensureAuthenticated()).toBe(false)
})

it('signs out at once, and opens the login page for whoever has no session', async () => {
  const auth = signedIn()
  relaunch('/pages/home/index')
  const { reply, send } = later()
  backend = { context: reply }
  const context = auth.refreshContext()
  auth.logout()
  // Checked before anything is awaited: signing out mustn't wait for the backend.
  expect([auth.isLoggedIn, readSession(sessionKeys.user), topPage.value!.path]).toEqual([
    false,
    '',
    'pages/login/index',
  ])
  expect(asked).toContain('auth/logout')
  send({ data: { isSuperAdmin: true } })
  await context
  expect(auth.isSuperAdmin).toBe(false)

  relaunch('/pages/home/index')
  expect(auth.ensureAuthenticated()).toBe(false)
  expect(topPage.value!.path).toBe('pages/login/index')
})

it.each([
  ["takes the server's tenant when the user can't switch", false, 'wxB', ''],
  ['keeps the selected one otherwise, also where it is not among the accounts', true, 'wxA', '1001'],
])('%s', async (_case, canSwitchAccount, activeAppid, currentActivityId) => {
  const auth = signedIn()
  auth.setCurrentActivity('1001')
  const before = auth.tenantVersion
  // The replies differ in canSwitchAccount alone. Where it is false, the tenant moves from wxA to
  // wxB, conference 1001 is dropped with it and tenantVersion grows by one.
  backend = { context: { data: { canSwitchAccount, accounts: [{ appid: 'wxB' }], activeAppid: 'wxB' } } }
  await auth.refreshContext()
  expect(auth).toMatchObject({ activeAppid, currentActivityId })
  expect(auth.tenantVersion - before).toBe(canSwitchAccount ? 0 : 1)
})

it('keeps what the context has nothing for', async () => {
  const auth = signedIn()
  const known = {
    user: { userId: '7' },
    accounts: [{ appid: 'wxA', name: '甲' }],
    sysPermissions: ['mall:list'],
  }
  backend = { context: { data: known } }
  await auth.refreshContext()
  // null means that there is nothing to say, not that the value is empty.
  backend = { context: { data: { user: null, accounts: null, sysPermissions: null } } }
  await auth.refreshContext()
  expect(auth).toMatchObject(known)
})

it('keeps tenant and conference apart from those of other windows', () => {
  const auth = signedIn()
  auth.setCurrentActivity('1001')
  auth.switchAppid('wxB')
  // Plays another window writing to the shared storage. hydrate must still prefer this window's
  // choice, including the conference that the switch has emptied.
  localStorage.setItem(sessionKeys.appid, 'wxA')
  localStorage.setItem(sessionKeys.currentActivity, '{"id":"1002"}')
  auth.hydrate()
  expect(auth).toMatchObject({ activeAppid: 'wxB', currentActivityId: '' })
})

it('gives a late tenant only to the conference that it belongs to', () => {
  const auth = signedIn()
  // ALL names no single tenant, so the effective one has to come from the conference.
  auth.switchAppid('ALL')
  auth.setCurrentActivity('1001')
  auth.setCurrentActivityAppid('wxB', '1001')
  expect(auth.effectiveActivityAppid).toBe('wxB')
  auth.setCurrentActivity('1002')
  auth.setCurrentActivityAppid('wxB', '1001')
  expect(auth.effectiveActivityAppid).toBe('')
  auth.syncActivityHubEntitlement('1001', { ...enforce(), appid: 'wxB' })
  auth.setCurrentActivity('1001')
  expect(auth.effectiveActivityAppid).toBe('wxB')
})

it('asks once for pages that open together, and again after half a minute', async () => {
  const auth = signedIn()
  backend['entitlement/1001'] = enforce('onsite_sign:checkin')
  const count = () => asked.filter((path) => path.includes('entitlement')).length
  await Promise.all([auth.ensureActivityEntitlement('1001'), auth.ensureActivityEntitlement('1001')])
  vi.advanceTimersByTime(20_000)
  await auth.ensureActivityEntitlement('1001')
  expect([count(), mayCheckIn()]).toEqual([1, true])
  // 20 and 11 seconds make 31 since the answer, just past the half minute.
  vi.advanceTimersByTime(11_000) // using them hasn't made them younger
  await auth.ensureActivityEntitlement('1001')
  expect(count()).toBe(2)
  await auth.ensureActivityEntitlement('1001', true)
  expect(count()).toBe(3)
  // The answer now seems to come from the future. A negative age must count as stale, or the
  // answer would be kept for over an hour.
  vi.setSystemTime(Date.now() - 3_600_000) // the network sets a fast clock right
  await auth.ensureActivityEntitlement('1001')
  expect(count()).toBe(4)
})

it('keeps what is known when asking again fails; pages open where nothing ever was', async () => {
  const auth = signedIn()
  expect(await auth.ensureActivityEntitlement('1001')).toBeNull()
  expect(mayCheckIn()).toBe(true)
  // Has to be added before the shorter key, which would otherwise answer this path with 404 too.
  backend['activity/entitlement/1001'] = enforce() // the older path, where the other is unknown
  backend['entitlement/1001'] = { code: 404 }
  await auth.ensureActivityEntitlement('1001')
  expect(mayCheckIn()).toBe(false)
  // From here on nothing replies: the failed load returns null, yet the empty list read for 1001
  // still refuses, while 1002, for which nothing was ever read, opens.
  backend = {}
  expect(await auth.refreshActivityEntitlement('1001', true)).toBeNull()
  auth.setCurrentActivity('1002')
  expect(mayCheckIn()).toBe(true)
  auth.setCurrentActivity('1001')
  expect(mayCheckIn()).toBe(false)
})

it('never lets an older answer replace a newer one, nor one from another tenant count', async () => {
  const auth = signedIn()
  const [first, second, third] = [later(), later(), later()]
  backend = { entitlement: first.reply }
  const loads = [auth.refreshActivityEntitlement('1001')]
  auth.setCurrentActivity('1001')
  // Lets the first request go out and pick up its held reply before the backend is changed.
  await vi.advanceTimersByTimeAsync(0)
  backend = { entitlement: second.reply }
  loads.push(auth.refreshActivityEntitlement('1001', true))
  second.send(enforce('onsite_sign:checkin'))
  await loads[1]
  first.send(enforce())
  await loads[0]
  expect(mayCheckIn()).toBe(true)

  backend = { entitlement: third.reply }
  loads.push(auth.refreshActivityEntitlement('1001', true))
  // The third answer was asked for under wxA, so after the switch it is dropped: the load gives
  // null and no entitlement is recorded.
  auth.switchAppid('wxB')
  third.send(enforce())
  expect(await loads[2]).toBeNull()
  expect(auth.activityEntitlementId).toBe('')
})

it('takes rights from the hub only where it speaks of them', async () => {
  const auth = signedIn()
  auth.setCurrentActivity('1001')
  auth.syncActivityHubEntitlement('1001', { entitlement: enforce('onsite_sign:checkin') })
  auth.syncActivityHubEntitlement('1001', {
    authMode: 'ENFORCE',
    roleInfo: { permissions: ['cms:cms:list'] },
  })
  expect(auth).toMatchObject({ isActivityEnforced: true, activityPermissions: ['cms:cms:list'] })
  // Says that rights are enforced but not which. Lists already known must stay, so checking in
  // remains allowed, while an explicit hasAccess of false is taken over.
  const withoutLists = { authMode: 'ENFORCE', enforced: true }
  auth.syncActivityHubEntitlement('1001', { entitlement: withoutLists })
  expect(mayCheckIn()).toBe(true)
  auth.syncActivityHubEntitlement('1001', { entitlement: { ...withoutLists, hasAccess: false } })
  expect(auth.activityHasAccess).toBe(false)

  // Whoever has no grants may come without the lists: so it is until they are named
  auth.setCurrentActivity('1002')
  backend['entitlement/1002'] = enforce('onsite_sign:checkin')
  const named = auth.refreshActivityEntitlement('1002')
  // Comes in while the request for 1002 is still on its way. With no lists known yet, nothing
  // counts as granted until that request brings onsite_sign:checkin.
  auth.syncActivityHubEntitlement('1002', { entitlement: withoutLists })
  expect(auth).toMatchObject({ isActivityEnforced: true, activityHasAccess: true })
  expect(mayCheckIn()).toBe(false)
  await named
  expect(mayCheckIn()).toBe(true)
})

it('answers older permission texts by the rights of today where these count', () => {
  const auth = signedIn()
  auth.setCurrentActivity('1001')
  const both = () => [auth.canPerm('activity:activityrole:update'), auth.canPerm('hotel:hotel:list')]
  // Nothing is enforced yet, so the texts count literally: the one that was sent passes, the other
  // doesn't.
  auth.syncActivityHubEntitlement('1001', { permissions: ['hotel:hotel:list'] })
  expect(both()).toEqual([false, true])
  // Now core_ops:staff answers for activity:activityrole:update, and the hotel text sent before no
  // longer helps.
  auth.syncActivityHubEntitlement('1001', enforce('core_ops:staff'))
  expect(both()).toEqual([true, false])
  expect(auth.canModule('core_ops')).toBe(true)
  expect(auth.canAnyPerms('hotel', ['hotel:order', 'hotel:assign'])).toBe(false)
})
