import { computed, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getActivity } from '@/services/api/activities.ts'
import { findApplyChannelConfigByActivity } from '@/services/api/apply.ts'
import { silent } from '@/services/api/options.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** What managers need of the conference when they plan meals: its days, its place and who registers how. */
export function useMealConference(page: PageState, managing: () => boolean) {
  const auth = useAuthStore()
  const record = useLoad(async () => {
    const { activity } = (await getActivity(page.activityId, silent)) as { activity?: Row }
    return textsOf({ ...activity }, 'name', 'address', 'startTime', 'endTime')
  })
  const channels = useLoad(async () => {
    const { result } = (await findApplyChannelConfigByActivity(page.activityId)) as { result?: unknown }
    return rowsOf(result)
      .map(({ id, name }) => ({ id: normalizeId(id), name: textOf(name) }))
      .filter(({ id }) => id)
  })
  /** What is still missing: one lost reply mustn't cost managers the conference's days */
  function load() {
    const missing = [record, channels].filter(({ state, reloading }) => state !== 'filled' && !reloading)
    if (managing()) for (const part of missing) void part.reload({ quiet: true })
  }
  watch(managing, load)

  const channelName = (id: string) =>
    channels.value?.find((channel) => channel.id === id)?.name || `通道#${id}`
  /** The chosen one is among them, loaded or not. */
  function channelOptions(everybody: string, chosen: string) {
    const ids = new Set([...(channels.value ?? []).map(({ id }) => id), chosen].filter(Boolean))
    return [{ value: '', label: everybody }, ...[...ids].map((id) => ({ value: id, label: channelName(id) }))]
  }

  return reactive({
    load,
    name: computed(() => record.value?.name || auth.currentActivityName || '会议'),
    address: computed(() => record.value?.address ?? ''),
    startTime: computed(() => record.value?.startTime ?? ''),
    endTime: computed(() => record.value?.endTime ?? ''),
    channelName,
    channelOptions,
  })
}
