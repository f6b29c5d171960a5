/*
 * Checks how pointer events become taps, turns, moves and zooms. Each test gets a fresh element
 * and fresh spies from `hand`, then plays events in the order in which a browser would send them.
 */
import { expect, it, vi } from 'vitest'
import { listenToGestures } from './gestures.ts'

/**
 * The events are made up and no real pointer belongs to them, so capturing is replaced by an empty
 * function.
 */
function hand() {
  const element = Object.assign(document.createElement('canvas'), { setPointerCapture() {} })
  const on = { start: vi.fn(), turn: vi.fn(), move: vi.fn(), zoom: vi.fn(), tap: vi.fn() }
  listenToGestures(element, on)
  const point = (type: string, pointerId: number, clientX: number, clientY = 0, rest: object = {}) =>
    element.dispatchEvent(
      Object.assign(new Event(type), { pointerId, clientX, clientY, button: 0, buttons: 1, ...rest }),
    )
  return { on, point }
}

it('tells a tap from a turn', () => {
  const { on, point } = hand()
  point('pointerdown', 1, 50)
  point('pointermove', 1, 55)
  point('pointerup', 1, 55)
  expect(on.tap).toHaveBeenCalledExactlyOnceWith({ x: 55, y: 0 })
  point('pointerdown', 1, 50)
  point('pointermove', 1, 70)
  // Back at the start, but the slip of 20 px has already ruled out a tap.
  point('pointermove', 1, 50)
  point('pointerup', 1, 50)
  expect(on.tap).toHaveBeenCalledOnce()
})

it('zooms with two fingers; the one that stays neither jumps nor taps', () => {
  const { on, point } = hand()
  point('pointerdown', 1, 100)
  point('pointerdown', 2, 200)
  point('pointermove', 2, 250)
  // The fingers go from 100 to 150 px apart: (100 - 150) * 0.04 = -2, towards the hall.
  expect(on.zoom).toHaveBeenCalledExactlyOnceWith(-2)
  point('pointerup', 1, 100)
  point('pointermove', 2, 251)
  // Measured from 250, where the second finger was, not from the old middle at 175.
  expect(on.turn).toHaveBeenCalledExactlyOnceWith(1, 0)
  point('pointerup', 2, 251)
  expect(on.tap).not.toHaveBeenCalled()
})

it('moves with the other mouse key, which never picks a seat', () => {
  const { on, point } = hand()
  point('pointerdown', 1, 0, 0, { button: 2, buttons: 2 })
  point('pointerup', 1, 0, 0, { button: 2, buttons: 0 })
  point('pointerdown', 1, 0, 0, { button: 2, buttons: 2 })
  point('pointermove', 1, 9, 4, { buttons: 2 })
  expect(on.move).toHaveBeenCalledExactlyOnceWith(9, 4)
  expect(on.tap).not.toHaveBeenCalled()
})
