/*
 * Holds the state behind a page of watch hours: the ledger of learners, the figures above it, the
 * flows of one opened learner and two exports. Hall, data type, line and a number or name form one
 * question, which the ledger and the analysis share. Units and standing are not part of it; they
 * filter the loaded rows on the device. Changes therefore set the state first and reload
 * afterwards, since the question is read from the state when a load begins.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { findPlacesByActivity } from '@/services/api/places.ts'
import {
  buildHourLogExportUrl,
  buildHourLogFullExportUrl,
  getHourLogAnalysis,
  getHourLogUserDetail,
  pageHourLogSummary,
} from '@/services/api/watchHours.ts'
import { toastInfo, toastWarning } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { formatDay } from '@/services/format/date.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf } from '@/services/format/record.ts'
import {
  classifyHourLogKeyword,
  formatDurationText,
  hallBarsOf,
  HOUR,
  hourProgress,
  matchesLearner,
  normalizeHourLogMetrics,
  readThreshold,
  toHourLogFlow,
  toHourLogLearner,
  withSummary,
  type HourLogLearner,
} from './hourLog.ts'

type Standing = 'all' | 'qualified' | 'unqualified'

/** Who has watched a conference for how long, against a line that anybody may draw. */
function createHourLog() {
  // Wrapped in functions because `list` and the loaders are only defined further down.
  const page = usePage({ start: () => loadAll(), pull: () => refresh(), reachBottom: () => list.more() })

  const halls = useLoad(async () => {
    const { result = [] } = await findPlacesByActivity(page.activityId, page.at)
    return result.map(({ id, name }) => ({ value: normalizeId(id), label: name?.trim() || '会场' }))
  })

  // ---------- The question ----------

  const filters = reactive({ placeId: '', dataType: 0 })
  /** The line, in seconds; 0: none */
  const required = ref(HOUR)
  /** It is typed, in place of one of the usual ones */
  const isOwnLine = ref(false)
  // As typed. It takes effect with the next reload, whichever control sets that off.
  const keyword = ref('')
  /** What the server looks for, as a number or a name */
  const who = shallowRef<{ mobile?: string; contact?: string }>({})
  /** What the device looks for in all that has loaded */
  const local = ref('')

  // Empty choices and a line of 0 become undefined, so that they count as not asked.
  const asked = () => ({
    placeId: filters.placeId || undefined,
    dataType: filters.dataType,
    requiredSeconds: required.value || undefined,
    ...who.value,
  })
  const analysis = useLoad(async (question) => {
    const { data = {} } = await getHourLogAnalysis({ activityId: page.activityId, ...question }, page.at)
    const { metrics, placeComparison } = data
    // The line passed here counts only where the metrics name none themselves.
    return {
      metrics: metrics && normalizeHourLogMetrics(metrics, required.value),
      halls: hallBarsOf(rowsOf(placeComparison)),
    }
  }, asked)

  // Never set back, so that no two nameless entries share a key: after u_1 to u_100, a reload goes
  // on with u_101.
  let place = 0 // in the ledger: for entries without an id
  const list = usePagedList({
    question: asked,
    load: pagesOf(page, pageHourLogSummary, (row) => toHourLogLearner(row, String(++place))),
    key: ({ key }: HourLogLearner) => key,
    limit: 100,
  })

  // Sets both searches together, so nothing of an earlier keyword remains in either. The analysis
  // follows quietly; the result tells only how the ledger fared.
  function ask(named: typeof who.value, onDevice: string, how?: { quiet: boolean }) {
    who.value = named
    local.value = onDevice
    void analysis.reload({ quiet: true })
    return list.reload(how)
  }
  /** Each time the server is asked first: where nobody has that name, another hall may have somebody. */
  async function reload(how?: { quiet: boolean }): Promise<boolean> {
    // A unit is taken out of what the server is asked: it then sends everybody, and the device
    // picks.
    const { unit = '', ...named } = classifyHourLogKeyword(keyword.value)
    const loaded = await ask(named, unit, how)
    // The same object means that no other search has begun during the wait. This relies on `who`
    // being a shallowRef: a deep ref would hand back a proxy, never equal to `named`.
    if (!loaded || list.rows.length || !named.contact || who.value !== named) return loaded
    // If no learner is called "云杉", everybody is loaded, and the text is looked for in names,
    // numbers, units and halls on the device.
    return ask({}, named.contact, how) // it may be part of a unit's
  }
  // Asks again only if the ledger had failed; one that loaded stays as it is.
  useBackOnline(() => list.state === 'failed', reload)
  function loadAll() {
    // The halls only fill a choice, so the ledger doesn't wait for them.
    void halls.reload({ quiet: true })
    return reload()
  }
  /** Rights may have changed since the page was opened. */
  async function refresh() {
    // Must be awaited: `page.ready` is looked at only after the page has been entered anew.
    await page.enter()
    if (page.ready) await loadAll()
  }

  function narrow(change: Partial<typeof filters>) {
    Object.assign(filters, change)
    return reload()
  }

  // ---------- The line ----------

  const standing = ref<Standing>('all')
  // Measured on the device against the current line. With a line of 0 this is false for everybody.
  const isQualified = ({ seconds }: HourLogLearner) => hourProgress(seconds, required.value).qualified

  // Draws a new line. Both the ledger and the analysis are asked again, as the server gets the
  // line too.
  function require(seconds: number, isOwn = false) {
    isOwnLine.value = isOwn
    // Without a line nobody is qualified, so a filter by standing would say nothing.
    if (!seconds) standing.value = 'all'
    // The same line needs no request, but whether it was typed has been noted above.
    if (seconds === required.value) return
    required.value = seconds
    return reload()
  }
  function requireTyped(text: string, unit: 'hour' | 'minute') {
    const seconds = readThreshold(text, unit)
    // Zero, negative and unreadable input all arrive here as 0; the line in force stays.
    if (!seconds) return void toastWarning('请输入大于 0 的达标数值')
    toastInfo(`已按 ${formatDurationText(seconds)} 达标线重算`)
    // "1.5" in hours arrives as 5400 and is marked as typed, even if it equals a usual one.
    void require(seconds, true)
  }
  function showStanding(to: Standing) {
    standing.value = to
    // Filtering by standing needs a line. If there is none, one hour is drawn, and the standing
    // just set survives because that line isn't 0.
    if (to === 'all' || required.value) return
    toastInfo('已自动启用 1 小时达标线进行筛选')
    void require(HOUR)
  }

  // Works on the pages loaded so far, so it may show fewer rows than the server has matches. Each
  // test passes when its filter is off.
  const rows = computed(() =>
    list.rows.filter(
      (one) =>
        (!local.value || matchesLearner(one, local.value)) &&
        (standing.value === 'all' || isQualified(one) === (standing.value === 'qualified')),
    ),
  )

  // The line stays as drawn. The keyword must be emptied before `narrow`, whose reload reads it
  // and thereby resets both searches.
  function clear() {
    keyword.value = ''
    standing.value = 'all'
    return narrow({ placeId: '', dataType: 0 })
  }

  // ---------- One of them ----------

  const opened = shallowRef<HourLogLearner>()
  // Asks by hall and data type as the ledger does, but without the line: flows are the same
  // whatever is required.
  const detail = useLoad(
    async (question) => {
      const { data = {} } = await getHourLogUserDetail({ activityId: page.activityId, ...question }, page.at)
      return { summary: data.summary, flows: rowsOf(data.flowList).map(toHourLogFlow) }
    },
    () => ({
      activityUserId: opened.value?.id,
      placeId: filters.placeId || undefined,
      dataType: filters.dataType,
    }),
  )
  function open(learner: HourLogLearner) {
    // Without an id the server can't be asked about somebody, so nothing opens.
    if (!learner.id) return
    opened.value = learner
    void detail.reload({ quiet: true })
  }
  // Undefined while nobody is opened. Without a summary the ledger's entry stands by itself.
  const learner = computed(() => opened.value && withSummary(opened.value, detail.value?.summary))

  // ---------- Files ----------

  const fileName = (kind: string) => {
    // Runs of white space become one underscore. A day written as 2026-05-01 ends up as 20260501
    // in the name.
    const name = cleanFileName((page.name || '会议').replace(/\s+/g, '_'), 48)
    return `${name}_${kind}_${formatDay().replaceAll('-', '')}.xlsx`
  }
  const exportSummary = useAction(
    () => {
      // Only the hall narrows this file; data type, line and search don't.
      const url = buildHourLogExportUrl({
        activityId: page.activityId,
        placeId: filters.placeId || undefined,
      })
      return openOwnFile(url, fileName('学时汇总表'), page.at)
    },
    { failed: '导出失败' },
  )
  const exportFull = useAction(
    () => {
      // Takes the whole question of the ledger, but not what the device filters: standing and
      // units have no effect on the file.
      const url = buildHourLogFullExportUrl({ activityId: page.activityId, ...asked() })
      return openOwnFile(url, fileName('上报级全量学时表'), page.at)
    },
    { failed: '导出失败' },
  )

  return reactive({
    page,
    halls,
    analysis,
    list,
    rows,
    refresh,
    filters,
    narrow,
    keyword,
    // Wrapped so that an event passed by a click handler can't be taken for `how`.
    search: () => reload(),
    local,
    clear,
    isNarrowed: computed(
      () =>
        keyword.value.trim() !== '' ||
        filters.placeId !== '' ||
        filters.dataType > 0 ||
        standing.value !== 'all',
    ),
    required,
    isOwnLine,
    require,
    requireTyped,
    standing,
    showStanding,
    isQualified,
    learner,
    detail,
    open,
    // Clears only who is opened; `learner` follows at once.
    close: () => void (opened.value = undefined),
    exportSummary,
    exportFull,
  })
}

export const { start: startHourLog, use: useHourLog } = sharedByPage(createHourLog)
