/*
 * Puts the shuttle desk together: one page state, one set of records, and the parts for dispatch,
 * runs, fleet, strategy and focus that all work on them. One busy flag goes to the parts that send
 * something, so they share a single lock. Control between the parts runs through here: a car that
 * was sent, a scanned code or a delay alert sets the focus or switches the tab.
 */
import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { toastInfo } from '@/services/feedback.ts'
import { delayAlerts, type DelayAlert } from './delays.ts'
import { useDispatch } from './useDispatch.ts'
import { useFleet } from './useFleet.ts'
import { useRuns } from './useRuns.ts'
import { useShuttleRecords } from './useShuttleRecords.ts'
import { useStrategy } from './useStrategy.ts'
import { extractTaskToken, useTaskFocus } from './useTaskFocus.ts'

export type ShuttleTab = 'batches' | 'suggest' | 'vehicles'

/** The desk of those who fetch the invited guests from airport and station. */
function createShuttle() {
  // Looks up records only when called, because records needs the page and is made after it.
  const reload = () => records.reload()
  const page = usePage({ start, show: reload, pull: reload }) // colleagues send cars, too

  const tab = ref<ShuttleTab>('batches')
  /** Counts up when the tab's list has to come into sight */
  const called = ref(0)
  function show(wanted: ShuttleTab) {
    tab.value = wanted
    // Counts even when the tab stays the same, so a repeated call is still noticed.
    called.value++
  }

  const busy = ref(false)
  const records = useShuttleRecords(page)
  const focus = useTaskFocus(records, () => show('batches'))
  const runs = useRuns(records, busy)
  const fleet = useFleet(records, busy)
  // The new run's code is set before the tab changes, so the run is marked as soon as the reloaded
  // list contains it.
  const dispatch = useDispatch(records, busy, (code) => {
    focus.code = code
    show('batches')
  })

  async function start() {
    const token = extractTaskToken(page.handed.taskToken ?? '')
    // Set before the runs load, so the wanted run stands first as soon as they are there. Without
    // a token it is '', which clears an earlier focus.
    focus.code = token
    void records.openOthers()
    await records.runs.reload({ quiet: true })
    // The runs were read a moment ago, so a miss isn't worth a second reading.
    if (token) await focus.locate(token, { again: false })
  }

  const delays = computed(() =>
    delayAlerts({
      runs: records.runs.rows,
      groups: records.groups.value?.rows ?? [],
      overview: records.overview.value,
      passengersOf: records.passengersOf,
    }),
  )
  function showDelayed({ runId, groupId }: DelayAlert) {
    // A run comes before a group: if the alert names both, the run is shown. The group is only
    // tested for undefined, so an empty or zero id still leads to the suggestions.
    if (runId) void focus.locate(runId, { again: false })
    else if (groupId !== undefined) {
      show('suggest')
      toastInfo('已切换至拼车建议查看延误嘉宾')
    }
  }

  /** A figure leads to all that it counts, whatever was searched for before. */
  function showAll(wanted: ShuttleTab) {
    // Filters left in the fleet would hide some of the vehicles that the figure counts.
    Object.assign(fleet, { keyword: '', status: '' })
    show(wanted)
  }

  return reactive({
    page,
    tab,
    called,
    show,
    showAll,
    busy,
    records,
    focus,
    runs,
    fleet,
    dispatch,
    delays,
    showDelayed,
    mayDispatch: computed(() => page.may('shuttle:dashboard')),
    mayManageFleet: computed(() => page.may('shuttle:fleet')),
    strategy: useStrategy(records, busy),
    scanning: ref(false),
  })
}

export const { start: startShuttle, use: useShuttle } = sharedByPage(createShuttle)
