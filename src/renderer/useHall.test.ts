import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { Hall } from './hall/hall.ts'
import Seat3dCanvas from './Seat3dCanvas.vue'
import { toSeatSlot } from './seatRecords.ts'

const shown = vi.hoisted(() => [] as string[])
vi.mock('./hall/controller.ts', () => ({
  openSeatScene: () => ({
    show: (hall: Hall) => shown.push(hall.themePreset),
    setColors: () => {},
    dispose: () => {},
  }),
}))

test('a theme that is taken back at once is never drawn', async () => {
  const canvas = mount(Seat3dCanvas, { props: { slots: [toSeatSlot({ id: 1 })], themePreset: 'GALA_DARK' } })
  await vi.waitFor(() => expect(shown).toEqual(['GALA_DARK']))
  await canvas.setProps({ themePreset: 'HOTEL_WARM' })
  await canvas.setProps({ themePreset: 'GALA_DARK' })
  await flushPromises()
  expect(shown).toEqual(['GALA_DARK'])
  expect(canvas.emitted('statusChange')!.at(-1)).toEqual([{ status: 'ready', message: '' }])
})
