import { computed, reactive, ref } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { quietly } from '@/services/api/options.ts'
import { findPlacesByActivity, getPlaceDashboard } from '@/services/api/places.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { audienceOf } from './audience.ts'
import { toLiveHall, type LiveHall } from './liveHalls.ts'

/** The halls of a conference, and the one that is directed. */
export function useHalls() {
  const auth = useAuthStore()
  const page = usePage({
    start: () => reload(),
    show: () => reload({ quiet: true }),
    pull: () => reload(),
  })
  const may = (...codes: Parameters<typeof auth.canAnyPerms>[1]) =>
    computed(() => auth.canAnyPerms('live_vod', codes, { activityId: page.activityId }))

  const load = useLoad(
    async (activityId) => {
      if (!activityId) return []
      const { result = [] } = await findPlacesByActivity(activityId, quietly(page.at))
      return (result as unknown as Row[]).map(toLiveHall)
    },
    () => page.activityId,
  )

  const showAll = ref(false)
  const chosenId = ref('')
  const all = computed(() => load.value ?? [])
  const shown = computed(() => all.value.filter(({ isLive }) => isLive || showAll.value))
  const chosen = computed<LiveHall | undefined>(
    () => shown.value.find(({ id }) => id === chosenId.value) ?? shown.value[0],
  )

  const dashboard = useLoad(
    async (id) => (id ? ((await getPlaceDashboard(id, page.at)).data ?? {}) : {}),
    () => chosen.value?.id ?? '',
  )

  /** The address may name a hall, or the key of its stream. */
  function chooseFirst() {
    const { placeId, pushKey = '' } = page.query
    const named = all.value.find(({ id }) => id === normalizeId(placeId))
    if (named && !named.isLive) showAll.value = true
    const keyed = shown.value.find((hall) => pushKey.trim() && hall.pushKey === pushKey.trim())
    const onAir = shown.value.find(({ isLive, playStatus }) => isLive && playStatus === 1)
    chosenId.value = (named ?? keyed ?? onAir ?? shown.value[0])?.id ?? ''
  }

  async function reload(how?: { quiet: boolean }) {
    if ((await load.reload(how)) && !chosenId.value) chooseFirst()
    await dashboard.reload({ quiet: true })
  }

  function choose(id: string) {
    chosenId.value = id
    void dashboard.reload({ quiet: true })
  }
  function turnAll() {
    showAll.value = !showAll.value
    if (chosen.value) choose(chosen.value.id)
  }

  return reactive({
    ...{ page, load, reload, all, shown, showAll, turnAll },
    ...{ chosen, choose, dashboard },
    audience: computed(() => chosen.value && audienceOf(chosen.value, dashboard.value)),
    onAir: computed(() => all.value.filter(({ isLive, playStatus }) => isLive && playStatus === 1).length),
    mayDirect: may('live_vod:live'),
    mayReplay: may('live_vod:vod', 'live_vod:live'),
  })
}

export type Halls = ReturnType<typeof useHalls>
