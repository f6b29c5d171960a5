/*
 * Checks the plain functions of the seat folder: grouping and listing seats, the request and
 * answer of automatic seating, and the roster import. Seats are built from raw records with
 * `toSeatSlot`, so what that function makes of them is part of what is tested. The roster tests
 * share one set of five rows and one suggested hall, and change copies of the roster made from
 * them. Many expectations use `toMatchObject`, which compares only the fields named but still
 * wants arrays of the same length.
 */
import { describe, expect, it } from 'vitest'
import { toSeatSlot } from '@/renderer/seatRecords.ts'
import { buildAutoAssignRequest, newAutoAssignOptions, normalizeAutoAssignResult } from './autoAssign.ts'
import {
  buildRosterCommitRequest,
  newRosterOptions,
  rosterFault,
  summarizeRoster,
  toAutoVenueForm,
  toPreviewRows,
  type RosterImport,
} from './roster.ts'
import { buildSeatGroups, groupTabs, hasWords, seatFilters, seatsOfGroup } from './seatGroups.ts'

/**
 * Ids come as number and as text, and the names cover each fallback: a name, a code alone, and
 * neither.
 */
const zones = [{ id: 1, name: 'A区' }, { id: '2', code: 'B' }, { id: 3 }]
/**
 * A user id is enough to make a seat occupied; no contact is needed.
 */
const taken = { assignment: { activityUserId: 7 } }
/**
 * Ids count from 1 in the order given, so the first seat is "1" in the expectations below.
 */
const seats = (...sent: object[]) => sent.map((seat, id) => toSeatSlot({ id: id + 1, ...seat }))

describe('groups', () => {
  it('joins a table however its number came, in order, without platform and pillars', () => {
    // Table 2 comes once as text and once as a number and has to end up as one group. Its pillar
    // and platform seat, and the seat with table 0, must not be counted.
    const slots = seats(
      { tableNo: '10', ...taken },
      { tableNo: '2' },
      { tableNo: 2, ...taken },
      { tableNo: 2, slotType: 'disabled' },
      { tableNo: 2, slotType: 'STAGE_SEAT' },
      { tableNo: 0 },
    )
    const groups = buildSeatGroups(zones, slots, 'table')
    // Two seats remain at table 2, one of them taken. Table 10 was met first but has to come
    // second, and its only seat is taken, which leaves 0 free.
    expect(groups).toMatchObject([
      { key: 'table:2', label: '2号桌', tableNo: 2, zoneId: null, totalCapacity: 2, assignedCount: 1 },
      { key: 'table:10', freeCount: 0, roster: [{ id: '1' }] },
    ])
  })

  it('names zones that hold a seat, in their own order', () => {
    // The seat of zone 2 comes before that of zone 1, to show that the order is taken from the
    // zones. Zone 3 has nothing but a pillar and must not appear.
    const slots = seats({ zoneId: '2' }, { zoneId: 1, ...taken }, { zoneId: 3, slotType: 'DISABLED' })
    expect(buildSeatGroups(zones, slots, 'zone')).toMatchObject([
      { label: 'A区', tableNo: null, zoneId: '1', freeCount: 0 },
      { label: 'B', freeCount: 1 },
    ])
  })
})

