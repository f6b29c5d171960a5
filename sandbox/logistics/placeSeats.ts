/**
 * How the stand-in backend furnishes a new hall: places and numbers of its seats, and what the 3D view draws around
 * them.
 */
export interface HallTemplate {
  /**
   * `BANQUET` and `USHAPE` have layouts of their own; any other value is laid out in rows, where
   * `CLASSROOM` just gets more depth per row.
   */
  layoutType: string
  numberingRule?: string
  /**
   * Has to be a key of `sections` when given; without it the rows are one undivided block.
   */
  sectionSplitMode?: string
  rows?: number
  cols?: number
  /**
   * Counted from the front: the first `vipRows` rows are the VIP ones.
   */
  vipRows?: number
  /** Seats of a VIP row, where they differ */
  vipCols?: number | null
  vipHasDesk?: boolean
  /**
   * Row numbers as people count them, from 1: a 3 leaves a gap behind the third row.
   */
  crossAisleAfterRows?: number[] | null
  /** How far each row stands above the one before */
  tierStep?: number
  /**
   * `stageSeatCount` has an effect only when this is set, and only in halls with rows.
   */
  includeStageSeats?: boolean
  stageSeatCount?: number
  banquetStyle?: string
  tableCount?: number
  seatsPerTable?: number
  tablesPerRow?: number
  vipTableCount?: number
  leftWingSeats?: number
  rightWingSeats?: number
  bottomSeats?: number
  closedTop?: boolean
}

export interface PlacedSeat {
  slotType: 'SEAT' | 'VIP_SEAT' | 'STAGE_SEAT'
  /** "VIP", "STAGE", or the section */
  zoneCode: string
  displayLabel: string
  /**
   * Left out for seats on the stage, at tables and in a U shape.
   */
  rowNo?: number
  /** As it is printed */
  colNo?: number
  tableNo?: number
  seatNo: number
  posX: number
  posY: number
  posZ: number
  /**
   * In radians: 0 for the rows of a hall, π for the stage seats, which face the other way.
   */
  rotationY: number
}

interface Furnished {
  seats: PlacedSeat[]
  layoutConfig: Record<string, unknown>
}

/**
 * Gives 0 to count - 1. `spread` centres these: 4 places 0.9 apart lie at -1.35, -0.45, 0.45 and
 * 1.35, and a count of 0 gives an empty list.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index)
/** Places around 0 */
const spread = (count: number, apart: number) => numbers(count).map((n) => (n - (count - 1) / 2) * apart)

/**
 * Picks the layout. Stage seats are appended behind those of the hall, so consumers that take
 * seats in order reach them last.
 */
export function placeSeats(template: HallTemplate): Furnished {
  if (template.layoutType === 'BANQUET') return roundTables(template)
  if (template.layoutType === 'USHAPE') return uShape(template)
  const hall = rows(template)
  return { ...hall, seats: [...hall.seats, ...platform(template)] }
}

// ---------- Rows ----------

const sections: Record<string, { shares: number[]; aisle: number }> = {
  SINGLE: { shares: [1], aisle: 0 },
  LEFT_RIGHT: { shares: [0.5, 0.5], aisle: 2.9 },
  LEFT_CENTER_RIGHT: { shares: [0.25, 0.5, 0.25], aisle: 2.4 },
}

/**
 * Walks the rows from front to back, carrying the depth `posZ` along, and derives section, number
 * and position of each seat from its index within the row.
 */
