/*
 * Leads a scanned code to a page: the server is asked first, its answer is merged with what the
 * text says, and the user chooses a conference if one is needed and still unknown. Then that
 * conference becomes the current one and the page opens for it.
 */
import { useAction } from '@/components/useAction.ts'
import { dispatchScan } from '@/services/api/workbench.ts'
import { chooseAction, toastInfo, toastWarning } from '@/services/feedback.ts'
import { formatDateRange } from '@/services/format/date.ts'
import { openScanTarget, type ScanRoute } from '@/services/qrRouting.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { inConference, mergeScanRoute, type HomeActivityCard } from './homeRules.ts'

const TIMEOUT = 5000 // the code's own text tells enough to go on

/** Any code: finds out what it is, which conference it belongs to, and opens its page there. */
export function useUniversalScan(listed: () => HomeActivityCard[]) {
  const auth = useAuthStore()

  // Undefined means there is no choice, either because nothing is listed or because the user
  // closed the sheet.
  async function chooseConference(): Promise<string | undefined> {
    const cards = listed()
    if (!cards.length) {
      toastWarning('未识别到所属会议，请先进入具体会议工作台再扫码', 2600)
      return undefined
    }
    const actions = cards.map(({ name, startTime, endTime }) => ({
      label: name,
      desc: formatDateRange(startTime, endTime),
    }))
    const chosen = await chooseAction({ title: '请选择所属会议', actions })
    return chosen === null ? undefined : cards[chosen]!.id
  }

  function enterConference(id: string) {
    const card = listed().find((one) => one.id === id)
    // A listed card brings its name and tenant, so it is set even when already current. An
    // unlisted id is set only if it differs, as there is no name to give.
    if (card || id !== auth.currentActivityId) auth.setCurrentActivity(id, card?.name, card?.appid)
  }

  return useAction(
    async (code: string) => {
      // A single listed conference stands in when none is current; with two or more the user has
      // to choose.
      const only = listed().length === 1 ? listed()[0]!.id : ''
      const current = auth.currentActivityId || only
      // A failure or timeout becomes undefined, and the route then rests on the code's text.
      const reply = await dispatchScan<Partial<ScanRoute>>(code, current, {
        silentError: true,
        timeout: TIMEOUT,
      }).catch(() => undefined)
      const route = mergeScanRoute(code, reply?.data, current)
      const activityId = route.activityId || (route.needsConference ? await chooseConference() : '')
      // Only undefined stops here. An empty id goes on, for codes that need no conference.
      if (activityId === undefined) return
      if (activityId) enterConference(activityId)
      toastInfo(`已识别：${route.title}`)
      openScanTarget(inConference(route.targetPage, activityId))
    },
    { failed: '扫码处理失败，请重试' },
  )
}
