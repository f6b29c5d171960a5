/*
 * Loads the dashboard's figures and keeps the choice of scope and period they are loaded for. The
 * query is built from that choice, so `ask` changes it first and then reloads. A reply passes
 * through `toExpertOverview` before anybody sees it.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { expertDashboardOverview } from '@/services/api/experts.ts'
import { toExpertOverview } from './expertOverview.ts'

export const dashboardScopes = [
  { value: 'current', label: '本场会议' },
  { value: 'multi', label: '本号跨会议' },
] as const
export const dashboardPeriods = [
  { value: 'month', label: '本月' },
  { value: 'recent90', label: '近90天' },
  { value: 'all', label: '全部' },
] as const

interface Asked {
  scope: (typeof dashboardScopes)[number]['value']
  period: (typeof dashboardPeriods)[number]['value']
}

/** The figures behind `ExpertDashboardPanel`: of the page's conference, or of all that the account has had lately. */
export function useExpertDashboard(page: PageState) {
  const asked = reactive<Asked>({ scope: 'current', period: 'recent90' })

  // The period is sent only when the query isn't about one conference; a page without an
  // `activityId` asks by period even in the scope `current`.
  const overview = useLoad(
    async (query) => {
      // The figures may come under either name; with neither, an empty object gives zeros.
      const { data, result } = await expertDashboardOverview({ ...query, appid: page.at }, page.at)
      return toExpertOverview(data ?? result ?? {})
    },
    () =>
      asked.scope === 'current' && page.activityId
        ? { activityId: page.activityId }
        : { period: asked.period },
  )

  function ask(change: Partial<Asked>) {
    Object.assign(asked, change)
    void overview.reload()
  }

  return reactive({ asked, ask, overview, reload: overview.reload })
}

export type ExpertDashboard = ReturnType<typeof useExpertDashboard>
