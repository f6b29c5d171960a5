/*
 * Keeps the sessions of the sandbox and answers who is calling and what they may do. Each way of
 * signing in first finds the matching users; one match gets a token at once, while several get a
 * ticket that `selectAccountLogin` exchanges for a token. The token leads to a user id in
 * `sessions`, and `userOf` reads the current user from it on each call, so rights changed by a
 * switch hold for sessions that already exist.
 */
import { guard, on, records, Refusal, switches, type Call } from './core.ts'
import { activities, HAIJIA, PASSWORD, SMS_CODE, tenants, users, YUNSHAN, type User } from './world.ts'

/** Sign-in, session and rights. */
const sessions = records(() => new Map<string, number>())
/**
 * Counts up with each sign-in, so that two tokens differ whatever their random part is.
 */
let lastToken = 0

/**
 * A token without a session falls back to the first user, so callers get a user and needn't check
 * for undefined.
 */
export const userOf = ({ token }: Pick<Call, 'token'>): User =>
  users.value.find((user) => user.userId === sessions.value.get(token)) ?? users.value[0]!

guard((token) => sessions.value.has(token))

/**
 * The part of a user that clients get to see as such; rights are answered separately.
 */
const profile = ({ userId, username, mobile, appid }: User) => ({ userId, username, mobile, appid })

export function signIn(user: User) {
  const token = `demo-${++lastToken}-${Math.random().toString(36).slice(2, 18)}`
  // Keyed by token, not by user: one user can have several sessions, and signing out ends just
  // one.
  sessions.value.set(token, user.userId)
  return { token, user: profile(user), appid: user.appid }
}

/** One account signs in, several are offered for choice. */
function signInAs(found: User[], failure: string) {
  if (!found.length) throw new Refusal(failure)
  if (found.length === 1) return signIn(found[0]!)
  // Users 3 and 5 give the ticket "3-5", which the choice of account splits again.
  const selectTicket = found.map((user) => user.userId).join('-')
  return { needSelectAccount: true, candidates: found.map(profile), selectTicket }
}

const open = { open: true }
const auth = '/mobile/admin/auth'

on(
  `POST ${auth}/passwordLogin`,
  ({ body }) => {
    // One mobile number may belong to several users, and this is how a choice of accounts comes
    // about.
    const found = users.value.filter((user) => [user.username, user.mobile].includes(body.username))
    // A wrong password counts as nobody found, so it gets the same message as an unknown name.
    return signInAs(body.password === PASSWORD ? found : [], '账号或密码错误')
  },
  open,
)
on(
  `POST ${auth}/smsLogin`,
  ({ body }) => {
    const found = users.value.filter((user) => user.mobile === body.mobile)
    return signInAs(body.code === SMS_CODE || body.smsCode === SMS_CODE ? found : [], '验证码错误')
  },
  open,
)
on(
  `POST ${auth}/selectAccountLogin`,
  ({ body }) => {
    const offered = String(body.selectTicket).split('-')
    const user = users.value.find((one) => String(one.userId) === String(body.selectUserId))
    // The chosen user must exist and be among those the ticket offered.
    if (!user || !offered.includes(String(user.userId))) throw new Refusal('账号选择已失效，请重新登录')
    return signIn(user)
  },
  open,
)
on(`POST ${auth}/sendSmsCode`, () => ({}), open)
on(`POST ${auth}/logout`, ({ token }) => void sessions.value.delete(token), open)

export function entitlementOf(user: User, activityId: string) {
  const activity = activities.value.find(({ id }) => id === activityId)
  // A super admin gets in even where `noAccess` lists the conference.
  const hasAccess = user.isSuperAdmin || !user.noAccess.includes(activityId)
  return {
    authMode: user.authMode,
    enforced: user.authMode === 'ENFORCE',
    activityId,
    appid: activity?.appid ?? '',
    identityType: user.identityType,
    isAdmin: user.isSuperAdmin,
    isAdminAccount: true,
    hasAccess,
    isController: false,
    isVerifier: user.isVerifier,
    moduleCodes: hasAccess ? user.moduleCodes : [],
    permCodes: hasAccess ? user.permCodes : [],
    visibleModules: [],
    permissions: user.permissions,
  }
}

on(`GET ${auth}/context`, (call) => {
  const user = userOf(call)
  const { activityId } = call.query
  // Without a conference in the query, the answer has no `activityContext` at all.
  const entitlement = activityId ? entitlementOf(user, activityId) : undefined
  return {
    data: {
      user: profile(user),
      isSuperAdmin: user.isSuperAdmin,
      isSystemAdmin: false,
      canSwitchAccount: user.appids.length > 1,
      sysPermissions: user.sysPermissions,
      accounts: tenants
        .filter(({ appid }) => user.appids.includes(appid))
        .map(({ appid, name, type }) => ({ appid, name, type })),
      activeAppid: user.appids.includes(call.appid) ? call.appid : user.appid,
      authMode: user.authMode,
      identityType: user.identityType,
      catalog: [],
      ...(entitlement && { activityContext: entitlement }),
    },
  }
})
for (const path of ['/mobile/admin/entitlement/:id', '/activity/entitlement/:id']) {
  on(`GET ${path}`, (call, id) => entitlementOf(userOf(call), id!))
}

/** Only through the aggregator, or only directly */
const paysBy: Record<string, object> = {
  [YUNSHAN]: { hasWxPay: true },
  [HAIJIA]: { hasWxPay: false, fuiouWxEnabled: 1, fuiouAliEnabled: 1 },
}
// An unknown appid finds neither tenant nor means of payment; spreading undefined adds nothing, so
// `data` is then empty.
on('GET /manage/wxAccount/publicMeta/:appid', (_call, appid) => ({
  data: { ...tenants.find((tenant) => tenant.appid === appid), ...paysBy[appid!] },
}))

/** `{ username, moduleCodes, permCodes, … }` */
switches.rights = ({ username, ...rights }: Partial<User>) =>
  void Object.assign(users.value.find((user) => user.username === username) ?? {}, rights)
/** Every session, or that of one token */
switches.expire = ({ token }: { token?: string }) =>
  void (token ? sessions.value.delete(token) : sessions.value.clear())
