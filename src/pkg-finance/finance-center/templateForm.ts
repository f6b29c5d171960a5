/*
 * Reads evaluation templates from server rows, merges two lists of them, and carries one through
 * an edit form back to a request body. Rows pass through toTemplate, which cleans numbers and
 * sorts criteria; toTemplateForm then turns the numbers into the texts that are typed over. While
 * editing, scores stay text, and the checks and templateBody read them with the same scoreOf and
 * totalOf, so the total that was checked is the total that is sent. templateBody itself refuses
 * nothing, so a form has to get '' from templateFault first.
 */
import { normalizeId } from '@/services/format/id.ts'
import { clamp, round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, recordOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { formatScore } from '../books/deliveryGrades.ts'

// What conferences are scored by (评价模板): items, each with its criteria

const orderOf = (value: unknown) => Math.floor(countOf(value))
/** Without a word on it, it's in use. */
const statusOf = ({ status = 1 }: Row) => Number(Number(status) !== 0)

/**
 * The id falls back to `criteriaId` when `id` normalizes to nothing. Status ends as exactly 0 or 1
 * (a "2" becomes 1), which isOn relies on with its strict comparison.
 */
const toCriterion = (row: Row) => ({
  id: normalizeId(row.id) || normalizeId(row.criteriaId),
  criteriaName: textOf(row.criteriaName),
  maxScore: round2(toNumberOr(row.maxScore, 0)),
  orderBy: orderOf(row.orderBy),
  status: statusOf(row),
})

const isOn = ({ status }: { status: number }) => status === 1
/** What scores add up to; what is no score, or below 0, adds nothing. */
const sumOfScores = (scores: readonly unknown[]) =>
  round2(scores.reduce<number>((sum, score) => sum + countOf(score), 0))

export function toTemplate(row: Row) {
  const criteria = rowsOf(row.criteriaList)
    .map((one) => toCriterion(recordOf(one)))
    .sort((a, b) => a.orderBy - b.orderBy)
  // What the server says of the sum, used just for rows that come without criteria.
  const known = toNumberOr(row.criteriaTotalScore, toNumberOr(row.totalScore, 0))
  // Where criteria came, their own sum wins over the server's figure, and those switched off don't
  // count: 5 and 2 in use with 3 switched off make 7.
  const criteriaTotalScore = criteria.length
    ? sumOfScores(criteria.filter(isOn).map(({ maxScore }) => maxScore))
    : round2(known)
  // A row without a total of its own takes the criteria's sum. The count, unlike the sum, includes
  // criteria that are switched off.
  return {
    id: normalizeId(row.id),
    itemName: textOf(row.itemName) || '未命名模板',
    totalScore: round2(toNumberOr(row.totalScore, criteriaTotalScore)),
    orderBy: orderOf(row.orderBy),
    status: statusOf(row),
    criteriaCount: criteria.length || orderOf(row.criteriaCount),
    criteriaTotalScore,
    criteriaList: criteria,
  }
}
export type EvaluationTemplate = ReturnType<typeof toTemplate>

/** One list is paged and may come without criteria, the other has all of them. */
export function mergeTemplates(paged: readonly Row[], whole: readonly Row[]): EvaluationTemplate[] {
  // Starting from the whole list keeps templates that the page didn't bring; the loop then lays
  // the paged ones over them.
  const known = new Map(whole.map(toTemplate).map((one) => [one.id, one]))
  for (const one of paged.map(toTemplate)) {
    // An id that the whole list lacks gives an empty list here, and the paged template then stays
    // as it came.
    const { criteriaList = [], criteriaTotalScore = 0 } = known.get(one.id) ?? {}
    const completed = { criteriaList, criteriaCount: criteriaList.length, criteriaTotalScore }
    // The paged fields win, but list, count and sum are borrowed together, so that the three keep
    // fitting one another.
    known.set(one.id, { ...one, ...(criteriaList.length && !one.criteriaList.length ? completed : {}) })
  }
  // Templates without an id all share the key '' and have overwritten each other there, so none of
  // them is kept.
  known.delete('')
  // Equal places are settled by id, compared as text: "10" comes before "9".
  return [...known.values()].sort((a, b) => a.orderBy - b.orderBy || (a.id < b.id ? -1 : 1))
}

// ---------- Form ----------

export interface CriterionForm {
  /** Empty for a new one */
  id: string
  criteriaName: string
  /**
   * As typed; scoreOf reads it, and what is no number counts as 0, which criterionFault refuses.
   */
  maxScoreText: string
  orderByText: string
  status: number
}
export interface TemplateForm {
  itemName: string
  /**
   * Left blank, the total follows the criteria, see totalOf.
   */
  totalScoreText: string
  orderByText: string
  status: number
  criteriaList: CriterionForm[]
}

/**
 * `index` counts from 1 and becomes the place of the criterion.
 */
export const newCriterion = (index: number, maxScoreText = '5'): CriterionForm => ({
  id: '',
  criteriaName: '',
  maxScoreText,
  orderByText: String(index),
  status: 1,
})

/** `count`: how many templates there are, for a new one's place */
export function toTemplateForm(template?: EvaluationTemplate, count = 0): TemplateForm {
  // A new template goes behind the others: with 4 there, its place is "5". Its single criterion is
  // worth the same 5 as the total, so isOffSum is quiet from the start.
  if (!template)
    return {
      itemName: '',
      totalScoreText: '5',
      orderByText: String(count + 1),
      status: 1,
      criteriaList: [newCriterion(1)],
    }
  const { itemName, totalScore, orderBy, status, criteriaList } = template
  // A place of 0 is replaced by the position in the list: the third criterion without one gets
  // "3".
  const criteria = criteriaList.map((one, n) => ({
    id: one.id,
    criteriaName: one.criteriaName,
    status: one.status,
    maxScoreText: formatScore(one.maxScore),
    orderByText: String(one.orderBy || n + 1),
  }))
  // Without criteria the form offers one blank line worth the whole total, or 5 if that is 0. It
  // has no name yet, so templateFault holds the form back until it gets one.
  return {
    itemName,
    totalScoreText: formatScore(totalScore),
    orderByText: String(orderBy),
    status,
    criteriaList: criteria.length ? criteria : [newCriterion(1, formatScore(totalScore || 5))],
  }
}

const scoreOf = (text: string) => round2(toNumberOr(text, 0))
export const enabledSum = ({ criteriaList }: Pick<TemplateForm, 'criteriaList'>) =>
  sumOfScores(criteriaList.filter(isOn).map(({ maxScoreText }) => scoreOf(maxScoreText)))

/**
 * A typed total wins over the criteria, and one that can't be read becomes 0, which templateFault
 * refuses. Left blank, it is the sum of the criteria in use, or of all if that sum is 0: a
 * template with 4 and 6 both switched off still gets 10.
 */
function totalOf(form: TemplateForm): number {
  if (form.totalScoreText.trim()) return round2(toNumberOr(form.totalScoreText, 0))
  return enabledSum(form) || sumOfScores(form.criteriaList.map(({ maxScoreText }) => scoreOf(maxScoreText)))
}

/** The total says something else than the criteria: allowed, but hardly meant. */
export function isOffSum(form: TemplateForm): boolean {
  const [total, sum] = [toNumberOr(form.totalScoreText, null), enabledSum(form)]
  // Quiet while no criterion in use has a score. The 0.01 leaves room for rounding; a total of 10
  // against 4 + 5 is reported.
  return total !== null && sum > 0 && Math.abs(total - sum) > 0.01
}

function criterionFault({ criteriaName, maxScoreText }: CriterionForm, index: number): string {
  const score = scoreOf(maxScoreText)
  if (!criteriaName.trim()) return `第 ${index} 条细项的评估标准描述不能为空`
  if (score <= 0) return `第 ${index} 条细项的满分必须大于 0`
  return score > 1000 ? `第 ${index} 条细项满分不能超过 1000` : ''
}

/**
 * Gives the first fault found, or '' if the form can be saved. Criteria that are switched off are
 * checked too, since templateBody sends them as well.
 */
export function templateFault(form: TemplateForm): string {
  const { itemName, status, criteriaList } = form
  if (!itemName.trim()) return '请填写评估项目名称'
  if (!criteriaList.length) return '至少需要配置 1 条评估细项'
  const fault = criteriaList.map((one, n) => criterionFault(one, n + 1)).find(Boolean)
  if (fault) return fault
  if (status && !criteriaList.some(isOn)) return '启用中的评价大项至少需保留 1 条启用细项'
  // Looked at last, because criteria that each pass may still add up to too much: two of 600 make
  // 1200.
  if (totalOf(form) <= 0) return '评估大项总分必须大于 0'
  return totalOf(form) > 1000 ? '评估大项总分不能超过 1000' : ''
}

/**
 * Whole numbers from 0 to 999: "3.7" becomes 3 and "1200" becomes 999. Text that is no number
 * gives `otherwise`.
 */
const placeOf = (text: string, otherwise: number) => clamp(Math.floor(toNumberOr(text, otherwise)), 0, 999)

/** Criteria that are left out here are no longer scored. */
export const templateBody = (form: TemplateForm, id = '') => ({
  id: id || undefined,
  itemName: form.itemName.trim(),
  totalScore: totalOf(form),
  orderBy: placeOf(form.orderByText, 0),
  status: form.status,
  criteriaList: form.criteriaList.map((one, n) => ({
    id: one.id || undefined,
    criteriaName: one.criteriaName.trim(),
    maxScore: scoreOf(one.maxScoreText),
    orderBy: placeOf(one.orderByText, n + 1),
    status: one.status,
  })),
})