describe('the list', () => {
  const labels = (...given: Parameters<typeof groupTabs>) => groupTabs(...given).map(({ label }) => label)

  it('is divided by zones, else tables, else rows', () => {
    // Zone, table and row numbers are mixed on purpose: the same three seats give different tabs
    // depending on the zones passed with them.
    const slots = seats({ zoneId: 1, tableNo: 2, rowNo: 1 }, { tableNo: 10, rowNo: 1 }, { tableNo: 2 })
    expect(labels(zones, slots)).toEqual(['A区 (1)'])
    // A zone that holds none of the seats gives an empty list, not the tables.
    expect(labels([{ id: 9 }], slots)).toEqual([])
    expect(labels([], slots)).toEqual(['2号桌 (2)', '10号桌 (1)'])
    // Both seats are at table 1, which is no division, so the rows are used, 2 before 10.
    expect(labels([], seats({ tableNo: 1, rowNo: 10 }, { tableNo: 1, rowNo: 2 }))).toEqual([
      '第2排 (1)',
      '第10排 (1)',
    ])
    // One row alone gives no tabs either.
    expect(labels([], seats({ rowNo: 1 }, { rowNo: 1 }))).toEqual([])
    expect(seatsOfGroup(slots, 'table:2')).toHaveLength(2)
    // `toBe` asks for the very same array: the whole hall is passed on without a copy.
    expect(seatsOfGroup(slots, '')).toBe(slots)
  })

  // One seat for each case the filters tell apart. The first is VIP by its type, the second by the
  // code of its zone, and it has arrived because of its sign time. The third is locked but free.
  // The fourth is held by somebody without a name, and its assignment's `isLocked: false`
  // outweighs the lock of the seat. The pillar is locked too, to show that it stays out of that
  // list.
  const [vip, arrived, locked, unnamed, pillar] = seats(
    { slotType: 'VIP_SEAT', assignment: { contact: '陈一诺' } },
    { zoneCode: 'vip1', assignment: { contact: '林知远', signTime: '09:00' } },
    { isLocked: true, seatCode: 'C7' },
    { isLocked: true, assignment: { isLocked: false } },
    { slotType: 'DISABLED', isLocked: true },
  )
  const all = [vip!, arrived!, locked!, unnamed!, pillar!]
  // Each name is paired with the full list expected, in the order of `all`, so a seat too many
  // fails as well as one too few.
  it.each([
    ['all', [vip, arrived, locked, unnamed]],
    ['vip_unsigned', [vip]],
    ['vip_signed', [arrived]],
    ['free', [locked]],
    ['locked', [locked]],
    ['assigned', [vip, arrived, unnamed]],
    ['unsigned', [vip, unnamed]],
    ['disabled', [pillar]],
  ])('under %s', (name, expected) =>
    expect(all.filter(seatFilters.find(({ value }) => value === name)!.shows)).toEqual(expected),
  )

  it('is searched by seat and holder, in either case and width', () => {
    // Spaces around the keyword don't count, and neither does its case: " c7 " finds C7.
    expect(all.filter(hasWords(' c7 '))).toEqual([locked])
    expect(all.filter(hasWords('一诺'))).toEqual([vip])
    expect(all.filter(hasWords(''))).toEqual(all)
    // The keyword has a full-width 1 and a plain 3, the label "1排03座": width and leading zeros
    // have to be evened out for the two to meet.
    expect(seats({ displayLabel: 'A区1排03座' }).filter(hasWords('１排3座'))).toHaveLength(1)
  })
})

describe('automatic seating', () => {
  it('names channels only where some were chosen', () => {
    const options = newAutoAssignOptions()
    // `toEqual` fails on a key too many, so an empty `filterChannelIds` in the request would show
    // here.
    expect(buildAutoAssignRequest('7', options, true)).toEqual({
      venueId: '7',
      dryRun: true,
      overwriteUnlocked: false,
      groupByUnitAndProxy: true,
      onlyValidApplied: true,
    })
    const some = { ...options, filterChannelIds: ['11'] }
    expect(buildAutoAssignRequest('7', some, false)).toMatchObject({ filterChannelIds: ['11'] })
  })

  // The cases in turn: the count under its other name, with the message made from it; a count as
  // text beside a message of the server's own; no answer at all; and a zone with no name and a
  // count below zero, which is read as 0.
  it.each([
    [{ assignedCount: 5 }, { plannedAssignCount: 5, unassignedCount: 0, msg: '已成功自动排座 5 人' }],
    [
      { plannedAssignCount: '12', msg: '好了' },
      { plannedAssignCount: 12, msg: '好了' },
    ],
    [undefined, { plannedAssignCount: 0, zoneSummary: [] }],
    [{ zoneSummary: [{ assignedCount: -1 }] }, { zoneSummary: [{ zoneName: '未分区', assignedCount: 0 }] }],
  ])('reads %j', (sent, result) => expect(normalizeAutoAssignResult(sent)).toMatchObject(result))
})

