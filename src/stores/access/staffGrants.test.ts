/*
 * Pins down how staff grants are read, built and sent back: stored records become the permissions
 * they allow, chosen permissions become the three lists of a grant, and untouched records are
 * returned without harm to older members. The cases use the real module catalogue, so they also
 * depend on the table behind it.
 */
import { expect, it } from 'vitest'
import { moduleCatalog } from './rights.ts'
import { grantsAsRead, normalizeStaffGrant, permsOfGrants } from './staffGrants.ts'

const menus = [
  {
    menuId: '301',
    name: '签到记录',
    perms: 'activity:activityusersign:list, activity:activityusersign:info',
  },
  {
    menuId: '302',
    name: '签到与餐票',
    perms: 'activity:activityusersign:save,activity:activitymealticket:list',
  },
  { menuId: '305', name: '资讯', perms: 'news:news:list' },
]

it.each([
  ['single permissions', { moduleCodes: ['hotel'], permCodes: ['hotel:order'] }, ['hotel:order']],
  [
    'a whole module, without what is granted only singly',
    { moduleCodes: ['stage_studio', 'seat'] },
    ['seat:manage', 'stage_studio:basic'],
  ],
  ['a permission that this version has never heard of', { permCodes: ['hotel:spa'] }, ['hotel:spa']],
  [
    'older menus',
    { moduleCodes: [], permissionMenuIds: [302, 305] },
    ['onsite_sign:checkin', 'onsite_sign:meal'],
  ],
  ['menus that no permission stands for', { permissionMenuIds: ['305'] }, []],
])('shows what is allowed by %s', (_case, record, codes) => {
  // Order counts: seat comes before stage_studio because the catalogue is walked, not the record's
  // list.
  expect(permsOfGrants(record, { modules: moduleCatalog, menus })).toEqual(codes)
})

it('builds modules and menus from chosen permissions', () => {
  // hotel:spa stays among the permissions but adds no module, as no built-in permission has that
  // code. Menu 302 is included although it also stands for the meal permission, which wasn't
  // chosen: one match is enough.
  expect(normalizeStaffGrant(['onsite_sign:checkin', 'hotel:spa', '', 'onsite_sign:checkin'], menus)).toEqual(
    {
      moduleCodes: ['onsite_sign'],
      permCodes: ['onsite_sign:checkin', 'hotel:spa'],
      permissionMenuIds: ['301', '302'],
    },
  )
  expect(normalizeStaffGrant([], menus).permissionMenuIds).toEqual([])
})

it.each([
  [
    { moduleCodes: ['hotel'], permCodes: [], permissionMenuIds: [301] },
    ['permissionMenuIds', 'moduleCodes', 'permCodes'],
  ],
  [{ moduleCodes: [], permCodes: [], permissionMenuIds: [301, 305] }, ['permissionMenuIds']],
])('sends untouched grants back as they were read: %j', (record, names) => {
  // status stands for a record's other fields, which mustn't be sent back.
  const sent = grantsAsRead({ ...record, status: 1 })
  expect(Object.keys(sent)).toEqual(names)
  expect(record).toMatchObject(sent)
})
