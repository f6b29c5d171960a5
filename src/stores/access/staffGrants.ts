import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import { findCatalogPerm, type ModuleCatalogEntry } from './rights.ts'
import { isPermAllowed, toTexts } from './decision.ts'
import { mapLegacyPermission } from './legacyPermissions.ts'

/** A menu by which rights were given before there were modules: its older permission texts stand between commas. */
export interface GrantMenuItem {
  menuId: string
  name: string
  perms: string
}

/** What can be granted at a conference: modules with their permissions, and the menus of before. */
export interface GrantTree {
  modules: readonly ModuleCatalogEntry[]
  menus: readonly GrantMenuItem[]
}

const distinct = (texts: readonly string[]) => [...new Set(texts.filter(Boolean))]

const permsOfMenu = ({ perms }: GrantMenuItem) =>
  perms.split(',').flatMap((text) => mapLegacyPermission(text)?.permCode ?? [])

/** The permissions that older menus stand for. */
export const permsFromMenuIds = (menuIds: readonly string[], menus: readonly GrantMenuItem[]): string[] =>
  distinct(menus.filter(({ menuId }) => menuIds.includes(menuId)).flatMap(permsOfMenu))

export const modulesOfPerms = (permCodes: readonly string[]) =>
  distinct(permCodes.map((code) => findCatalogPerm(code)?.moduleCode ?? ''))

/** The three lists of a member's grants, built from single permissions: only for grants that somebody has chosen. */
export function normalizeStaffGrant(codes: readonly string[], menus: readonly GrantMenuItem[]) {
  const permCodes = distinct(codes)
  const derived = menus.filter((menu) => permsOfMenu(menu).some((code) => permCodes.includes(code)))
  return {
    moduleCodes: modulesOfPerms(permCodes),
    permCodes,
    permissionMenuIds: distinct(derived.map(({ menuId }) => menuId)),
  }
}

/**
 * Grants that nobody touched go back as they were read. Two empty lists of codes are left out: they would take away
 * what the menus of an older member grant.
 */
export function grantsAsRead({ moduleCodes, permCodes, permissionMenuIds }: Row) {
  const hasCodes = [moduleCodes, permCodes].some((list) => toTexts(list).length > 0)
  return { permissionMenuIds, ...(hasCodes && { moduleCodes, permCodes }) }
}

/** What a member may do by these grants, permission by permission. */
export function permsOfGrants(record: Row, { modules, menus }: GrantTree): string[] {
  const grants = { moduleCodes: toTexts(record.moduleCodes), permCodes: toTexts(record.permCodes) }
  const allowed = modules.flatMap(({ perms }) => perms.filter((perm) => isPermAllowed(grants, perm)))
  const codes = distinct([...grants.permCodes, ...allowed.map(({ code }) => code)]).filter(
    (code) => code !== '*',
  )
  return codes.length ? codes : permsFromMenuIds(toTexts(record.permissionMenuIds).map(normalizeId), menus)
}
