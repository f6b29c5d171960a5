/*
 * Holds the state of the list of refusals. Account and scope go to the backend with each request,
 * while the typed text only filters rows that have loaded. Opening sets all filters before it
 * reloads, so the first request already carries the account asked for.
 */
import { computed, reactive, ref } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { listRoleDenyLogs } from '@/services/api/staff.ts'
import { saysDenied, toStaffDenyLogRow, type StaffDenyLogRow } from './denyLogs.ts'
import type { StaffDesk } from './useStaff.ts'

/** What the backend refused for want of a right: to one account or to all, here or at every conference. */
export function useDenyLogs({ page }: Pick<StaffDesk, 'page'>) {
  const opened = ref(false)
  const username = ref('')
  const everywhere = ref(false)
  /** Narrows what has loaded */
  const typed = ref('')

  const list = usePagedList({
    opened,
    question: () => ({
      activityId: everywhere.value ? '' : page.activityId,
      username: username.value.trim(),
    }),
    async load(range, question) {
      const { page: found } = await listRoleDenyLogs({ ...question, ...range }, page.at)
      // A record without an id gets its page and position instead: the third row of page 2 becomes
      // `2.2`, which keeps list keys distinct.
      return { ...found, list: found?.list?.map((row, n) => toStaffDenyLogRow(row, `${range.page}.${n}`)) }
    },
    key: ({ id }: StaffDenyLogRow) => id,
  })

  function open(account = '') {
    username.value = account
    everywhere.value = false
    typed.value = ''
    opened.value = true
    void list.reload()
  }
  // The loaded rows belong to the former scope, hence the reload. The account and the typed text
  // stay.
  function turnScope() {
    everywhere.value = !everywhere.value
    void list.reload()
  }

  return reactive({
    opened,
    username,
    everywhere,
    typed,
    list,
    open,
    turnScope,
    rows: computed(() => list.rows.filter((row) => saysDenied(row, typed.value))),
  })
}
