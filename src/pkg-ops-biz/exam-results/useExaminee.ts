/*
 * Shows one examinee's answers and carries out what a manager decides: a new grade, a voided
 * attempt or a deletion. Each decision first reads the record again and stops with an error if its
 * status has changed meanwhile. Results are written back into the list of the results page, from
 * which the open record is looked up, so both show the same. The three actions share one busy
 * flag.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  deleteExamParticipants,
  findExamAnswerOptionsByParticipant,
  listExamParticipants,
  updateExamParticipant,
} from '@/services/api/exams.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { isOne, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import {
  examParticipantStatusInfo,
  toExamParticipant,
  ATTEMPT_VOIDED,
  type ExamParticipant,
} from '../exam-model/examinees.ts'
import { formatExamScore } from '../exam-model/exams.ts'

/** Only a missing text is made up for by the option's letter: an empty one wasn't answered. */
const toAnswer = (row: Row) => ({
  id: normalizeId(row.id),
  stem: textOf(row.questionName) || '题目信息已归档',
  given: textOf(row.optionName ?? row.optionId),
  wanted: textOf(row.realOptionName ?? row.realOptionId),
  right: isOne(row.status),
})

interface Options {
  page: PageState
  examId: string
  /**
   * The rows belong to the results page; here they are changed only through replace and remove.
   */
  list: {
    rows: readonly ExamParticipant[]
    replace: (row: ExamParticipant) => void
    remove: (id: string) => void
  }
  reload: (how: { quiet: boolean }) => unknown
}

