/*
 * Runs the helpers for texts, tiles, colours, seats, signs and invoices on literal input and
 * compares what comes back, so the cases share nothing and can run in any order. Many expected
 * values are fallbacks: null, blank or broken input has to give a usable answer instead of an
 * exception. Storage hosts and invoice options are imported, not written out, so the cases follow
 * when those values change.
 */
import { expect, it } from 'vitest'
import { legacyOssHost, ossBaseUrl, platformOssHost } from '../settings.ts'
import { applyGradientOpacity, cssColorAlpha, cssColorToHex, splitTopLevelCommas } from './css.ts'
import { chooseInvoice, invoiceNatureOptions, invoiceTitleTypeOptions } from './invoiceTitles.ts'
import {
  isVipSlot,
  mergeVenueTheme3dJson,
  parseVenueTheme3d,
  resolveAssignmentMode,
  venueThemePreset,
} from './seats.ts'
import { signChannelLabel } from './signs.ts'
import { canonicalOssUrl, escapeHtmlAttr, forceHttpsOssInText, splitCommaList } from './texts.ts'
import {
  gradientByIndex,
  sortByPaixu,
  templateKind,
  tileBadgeGradients,
  versionDemoIconUrl,
} from './tiles.ts'

it('takes gradients apart', () => {
  // Commas inside brackets don't split. The empty piece in the middle stays, the blank one after
  // the last comma goes. Within linear-gradient(...) all commas are nested, which leaves a single
  // piece.
  const stops = '145deg, rgba(30, 136, 229, 0.4) 0%,, #1e88e5, '
  expect(splitTopLevelCommas(stops)).toEqual(['145deg', 'rgba(30, 136, 229, 0.4) 0%', '', '#1e88e5'])
  expect(splitTopLevelCommas(`linear-gradient(${stops})`)).toHaveLength(1)
  expect(splitTopLevelCommas('')).toEqual([])
})

// An alpha that is absent or unreadable counts as 1, so the colour shows in full instead of
// vanishing. Names such as tomato pass through unchanged.
it.each([
  ['rgba(30, 136, 229, 0.4)', '#1E88E5', 0.4],
  ['rgb(0,0,9)', '#000009', 1],
  ['rgba(1, 2, 3, x)', '#010203', 1],
  [' #1e88e5 ', '#1E88E5', 1],
  ['tomato', 'tomato', 1],
  [undefined, '', 1],
])('reads the colour %s', (text, hex, alpha) => {
  expect([cssColorToHex(text), cssColorAlpha(text)]).toEqual([hex, alpha])
})

// Only colours that can be read take the opacity, and a gradient of one colour stays as it was.
// Opacity is coarse: 0.04 comes out as 0, and 0.96 leaves the text untouched.
it.each([
  [
    'linear-gradient(to right, #42A5F5, #1E88E5)',
    0.5,
    'linear-gradient(to right, rgba(66, 165, 245, 0.5), rgba(30, 136, 229, 0.5))',
  ],
  [
    'linear-gradient(90deg, rgba(1, 2, 3, 0.4) 0%, tomato)',
    0.04,
    'linear-gradient(90deg, rgba(1, 2, 3, 0), tomato)',
  ],
  ['linear-gradient(90deg, #42A5F5, #1E88E5)', 0.96, 'linear-gradient(90deg, #42A5F5, #1E88E5)'],
  ['linear-gradient(90deg, #42A5F5)', 0.5, 'linear-gradient(90deg, #42A5F5)'],
  ['', 0.5, ''],
])('%s at %d', (gradient, opacity, faded) => {
  expect(applyGradientOpacity(gradient, opacity)).toBe(faded)
})

// 0 is a channel of its own, so it mustn't be lumped with null and blank by a test for truthiness.
// An unknown channel is shown as it stands.
it.each([
  [null, '常规签到'],
  ['', '常规签到'],
  [0, '后台签到'],
  ['2', '扫签到码签到'],
  ['H5_QR', '扫码核销'],
  ['gps', '定位打卡'],
  ['9', '9'],
])('names the way in %j', (channel, label) => {
  expect(signChannelLabel(channel)).toBe(label)
})

it('knows VIP seats by type, zone code or zone name', () => {
  expect(isVipSlot({ slotType: 'stage_seat' })).toBe(true)
  expect(isVipSlot({ zoneCode: 'VIP-A' })).toBe(true)
  expect(isVipSlot({ slotType: 'SEAT', zoneName: '主席台' })).toBe(true)
  // VIP counts at the start of a zone code only: VIP-A is one, A-VIP isn't.
  expect(isVipSlot({ slotType: 'SEAT', zoneCode: 'A-VIP', zoneName: '后区' })).toBe(false)
  expect(isVipSlot(null)).toBe(false)
})

it("reads a hall's theme, whatever was stored", () => {
  const theme3d = { themePreset: 'GALA_DARK' }
  expect(parseVenueTheme3d({ theme3d, theme3dJson: '{"preset":"x"}' })).toEqual(theme3d)
  // Callers get a copy, so changing it leaves the venue's own record alone.
  expect(parseVenueTheme3d({ theme3d })).not.toBe(theme3d)
  // '{' can't be parsed, while '[1]' and 'null' can but are no records. All end as an empty theme.
  for (const theme3dJson of [undefined, '', '{', '[1]', 'null']) {
    expect(parseVenueTheme3d({ theme3dJson })).toEqual({})
  }
  expect(venueThemePreset({ theme3dJson: '{"preset":" hotel_warm "}' })).toBe('HOTEL_WARM')
  expect(venueThemePreset(null)).toBe('GALA_DARK')
})

