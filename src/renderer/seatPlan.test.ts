/*
 * Checks layoutSeatPlan at the limits of seat count and zoom, then the board's extent and the
 * colours of both modes. The seats go through toSeatSlot first, so its reading of raw records
 * takes part in the results.
 */
import { expect, test } from 'vitest'
import { layoutSeatPlan } from './seatPlan.ts'
import { toSeatSlot } from './seatRecords.ts'

/**
 * Twenty columns; rowIndex isn't rounded, so each seat lies 1/20 further back than the one before.
 */
const seats = (count: number) =>
  Array.from({ length: count }, (_, n) =>
    toSeatSlot({ id: n + 1, colIndex: n % 20, rowIndex: n / 20, colNo: n }),
  )

test.each([
  // seats, zoom, px from one seat to the next, px of a square, numbers in it
  [120, 1, 32, 18, true],
  [120, 0.75, 24, 14, false],
  [120, 1.25, 40, 23, true],
  [121, 1, 24, 18, true],
  [261, 1, 24, 18, false],
  [351, 1, 18, 13, false],
  [351, 0.75, 13.5, 12, false],
  [351, 2, 36, 26, false],
])('%i seats at %d: %d px apart, %i px wide', (count, zoom, apart, size, numbered) => {
  const { nodes, nodeSize } = layoutSeatPlan(seats(count), zoom, 'checkin')
  // The first column starts at 28, so what remains is the distance. Squares stand on whole px:
  // 13.5 becomes 14.
  expect([nodes[1]!.left - 28, nodeSize]).toEqual([Math.round(apart), size])
  expect(nodes[1]!.shortText).toBe(numbered ? '1' : '')
})

test('the board holds its banner and every square, and is never tiny', () => {
  const [one] = seats(1)
  expect(layoutSeatPlan([], 1, 'checkin')).toMatchObject({ width: 340, height: 260, nodes: [] })
  // The minimum wins here: 4 * 32 + 2 * 28 + 18 is only 202 across, and 232 down.
  expect(layoutSeatPlan([one!], 1, 'checkin')).toMatchObject({
    width: 330,
    height: 280,
    nodes: [{ left: 28, top: 58 }],
  })
  // Dense seating: 19 steps of 18 px, two margins of 28 and a square of 13 make a width of exactly
  // 411.
  const { width, height, nodeSize, nodes } = layoutSeatPlan(seats(2000), 1, 'checkin')
  expect(Math.max(...nodes.map(({ left }) => left)) + nodeSize + 28).toBeLessThanOrEqual(width)
  expect(Math.max(...nodes.map(({ top }) => top)) + nodeSize + 28).toBeLessThanOrEqual(height)
})

test('colours tell who has arrived, or who sits where', () => {
  const guest = { contact: '陈一诺' }
  // The second is VIP by type, the fourth by its zone's name alone, with nobody in it.
  const states = [
    { assignment: { ...guest, signType: 1 } },
    { assignment: guest, slotType: 'VIP_SEAT' },
    { assignment: guest },
    { zoneName: '贵宾区' },
    {},
  ].map(toSeatSlot)
  const colors = (mode: 'checkin' | 'zone') =>
    layoutSeatPlan(states, 1, mode).nodes.map((node) => node.bgColor)
  expect(colors('checkin')).toEqual(['#10B981', '#EF4444', '#64748B', '#CBD5E1', '#CBD5E1'])
  expect(colors('zone')).toEqual(['#2563EB', '#C82333', '#2563EB', '#FCA5A5', '#CBD5E1'])
})
