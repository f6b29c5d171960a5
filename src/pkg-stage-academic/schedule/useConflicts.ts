import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { guestSchedulePage, guestScheduleSummary } from '@/services/api/agenda.ts'
import { countOf } from '@/services/format/record.ts'
import { normalizeExpertTasks, type ExpertScheduleView } from './agenda.ts'

/** Experts who are due at two places at once; what overlaps in one hall is found on the device. */
export function useConflicts(page: PageState) {
  /** How many experts have tasks, collide, or have several on a day */
  const summary = useLoad(async () => {
    const reply = await guestScheduleSummary(page.activityId, page.at)
    const { taskGuestCount, conflictGuestCount, sameDayGuestCount } = reply.summary ?? reply.data ?? {}
    return {
      all: countOf(taskGuestCount),
      time: countOf(conflictGuestCount),
      sameDay: countOf(sameDayGuestCount),
    }
  })

  const opened = ref(false)
  const tab = ref<'expert' | 'hall'>('expert')
  const experts = usePagedList({
    opened,
    load: (range) => pagesOf(page, guestSchedulePage, normalizeExpertTasks)(range, { conflictType: 'time' }),
    key: ({ activityGuestId }: ExpertScheduleView) => activityGuestId,
    limit: 50,
  })
  function open(wanted: 'expert' | 'hall') {
    tab.value = wanted
    opened.value = true
    void experts.reload()
  }

  return reactive({ summary, opened, tab, experts, open })
}
