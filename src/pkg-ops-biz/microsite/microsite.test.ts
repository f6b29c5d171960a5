/*
 * Pins down the microsite's pure functions: theme matching, tile search, defaults for absent
 * settings, and the share card. The cases sit close to the rules' borders, so a changed threshold
 * or fallback order shows up here.
 */
import { expect, it } from 'vitest'
import { toTile, treeOf } from '../tiles/tile.ts'
import { matchThemePreset } from './matchTheme.ts'
import { hotelAccessModesOf, isOn, logosOf, shareCardOf, withAiBall } from './siteSettings.ts'
import { searchTiles } from './tileSearch.ts'

// Shade is asked before hue: #808080 is slate although hue 120 alone gives mint. #DC2626 has a
// lightness of about 0.51, too light for zhusha, so its hue makes it rose. "red" isn't a hex
// colour and the hue is absent, so the default of 200 gives ocean.
it.each([
  [225, '#1E3A8A', 'navy'],
  [180, '#174b50', 'qingdai'],
  [10, '#DC2626', 'rose'],
  [0, '#7E2525', 'zhusha'],
  [120, '#808080', 'slate'],
  [30, undefined, 'sunset'],
  [undefined, 'red', 'ocean'],
])('a picture of hue %s and colour %s wears %s', (hue, color, key) => {
  expect(matchThemePreset(hue, color).key).toBe(key)
})

it('finds tiles by name or kind, and a child together with its parent', () => {
  const tiles = [
    { id: 1, title: '交通' },
    { id: 2, title: '议程', model: '{"name":"schedulesIndexModern"}' },
    { id: 3, pid: 1, title: '酒店' },
    { id: 4, pid: 1, title: '班车', url: 'https://Bus.example' },
    { id: 5, pid: 4, title: '时刻表' },
  ]
  const search = (keyword: string) => {
    const { grid, childCount, rows } = searchTiles(treeOf(tiles.map(toTile)), keyword)
    return [
      grid.map(({ id }) => id).join(),
      childCount,
      rows.map(({ tile, depth }) => tile.id + '-' + depth).join(),
    ]
  }
  // The count of 2 covers children of top tiles; tile 5 lies deeper and appears in the rows alone.
  expect(search('')).toEqual(['1,2', 2, '1-0,3-1,4-1,5-2,2-0'])
  expect(search('日程管理')).toEqual(['2', 0, '2-0'])
  // Tile 1 stays in the grid for its child's sake, but the rows hold just the tile that matches.
  expect(search(' bus')).toEqual(['1', 1, '4-1'])
  // A matching parent brings both children into the count, though neither matches itself.
  expect(search('交通')).toEqual(['1', 2, '1-0'])
})

it('reads what a record leaves out', () => {
  expect(isOn({}, 'isShow')).toBe(true)
  expect(isOn({ isShow: '0' }, 'isShow')).toBe(false)
  expect(isOn({}, 'liveNeedApply')).toBe(false)
  // A lone comma yields no logo, so the older list is read.
  expect(logosOf({ logo: '，', logoList: ['a', { url: ' b ' }, {}, null] })).toEqual(['a', 'b'])
  expect(hotelAccessModesOf([{ code: 2, name: '有单即可' }, { value: 'x' }])).toEqual([
    { value: 2, label: '有单即可', desc: '含待付款/对公转账订单' },
  ])
  expect(hotelAccessModesOf([])).toHaveLength(4)
  expect(JSON.parse(withAiBall({ aiFloatConfig: '{"enabled":false,"color":"red"}' }, true))).toEqual({
    enabled: true,
    color: 'red',
  })
  // An array isn't a record, so nothing of it is carried over.
  expect(withAiBall({ aiFloatConfig: '[1]' }, true)).toBe('{"enabled":true}')
})

it('a shared link says what the conference is, unless staff say it better', () => {
  const none = { shareTitle: ' ', shareDesc: '', shareUrl: '' }
  const site = { name: '年会', startTime: '2026-04-17 09:00:00', address: ' 会展路 ', mobileBanner: 'a,b' }
  expect(shareCardOf(site, none)).toEqual({
    title: '年会',
    desc: '时间：2026-04-17 | 地点：会展路',
    picture: 'a',
  })
  // The description holds a backslash and an "n", which have to come out as a real line break.
  expect(shareCardOf({ logo: 'l' }, { ...none, shareDesc: '一\\n二' })).toMatchObject({
    title: '会议微官网',
    desc: '一\n二',
    picture: 'l',
  })
})
