import { fileExtensionOf } from '@/services/format/fileName.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { isOne, listOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { parseHttpUrlList } from '@/services/format/urlList.ts'
import {
  MULTI,
  PICTURE,
  SIGNATURE,
  SINGLE,
  answerValueText,
  evaluateShowCondition,
  extraFieldTypeLabel,
  optionsOfQuestion,
  parseAnswerOptions,
} from '@/services/tables/extraQuestions.ts'

const documents = ['pdf', 'doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'zip', 'rar', 'txt', 'csv']
const pictures = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'heic']

export type FormAnswerField = ReturnType<typeof buildFormAnswerFields>[number]

const isRow = (value: unknown): value is Row => typeof value === 'object' && value !== null
const rowsIn = (value: unknown) => (listOf(value) ?? []).filter(isRow)

/** What one person answered, in the form's order. Older registrations keep their answers as one text. */
export function sortAnswers(extraAnswers: unknown, stored: string): Row[] {
  const answers = rowsOf(extraAnswers).length ? rowsOf(extraAnswers).filter(isRow) : rowsIn(stored)
  const place = ({ paixu }: Row) => toNumberOr(paixu, 9999)
  return answers.toSorted((a, b) => place(a) - place(b))
}

/** The questions of the channel's form stand in its entry of type 3. */
const questionsIn = (formConfigs: unknown) =>
  rowsOf(formConfigs)
    .filter((entry) => isRow(entry) && Number(entry.type) === 3)
    .flatMap(({ extra }) => rowsIn(extra))

/** Each answer with its question: what is asked, whether it had to be answered, and how the answer is shown. */
export function buildFormAnswerFields(answers: readonly Row[], formConfigs: unknown) {
  const questions = questionsIn(formConfigs)
  const given = answers.map((raw) => {
    const { fieldKey, finalName } = raw
    const question =
      questions.findLast((one) => fieldKey && one.fieldKey === fieldKey) ??
      questions.findLast((one) => finalName && one.finalName === finalName)
    const asked: Row = { ...question, ...filledIn(raw) }
    // A list tells by itself where a choice ends
    const chosen = Array.isArray(raw.value) ? raw.value.map(textOf) : []
    return {
      key: textOf(fieldKey) || textOf(raw.id) || textOf(asked.finalName),
      raw,
      asked,
      text: answerValueText(raw.value),
      options: [...optionsOfQuestion(asked.selectData), ...chosen],
      fieldKey: textOf(fieldKey),
      finalName: textOf(finalName),
    }
  })
  return given.map(({ key, raw, asked, text, options }, n) => {
    const type = toNumberOr(asked.type, 0)
    const name = textOf(asked.finalName)
    const urls = parseHttpUrlList(text)
    const kind = kindOf(type, urls)
    return {
      raw,
      type,
      name,
      kind,
      displayValue: text,
      options: optionsOfQuestion(asked.selectData),
      // Two questions may have the same name
      key: key && given.findIndex((one) => one.key === key) === n ? key : `${key}#${n}`,
      label: name || `自定义题 ${n + 1}`,
      required: isOne(asked.required),
      typeLabel: extraFieldTypeLabel(type),
      placeholder: textOf(asked.placeholder),
      pills: kind === 'multi' ? parseAnswerOptions(text, options) : [],
      urls: kind === 'image' || kind === 'file' ? urls : [],
      hiddenByCondition: !evaluateShowCondition(asked.showCondition, given),
    }
  })
}

const filledIn = (raw: Row) => Object.fromEntries(Object.entries(raw).filter(([, value]) => textOf(value)))

function kindOf(type: number, urls: readonly string[]): 'file' | 'image' | 'multi' | 'single' | 'text' {
  const endings = urls.map(fileExtensionOf)
  if (endings.some((ending) => documents.includes(ending))) return 'file'
  if (type === PICTURE || type === SIGNATURE) return 'image'
  if (urls.length && endings.every((ending) => pictures.includes(ending))) return 'image'
  return type === MULTI ? 'multi' : type === SINGLE ? 'single' : 'text'
}

/** Unasked questions only stand in the way, unless they were answered before. */
export const isWorthShowing = ({ hiddenByCondition, displayValue }: FormAnswerField) =>
  !hiddenByCondition || !!displayValue

// ---------- Edited ----------

/** What the editor begins with, by the answers' keys */
export const toAnswerDrafts = (fields: readonly FormAnswerField[]): Record<string, string> =>
  Object.fromEntries(fields.map(({ key, displayValue }) => [key, displayValue]))

/** They are stored as a whole: those that nobody touched go as they came. */
export const toExtraVos = (fields: readonly FormAnswerField[], drafts: Record<string, string>) =>
  fields.map(({ key, raw, displayValue }) => {
    const value = drafts[key] ?? displayValue
    return value === displayValue ? raw : { ...raw, value }
  })