it('sorts tiles by rank, then by id', () => {
  // A tile without a rank counts as 0 and comes first. '20' is compared as a number, so it follows
  // 3, and the two tiles of rank 3 go by id.
  const tiles = [{ id: 3, paixu: '20' }, { id: 2, paixu: 3 }, { id: 9 }, { id: 1, paixu: 3 }]
  expect(sortByPaixu(tiles).map(({ id }) => id)).toEqual([9, 1, 2, 3])
})

it('tidies what staff type or paste', () => {
  expect(splitCommaList('a， b,,')).toEqual(['a', 'b'])
  // Text that is escaped already gets escaped again, so callers must pass it raw and only once.
  expect(escapeHtmlAttr(`<a href="x" title='&amp;'>`)).toBe(
    '&lt;a href=&quot;x&quot; title=&#39;&amp;amp;&#39;&gt;',
  )
})

it('finds an object on either storage host', () => {
  const address = `${ossBaseUrl}/a/b.png`
  // Scheme and host match in any case and the query is dropped. An address in the wanted form maps
  // to itself.
  expect(canonicalOssUrl(` HTTP://${legacyOssHost.toUpperCase()}/a/b.png?x=1`)).toBe(address)
  expect(canonicalOssUrl(address)).toBe(address)
  expect(canonicalOssUrl('https://c.example/a.png?x')).toBe('https://c.example/a.png')
  // The second address is on a foreign host and has to keep its http.
  const text = (scheme: string) => `<img src="${scheme}://${platformOssHost}/a.png"> http://c.example`
  expect(forceHttpsOssInText(text('HTTP'))).toBe(text('https'))
})

it('chooses icons and colours', () => {
  expect(['11', 72, '723', '728', '', undefined].map((id) => templateKind(id))).toEqual([
    'template11',
    'template72',
    'template72',
    'linear',
    'linear',
    'linear',
  ])
  // The sign is dropped and the index wraps round the nine gradients: 10 % 9 = 1.
  expect(gradientByIndex(-10)).toBe(tileBadgeGradients[1])
  expect(versionDemoIconUrl('/i/cms-demo-rose-icon-live.PNG?v=1')).toBe('/i/cms-demo-rose-icon-live.PNG?v=3')
  expect(versionDemoIconUrl('/i/cms-demo-rose.png?v=1')).toBe('/i/cms-demo-rose.png?v=1')
})

it("changes a hall's theme and keeps what it doesn't know", () => {
  const venue = { theme3dJson: '{"preset":"HOTEL_WARM","stageBannerUrl":"b.png","posterQrHint":"入场"}' }
  const merged = (changes: object) => JSON.parse(mergeVenueTheme3dJson(venue, changes))
  // toEqual also proves that the old preset key is gone once themePreset is set; otherwise two
  // presets would stand side by side.
  expect(merged({ themePreset: 'GALA_DARK' })).toEqual({
    themePreset: 'GALA_DARK',
    stageBannerUrl: 'b.png',
    posterQrHint: '入场',
  })
  // A preset to be written must match in capitals, though one that is read may be in lower case.
  expect(merged({ themePreset: 'hotel_warm' }).themePreset).toBe('GALA_DARK')
  expect(merged({ posterQrHint: ' ', posterLogoUrl: ' x ' })).toMatchObject({
    preset: 'HOTEL_WARM',
    posterQrHint: '现场签到 / 入场核销码',
    posterLogoUrl: 'x',
  })
})

it('reads how a hall seats its guests, as a record, a text or not at all', () => {
  expect(resolveAssignmentMode({ layoutConfig: { assignmentMode: ' table_free ' } })).toBe('TABLE_FREE')
  expect(resolveAssignmentMode({ layoutConfigJson: '{"assignmentMode":"ZONE_FREE"}' })).toBe('ZONE_FREE')
  expect(resolveAssignmentMode({ layoutConfig: {}, assignmentMode: 'ZONE_FREE' })).toBe('ZONE_FREE')
  // Neither the broken layout nor the unknown BY_RANK yields a mode, so the default EXACT_SEAT is
  // left.
  expect(resolveAssignmentMode({ layoutConfigJson: '[', assignmentMode: 'BY_RANK' })).toBe('EXACT_SEAT')
  expect(resolveAssignmentMode(null)).toBe('EXACT_SEAT')
})

it('gives no person a special VAT invoice, whichever is chosen last', () => {
  // Relies on the order of the options: ordinary before special, company before person.
  const [ordinary, special] = invoiceNatureOptions.map(({ value }) => value)
  const [company, person] = invoiceTitleTypeOptions.map(({ value }) => value)
  const invoice = (invoiceNature = '', invoiceType = '') => ({ invoiceNature, invoiceType })
  // The field just changed wins and the other gives way: a person turns special into ordinary,
  // special turns a person into a company. Pairs that are allowed leave the other field alone.
  expect(chooseInvoice(invoice(special, company), { invoiceType: person })).toEqual(invoice(ordinary, person))
  expect(chooseInvoice(invoice(ordinary, person), { invoiceNature: special })).toEqual(
    invoice(special, company),
  )
  expect(chooseInvoice(invoice(special, company), { invoiceNature: ordinary })).toEqual(
    invoice(ordinary, company),
  )
  expect(chooseInvoice(invoice(ordinary, person), { invoiceType: company })).toEqual(
    invoice(ordinary, company),
  )
})
