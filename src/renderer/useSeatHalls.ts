import { computed, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  getSeatVenueDetail,
  listSeatVenues,
  updateSeatVenueConfig,
  type MadeSeatVenue,
  type SeatVenue,
} from '@/services/api/seats.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { isOutage } from '@/services/request.ts'
import { mergeVenueTheme3dJson } from '@/services/tables/seats.ts'
import { toSeatVenueDetail } from './seatRecords.ts'

const isPublished = ({ status }: SeatVenue) => isOne(status)

const toHall = (venue: SeatVenue) => ({
  id: normalizeId(venue.id),
  name: venue.name ?? '',
  published: isPublished(venue),
  assigned: venue.assignedSeatCount ?? 0,
  total: venue.totalSeatCount ?? 0,
})
type Hall = ReturnType<typeof toHall>

/**
 * The seating halls of the page's conference, and the one on screen with everybody in it. Whatever is done goes to
 * `shownId`: while another hall loads, or when it fails to, the one on screen is still the old one.
 */
export function useSeatHalls(page: PageState, first = (halls: Hall[]) => halls[0]) {
  async function readHalls() {
    const { list } = await listSeatVenues(page.activityId, page.at)
    return (list ?? []).map(toHall)
  }
  const halls = useLoad(readHalls)

  async function readHall(id: string) {
    const { data } = await getSeatVenueDetail(id, page.at)
    if (!data) throw new Error('加载排座厅详情失败')
    const { name, published } = halls.value?.find((listed) => listed.id === id) ?? {}
    // A detail may come without the hall itself
    return toSeatVenueDetail({
      ...data,
      venue: { id, name, status: published ? 1 : 0, ...Object(data.venue) },
    })
  }
  /** The one that was asked for */
  const hallId = ref('')
  const hall = useLoad(() => readHall(hallId.value))
  const shownId = computed(() => normalizeId(hall.value?.venue.id))
  const published = computed(() => !!hall.value && isPublished(hall.value.venue))

  const state = computed(() => {
    if (!halls.value) return halls.state
    return halls.value.length ? hall.state : 'empty'
  })

  /** Why there is nothing to see */
  const error = computed(() => (halls.value ? hall : halls).error)

  /** After a change only the hall on screen is read again: it knows its own name and figures best. */
  const options = computed(() =>
    (halls.value ?? []).map((listed) => {
      const { venue, stats } = (listed.id === shownId.value && hall.value) || {}
      const name = venue?.name || listed.name
      const assigned = stats?.assignedSeatCount ?? listed.assigned
      const total = stats?.totalSeatCount ?? listed.total
      const isDraft = !(venue ? published.value : listed.published)
      return { value: listed.id, label: `${name} (${assigned}/${total})${isDraft ? ' ·草稿' : ''}` }
    }),
  )

  async function open(id: string, { quiet = false } = {}) {
    hallId.value = id
    // Another hall was asked for: a background reload that overtakes it says when it fails
    const opened = await hall.reload({ quiet: quiet && id === shownId.value })
    if (!opened && !hall.reloading && shownId.value) hallId.value = shownId.value
    return opened
  }

  async function reload(how?: { quiet: boolean }) {
    const [isListed] = await Promise.all([halls.reload(how), shownId.value && open(hallId.value, how)])
    if (!isListed) return
    const wanted = halls.value!.find(({ id }) => id === hallId.value)
    if (wanted && (shownId.value || hall.reloading)) return
    const next = wanted ?? first(halls.value!)
    if (next) await open(next.id, how)
    else leave()
  }
  useBackOnline(() => halls.state === 'failed', reload)

  /** Every few seconds, on many phones: the hall alone, and the list only where that hall isn't there. */
  async function refresh() {
    const quiet = { quiet: true }
    const isListed = shownId.value && halls.value?.some(({ id }) => id === hallId.value)
    if (isListed && ((await open(hallId.value, quiet)) || isOutage(hall.error))) return
    await reload(quiet)
  }

  /** The hall is gone: the next reload chooses another one. */
  function leave() {
    hallId.value = ''
    hall.clear()
  }

  /** What a new hall's reply names is looked at, once the halls are loaded again. */
  function look({ id, venue }: MadeSeatVenue) {
    hallId.value = normalizeId(venue?.id) || normalizeId(id) || hallId.value
  }

  const saving = ref(false)
  const switchVenueTheme = useAction(
    async (themePreset: 'GALA_DARK' | 'HOTEL_WARM') => {
      const theme3dJson = mergeVenueTheme3dJson(hall.value!.venue, { themePreset })
      await updateSeatVenueConfig({ venueId: shownId.value, theme3dJson }, page.at)
      toastSuccess(themePreset === 'HOTEL_WARM' ? '已切换为酒店暖光' : '已切换为黑金盛典')
      await open(hallId.value, { quiet: true })
    },
    { failed: '切换 3D 风格失败', lock: saving, recheck: reload, refused: reload },
  )

  return {
    state,
    error,
    halls,
    options,
    hallId,
    shownId,
    hall,
    published,
    saving,
    open,
    reload,
    refresh,
    leave,
    look,
    readHalls,
    readHall,
    switchVenueTheme,
  }
}
