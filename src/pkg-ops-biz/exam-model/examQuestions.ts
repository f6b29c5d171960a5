import { textOf } from '@/services/format/record.ts'

/** Questions: their types, and answers as the letters of options. */

export const optionLetters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
export const maxOptionCount = optionLetters.length
/** Empty where the letters have run out */
export const optionLetterAt = (place: number) => optionLetters[place] ?? ''

interface QuestionType {
  code: 0 | 1 | 2
  label: string
  short: string
}
export const examQuestionTypes = [
  { code: 0, label: '单选题', short: '单选' },
  { code: 1, label: '多选题', short: '多选' },
  { code: 2, label: '填空题', short: '填空' },
] as const satisfies QuestionType[]

/** What none of the types is counts as a single choice. */
export const examQuestionTypeInfo = (type: unknown): QuestionType =>
  examQuestionTypes.find(({ code }) => code === Number(type)) ?? examQuestionTypes[0]

/** "c, a" are A and C; a single choice has one at most, a fill-in none. */
export function parseAnswerLetters(answer: unknown, type: unknown): string[] {
  const { code } = examQuestionTypeInfo(type)
  if (code === 2) return []
  const given = textOf(answer)
    .split(',')
    .map((part) => part.trim().toUpperCase())
  const letters = optionLetters.filter((letter) => given.includes(letter))
  return code === 0 ? letters.slice(0, 1) : letters
}
