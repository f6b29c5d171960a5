/*
 * Checks the pure rules behind check-in with small literal replies: result cards, ledger queries,
 * attendee rows, figures, the geofence and the microsite tile. No server or component is involved;
 * each case calls a function and compares what it returns. Many cases use incomplete or oddly
 * typed input on purpose, since the converters have to cope with it. `toMatchObject` compares only
 * the fields named, so further fields may be added without breaking those cases.
 */
import { describe, expect, it } from 'vitest'
import { fenceFault, toFence, toLocationConfig } from '@/components/fence/signFence.ts'
import { filterUnsignedAttendees, toAttendeeOfOrder, toSignStats } from './signRecords.ts'
import {
  cardOfReply,
  emptyLedgerFilter,
  ledgerQuery,
  trendBarHeight,
  type Scan,
  type SignType,
} from './signRules.ts'
import { signTileIcon, signTileTitle } from './signTile.ts'

/**
 * Builds a scan with a fixed code and place, so that cases differ only in type and force.
 */
const scan = (type: SignType, force = false): Scan => ({
  code: 'KZ-01',
  type,
  force,
  place: { id: '1', name: '主会场' },
})

// The columns are case name, scan, `alreadySigned`, expected kind and expected title. The text "0"
// must count as false although it is truthy in JavaScript, and a forced scan that the server still
// calls a repeat is shown as one.
it.each([
  ['通过', scan(1), false, 'passed', '入场签到成功'],
  ['通过，标记为文字', scan(1), '0' as never, 'passed', '入场签到成功'],
  ['签退', scan(2), false, 'left', '离场签退成功'],
  ['重复', scan(1), true, 'repeated', '重复扫码（此前已签到）'],
  ['强签', scan(1, true), false, 'passed', '已强制再次签到'],
  ['强签后仍重复', scan(1, true), true, 'repeated', '重复扫码（此前已签到）'],
])('a scan ends as %s', (_, scan, alreadySigned, kind, title) => {
  // The ids are numbers here and expected as strings below. No code value is given, so the
  // attendee's id has to stand in for it.
  const user = { id: 5001, contact: '陈一诺', seatLabel: 'A1', applyOrderId: 7001 }
  const card = cardOfReply(scan, { user, alreadySigned }, '09:41:26')
  expect(card).toMatchObject({ kind, title, name: '陈一诺', place: '主会场', facts: ['座位：A1'] })
  expect(card.guest).toMatchObject({ activityUserId: '5001', applyOrderId: '7001', qrCodeValue: '5001' })
})

// With no user in the reply, the scanned code takes the place of the name, and `guest` is
// undefined so that no action can be aimed at anybody.
it('a reply that names nobody shows the code and offers nothing to do', () => {
  const card = cardOfReply(scan(1), {}, '09:41:26')
  expect([card.name, card.guest]).toEqual(['KZ-01', undefined])
})

// Four digits are searched as a mobile number. Three digits, or digits with a letter, are searched
// as a contact, and surrounding blanks are trimmed first.
it.each([
  ['1380', { mobile: '1380' }],
  [' 138 ', { contact: '138' }],
  ['1380a', { contact: '1380a' }],
])('the keyword "%s" asks for the right field', (keyword, asked) => {
  const blank = { unit: '', signNo: '', signType: '', signModel: '', channelConfigId: '' }
  expect(ledgerQuery({ ...emptyLedgerFilter(), keyword })).toEqual({ ...blank, ...asked })
})

// Guards against an order id of 7001 being used as an attendee id, which would aim a check-in at
// the wrong person.
it('an order names nobody by its own id', () => {
  expect(toAttendeeOfOrder({ id: 7001 })).toMatchObject({ activityUserId: '', applyOrderId: '7001' })
  expect(toAttendeeOfOrder({ id: 7001, activityUserId: 5001 }).activityUserId).toBe('5001')
})

describe('people who have not checked in', () => {
  it('are picked out where the server sends everybody', () => {
    // The three rows cover a flag sent as text, a real boolean, and a false flag contradicted by a
    // sign type; only row 1 counts as absent.
    const list = [
      { id: 1, signed: '0' },
      { id: 2, signed: true },
      { id: 3, signed: false, signType: 2 },
    ]
    expect(filterUnsignedAttendees({ list })).toMatchObject({
      rows: [{ activityUserId: '1', signed: false }],
      rawCount: 3,
      totalCount: 3,
      serverFiltered: false,
    })
  })
  it('may be nobody', () => {
    expect(filterUnsignedAttendees({ totalCount: 0 })).toMatchObject({ rows: [], serverFiltered: true })
  })
})

