/*
 * Follows a tile from its title and model to a module, from there to an icon in the template's
 * style, and from an icon's address back to the module. File names are written out in one table;
 * later cases build their addresses with defaultTileIconUrl and so rest on that table.
 */
import { expect, it } from 'vitest'
import {
  defaultTileIconUrl,
  demoIconLibrary,
  duotoneIconLibrary,
  iconLibraryFor,
  resolveTileIconUrl,
  template11IconLibrary,
  tileIconBackground,
} from './tileIcons.ts'
import { tileModelOf } from './tileModel.ts'
import { inferTileModuleKey } from './tileModuleKeys.ts'
import { tileBadgeGradients } from './tiles.ts'

// A route in the model beats the title, but aiChat has no module and leaves the choice to the
// title. 会场介绍 is an intro because that pattern stands before the one for venues.
it.each([
  ['见海报', tileModelOf('schedulesIndexModern'), 'schedule'],
  ['会议直播', tileModelOf('aiChat'), 'live'],
  ['嘉宾介绍', '', 'experts'],
  ['参会须知', '', 'notice'],
  ['会场介绍', '', 'intro'],
  ['风采展示', '', 'experts'],
  ['', '', 'intro'],
])('"%s" with the model %s is about %s', (title, model, key) => {
  expect(inferTileModuleKey(title, model)).toBe(key)
})

const hotel = { title: '酒店预订' }
const seats = { title: '', model: tileModelOf('divZuowei') }
// Only the coloured templates heed the theme. A blank one counts as rose, which wears the zhusha
// icons.
it.each([
  [hotel, '72', 'crimson', 'cms-demo-zhusha-icon-liaison.png'],
  [hotel, '72', '', 'cms-demo-zhusha-icon-liaison.png'],
  [hotel, '723', 'graphite', 'cms-demo-slate-icon-liaison.png'],
  [hotel, '72', 'ocean', 'cms-demo-ocean-icon-liaison.png'],
  [seats, '11', 'ocean', 'cms-template-11-icon-roster-v1.svg'],
  [seats, '1', 'ocean', 'cms-white-duotone-seat.png'],
])('%j wears in template %s with the theme "%s" the icon %s', (tile, template, theme, file) => {
  expect(defaultTileIconUrl(tile, template, theme).split('/').pop()).toBe(file)
})

it('finds the same icon in the other style', () => {
  const line = defaultTileIconUrl(seats, '1', '', 'classic')
  const older = 'https://files.example/20240801/9fc522754c0f4bb19cc9b068cfe0a621.png'
  // Both addresses are recognised as the seat icon, so the hotel tile passed along has no say.
  for (const icon of [`${defaultTileIconUrl(seats)}?v=2`, older])
    expect(resolveTileIconUrl(icon, 'classic', hotel)).toBe(line)
  expect(resolveTileIconUrl('https://a.example/b.png', 'duotone')).toBe('https://a.example/b.png')
  expect(resolveTileIconUrl('', 'duotone', seats)).toBe(defaultTileIconUrl(seats))
})

it("offers a template's own icons, else those of its family", () => {
  expect(iconLibraryFor('[{"url":"a.png"},{"name":"b"}]', '1')).toEqual([
    { name: '图标', url: 'a.png', model: '' },
  ])
  // A list without a single address gives an empty library; only an unreadable or empty list falls
  // back to the family's.
  expect(iconLibraryFor('[{"name":"b"}]', '1')).toEqual([])
  expect(iconLibraryFor('[', '1')).toBe(duotoneIconLibrary)
  expect(iconLibraryFor([], '723')).toEqual(demoIconLibrary('rose'))
  expect(iconLibraryFor('[{"url":"a.png"}]', '11')).toBe(template11IconLibrary)
})

it('puts white icons on a colour', () => {
  const white = { mobileIcon: defaultTileIconUrl(hotel) }
  expect(tileIconBackground({ ...white, color: '#DC2626', gradient: ' ' }, 3)).toBe('#DC2626')
  // 'red' is neither a hex colour nor a gradient, so the place decides: 10 % 9 = 1.
  expect(tileIconBackground({ ...white, color: 'red' }, 10)).toBe(tileBadgeGradients[1])
  expect(tileIconBackground({ mobileIcon: 'https://a.example/b.png' })).toBe('#F8FAFC')
  expect(tileIconBackground({ mobileIcon: defaultTileIconUrl(hotel, '72'), gradient: 'x' })).toBe('#F8FAFC')
})
