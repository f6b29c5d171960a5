/*
 * Builds the shell of a hall as lists of parts: floor, walls, ceiling and lights, then the doors
 * and the stage with its screen. The functions change no state; they return descriptions with a
 * finish, a size, a position and sometimes a turn. x runs across the hall with 0 in its middle, y
 * goes up from the floor, and z grows from the stage to the back. What stands on both sides is
 * written once and mirrored through SIDES.
 */
import { clamp } from '@/services/format/number.ts'
import { STAGE, type HallBounds } from './bounds.ts'
import type { HallDoor } from './hall.ts'
import {
  ball,
  board,
  box,
  floor,
  glow,
  light,
  metal,
  paint,
  pattern,
  ring,
  sign,
  type Part,
} from './parts.ts'
import type { SeatTheme } from './theme.ts'

const SIDES = [-1, 1]
/**
 * Half a turn around the upright axis, for boards that face the stage, such as the back wall.
 */
const BACKWARDS = [0, Math.PI] as const

/**
 * Whole repeats, so that a pattern isn't cut at the edge: 20 m at 2.6 m give 7.69, so 8. Short
 * lengths still get `least`.
 */
const tiles = (length: number, each: number, least = 4) => Math.max(least, Math.round(length / each))

/** Floor, aisle, walls and lights. */
export function drawRoom(room: HallBounds, theme: SeatTheme, aisleEnd = room.back): Part[] {
  const { width, length, front, back, height } = room
  const middle = (front + back) / 2
  // The runner starts at z = 2.6 and ends at aisleEnd, which must lie beyond that. With aisleEnd
  // 20 it is 17.4 long and centred at 11.3.
  const aisle = aisleEnd - 2.6
  const carpet = pattern('carpet', tiles(width, 2.6), tiles(length, 2.6))
  const sideWall = pattern('wall', tiles(length, 3.2), 1)
  const endWall = pattern('wall', tiles(width, 3.2), 1)
  const cove = light(theme.wallCoveHex)
  return [
    floor(carpet, [width + 2, length + 2], [0, -0.01, middle]),
    floor(pattern('runner', 1, tiles(aisle, 2.2, 3)), [2.1, aisle], [0, 0.004, 2.6 + aisle / 2]),
    board(endWall, [width, height], [0, height / 2, front]),
    board(endWall, [width, height], [0, height / 2, back], BACKWARDS),
    floor(light(theme.wallBase), [width, length], [0, height, middle], [Math.PI, 0]),
    ...SIDES.flatMap((side) => [
      board(sideWall, [length, height], [(side * width) / 2, height / 2, middle], [0, (-side * Math.PI) / 2]),
      box(cove, [0.08, 0.08, length - 0.4], [side * (width / 2 - 0.06), height - 0.25, middle]),
    ]),
    ...pilasters(room, theme),
    ...chandeliers(room, theme),
  ]
}

function pilasters({ width, length, front, height }: HallBounds, theme: SeatTheme): Part[] {
  // About one pair per 6.5 m, between 2 and 5 pairs. A length of 20 gives 3, and dividing by count
  // + 1 puts them at a quarter, half and three quarters of the wall, so none stands in a corner.
  const count = clamp(Math.floor(length / 6.5), 2, 5)
  const depths = Array.from({ length: count }, (_, index) => front + ((index + 1) * length) / (count + 1))
  return SIDES.flatMap((side) =>
    depths.flatMap((z) => [
      box(metal(theme.wallGoldTrim), [0.28, height, 0.42], [side * (width / 2 - 0.14), height / 2, z]),
      box(light(theme.wallCoveHex), [0.06, height - 0.8, 0.06], [side * (width / 2 - 0.29), height / 2, z]),
      board(
        glow(theme.wallCoveHex),
        [5, 1.2 * height],
        [side * (width / 2 - 0.02), height / 2, z],
        [0, (-side * Math.PI) / 2],
      ),
    ]),
  )
}

function chandeliers({ width, length, front, back, height }: HallBounds, theme: SeatTheme): Part[] {
  const first = front + 5.6
  const second = front + 0.48 * length
  // The second line needs more than 7.5 m to the back wall and more than 4.2 m to the first. From
  // front 0 to back 24 the lines are at 5.6 and 11.52, so both hang; with back 20 the gap is just
  // 4, and one remains.
  const lines = second < back - 7.5 && second - first > 4.2 ? [first, second] : [first]
  const columns = width >= 15 ? [-0.26 * width, 0.26 * width] : [0]
  const glow = light(theme.chandelierGlow)
  return lines.flatMap((z) =>
    columns.flatMap((x) => [
      ring(metal(theme.chandelierGold), [0.96, 0.048], [x, height - 0.65, z]),
      ring(glow, [0.56, 0.035], [x, height - 0.79, z]),
      ball(glow, [0.11], [x, height - 0.87, z]),
    ]),
  )
}

