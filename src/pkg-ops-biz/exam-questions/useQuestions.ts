/*
 * Holds the state of the page that lists an exam's questions: the paged list with its filters, the
 * selection, the deletion and the totals of points and types. The filters feed the list alone; the
 * summary is asked for separately and covers the whole exam. The reload function refreshes header,
 * summary and list, and is also handed to the sheet that writes questions and to the deletion.
 */
import { computed, reactive } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { deleteExamQuestions, listExamQuestions } from '@/services/api/exams.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { FILL_IN, MULTIPLE_CHOICE, examQuestionTypeInfo } from '../exam-model/examQuestions.ts'
import { isSurveyExam } from '../exam-model/exams.ts'
import { useExamHeader } from '../exam-model/useExamHeader.ts'
import { useQuestionForm } from './useQuestionForm.ts'

const toQuestion = (row: Row) => {
  const type = examQuestionTypeInfo(row.type)
  // Only a fill-in may take its answer from optionId, and only where charOptionId is empty.
  const answer = textOf(row.charOptionId) || (type.code === FILL_IN ? textOf(row.optionId) : '')
  // The answer of a multiple choice is split at its commas and joined for reading: 'A, C' becomes
  // 'A、C'.
  return {
    id: normalizeId(row.id),
    name: textOf(row.name),
    type,
    points: round2(toNumberOr(row.points, 0)),
    answer: type.code === MULTIPLE_CHOICE ? answer.split(/\s*,\s*/).join('、') : answer,
  }
}
export type Question = ReturnType<typeof toQuestion>

/** The questions of one exam, and whether their points make up its full mark. */
export function useQuestions() {
  // The arrows put off reading list, which is declared further down: passing list.more itself
  // would throw here.
  const page = usePage({ start: () => reload(), pull: () => reload(), reachBottom: () => list.more() })
  const header = useExamHeader(page)
  const canManage = computed(() => page.may('exam_eval:exam'))
  const survey = computed(() => isSurveyExam(header.exam.value))

  const filters = reactive({ key: '', type: '' })
  const loadPage = pagesOf(page, listExamQuestions, toQuestion)
  const list = usePagedList({
    question: () => ({ examId: header.id, key: filters.key.trim(), type: filters.type }),
    // Without an exam id nothing is asked, and the load gives undefined.
    load: async (range, question) => (header.id ? loadPage(range, question) : undefined),
    key: ({ id }: Question) => id,
  })

  /** Of all questions, whatever the list is narrowed to: else points would seem to be missing that aren't. */
  const summary = useLoad(async () => {
    const { activityId, at } = page
    // One record will do, since only the summary beside the records is read.
    const ask = { activityId, examId: header.id, page: 1, limit: 1 }
    const sent = (await listExamQuestions(ask, at)).summary
    // A summary counts only if it has totalCount, and a 0 is a valid one; without it, all
    // questions are read and counted below.
    if (sent?.totalCount !== undefined)
      return {
        points: round2(toNumberOr(sent.totalPoints, 0)),
        total: countOf(sent.totalCount),
        types: [sent.singleCount, sent.multipleCount, sent.fillBlankCount].map((count) => countOf(count)),
      }
    const all = await readAll(
      (part) => loadPage(part, { examId: header.id }),
      ({ id }) => id,
    )
    // Rounded once, after adding up, so that float remainders don't reach the comparison with the
    // full mark. The types stand in the same order as in the branch above.
    return {
      points: round2(all.reduce((sum, { points }) => sum + points, 0)),
      total: all.length,
      types: [0, 1, 2].map((code) => all.filter(({ type }) => type.code === code).length),
    }
  })

  function reload(how?: { quiet: boolean }) {
    // Neither the header nor the summary is waited for: the promise returned is that of the list.
    void header.reload()
    if (header.id) void summary.reload({ quiet: true })
    return list.reload(how)
  }

  const selection = useSelection({ rows: () => list.rows, key: ({ id }: Question) => id, hidden: 'dropped' })
  function narrow(change: Partial<typeof filters>) {
    // The filters must change first, because the list reads them when it asks. The summary doesn't
    // depend on them and stays.
    Object.assign(filters, change)
    return list.reload()
  }

  const remove = useAction(
    async (ids: string[]) => {
      await deleteExamQuestions(ids, page.at)
      toastSuccess(`已删除 ${ids.length} 道试题`)
      // Rows leave the list only after the server has deleted them; if the call fails, list and
      // selection stay as they were.
      ids.forEach(list.remove)
      selection.pick(false)
    },
    {
      // The title follows the picking mode, not the number: one question picked there is still a
      // batch.
      ask: ({ length }) => ({
        title: selection.picking ? '批量删除试题' : '删除试题',
        content: `确认删除选中的 ${length} 道试题？删除后无法恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload,
    },
  )

  return reactive({
    page,
    exam: header.exam,
    isLost: header.isLost,
    survey,
    canManage,
    list,
    summary,
    reload,
    filters,
    narrow,
    selection,
    remove,
    isNarrowed: computed(() => filters.key.trim() !== '' || filters.type !== ''),
    desk: useQuestionForm({ page, header, reload }),
  })
}

export type Questions = ReturnType<typeof useQuestions>