function rows(template: HallTemplate): Furnished {
  const { layoutType, rows = 10, cols = 16, vipRows = 0, vipCols, tierStep = 0, vipHasDesk } = template
  const { shares, aisle } = sections[template.sectionSplitMode ?? 'SINGLE']!
  const seats: PlacedSeat[] = []
  // Must agree with `frontZ` in `anchors`, which repeats this depth of the first row.
  let posZ = 4.8
  for (const row of numbers(rows)) {
    const isVip = row < vipRows
    // A `vipCols` of null or 0 falls back to `cols`.
    const count = (isVip && vipCols) || cols
    // Running totals of the shares mark where each section ends: 16 seats split in 0.25, 0.5 and
    // 0.25 give 4, 12 and 16. Seat 4 is the first one below 12 but not below 4, so it opens the
    // second section. The last end equals `count`, so every seat finds a section.
    const ends = shares.map((_, n) => Math.round(count * shares.slice(0, n + 1).reduce((a, b) => a + b)))
    const sectionOf = (seat: number) => ends.findIndex((end) => seat < end)
    const apart = count < cols ? 1.1 : 0.78 // fewer seats, more room for each
    // An aisle replaces the normal gap between two seats instead of adding to it, hence `aisle -
    // apart`. For 16 seats in three sections: 15 × 0.78 + 2 × 1.62 = 14.94. Half of it is taken
    // off each `posX` below to centre the row on 0.
    const width = (count - 1) * apart + (shares.length - 1) * (aisle - apart)
    for (const seat of numbers(count)) {
      const section = sectionOf(seat)
      const seatNo = numberOf(seat, count, row, template.numberingRule)
      seats.push({
        slotType: isVip ? 'VIP_SEAT' : 'SEAT',
        zoneCode: isVip ? 'VIP' : 'ABC'[section]!,
        displayLabel: `${row + 1}排${seatNo}座`,
        rowNo: row + 1,
        colNo: seatNo,
        seatNo,
        posX: seat * apart + section * (aisle - apart) - width / 2,
        posY: row * tierStep,
        posZ,
        rotationY: 0,
      })
    }
    // Moved on only after the whole row is placed, so its seats share one depth. In a theatre the
    // second row is at 5.95, or at 7.35 with a cross aisle after row 1.
    posZ += layoutType === 'CLASSROOM' ? 1.62 : 1.15
    if (template.crossAisleAfterRows?.includes(row + 1)) posZ += 1.4
  }
  return { seats, layoutConfig: { vipHasDesk, sectionAnchors: anchors(seats) } }
}

/**
 * Turns the index within a row, from 0, into the printed number. `SNAKE` reverses every second
 * row: with 5 seats, the second row reads 5, 4, 3, 2, 1.
 */
function numberOf(seat: number, count: number, row: number, rule = 'CENTER_OUT_ODD_EVEN') {
  if (rule === 'LEFT_TO_RIGHT') return seat + 1
  if (rule === 'SNAKE') return row % 2 ? count - seat : seat + 1
  // With an even count, the odd half is as long as the even one: 4 seats read 3, 1, 2, 4.
  const middle = Math.ceil(count / 2) // 5, 3, 1, 2, 4
  return seat < middle ? 2 * (middle - seat) - 1 : 2 * (seat - middle + 1)
}

const colors: Record<string, string> = { A: '#2563EB', B: '#D97706', C: '#059669' }

/** Where the name of each section is written */
function anchors(seats: PlacedSeat[]) {
  // VIP seats carry the zone code `VIP`, so they don't widen a section. Sections without seats are
  // dropped, as `Math.min` of nothing would be Infinity.
  return Object.keys(colors).flatMap((code) => {
    const own = seats.filter(({ zoneCode }) => zoneCode === code)
    if (!own.length) return []
    const xs = own.map(({ posX }) => posX)
    const [minX, maxX] = [Math.min(...xs), Math.max(...xs)]
    const color = colors[code]
    return { code, name: `${code}区`, color, minX, maxX, centerX: (minX + maxX) / 2, frontZ: 4.8 }
  })
}

/**
 * A count of 0 stands for "not wanted", so the caller can spread the result without asking.
 */
const platform = ({ includeStageSeats, stageSeatCount = 0 }: HallTemplate) =>
  spread(includeStageSeats ? stageSeatCount : 0, 0.95).map((posX, n): PlacedSeat => ({
    slotType: 'STAGE_SEAT',
    zoneCode: 'STAGE',
    displayLabel: `主席台${n + 1}座`,
    seatNo: n + 1,
    posX,
    posY: 0.62,
    posZ: 0,
    rotationY: Math.PI,
  }))

