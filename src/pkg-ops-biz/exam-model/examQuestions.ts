import { textOf } from '@/services/format/record.ts'

/** Questions: their types, and answers as the letters of options. */

export const optionLetters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
export const maxOptionCount = optionLetters.length
/** Empty where the letters have run out */
export const optionLetterAt = (place: number) => optionLetters[place] ?? ''

// `type` of a question
export const SINGLE_CHOICE = 0
export const MULTIPLE_CHOICE = 1
export const FILL_IN = 2

interface QuestionType {
  code: 0 | 1 | 2
  label: string
  short: string
}
export const examQuestionTypes = [
  { code: SINGLE_CHOICE, label: '单选题', short: '单选' },
  { code: MULTIPLE_CHOICE, label: '多选题', short: '多选' },
  { code: FILL_IN, label: '填空题', short: '填空' },
] as const satisfies QuestionType[]

/** What none of the types is counts as a single choice. */
export const examQuestionTypeInfo = (type: unknown): QuestionType =>
  examQuestionTypes.find(({ code }) => code === Number(type)) ?? examQuestionTypes[0]

/** "c, a" are A and C; a single choice has one at most, a fill-in none. */
export function parseAnswerLetters(answer: unknown, type: unknown): string[] {
  const { code } = examQuestionTypeInfo(type)
  if (code === FILL_IN) return []
  const given = textOf(answer)
    .split(',')
    .map((part) => part.trim().toUpperCase())
  const letters = optionLetters.filter((letter) => given.includes(letter))
  return code === SINGLE_CHOICE ? letters.slice(0, 1) : letters
}
