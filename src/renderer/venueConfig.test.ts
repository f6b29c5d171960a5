/*
 * Tests how stored settings of halls and zones become forms, how a form is reduced to its changes,
 * and how a neighbour's card reads under each name mask.
 */
import { expect, test } from 'vitest'
import { neighborCardPreview, toVenueConfigForm, toZoneConfigForm, venueChanges } from './venueConfig.ts'

const venue = {
  id: 9001,
  name: '主会场',
  status: 1,
  placeId: 10011,
  neighborFields: ['job'],
  layoutConfigJson: '{"assignmentMode":"TABLE_FREE","exactSeatForVip":false}',
  theme3dJson: '{"preset":"hotel_warm","posterShowLogo":false,"carpetColor":"green"}',
}

test('an untouched form says nothing, a touched one only what was touched', () => {
  const form = toVenueConfigForm(venue)
  // Whatever the form makes of stored values, such as a preset in small letters, must not count as
  // a change.
  expect(venueChanges(venue, form)).toEqual({})
  // The name is trimmed, and an emptied place is sent as 0 instead of being left out.
  expect(venueChanges(venue, { ...form, name: ' 主厅 ', placeId: '' })).toEqual({ name: '主厅', placeId: 0 })
})

test('a changed theme keeps what this console does not know', () => {
  const form = toVenueConfigForm(venue)
  const { theme3dJson } = venueChanges(venue, { ...form, theme: { ...form.theme, posterShowLogo: true } })
  expect(JSON.parse(theme3dJson!)).toMatchObject({ posterShowLogo: true, carpetColor: 'green' })
})

test('channels of a zone are compared as texts', () => {
  expect(toZoneConfigForm({ id: 7, bindChannelIds: [11, null, ' 12 '] }).bindChannelIds).toEqual(['11', '12'])
})

// The form of an empty venue supplies the remaining settings, so only mask and fields differ
// between the cases.
test.each([
  ['SURNAME_MASK', ['job', 'unit'], '林*远 · 云杉市第一人民医院 · 主任医师'],
  ['FULL', ['channelName'], '林知远 [正式代表]'],
  ['NONE', [], '参会代表'],
])('a neighbour under %s with %j', (neighborNameMask, neighborFields, text) => {
  expect(neighborCardPreview({ ...toVenueConfigForm({}), neighborNameMask, neighborFields })).toBe(text)
})