/** One examinee's answers, and what a manager may decide about them. */
export function useExaminee({ page, examId, list, reload }: Options) {
  const opened = shallowRef<ExamParticipant>()
  // The row in the list goes first, so a reloaded list also renews the open record. If the list no
  // longer holds it, the one that was opened remains.
  const record = computed(
    () => opened.value && (list.rows.find(({ id }) => id === opened.value!.id) ?? opened.value),
  )

  const answers = useLoad(
    async (id) => {
      const { result, list: rows, data } = await findExamAnswerOptionsByParticipant(id, page.at)
      return rowsOf(result ?? rows ?? data).map(toAnswer)
    },
    () => opened.value?.id ?? '',
  )

  // ---------- Regrading ----------

  /** The attempt as it was when its state and score came into the fields; absent while nobody regrades */
  const graded = shallowRef<ExamParticipant>()
  // The points are kept as text in the form that formatExamScore gives, so that an untouched field
  // equals the formatted score it started from.
  const grade = reactive({ status: 0, points: '' })
  const gradeOf = ({ status = 0, points }: Partial<ExamParticipant> = {}) => ({
    status,
    points: formatExamScore(points),
  })
  // There is a draft only while a record is open, regrading is on and a field differs from its
  // starting value; an untouched form doesn't count.
  useDraft(() => !!(opened.value && graded.value) && !isSame({ ...grade }, gradeOf(graded.value)))

  function turnRegrading() {
    // Starts from the current record rather than the one first opened. A second call ends the
    // regrading and puts the fields back to their defaults.
    graded.value = graded.value ? undefined : record.value
    Object.assign(grade, gradeOf(graded.value))
  }

  function open(examinee: ExamParticipant) {
    opened.value = examinee
    // Ends a regrading that was under way, so the next examinee never meets the fields of the last
    // one.
    graded.value = undefined
    void answers.reload({ quiet: true })
  }

  const busy = ref(false)

  /** The examinee may have handed in since, or a colleague decided. No call reads one record: a search finds it. */
  async function readAgain(examinee: ExamParticipant): Promise<ExamParticipant> {
    const { id, status, activityUserMobile, activityUserName } = examinee
    // The mobile number is preferred. Either search may find several attempts, so the right one is
    // picked by its id below.
    const who = activityUserMobile ? { mobile: activityUserMobile } : { contact: activityUserName }
    // With neither number nor name the search would run through the whole exam, so the record is
    // taken as it stands.
    if (!Object.values(who).some(Boolean)) return examinee
    const load = pagesOf(page, listExamParticipants, toExamParticipant)
    const found = await readAll(
      (range) => load(range, { examId, ...who }),
      (one) => one.id,
    )
    // A record that the search doesn't find counts as unchanged.
    const now = found.find((one) => one.id === id) ?? examinee
    if (now.status === status) return now
    // Comes before the error, so that the new status is already on view when the message asks to
    // check it. This also ends a regrading and reads the answers again.
    show(now)
    const { label } = examParticipantStatusInfo(now.status)
    throw new Outdated(`作答状态已变为「${label}」，请核对后再操作`)
  }

  /** A filtered list may have no place for it any more. */
  function show(now: ExamParticipant) {
    list.replace(now)
    open(now)
  }

  // Check, write, show, in this order: a changed status throws before anything is written, and a
  // failed write leaves list and record as they were.
  const change = async (examinee: ExamParticipant, to: { status: number; points?: number }, done: string) => {
    const now = await readAgain(examinee)
    await updateExamParticipant({ id: now.id, ...to }, page.at)
    // Laid over the row just read, not the one passed in, so other fields that changed meanwhile
    // are kept.
    show({ ...now, ...to })
    toastSuccess(done)
  }
  const actionOptions = { lock: busy, reload }

  const regrade = useAction(
    (survey: boolean) => {
      const before = graded.value!
      const { status, points } = grade
      // Points are sent only if they were really changed. With '85' on show and left alone, just
      // the status goes out; the same holds for an emptied field and for a questionnaire.
      const isTyped = !survey && points.trim() !== '' && points !== formatExamScore(before.points)
      const typed = readNumber(points) ?? 0
      // Written as a negation to refuse NaN as well: typed < 0 would be false for it and let it
      // through.
      if (isTyped && !(typed >= 0)) {
        toastWarning('人工得分须为不小于 0 的有效数字')
        return false
      }
      // Spreading false adds nothing, so points is then absent from the request instead of being
      // sent as undefined.
      return change(before, { status, ...(isTyped && { points: round2(typed) }) }, '已保存改判结果')
    },
    { ...actionOptions, failed: '保存改判失败' },
  )

  const voidAttempt = useAction(
    (examinee: ExamParticipant) => change(examinee, { status: ATTEMPT_VOIDED }, '已作废，允许考生重考'),
    {
      ...actionOptions,
      ask: ({ activityUserName }) => ({
        title: '作废允许重考',
        content: `确认将「${activityUserName || '该考生'}」本次作答置为作废？作废后考生可重新参加作答。`,
        confirmText: '确认作废',
        tone: 'danger',
      }),
      failed: '作废失败',
    },
  )

  const remove = useAction(
    async (examinee: ExamParticipant) => {
      // Called for its error alone: if the status has changed, the deletion below isn't reached.
      // The id stays the same either way.
      await readAgain(examinee)
      await deleteExamParticipants([examinee.id], page.at)
      toastSuccess('作答记录已删除')
      list.remove(examinee.id)
      // Needed besides the removal from the list: record falls back to the opened examinee and
      // would go on showing the deleted one.
      opened.value = undefined
    },
    {
      ...actionOptions,
      ask: ({ activityUserName }) => ({
        title: '删除作答记录',
        content: `确认永久删除「${activityUserName || '该考生'}」的本次作答成绩记录？删除后无法恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
    },
  )

  return reactive({
    record,
    answers,
    open,
    busy,
    turnRegrading,
    grade,
    regrade,
    voidAttempt,
    remove,
    regrading: computed(() => graded.value !== undefined),
    // A regrading may still be set at this point: the draft check also asks for an opened record,
    // and the next open clears it.
    close: () => void (opened.value = undefined),
  })
}
