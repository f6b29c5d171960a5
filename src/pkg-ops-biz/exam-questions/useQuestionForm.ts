import { reactive, ref, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { isRichText, toPlainText, toRichText } from '@/components/rich-text/richBody.ts'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  findExamQuestionOptionsByQuestion,
  getExamQuestion,
  listExamQuestions,
  saveExamQuestion,
  updateExamQuestion,
} from '@/services/api/exams.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { FILL_IN } from '../exam-model/examQuestions.ts'
import { isSurveyExam } from '../exam-model/exams.ts'
import { EXAM_LOST, type useExamHeader } from '../exam-model/useExamHeader.ts'
import {
  addOption,
  FEWEST_OPTIONS,
  markOption,
  newQuestion,
  questionFault,
  questionPayload,
  toQuestionForm,
  turnQuestion,
  type QuestionForm,
  type QuestionOption,
} from './questionForm.ts'

interface Options {
  page: PageState
  header: ReturnType<typeof useExamHeader>
  reload: (how: { quiet: true }) => unknown
}

interface Stored {
  question: Row
  options: Row[]
}

/** The sheet in which a question is written, or one after the other. */
export function useQuestionForm({ page, header, reload }: Options) {
  const survey = () => isSurveyExam(header.exam.value)
  const faultOf = (question: QuestionForm) => questionFault(question, survey())

  /** The stem stands in the editor for laid-out texts */
  const rich = ref(false)
  /** Written in a row since the sheet was opened */
  const written = ref(0)
  /** Another one follows: the sheet stays */
  const goesOn = ref(false)

  async function read(id: string): Promise<Stored | undefined> {
    const [{ examQuestion, data }, found] = await Promise.all([
      getExamQuestion(id, page.at),
      // A fill-in has none, and may do without the answer
      findExamQuestionOptionsByQuestion(id, page.at).catch((error: unknown) => ({ error })),
    ])
    const question = examQuestion ?? data
    if (!question) return undefined
    if ('error' in found && Number(question.type) !== FILL_IN) throw found.error
    const options = 'error' in found ? [] : rowsOf(found.result ?? found.list ?? found.data)
    return { question, options }
  }

  /** The server searches stems as they are stored: tags may part the words of a laid-out one. */
  async function findByStem({ name }: QuestionForm) {
    const key = isRichText(name) ? '' : /^.{0,30}/u.exec(name.trim())![0]
    const rows = await readAll(
      (range) => pagesOf(page, listExamQuestions, (row) => row)(range, { examId: header.id, key }),
      ({ id }) => normalizeId(id),
    )
    return rows.filter((row) => textOf(row.name) === name.trim()).map(({ id }) => normalizeId(id))
  }

  const form = useRecordForm({
    name: '试题',
    load: read,
    toForm: (sent?: Stored) => (sent ? toQuestionForm(sent.question, sent.options) : newQuestion()),
    wrong: faultOf,
    async save(question, sent) {
      // A colleague may have deleted it, or made an exam of a questionnaire
      const fault = (await header.reload()) ? faultOf(question) : EXAM_LOST
      if (fault) throw new Outdated(fault)
      const id = normalizeId(sent?.question.id)
      const exam = { activityId: page.activityId, examId: header.id, survey: survey() }
      const body = questionPayload(question, { ...exam, id })
      await (id ? updateExamQuestion : saveExamQuestion)(body, page.at)
      if (goesOn.value) toastSuccess(`已保存第 ${written.value + 1} 题，请继续录入`)
      else toastSuccess(id ? '试题已更新' : '试题已添加')
    },
    alike: findByStem,
    failed: '保存试题失败',
    reload,
  })

  watch(
    () => form.sent,
    (sent, before) => sent && !before && (rich.value = isRichText(form.value!.name)),
  )

  function open(question?: { id: string }) {
    written.value = 0
    rich.value = false
    form.open(question?.id)
  }

  /** The next question begins with the type and the points of this one. */
  async function saveAndGoOn() {
    const { type, points } = form.value!
    goesOn.value = true
    if (await form.submit()) {
      written.value += 1
      rich.value = false
      form.open('', newQuestion(type, toNumberOr(points, 0) ? points : undefined))
    }
    goesOn.value = false
  }

  /** Nothing that is written is lost on the way: a stem with a picture, or about a tag, keeps its layout. */
  function turnRich() {
    const question = form.value!
    const plain = toPlainText(question.name)
    if (!rich.value) question.name = toRichText(question.name)
    else if (!/<(img|video|audio)\b/i.test(question.name) && !isRichText(plain)) question.name = plain
    rich.value = !rich.value
  }

  const refuse = (reason: string) => void (reason && toastWarning(reason))
  function removeOption(option: QuestionOption) {
    const { options } = form.value!
    if (options.length <= FEWEST_OPTIONS) refuse(`至少需要保留 ${FEWEST_OPTIONS} 个选项`)
    else options.splice(options.indexOf(option), 1)
  }

  return reactive({
    form,
    rich,
    written,
    goesOn,
    open,
    saveAndGoOn,
    turnRich,
    removeOption,
    turn: (type: QuestionForm['type']) => turnQuestion(form.value!, type),
    mark: (option: QuestionOption) => markOption(form.value!, option),
    addOption: () => refuse(addOption(form.value!)),
  })
}

export type QuestionDesk = ReturnType<typeof useQuestionForm>
