/*
 * Lets staff pick attendees or guests of a conference as recipients of an SMS. `open` sets the
 * kind and loads people, ticks are kept by mobile number, and `add` hands the ticked numbers to
 * the draft. An undefined `kind` means that the picker is closed.
 */
import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useSelection } from '@/components/useSelection.ts'
import { listApplyOrders } from '@/services/api/apply.ts'
import { guestList } from '@/services/api/experts.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { PAID } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import type { SmsDraft } from './useSmsDraft.ts'

type RecipientKind = 'attendee' | 'guest'

/**
 * Guests and attendees name their fields differently, so each has its own order of fallbacks:
 * `name` before `contact` here, `contact` before `username` for attendees. Both end in the same
 * shape, which the rest relies on.
 */
const toGuest = (row: Row) => ({
  name: textOf(row.name) || textOf(row.contact) || '专家',
  mobile: textOf(row.mobile) || textOf(row.phone),
  unit: textOf(row.unit) || textOf(row.hospital),
})
const toAttendee = (row: Row) => ({
  name: textOf(row.contact) || textOf(row.username) || '参会人',
  mobile: textOf(row.mobile),
  unit: textOf(row.unit),
})

export const MOST = 40 // whoever isn't among them is searched for

/** People of the conference, ticked one by one. */
export function useRecipientPicker(page: PageState, draft: SmsDraft) {
  const kind = ref<RecipientKind>()
  const keyword = ref('')
  const people = useLoad(
    async ({ of, name }) => {
      // Just one page is loaded. Guests get the keyword as `name`, too; attendees are limited to
      // the status `PAID`.
      const query = { activityId: page.activityId, page: 1, limit: MOST, keyword: name }
      const reply =
        of === 'guest'
          ? await guestList({ ...query, name }, page.at)
          : await listApplyOrders({ ...query, status: PAID }, page.at)
      const { list, totalCount = 0 } = reply.page ?? {}
      const found = rowsOf(list).map(of === 'guest' ? toGuest : toAttendee)
      // Whoever has no valid mobile number can't be sent an SMS and isn't offered.
      const reachable = found.filter(({ mobile }) => isMobile(mobile))
      // The number is the key of the selection, so it must occur once. Of two people who share
      // one, the later is shown, in the place of the earlier. `isPart` compares with `found`,
      // before anyone was dropped: with a total of 40 and 40 found it's false even if only 35 can
      // be reached.
      return {
        rows: [...new Map(reachable.map((person) => [person.mobile, person])).values()],
        isPart: totalCount > found.length,
      }
    },
    () => ({ of: kind.value, name: keyword.value.trim() || undefined }),
  )
  const selection = useSelection({ rows: () => people.value?.rows ?? [], key: ({ mobile }) => mobile })

  // The kind and the empty keyword are set before the reload, which reads both. Old ticks go, or
  // numbers from the other list would be added unseen.
  function open(of: RecipientKind) {
    kind.value = of
    keyword.value = ''
    selection.clear()
    void people.reload()
  }
  const close = () => void (kind.value = undefined)
  function add() {
    const { ids } = selection
    close()
    // With nothing ticked the picker simply closes, without a toast.
    if (!ids.length) return
    // The draft returns its total, so the toast can show both the numbers ticked and all that are
    // now in.
    const count = draft.addRecipients(ids)
    toastSuccess(`已加入 ${ids.length} 人（去重后共 ${count} 人）`)
  }

  return reactive({ kind, keyword, people, selection, open, close, add })
}
