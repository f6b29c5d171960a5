/*
 * Lets staff search registrants, tick some and put them on a hotel's whitelist in one request.
 * open resets the search and loads the list, selection collects the ticked people, and add sends
 * them and closes the sheet. The lock and reload of the whitelist page are passed on to add.
 */
import { reactive, ref, type Ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { batchSaveHotelWhitelist, listHotelWhitelistCandidates } from '@/services/api/hotelWhitelist.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { toWhitelistCandidate, type WhitelistCandidate } from './whitelist.ts'

interface Whitelist {
  page: PageState
  /**
   * Read at each request, so search and saving go by the hotel chosen at that moment.
   */
  hotels: { id: string }
  lock: Ref<boolean>
  reload: (how: { quiet: true }) => unknown
}

/** Registrants are ticked for the whitelist, over several searches if need be. */
export function useCandidates({ page, hotels, ...shared }: Whitelist) {
  const opened = ref(false)
  const keyword = ref('')
  const list = usePagedList({
    opened,
    question: () => ({ hotelActivityId: hotels.id, keyword: keyword.value.trim() }),
    load: pagesOf(page, listHotelWhitelistCandidates, toWhitelistCandidate),
    // Rows go by key and not by userId, since a candidate may have no userId. The selection uses
    // the same key.
    key: ({ key }: WhitelistCandidate) => key,
    limit: 50,
  })
  const selection = useSelection({ rows: () => list.rows, key: ({ key }) => key })

  function open() {
    // Keyword and ticks are cleared before the list loads: the question reads the keyword, and old
    // ticks would be added along with the new ones.
    keyword.value = ''
    selection.clear()
    opened.value = true
    void list.reload()
  }

  const add = useAction(
    async () => {
      // A candidate without a userId is sent by contact and mobile alone. The unit is kept as the
      // remark.
      const people = selection.picked.map(({ userId, contact, mobile, unit }) => ({
        activityId: page.activityId,
        hotelActivityId: hotels.id,
        ...(userId && { userId }),
        contact,
        mobile,
        remark: unit,
      }))
      await batchSaveHotelWhitelist(people, page.at)
      toastSuccess(`已加白 ${people.length} 人`)
      // Comes after the request, so a failed one leaves the sheet open with its ticks.
      opened.value = false
    },
    { ...shared, failed: '加白失败' },
  )
  return reactive({ opened, keyword, list, selection, open, add })
}
