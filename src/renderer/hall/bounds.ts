import { clamp } from '@/services/format/number.ts'
import type { Hall } from './hall.ts'

/** The stage's front edge stands here, its deck this high; the audience sits beyond, facing it. */
export const STAGE = { front: 1.65, height: 0.62, depth: 4.2, screenZ: -1.85 }

/** How large a room must be to hold its seats. It stands across x = 0. */
export function hallBounds({ seats, hallWidth, hallDepth }: Hall) {
  let side = 8
  let minZ = -3
  let maxZ = 16
  let maxY = 1.5
  for (const { posX, posY, posZ } of seats) {
    side = Math.max(side, Math.abs(posX) + 2.6)
    minZ = Math.min(minZ, posZ - 3.6)
    maxZ = Math.max(maxZ, posZ + 3.8)
    maxY = Math.max(maxY, posY + 1.5)
  }
  const width = Math.max(hallWidth, 2 * side + 4.5)
  const front = -3.8
  const back = Math.max(maxZ + 2.8, front + Math.max(hallDepth, maxZ - minZ + 5.5))
  const stageWidth = clamp(0.56 * width, 9.6, 0.72 * width)
  const screenWidth = Math.min(0.84 * stageWidth, 11.4)
  return {
    width,
    front,
    back,
    length: back - front,
    height: Math.max(9.2, maxY + 6.4),
    stageWidth,
    screenWidth,
    screenHeight: clamp(0.33 * screenWidth, 2.9, 3.85),
  }
}

export type HallBounds = ReturnType<typeof hallBounds>
