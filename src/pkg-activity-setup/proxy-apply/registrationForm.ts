import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { isOne, listOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import {
  DATE,
  LINES,
  MULTI,
  SINGLE,
  evaluateShowCondition,
  optionsOfQuestion,
  parseAnswerOptions,
} from '@/services/tables/extraQuestions.ts'

// What a channel asks those who register in it: fields of the attendee's record, and questions of its own

/** `type` of the entry that holds them */
const QUESTIONS = 3

export interface FormField {
  /** Under which it's sent, and kept */
  key: string
  name: string
  kind: 'text' | 'single' | 'multi' | 'date' | 'lines'
  required: boolean
  placeholder: string
  options: string[]
  usual: string
  order: number
  /** As the server has it */
  raw: Row
}

/** `standard`: fields of the record, `extra`: the channel's own questions */
export interface ChannelForm {
  standard: FormField[]
  extra: FormField[]
}

function kindOf(type: number, options: string[]): FormField['kind'] {
  if (type === DATE) return 'date'
  if (type === LINES) return 'lines'
  if (type === SINGLE && options.length) return 'single'
  return type === MULTI && options.length ? 'multi' : 'text'
}

function toField(raw: Row, index: number, key: string, name: string): FormField {
  const options = optionsOfQuestion(raw.selectData)
  return {
    key,
    name,
    options,
    raw,
    kind: kindOf(toNumberOr(raw.type, 0), options),
    required: isOne(raw.required),
    placeholder: textOf(raw.placeholder) || `请输入${name}`,
    usual: Number(raw.type) === MULTI ? '' : textOf(raw.defaultValue),
    order: toNumberOr(raw.paixu, 10 * (index + 1)),
  }
}

const inOrder = (fields: FormField[]) => fields.toSorted((a, b) => a.order - b.order)

const isQuestions = (entry: Row) =>
  textOf(entry.applyConfigFieldName) === 'extra' || Number(entry.type) === QUESTIONS

/** Name and number are always asked; what is hidden or switched off isn't. */
export function normalizeChannelFormConfig(entries: unknown): ChannelForm {
  const shown = rowsOf(entries)
    .map((entry, index) => ({ entry, index }))
    .filter(({ entry }) => entry && Number(entry.isShow ?? 1) !== 0)
  const standard = shown
    .filter(({ entry }) => !isQuestions(entry))
    .map(({ entry, index }) => {
      const key = textOf(entry.applyConfigFieldName)
      return toField(entry, index, key, textOf(entry.finalName) || textOf(entry.applyConfigName) || key)
    })
  const extra = shown
    .filter(({ entry }) => isQuestions(entry))
    .flatMap(({ entry }) => {
      const questions = Array.isArray(entry.children) ? entry.children : (listOf(entry.extra) ?? [])
      return (questions as Row[]).map((question, index) => ({ question, index }))
    })
    .filter(({ question }) => question && Number(question.enabled ?? 1) !== 0 && textOf(question.finalName))
    .map(({ question, index }) => {
      const name = textOf(question.finalName)
      return toField(question, index, textOf(question.fieldKey) || `extra_${index}_${name}`, name)
    })
  return {
    standard: inOrder(standard.filter(({ key }) => key && key !== 'contact' && key !== 'mobile')),
    extra: inOrder(extra),
  }
}

/** Somebody who is being registered */
export interface Registrant {
  contact: string
  mobile: string
  /** Fields of the attendee's record, by their names */
  values: Record<string, string>
  /** Answers to the channel's own questions, by their keys; several choices with commas between them */
  answers: Record<string, string>
}
export const newRegistrant = (typed: Partial<Registrant> = {}): Registrant => ({
  contact: '',
  mobile: '',
  values: {},
  answers: {},
  ...typed,
})

/** What was answered, else what the question begins with */
export const answerOf = ({ answers }: Registrant, { key, usual }: FormField) => answers[key] ?? usual

/** A question that isn't asked, by what was answered before, may stay open. */
function mustAnswer(person: Registrant, form: ChannelForm, { required, raw }: FormField) {
  const given = form.extra.map((field) => ({
    fieldKey: field.key,
    finalName: field.name,
    options: field.options,
    text: answerOf(person, field),
  }))
  return required && evaluateShowCondition(raw.showCondition, given)
}

/** What is missing, in words; empty when nothing is */
export function findMissingRequiredField(person: Registrant, form: ChannelForm): string {
  const field = form.standard.find(({ key, required }) => required && !person.values[key]?.trim())
  if (field) return `请填写或选择「${field.name}」`
  const question = form.extra.find((one) => mustAnswer(person, form, one) && !answerOf(person, one).trim())
  return question ? `请填写或选择扩展项「${question.name}」` : ''
}

/** The answers as the server keeps them: each with its whole question, and all of them as one text */
export function buildApplyExtraVos(person: Registrant, { extra }: ChannelForm) {
  const applyExtraVos = extra.map((field) => ({
    ...field.raw,
    fieldKey: field.key,
    finalName: field.name,
    type: toNumberOr(field.raw.type, 0),
    required: Number(field.required),
    paixu: field.order,
    value:
      field.kind === 'multi'
        ? parseAnswerOptions(answerOf(person, field), field.options).join()
        : answerOf(person, field).trim(),
  }))
  return { applyExtraVos, extra: applyExtraVos.length ? JSON.stringify(applyExtraVos) : '' }
}

export const trimmed = (values: Record<string, string>) =>
  Object.fromEntries(Object.entries(values).map(([name, text]) => [name, text.trim()]))

/** By whichever name the reply has it, at its top or under `data` */
export const replied = (reply: Row, name: string) => reply[name] ?? (reply.data as Row | undefined)?.[name]
export const orderIdOf = (reply: Row) => normalizeId(replied(reply, 'orderId'))
