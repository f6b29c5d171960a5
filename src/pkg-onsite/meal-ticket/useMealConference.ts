import { computed, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useChannels } from '@/components/useChannels.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getActivity } from '@/services/api/activities.ts'
import { textsOf } from '@/services/format/record.ts'

/** What managers need of the conference when they plan meals: its days, its place and who registers how. */
export function useMealConference(page: PageState, managing: () => boolean) {
  const record = useLoad(async () => {
    const { activity, data } = await getActivity(page.activityId, page.at)
    return textsOf(activity ?? data ?? {}, 'address', 'startTime', 'endTime')
  })
  const channels = useChannels(page)
  /** What is still missing: one lost reply mustn't cost managers the conference's days */
  function load() {
    const missing = [record, channels.load].filter(({ state, reloading }) => state !== 'filled' && !reloading)
    if (managing()) for (const part of missing) void part.reload({ quiet: true })
  }
  watch(managing, load)

  /** The chosen one is among them, loaded or not. */
  function channelOptions(everybody: string, chosen: string) {
    const ids = new Set([...channels.list.map(({ id }) => id), chosen].filter(Boolean))
    return [
      { value: '', label: everybody },
      ...[...ids].map((id) => ({ value: id, label: channels.nameOf(id) })),
    ]
  }

  return reactive({
    load,
    name: computed(() => page.name || '会议'),
    address: computed(() => record.value?.address ?? ''),
    startTime: computed(() => record.value?.startTime ?? ''),
    endTime: computed(() => record.value?.endTime ?? ''),
    channelName: channels.nameOf,
    channelOptions,
  })
}
