import { computed, reactive } from 'vue'
import type { RoutePath } from '@/platform/routes.ts'
import type { ActivityEntitlementPayload } from '@/services/api/account.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { normalizeAppid } from '@/services/session.ts'
import type { ModuleCode, PermCode } from './access/rights.ts'
import { decideAccess, normalizeEntitlement, toTexts } from './access/decision.ts'
import { mapLegacyPermission } from './access/legacyPermissions.ts'
import { specOf, type PageAccessSpec } from './access/specs.ts'
import type { Session } from './authSession.ts'

const FRESH_MS = 30_000

/** What the hub and the session's context say about a conference. */
export interface ActivityHubRights extends ActivityEntitlementPayload {
  entitlement?: ActivityEntitlementPayload | null
  roleInfo?: { isController?: boolean; isVerifierOnly?: boolean; permissions?: string[] } | null
}

interface AccessStateOptions {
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

/** Some servers write null for what they don't name. */
export const present = (record: object | null | undefined) =>
  Object.fromEntries(
    Object.entries(record ?? {}).filter(([, value]) => value !== null && value !== undefined),
  )

/** What is known of the user's rights, and the questions that it answers at once. */
export function createRights(session: Session) {
  const known = reactive(new Map<string, KnownRights>())
  /** Older permission texts, by conference */
  const permissions = reactive(new Map<string, string[]>())

  let requests = 0
  const nextRequest = () => ++requests

  /** An answer never replaces that of a later request. */
  function take(activityId: string, payload: ActivityEntitlementPayload, request: number) {
    if (request > (known.get(activityId)?.request ?? 0))
      known.set(activityId, { payload, request, loadedAt: Date.now() })
  }

  function fresh(activityId: string) {
    const rights = known.get(activityId)
    return rights && Math.abs(Date.now() - rights.loadedAt) <= FRESH_MS ? rights.payload : undefined
  }

  const appidOf = (activityId: string) => normalizeAppid(known.get(activityId)?.payload.appid)

  /** They hold until the next answer, but no longer spare the question. */
  function outdate(activityId: string) {
    for (const [id, rights] of known)
      if (!activityId || id === activityId) known.set(id, { ...rights, request: nextRequest(), loadedAt: 0 })
  }

  function forget() {
    known.clear()
    permissions.clear()
  }

  function syncActivityHubEntitlement(activityId: string, data: ActivityHubRights, request = nextRequest()) {
    const id = normalizeId(activityId)
    if (!id) return
    const role = data.roleInfo
    const payload: ActivityEntitlementPayload = {
      authMode: session.authMode,
      ...present(data),
      ...present({
        isController: role?.isController,
        isVerifier: role?.isVerifierOnly,
        permissions: role?.permissions,
      }),
      ...present(data.entitlement),
    }
    if (payload.permissions) permissions.set(id, toTexts(payload.permissions))
    const { enforced, hasAccess, moduleCodes, permCodes } = payload
    if (moduleCodes || permCodes || !isOne(hasAccess, 1)) take(id, payload, request)
    // The lists may be missing where somebody has no grants, but also where another reply names them: that one counts
    else if (enforced !== undefined && !known.has(id)) known.set(id, { payload, request: 0, loadedAt: 0 })
  }

  const rightsIn = (activityId: string) =>
    normalizeEntitlement(known.get(activityId)?.payload, {
      ...session,
      activityPermissions: permissions.get(activityId) ?? [],
    })
  const current = computed(() => rightsIn(session.currentActivityId))

  function getAccessState(page: RoutePath | PageAccessSpec, { scope, activityId }: AccessStateOptions = {}) {
    const ofAccount = scope === 'tenant'
    const spec = typeof page === 'string' ? specOf(page, ofAccount) : page
    const id = ofAccount ? '' : normalizeId(activityId) || session.currentActivityId
    return decideAccess(rightsIn(id), spec)
  }

  const canAnyPerms = (moduleCode: ModuleCode, anyPermCodes: PermCode[], options?: AccessStateOptions) =>
    getAccessState({ moduleCode, anyPermCodes }, options).allowed

  /** Without a permission: the module as a whole. */
  const canModule = (moduleCode: ModuleCode, permCode?: PermCode, options?: AccessStateOptions) =>
    canAnyPerms(moduleCode, permCode ? [permCode] : [], options)

  /** Asks for an older permission text, in the current conference. */
  function canPerm(legacyPerm: string): boolean {
    if (session.isSuperAdmin) return true
    const { enforced, activityPermissions } = current.value
    const today = enforced && mapLegacyPermission(legacyPerm)
    if (today) return canModule(today.moduleCode, today.permCode)
    return (
      session.isSystemAdmin ||
      activityPermissions.includes('*') ||
      activityPermissions.includes(legacyPerm) ||
      session.sysPermissions.includes(legacyPerm)
    )
  }

  return {
    nextRequest,
    take,
    fresh,
    appidOf,
    outdate,
    forget,
    /** The store's own part, in the current conference */
    offered: {
      /** The conference whose rights are known: the current one, or none */
      activityEntitlementId: computed(() =>
        known.has(session.currentActivityId) ? session.currentActivityId : '',
      ),
      isActivityEnforced: computed(() => current.value.enforced),
      activityHasAccess: computed(() => current.value.hasAccess),
      activityIsAdminAccount: computed(() => current.value.isAdminAccount),
      activityIsAdmin: computed(() => current.value.isAdmin),
      activityIsController: computed(() => current.value.isController),
      activityIsVerifier: computed(() => current.value.isVerifier),
      activityPermissions: computed(() => current.value.activityPermissions),
      /** The tenant that a conference belongs to, as the reply with its rights names it */
      appidOf,
      syncActivityHubEntitlement,
      getAccessState,
      canModule,
      canAnyPerms,
      canPerm,
    },
  }
}
