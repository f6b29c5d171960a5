/*
 * Feeds codes to the mounted sheet through its text field and form, so no camera is needed, and
 * checks which of them come out as `scan` and when the sheet closes. The clock is faked, because
 * whether a repeated code counts depends on the time since it was last taken.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { relaunch, topPage } from '@/platform/pages.ts'
import { pageKey } from './page/pageContext.ts'
import QrScannerSheet from './QrScannerSheet.vue'

beforeEach(() => {
  vi.useFakeTimers()
  // Must come before `open`, which hands `topPage.value` to the sheet as the page it belongs to.
  relaunch('/pages/hub/index')
})
afterEach(() => vi.useRealTimers())

/**
 * Plays the parent with `v-model:visible`: what the sheet emits is set as its prop again. Without
 * that the sheet would ask to close but stay open.
 */
function open(continuous?: boolean) {
  const sheet = mount(QrScannerSheet, {
    props: { visible: true, continuous, 'onUpdate:visible': (visible) => sheet.setProps({ visible }) },
    global: { provide: { [pageKey as symbol]: topPage.value } },
  })
  const enter = async (code: string) => {
    await sheet.find('input').setValue(code)
    await sheet.find('form').trigger('submit')
  }
  return { sheet, enter }
}

test('a code held too long is taken once, another one at once', async () => {
  const { sheet, enter } = open(true)
  // The clock stands still in this loop. `A` is taken, ` A ` is the same code once trimmed and is
  // dropped, `B` differs and counts at once, and a blank gives nothing.
  for (const code of ['A', ' A ', 'B', ' ']) await enter(code)
  // After 1500 ms the same `B` counts again, hence the second `B` below.
  vi.advanceTimersByTime(1500)
  await enter('B')
  expect(sheet.emitted('scan')).toEqual([['A'], ['B'], ['B']])
  expect(sheet.emitted('close')).toBeUndefined()
  sheet.unmount()
})

test('without continuous mode the first code closes the sheet', async () => {
  // Left out and `false` are two cases: only with `false` does the sheet offer the switch, though
  // both start in single mode.
  for (const continuous of [undefined, false]) {
    const { sheet, enter } = open(continuous)
    expect(sheet.findAll('.switch')).toHaveLength(continuous === undefined ? 0 : 1)
    await enter('A')
    // One `scan` with the code as its argument, and one `close` with none.
    expect([sheet.emitted('scan'), sheet.emitted('close')]).toEqual([[['A']], [[]]])
    expect(sheet.find('input').exists()).toBe(false)
    sheet.unmount()
  }
})
