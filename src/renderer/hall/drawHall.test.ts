/*
 * Draws small halls from raw records and looks at the resulting parts, with no WebGL involved.
 * Every hall takes the same path as real data: records become seat slots, venue and slots become a
 * hall, the hall gets its bounds, and both together are drawn. The tests then pick parts by the
 * text of their signs or by shape and colour, and compare counts, sizes and positions.
 */
import { describe, expect, it } from 'vitest'
import type { SeatVenue } from '@/services/api/seats.ts'
import { toSeatSlot } from '../seatRecords.ts'
import { hallBounds } from './bounds.ts'
import { drawHall } from './drawHall.ts'
import { toHall } from './hall.ts'
import type { Part } from './parts.ts'

type Sent = Record<string, unknown>

/** A row of seats 0.78 apart, the first at `x` */
const row = (rowNo: number, count: number, rest: Sent = {}, x = 0): Sent[] =>
  Array.from({ length: count }, (_, seat) => ({
    rowNo,
    posX: x + seat * 0.78,
    posY: (rowNo - 1) * 0.24,
    posZ: 4.8 + (rowNo - 1) * 1.15,
    ...rest,
  }))

/**
 * Hands back the room and the hall along with the parts, so that a test can compare what was drawn
 * with the walls around it.
 */
function draw(venue: SeatVenue, slots: Sent[]) {
  const hall = toHall(venue, slots.map(toSeatSlot), 'GALA_DARK')
  const room = hallBounds(hall)
  return { ...drawHall(hall, room), room, hall }
}

/**
 * Each sign together with the place of the part that bears it.
 */
const signs = (parts: Part[]) =>
  parts.flatMap(({ look, position }) =>
    look.sign ? [{ ...look.sign, x: position[0], y: position[1], z: position[2] }] : [],
  )
const saying = (parts: Part[], kind: string) =>
  signs(parts).flatMap((sign) => (sign.kind === kind ? sign.text : []))
const boxes = (parts: Part[], color: string) =>
  parts.filter(({ shape, look }) => shape === 'box' && look.color === color)

/**
 * Boxes are told apart by colour alone, so these must change along with the colours that the hall
 * is drawn in.
 */
const RISER = '#162038'
const DESK = '#5A3F2C'
const VIP_DESK = '#8B1A26'

describe('the room', () => {
  it('has its least size, and holds seats that all stand on one side', () => {
    // Without seats the starting values count: 2 × 8 + 4.5 = 20.5 wide, and the back at -3.8 +
    // 24.5 = 20.7.
    expect(hallBounds(toHall({}, [], 'GALA_DARK'))).toMatchObject({ width: 20.5, back: 20.7, height: 9.2 })
    const { width } = draw({}, row(1, 30, {}, 0)).room
    // The last seat is at 22.62. The room stands across x = 0, so one side alone decides its width
    // and the other half stays empty.
    expect(width / 2).toBeGreaterThan(29 * 0.78 + 2)
  })

  it('has doors only when the layout shows them, none behind the back wall', () => {
    const doors = [
      { x: 3, label: '东门' },
      { x: 0, z: 99 },
    ]
    expect(saying(draw({ layoutConfig: { doors } }, row(1, 2)).parts, 'door')).toEqual([])
    // The same settings, this time as JSON text, which must be read as well.
    const { parts, room } = draw({ layoutConfigJson: JSON.stringify({ doors, showDoors: true }) }, row(1, 2))
    // Sets, because how many signs a door has doesn't matter here. The door without a label falls
    // back to a general word.
    expect(new Set(saying(parts, 'door'))).toEqual(new Set(['东门', '入口']))
    for (const { z, kind } of signs(parts)) if (kind === 'door') expect(z).toBeLessThan(room.back)
  })
})