export function drawDoors(doors: HallDoor[], { back }: HallBounds, theme: SeatTheme): Part[] {
  const frame = metal(theme.doorFrameHex)
  return doors.flatMap(({ x, z: wanted, label }) => {
    // A missing or zero z puts the door 0.6 before the back wall. The cap keeps it at least 0.22
    // before that wall: with back 20, a wanted 21 becomes 19.78.
    const z = Math.min(wanted || back - 0.6, back - 0.22)
    return [
      ...SIDES.map((side) => box(frame, [0.16, 2.55, 0.24], [x + side * 1.12, 1.275, z])),
      box(frame, [2.44, 0.2, 0.28], [x, 2.62, z]),
      board(paint(theme.doorBackHex), [2.08, 2.52], [x, 1.26, z + 0.04], BACKWARDS),
      box(paint(theme.ledFrameHex), [2.1, 0.68, 0.14], [x, 3.08, z]),
      board(sign('door', label), [2.04, 0.62], [x, 3.08, z - 0.08], BACKWARDS),
      board(sign('door', label), [2.04, 0.62], [x, 3.08, z + 0.08]),
    ]
  })
}

export function drawStage({ stageWidth, screenWidth, screenHeight }: HallBounds, theme: SeatTheme): Part[] {
  const { height, depth } = STAGE
  const deck = paint(theme.stageDeckHex)
  const gold = metal(theme.wallGoldTrim)
  // Fixes the lower edge of the screen at y = 1 whatever its height: 3 m high, it is centred at
  // 2.5 and ends at 4. The frame behind it has its front face at z = -1.88, 0.03 behind the
  // picture, so it shows just as a border.
  const screenY = 1 + screenHeight / 2
  return [
    box(deck, [stageWidth, height, depth], [0, height / 2, -0.45]),
    box(gold, [stageWidth + 0.08, 0.07, 0.08], [0, 0.6, 1.67]),
    box(light(theme.stageStepGlowHex), [stageWidth - 0.4, 0.045, 0.05], [0, 0.04, 1.68]),
    ...SIDES.flatMap((side) => steps(side * 0.36 * stageWidth, theme)),
    floor(glow(theme.stageStepGlowHex), [1.3 * stageWidth, 3.4], [0, 0.012, 2.4]),
    floor(glow(theme.dirFillColor), [1.2 * screenWidth, 3.6], [0, height + 0.01, -0.5]),
    board(glow(theme.dirFillColor), [2 * screenWidth, 2.4 * screenHeight], [0, screenY, -3.75]),

    board({ finish: 'screen' }, [screenWidth, screenHeight], [0, screenY, -1.85]),
    box(paint(theme.ledFrameHex), [screenWidth + 0.32, screenHeight + 0.32, 0.18], [0, screenY, -1.97]),
    box(gold, [screenWidth + 0.38, 0.07, 0.22], [0, 1.18 + screenHeight, -1.94]),
    box(gold, [screenWidth + 0.38, 0.07, 0.22], [0, 0.82, -1.94]),
    ...(stageWidth < 9 ? [] : banners(screenWidth / 2 + 1.145, screenHeight)),
    ...lectern(-0.31 * stageWidth, theme),
  ]
}

/**
 * Two boxes that both stand on the floor, so each is centred at half its height. The upper one
 * reaches to z = 2, a little over the lower one, which leaves no gap; the lit strips mark the two
 * front edges.
 */
function steps(x: number, theme: SeatTheme): Part[] {
  const deck = paint(theme.stageDeckHex)
  const edge = light(theme.wallCoveHex)
  return [
    box(deck, [1.75, 0.21, 0.58], [x, 0.105, 2.21]),
    box(deck, [1.75, 0.42, 0.34], [x, 0.21, 1.83]),
    box(edge, [1.68, 0.025, 0.03], [x, 0.215, 2.5]),
    box(edge, [1.68, 0.025, 0.03], [x, 0.425, 2]),
  ]
}

/**
 * Both are turned by 0.26 towards the middle of the hall, hence the opposite signs. drawStage
 * leaves them out when the stage is narrower than 9.
 */
const banners = (x: number, height: number): Part[] => [
  board(sign('banner', '盛典启幕'), [1.45, 0.86 * height], [-x, 1 + height / 2, -1.55], [0, 0.26]),
  board(sign('banner', '尊享席位'), [1.45, 0.86 * height], [x, 1 + height / 2, -1.55], [0, -0.26]),
]

/**
 * The heights are plain numbers and don't follow STAGE.height: the body's foot is at 1.16 - 0.54 =
 * 0.62. A change of the deck's height has to be carried over here, and in `steps` too.
 */
function lectern(x: number, theme: SeatTheme): Part[] {
  const gold = metal(theme.wallGoldTrim)
  return [
    box(paint(theme.podiumHex), [0.74, 1.08, 0.5], [x, 1.16, 0.72]),
    box(gold, [0.86, 0.06, 0.58], [x, 1.72, 0.74], [0.14, 0]),
    box(gold, [0.54, 0.04, 0.03], [x, 1.34, 0.98]),
    box(metal('#1E293B'), [0.024, 0.28, 0.024], [x, 1.86, 0.77], [-0.32, 0]),
  ]
}
