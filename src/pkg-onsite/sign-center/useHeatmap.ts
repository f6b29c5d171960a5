import { computed, reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { toSeatVenueDetail, type SeatSlot } from '@/renderer/seatRecords.ts'
import { quietly } from '@/services/api/options.ts'
import {
  getSeatVenueDetail,
  listSeatVenues,
  updateSeatVenueConfig,
  updateSeatVenueStatus,
  type MadeSeatVenue,
} from '@/services/api/seats.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { mergeVenueTheme3dJson } from '@/services/tables/seats.ts'
import type { SignDesk } from './signDesk.ts'
import type { ManualDesk } from './useManualDesk.ts'

/** The conference's seating halls, and who has arrived in one of them. */
export function useHeatmap(desk: SignDesk, manual: ManualDesk) {
  const halls = useLoad(async () => {
    const { list } = await listSeatVenues(desk.page.activityId, quietly(desk.page.at))
    return (list ?? []).map((hall) => ({
      id: normalizeId(hall.id),
      name: hall.name ?? '',
      published: Number(hall.status) === 1,
      assigned: hall.assignedSeatCount ?? 0,
      total: hall.totalSeatCount ?? 0,
    }))
  })

  /** The one that was asked for; the one on screen may still be another */
  const hallId = ref('')
  const hall = useLoad(async () => {
    const { data } = await getSeatVenueDetail(hallId.value, quietly(desk.page.at))
    if (!data) throw new Error('加载排座厅详情失败')
    return toSeatVenueDetail(data)
  })
  const shownId = computed(() => normalizeId(hall.value?.venue.id))

  const state = computed(() => {
    if (!halls.value) return halls.state
    return halls.value.length ? hall.state : 'empty'
  })

  const seatId = ref('')
  const seat = computed(() => hall.value?.slots.find(({ id }) => id && id === seatId.value))
  const missingVips = computed(
    () => hall.value?.slots.filter(({ assignment, isVip, signed }) => assignment && isVip && !signed) ?? [],
  )

  let signedHere = ''
  async function proxySign({ id, assignment }: SeatSlot) {
    if (await manual.quickProxySign(assignment!)) signedHere = id
  }
  // A chair that is let go shows its new colour
  watch(seat, (now, before) => {
    const arrived = now?.signed && before?.id === now.id && !before.signed
    if (arrived && now.id === signedHere) seatId.value = ''
  })

  async function open(id: string, { quiet = false } = {}) {
    if (id !== hallId.value) seatId.value = ''
    hallId.value = id
    // Another hall was asked for: a background reload that overtakes it says when it fails
    const opened = await hall.reload({ quiet: quiet && id === shownId.value })
    if (!opened && !hall.reloading && shownId.value) hallId.value = shownId.value
  }

  async function reload(how?: { quiet: boolean }) {
    await Promise.all([halls.reload(how), hallId.value && open(hallId.value, how)])
    const list = halls.value
    if (!list || halls.stale || list.some(({ id }) => id === hallId.value)) return
    const first = list.find(({ published }) => published) ?? list[0]
    if (first) return open(first.id, how)
    hallId.value = ''
    hall.clear()
  }

  // ---------- The hall on screen, even while another one loads ----------

  const saving = ref(false)
  const recheck = () => void reload({ quiet: true })

  const switchVenueTheme = useAction(
    async (themePreset: 'GALA_DARK' | 'HOTEL_WARM') => {
      const { venue } = hall.value!
      const theme3dJson = mergeVenueTheme3dJson(venue, { themePreset })
      await updateSeatVenueConfig({ venueId: shownId.value, theme3dJson }, desk.page.at)
      toastSuccess(themePreset === 'HOTEL_WARM' ? '已切换为酒店暖光' : '已切换为黑金盛典')
      await open(hallId.value, { quiet: true })
    },
    { failed: '切换 3D 风格失败', lock: saving, recheck },
  )

  const publish = useAction(
    async () => {
      await updateSeatVenueStatus(shownId.value, 1, desk.page.at)
      toastSuccess('排座厅已发布')
      await desk.refresh()
    },
    { failed: '发布失败', lock: saving, recheck },
  )

  /** A hall was made, and is looked at. */
  function onCreated({ id, venue }: MadeSeatVenue) {
    const made = normalizeId(venue?.id) || normalizeId(id)
    if (made) {
      hallId.value = made
      seatId.value = ''
    }
    void desk.refresh()
  }

  return reactive({
    ...{ state, halls, hallId, shownId, hall, seatId, seat, missingVips, saving },
    ...{ open, reload, proxySign, switchVenueTheme, publish, onCreated },
  })
}
