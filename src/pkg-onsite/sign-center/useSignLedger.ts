/*
 * Lists the check-ins of the chosen venue and period, narrowed by a filter that the page and the
 * unsigned list also use. The paged list builds its question from filter, venue and period, and
 * the export reuses the question last asked. Deleting takes its turn at the desk and then
 * refreshes the page.
 */
import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { openMap } from '@/platform/position.ts'
import { deleteActivityUserSign, listActivityUserSigns } from '@/services/api/checkin.ts'
import { buildSeatExportUrl } from '@/services/api/seats.ts'
import { chooseAction, hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { buildApiUrl } from '@/services/request.ts'
import type { SignDesk } from './signDesk.ts'
import { toSignRecord, type SignRecord } from './signRecords.ts'
import { emptyLedgerFilter, ledgerQuery } from './signRules.ts'
import type { SignStatsState } from './useSignStats.ts'

/**
 * The chosen index points into this array, so one row decides the label, the address and the file
 * name together.
 */
const reports = [
  { label: '导出签到完整报表（汇总 + 明细）', path: 'exportFull', file: '签到完整报表.xlsx' },
  { label: '仅导出按参会人汇总', path: 'exportSummary', file: '签到次数汇总.xlsx' },
  { label: '仅导出逐次签到明细', path: 'export', file: '签到明细.xlsx' },
]

/** Every check-in, filtered, corrected and exported. */
export function useSignLedger(desk: SignDesk, stats: SignStatsState) {
  const filter = reactive(emptyLedgerFilter())
  const filterOpen = ref(false)
  /** The keyword isn't hidden behind the key, so it doesn't count */
  const filterCount = computed(
    () => Object.entries(filter).filter(([name, value]) => name !== 'keyword' && value.trim()).length,
  )

  const records = usePagedList({
    question: () => {
      // Times are sent only as a pair: a period with a start but no end is asked for by its key
      // alone. With no period chosen, all three are undefined.
      const { key: periodKey, startTime, endTime } = stats.period ?? {}
      return {
        ...ledgerQuery(filter),
        activityId: desk.page.activityId,
        placeId: desk.venue.id,
        ...(startTime && endTime ? { periodKey, startTime, endTime } : { periodKey }),
      }
    },
    async load(range, question) {
      // The range is spread last, so its paging wins over a field of the same name in the
      // question.
      const { page } = await listActivityUserSigns({ ...question, ...range }, desk.page.at)
      return { ...page, list: page?.list?.map(toSignRecord) }
    },
    key: ({ id }) => id,
  })

  async function resetFilter() {
    // Filled in place and not replaced, because others hold this same object.
    Object.assign(filter, emptyLedgerFilter())
    await records.reload()
  }

  const deleteSignRecord = useAction(
    async ({ id, activityUserId }: SignRecord) => {
      // Waits for its turn, so that the deletion doesn't run beside other work queued at the desk.
      await desk.turns.take(() => deleteActivityUserSign([id], desk.page.at))
      // The guest's whole entry goes, not just one record of it. A failed deletion throws before
      // this line and leaves the entry as it was.
      desk.signedHere.delete(activityUserId)
      toastSuccess('已删除记录')
    },
    {
      ask: ({ contact }) => ({
        title: '删除签到记录',
        content: `确定永久删除「${contact || '该参会人'}」的这条签到流水记录？`,
        tone: 'danger',
        confirmText: '确认删除',
      }),
      failed: '删除失败',
      reload: desk.refresh,
    },
  )

  async function showPosition({ contact, signAddress, position }: SignRecord) {
    // Call this only for a record with a position, as destructuring undefined would throw. The
    // dialog shows five decimals, about a metre, while the map gets the full value.
    const { longitude, latitude } = position!
    const title = contact || '打卡位置'
    const question = {
      title,
      content: signAddress,
      highlights: [{ label: '打卡坐标', value: `${longitude.toFixed(5)}, ${latitude.toFixed(5)}` }],
      cancelText: '关闭',
      confirmText: '打开地图',
    }
    if (await hostDialog.confirm(question)) openMap(position!, title)
  }

  /** Of what the list shows, not of what stands in the fields now. */
  async function exportSignReport() {
    const index = await chooseAction({ title: '导出签到报表', actions: reports })
    // Closing the menu gives null, and the export then ends without a message.
    const report = index === null ? undefined : reports[index]
    if (!report) return
    // The period's key is left out, while its start and end times stay in the query. Before any
    // list was asked for, the activity alone is the condition.
    const { periodKey: _, ...query } = records.question ?? { activityId: desk.page.activityId }
    // Page 1 with a very high limit asks for the rows in one file, not just the page on screen.
    const url = buildApiUrl(`/activity/activityusersign/${report.path}`, { page: 1, limit: 999999, ...query })
    await openOwnFile(url, report.file, desk.page.at)
  }

  async function exportUnarrivedVip(venueId = '') {
    // An empty venueId counts as not given, and the hall of the seat overview takes its place.
    const hall = venueId || stats.figures?.seatOverview.venueId
    if (!hall) return void toastWarning('暂无可导出的排座厅')
    const url = buildSeatExportUrl('unarrivedVip', hall)
    await openOwnFile(url, '未到VIP预警名单.xlsx', desk.page.at)
  }

  return reactive({
    filter,
    filterOpen,
    filterCount,
    records,
    resetFilter,
    deleteSignRecord,
    showPosition,
    exportSignReport,
    exportUnarrivedVip,
  })
}
