import { expect, test } from 'vitest'
import {
  neighborCardPreview,
  toVenueConfigForm,
  toZoneConfigForm,
  venueConfigRequest,
} from './venueConfig.ts'

test('an untouched form sends back what the hall had, and keeps what this console does not know', () => {
  const venue = {
    id: 9001,
    name: '主会场',
    status: 1,
    placeId: 10011,
    layoutType: 'THEATER',
    neighborViewMode: 'NEARBY',
    neighborRadiusRow: 0,
    neighborFields: ['job'],
    allowAttendeeHide: false,
    layoutConfigJson:
      '{"assignmentMode":"TABLE_FREE","exactSeatForVip":false,"outOfRosterMessage":"后排就座"}',
    theme3dJson:
      '{"preset":"hotel_warm","posterShowLogo":false,"posterLogoUrl":"a.png","carpetColor":"green"}',
  }
  const { theme3dJson, ...request } = venueConfigRequest(venue, toVenueConfigForm(venue))
  expect(request).toEqual({
    venueId: '9001',
    name: '主会场',
    status: 1,
    placeId: '10011',
    neighborViewMode: 'NEARBY',
    neighborRadiusRow: 0,
    neighborRadiusCol: 2,
    neighborFields: ['job'],
    neighborNameMask: 'SURNAME_MASK',
    allowAttendeeHide: false,
    assignmentMode: 'TABLE_FREE',
    exactSeatForVip: false,
    outOfRosterMessage: '后排就座',
    rosterVerifyMode: 'NAME_ONLY',
    claimWechatOnRosterSign: true,
    outOfRosterPolicy: 'REJECT',
  })
  expect(JSON.parse(theme3dJson)).toEqual({
    themePreset: 'HOTEL_WARM',
    carpetColor: 'green',
    posterShowLogo: false,
    posterLogoUrl: 'a.png',
    posterQrMode: 'LOGIN_ONLY',
    posterQrHint: '现场签到 / 入场核销码',
  })
})

test('a hall that belongs to no venue has the link 0', () => {
  const form = toVenueConfigForm({ id: 1, placeId: 0 })
  expect(form.placeId).toBe('')
  expect(venueConfigRequest({ id: 1 }, form).placeId).toBe(0)
})

test('channels of a zone are compared as texts', () => {
  expect(toZoneConfigForm({ id: 7, bindChannelIds: [11, null, ' 12 '] }).bindChannelIds).toEqual(['11', '12'])
})

test.each([
  ['SURNAME_MASK', ['job', 'unit'], '林*远 · 云杉市第一人民医院 · 主任医师'],
  ['FULL', ['channelName'], '林知远 [正式代表]'],
  ['NONE', [], '参会代表'],
])('a neighbour under %s with %j', (neighborNameMask, neighborFields, text) => {
  expect(neighborCardPreview({ ...toVenueConfigForm({}), neighborNameMask, neighborFields })).toBe(text)
})