describe('rows', () => {
  it('stand on steps as high as their seats', () => {
    const { parts } = draw({}, [...row(1, 8), ...row(2, 8), ...row(3, 8)])
    // Steps are more than 1 deep; this leaves out thinner boxes of the same colour.
    const steps = boxes(parts, RISER).filter(({ size }) => size[2]! > 1)
    // Two steps for three rows: the first row stands on the floor and needs none.
    expect(steps.map(({ size }) => size[1])).toEqual([0.24, 0.48])
    const fronts = steps.map(({ position, size }) => (position[2] - size[2]! / 2).toFixed(3))
    expect(fronts).toEqual(['5.375', '6.525']) // half a row before the seats
  })

  it('leave no trench where people cross between them', () => {
    // Row 3 would stand at 7.1; at 9 it leaves a wide crossing after row 2, at 5.95.
    const far = row(3, 8, { posZ: 9 })
    const steps = boxes(draw({}, [...row(2, 8), ...far]).parts, RISER).filter(({ size }) => size[2]! > 1)
    const [near, next] = steps.map(({ position, size }) => [
      position[2] - size[2]! / 2,
      position[2] + size[2]! / 2,
    ])
    // The back edge of the lower step must meet the front edge of the higher one.
    expect(near![1]).toBeCloseTo(next![0]!)
  })

  it('carry their number in each aisle, else beside the first seat; in large halls every second one', () => {
    const parted = [...row(1, 4, {}, -4), ...row(1, 4, {}, 2)]
    const numbers = signs(draw({}, parted).parts).filter(({ kind }) => kind === 'row')
    // The aisle lies between the seats at -1.66 and 2, so its number stands at 0.17. The match
    // also covers the list's length: one aisle, one number.
    expect(numbers).toMatchObject([{ text: '1 排', x: (-4 + 3 * 0.78 + 2) / 2 }])
    const many = Array.from({ length: 26 }, (_, n) => row(n + 1, 3)).flat()
    // Half of 26 rows would be 13; one more row is numbered besides.
    expect(saying(draw({}, many).parts, 'row')).toHaveLength(14)
  })

  it('get names for their sections once there are two', () => {
    const names = (sectionAnchors: Sent[]) =>
      saying(draw({ layoutConfig: { sectionAnchors } }, row(1, 2)).parts, 'section')
    expect(names([{ code: 'A' }])).toEqual([])
    // A section without a name is called by its code.
    expect(names([{ code: 'A' }, { code: 'B', name: '嘉宾区' }])).toEqual(['A区', '嘉宾区'])
  })
})

describe('furniture', () => {
  const vip = { slotType: 'VIP_SEAT' }
  // Table numbers come as numbers or as text, and seats must find their table either way.
  const tables = [
    { tableNo: 1, x: 0, z: 6, isVip: true, label: '主桌' },
    { tableNo: '2', x: 5, z: 6 },
  ]

  it.each([
    ['THEATER', {}, 0, 0],
    ['THEATER', { vipHasDesk: true }, 0, 1],
    ['classroom', {}, 2, 1],
    ['USHAPE', {}, 3, 0],
    ['USHAPE', { closedTop: true }, 4, 0],
    ['BANQUET', {}, 0, 0],
  ])('%s %j: %i desks, %i of them for VIPs', (layoutType, layoutConfig, desks, vipDesks) => {
    // One unbroken VIP row, and a plain row with an aisle from -2.44 to 2: in a classroom that
    // makes one VIP desk and two plain ones.
    const slots = [...row(1, 4, vip), ...row(2, 3, {}, -4), ...row(2, 3, {}, 2)]
    const { parts } = draw({ layoutType, layoutConfig }, slots)
    expect(boxes(parts, DESK)).toHaveLength(desks)
    expect(boxes(parts, VIP_DESK)).toHaveLength(2 * vipDesks) // top and front
  })

  it('sets round tables with their names, and a plate towards each seat', () => {
    const around = { tableNo: 2, posX: 5, posZ: 8 }
    // The seats come in another order than the tables, and one is disabled: it must get no plate.
    const slots = [around, { ...around, slotType: 'DISABLED' }, { tableNo: 1, posX: 2, posZ: 6 }]
    const { parts, furniture } = draw({ layoutType: 'BANQUET', layoutConfig: { tables } }, slots)
    expect(new Set([...saying(parts, 'vipTable'), ...saying(parts, 'table')])).toEqual(
      new Set(['主桌', '2号桌']),
    )
    // Plates are the last furniture, in the order of the tables. Each lies 1.07 from its table's
    // middle towards the seat: from (0, 6) along x, from (5, 6) along z.
    expect(furniture.at(-1)!.places.map(({ position }) => position)).toEqual([
      [1.07, 0.778, 6],
      [5, 0.778, 7.07],
    ])
  })
})
