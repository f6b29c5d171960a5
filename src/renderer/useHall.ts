/*
 * Keeps a 3D scene in step with a reactive view and reports loading, ready or error. Each change
 * runs update(), which compares the hall as text with what was last shown, then either recolours
 * it or loads the renderer and shows it anew. close() empties `scene` and `built` together, so the
 * next change after a failure starts from nothing. The focus methods do nothing while there is no
 * scene.
 */
import { computed, onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { useLatest } from '@/components/useLatest.ts'
import type { SeatSceneController } from './hall/controller.ts'
import { toHall } from './hall/hall.ts'
import { SEAT_THEME_PRESETS } from './hall/theme.ts'
import { seatInstanceColor, type SeatColorMode } from './seatColors.ts'
import type { SeatVenue } from '@/services/api/seats.ts'
import type { SeatSlot } from './seatRecords.ts'

export type HallStatus = 'loading' | 'ready' | 'error'

interface HallView {
  activity?: { name?: string }
  venue?: SeatVenue
  slots: SeatSlot[]
  selectedSlotId: string
  colorMode: SeatColorMode
  themePreset: 'GALA_DARK' | 'HOTEL_WARM'
  active: boolean
}

interface HallReports {
  select: (slotId: string) => void
  report: (status: HallStatus, message?: string) => void
}

const PATIENCE = 20_000

/** The 3D script is large, and loaded by whoever first looks at a hall. */
async function loadRenderer() {
  // The import can't be called off; after 20 seconds the race merely stops waiting, and update()
  // reports a failure.
  const tooLate = new Promise<never>((_, reject) => setTimeout(reject, PATIENCE))
  return Promise.race([import('./hall/controller.ts'), tooLate])
}

/** Keeps the picture of a hall true: a change of guests recolours it, a change of the hall builds it anew. */
export function useHall(stage: Readonly<Ref<HTMLElement | null>>, view: HallView, on: HallReports) {
  const latest = useLatest()
  const hall = computed(() => toHall(view.venue ?? {}, view.slots, view.themePreset, view.activity?.name))
  // Compared as text, a hall computed anew with the same content counts as unchanged; comparing
  // objects would rebuild it for every new guest.
  const plan = computed(() => JSON.stringify(hall.value))
  let scene: SeatSceneController | undefined
  /** What stands there, as text */
  let built = ''

  function close() {
    latest.drop()
    scene?.dispose()
    scene = undefined
    built = ''
  }
  function fail(message: string) {
    close()
    on.report('error', message)
  }

  const colors = () => {
    const theme = SEAT_THEME_PRESETS[view.themePreset].colors
    return view.slots.map((slot) =>
      slot.id === view.selectedSlotId ? theme.selected : seatInstanceColor(slot, view.colorMode, theme),
    )
  }

  async function update() {
    if (!view.active) return
    if (!view.slots.length) return fail('暂无座位数据')
    if (plan.value === built) {
      latest.drop() // another hall or theme was asked for, and taken back before it was there
      scene?.setColors(colors())
      return on.report('ready')
    }

    on.report('loading')
    const outcome = await latest.run(loadRenderer)
    if (!outcome) return
    if ('error' in outcome) return fail('3D 渲染运行时加载失败')
    if (!view.active) return // built when it is looked at again
    try {
      // Opened once and then reused: another hall or theme goes to the same scene through show().
      scene ??= outcome.value.openSeatScene(stage.value!, {
        // The scene names a seat by its index, so hall, colours and view.slots must keep the same
        // order.
        select: (index) => on.select(view.slots[index]!.id),
        lost: () => fail('WebGL 3D 引擎初始化失败'),
      })
    } catch {
      return fail('WebGL 3D 引擎初始化失败')
    }
    // Read after the wait, so changes made while the script was loading are included.
    scene.show(hall.value, colors())
    built = plan.value
    on.report('ready')
  }

  // The stage element exists only after mounting. Created synchronously inside the hook, the
  // watcher still stops with the component.
  onMounted(() => watch(view, update, { immediate: true, flush: 'post' }))
  onBeforeUnmount(close)

  const seat = (slotId: string) => view.slots.find(({ id }) => id === slotId)
  return {
    focusOverview: () => void scene?.focusOverview(),
    focusSlot(slotId: string) {
      const found = seat(slotId)
      if (found) scene?.focusSeat(found)
    },
    focusPov(slotId: string) {
      const found = seat(slotId)
      if (found) void scene?.focusPov(found)
    },
  }
}
