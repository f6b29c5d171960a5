/*
 * Pins down what a user may open and how rights from different sources are read. For a decision, a
 * payload and an account pass through normalizeEntitlement, decideAccess weighs the snapshot
 * against a page's spec, and the reason or the verdict is compared. The other tests cover the
 * words of a refusal, older names of modules and permissions, and the merging of the server's
 * catalogue into the app's own.
 */
import { expect, it } from 'vitest'
import type { ActivityEntitlementPayload } from '@/services/api/account.ts'
import { findCatalogModule, moduleCatalog, moduleDisplayName } from './rights.ts'
import { decideAccess, isModuleAllowed, normalizeEntitlement } from './decision.ts'
import { mapLegacyPermission } from './legacyPermissions.ts'
import { mergeModuleCatalog } from './mergeCatalog.ts'
import { pageAccessSpecs, platformAccessSpecs, routeAccessSpecs, specOf } from './specs.ts'

/**
 * An account with no rights of its own, so that what a case opens comes from the payload, from its
 * absence or from what the case adds to the account.
 */
const staff = {
  isSuperAdmin: false,
  isSystemAdmin: false,
  identityType: 'STAFF',
  sysPermissions: [] as string[],
  activityPermissions: [],
}
/**
 * ENFORCE stands before the payload's own fields, so a case can name another authMode. Without a
 * payload the && hands on undefined, which makes the snapshot degraded.
 */
const rights = (payload?: ActivityEntitlementPayload, account = {}) =>
  normalizeEntitlement(payload && { authMode: 'ENFORCE', ...payload }, { ...staff, ...account })

const { hotel, vodTraining, hourLog, shuttle, sign, payLog } = pageAccessSpecs
const calendar = routeAccessSpecs['pkg-logistics/hotel/room-calendar']
const multiHall = { anyPermCodes: ['stage_studio:multi_hall' as const] }

// A row holds its title, the payload, the page's spec and the expected reason. An omitted
// isAdminAccount or hasAccess counts as yes and an omitted isAdmin as no, so a row names only what
// it is about.
it.each([
  ['a module brings its ordinary permissions', { moduleCodes: ['hotel'] }, hotel, 'allowed'],
  ['one permission by itself', { permCodes: ['vod_training:manage'] }, vodTraining, 'allowed'],
  ['either module of a page', { moduleCodes: ['live_vod'] }, hourLog, 'allowed'],
  ["another module's permission", { permCodes: ['guest_fee:trip'] }, shuttle, 'allowed'],
  ['all modules', { moduleCodes: ['*'] }, hotel, 'allowed'],
  ['all modules, but a sensitive permission', { moduleCodes: ['*'] }, multiHall, 'activity_perm_denied'],
  [
    'a module of sensitive permissions',
    { moduleCodes: ['vod_training'] },
    vodTraining,
    'activity_perm_denied',
  ],
  [
    'once some are granted one by one, only those count',
    { moduleCodes: ['hotel'], permCodes: ['hotel:order'] },
    calendar,
    'activity_perm_denied',
  ],
  ['no access to the conference', { hasAccess: false, permCodes: ['*'] }, hotel, 'meeting_access_denied'],
  ['no back-office account', { hasAccess: false, isAdminAccount: false }, hotel, 'not_admin'],
  ['its administrator', { isAdmin: true, hasAccess: false }, hotel, 'super_admin'],
  [
    'its administrator, across conferences',
    { isAdmin: true },
    platformAccessSpecs.mall,
    'platform_perm_denied',
  ],
  ['flags as numbers: refused', { isAdminAccount: 0 as never }, hotel, 'not_admin'],
  ['flags as numbers: granted', { isAdmin: 1 as never }, hotel, 'super_admin'],
  ['the mode in small letters', { authMode: ' enforce ' }, sign, 'activity_perm_denied'],
  ['not enforced', { enforced: false }, sign, 'legacy_passthrough'],
  ['a trial run', { authMode: 'SHADOW', enforced: true }, sign, 'shadow_passthrough'],
  ['nothing loaded', undefined, sign, 'degraded_passthrough'],
])('decides: %s', (_case, payload, spec, reason) => {
  const decision = decideAccess(rights(payload), spec)
  expect(decision.reason).toBe(reason)
  // The reason carries the verdict: names that end in "denied", and not_admin, are refusals, so a
  // row needn't state it separately.
  expect(decision.allowed).toBe(!reason.endsWith('denied') && reason !== 'not_admin')
})

