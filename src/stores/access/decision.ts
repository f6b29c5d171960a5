/*
 * Decides whether a user may open a page, and words the refusal. normalizeEntitlement folds the
 * server's payload and the account into one snapshot; decideAccess then runs its checks in a fixed
 * order against the page's spec, and the first that applies settles the reason. The checks of
 * modules and permissions need only the granted codes, and ask the catalogue what is sensitive.
 * Nothing is kept between calls.
 */
import type { ActivityEntitlementPayload } from '@/services/api/account.ts'
import { isOne } from '@/services/format/record.ts'
import {
  findCatalogModule,
  findCatalogPerm,
  moduleDisplayName,
  type ModuleCode,
  type PermCatalogEntry,
} from './rights.ts'
import type { PageAccessSpec } from './specs.ts'

/** Only in ENFORCE do the rights in a conference decide; in the other modes its pages are open. */
type AuthMode = 'LEGACY' | 'SHADOW' | 'ENFORCE'

/**
 * Anything absent or unknown becomes LEGACY, which is an open mode; ' enforce ' still becomes
 * ENFORCE.
 */
export function normalizeAuthMode(value: unknown): AuthMode {
  const mode = String(value ?? '')
    .trim()
    .toUpperCase()
  return mode === 'ENFORCE' || mode === 'SHADOW' ? mode : 'LEGACY'
}

/** What the account brings into every conference. */
interface AccountRights {
  isSuperAdmin: boolean
  isSystemAdmin: boolean
  identityType: string
  sysPermissions: string[]
  /** The older permission texts in this conference */
  activityPermissions: string[]
}

/** A user's rights in one conference. */
interface EntitlementSnapshot extends Omit<AccountRights, 'identityType'> {
  authMode: AuthMode
  /** The rights in the conference decide */
  enforced: boolean
  /** Nothing has been loaded: pages are open, the backend refuses what it must */
  degraded: boolean
  /** The account may use the back office at all */
  isAdminAccount: boolean
  hasAccess: boolean
  isAdmin: boolean
  isController: boolean
  /** Only verifies tickets */
  isVerifier: boolean
  moduleCodes: string[]
  permCodes: string[]
}

/**
 * Anything but an array gives an empty list, so the includes checks further down need no guard.
 */
export const toTexts = (list: unknown): string[] => (Array.isArray(list) ? list.map(String) : [])

export function normalizeEntitlement(
  payload: ActivityEntitlementPayload | undefined,
  account: AccountRights,
): EntitlementSnapshot {
  const { isSuperAdmin, isSystemAdmin, sysPermissions } = account
  const authMode = normalizeAuthMode(payload?.authMode)
  const permissions = toTexts(payload?.permissions)
  // Either source may say SUPER_ADMIN. That sets isAdmin, but not isSuperAdmin, which is taken
  // from the account alone and is the one that platform pages look at.
  const identities = [payload?.identityType, account.identityType]
  // Missing flags fall differently: isAdminAccount and hasAccess to yes, isAdmin and the other
  // roles to no. Only a literal false in enforced lifts ENFORCE. The payload's permissions replace
  // the account's as soon as there is one.
  return {
    authMode,
    enforced: authMode === 'ENFORCE' && payload?.enforced !== false,
    degraded: !payload,
    isAdminAccount: isOne(payload?.isAdminAccount, 1),
    hasAccess: isOne(payload?.hasAccess, 1),
    isSuperAdmin,
    isSystemAdmin,
    isAdmin: isSuperAdmin || isOne(payload?.isAdmin) || identities.includes('SUPER_ADMIN'),
    isController: isOne(payload?.isController),
    isVerifier: isOne(payload?.isVerifier),
    moduleCodes: toTexts(payload?.moduleCodes),
    permCodes: toTexts(payload?.permCodes),
    sysPermissions,
    activityPermissions: permissions.length ? permissions : account.activityPermissions,
  }
}

type Grants = Pick<EntitlementSnapshot, 'moduleCodes' | 'permCodes'>

export function isModuleAllowed({ moduleCodes, permCodes }: Grants, code: ModuleCode): boolean {
  // The code must be in the catalogue: taking the entry apart throws on an unknown one.
  const { tier, perms } = findCatalogModule(code)!
  if (moduleCodes.includes('*') || permCodes.includes('*')) return true
  if (perms.some((perm) => permCodes.includes(perm.code))) return true
  // An OPT_IN module with nothing but sensitive permissions isn't opened by its own code; it takes
  // one of those permissions, or a star, which has returned above.
  const onlyByPerm = tier === 'OPT_IN' && perms.every((perm) => perm.sensitive)
  return moduleCodes.includes(code) && !onlyByPerm
}

export function isPermAllowed({ moduleCodes, permCodes }: Grants, perm: PermCatalogEntry): boolean {
  const { code, moduleCode, sensitive } = perm
  if (permCodes.includes('*') || permCodes.includes(code)) return true
  // A module brings its ordinary permissions, until some of them are granted one by one
  const withModule = moduleCodes.includes('*') || moduleCodes.includes(moduleCode)
  // With the module hotel and the single permission hotel:order, hotel:room_stock is refused,
  // because hotel:order begins with "hotel:". The colon keeps out modules whose names merely begin
  // alike.
  return withModule && !sensitive && !permCodes.some((granted) => granted.startsWith(`${moduleCode}:`))
}

