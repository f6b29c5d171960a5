/*
 * Checks that a position request ends by itself when the browser stays silent, and that the shift
 * onto Chinese maps can be undone.
 */
import { expect, test, vi } from 'vitest'
import { currentPosition, toGcj02, toWgs84 } from './position.ts'

test('nobody waits for ever for a position that the browser may not give', async () => {
  vi.useFakeTimers()
  const geolocation = { getCurrentPosition() {} } // its question stays unanswered
  Object.defineProperty(navigator, 'geolocation', { value: geolocation, configurable: true })
  // The rejection gets its handler before the clock moves; awaiting it here would hang, since the
  // faked timer hasn't fired yet.
  const failure = expect(currentPosition()).rejects.toThrow('')
  await vi.advanceTimersByTimeAsync(30_000)
  await failure
  vi.useRealTimers()
})

test('positions move onto Chinese maps, and only there', () => {
  const { longitude, latitude } = toGcj02({ longitude: 116.404, latitude: 39.915 })
  expect([longitude, latitude]).toEqual([expect.closeTo(116.4102445, 6), expect.closeTo(39.9164043, 6)])
  // Four decimals, not six: the way back is an approximation.
  const back = toWgs84({ longitude, latitude })
  expect([back.longitude, back.latitude]).toEqual([expect.closeTo(116.404, 4), expect.closeTo(39.915, 4)])
  expect(toGcj02({ longitude: 2.35, latitude: 48.86 })).toEqual({ longitude: 2.35, latitude: 48.86 })
})