it('lets system permissions open what works across conferences', () => {
  // An empty payload is still a payload: the rights are enforced and grant nothing, so only the
  // system permission can open payLog.
  const cashier = rights({}, { sysPermissions: ['price:pricewater:list'] })
  expect(decideAccess(cashier, payLog).allowed).toBe(true)
  expect(decideAccess(cashier, specOf('pkg-finance/pay-log/index', true)).allowed).toBe(true)
  expect(decideAccess(cashier, platformAccessSpecs.mall).allowed).toBe(false)
  // Without a conference its permissive reading must open neither the tenant's money nor new conferences
  expect(decideAccess(rights(), specOf('pkg-finance/pay-log/index', true)).allowed).toBe(false)
  // rights() is degraded, which would pass a page of a conference at once; the refusal shows that
  // the platform check decides earlier.
  expect(decideAccess(rights(), specOf('pkg-activity-setup/activity-form/index', true)).allowed).toBe(false)
})

it('names what is missing', () => {
  const { title, message, moduleCode } = decideAccess(rights({}), calendar)
  expect([title, moduleCode]).toEqual(['暂无本场会议此项权限', 'hotel'])
  expect(message).toContain('「房型与控房日历」')
  // With neither a label nor a permission in the spec, the name comes from the module.
  expect(decideAccess(rights({}), { moduleCode: 'seat' }).message).toContain('「3D会场排座与席位卡」')
})

it('knows modules by older names, but grants nothing by them', () => {
  expect(findCatalogModule('logistics')?.code).toBe('exam_eval')
  // Codes are compared with their case, and an unknown one is shown as it stands.
  expect(findCatalogModule('Hotel')).toBeUndefined()
  expect(moduleDisplayName('unheard')).toBe('unheard')
  // The catalogue finds exam_eval under logistics, yet a grant has to hold today's code.
  expect(isModuleAllowed({ moduleCodes: ['logistics'], permCodes: [] }, 'exam_eval')).toBe(false)
})

it.each([
  ['SYS:user:list', undefined],
  ['sms:aliyun:send', undefined],
  ['activity:activity:list', undefined],
  ['*', undefined],
  ['activity:activity:save', 'core_site:edit'],
  ['Activity:ActivityGuest:ExportPdf', 'guest_fee:export_pdf'],
  ['guest_fee:payout', 'guest_fee:payout'],
  ['place:vodstorage:recycle', 'live_vod:vod'],
  ['place:vodstorage:clouddelete', 'live_vod:cloud_delete'],
  ['place:placeactivitytopicschedule:save', 'core_schedule:agenda'],
  ['hotel:hotelorder:list', 'hotel:order'],
  ['hotel:anything', 'hotel:room_stock'],
])('reads the older permission %s', (text, permCode) => {
  // Texts without a counterpart give no mapping at all, which the ?. turns into a plain undefined
  // to compare.
  expect(mapLegacyPermission(text)?.permCode).toBe(permCode)
})

it("shows the server's catalogue over its own, every module once", () => {
  expect(mergeModuleCatalog('nonsense')).toEqual(moduleCatalog)
  // Null, the unknown code and the second hotel must leave no trace; sms is taken as sms_mail.
  const merged = mergeModuleCatalog([
    null,
    { code: 'unheard' },
    { code: 'hotel', name: '住宿', sort: 0, perms: [] },
    { code: 'hotel', name: '再来一次' },
    { code: 'sms', perms: [{ permCode: 'sms_mail:fax', name: '传真' }] },
  ])
  expect(merged).toHaveLength(moduleCatalog.length)
  // Sort 0 brings hotel to the front, and its empty perms list leaves the app's own permissions in
  // place.
  expect(merged[0]).toMatchObject({ code: 'hotel', name: '住宿', perms: findCatalogModule('hotel')!.perms })
  // A list with entries replaces the app's own, and a missing sensitive flag reads as false.
  expect(merged.find(({ code }) => code === 'sms_mail')!.perms).toEqual([
    { code: 'sms_mail:fax', moduleCode: 'sms_mail', name: '传真', sensitive: false },
  ])
})
