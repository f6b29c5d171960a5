/*
 * Works out the desks that go with the seats, as plain boxes in hall coordinates. Row desks follow
 * the seats: these are grouped into rows, rows are cut into runs at the aisles, and each run gets
 * one desk. The desks of a U depend only on the measures of the hall, not on where anyone sits.
 * The stage lies towards smaller z, so a desk stands at a smaller z than its seats.
 */
import type { Hall, HallSeat } from './hall.ts'
import { box, metal, paint, type Part } from './parts.ts'
import type { SeatTheme } from './theme.ts'

/**
 * `gap` is the widest step between neighbours who still share a desk, `beside` what the desk adds
 * to the distance between its outer seats, `top` the depth of its top.
 */
const VIP = { gap: 1.55, beside: 1.02, top: 0.52, cloth: '#8B1A26' }
const PLAIN = { gap: 1.35, beside: 0.84, top: 0.46 }

/** Long desks: one for each run of seats that no aisle parts. */
export function drawRowDesks({ seats, layoutType }: Hall, theme: SeatTheme): Part[] {
  const seated = seats.filter(({ slotType }) =>
    layoutType === 'THEATER' ? slotType === 'VIP_SEAT' : slotType === 'VIP_SEAT' || slotType === 'SEAT',
  )
  const rows = new Map<string, HallSeat[]>()
  for (const seat of seated) {
    // Seats without a row number form a row with those at the same depth.
    const row = seat.rowNo || String(seat.posZ)
    rows.set(row, [...(rows.get(row) ?? []), seat])
  }
  return [...rows.values()].flatMap((row) => {
    // The first seat in the list decides for its whole row, gap included.
    const isVip = row[0]!.slotType === 'VIP_SEAT'
    return runs(row, (isVip ? VIP : PLAIN).gap).flatMap((run) => desk(run, isVip, theme))
  })
}

/**
 * Sorts a copy by x, as neighbours in the list needn't be neighbours in the hall. With a gap of
 * 1.35, seats at 0, 0.78 and 3 give two runs: the first two, and the last alone.
 */
function runs(row: HallSeat[], gap: number): HallSeat[][] {
  const found: HallSeat[][] = []
  for (const seat of row.toSorted((a, b) => a.posX - b.posX)) {
    const run = found.at(-1)
    if (run && seat.posX - run.at(-1)!.posX <= gap) run.push(seat)
    else found.push([seat])
  }
  return found
}

function desk(run: HallSeat[], isVip: boolean, theme: SeatTheme): Part[] {
  const [first, last] = [run[0]!, run.at(-1)!]
  // Plain seats at 0 and 0.78 get a desk of 1.62 around x = 0.39; a single one would get 0.84, and
  // so gets 0.95.
  const length = Math.max(0.95, last.posX - first.posX + (isVip ? VIP : PLAIN).beside)
  const x = (first.posX + last.posX) / 2
  const y = first.posY
  const z = first.posZ - 0.56
  const trim = metal(theme.deskTrimHex)
  if (isVip) {
    const cloth = paint(VIP.cloth)
    return [
      box(cloth, [length, 0.055, VIP.top], [x, y + 0.74, z]),
      box(cloth, [length - 0.02, 0.68, 0.48], [x, y + 0.37, z]),
      box(trim, [length + 0.02, 0.028, 0.028], [x, y + 0.73, z - 0.26]),
      ...run.map(({ posX }) => box(paint('#F8FAFC'), [0.24, 0.11, 0.06], [posX, y + 0.82, z - 0.08])),
    ]
  }
  return [
    box(paint(theme.deskTopHex), [length, 0.055, PLAIN.top], [x, y + 0.74, z]),
    box(paint(theme.deskApronHex), [length - 0.02, 0.58, 0.04], [x, y + 0.43, z - 0.19]),
    box(trim, [length + 0.02, 0.028, 0.028], [x, y + 0.73, z - 0.22]),
  ]
}

/** Three desks that open towards the stage; a fourth closes the square. */
export function drawUDesks({ uWidth, uDepth, startZ, closedTop }: Hall, theme: SeatTheme): Part[] {
  // The outer edges nearly line up: with a width of 8, the side desks reach out to 3.52 and those
  // across to 3.5.
  const side = uWidth / 2 - 0.82
  const front = startZ + (closedTop ? 0.48 : 0)
  // The desk across is centred 0.82 before the end and 0.68 deep, so 0.48 is where its far edge
  // lies and the side desks end flush with it.
  const back = startZ + uDepth - 0.48
  const across = (z: number) => block(uWidth - 1, 0.68, 0, z)
  const block = (width: number, depth: number, x: number, z: number) => [
    box(paint(theme.deskTopHex), [width, 0.06, depth], [x, 0.74, z]),
    box(paint(theme.deskApronHex), [width - 0.08, 0.7, depth - 0.08], [x, 0.35, z]),
  ]
  return [
    ...[-side, side].flatMap((x) => block(0.68, back - front, x, (front + back) / 2)),
    ...across(startZ + uDepth - 0.82),
    ...(closedTop ? across(startZ + 0.82) : []),
  ]
}
