/*
 * Follows a staff member from the roster row to the bodies that are sent back. Name, place and
 * grant texts are read off the row, while the edit and status bodies are built from a record laid
 * over one shared entry. Most of the care goes to grants: untouched ones return as they were read,
 * changed ones are built anew.
 */
import { expect, it } from 'vitest'
import { moduleCatalog } from '@/stores/access/rights.ts'
import {
  staffDisplayName,
  staffEditBody,
  staffGrantSummary,
  staffRecordOf,
  staffShownPlace,
  staffStatusBody,
  toStaffEditForm,
  toStaffMember,
} from './staffMembers.ts'

// The same `workPlace` is a name beside the account 13900000005 but a place beside `canteen`.
// Texts that tell an entrance or a job stay places.
it.each([
  [{ staffName: ' ', realName: '孟川', nickName: '川', workPlace: '控台' }, '孟川', '控台'],
  [{ username: '13900000005', workPlace: '李青禾' }, '李青禾', ''],
  [{ username: '13900000006', workPlace: 'A厅入口' }, '13900000006', 'A厅入口'],
  [{ username: '13900000007', workPlace: '劳务专员', roleTitle: '劳务专员' }, '13900000007', '劳务专员'],
  [{ userName: '13900000008', workPlace: '现场技术' }, '13900000008', '现场技术'],
  [{ username: 'canteen', workPlace: '李青禾' }, 'canteen', '李青禾'],
  [{ userId: 1234567 }, '工作人员 #4567', ''],
])('finds the name in %j', (row, name, place) => {
  const member = toStaffMember(row)
  expect([staffDisplayName(member), staffShownPlace(member)]).toEqual([name, place])
})

// The first row names no modules, so they are counted from its permissions: two of `hotel` and one
// of `seat` make 2.
it.each([
  [{ permCodes: ['hotel:order', 'hotel:assign', 'seat:manage'] }, '2 板块 · 3 权限'],
  [{ moduleCodes: ['hotel'], permCodes: [] }, '1 板块授权'],
  [{ permissionMenuIds: [301, 305] }, '2 项模块权限'],
  [{ moduleCodes: null }, ''],
])('sums up the grants of %j', (row, text) => {
  expect(staffGrantSummary(toStaffMember(row))).toBe(text)
})

const menus = [
  { menuId: '301', name: '签到流水', perms: 'activity:activityusersign:list' },
  { menuId: '302', name: '删除签到记录', perms: 'activity:activityusersign:delete' },
  { menuId: '305', name: '资讯', perms: 'news:news:list' },
]
const tree = { modules: moduleCatalog, menus }
/**
 * Its `core_apply:refund` must not turn up in any body: the case of a record without grants would
 * fail if the entry's were used.
 */
const entry = toStaffMember({ id: 8, userId: 4, status: 0, roleId: 3, permCodes: ['core_apply:refund'] })

/** The record behind the entry, and what a changed form sends for it. */
function edited(record: object, change: object) {
  const sent = staffRecordOf({ data: { ...record } }, entry)!
  return staffEditBody({ ...toStaffEditForm(sent, tree), ...change }, sent, '1001', tree)
}

it.each([
  ['whole modules', { moduleCodes: ['hotel'], permCodes: [], permissionMenuIds: [] }],
  ['older menus', { permissionMenuIds: [301, 305] }],
  ['a menu that stands for nothing today', { permissionMenuIds: ['305'] }],
  ['nothing that the record says', {}],
])('leaves %s as they are while only the post changes', (_case, grants) => {
  // `good: null` is dropped when the record is read, so no `good` is expected here.
  expect(edited({ ...grants, good: null }, { workPlace: ' B厅入口 ' })).toEqual({
    id: '8',
    activityId: '1001',
    userId: '4',
    roleId: 3,
    status: 0,
    roleTitle: '现场技术',
    workPlace: 'B厅入口',
    ...grants,
  })
})

it.each([
  [
    'one more',
    { permCodes: ['onsite_sign:checkin', 'seat:manage'] },
    ['onsite_sign', 'seat'],
    ['301', '302'],
  ],
  ['the last one taken', { permCodes: [] }, [], []],
  ['all dropped', { permCodes: ['onsite_sign:checkin'], cleared: true }, ['onsite_sign'], ['301', '302']],
])('builds changed grants anew: %s', (_case, change, moduleCodes, permissionMenuIds) => {
  // 305 is missing from the expected ids because changed grants come from the codes alone. In the
  // last case `cleared` forces that rebuild, whatever the codes compare to.
  const body = edited({ permissionMenuIds: [301, 305] }, change)
  expect(body).toMatchObject({ moduleCodes, permCodes: change.permCodes, permissionMenuIds })
})

// A post of one's own fills the empty place. A blank post falls back to the label of role 3, and
// that label leaves the place empty.
it('names the place by the post where no place is given', () => {
  expect(edited({}, { roleTitle: '主会场主控' })).toMatchObject({ workPlace: '主会场主控' })
  expect(edited({}, { roleTitle: ' ' })).toMatchObject({ roleTitle: '现场技术', workPlace: '' })
})

it('turns a member on with the grants of now, not with those of the list', () => {
  // Grants stand both inside the role and beside it, and the outer ones win over `old`. The role 5
  // of the reply likewise replaces the entry's 3.
  const reply = { activityRole: { roleId: 5, permCodes: ['old'] }, permCodes: ['seat:manage'] }
  expect(staffStatusBody(staffRecordOf(reply, entry)!, 1, '1001')).toEqual({
    id: '8',
    activityId: '1001',
    userId: '4',
    roleId: 5,
    status: 1,
    workPlace: '',
    permCodes: ['seat:manage'],
  })
  expect(staffRecordOf({}, entry)).toBeUndefined()
})
