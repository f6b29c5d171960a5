import { computed, reactive, ref } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import { inLine, once } from '@/services/api/options.ts'
import { findPlacesByActivity, getPlaceDashboard } from '@/services/api/places.ts'
import { normalizeId } from '@/services/format/id.ts'
import { ON_AIR } from '@/services/format/labels.ts'
import type { Row } from '@/services/format/record.ts'
import { readPlace } from '@/services/places.ts'
import { optionsOf } from '@/services/request.ts'
import { audienceOf } from './audience.ts'
import { toLiveHall, type LiveHall } from './liveHalls.ts'

/** The halls of a conference, and the one that is directed. */
export function useHalls() {
  const page = usePage({
    start: () => reload(),
    show: () => reload({ quiet: true }),
    pull: () => reload(),
  })

  const load = useLoad(
    async (activityId) => {
      if (!activityId) return []
      const { result = [] } = await findPlacesByActivity(activityId, page.at)
      return (result as unknown as Row[]).map(toLiveHall)
    },
    () => page.activityId,
  )

  const showAll = ref(false)
  const chosenId = ref('')
  const all = computed(() => load.value ?? [])
  const shown = computed(() => all.value.filter(({ isLive }) => isLive || showAll.value))
  const chosen = computed(() => shown.value.find(({ id }) => id === chosenId.value))

  const dashboard = useLoad(
    async (id) => (id ? ((await getPlaceDashboard(id, page.at)).data ?? {}) : {}),
    () => chosen.value?.id ?? '',
  )

  let isOpening = true
  /** The address may name a hall, or the key of its stream. */
  function chooseFirst() {
    const { placeId, pushKey = '' } = page.query
    const isNamed = ({ id }: LiveHall) => id === normalizeId(placeId)
    if (isOpening && all.value.some((hall) => isNamed(hall) && !hall.isLive)) showAll.value = true
    isOpening = false
    const named = shown.value.find(isNamed)
    const keyed = shown.value.find((hall) => pushKey.trim() && hall.pushKey === pushKey.trim())
    const onAir = shown.value.find(({ isLive, playStatus }) => isLive && playStatus === ON_AIR)
    chosenId.value = (named ?? keyed ?? onAir ?? shown.value[0])?.id ?? ''
  }

  async function reload(how?: { quiet: boolean }) {
    if ((await load.reload(how)) && !chosen.value) chooseFirst()
    await dashboard.reload({ quiet: true })
  }
  useBackOnline(() => load.state === 'failed', reload)

  /** What has just been written or read shows at once, before the list comes again. */
  function patch(id: string, change: Partial<LiveHall>) {
    load.value = load.value?.map((hall) => (hall.id === id ? { ...hall, ...change } : hall))
  }
  /** As it is now: a colleague may have renewed its addresses, and the old ones feed nothing any more. */
  async function readNow(id: string) {
    const now = toLiveHall(await readPlace(id, optionsOf(page.at, inLine, once)))
    patch(id, now)
    return now
  }
  function add(hall: LiveHall) {
    load.value = [...(load.value ?? []), hall]
    choose(hall.id)
  }

  function choose(id: string) {
    chosenId.value = id
    void dashboard.reload({ quiet: true })
  }
  function turnAll() {
    showAll.value = !showAll.value
    if (!chosen.value && shown.value[0]) choose(shown.value[0].id)
  }

  return reactive({
    page,
    load,
    reload,
    patch,
    readNow,
    add,
    all,
    shown,
    showAll,
    turnAll,
    chosen,
    choose,
    dashboard,
    /** Absent until the dashboard has answered, or failed to: the hall's own counters stand in for it then */
    audience: computed(() =>
      chosen.value && dashboard.state !== 'loading' ? audienceOf(chosen.value, dashboard.value) : undefined,
    ),
    onAir: computed(
      () => all.value.filter(({ isLive, playStatus }) => isLive && playStatus === ON_AIR).length,
    ),
    mayDirect: computed(() => page.may('live_vod:live')),
    mayReplay: computed(() => page.may('live_vod:vod', 'live_vod:live')),
  })
}

export type Halls = ReturnType<typeof useHalls>