describe('a roster', () => {
  const rows = toPreviewRows([
    { contact: '高远', status: 'exact_match', userMatch: 'existing_user', rowIndex: 3, job: '医师' },
    { contact: '高远', status: 'CONFLICT', rowIndex: 3, locked: 1 },
    { contact: '谭雅', status: 'INVALID' },
    { contact: ' ', status: 'AUTO_QUEUE' },
    { contact: '冯静姝' },
  ])
  // One row is below the least of 2, 400 columns are above the most of 40, and 0 VIP rows must
  // stay 0. `numberingRule` isn't in the form and is there to be followed into the request.
  const suggested = { name: '主会场', rows: 1, cols: 400, vipRows: 0, tableCount: 8, numberingRule: 'SNAKE' }
  const roster: RosterImport = {
    activityId: '1001',
    venueId: '',
    rows,
    suggested,
    venue: toAutoVenueForm(suggested),
    options: newRosterOptions(),
  }

  it('counts who can come in, and tells lines apart that share a number', () => {
    expect(summarizeRoster(rows)).toEqual({
      valid: 3,
      invalid: 2,
      matched: 1,
      conflicts: 1,
      queued: 1,
      added: 2,
      reused: 1,
    })
    // Five different keys although two rows carry the same line number.
    expect(new Set(rows.map(({ key }) => key)).size).toBe(5)
    // The fourth row came without a number and gets its position, 3 + 1.
    expect(rows[3]).toMatchObject({ rowIndex: 4 })
  })

  // Nothing given leads to the usual sizes; too small and too large values go to the nearest
  // limit; a layout in lower case is recognized.
  it.each([
    [{}, { layoutType: 'THEATER', rows: 10, cols: 16, vipRows: 2, tableCount: 10, seatsPerTable: 10 }],
    [suggested, { name: '主会场', rows: 2, cols: 40, vipRows: 0, tableCount: 8 }],
    [
      { layoutType: 'banquet', name: ' ', seatsPerTable: 3 },
      { layoutType: 'BANQUET', seatsPerTable: 4 },
    ],
  ])('suggests a hall from %j', (sent, form) => expect(toAutoVenueForm(sent)).toMatchObject(form))

  it('sends the hall that is made, and only whom it counts', () => {
    // Rows and columns are expected as the form has clamped them, 2 and 40, not as suggested. The
    // table count of 8 comes from the raw suggestion, because a theatre doesn't send the form's
    // own.
    const request = buildRosterCommitRequest(roster)
    expect(request).toMatchObject({
      venueId: null,
      autoCreateVenue: true,
      suggestedVenue: { numberingRule: 'SNAKE', rows: 2, cols: 40, tableCount: 8, activityId: '1001' },
    })
    // The first, second and fifth rows are left, and the last still has its own number 5. The
    // `locked: 1` of the second arrives as true.
    expect(request.rows).toMatchObject([{ job: '医师', locked: false }, { locked: true }, { rowIndex: 5 }])
    expect(buildRosterCommitRequest({ ...roster, venueId: '7' })).toMatchObject({
      venueId: '7',
      autoCreateVenue: false,
      suggestedVenue: null,
    })
  })

  // Each case replaces one or two parts of a shared roster. `toContain` lets a message be given by
  // its opening words.
  it.each([
    [{}, ''],
    [{ rows: [] }, '没有可导入的有效名单行'],
    [{ options: { ...newRosterOptions(), autoCreateVenue: false } }, '当前未选择排座厅'],
    [{ venue: { ...roster.venue, name: ' ' } }, '请填写自动创建排座厅的名称'],
    [{ venueId: '7', venue: { ...roster.venue, name: ' ' } }, ''],
  ])('is checked: %j', (change, fault) => expect(rosterFault({ ...roster, ...change })).toContain(fault))
})
