/*
 * Tests through the mounted Seat3dCanvas when a hall is built, recoloured or left alone, and which
 * status it emits. The mocked controller writes each call as text into `asked`, which the tests
 * compare and empty, so order counts. `phone` decides whether a scene can open and keeps the
 * callback that reports its loss.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Hall } from './hall/hall.ts'
import Seat3dCanvas from './Seat3dCanvas.vue'
import { toSeatSlot } from './seatRecords.ts'

/** What was asked of the picture, in order */
const asked = vi.hoisted(() => [] as string[])
/**
 * Vitest lifts vi.mock above the imports, so whatever its factory uses must be hoisted as well.
 */
const phone = vi.hoisted(() => ({ hasWebGl: true, lose: () => {} }))
vi.mock('./hall/controller.ts', () => ({
  openSeatScene(_: unknown, on: { lost: () => void }) {
    if (!phone.hasWebGl) throw new Error('no context')
    phone.lose = on.lost
    return {
      show: (hall: Hall, colors: string[]) => asked.push(`build ${hall.themePreset} ${colors}`),
      setColors: (colors: string[]) => asked.push(`recolour ${colors}`),
      dispose: () => asked.push('close'),
    }
  },
}))

const seat = (sent: object = {}) => toSeatSlot({ id: 1, rowNo: 1, ...sent })
async function open(props: object = {}) {
  const canvas = mount(Seat3dCanvas, { props: { slots: [seat()], ...props } })
  // The controller comes by dynamic import: the first build is there only once that import and the
  // promises behind it have settled.
  await vi.dynamicImportSettled()
  await flushPromises()
  return {
    async set(changes: object) {
      await canvas.setProps(changes)
      await flushPromises()
      // Hands over the calls and empties the list, so each step sees only what happened since the
      // last one.
      return asked.splice(0)
    },
    statuses: () => canvas.emitted<[{ status: string; message: string }]>('statusChange') ?? [],
    last: () => canvas.emitted('statusChange')!.at(-1)![0],
  }
}

beforeEach(() => {
  asked.length = 0
  phone.hasWebGl = true
})

test('guests, choice and colours only recolour; what is built or painted builds anew', async () => {
  const { set, statuses } = await open()
  expect(asked.splice(0)).toEqual(['build GALA_DARK #CBD5E1'])
  const before = statuses().length
  const taken = [seat({ assignment: { signType: 1 } })]
  expect(await set({ slots: taken })).toEqual(['recolour #10B981'])
  expect(await set({ selectedSlotId: '1' })).toEqual(['recolour #06B6D4'])
  expect(await set({ selectedSlotId: '', colorMode: 'zone' })).toEqual(['recolour #2B6CB0'])
  expect(statuses().slice(before)).not.toContainEqual([{ status: 'loading', message: '' }])

  // The new row number forces a build. The seat is also free again, hence the theme's colour for
  // an empty chair in zone mode.
  expect(await set({ slots: [seat({ rowNo: 2 })] })).toEqual(['build GALA_DARK #4B5C78'])
  expect(await set({ venue: { name: '二号厅' } })).toHaveLength(1)
  expect(await set({ themePreset: 'HOTEL_WARM' })).toEqual(['build HOTEL_WARM #958777'])
})

test('a theme that is taken back at once is never drawn', async () => {
  const { set, last } = await open()
  asked.length = 0
  // Not awaited, so that the second change follows before the first can be drawn.
  void set({ themePreset: 'HOTEL_WARM' })
  expect(await set({ themePreset: 'GALA_DARK' })).not.toContainEqual(expect.stringContaining('build'))
  expect(last()).toEqual({ status: 'ready', message: '' })
})

test('a hall that nobody looks at is neither built nor coloured', async () => {
  const { set, statuses } = await open({ active: false })
  expect(asked).toEqual([])
  expect(statuses()).toEqual([])
  expect(await set({ active: true })).toHaveLength(1)
  expect(await set({ active: false, slots: [seat({ occupied: true })] })).toEqual([])
  // Only the guest changed while the hall was hidden. What was built still matches, so new colours
  // are enough, and the seat is taken but not signed.
  expect(await set({ active: true })).toEqual(['recolour #64748B'])
})

test('says what is wrong, and tries again with the next change', async () => {
  const { set, last } = await open({ slots: [] })
  expect(last()).toEqual({ status: 'error', message: '暂无座位数据' })
  phone.hasWebGl = false
  await set({ slots: [seat()] })
  expect(last()).toEqual({ status: 'error', message: 'WebGL 3D 引擎初始化失败' })
  phone.hasWebGl = true
  // No scene is left after a failure, so even a mere choice of seat, which otherwise recolours,
  // has to build.
  expect(await set({ selectedSlotId: '1' })).toHaveLength(1)
  expect(last()).toEqual({ status: 'ready', message: '' })
  phone.lose()
  expect(last()).toEqual({ status: 'error', message: 'WebGL 3D 引擎初始化失败' })
})
