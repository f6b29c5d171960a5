/*
 * Sends the requests for signing in and out, for a user's rights and for staff invitations. The
 * ways to sign in, joining by invitation among them, share signIn, which adds the client type and
 * the device id and turns the redirect for a lost session off. A sign-in may take two steps: the
 * first reply can ask for a choice of account, and its ticket then goes into selectAccountLogin.
 */
import { apiPost, p, type At, type Params } from '../request.ts'
import { read } from './options.ts'
import { getDeviceId } from '../session.ts'

/** Sign-in, session and rights. */
const noRedirect = { skipAuthRedirect: true }
/** Asked at every page start: a page isn't kept waiting for its rights */
const rights = { skipAuthRedirect: true, retry: 0, timeout: 8000 }

export interface SessionUser {
  userId: string
  username?: string
  mobile?: string
  appid?: string
}

export interface TenantAccount {
  appid: string
  name?: string
  type?: number
}

/**
 * userId can be a number here, while selectAccountLogin takes a string, so it has to be converted
 * in between.
 */
export interface AccountCandidate {
  userId: string | number
  username?: string
  appid?: string
}

/**
 * Every field is optional because one shape serves both outcomes: a token with its user, or
 * needSelectAccount with candidates and a ticket. Check which one came before using the token.
 */
export interface LoginReply {
  token?: string
  user?: SessionUser
  appid?: string
  needSelectAccount?: boolean
  candidates?: AccountCandidate[]
  selectTicket?: string
}

/** The session belongs to this app on this device. */
const signIn = <Reply = LoginReply>(path: string, data: Params, at: At) =>
  apiPost<Reply>(
    path,
    { ...data, clientType: 'APP_PLUS', deviceId: getDeviceId() },
    undefined,
    noRedirect,
    at,
  )

export const passwordLogin = (data: { username: string; password: string }, at?: At) =>
  signIn('/mobile/admin/auth/passwordLogin', data, at)
export const smsLogin = (data: { mobile: string; code: string }, at?: At) =>
  signIn('/mobile/admin/auth/smsLogin', data, at)
/**
 * Takes the selectTicket of an earlier reply together with the userId of the candidate chosen.
 */
export const selectAccountLogin = (data: { selectTicket: string; selectUserId: string }, at?: At) =>
  signIn('/mobile/admin/auth/selectAccountLogin', data, at)
/**
 * Doesn't go through signIn, so neither client type nor device id is sent.
 */
export const sendSmsCode = (mobile: string, inviteCode = '', at?: At) =>
  apiPost('/mobile/admin/auth/sendSmsCode', { mobile, inviteCode }, undefined, noRedirect, at)
/**
 * Errors are silent too, so a failed logout doesn't disturb a user who is leaving.
 */
export const requestLogout = (at?: At) =>
  apiPost('/mobile/admin/auth/logout', {}, undefined, { silentError: true, skipAuthRedirect: true }, at)

/** A user's rights in one conference, as the backend words them. */
export interface ActivityEntitlementPayload {
  authMode?: string
  enforced?: boolean
  activityId?: string | number
  appid?: string
  identityType?: string
  isAdmin?: boolean
  isAdminAccount?: boolean
  hasAccess?: boolean
  isController?: boolean
  isVerifier?: boolean
  moduleCodes?: string[]
  permCodes?: string[]
  visibleModules?: string[]
  permissions?: string[]
}

export interface AuthContext {
  user?: SessionUser
  isSuperAdmin?: boolean
  isSystemAdmin?: boolean
  canSwitchAccount?: boolean
  sysPermissions?: string[]
  accounts?: TenantAccount[]
  activeAppid?: string
  authMode?: string
  identityType?: string
  catalog?: unknown
  activityContext?: ActivityEntitlementPayload
}

/**
 * Without an activityId this asks for the account's context in general. It doesn't use the
 * `rights` options, so their short timeout and their ban on retries don't apply.
 */
export const getAuthContext = (activityId?: string, at?: At) =>
  read<{ data?: AuthContext }>('/mobile/admin/auth/context', { activityId }, at)
export const getMobileEntitlement = (activityId: string, at?: At) =>
  read<ActivityEntitlementPayload>(p`/mobile/admin/entitlement/${activityId}`, undefined, rights, at)
/** The same question on the older path, asked when the first fails. */
export const getActivityEntitlement = (activityId: string, at?: At) =>
  read<ActivityEntitlementPayload>(p`/activity/entitlement/${activityId}`, undefined, rights, at)

/**
 * Nothing here merges remainingSlots with its older name, so a reader has to look at both.
 */
export interface StaffInvitePreview {
  activityName?: string
  roleTitle?: string
  workPlace?: string
  remainingSlots?: number
  /** The older name of the same number */
  remainingUses?: number
  expireAtMs?: number
  moduleCodes?: string[]
  permCodes?: string[]
}

/**
 * Extends the login reply because joining goes through signIn and can bring a session along with
 * the conference joined.
 */
export interface StaffInviteJoinReply extends LoginReply {
  joinedActivityId?: string | number
  joinedActivityName?: string
}

/**
 * Keeps the usual redirect, unlike preview and join, which have to work for somebody not yet
 * signed in.
 */
export const createStaffInvite = (data: Params, at?: At) =>
  apiPost<{ data?: Params }>('/mobile/admin/auth/staffInvite/create', data, undefined, at)
export const previewStaffInvite = (code: string, at?: At) =>
  read<{ data?: StaffInvitePreview }>('/mobile/admin/auth/staffInvite/preview', { code }, noRedirect, at)
export const joinStaffInvite = (
  data: { code: string; name: string; mobile: string; smsCode: string },
  at?: At,
) => signIn<StaffInviteJoinReply>('/mobile/admin/auth/staffInvite/join', data, at)
