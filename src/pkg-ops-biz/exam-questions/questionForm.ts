/*
 * Turns a stored question into a form, changes that form in place, and makes the payload for
 * saving it. Letters matter only at the two ends: on loading they decide which options are marked
 * right, and on saving they are given out anew by position. In between, the mark moves along with
 * its option. A form should pass questionFault before it goes to questionPayload, which takes the
 * points to be readable.
 */
import { htmlToPlainText, isBlankHtml } from '@/components/rich-text/richBody.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import {
  FILL_IN,
  SINGLE_CHOICE,
  examQuestionTypeInfo,
  maxOptionCount,
  optionLetterAt,
  parseAnswerLetters,
} from '../exam-model/examQuestions.ts'
import { formatExamScore } from '../exam-model/exams.ts'

/**
 * A question as it is written. The right answer is a mark on its option, not a letter: letters follow from the order,
 * and change as options come and go.
 */
export interface QuestionForm {
  type: 0 | 1 | 2
  /** Plain or rich */
  name: string
  /**
   * Kept as typed; it is read as a number only for checking and saving.
   */
  points: string
  options: QuestionOption[]
  /** Of a fill-in */
  fillAnswer: string
}
export interface QuestionOption {
  /** Empty until it's saved */
  id: string
  name: string
  right: boolean
}

export const FEWEST_OPTIONS = 2
const blankOption = (): QuestionOption => ({ id: '', name: '', right: false })
/**
 * Array.from calls blankOption for each place, so these are four objects. With a shared one,
 * marking or naming one option would do it to all.
 */
const fourOptions = () => Array.from({ length: 4 }, blankOption)

export const newQuestion = (type: QuestionForm['type'] = 0, points = '5'): QuestionForm => ({
  type,
  name: '',
  points,
  options: type === FILL_IN ? [] : fourOptions(),
  fillAnswer: '',
})

/** The answer names letters as they were stored, while the options may arrive in another order. */
export function toQuestionForm(question: Row, options: readonly Row[]): QuestionForm {
  const type = examQuestionTypeInfo(question.type).code
  const stored = options.map(({ optionId }) => textOf(optionId).toUpperCase())
  const answers = parseAnswerLetters(question.charOptionId, type)
  // If the options arrive as B, A and the answer is "A", the second one is marked, though it will
  // be saved as B. A letter that no option carries counts by position instead, so "A" is then the
  // first.
  const isRight = (place: number) =>
    answers.some((letter) =>
      stored.includes(letter) ? stored.indexOf(letter) === place : optionLetterAt(place) === letter,
    )
  // A choice that was stored without options gets four blank ones, and a fill-in none. The text of
  // a fill-in is taken from charOptionId, and from optionId only if that is empty.
  return {
    type,
    name: textOf(question.name),
    points: formatExamScore(question.points),
    options: options.length
      ? options.map(({ id, name }, place) => ({
          id: normalizeId(id),
          name: textOf(name),
          right: isRight(place),
        }))
      : newQuestion(type).options,
    fillAnswer: type === FILL_IN ? textOf(question.charOptionId) || textOf(question.optionId) : '',
  }
}

// ---------- Changes ----------

export function turnQuestion(question: QuestionForm, type: QuestionForm['type']) {
  const { options } = question
  question.type = type
  // The marks go but the options stay in the form, so turning back to a choice brings their texts
  // back if there are at least two.
  if (type === FILL_IN) options.forEach((option) => (option.right = false))
  else if (options.length < FEWEST_OPTIONS) question.options = fourOptions()
  const first = options.find(({ right }) => right)
  // From several right answers the first remains: A and C become A. With none marked, none gets
  // marked.
  if (type === SINGLE_CHOICE) options.forEach((option) => (option.right = option === first))
}

/** Of a single choice one option is right at most. */
export function markOption(question: QuestionForm, option: QuestionOption) {
  // Read before the marks are cleared. Afterwards it would be true every time for a single choice,
  // and a second tap could no longer take the mark off.
  const right = !option.right
  if (question.type === SINGLE_CHOICE) question.options.forEach((other) => (other.right = false))
  option.right = right
}

/** Answers what is in the way, if anything. */
export function addOption({ options }: QuestionForm): string {
  // Every option needs a letter, and a 27th would get an empty one.
  if (options.length >= maxOptionCount) return `最多支持 ${maxOptionCount} 个选项（A–Z）`
  options.push(blankOption())
  return ''
}

// ---------- Saving ----------

export const answerLetters = ({ options }: QuestionForm) =>
  options.flatMap(({ right }, place) => (right ? optionLetterAt(place) : []))

export function questionFault(question: QuestionForm, survey: boolean): string {
  const { type, name, points, options, fillAnswer } = question
  // It is -1 when no option is blank. The message below is put together even then, with no letter
  // in it, but its condition is false.
  const blank = options.findIndex((option) => !option.name.trim())
  const answers = answerLetters(question).length
  // Each condition stands beside its message, and a questionnaire is excused from points and right
  // answers. Points that can't be read become NaN, for which the comparison with 0 is false, so
  // they are refused just like negative ones. A body with a picture but no words is accepted.
  const problems: [unknown, string][] = [
    [!htmlToPlainText(name) && isBlankHtml(name), '请输入试题题干内容（支持文字或插图）'],
    [!survey && !((readNumber(points) ?? NaN) >= 0), '请填写不小于 0 的有效分值'],
    [type === FILL_IN && !survey && !fillAnswer.trim(), '请填写填空题标准参考答案'],
    [type !== FILL_IN && options.length < FEWEST_OPTIONS, `选择题至少需要 ${FEWEST_OPTIONS} 个选项`],
    [type !== FILL_IN && blank >= 0, `请填写选项 ${optionLetterAt(blank)} 的内容`],
    [type !== FILL_IN && !survey && !answers, '请点击选项左侧圆圈/方框设定标准答案'],
    // A colleague has chosen another one meanwhile
    [type === SINGLE_CHOICE && answers > 1, '单选题只能有一个标准答案，请重新选择'],
  ]
  return firstProblem(problems)
}

interface Place {
  activityId: string
  examId: string
  /** Empty for a new one */
  id: string
  survey: boolean
}

/**
 * Points are read without a fall-back unless it is a questionnaire, which gets 0. An exam's
 * question must have passed questionFault before.
 */
export function questionPayload(question: QuestionForm, { id, survey, ...exam }: Place) {
  const { type, points, fillAnswer } = question
  const isFillIn = type === FILL_IN
  // An empty id is left out altogether, so new options and new questions carry none. Letters
  // follow the present order: once B is removed from A, B, C, the former C is sent as B, and
  // charOptionId agrees because it counts places in the same way.
  const options = question.options.map((option, place) => ({
    ...(option.id && { id: option.id }),
    ...exam,
    ...(id && { questionId: id }),
    optionId: optionLetterAt(place),
    name: option.name.trim(),
  }))
  // A fill-in sends its answer in both fields and no options, even if the form still holds some. A
  // choice sends its letters in charOptionId, such as "A,C".
  return {
    ...(id && { id }),
    ...exam,
    name: question.name.trim(),
    type,
    optionId: isFillIn ? fillAnswer.trim() : '',
    charOptionId: isFillIn ? fillAnswer.trim() : answerLetters(question).join(','),
    points: survey ? 0 : round2(readNumber(points)!),
    examQuestionOptionEntities: isFillIn ? [] : options,
  }
}
