/*
 * Turns a reply about how questions were answered into one fixed shape for display. The reply is
 * unwrapped first, then each row becomes a question with its options and sample answers, and the
 * overall figures are taken from the finished questions. An option or a sample gets its percentage
 * from the row if it has one, else from its count and the question's total, so that total has to
 * be settled first.
 */
import { hasInlineImage, htmlToPlainText } from '@/components/rich-text/richBody.ts'
import { round, round2, toNumberOr } from '@/services/format/number.ts'
import {
  countOf,
  firstTextOf,
  firstValueOf,
  isOne,
  rowsOf,
  textOf,
  type Row,
} from '@/services/format/record.ts'
import { examQuestionTypeInfo, optionLetterAt, parseAnswerLetters } from '../exam-model/examQuestions.ts'
import { resolveRatePercent } from '../exam-model/exams.ts'

/** How each question was answered. Servers name and place the same figures in several ways. */

function toOption(row: Row, place: number, total: number, right: string[]) {
  const key = firstTextOf(row, 'charOptionId', 'optionKey', 'label', 'optionId').toUpperCase()
  // Only a single character passes for a letter: a key such as 'opt-77' gives way to the letter of
  // the option's place, A for the first.
  const letter = key.length === 1 ? key : optionLetterAt(place)
  const count = countOf(firstValueOf(row, 'count', 'selectCount', 'selectedCount'))
  // A flag in the row decides whether the option is right; only without one is its letter looked
  // up among the right answers.
  return {
    letter,
    count,
    name: firstTextOf(row, 'name', 'optionName') || `选项 ${letter}`,
    percent: resolveRatePercent(firstValueOf(row, 'percent', 'rate', 'ratio'), count, total),
    isCorrect: isOne(firstValueOf(row, 'isCorrect', 'correct') ?? right.includes(letter)),
  }
}

function toSample(entry: unknown, total: number) {
  // A bare answer such as 'QRS' is wrapped into a row and counts once: 25 percent of 4 answers.
  const row: Row = typeof entry === 'object' && entry ? (entry as Row) : { answer: entry }
  const count = countOf(row.count ?? 1)
  return {
    answer: textOf(firstValueOf(row, 'answer', 'value', 'optionId')),
    count,
    percent: resolveRatePercent(row.percent ?? row.rate, count, total),
  }
}

function toQuestionStat(row: Row, place: number, attempts: number) {
  const name = firstTextOf(row, 'name', 'questionName')
  const type = examQuestionTypeInfo(row.type ?? row.questionType)
  const answer = firstTextOf(row, 'charOptionId', 'correctAnswer')
  // The question's own count goes first; the attempts of the whole reply stand in for it.
  const total = countOf(firstValueOf(row, 'totalCount', 'answerCount', 'attemptCount') ?? attempts)
  const correct = countOf(row.correctCount)
  const right = parseAnswerLetters(answer, type.code)
  const withPicture = hasInlineImage(name)
  const samples: unknown = firstValueOf(row, 'sampleAnswers', 'topAnswers', 'fillAnswers')
  // A stem that is nothing but a picture has no plain text and gets a label instead. Samples
  // without an answer are dropped after conversion, so a blank one leaves no empty line.
  return {
    /** In the list, from 1 */
    number: place + 1,
    stem: htmlToPlainText(name, 120) || (withPicture ? '[图文试题]' : '未命名试题'),
    withPicture,
    type,
    answer,
    total,
    correct,
    points: round2(toNumberOr(row.points, 0)),
    rate: resolveRatePercent(row.correctRate ?? row.accuracyRate, correct, total),
    options: rowsOf(row.options ?? row.optionStats).map((option, place) =>
      toOption(option, place, total, right),
    ),
    samples: (Array.isArray(samples) ? samples : [])
      .map((entry) => toSample(entry, total))
      .filter((sample) => sample.answer),
  }
}
export type QuestionStat = ReturnType<typeof toQuestionStat>

export function normalizeQuestionStats(reply: Row) {
  const { data } = reply
  // An object in data is the body itself. An array there isn't, but it still serves as the rows
  // below when the reply has no other array.
  const body = data && typeof data === 'object' && !Array.isArray(data) ? (data as Row) : reply
  // The first array wins, even an empty one.
  const rows = rowsOf([body.questions, body.list, body.result, data].find(Array.isArray))
  const said = countOf(firstValueOf(body, 'totalAttempts', 'attemptCount', 'totalUsers', 'totalCount'))
  const questions = rows.map((row, place) => toQuestionStat(row, place, said))
  const rates = questions.reduce((sum, { rate }) => sum + rate, 0)
  // Without an overall count, the most answered question gives the attempts; the 0 covers an empty
  // list. The average weighs every question alike, however many answered it: rates of 50 and 100
  // make 75.
  return {
    questions,
    attempts: said || Math.max(0, ...questions.map(({ total }) => total)),
    averageRate: questions.length ? round(rates / questions.length, 1) : 0,
  }
}
