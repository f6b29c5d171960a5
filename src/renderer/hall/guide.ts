import { seatInstanceColor } from '../seatColors.ts'
import {
  areaPose,
  freeSeatArea,
  guidePoints,
  isShared,
  seatWalk,
  type FreeSeatArea,
  type Guest,
} from './guidePlan.ts'
import { between, flight, seatPose, type CameraPath, type Pose } from './camera.ts'
import type { SeatSceneController } from './controller.ts'
import { curveOf, markArea, markWay } from './guideMarks.ts'
import type { Point } from './parts.ts'
import { SEAT_THEME_PRESETS } from './theme.ts'

const INTRO = 620
const WALK = 2850
const SETTLE = 780

const gently = (share: number) => (share < 0.5 ? 4 * share ** 3 : 1 - (2 - 2 * share) ** 3 / 2)

/**
 * Leads a guest to the own seat: marks it, draws the way on the floor and walks there. `label` hears in every frame
 * where the seat is in the picture.
 */
export function guideToSeat(
  scene: SeatSceneController,
  guest: Guest,
  label: (position: { x: number; y: number } | undefined) => void,
) {
  const isWarm = guest.hall.themePreset === 'HOTEL_WARM'
  const area = freeSeatArea(guest)
  const marks = [...markArea(area, isWarm), ...markWay(guidePoints(guest, area), isWarm)]
  const [x, , z] = area.center
  const labelY = { EXACT_SEAT: area.max[1] + 1.85, TABLE_FREE: 2.38, ZONE_FREE: area.max[1] + 2.34 }[
    area.mode
  ]
  scene.add(
    marks.map(({ mesh }) => mesh),
    (now) => {
      for (const { move } of marks) move?.(now)
      label(scene.locate([x, labelY, z]))
    },
  )

  return {
    focusMySeat: () => scene.follow(flight(scene.pose(), areaPose(area) ?? seatPose(guest.seat), 950)),
    /** `onDone` hears whether the walk got there, or was stopped by a finger or another move. */
    walkToMySeat: (onDone?: (arrived: boolean) => void) =>
      scene.follow({ ...walk(scene.pose(), guest, area), ended: onDone }),
  }
}

function walk(from: Pose, guest: Guest, area: FreeSeatArea): CameraPath {
  const { way, looks } = seatWalk(guest, area)
  const [first, arriving, seat] = looks
  const curve = curveOf(way)
  return {
    duration: INTRO + WALK + SETTLE,
    poseAt(elapsed) {
      if (elapsed <= INTRO) {
        const share = gently(elapsed / INTRO)
        return {
          position: between(from.position, way[0]!, share),
          target: between(from.target, first, share),
        }
      }
      const walked = Math.min(1, (elapsed - INTRO) / WALK)
      const share = gently(walked)
      const [x, y, z] = curve.getPointAt(share).toArray()
      const step = 0.022 * Math.sin(6 * Math.PI * walked) * (1 - share)
      const settled = Math.max(0, (elapsed - INTRO - WALK) / SETTLE)
      const look: Point = between(first, arriving, share)
      return { position: [x, y + step, z], target: between(look, seat, 0.45 * (1 - (1 - settled) ** 3)) }
    },
  }
}

/** Seating colours as the guest sees them: where one may sit, and neighbours who show themselves. */
export function guestColors(guest: Guest, neighbors: Set<string>): string[] {
  const { colors } = SEAT_THEME_PRESETS[guest.hall.themePreset]
  return guest.seats.map((seat) => {
    if (seat.id === guest.seat.id || isShared(guest, seat)) return colors.mine
    return neighbors.has(seat.id) ? colors.neighbor : seatInstanceColor(seat, 'zone', colors)
  })
}
