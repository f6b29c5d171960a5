/*
 * Loads the rooms that a handover or settlement would cover and adds up their amounts. show checks
 * the hotel and the days before it loads, while load.reload can be called directly and skips those
 * checks. Any change in what is wanted clears the result.
 */
import { computed, reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { previewHotelHandover, previewHotelSettlement } from '@/services/api/hotelSettlement.ts'
import { quietly } from '@/services/api/options.ts'
import { toastWarning } from '@/services/feedback.ts'
import { round2 } from '@/services/format/number.ts'
import { toPreviewLine } from './settlementLines.ts'

export interface Period {
  hotelActivityId: string
  startDate: string
  endDate: string
}

/** What a new handover or settlement would hold. It goes as soon as it's about other days, or another hotel. */
export function usePreview(page: PageState, wanted: () => Period & { tab: 'handover' | 'settle' }) {
  // The tab only picks the request. Taking it out leaves period with just the hotel and the days
  // to send.
  const load = useLoad(async ({ tab, ...period }) => {
    const preview = tab === 'settle' ? previewHotelSettlement : previewHotelHandover
    const { list, result } = await preview({ activityId: page.activityId, ...period }, quietly(page.at))
    return (list ?? result ?? []).map(toPreviewLine)
  }, wanted)
  // wanted() makes a new object at each call, which would count as a change even with equal
  // values. As text, only a real difference clears the preview.
  watch(() => JSON.stringify(wanted()), load.clear)

  function show() {
    const { hotelActivityId, startDate, endDate } = wanted()
    if (!hotelActivityId) return toastWarning('请先选择合作酒店')
    // The days are compared as text, which works while they are written year first. The same day
    // twice is a valid period of one day.
    if (!startDate || !endDate || endDate < startDate) return toastWarning('请选择正确的日期区间')
    return load.reload()
  }

  // Without a preview this is empty and the total 0. The total is rounded because sums of
  // fractions drift: 0.1 + 0.2 gives 0.30000000000000004.
  const lines = computed(() => load.value ?? [])
  return reactive({
    load,
    lines,
    total: computed(() => round2(lines.value.reduce((sum, { systemAmount }) => sum + systemAmount, 0))),
    show,
  })
}
