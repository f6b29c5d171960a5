/*
 * Runs the page hooks against the real page stack, with fake timers and a component that draws
 * nothing. It belongs to the page on top when it is mounted, so a later `push` covers it.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { appVisible, back, push, relaunch, topPage } from '@/platform/pages.ts'
import { pageKey, usePageTimer, usePageVisits } from './pageContext.ts'

beforeEach(() => {
  vi.useFakeTimers()
  relaunch('/pages/home/index')
})
afterEach(() => {
  // Shared by the whole module, and the timer test leaves it false.
  appVisible.value = true
  vi.useRealTimers()
})

const openPage = (setup: () => void) =>
  mount(
    defineComponent(() => (setup(), () => null)),
    { global: { provide: { [pageKey as symbol]: topPage.value } } },
  )

it('tells a page when it is covered, comes back, or lies behind', async () => {
  const told: string[] = []
  const page = openPage(() => usePageVisits({ show: () => told.push('show'), hide: () => told.push('hide') }))
  push('/pages/hub/index')
  await nextTick()
  appVisible.value = false // it is covered already
  appVisible.value = true
  back()
  await nextTick()
  appVisible.value = false
  await nextTick()
  // Already hidden, so unmounting adds no second "hide".
  page.unmount()
  expect(told).toEqual(['show', 'hide', 'show', 'hide'])
})

it('never runs a timer twice at once, and rests while the page does not show', async () => {
  let finish = () => {}
  const run = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  const page = openPage(() => usePageTimer(1000, run))
  await vi.advanceTimersByTimeAsync(1000)
  // The first run is still pending, so coming back must not set a second timer beside it.
  for (const visible of [false, true]) {
    appVisible.value = visible
    await nextTick()
  }
  await vi.advanceTimersByTimeAsync(5000)
  expect(run).toHaveBeenCalledTimes(1)
  finish()
  await vi.advanceTimersByTimeAsync(1000)
  expect(run).toHaveBeenCalledTimes(2)
  finish()
  // Whether the run ends or the page hides first, no timer survives: it is either not set or
  // cleared.
  appVisible.value = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(run).toHaveBeenCalledTimes(2)
  page.unmount()
})
