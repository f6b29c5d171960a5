/*
 * Runs every module key through `isVisibleByRole` and compares the visible ones as one string. It
 * also checks that tiles and page specs cover the same features, which the types alone don't
 * ensure.
 */
import { expect, it } from 'vitest'
import { pageAccessSpecs } from '@/stores/access/specs.ts'
import { isVisibleByRole, type LegacyRights } from './hubAccess.ts'
import { hubModuleGroups } from './hubTables.ts'

const keys = hubModuleGroups.flatMap(({ tiles }) => tiles.map(({ key }) => key))
/**
 * Starts from a user with no rights and no list, and lays each case's rights over that. The keys
 * keep the order of the tiles, so expected strings must follow it too.
 */
const seen = (rights: Partial<LegacyRights>) =>
  keys
    .filter((key) =>
      isVisibleByRole(key, {
        all: false,
        isVerifierOnly: false,
        permissions: [],
        visibleModules: [],
        ...rights,
      }),
    )
    .join(' ')

const everything = keys.join(' ')

it('has a tile for each feature', () => {
  // The page of `examScore` only leads on
  expect([...keys, 'examScore'].sort()).toEqual(Object.keys(pageAccessSpecs).sort())
})

// With "paper:paper:list" alone, paper matches its pattern, while sign, meal and exception need no
// permission. In the case of permitted money, `activitySettle` is listed but stays hidden, because
// "price:*" isn't among its patterns.
it.each<[string, Partial<LegacyRights>, string]>([
  ['nothing is known of the user', {}, everything],
  ['somebody leads, whatever the server lists', { all: true, visibleModules: ['paper'] }, everything],
  ['everything is permitted', { permissions: ['*'] }, everything],
  ['there are permissions', { permissions: ['paper:paper:list'] }, 'paper sign meal exception'],
  ['the server lists modules', { visibleModules: ['apply'] }, 'apply applyChannels proxyApply'],
  ['listed modules need a permission too', { visibleModules: ['apply'], permissions: ['hotel:x'] }, ''],
  [
    'money is listed, but not permitted',
    { visibleModules: ['guest', 'activitySettle'] },
    'guest activitySettle',
  ],
  [
    'money is listed and permitted',
    { visibleModules: ['activitySettle'], permissions: ['price:finance:list'] },
    'evaluation payLog financeCenter',
  ],
  [
    'a verifier has no permission for badges',
    { isVerifierOnly: true, visibleModules: ['badge', 'sign', 'hotel'], permissions: ['x'] },
    'sign badge',
  ],
])('shows modules: %s', (_case, rights, expected) => {
  expect(seen(rights)).toBe(expected)
})
