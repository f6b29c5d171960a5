/*
 * Checks the wizard's functions on forms that start from the defaults and change just what a case
 * is about. Two tables of cases cover the seat estimate and the place of the cross aisle. The
 * tests of the setters call them in turn on one form, so their order matters: an expectation rests
 * on what earlier calls left behind.
 */
import { expect, test } from 'vitest'
import {
  buildVenueTemplateRequest,
  chooseBanquetStyle,
  chooseLayout,
  estimateTemplateSeatCount,
  newVenueForm,
  setSize,
  setWideVipRows,
  takePreset,
  type VenueWizardForm,
} from './venueWizard.ts'

const form = (changes: Partial<VenueWizardForm> = {}) => ({ ...newVenueForm(), ...changes })

// By default 2 VIP rows and 8 others of 16 make 160. VIP rows of 8 give 16 + 128 = 144, and 7
// stage seats make it 151. A closed U counts its bottom of 6 twice: 8 + 8 + 12 = 28.
test.each<[number, Partial<VenueWizardForm>]>([
  [160, {}],
  [144, { useCustomVipCols: true }],
  [151, { useCustomVipCols: true, includeStageSeats: true }],
  [2503, { rows: 52, cols: 48, includeStageSeats: true }],
  [120, { layoutType: 'BANQUET' }],
  [22, { layoutType: 'USHAPE' }],
  [28, { layoutType: 'USHAPE', closedTop: true }],
])('%i seats: %o', (count, changes) => {
  expect(estimateTemplateSeatCount(form(changes))).toBe(count)
})

// With 10 rows the VIP rule wins: 2 + 4 = 6, against 5 for the middle. With 22 the middle wins:
// 9.9 rounds to 10. With 7, row 6 would leave a single row behind it, so there is no aisle.
test.each<[number[] | null, Partial<VenueWizardForm>]>([
  [[], {}],
  [[6], { enableCrossAisle: true }],
  [[10], { enableCrossAisle: true, rows: 22 }],
  [[], { enableCrossAisle: true, rows: 7 }],
  [null, { enableCrossAisle: true, layoutType: 'BANQUET' }],
])('an aisle across, after row %j: %o', (rows, changes) => {
  expect(buildVenueTemplateRequest(form(changes), '1').crossAisleAfterRows).toEqual(rows)
})

test('the request names the conference, and leaves out what does not apply', () => {
  const request = buildVenueTemplateRequest(
    form({ name: ' 主会场 ', vipHasDesk: true, vipRows: 0 }),
    ' 1001 ',
  )
  expect(request).toMatchObject({ name: '主会场', activityId: '1001', placeId: null, vipCols: null })
  // tableCount goes along although a theatre has no round tables.
  expect(request).toMatchObject({ vipHasDesk: false, rows: 10, tableCount: 12 })
  expect(request).not.toHaveProperty('useCustomVipCols')
})

test('a large hall is divided and gets an aisle across; a small one keeps no more VIP rows than rows', () => {
  const hall = form()
  setSize(hall, 'cols', 20)
  expect(hall.sectionSplitMode).toBe('LEFT_CENTER_RIGHT')
  setSize(hall, 'rows', 22)
  expect(hall.enableCrossAisle).toBe(true)
  // Pulls the 2 default VIP rows down to 1; the preset below sets them to 2 again.
  setSize(hall, 'rows', 1)
  expect(hall).toMatchObject({ vipRows: 1, enableCrossAisle: false })
  takePreset(hall, 2)
  expect(estimateTemplateSeatCount(hall)).toBe(936)
  expect(hall).toMatchObject({ vipRows: 2, enableCrossAisle: true })
})

test('layout and table style bring name, seats and granularity along', () => {
  const hall = form({ name: '我的会场' })
  chooseLayout(hall, 'BANQUET')
  hall.assignmentMode = 'TABLE_FREE'
  chooseBanquetStyle(hall, 'CABARET')
  expect(hall).toMatchObject({ name: '月牙圆桌讨论厅', seatsPerTable: 6 })
  chooseBanquetStyle(hall, 'FULL')
  expect(hall).toMatchObject({ name: '答谢晚宴圆桌厅', seatsPerTable: 10 })
  chooseLayout(hall, 'CLASSROOM')
  expect(hall).toMatchObject({ name: '培训课桌分会场', tierStep: 0, assignmentMode: 'EXACT_SEAT' })
})

test('wide VIP rows hold fewer seats than the others, and in a theatre get desks', () => {
  // The default of 8 VIP columns is no narrower than this hall, so it is halved to 4.
  const hall = form({ cols: 8 })
  setWideVipRows(hall, true)
  expect(hall).toMatchObject({ vipCols: 4, vipHasDesk: true })
  setWideVipRows(hall, false)
  expect(hall.vipHasDesk).toBe(false)
})
