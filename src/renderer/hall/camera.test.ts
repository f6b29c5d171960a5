/*
 * Checks the camera's arithmetic without drawing anything: poses go in, poses come out, and
 * distances and heights are compared. Only the overview needs a real three.js camera, to project
 * the seats as a picture would show them.
 */
import { PerspectiveCamera, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { placeSeats } from '../../../sandbox/logistics/placeSeats.ts'
import { toSeatSlot } from '../seatRecords.ts'
import { hallBounds } from './bounds.ts'
import { fieldOfView, flight, overviewPose, panned, stagePose, turned, zoomed, type Pose } from './camera.ts'
import { toHall } from './hall.ts'

const away = ({ position, target }: Pose) => new Vector3(...position).distanceTo(new Vector3(...target))
/**
 * 5 above its target and 5 behind it: about 7.07 away, at 45 degrees.
 */
const pose: Pose = { position: [0, 5, 10], target: [0, 0, 5] }

it.each([
  [{ layoutType: 'THEATER', rows: 26, cols: 36, tierStep: 0.24 }, 1.25],
  [{ layoutType: 'THEATER', rows: 3, cols: 48 }, 0.7],
  [{ layoutType: 'BANQUET', tableCount: 60, tablesPerRow: 2 }, 2],
])('the overview shows every seat: %j in a picture of %d to 1', (template, aspect) => {
  // Shifted 12 sideways, so that a pose which takes the hall's middle for the middle of the seats
  // fails.
  const seats = placeSeats(template).seats.map((seat) => toSeatSlot({ ...seat, posX: seat.posX + 12 }))
  const { position, target } = overviewPose(seats, hallBounds(toHall({}, seats, 'GALA_DARK')), aspect)
  const camera = new PerspectiveCamera(fieldOfView(aspect), aspect)
  camera.position.set(...position)
  camera.lookAt(...target)
  // Projecting uses the camera's world matrix, which otherwise is brought up to date only when
  // rendering.
  camera.updateMatrixWorld()
  const seen = seats.map(({ posX, posY, posZ }) => new Vector3(posX, posY + 0.5, posZ).project(camera))
  // The picture runs from -1 to 1 on both axes. The overview fits its points within 0.9, which
  // leaves a little slack here.
  expect(Math.max(...seen.map(({ x, y }) => Math.max(Math.abs(x), Math.abs(y))))).toBeLessThan(0.95)
})

it('a hand turns the camera, but neither over the top nor under the floor', () => {
  expect(away(turned(pose, 40, 40))).toBeCloseTo(away(pose))
  // The angle from the vertical stops at 0.16, so the camera stays behind its target, at z of
  // about 6.1. The other way it stops 0.04 short of level, about 0.28 above the floor.
  expect(turned(pose, 0, 9999).position[2]).toBeGreaterThan(5)
  expect(turned(pose, 0, -9999).position[1]).toBeGreaterThan(0)
})

it('whoever looks up at the stage from a seat keeps that height when turning', () => {
  const seat = toSeatSlot({ posX: 2, posZ: 9 })
  // The target is at least 1.89 high, above the eyes at 1.32, so the angle is already past the
  // usual lowest one and must not be pulled back to it.
  const up = stagePose(seat, hallBounds(toHall({}, [seat], 'GALA_DARK')))
  expect(turned(up, 5, 0).position[1]).toBeCloseTo(up.position[1])
})

it('whoever sits on the stage sees the audience, not the screen behind', () => {
  const seat = toSeatSlot({ slotType: 'STAGE_SEAT', posY: 0.62 })
  const { position, target } = stagePose(seat, hallBounds(toHall({}, [seat], 'GALA_DARK')))
  expect(target[2]).toBeGreaterThan(position[2])
})

it('zooming ends near the target and at the far end; moving takes the target along', () => {
  expect(away(zoomed(pose, -99, 65))).toBeCloseTo(2.2)
  expect(away(zoomed(pose, 999, 65))).toBeCloseTo(65)
  // The camera looks along -z, so 30 px to the right move it and its target by about 0.3 to the
  // left.
  const moved = panned(pose, 30, 0)
  expect(moved.target[0]).toBeLessThan(0)
  expect(away(moved)).toBeCloseTo(away(pose))
})

it('a flight ends where it leads', () => {
  const to: Pose = { position: [3, 2, 1], target: [1, 2, 3] }
  const { poseAt } = flight(pose, to, 900)
  // Exact equality works because the share is exactly 0 and 1 at the ends, and whole numbers leave
  // nothing to round.
  expect(poseAt(0)).toEqual(pose)
  expect(poseAt(900)).toEqual(to)
})
