/*
 * Reads staff rows for the roster and builds what is sent back when a member is edited or switched
 * on or off. A row becomes a member, from which the name, phone, place and grant texts are
 * derived. For a write, the reply's record is laid over that member and then either opened as a
 * form and turned into an edit body, or turned straight into a status body. Form and edit body
 * need the same record, since grants count as changed only by comparison with it.
 */
import type { ActivityRoleReply } from '@/services/api/staff.ts'
import { normalizeId } from '@/services/format/id.ts'
import { staffRoleLabel } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { nameInWorkPlace } from '@/services/format/staffName.ts'
import { toTexts } from '@/stores/access/decision.ts'
import {
  grantsAsRead,
  modulesOfPerms,
  normalizeStaffGrant,
  permsOfGrants,
  type GrantTree,
} from '@/stores/access/staffGrants.ts'

/** Who works at the conference, as the roster shows them. */
export type StaffMember = ReturnType<typeof toStaffMember>

export const toStaffMember = (row: Row) => ({
  ...textsOf(row, 'staffName', 'realName', 'nickName', 'mobile', 'roleTitle', 'workPlace'),
  ...textsOf(row, 'good', 'bad', 'better'),
  id: normalizeId(row.id),
  userId: normalizeId(row.userId),
  username: textOf(row.username) || textOf(row.userName),
  roleId: toNumberOr(row.roleId, undefined),
  /** 1 may work; every other value is off */
  status: toNumberOr(row.status, undefined),
  moduleCodes: toTexts(row.moduleCodes),
  permCodes: toTexts(row.permCodes),
  menuCount: toTexts(row.permissionMenuIds).length,
})

/**
 * The first text that isn't empty wins. A name found in the work place ranks below the name fields
 * but above the account; the last resort is the end of the user id, so 1234567 gives `#4567`.
 */
export function staffDisplayName(member: StaffMember): string {
  const { staffName, realName, nickName, username, userId } = member
  const name = staffName || realName || nickName || nameInWorkPlace(member) || username
  return name || `工作人员 #${userId.slice(-4)}`
}

/**
 * The account stands in for a missing phone only if it is a mobile number itself; otherwise the
 * result is empty.
 */
export const staffPhone = ({ mobile, username }: StaffMember) =>
  mobile || (isMobile(username) ? username : '')

/**
 * Where the work place has supplied the name, it isn't shown a second time as a place.
 */
export const staffShownPlace = (member: StaffMember) =>
  member.workPlace === staffDisplayName(member) ? '' : member.workPlace

/**
 * Modules named by the row are counted before those derived from its permissions. Menu ids count
 * only where there are neither permissions nor modules.
 */
export function staffGrantSummary({ moduleCodes, permCodes, menuCount }: StaffMember): string {
  const modules = moduleCodes.length || modulesOfPerms(permCodes).length
  if (permCodes.length) return `${modules} 板块 · ${permCodes.length} 权限`
  if (modules) return `${modules} 板块授权`
  return menuCount ? `${menuCount} 项模块权限` : ''
}

// ---------- A member's record, edited ----------

/** As it is now. The roster's entry speaks where the record is silent, but never for its grants: they may be older. */
export function staffRecordOf(reply: ActivityRoleReply, entry: StaffMember): Row | undefined {
  // Without a record the result is undefined, so that nothing gets written from the roster's entry
  // alone.
  const record = reply.activityRole ?? reply.data
  if (!record) return undefined
  const { id, userId, roleId, status, workPlace } = entry
  // A null left in would overwrite the entry's value in the spread below. The two grant fields
  // come after that spread, so that those beside the record win over those inside it.
  const said = Object.entries(record).filter(([, value]) => value !== null && value !== undefined)
  return {
    id,
    userId,
    roleId,
    status,
    workPlace,
    ...Object.fromEntries(said),
    permCodes: reply.permCodes ?? record.permCodes,
    permissionMenuIds: reply.permissionMenuIds ?? record.permissionMenuIds,
  }
}

export interface StaffEditForm {
  roleId: number
  roleTitle: string
  workPlace: string
  permCodes: string[]
  /** All grants were dropped, also those that no permission stands for */
  cleared: boolean
}

export function toStaffEditForm(record: Row, tree: GrantTree): StaffEditForm {
  // A record without a usable role number opens as role 6.
  const roleId = toNumberOr(record.roleId, 6)
  return {
    roleId,
    roleTitle: textOf(record.roleTitle) || staffRoleLabel(roleId),
    workPlace: textOf(record.workPlace),
    permCodes: permsOfGrants(record, tree),
    cleared: false,
  }
}

/** Whether the grants are others than the record's; their order says nothing. */
export function hasNewGrants({ permCodes, cleared }: StaffEditForm, record: Row, tree: GrantTree): boolean {
  // Recomputed from the record, not remembered from when the form opened. Equal size and every
  // code found mean the same set, as long as `permCodes` holds no repeats.
  const before = new Set(toStaffEditForm(record, tree).permCodes)
  return cleared || before.size !== permCodes.length || !permCodes.every((code) => before.has(code))
}

const whoseOf = ({ id, userId }: Row, activityId: string) => ({
  id: normalizeId(id),
  activityId,
  userId: normalizeId(userId),
})

export const staffTitle = ({ roleTitle, roleId }: StaffEditForm) => roleTitle.trim() || staffRoleLabel(roleId)

/**
 * Unchanged grants go back as read, because a rebuild from the codes would lose menu ids that no
 * permission stands for.
 */
export function staffEditBody(form: StaffEditForm, record: Row, activityId: string, tree: GrantTree) {
  const roleTitle = staffTitle(form)
  // The role's standard label isn't a title of one's own, so it doesn't fill an empty work place.
  const ownTitle = roleTitle === staffRoleLabel(form.roleId) ? '' : roleTitle
  // Fields that the record lacks are left out of the body instead of being sent as undefined.
  const reviews = ['good', 'bad', 'better'].filter((name) => name in record)
  return {
    ...whoseOf(record, activityId),
    roleId: form.roleId,
    status: record.status,
    roleTitle,
    workPlace: form.workPlace.trim() || ownTitle,
    ...(hasNewGrants(form, record, tree)
      ? normalizeStaffGrant(form.permCodes, tree.menus)
      : grantsAsRead(record)),
    ...Object.fromEntries(reviews.map((name) => [name, record[name]])),
  }
}

/**
 * Only the status is new. Role, place and grants travel along from the record, so it has to be a
 * current one.
 */
export const staffStatusBody = (record: Row, status: 0 | 1, activityId: string) => ({
  ...whoseOf(record, activityId),
  roleId: record.roleId,
  status,
  workPlace: record.workPlace,
  ...grantsAsRead(record),
})
