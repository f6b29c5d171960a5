/*
 * Draws the round tables of a banquet, their name cards and the plates. Tables and plates are
 * furniture: parts modelled once around the origin, with a list of places where they stand. Cards
 * differ in their text, so they are single parts at hall coordinates. Plates are derived from the
 * seats, which are matched to tables by tableNo.
 */
import type { Hall, HallTable } from './hall.ts'
import {
  ball,
  board,
  disc,
  floor,
  metal,
  paint,
  pattern,
  post,
  ring,
  sign,
  type Furniture,
  type Part,
} from './parts.ts'
import type { SeatTheme } from './theme.ts'

/** Round tables: those that look alike are one piece of furniture. */
export function drawTables(tables: HallTable[], theme: SeatTheme): Furniture[] {
  const kinds = new Map<string, Furniture>()
  for (const { x, z, radius, isVip } of tables) {
    // Radius and VIP state are what `table` varies by, so they make the key. Anything else that
    // changes the look of one table must join it, or the first table of a kind decides for the
    // rest.
    const kind = `${radius} ${isVip}`
    if (!kinds.has(kind)) kinds.set(kind, { parts: table(Math.max(1.05, radius), isVip, theme), places: [] })
    kinds.get(kind)!.places.push({ position: [x, 0, z] })
  }
  return [...kinds.values()]
}

function table(radius: number, isVip: boolean, theme: SeatTheme): Part[] {
  const gold = metal(isVip ? theme.wallGoldTrim : '#F6D27A')
  const cloth = paint(isVip ? theme.tableClothVipHex : theme.tableClothHex)
  const glass = { finish: 'glass', color: theme.tableGlassHex } as const
  return [
    disc({ finish: 'shadow' }, [1.18 * radius], [0, 0.008, 0]),
    post(pattern(isVip ? 'vipSkirt' : 'skirt', 3, 1), [0.99 * radius, 1.04 * radius, 0.74], [0, 0.37, 0]),
    post(cloth, [radius, radius, 0.03], [0, 0.755, 0]),
    ring(gold, [radius, 0.022], [0, 0.768, 0]),
    post(glass, [0.56 * radius, 0.56 * radius, 0.024], [0, 0.79, 0]),
    post(gold, [0.08, 0.14, 0.24], [0, 0.91, 0]),
    ...flowers.map(([color, x, y, z]) => ball(paint(color), [0.1], [x, y, z])),
  ]
}

const flowers = [
  ['#F43F5E', 0, 1.12, 0],
  ['#FDA4AF', 0.12, 1.05, 0.03],
  ['#F43F5E', -0.05, 1.04, 0.12],
  ['#FDA4AF', -0.11, 1.05, -0.05],
  ['#FFF1F2', 0.05, 1.04, -0.12],
] as const

export const drawTableCards = (tables: HallTable[]): Part[] =>
  tables.flatMap(({ x, z, isVip, label }) => {
    // Two cards back to back, 0.08 apart and turned by half a circle, so the name reads from both
    // sides.
    const name = sign(isVip ? 'vipTable' : 'table', label)
    return [
      board(name, [0.86, 0.3], [x, 1.36, z + 0.04], [-0.25, 0]),
      board(name, [0.86, 0.3], [x, 1.36, z - 0.04], [-0.25, Math.PI]),
    ]
  })

/** One on the table before each seat. */
export function drawPlates({ tables, seats }: Hall): Furniture {
  const places = tables.flatMap(({ tableNo, x, z, radius }) => {
    const around = seats.filter((seat) => seat.tableNo === tableNo && seat.slotType !== 'DISABLED')
    return around.map(({ posX, posZ }) => {
      // A seat exactly at the table's centre has distance 0; the 1 avoids a division by zero and
      // leaves its plate in the centre.
      const away = Math.hypot(posX - x, posZ - z) || 1
      // Part of the way from centre to seat. With radius 1.2 and a seat 1.9 away, 0.95 / 1.9 = 0.5
      // puts the plate halfway, 0.25 inside the edge.
      const share = Math.max(0.7, radius - 0.25) / away
      return { position: [x + (posX - x) * share, 0.778, z + (posZ - z) * share] as const }
    })
  })
  return { parts: [floor(sign('plate'), [0.3, 0.3], [0, 0, 0])], places }
}
