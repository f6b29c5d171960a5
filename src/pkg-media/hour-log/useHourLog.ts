import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { quietly } from '@/services/api/options.ts'
import { findPlacesByActivity } from '@/services/api/places.ts'
import {
  buildHourLogExportUrl,
  buildHourLogFullExportUrl,
  getHourLogAnalysis,
  getHourLogUserDetail,
  pageHourLogSummary,
} from '@/services/api/watchHours.ts'
import { toastInfo, toastWarning } from '@/services/feedback.ts'
import { downloadAndOpenFile } from '@/services/files.ts'
import { formatDay } from '@/services/format/date.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf } from '@/services/format/record.ts'
import { getToken } from '@/services/session.ts'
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
  type HourLogLearner,
} from './hourLog.ts'

type Standing = 'all' | 'qualified' | 'unqualified'

/** Who has watched a conference for how long, against a line that anybody may draw. */
function createHourLog() {
  const page = usePage({ start: () => refresh(), pull: () => refresh(), reachBottom: () => list.more() })

  const halls = useLoad(async () => {
    const { result = [] } = await findPlacesByActivity(page.activityId, quietly(page.at))
    return result.map(({ id, name }) => ({ value: normalizeId(id), label: name?.trim() || '会场' }))
  })

  // ---------- The question ----------

  const filters = reactive({ placeId: '', dataType: 0 })
  /** The line, in seconds; 0: none */
  const required = ref(HOUR)
  const keyword = ref('')
  /** What the server looks for, as a number or a name */
  const who = ref<{ mobile?: string; contact?: string }>({})
  /** What the device looks for in all that has loaded */
  const local = ref('')

  const asked = () => ({
    placeId: filters.placeId || undefined,
    dataType: filters.dataType,
    requiredSeconds: required.value || undefined,
    ...who.value,
  })
  const analysis = useLoad(async (question) => {
    const { data = {} } = await getHourLogAnalysis({ activityId: page.activityId, ...question }, page.at)
    const { metrics = {}, placeComparison } = data
    return {
      metrics: normalizeHourLogMetrics(metrics, required.value),
      halls: hallBarsOf(rowsOf(placeComparison)),
    }
  }, asked)

  let place = 0 // in the ledger: for entries without an id
  const list = usePagedList({
    question: asked,
    load: pagesOf(page, pageHourLogSummary, (row) => toHourLogLearner(row, String(++place))),
    key: ({ key }: HourLogLearner) => key,
    limit: 100,
  })

  function reload(how?: { quiet: boolean }) {
    void analysis.reload({ quiet: true })
    return list.reload(how)
  }
  function refresh() {
    void halls.reload({ quiet: true })
    return reload()
  }

  /** Where nobody has that name, it may be part of a unit's. */
  async function search() {
    const { unit = '', ...named } = classifyHourLogKeyword(keyword.value)
    who.value = named
    local.value = unit
    if (!(await list.reload()) || list.rows.length || !named.contact || who.value !== named) {
      void analysis.reload({ quiet: true })
      return
    }
    who.value = {}
    local.value = named.contact
    await reload()
  }
  function narrow(change: Partial<typeof filters>) {
    Object.assign(filters, change)
    return reload()
  }

  // ---------- The line ----------

  const standing = ref<Standing>('all')
  const isQualified = ({ seconds }: HourLogLearner) => hourProgress(seconds, required.value).qualified

  function require(seconds: number) {
    if (!seconds) standing.value = 'all'
    if (seconds === required.value) return
    required.value = seconds
    return reload()
  }
  function requireTyped(text: string, unit: 'hour' | 'minute') {
    const seconds = readThreshold(text, unit)
    if (!seconds) return void toastWarning('请输入大于 0 的达标数值')
    toastInfo(`已按 ${formatDurationText(seconds)} 达标线重算`)
    void require(seconds)
  }
  function showStanding(to: Standing) {
    standing.value = to
    if (to === 'all' || required.value) return
    toastInfo('已自动启用 1 小时达标线进行筛选')
    void require(HOUR)
  }

  const rows = computed(() =>
    list.rows.filter(
      (one) =>
        (!local.value || matchesLearner(one, local.value)) &&
        (standing.value === 'all' || isQualified(one) === (standing.value === 'qualified')),
    ),
  )

  function clear() {
    keyword.value = local.value = ''
    who.value = {}
    standing.value = 'all'
    return narrow({ placeId: '', dataType: 0 })
  }

  // ---------- One of them ----------

  const opened = ref<HourLogLearner>()
  const detail = useLoad(
    async ({ activityUserId, placeId, dataType }) => {
      const { activityId, at } = page
      const { data = {} } = await getHourLogUserDetail({ activityUserId, activityId, placeId, dataType }, at)
      return { summary: data.summary, flows: rowsOf(data.flowList).map(toHourLogFlow) }
    },
    () => ({ ...asked(), activityUserId: opened.value?.id }),
  )
  function open(learner: HourLogLearner) {
    if (!learner.id) return
    opened.value = learner
    void detail.reload({ quiet: true })
  }
  /** Figures of the detail lie over the ledger's entry: they may come without a name. */
  const learner = computed(() => {
    const { value: entry } = opened
    const { summary } = detail.value ?? {}
    if (!entry || !summary) return entry
    const sent = Object.entries(summary).filter(([, value]) => value !== null && value !== '')
    const told = toHourLogLearner(Object.fromEntries(sent))
    const figures = Object.entries(told).filter(([, value]) => value !== '' && value !== 0)
    return { ...entry, ...Object.fromEntries(figures), id: entry.id, key: entry.key } as HourLogLearner
  })

  // ---------- Files ----------

  const fileName = (kind: string) => {
    const name = cleanFileName((page.name || '会议').replace(/\s+/g, '_'), 48)
    return `${name}_${kind}_${formatDay().replaceAll('-', '')}.xlsx`
  }
  const exportSummary = useAction(
    () => {
      const url = buildHourLogExportUrl({
        activityId: page.activityId,
        placeId: filters.placeId || undefined,
      })
      return downloadAndOpenFile(url, getToken(), page.at, fileName('学时汇总表'))
    },
    { failed: '导出失败' },
  )
  const exportFull = useAction(
    () => {
      const url = buildHourLogFullExportUrl({ activityId: page.activityId, ...asked() })
      return downloadAndOpenFile(url, getToken(), page.at, fileName('上报级全量学时表'))
    },
    { failed: '导出失败' },
  )

  return reactive({
    ...{ page, halls, analysis, list, rows, refresh, filters, narrow, keyword, search, local, clear },
    isNarrowed: computed(
      () =>
        keyword.value.trim() !== '' ||
        filters.placeId !== '' ||
        filters.dataType > 0 ||
        standing.value !== 'all',
    ),
    ...{ required, require, requireTyped, standing, showStanding, isQualified },
    ...{ opened, learner, detail, open, close: () => void (opened.value = undefined) },
    ...{ exportSummary, exportFull },
  })
}

export const { start: startHourLog, use: useHourLog } = sharedByPage(createHourLog)
