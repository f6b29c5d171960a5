import { clamp } from '@/services/format/number.ts'
import type { Hall, HallSection } from './hall.ts'
import { board, box, floor, light, paint, pattern, sign, type Part } from './parts.ts'
import type { SeatTheme } from './theme.ts'

const AISLE = 1.25 // a wider gap between two seats is one to walk in
const RUNNER = 2.08
const BESIDE = 1.4 // metres of step on either side of a row, wide enough for its number

/** A row of seats and the step that it stands on. */
interface RowBand {
  no: number
  y: number
  front: number
  back: number
  left: number
  right: number
  /** Where people walk between its seats */
  aisles: number[]
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

function rowBands({ seats, layoutType }: Hall): RowBand[] {
  const depth = layoutType === 'CLASSROOM' ? 1.62 : 1.15
  const rows = new Map<number, typeof seats>()
  for (const seat of seats) {
    const no = Number(seat.rowNo)
    if (no > 0 && seat.slotType !== 'STAGE_SEAT') rows.set(no, [...(rows.get(no) ?? []), seat])
  }
  const bands = [...rows].map(([no, row]) => {
    const xs = row.map(({ posX }) => posX).sort((a, b) => a - b)
    const z = mean(row.map(({ posZ }) => posZ))
    const half = Math.max(4, xs.at(-1)! - xs[0]! + 2 * BESIDE) / 2
    const middle = (xs[0]! + xs.at(-1)!) / 2
    return {
      no,
      y: mean(row.map(({ posY }) => posY)),
      front: z - depth / 2,
      back: z + depth / 2,
      left: middle - half,
      right: middle + half,
      aisles: xs.flatMap((x, n) => (n && x - xs[n - 1]! > AISLE ? (x + xs[n - 1]!) / 2 : [])),
    }
  })
  bands.sort((a, b) => a.no - b.no)
  // A cross aisle lies as high as the row before it
  return bands.map((band, n) => ({ ...band, back: Math.max(band.back, bands[n + 1]?.front ?? 0) }))
}

/** Steps of a sloped hall, row numbers in the aisles, names before the sections. */
export function drawRows(hall: Hall, theme: SeatTheme): Part[] {
  const bands = rowBands(hall)
  const numbered = bands.filter((_, n) => bands.length <= 24 || n % 2 === 0 || n === bands.length - 1)
  return [
    ...bands.flatMap((band, n) => (band.y > 0.02 ? riser(band, bands[n - 1]?.y ?? 0, theme) : [])),
    ...numbered.flatMap(rowNumbers),
    ...hall.sections.map(sectionName),
    ...backSteps(bands.at(-1), theme),
  ]
}

function riser({ y, front, back, left, right, aisles }: RowBand, before: number, theme: SeatTheme): Part[] {
  const [width, depth] = [right - left, back - front]
  const [x, z] = [(left + right) / 2, (front + back) / 2]
  const rise = Math.max(0.06, y - before)
  const carpeted = aisles.some((aisle) => Math.abs(aisle) < 0.75)
  return [
    box(paint(theme.riserHex), [width, y, depth], [x, y / 2, z]),
    box(light(theme.riserEdgeHex), [width, 0.028, 0.03], [x, y + 0.014, front]),
    ...(carpeted
      ? [
          floor(pattern('runner', 1, 0.5), [RUNNER, depth + 0.03], [0, y + 0.012, z]),
          board(pattern('runner', 1, 0.1), [RUNNER, rise], [0, y - rise / 2, front - 0.008], [0, Math.PI]),
        ]
      : []),
  ]
}

function rowNumbers({ no, y, front, back, left, aisles }: RowBand): Part[] {
  const places = aisles.length > 2 ? [aisles[0]!, aisles.at(-1)!] : aisles.length ? aisles : [left + 0.45]
  const look = sign('row', `${no} 排`)
  return places.map((x) => floor(look, [0.84, 0.32], [x, y + 0.026, (front + back) / 2]))
}

function sectionName({ name, color, minX, maxX, centerX, frontZ }: HallSection): Part {
  const width = clamp(0.45 * (maxX - minX), 2.2, 3.6)
  const depth = 0.35 * width
  const z = Math.max(2.6, frontZ - 0.9 - depth / 2) // desks of the first row don't cover it
  return floor(sign('section', name, color), [width, depth], [centerX, 0.045, z])
}

/** The way down behind the last row. */
function backSteps(last: RowBand | undefined, theme: SeatTheme): Part[] {
  if (!last || last.y <= 0.05) return []
  const count = Math.max(3, Math.round(last.y / 0.35))
  const depth = Math.min(0.44, 5 / count) // the back wall is 6 m away
  return Array.from({ length: count }, (_, step) => {
    const height = last.y * (1 - (step + 1) / (count + 1))
    const z = last.back + (step + 0.5) * depth
    return [
      box(paint(theme.riserHex), [2.14, height, depth], [0, height / 2, z]),
      floor(pattern('runner', 1, 0.2), [RUNNER, depth + 0.02], [0, height + 0.012, z]),
    ]
  }).flat()
}
