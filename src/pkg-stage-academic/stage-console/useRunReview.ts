/*
 * Loads how one hall's run went: summary, lectures and a filtered, paged log. The hall is taken
 * from the stage console's `reviewed` at creation, and the three loads start at once. They stay
 * separate, so each part has its own state and can be reloaded alone, while `reload` runs them
 * together.
 */
import { computed, reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  getStageReviewSummary,
  listStageReviewLogs,
  listStageReviewSchedules,
  stageReviewCsvUrl,
} from '@/services/api/stage.ts'
import { openOwnFile } from '@/services/files.ts'
import { buildExportFileName } from '@/services/format/fileName.ts'
import {
  normalizeReviewSchedule,
  normalizeStageAuditLog,
  toStageReviewSummary,
  type ReviewScheduleRow,
  type StageAuditLogRow,
} from './runReview.ts'
import { useStageConsole } from './useStageConsole.ts'

export type ReviewTab = 'summary' | 'schedules' | 'logs'

/** How one hall's run went. It lives as long as the sheet that shows it: no other hall's figures get in. */
function createRunReview() {
  const stage = useStageConsole()
  const { page } = stage
  const { activityId } = page
  // `reviewed` has to be set before this is created. It is read once, so choosing another hall
  // later doesn't redirect these loads.
  const opened = stage.reviewed!
  const { placeId, name } = opened

  const summary = useLoad(async () => {
    const { data = {} } = await getStageReviewSummary(activityId, placeId, page.at)
    return toStageReviewSummary(data)
  })
  const lectures = usePagedList({
    load: async () => {
      const { data } = await listStageReviewSchedules(activityId, placeId, page.at)
      return { list: data?.map(normalizeReviewSchedule) }
    },
    key: ({ id }: ReviewScheduleRow) => id,
  })

  const filter = reactive({ level: '', category: '', keyword: '' })
  const log = usePagedList({
    // The filter is read when the question is asked; the hall's id goes along with it.
    question: () => ({ placeId, ...filter }),
    load: pagesOf(page, listStageReviewLogs, normalizeStageAuditLog),
    key: ({ id }: StageAuditLogRow) => id,
    limit: 25,
  })

  function resetFilter() {
    // Assigned field by field to keep the reactive object that the sheet is bound to. The log is
    // then asked again explicitly.
    Object.assign(filter, { level: '', category: '', keyword: '' })
    void log.reload()
  }

  const reload = () => Promise.all([summary.reload(), lectures.reload(), log.reload()])
  void reload()

  const downloadCsv = () =>
    openOwnFile(stageReviewCsvUrl(activityId, placeId), buildExportFileName('播控复盘', name, 'csv'), page.at)

  return reactive({
    summary,
    lectures,
    filter,
    log,
    resetFilter,
    reload,
    downloadCsv,
    tab: ref<ReviewTab>('summary'),
    /** As the wall shows it now */
    hall: computed(() => stage.halls.find((hall) => hall.placeId === placeId) ?? opened),
  })
}

export const { start: startRunReview, use: useRunReview } = sharedByPage(createRunReview)
