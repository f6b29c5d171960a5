import { cautionPermCodes, type ModuleCatalogEntry, type PermCatalogEntry } from '@/stores/access/rights.ts'
import { normalizeStaffGrant, type GrantMenuItem } from '@/stores/access/staffGrants.ts'

/** How permissions are chosen many at a time. What reaches money or sensitive data is only ever chosen by itself. */
export const isCautionPerm = ({ code, sensitive }: PermCatalogEntry) =>
  sensitive || cautionPermCodes.includes(code)

const codesOf = (perms: readonly PermCatalogEntry[]) => perms.map(({ code }) => code)

export const regularPerms = (modules: readonly ModuleCatalogEntry[]) =>
  codesOf(modules.flatMap(({ perms }) => perms.filter((perm) => !isCautionPerm(perm))))

const onSite = ['onsite_sign:checkin', 'onsite_sign:meal', 'onsite_sign:badge', 'onsite_sign:exception']

/** By `roleId`; a controller gets all that is regular, every other role what is done on site. */
const staffRoleRecommendedPerms: Record<number, readonly string[]> = {
  1: [
    'core_apply:config',
    'core_apply:order',
    'core_apply:invoice_trip',
    ...onSite,
    'hotel:order',
    'hotel:assign',
    'seat:manage',
  ],
  2: [
    'core_schedule:venue',
    'core_schedule:agenda',
    'guest_fee:guest',
    'guest_fee:trip',
    'shuttle:dashboard',
    'hotel:order',
    'hotel:assign',
    'seat:manage',
  ],
  3: [
    'core_schedule:venue',
    'core_schedule:agenda',
    'stage_studio:basic',
    'live_vod:live',
    'live_vod:vod',
    'photo_live:manage',
    'onsite_sign:dashboard',
    'onsite_sign:exception',
  ],
  4: ['exhibitor_biz:exhibitor', 'exhibitor_biz:team', 'core_apply:order'],
}

export function recommendedPerms(roleId: number, modules: readonly ModuleCatalogEntry[]): string[] {
  if (roleId === 0) return regularPerms(modules)
  const known = codesOf(modules.flatMap(({ perms }) => perms))
  return (staffRoleRecommendedPerms[roleId] ?? onSite).filter((code) => known.includes(code))
}

/** All that is regular in the module is chosen; in one that has nothing regular, everything. */
export function isWholeModule(codes: readonly string[], module: ModuleCatalogEntry): boolean {
  const regular = regularPerms([module])
  return (regular.length ? regular : codesOf(module.perms)).every((code) => codes.includes(code))
}

/** Undefined: nothing in it is regular, so each is chosen by itself. */
export function toggleModule(codes: readonly string[], module: ModuleCatalogEntry): string[] | undefined {
  const regular = regularPerms([module])
  if (!regular.length) return undefined
  const others = codes.filter((code) => !regular.includes(code))
  return isWholeModule(codes, module) ? others : [...new Set([...codes, ...regular])]
}

type StaffGrants = ReturnType<typeof normalizeStaffGrant>

/** What a newcomer is given: an empty list isn't sent. */
export const grantsToSend = (
  codes: readonly string[],
  menus: readonly GrantMenuItem[],
): Partial<StaffGrants> =>
  Object.fromEntries(Object.entries(normalizeStaffGrant(codes, menus)).filter(([, list]) => list.length > 0))
