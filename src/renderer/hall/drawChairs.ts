import type { HallSeat } from './hall.ts'
import { box, floor, metal, pad, type Furniture, type Part } from './parts.ts'
import type { SeatTheme } from './theme.ts'

const MANY = 500
const VERY_MANY = 1000

/** A chair for each seat, in the order of the seats. */
export const drawChairs = (seats: HallSeat[], theme: SeatTheme): Furniture => ({
  parts: chair(seats.length, theme),
  places: seats.map(({ posX, posY, posZ, rotationY, slotType }) => ({
    position: [posX, posY, posZ],
    turn: rotationY,
    hidden: slotType === 'DISABLED',
  })),
})

/** Who sits in it faces the stage. The more there are, the plainer they get. */
function chair(count: number, theme: SeatTheme): Part[] {
  const seat = { finish: 'seat' } as const
  const frame = metal(theme.frameMetalHex)
  const steps = count < MANY ? 4 : count < VERY_MANY ? 2 : 1
  return [
    pad(seat, [0.48, 0.47, 0.11, 0.07, steps], [0, 0.43, 0], [-Math.PI / 2, 0]),
    pad(seat, [0.47, 0.51, 0.08, 0.1, steps], [0, 0.7, 0.205], [0.11, 0]),
    ...[-0.24, 0.24].map((x) => box(frame, [0.055, 0.05, 0.34], [x, 0.58, 0])),
    box(metal(theme.legMetalHex), [0.04, 0.4, 0.04], [0, 0.2, 0]),
    ...(count < VERY_MANY ? [floor({ finish: 'shadow' }, [0.8, 0.8], [0, 0.012, 0])] : []),
  ]
}

/** A golden name plate on the back of each VIP's and speaker's chair. */
export const drawNamePlates = (seats: HallSeat[], theme: SeatTheme): Furniture => ({
  parts: [box(metal(theme.wallGoldTrim), [0.32, 0.036, 0.088], [0, 0.96, 0.235])],
  places: seats
    .filter(({ slotType }) => slotType === 'VIP_SEAT' || slotType === 'STAGE_SEAT')
    .map(({ posX, posY, posZ, rotationY }) => ({ position: [posX, posY, posZ], turn: rotationY })),
})
