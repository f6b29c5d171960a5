import { PerspectiveCamera, Vector3, WebGLRenderer, type Object3D } from 'three'
import { appVisible } from '@/platform/pages.ts'
import { clamp } from '@/services/format/number.ts'
import { hallBounds, type HallBounds } from './bounds.ts'
import {
  fieldOfView,
  flight,
  overviewPose,
  panned,
  seatPose,
  stagePose,
  turned,
  zoomed,
  type CameraPath,
  type Pose,
} from './camera.ts'
import { listenToGestures } from './gestures.ts'
import type { Hall, HallSeat } from './hall.ts'
import type { Point } from './parts.ts'
import { seatAt } from './seatAt.ts'
import { buildScene, clear, recolor, type BuiltScene } from './scene.ts'

interface SceneReports {
  /** A seat was tapped: its place in the list */
  select: (index: number) => void
  /** The phone took the picture away and hasn't given it back */
  lost: () => void
}

interface Shown extends BuiltScene {
  hall: Hall
  room: HallBounds
  /** Moves what was added to the hall */
  move?: (now: number) => void
}

const PATIENCE = 3000 // for a picture that was taken away

/** Shows halls in an element, and draws only when something changes. Throws where there is no WebGL. */
export function openSeatScene(mount: HTMLElement, on: SceneReports) {
  const renderer = new WebGLRenderer({ antialias: true, powerPreference: 'high-performance' })
  const canvas = renderer.domElement
  const camera = new PerspectiveCamera()
  let shown: Shown | undefined
  let pose: Pose = { position: [0, 10, 20], target: [0, 0, 0] }
  let path: (CameraPath & { start: number }) | undefined
  let frame = 0

  // ---------- Drawing ----------

  const draw = () => void (frame ||= requestAnimationFrame(drawNow))

  function drawNow(now: number) {
    frame = 0
    if (!shown) return
    if (path) {
      const elapsed = clamp(now - path.start, 0, path.duration)
      pose = path.poseAt(elapsed)
      if (elapsed < path.duration) draw()
      else leave(true)
    }
    camera.position.set(...pose.position)
    camera.lookAt(...pose.target)
    renderer.render(shown.scene, camera)
    if (shown.move) {
      shown.move(now)
      draw()
    }
  }

  function measure() {
    const { clientWidth: width, clientHeight: height } = mount
    if (!width || !height) return // on a tab that doesn't show
    const seats = shown?.hall.seats.length ?? 0
    renderer.setPixelRatio(Math.min(devicePixelRatio, seats >= 1000 ? 1.5 : seats >= 500 ? 1.75 : 2))
    renderer.setSize(width, height)
    camera.aspect = width / height
    camera.fov = fieldOfView(camera.aspect)
    camera.updateProjectionMatrix()
  }

  // ---------- Camera ----------

  function follow(next: CameraPath) {
    leave(false)
    path = { ...next, start: performance.now() }
    draw()
  }
  function leave(arrived: boolean) {
    const left = path
    path = undefined
    left?.ended?.(arrived)
  }
  const fly = (to: Pose, duration: number) => follow(flight(pose, to, duration))
  const steer = (next: (pose: Pose) => Pose) => {
    pose = next(pose)
    draw()
  }
  const overview = ({ hall, room }: Shown) => overviewPose(hall.seats, room, camera.aspect)
  const farthest = ({ room }: Shown) => Math.max(65, 1.48 * Math.max(room.width, room.length))

  const endGestures = listenToGestures(canvas, {
    start: () => leave(false),
    turn: (dx, dy) => steer((pose) => turned(pose, dx, dy)),
    move: (dx, dy) => steer((pose) => panned(pose, dx, dy)),
    zoom: (step) => shown && steer((pose) => zoomed(pose, step, farthest(shown!))),
    tap({ x, y }) {
      const { left, top } = canvas.getBoundingClientRect()
      const index = shown && seatAt({ x: x - left, y: y - top }, mount, camera, shown)
      if (index !== undefined) on.select(index)
    },
  })

  // ---------- Life ----------

  let giveUp: ReturnType<typeof setTimeout> | undefined
  function wait() {
    giveUp = setTimeout(() => (appVisible.value ? on.lost() : wait()), PATIENCE)
  }
  const life = new AbortController()
  const restored = () => {
    clearTimeout(giveUp)
    draw()
  }
  canvas.addEventListener('webglcontextlost', wait, life)
  canvas.addEventListener('webglcontextrestored', restored, life)

  renderer.debug.checkShaderErrors = false // asking would hold up the first picture
  const sizes = new ResizeObserver(() => {
    measure()
    drawNow(performance.now()) // a canvas is blank after a change of size
  })
  sizes.observe(mount)
  mount.append(canvas)

  return {
    /** Builds and draws a hall in place of the one before. The same hall is seen from where it was. */
    show(hall: Hall, colors: string[]) {
      const before = shown
      const room = hallBounds(hall)
      shown = { hall, room, ...buildScene(hall, room, draw) }
      recolor(shown.chairs, colors)
      measure()
      if (before?.hall.id !== hall.id) {
        leave(false)
        pose = overview(shown)
      }
      drawNow(performance.now())
      if (before) clear(before.scene) // only now: both use the same programs, which are slow to make
    },
    setColors(colors: string[]) {
      if (shown) recolor(shown.chairs, colors)
      draw()
    },
    follow,
    pose: () => pose,
    /** Things that move by themselves: while they are there, every frame is drawn. */
    add(things: Object3D[], move: (now: number) => void) {
      shown?.scene.add(...things)
      if (shown) shown.move = move
      draw()
    },
    /** Where a label for a point of the hall goes, in px; undefined when the point isn't in the picture. */
    locate(point: Point) {
      const { x, y, z } = new Vector3(...point).project(camera)
      if (z >= 1 || Math.abs(x) > 1.1 || Math.abs(y) > 1.1) return undefined
      const { clientWidth: width, clientHeight: height } = mount
      return {
        x: Math.max(92, Math.min(width - 92, ((x + 1) / 2) * width)),
        y: Math.max(72, Math.min(height - 24, ((1 - y) / 2) * height)),
      }
    },
    focusOverview: () => shown && fly(overview(shown), 900),
    focusSeat: (seat: HallSeat) => fly(seatPose(seat), 850),
    focusPov: (seat: HallSeat) => shown && fly(stagePose(seat, shown.room), 950),
    dispose() {
      life.abort()
      leave(false)
      cancelAnimationFrame(frame)
      clearTimeout(giveUp)
      sizes.disconnect()
      endGestures()
      if (shown) clear(shown.scene)
      shown = undefined
      renderer.dispose()
      renderer.forceContextLoss() // a phone has few, and frees them late
      canvas.remove()
    },
  }
}

export type SeatSceneController = ReturnType<typeof openSeatScene>
