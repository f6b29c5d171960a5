/*
 * Puts the seating page together: it loads the halls, hands the one on screen to the list, the
 * batch, the groups, the link and the rest, and gives it all out as one reactive object.
 * Everything that changes seats goes through the same `writes`, and publishing and deleting take
 * its lock too. Ticks and a begun move belong to one hall, so they are dropped when another comes,
 * on a pull and after an import. New halls from the wizard or the roster are shown first and the
 * list of halls is reloaded behind them.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useSeatHalls } from '@/renderer/useSeatHalls.ts'
import { findPlacesByActivity } from '@/services/api/places.ts'
import {
  deleteSeatVenue,
  updateSeatVenueStatus,
  type MadeSeatVenue,
  type SeatVenue,
} from '@/services/api/seats.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { useAutoAssign } from './useAutoAssign.ts'
import { useOneSeat } from './useOneSeat.ts'
import { useRoster } from './useRoster.ts'
import { useSeatBatch } from './useSeatBatch.ts'
import { useSeatGroups } from './useSeatGroups.ts'
import { useSeatLink } from './useSeatLink.ts'
import { useSeatList } from './useSeatList.ts'
import { useSeatWrites } from './useSeatWrites.ts'

const nameOf = ({ name }: SeatVenue) => name || '当前排座厅'

/** Who sits where in the conference's halls. */
function createSeating() {
  // These callbacks name `places`, `halls`, `view` and `list`, which are declared further down.
  // They must not be called before `createSeating` has got past those lines, or they would throw.
  const page = usePage({
    start() {
      // The page waits for the halls alone; the places come in on their own.
      void places.reload({ quiet: true })
      return halls.reload()
    },
    pull: reload,
    reachBottom: () => view.value === 'list' && list.more(),
  })
  // Any other value in the query, or none, gives the list.
  const view = ref<'list' | '3d'>(page.query.view === '3d' ? '3d' : 'list')

  const halls = useSeatHalls(page)
  halls.hallId.value = normalizeId(page.query.venueId)
  const { hall, shownId } = halls

  /** The conference's halls in the agenda: a seating hall may belong to one */
  const places = useLoad(async () => {
    const { result = [] } = await findPlacesByActivity(page.activityId, page.at)
    return result.map(({ id, name }) => ({ id: normalizeId(id), name: name || '分会场' }))
  })

  const list = useSeatList(() => hall.value)
  // Finds a seat by its id without a search through the slots, and is built anew with the hall.
  // Without a hall it is empty, so every lookup gives undefined.
  const seats = computed(() => new Map(hall.value?.slots.map((seat) => [seat.id, seat])))

  const writes = useSeatWrites(page, halls)
  const one = useOneSeat(writes, (id) => seats.value.get(id))
  const batch = useSeatBatch(writes, list.selection, () => hall.value?.zones ?? [])
  const groups = useSeatGroups(writes, () => hall.value)
  const auto = useAutoAssign(writes, () => hall.value, forget)
  const link = useSeatLink(page, () => ({
    id: shownId.value,
    venue: hall.value?.venue,
    published: halls.published.value,
  }))

  /** The seat that was tapped in the hall */
  const seatId = ref('')
  // A tap always selects the seat. Only while a source is held does it also go on to `one.tap`; an
  // id that the hall doesn't have ends with the selection.
  function selectSlot(id: string) {
    seatId.value = id
    const seat = seats.value.get(id)
    if (seat && one.source) void one.tap(seat)
  }

  // With `sync` this runs inside the assignment of the new id. Code right after it, and the next
  // render, therefore never meet the new hall with the old ticks, the old seat or a sheet still
  // open for the hall before.
  watch(
    shownId,
    () => {
      one.leaveHall()
      groups.opened = auto.opened = false
      seatId.value = ''
      list.begin()
    },
    { flush: 'sync' },
  )
  watch(view, () => list.selection.pick(false))

  /** What was ticked or begun is over: other people may sit there now. */
  function forget() {
    one.dropSource()
    list.selection.clear()
  }
  function reload() {
    forget()
    return halls.reload()
  }
  // Ticking many seats and moving one person exclude each other, so a held source is dropped.
  function pickMany(on: boolean) {
    list.selection.pick(on)
    one.dropSource()
  }

  // ---------- The hall as a whole ----------

  const { lock } = writes
  // Unlike `reload`, it keeps the ticks and the source.
  const reloadHalls = () => halls.reload({ quiet: true })

  const publishSeatVenue = useAction(
    async ({ id }: SeatVenue, status: 0 | 1) => {
      await updateSeatVenueStatus(normalizeId(id), status, page.at)
      toastSuccess(status ? '排座已正式发布上线' : '排座已撤回为草稿态')
    },
    {
      ask: (venue, status) =>
        status
          ? {
              title: '确认一键发布排座',
              content: `确认将「${nameOf(venue)}」发布上线？发布后参会人可通过 3D 寻座链接与二维码实时查询座位。`,
            }
          : {
              title: '高危确认：撤回为草稿态',
              content: `警告：将「${nameOf(venue)}」撤回为草稿状态后，所有参会人将立即无法通过公开寻座链接查到座位！确认继续？`,
              tone: 'warning',
            },
      failed: '更新发布状态失败',
      cut: 32,
      lock,
      reload: reloadHalls,
    },
  )

  const deleteDraftVenue = useAction(
    async ({ id, name }: SeatVenue) => {
      const venueId = normalizeId(id)
      // The list is read afresh, because a colleague may have published the hall since it was
      // drawn. That stops the deletion; a hall that is no longer in the list doesn't.
      const now = (await halls.readHalls()).find((listed) => listed.id === venueId)
      if (now?.published) throw new Outdated(`「${name}」已发布，未删除`)
      await deleteSeatVenue(venueId, page.at)
      toastSuccess('已删除排座厅')
      // Compared after the waits, as another hall may be on screen by now; that one is left alone.
      if (shownId.value === venueId) halls.leave()
    },
    {
      ask: ({ name = '' }) => ({
        title: '删除排座厅',
        content: `确定永久删除草稿排座厅「${name}」？该厅内所有座位与排座数据将同步清除。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除排座厅失败',
      lock,
      reload: reloadHalls,
    },
  )

  // The order counts: the old ticks go first, then the hall that took the people is shown, and the
  // reload runs without holding up the end of the import.
  const roster = useRoster(writes, halls, (id) => {
    forget()
    halls.look({ id })
    void reloadHalls()
  })

  /** Which of the larger sheets is open */
  const opened = ref<'wizard' | 'config'>()

  // `made` is passed to `look` as it came from the creation, so the new hall can be turned to
  // before the reload has answered.
  function onCreated(made: MadeSeatVenue) {
    halls.look(made)
    view.value = '3d'
    void reloadHalls()
  }

  return reactive({
    page,
    view,
    halls,
    places,
    list,
    one,
    batch,
    groups,
    auto,
    roster,
    link,
    busy: lock,
    seatId,
    selectSlot,
    reload,
    reloadHalls,
    pickMany,
    seat: computed(() => seats.value.get(seatId.value)),
    publishSeatVenue,
    deleteDraftVenue,
    opened,
    onCreated,
  })
}

/**
 * `createSeating` itself isn't exported, so other modules reach the seating through these two.
 */
export const { start: startSeating, use: useSeating } = sharedByPage(createSeating)
