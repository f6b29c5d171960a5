/*
 * Holds the state behind the page of exams and questionnaires: a paged list, the figures above it,
 * and the actions on a single row. Filters reach the list in two ways: name and types go to the
 * server with the question, while "ongoing" is applied to loaded rows on the device. Chips and
 * figures both end in `filterBy`, which reloads the list. Writing is left to the desk from
 * `useExamForm`, which gets `findByName` and `reload` from here.
 */
import { computed, reactive, ref } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { sayFailure, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { deleteExams, listExams } from '@/services/api/exams.ts'
import { copyText } from '@/services/clipboard.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { buildExamLink, resolveSiteBase } from '@/services/siteLinks.ts'
import {
  buildExamShareText,
  examKind,
  examRules,
  examWord,
  isExamOngoing,
  isSurveyExam,
  resolveExamTimeState,
  toExam,
  type Exam,
} from '../exam-model/exams.ts'
import { useExamForm } from './useExamForm.ts'

/**
 * The state without filters. `filters` starts as a copy, and `clear` copies it back, so this
 * object itself stays unchanged.
 */
const anything = { name: '', type: '', examType: '' }

/** The conference's exams and questionnaires. */
export function useExams() {
  // These handlers use `list` and `figures`, which are created further down, so they may run only
  // after that.
  const page = usePage({
    start: () => reload(),
    show: () => reload({ quiet: true }),
    pull: () => reload(),
    reachBottom: () => list.more(),
  })
  const canManage = computed(() => page.may('exam_eval:exam'))

  // ---------- List and figures ----------

  const filters = reactive({ ...anything })
  /** Only the device knows what is open now */
  const ongoingOnly = ref(false)

  const loadPage = pagesOf(page, listExams, toExam)
  const list = usePagedList({
    question: () => ({ ...filters, name: filters.name.trim() }),
    load: loadPage,
    key: ({ id }: Exam) => id,
    limit: 15,
  })
  // Thins out the loaded rows only; the server isn't told of `ongoingOnly`.
  const rows = computed(() => list.rows.filter((exam) => !ongoingOnly.value || isExamOngoing(exam)))

  // Counts without the filters, over one page of up to 200. If the server reports 230 and 200 rows
  // came, `all` is 230, while the other three count among the 200. No answer gives zeros.
  const figures = useLoad(async () => {
    const { list: exams = [], totalCount } = (await loadPage({ page: 1, limit: 200 })) ?? {}
    const surveys = exams.filter(isSurveyExam).length
    return {
      all: Math.max(Number(totalCount ?? 0), exams.length),
      ongoing: exams.filter((exam) => isExamOngoing(exam)).length,
      exam: exams.length - surveys,
      survey: surveys,
    }
  })

  function reload(how?: { quiet: boolean }) {
    // Not awaited: the caller gets the list's promise, and the figures follow by themselves.
    void figures.reload({ quiet: true })
    return list.reload(how)
  }
  // Leaves the figures alone, as they don't depend on the filters. Without a second argument
  // "ongoing" stays as it is.
  function filterBy(change: Partial<typeof anything>, ongoing = ongoingOnly.value) {
    Object.assign(filters, change)
    ongoingOnly.value = ongoing
    return list.reload()
  }

  /** What the chips say: "type:1", "examType:0", "ongoing" */
  const narrowed = computed(() => [
    ...(['type', 'examType'] as const).flatMap((name) => (filters[name] ? `${name}:${filters[name]}` : [])),
    ...(ongoingOnly.value ? ['ongoing'] : []),
  ])
  /** Of two that exclude each other the newest counts. */
  function narrow(chips: string[]) {
    // Relies on new chips being added at the end: of "type:0", "type:1" the last wins and gives
    // "1". Without such a chip the filter becomes empty.
    const newest = (name: string) =>
      chips.findLast((chip) => chip.startsWith(`${name}:`))?.split(':')[1] ?? ''
    // The name isn't passed, so a search that was typed survives a change of chips.
    return filterBy({ type: newest('type'), examType: newest('examType') }, chips.includes('ongoing'))
  }

  const figureChips = { all: [], ongoing: ['ongoing'], exam: ['type:0'], survey: ['type:1'] }
  type Figure = keyof typeof figureChips
  // Compares the chips as joined text, so they must match exactly: "type:1" picks `survey`,
  // "type:1,ongoing" picks none. No chips means `all`, even while a name is searched.
  const figure = computed(() =>
    (Object.keys(figureChips) as Figure[]).find((key) => `${figureChips[key]}` === `${narrowed.value}`),
  )

  const findByName = async (name: string) => {
    const { list: found = [] } = (await loadPage({ page: 1, limit: 200 }, { name: name.trim() })) ?? {}
    // The server's search may match more loosely, so only names that are exactly equal count.
    return found.filter((exam) => exam.name === name.trim())
  }
  const desk = useExamForm({ page, findByName, reload })

  // ---------- One of them ----------

  const linkOf = async ({ id }: Exam) => buildExamLink(await resolveSiteBase(page.at), id, page.activityId)

  const code = useShareLink()
  const share = (exam: Exam) =>
    code.open(
      {
        title: exam.name || `${examWord(exam)}作答码`,
        subtitle: isSurveyExam(exam) ? '调查问卷 · 微信扫码即刻填写' : examRules(exam),
        badge: resolveExamTimeState(exam).label,
        hint: '微信扫一扫进入作答页 · 长按可保存或转发群聊',
      },
      async () => {
        // Built when the code is opened, and used for both the code and the text to share.
        const url = await linkOf(exam)
        return { url, shareMessage: buildExamShareText(exam, url, page.name) }
      },
      '生成作答链接失败，请稍后重试',
    )

  const copyLink = (exam: Exam) =>
    copyText(linkOf(exam), `${examWord(exam)}作答链接已复制`).catch((error: unknown) =>
      sayFailure(error, '复制链接失败，请稍后重试'),
    )

  const remove = useAction(
    async ({ id }: Exam) => {
      await deleteExams([id], page.at)
      // Reached only when the backend call didn't throw; otherwise the row stays in the list.
      list.remove(id)
      toastSuccess('已删除')
    },
    {
      ask: (exam) => ({
        title: `删除${examKind(exam)}`,
        content: `确认删除「${exam.name || '未命名'}」？删除后将无法继续作答。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload,
    },
  )

  return reactive({
    page,
    canManage,
    list,
    rows,
    figures,
    reload,
    filters,
    narrowed,
    narrow,
    figure,
    // Replaces the chips instead of adding to them; `all` has none and so lifts the type filters
    // and "ongoing".
    pickFigure: (key: Figure) => narrow(figureChips[key]),
    isNarrowed: computed(() => narrowed.value.length > 0 || filters.name.trim() !== ''),
    clear: () => filterBy(anything, false),
    desk,
    code,
    share,
    copyLink,
    remove,
  })
}

export type Exams = ReturnType<typeof useExams>
