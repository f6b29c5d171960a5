/*
 * Checks where the ways from `guidePlan.ts` begin and end, for a theatre and a banquet.
 * `placeSeats` makes the seats from a small template, `guestOf` puts one guest into the hall built
 * from them, and each case gives the mode and the expected last point. The ribbon and the camera's
 * walk are then tested on the same guest and area.
 */
import { expect, it } from 'vitest'
import type { AssignmentMode } from '@/services/tables/seats.ts'
import { placeSeats } from '../../../sandbox/logistics/placeSeats.ts'
import { toSeatSlot } from '../seatRecords.ts'
import { hallBounds } from './bounds.ts'
import { freeSeatArea, guidePoints, seatWalk, type Guest } from './guidePlan.ts'
import { toHall } from './hall.ts'

function guestOf(template: Parameters<typeof placeSeats>[0], mode: AssignmentMode, own: number): Guest {
  const { seats: places, layoutConfig } = placeSeats(template)
  const seats = places.map((place) => toSeatSlot({ ...place, zoneId: place.zoneCode }))
  const hall = toHall({ layoutType: template.layoutType, layoutConfig }, seats, 'GALA_DARK')
  return { seat: seats[own]!, mode, seats, hall, room: hallBounds(hall) }
}
const theatre = { layoutType: 'THEATER', rows: 6, cols: 10, sectionSplitMode: 'LEFT_RIGHT', tierStep: 0.12 }
const tables = { layoutType: 'BANQUET', tableCount: 4, tablesPerRow: 2 }

// Seat 12 is the third of ten in the second row, hence a y of one tier, 0.12. It is also the
// middle one of the left five, so its zone has the same x. The zone's way ends at the sixth row: 5
// * 0.12 = 0.6.
it.each([
  ['its seat', theatre, 'EXACT_SEAT', 12, [-3.01, 0.12, 5.95]],
  ['the back of its zone', theatre, 'ZONE_FREE', 12, [-3.01, 0.6, 10.55]],
  ['the near side of its table', tables, 'TABLE_FREE', 12, [2.6, 0, 8.57]],
  ['its seat where no table has a choice', theatre, 'TABLE_FREE', 12, [-3.01, 0.12, 5.95]],
] as const)('leads a guest from the back of the hall to %s', (_, template, mode, own, end) => {
  const guest = guestOf(template, mode, own)
  const area = freeSeatArea(guest)
  const way = guidePoints(guest, area)
  const last = Math.max(...guest.seats.map(({ posZ }) => posZ))
  expect(way[0]![2]).toBeGreaterThan(last)
  expect(way[0]![2]).toBeLessThan(guest.room.back)
  // The ribbon floats 0.065 above the carpet, so only y is corrected.
  way.at(-1)!.forEach((value, axis) => expect(value - (axis === 1 ? 0.065 : 0)).toBeCloseTo(end[axis]!))

  const { way: steps, looks } = seatWalk(guest, area)
  expect(steps[0]![2]).toBeLessThan(guest.room.back)
  expect(steps.at(-1)![2]).toBeGreaterThan(looks[2][2]) // it arrives behind the seat and looks down on it
  expect(steps.at(-1)![1]).toBeGreaterThan(looks[2][1])
})
