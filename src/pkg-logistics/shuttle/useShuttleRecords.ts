import { reactive, ref, shallowReactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, sayFailure } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  getShuttleBatch,
  getShuttleConfig,
  getShuttleDashboardOverview,
  getShuttleHeatmap,
  getShuttleSuggestions,
  listShuttleBatches,
  listShuttleVehicles,
} from '@/services/api/shuttle.ts'
import { toastInfo } from '@/services/feedback.ts'
import { readAll, sixAtATime } from '@/services/manyCalls.ts'
import { isRefusal, type At } from '@/services/request.ts'
import { analyzeArrivalPeaks } from './arrivalPeaks.ts'
import { toGroup, toOverview, toRun, toVehicle, type Passenger, type Run } from './shuttleRecords.ts'
import { USUAL_WINDOW, windowOf } from './strategy.ts'

const byId = ({ id }: { id: string }) => id

/** What the page shows: figures, runs with their guests, who could share a car, the fleet and the hours of arrival. */
export function useShuttleRecords(page: PageState) {
  /** Without a conference there is nothing to ask for. */
  const ask = async <Reply extends object>(
    call: (activityId: string, at: At) => Promise<Reply>,
  ): Promise<Partial<Reply>> => (page.activityId ? call(page.activityId, page.at) : {})

  const overview = useLoad(async () => toOverview((await ask(getShuttleDashboardOverview)).data ?? {}))
  const heat = useLoad(async () => analyzeArrivalPeaks((await ask(getShuttleHeatmap)).data))

  // All of them: a run that isn't there can't be found by its code, or cancelled
  const runs = usePagedList({
    async load() {
      const [list, { failed }] = await Promise.all([
        readAll(pagesOf(page, listShuttleBatches, toRun), byId, 50),
        sixAtATime([...opened.keys()], readPassengers),
      ])
      for (const { item } of failed) opened.delete(item) // old guests in a new run mislead
      // One delay counts twice until it's known who sits in a late run
      const late = list.filter((run) => run.isLate && !run.isCancelled && !run.passengers.length)
      void sixAtATime(
        late.map(byId).filter((id) => !opened.has(id)),
        readPassengers,
      )
      return { list }
    },
    key: byId,
  })
  const vehicles = usePagedList({
    load: async () => ({ list: await readAll(pagesOf(page, listShuttleVehicles, toVehicle), byId) }),
    key: byId,
  })

  // ---------- Who could share a car ----------

  const minutes = ref(USUAL_WINDOW)
  /** The strategy has been read, or somebody has picked another window */
  let isSettled = false

  /** The strategy's window counts until somebody picks one. */
  async function adoptWindow() {
    if (isSettled) return
    try {
      const { config, data } = await ask(getShuttleConfig)
      const usual = windowOf(config ?? data)
      if (usual && !isSettled) minutes.value = usual
      isSettled = true
    } catch (error) {
      isSettled ||= isRefusal(error) // else the next groups ask for it again
    }
  }

  async function readGroups() {
    await adoptWindow()
    const within = minutes.value
    const { list = [] } = await ask((activityId, at) => getShuttleSuggestions(activityId, within, at))
    return { minutes: within, rows: list.map(toGroup) }
  }
  const groups = useLoad(readGroups)

  async function reloadGroups() {
    const isLoaded = await groups.reload({ quiet: true })
    // The mark belongs to the groups in sight: after a failure to the old ones
    if (!groups.reloading && groups.value) minutes.value = groups.value.minutes
    return isLoaded
  }

  async function pickWindow(wanted: number) {
    isSettled = true
    minutes.value = wanted
    if (!(await reloadGroups()) && !groups.reloading) sayFailure(groups.error, '重聚类拉取失败', 32)
  }

  // ---------- Guests of runs that came without them ----------

  const opened = shallowReactive(new Map<string, readonly Passenger[]>())
  const passengersOf = (run: Run) => (run.passengers.length ? run.passengers : (opened.get(run.id) ?? []))

  async function readRun(id: string) {
    const { batch, data } = await getShuttleBatch(id, page.at)
    const run = toRun(batch ?? data ?? {})
    if (!run.id) throw new Outdated('车次不存在或已删除')
    return run
  }
  const readPassengers = async (id: string) => void opened.set(id, (await readRun(id)).passengers)

  async function openPassengers(run: Run) {
    try {
      await readPassengers(run.id)
      if (!passengersOf(run).length) toastInfo('该车次暂无乘客明细')
    } catch (error) {
      sayFailure(error, '加载乘客名单失败', 32)
    }
  }

  /** Quietly: each part says itself that it is old, or missing. */
  const reloadOthers = () =>
    Promise.all([overview, vehicles, heat].map((part) => part.reload({ quiet: true })))
  const reload = () => Promise.all([reloadOthers(), runs.reload({ quiet: true }), reloadGroups()])
  /** All but the runs: whoever comes with a driver's code waits for those alone */
  const openOthers = () => Promise.all([reloadOthers(), reloadGroups()])

  return reactive({
    page,
    overview,
    heat,
    runs,
    vehicles,
    groups,
    minutes,
    pickWindow,
    readGroups,
    readRun,
    passengersOf,
    openPassengers,
    openOthers,
    reload,
  })
}

export type ShuttleRecords = ReturnType<typeof useShuttleRecords>
