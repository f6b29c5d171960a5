/*
 * Plays touches on a mounted page and reads the indicator's height back from an attribute. Each
 * touch is awaited, so the page is drawn anew before the next step. What the refresh throws ends
 * in a spy.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref, toHandlers } from 'vue'
import { usePullDown } from './usePullDown.ts'

function makePage(refresh: () => unknown) {
  const errorHandler = vi.fn()
  const page = mount(
    defineComponent(() => {
      const scroller = ref<HTMLElement | null>(null)
      const { pulled, touches } = usePullDown(scroller, () => refresh)
      return () => h('main', { ref: scroller, 'data-pulled': pulled.value, ...toHandlers(touches) })
    }),
    { global: { config: { errorHandler } } },
  )
  const touch = (type: string, clientX = 0, clientY = 0) =>
    page.trigger(type, { touches: [{ clientX, clientY }] })
  return { touch, errorHandler, pulled: () => Number(page.attributes('data-pulled')) }
}

it('refreshes once pulled far enough, and ends when that fails', async () => {
  let fail = () => {}
  const refresh = vi.fn(() => new Promise((_, reject) => (fail = () => reject(new Error('没有网络')))))
  const { touch, errorHandler, pulled } = makePage(refresh)
  await touch('touchstart', 0, 100)
  // 60 px down pull 30, short of 64: letting go refreshes nothing.
  await touch('touchmove', 5, 160)
  await touch('touchend')
  expect([pulled(), refresh.mock.calls.length]).toEqual([0, 0])

  await touch('touchstart', 0, 100)
  // 200 px down would pull 100, held at 96; letting go sets 64 until the refresh ends.
  await touch('touchmove', 5, 300)
  await touch('touchend')
  expect([pulled(), refresh.mock.calls.length]).toEqual([64, 1])
  fail()
  await vi.waitFor(() => expect(pulled()).toBe(0))
  expect(errorHandler).toHaveBeenCalledOnce()
})

it('leaves a row that is scrolled sideways alone', async () => {
  const { touch, pulled } = makePage(() => {})
  await touch('touchstart', 200, 100)
  await touch('touchmove', 150, 110)
  // By itself this would count, 50 sideways against 200 down, but the move before, 50 against 10,
  // has dropped the start.
  await touch('touchmove', 150, 300)
  expect(pulled()).toBe(0)
})
