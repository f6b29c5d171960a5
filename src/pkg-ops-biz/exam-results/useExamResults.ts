/*
 * Holds the state of an exam's results page: a list of examinees under one tab, question
 * statistics under the other, and overall figures for both. The exam header supplies the id that
 * the requests need, so without it none of the three is asked for. Question statistics are read
 * only once their tab is wanted. The list and the reload function are shared with the part that
 * handles a single examinee.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  buildExamParticipantExportUrl,
  getExamQuestionStats,
  listExamParticipants,
} from '@/services/api/exams.ts'
import { toastWarning } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { toExamParticipant, type ExamParticipant } from '../exam-model/examinees.ts'
import { isSurveyExam } from '../exam-model/exams.ts'
import { useExamHeader } from '../exam-model/useExamHeader.ts'
import { loadExamParticipantStats } from './participantStats.ts'
import { normalizeQuestionStats } from './questionStats.ts'
import { useExaminee } from './useExaminee.ts'

export type ResultTab = 'records' | 'stats'

/** What became of one exam: its examinees, and how each question was answered. */
function createExamResults() {
  const page = usePage({
    start: () => reload(),
    pull: () => reload(),
    reachBottom: () => tab.value === 'records' && list.more(),
  })
  const header = useExamHeader(page)
  // Any other value in the query opens the records.
  const tab = ref<ResultTab>(page.query.tab === 'stats' ? 'stats' : 'records')

  const filters = reactive({ keyword: '', status: '' })
  /** Three digits and more are part of a number, everything else of a name. */
  const asked = () => {
    const { keyword } = filters
    // '1380' is searched as a mobile number; '12' and 'Li 300' are searched as names.
    const who = /^\d{3,}$/.test(keyword) ? { mobile: keyword } : { contact: keyword }
    return { examId: header.id, ...who, status: filters.status }
  }
  const list = usePagedList({
    question: asked,
    // Gives undefined without a request while there is no exam id.
    load: async (range, question) =>
      header.id ? pagesOf(page, listExamParticipants, toExamParticipant)(range, question) : undefined,
    key: ({ id }: ExamParticipant) => id,
  })
  const figures = useLoad(() => loadExamParticipantStats(header.id, page.activityId, page.at))
  const questions = useLoad(async () =>
    normalizeQuestionStats(await getExamQuestionStats(header.id, page.activityId, page.at)),
  )

  async function reload(how?: { quiet: boolean }) {
    void header.reload()
    // The list is reloaded even without an exam id: its load then ends at once with nothing, and
    // the statistics are skipped.
    if (!header.id) return list.reload(how)
    void figures.reload({ quiet: true })
    // Statistics that nobody has looked at are left alone; once read, they are refreshed along
    // with the rest, whichever tab is open.
    if (tab.value === 'stats' || questions.value) void questions.reload(how)
    await list.reload(how)
  }
  // Reads the statistics on the first visit to their tab and not again while they are there. A
  // page that starts on that tab is served by reload, since this watch runs only on a change.
  watch(tab, (now) => now === 'stats' && header.id && !questions.value && questions.reload({ quiet: true }))

  function narrow(change: Partial<typeof filters>) {
    // The filters are set before the list asks, because asked reads them at that moment. The
    // figures cover the whole exam and need no reload.
    Object.assign(filters, change)
    return list.reload()
  }

  const download = useAction(
    () => {
      if (!page.activityId || !header.id) return void toastWarning('缺少考卷信息，无法导出')
      // The export takes over the list's own question, so the file is narrowed by the same keyword
      // and status as the list.
      const url = buildExamParticipantExportUrl({ activityId: page.activityId, ...list.question })
      const name = `${cleanFileName(header.exam.value.name || '考卷成绩单', 32)}_成绩单.xlsx`
      return openOwnFile(url, name, page.at)
    },
    { failed: '导出失败' },
  )

  return reactive({
    page,
    tab,
    exam: header.exam,
    isLost: header.isLost,
    list,
    figures,
    questions,
    reload,
    filters,
    narrow,
    download,
    survey: computed(() => isSurveyExam(header.exam.value)),
    isNarrowed: computed(() => filters.keyword.trim() !== '' || filters.status !== ''),
    canManage: computed(() => page.may('exam_eval:exam')),
    examinee: useExaminee({ page, examId: header.id, list, reload }),
  })
}

export const { start: startExamResults, use: useExamResults } = sharedByPage(createExamResults)
