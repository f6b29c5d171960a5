/*
 * Shows one hall at a time and counts what its drawing costs, for a script outside that calls the
 * tools at the end. Wrappers around the WebGL methods and `requestAnimationFrame` feed shared
 * counters, which the tools reset or compare. They are in place before the scene is opened, so
 * what it creates from then on is counted.
 */
import { openSeatScene } from '@/renderer/hall/controller.ts'
import { toHall } from '@/renderer/hall/hall.ts'
import { toSeatSlot } from '@/renderer/seatRecords.ts'
import { placeSeats, type HallTemplate } from '../../../sandbox/logistics/placeSeats.ts'

/** The hall alone, between counters. All that it asks of the graphics chip passes here. */
const count = { calls: 0, triangles: 0, frames: 0, held: 0 }
const frameTimes: number[] = []

const gl = WebGL2RenderingContext.prototype as unknown as Record<string, (...args: never[]) => unknown>
function watch(name: string, see: (...args: number[]) => void) {
  const real = gl[name]!
  // A `function` and no arrow: `this` is the context of the call, which the real method needs.
  gl[name] = function (...args) {
    see(...args)
    return real.apply(this, args)
  }
}
function drew(vertices = 0, instances = 1) {
  count.calls++
  // Three vertices make a triangle, as in a plain list of them: 36 vertices drawn in 1000
  // instances count as 12,000.
  count.triangles += (vertices / 3) * instances
}
watch('drawElements', (_mode, vertices) => drew(vertices))
watch('drawArrays', (_mode, _first, vertices) => drew(vertices))
watch('drawElementsInstanced', (_mode, vertices, _type, _offset, instances) => drew(vertices, instances))
watch('drawArraysInstanced', (_mode, _first, vertices, instances) => drew(vertices, instances))
for (const thing of ['Buffer', 'Texture', 'VertexArray', 'Program']) {
  watch(`create${thing}`, () => count.held++)
  // WebGL takes a delete of null and does nothing, so that mustn't lower the count.
  watch(`delete${thing}`, (it) => it && count.held--)
}

const realFrame = requestAnimationFrame
// The id is passed on, so a frame can still be cancelled. Only the callback's own run is timed.
globalThis.requestAnimationFrame = (run) =>
  realFrame((now) => {
    const start = performance.now()
    run(now)
    frameTimes.push(performance.now() - start)
    count.frames++
  })

const scene = openSeatScene(document.querySelector<HTMLElement>('#stage')!, { select() {}, lost() {} })
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const timed = (run: () => void) => {
  const start = performance.now()
  run()
  return performance.now() - start
}
/**
 * Of five values the third smallest; of an even number the upper of the two in the middle.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

let built = 0
function build(template: HallTemplate) {
  const { seats, layoutConfig } = placeSeats(template)
  const slots = seats.map((seat, id) => toSeatSlot({ id, ...seat }))
  // Seats and slots are prepared before the clock starts: only making the hall and showing it
  // counts. Each build gets a new id, even from the same template.
  return timed(() => {
    const hall = toHall({ id: ++built, layoutType: template.layoutType, layoutConfig }, slots, 'GALA_DARK')
    scene.show(
      hall,
      slots.map(() => '#64748B'),
    )
  })
}

const tools = {
  /** One frame of a hall, and how long it took to build */
  measure(template: HallTemplate) {
    // Five builds, the last of which stays on the stage. The counters are cleared after them, so
    // the creation work before doesn't count as drawing.
    const time = median([1, 2, 3, 4, 5].map(() => build(template)))
    Object.assign(count, { calls: 0, triangles: 0 })
    scene.setColors([])
    return wait(500).then(() => ({ time, calls: count.calls, triangles: count.triangles }))
  },
  // Each turn has a colour of its own, #000001 to #000005, so none repeats the one before.
  recolor: (seats: number) =>
    median([1, 2, 3, 4, 5].map((turn) => timed(() => scene.setColors(Array(seats).fill(`#00000${turn}`))))),
  /** Script time of a frame in flight */
  async fly() {
    // Emptied in place, because the frame wrapper keeps adding to this same array.
    frameTimes.length = 0
    scene.focusOverview()
    await wait(2000)
    return median(frameTimes)
  },
  async rest() {
    await wait(500) // the last change is still to be drawn
    const before = count.frames
    await wait(10_000)
    return count.frames - before
  },
  /** Buffers, textures and programs after the first and after the tenth hall */
  rebuild(template: HallTemplate) {
    // Equal first and tenth counts mean that each new hall frees as much as it creates; a growing
    // count means that old ones are kept.
    const held = Array.from({ length: 10 }, () => {
      build(template)
      return count.held
    })
    return [held[0]!, held[9]!]
  },
}
export type HallTools = typeof tools
// Names in a module aren't visible to scripts from outside, so the tools are put on the global
// object.
Object.assign(globalThis, { hall: tools })