it('figures come whole out of a bare reply', () => {
  // This reply lists a period but lacks `hasSignPeriods`, so the list must come out empty; the
  // next reply sets the flag and gets its period.
  const stats = toSignStats({ signRate: '62.5%', periods: [{ startTime: 'a', endTime: 'b' }] })
  expect(stats).toMatchObject({ signRateValue: 62.5, totalApply: 0, channelBreakdown: [], periods: [] })
  const [period] = toSignStats({ hasSignPeriods: true, periods: [{ startTime: 'a', endTime: 'b' }] }).periods
  expect(period).toMatchObject({ key: 'a|b', label: '签到时段', status: 'upcoming' })
})

it('a single arrival among hundreds is still seen', () => {
  // Heights are percentages of the largest bucket: 3 of 12 gives 25. An empty bucket still gets 6,
  // and 1 of 200, which would be 0.5, is raised to 14 so that it stands out from an empty one.
  expect([0, 3, 12].map((count) => trendBarHeight(count, 12))).toEqual([6, 25, 100])
  expect(trendBarHeight(1, 200)).toBe(14)
})

describe('the geofence', () => {
  // Place 1 has no settings, place 2 overrides the radius but has no coordinates, and the settings
  // for place 9 belong to no listed place.
  const reply = {
    signLocationEnabled: 1,
    signRadius: 8000,
    activityLocation: { longitude: '120.1', latitude: '30.2', address: '云杉会议中心' },
    places: [{ id: 1, name: '主会场' }, { id: 2 }],
    signPlaceConfigs: [
      { placeId: '2', overrideEnabled: 1, radius: 80, remark: 'kept' },
      { placeId: '9', overrideEnabled: 1 },
    ],
  }
  it('takes the main address where it has no centre, and keeps what it does not know', () => {
    // The radius of 8000 comes out as 5000, the second argument, while place 2 keeps its own 80.
    // Place 1 gains a default entry, and both the unknown `remark` and place 9 survive the way
    // back.
    const fence = toFence(reply, 5000, [])
    expect(fence).toMatchObject({ longitude: '120.1', address: '云杉会议中心', radius: 5000 })
    expect(toLocationConfig('1001', fence).signPlaceConfigs).toMatchObject([
      { placeId: '1', overrideEnabled: 0, radius: 5000 },
      { placeId: '2', placeName: '分会场', overrideEnabled: 1, radius: 80, remark: 'kept' },
      { placeId: '9', overrideEnabled: 1 },
    ])
  })
  it('leaves venues alone where it shows none, whatever they lack', () => {
    // Without the third argument the venues aren't part of the form, so the missing centre of
    // place 2 is no fault and the settings return exactly as they came.
    const fence = toFence(reply)
    expect(fenceFault(fence, 'no centre')).toBe('')
    expect(toLocationConfig('1001', fence).signPlaceConfigs).toEqual(reply.signPlaceConfigs)
  })
  it('needs a centre for itself and for each venue of its own', () => {
    expect(fenceFault(toFence(reply, 5000, []), 'no centre')).toBe('请先为「分会场」设置坐标或改为跟随全局')
    // Drops only the activity's location. The missing main centre is then reported ahead of the
    // missing centre of place 2.
    const { activityLocation: _, ...homeless } = reply
    expect(fenceFault(toFence(homeless, 5000, []), 'no centre')).toBe('no centre')
  })
})

// Undefined means no venue at all and gets the conference title; an empty name is still a venue
// and gets the branch title.
it.each([
  [undefined, '会议签到'],
  ['第一分会场A厅', '第一分会签到'],
  ['分会场签到台B', '分会场签到台'],
  ['', '分会场签到'],
])('the microsite tile of "%s" is called %s', (name, title) =>
  expect(signTileTitle(name === undefined ? undefined : { name })).toBe(title),
)

it('the tile wears the icon of its template', () => {
  const theme = { cmsThemeJson: '{"iconSetKey":"crimson"}' }
  expect(signTileIcon({})).toMatch(/cms-white-duotone-sign\.png$/)
  expect(signTileIcon({ templateId: 72, ...theme })).toMatch(/cms-demo-zhusha-icon-signin\.png$/)
  // Broken theme JSON must not throw, and a template id sent as text still finds the same icon.
  expect(signTileIcon({ templateId: '72', cmsThemeJson: '{' })).toMatch(/cms-demo-zhusha-icon-signin\.png$/)
})
