import { clamp } from '@/services/format/number.ts'
import type { HallBounds } from './bounds.ts'
import type { HallSeat } from './hall.ts'
import type { Point } from './parts.ts'

/** Where the camera stands and what it looks at: all there is to know of it, at every moment. */
export interface Pose {
  position: Point
  target: Point
}

const NEAREST = 2.2
const add = (a: Point, b: Point, times = 1): Point => [
  a[0] + b[0] * times,
  a[1] + b[1] * times,
  a[2] + b[2] * times,
]
const dot = (a: Point, b: Point) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2]

/** Degrees from top to bottom; an upright screen sees more. */
export const fieldOfView = (aspect: number) => (aspect < 0.85 ? 54 : 46)

// ---------- Turning, zooming and moving by hand ----------

/** The camera's place around its target: `theta` about the vertical, `phi` down from it. */
function orbitOf({ position, target }: Pose) {
  const [x, y, z] = add(position, target, -1)
  const radius = Math.hypot(x, y, z)
  return { radius, theta: Math.atan2(x, z), phi: Math.acos(y / radius) }
}

function around(target: Point, { radius, theta, phi }: ReturnType<typeof orbitOf>): Pose {
  const flat = radius * Math.sin(phi)
  return {
    target,
    position: add(target, [flat * Math.sin(theta), radius * Math.cos(phi), flat * Math.cos(theta)]),
  }
}

/** By pixels. Never straight from above, and never from below, unless the camera is there already. */
export function turned(pose: Pose, dx: number, dy: number): Pose {
  const { radius, theta, phi } = orbitOf(pose)
  const lowest = Math.max(phi, Math.PI / 2 - 0.04)
  return around(pose.target, {
    radius,
    theta: theta - 0.007 * dx,
    phi: clamp(phi - 0.006 * dy, 0.16, lowest),
  })
}

/** Metres away from the target for each unit; from far off every step is a longer one. */
export function zoomed(pose: Pose, step: number, farthest: number): Pose {
  const orbit = orbitOf(pose)
  const radius = orbit.radius + step * Math.max(1, orbit.radius / 10)
  return around(pose.target, { ...orbit, radius: clamp(radius, NEAREST, farthest) })
}

/** By pixels: the floor follows the hand. */
export function panned({ position, target }: Pose, dx: number, dy: number): Pose {
  const { radius, theta } = orbitOf({ position, target })
  const [sin, cos, step] = [Math.sin(theta), Math.cos(theta), 0.0014 * radius]
  const way: Point = [(-dx * cos - dy * sin) * step, 0, (dx * sin - dy * cos) * step]
  return { position: add(position, way), target: add(target, way) }
}

// ---------- Ways of its own ----------

/** A way that the camera takes by itself, until a finger stops it. Times in ms. */
export interface CameraPath {
  duration: number
  poseAt: (elapsed: number) => Pose
  ended?: (arrived: boolean) => void
}

export const between = (a: Point, b: Point, share: number) => add(a, add(b, a, -1), share)

/** Straight on; fast at first, then softly in. */
export const flight = (from: Pose, to: Pose, duration: number): CameraPath => ({
  duration,
  poseAt(elapsed) {
    const share = 1 - (1 - elapsed / duration) ** 3
    return {
      position: between(from.position, to.position, share),
      target: between(from.target, to.target, share),
    }
  },
})

/** Over the shoulder of whoever sits there. */
export const seatPose = ({ posX: x, posY: y, posZ: z }: HallSeat): Pose => ({
  position: [x + 1.85, y + 3.6, z + 4.35],
  target: [x, y + 0.75, z],
})

/** What whoever sits there sees of the stage; on the stage, of the audience. */
export const stagePose = (
  { posX: x, posY: y, posZ: z, slotType }: HallSeat,
  { screenHeight }: HallBounds,
): Pose => ({
  position: [x, y + 1.32, z + 0.32],
  target: slotType === 'STAGE_SEAT' ? [0, 1, 9] : [0, 0.62 + 0.44 * screenHeight, -1.65],
})

// The overview looks from behind and above, a little from the side: unit vectors of its picture
const BACK: Point = [0.24, 0.62, 0.747]
const FLAT = Math.hypot(BACK[0], BACK[2])
const RIGHT: Point = [BACK[2] / FLAT, 0, -BACK[0] / FLAT]
const UP: Point = [(-BACK[0] * BACK[1]) / FLAT, FLAT, (-BACK[2] * BACK[1]) / FLAT]

/** As near as the picture still holds every seat and the screen on the stage. */
export function overviewPose(
  seats: HallSeat[],
  { screenWidth, screenHeight }: HallBounds,
  aspect: number,
): Pose {
  const points = [
    ...seats.map(({ posX, posY, posZ }): Point => [posX, posY + 0.5, posZ]),
    ...[-0.5, 0.5].map((side): Point => [side * screenWidth, 1 + screenHeight, -1.85]),
  ]
  const half = Math.tan((fieldOfView(aspect) * Math.PI) / 360)

  /** Sight widens with the distance, to both ends of an axis: it must reach the outermost points. */
  function fit(axis: Point, low: number, high: number) {
    const reach = (side: number, widening: number) =>
      Math.max(...points.map((point) => side * dot(point, axis) + widening * dot(point, BACK)))
    const [above, below] = [reach(1, high), reach(-1, low)]
    return {
      distance: (above + below) / (low + high),
      middle: (distance: number) => (above - below + (low - high) * distance) / 2,
    }
  }
  const across = fit(RIGHT, 0.9 * half * aspect, 0.9 * half * aspect)
  const upright = fit(UP, 0.6 * half, 0.9 * half) // keys lie over the lower edge
  const distance = Math.max(across.distance, upright.distance)
  const sideways = add([0, 0, 0], RIGHT, across.middle(distance))
  const position = add(add(sideways, UP, upright.middle(distance)), BACK, distance)
  return { position, target: add(position, BACK, (0.9 - position[1]) / BACK[1]) }
}