// ---------- Tables ----------

const RADIUS = 1.32

function roundTables(template: HallTemplate): Furnished {
  const { tableCount = 12, seatsPerTable = 10, tablesPerRow = 4, vipTableCount = 0, banquetStyle } = template
  const tables = numbers(tableCount).map((n) => {
    const row = Math.floor(n / tablesPerRow)
    // The last row may be shorter and is centred on its own: 10 tables in rows of 4 leave 10 - 8 =
    // 2, at x = -2.6 and 2.6.
    const inRow = Math.min(tablesPerRow, tableCount - row * tablesPerRow)
    const x = spread(inRow, 5.2)[n % tablesPerRow]!
    return { tableNo: n + 1, x, z: 6.6 + row * 5.2, radius: RADIUS, isVip: n < vipTableCount }
  })
  // A crescent leaves the side towards the stage open
  const turns =
    banquetStyle === 'CABARET'
      ? spread(seatsPerTable, (4 * Math.PI) / 3 / (seatsPerTable - 1))
      : spread(seatsPerTable, (2 * Math.PI) / seatsPerTable)
  // Chairs stand 1.32 + 0.55 = 1.87 from the table's centre. Angle 0 is the side away from the
  // stage, and the angles spread evenly around it: ten seats are 36° apart at a full table, while
  // `CABARET` runs from -120° to 120°.
  const seats = tables.flatMap(({ tableNo, x, z, isVip }) =>
    turns.map((rotationY, n): PlacedSeat => ({
      slotType: isVip ? 'VIP_SEAT' : 'SEAT',
      zoneCode: isVip ? 'VIP' : 'A',
      displayLabel: `${tableNo}号桌${n + 1}座`,
      tableNo,
      seatNo: n + 1,
      posX: x + Math.sin(rotationY) * (RADIUS + 0.55),
      posY: 0,
      posZ: z + Math.cos(rotationY) * (RADIUS + 0.55),
      rotationY,
    })),
  )
  return { seats, layoutConfig: { tables } }
}

function uShape(template: HallTemplate): Furnished {
  const { leftWingSeats = 8, rightWingSeats = 8, bottomSeats = 6, closedTop = false } = template
  const startZ = 4
  // 0.9 per seat plus 1.8 for the corners, but at least 7.2: six seats come to exactly that, eight
  // to 9. The depth below follows the longer wing in the same way.
  const uWidth = Math.max(7.2, bottomSeats * 0.9 + 1.8)
  const uDepth = Math.max(7.5, Math.max(leftWingSeats, rightWingSeats) * 0.9 + 1.8)
  // `side` is -1 for the left wing and 1 for the right; it sets both the sign of x and the
  // direction of the quarter turn.
  const wing = (count: number, side: number) =>
    spread(count, 0.9).map((z) => ({
      posX: (side * uWidth) / 2,
      posZ: startZ + uDepth / 2 + z,
      rotationY: (side * Math.PI) / 2,
    }))
  const across = (posZ: number, rotationY: number) =>
    spread(bottomSeats, 0.9).map((posX) => ({ posX, posZ, rotationY }))
  // This order is the numbering. With the default counts the left wing gets 1 to 8, the bottom 9
  // to 14, the right wing 15 to 22, and a closed top continues from 23. Both wings count away from
  // the stage end.
  const places = [
    ...wing(leftWingSeats, -1),
    ...across(startZ + uDepth, 0),
    ...wing(rightWingSeats, 1),
    ...(closedTop ? across(startZ, Math.PI) : []),
  ]
  const seats = places.map((place, n): PlacedSeat => ({
    slotType: 'SEAT',
    zoneCode: 'A',
    displayLabel: `${n + 1}座`,
    seatNo: n + 1,
    posY: 0,
    ...place,
  }))
  return { seats, layoutConfig: { uWidth, uDepth, startZ, closedTop } }
}