/** Patterns are whole permissions, or beginnings that end in "*". */
export const matchesPlatformPerms = (held: string[], patterns: string[] = []) =>
  held.includes('*') ||
  patterns.some((pattern) =>
    pattern.endsWith('*')
      ? held.some((perm) => perm.startsWith(pattern.slice(0, -1)))
      : held.includes(pattern),
  )

type LockScope = 'account' | 'activity' | 'platform'

/**
 * The keys are the refusal reasons themselves and feed AccessReason, so deny finds an entry for
 * each reason it accepts.
 */
const denials = {
  not_admin: {
    lockScope: 'account',
    title: '暂无后台管理权限',
    message: () => '当前账号不是有效的后台管理员或授权工作人员，请切换账号后重试。',
  },
  meeting_access_denied: {
    lockScope: 'activity',
    title: '暂无本场会议访问权限',
    message: () => '您当前未被授权访问本场会议工作台，请联系会议主控或租户管理员确认授权。',
  },
  activity_perm_denied: {
    lockScope: 'activity',
    title: '暂无本场会议此项权限',
    message: (name: string) =>
      `当前账号缺少本场会议「${name}」权限，请联系会议主控或管理员在现场工作人员授权中为您开启。`,
  },
  platform_perm_denied: {
    lockScope: 'platform',
    title: '暂无全局经营权限',
    message: (name: string) => `当前账号缺少「${name}」系统权限，请联系平台管理员在角色菜单权限中分配。`,
  },
} as const satisfies Record<
  string,
  { lockScope: LockScope; title: string; message: (name: string) => string }
>

type PassReason =
  'super_admin' | 'allowed' | 'legacy_passthrough' | 'shadow_passthrough' | 'degraded_passthrough'
type AccessReason = PassReason | keyof typeof denials

export interface AccessDecision {
  allowed: boolean
  /** The rights in the conference decided */
  enforced: boolean
  reason: AccessReason
  /** What a refusal is about, and its words */
  lockScope?: LockScope
  title?: string
  message?: string
  moduleCode?: string
}

const pass = (reason: PassReason, enforced = false): AccessDecision => ({ allowed: true, enforced, reason })

function deny(reason: keyof typeof denials, spec: PageAccessSpec): AccessDecision {
  const { lockScope, title, message } = denials[reason]
  // Of several alternatives only the first is named to the user, though any of them would do.
  const perm = findCatalogPerm(spec.anyPermCodes?.[0] ?? '')
  const moduleCode = spec.moduleCode ?? perm?.moduleCode
  const name = spec.label ?? perm?.name ?? (moduleCode ? moduleDisplayName(moduleCode) : '该功能')
  // The refusals about an account or a conference are reached only once decideAccess has found the
  // rights enforced, so true holds for them.
  const enforced = lockScope !== 'platform'
  return { allowed: false, enforced, reason, lockScope, title, message: message(name), moduleCode }
}

export function decideAccess(rights: EntitlementSnapshot, spec: PageAccessSpec): AccessDecision {
  const { isSuperAdmin, isSystemAdmin, enforced } = rights
  const byPlatform = matchesPlatformPerms(rights.sysPermissions, spec.platformPerms)
  // Settled before isAdmin and degraded are looked at: neither a conference's administrator nor a
  // snapshot with nothing loaded may open a platform page by that alone.
  if (spec.platformOnly) {
    if (isSuperAdmin) return pass('super_admin')
    return isSystemAdmin || byPlatform ? pass('allowed') : deny('platform_perm_denied', spec)
  }
  // Stands before hasAccess, so an administrator gets in even where that is false.
  if (rights.isAdmin) return pass('super_admin', enforced)
  // Has to precede the next check: without a payload enforced is false too, and the reason would
  // read legacy_passthrough.
  if (rights.degraded) return pass('degraded_passthrough')
  if (!enforced) return pass(rights.authMode === 'SHADOW' ? 'shadow_passthrough' : 'legacy_passthrough')
  if (!rights.isAdminAccount) return deny('not_admin', spec)
  if (!rights.hasAccess) return deny('meeting_access_denied', spec)
  // A held "*" matches even a spec without patterns. Asking for spec.platformPerms first keeps
  // such an account from opening every conference page.
  return (spec.platformPerms && byPlatform) || isGranted(rights, spec)
    ? pass('allowed', true)
    : deny('activity_perm_denied', spec)
}

function isGranted(rights: Grants, { anyPermCodes, moduleCode }: PageAccessSpec): boolean {
  // Listed permissions take the place of the module check. Each must be in the catalogue, since
  // isPermAllowed takes its entry apart.
  if (anyPermCodes?.length) return anyPermCodes.some((code) => isPermAllowed(rights, findCatalogPerm(code)!))
  // A spec that names neither is open to whoever got past the earlier checks.
  return !moduleCode || isModuleAllowed(rights, moduleCode)
}
