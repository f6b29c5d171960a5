import { computed, reactive } from 'vue'
import { findApplyChannelConfigByActivity } from '@/services/api/apply.ts'
import { normalizeId } from '@/services/format/id.ts'
import { firstTextOf, type Row } from '@/services/format/record.ts'
import { onPageEvent } from '@/services/pageEvents.ts'
import type { PageState } from './page/usePage.ts'
import { useLoad } from './useLoad.ts'

// `isNeedInvite` of a channel: which codes let people in; 0: none is needed
export const ONE_CODE = 1
export const CODE_EACH = 2
export const SEVERAL_CODES = 3

/** A whole record of the backend, its id and name tidied */
export type Channel = Row & { id: string; name: string }

const toChannel = (row: Row): Channel => ({
  ...row,
  id: normalizeId(row.id),
  name: firstTextOf(row, 'name', 'channelName'),
})

/** The channels by which people register for the page's conference. */
export function useChannels(page: PageState) {
  const load = useLoad(
    async (activityId) => {
      if (!activityId) return []
      const { result = [] } = await findApplyChannelConfigByActivity(activityId, page.at)
      return result.map(toChannel).filter(({ id }) => id)
    },
    () => page.activityId,
  )
  const list = computed(() => load.value ?? [])
  onPageEvent('apply:channels-updated', () => load.reload({ quiet: true }))

  return reactive({
    load,
    list,
    nameOf: (id: string) => list.value.find((channel) => channel.id === id)?.name || `通道#${id}`,
  })
}
