import { listOf, rowsOf, textOf, type Row } from '../format/record.ts'

// What a registration form asks beside the usual fields: kinds of questions, their options, and when they are asked

// `type` of a question that is more than a line of text
export const SINGLE = 1
export const MULTI = 2
export const DATE = 5
export const PICTURE = 8
export const LINES = 10
export const SIGNATURE = 16

const types: Record<number, string> = {
  0: '文本',
  [SINGLE]: '单选',
  [MULTI]: '多选',
  [DATE]: '日期',
  6: '时间',
  7: '日期时间',
  [PICTURE]: '图片',
  [LINES]: '多行文本',
  [SIGNATURE]: '签名',
}
export const extraFieldTypeLabel = (type: number) => types[type] ?? '扩展'

const isObject = (value: unknown) => typeof value === 'object' && value !== null

/** An answer as text: of several choices, with commas between them */
export function answerValueText(value: unknown): string {
  if (Array.isArray(value) && !value.some(isObject)) return value.map(textOf).filter(Boolean).join()
  return isObject(value) ? JSON.stringify(value) : textOf(value)
}

/** The options of a question, out of its `selectData` */
export const optionsOfQuestion = (selectData: unknown) =>
  textOf(selectData)
    .split(/[,，\r\n]/)
    .map((option) => option.trim())
    .filter(Boolean)

/**
 * The choices in an answer. Older ones have other signs than commas between them; an option that itself holds such a
 * sign is one choice all the same.
 */
export function parseAnswerOptions(text: string, options: readonly string[] = []): string[] {
  const listed = listOf(text)
  if (listed) return listed.map(textOf).filter(Boolean)
  const longestFirst = options.toSorted((a, b) => b.length - a.length)
  const chosen: string[] = []
  let rest = text.trim()
  while (rest) {
    const isNext = (option: string) =>
      rest.startsWith(option) && /^\s*([,，、;；]|$)/.test(rest.slice(option.length))
    const item = longestFirst.find(isNext) ?? rest.split(/[,，、;；]/, 1)[0]!
    if (item.trim()) chosen.push(item.trim())
    rest = rest.slice(item.length).replace(/^\s*[,，、;；]?\s*/, '')
  }
  return chosen
}

// ---------- When a question is asked ----------

/** What was answered so far */
export interface GivenAnswer {
  fieldKey: string
  finalName: string
  text: string
  options: readonly string[]
}

/** Whether a question is asked, by its `showCondition`: one rule, or several of which any or all must hold. */
export function evaluateShowCondition(condition: unknown, answers: readonly GivenAnswer[]): boolean {
  if (!isObject(condition)) return true
  const { rules, matchType } = condition as Row
  const holds = (rule: Row) => evaluateRule(rule, answers)
  if (!rowsOf(rules).length) return holds(condition as Row)
  return textOf(matchType).toLowerCase() === 'any' ? rowsOf(rules).some(holds) : rowsOf(rules).every(holds)
}

function evaluateRule(rule: Row, answers: readonly GivenAnswer[]): boolean {
  const [key, name] = [textOf(rule.fieldKey), textOf(rule.fieldName)]
  if (!key && !name) return true
  const answer =
    answers.findLast(({ fieldKey }) => key && fieldKey === key) ??
    answers.findLast(({ finalName }) => name && finalName === name)
  const operator = textOf(rule.operator).toLowerCase()
  if (operator === 'not_empty') return !!answer?.text.trim()
  const chosen = parseAnswerOptions(answer?.text ?? '', answer?.options)
  const values = Array.isArray(rule.values) && rule.values.length ? rule.values : [rule.value]
  const expected = values.map(textOf).filter(Boolean)
  const isMet = chosen.some((item) => expected.includes(item))
  return !expected.length || (operator === 'not_in' ? !isMet : isMet)
}
