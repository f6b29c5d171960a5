/*
 * Turns the server's replies about a rating into a form and a report, sums up and checks what is
 * typed, and picks the figures for the headline. The parsed groups hold the structure and the
 * limits, while a separate map by criterion id, first filled by `scoresOf`, holds the scores and
 * remarks being entered. Summary, check and submission read both side by side. Except for the
 * sums, the functions expect that map to have an entry for each criterion of the groups they are
 * given, so a form loaded anew needs its new criteria added to the map first.
 */
import { clashFrom, newsOf } from '@/components/formMerge.ts'
import type { EvaluationScore } from '@/services/api/evaluation.ts'
import { normalizeId } from '@/services/format/id.ts'
import { clamp, percentOf, round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, recordOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { deliveryGradeOf, evaluationQuadrantOf, formatScore, normalizeRate } from '../books/deliveryGrades.ts'

/**
 * Unreadable or absent numbers become 0, and so do negative ones.
 */
const scoreOf = (value: unknown) => Math.max(0, round2(toNumberOr(value, 0)))

export const clampScore = (score: number, maxScore: number) => round2(clamp(score, 0, maxScore))

/**
 * Rows become records before the sort, so that an empty row can be asked for its `orderBy`. Equal
 * positions keep the order they were sent in.
 */
const inOrder = (rows: unknown) =>
  rowsOf(rows)
    .map(recordOf)
    .sort((a, b) => countOf(a.orderBy) - countOf(b.orderBy))

// ---------- The form ----------

export interface EvaluationFormCriterion {
  /**
   * The key into `EvaluationScores`, across groups: the same id in two groups would share one
   * score.
   */
  criteriaId: string
  criteriaName: string
  maxScore: number
  /** As the server has them; null: not rated */
  score: number | null
  remark: string
}
export interface EvaluationFormGroup {
  templateId: string
  itemName: string
  criteriaList: EvaluationFormCriterion[]
}
export type EvaluationForm = ReturnType<typeof parseEvaluationForm>

/** What is being entered, by criterion */
export type EvaluationScores = Record<string, Pick<EvaluationFormCriterion, 'score' | 'remark'>>

function toCriterion(row: Row): EvaluationFormCriterion {
  const maxScore = scoreOf(row.maxScore)
  // The fallback is null and not 0, because a criterion rated 0 counts as rated and is sent, while
  // an unrated one is not.
  const score = toNumberOr(row.score, null)
  return {
    criteriaId: normalizeId(row.criteriaId ?? row.id),
    criteriaName: textOf(row.criteriaName) || '未命名细项',
    maxScore,
    score: score === null ? null : clampScore(score, maxScore),
    remark: textOf(row.remark),
  }
}

/** Some servers wrap the list once more. */
function templatesIn(sent: unknown): unknown {
  // An array ends the descent; otherwise it goes down through `formData` as often as there is one,
  // and takes `list` at the last level.
  if (Array.isArray(sent)) return sent
  const { formData, list } = recordOf(sent)
  return formData ? templatesIn(formData) : list
}

export function parseEvaluationForm(reply: { formData?: unknown; data?: unknown }) {
  const sent = reply.formData ?? reply.data
  // Completion and progress are read beside the outermost wrapping only, not from the levels that
  // `templatesIn` goes through.
  const { isCompleted, progress } = recordOf(sent)
  // Both spellings are accepted; the one with underscores wins where both are sent.
  const { total_criteria, totalCriteria, completed_criteria, completedCriteria } = recordOf(progress)
  const { completion_rate, completionRate } = recordOf(progress)
  const groups = inOrder(templatesIn(sent)).map((row): EvaluationFormGroup => ({
    templateId: normalizeId(row.templateId ?? row.id),
    itemName: textOf(row.itemName) || '未命名评估大项',
    criteriaList: inOrder(row.criteriaList)
      .map(toCriterion)
      .filter(({ criteriaId }) => criteriaId),
  }))
  // Groups without an id go, since the submission names the template with each score.
  return {
    groups: groups.filter(({ templateId }) => templateId),
    isCompleted: !!isCompleted,
    /** The server's own count, for conferences whose templates are no longer in use */
    progress: {
      done: countOf(completed_criteria ?? completedCriteria),
      all: countOf(total_criteria ?? totalCriteria),
      percent: percentOf(toNumberOr(completion_rate ?? completionRate, 0), 100),
    },
  }
}

const criteriaOf = (groups: EvaluationFormGroup[]) => groups.flatMap(({ criteriaList }) => criteriaList)

/**
 * Unrated criteria get an entry too, with a null score; later lookups rely on it.
 */
export const scoresOf = (groups: EvaluationFormGroup[]): EvaluationScores =>
  Object.fromEntries(
    criteriaOf(groups).map(({ criteriaId, score, remark }) => [criteriaId, { score, remark }]),
  )

function sumUp(criteria: EvaluationFormCriterion[], scores: EvaluationScores) {
  // Testing the type keeps a score of 0 among the rated, and leaves out null as well as criteria
  // without an entry.
  const rated = criteria.filter(({ criteriaId }) => typeof scores[criteriaId]?.score === 'number')
  // Typed scores are clamped again here, so 12 typed where 10 is the limit adds 10. The maximum
  // covers unrated criteria too.
  return {
    score: round2(
      rated.reduce(
        (sum, { criteriaId, maxScore }) => sum + clampScore(scores[criteriaId]!.score!, maxScore),
        0,
      ),
    ),
    maxScore: round2(criteria.reduce((sum, { maxScore }) => sum + maxScore, 0)),
    ratedCount: rated.length,
    totalCount: criteria.length,
  }
}

export function summarizeEvaluationForm(groups: EvaluationFormGroup[], scores: EvaluationScores) {
  const { score, maxScore, ratedCount, totalCount } = sumUp(criteriaOf(groups), scores)
  // Without criteria or limits the maximum is 0; the rate then stays 0 instead of becoming NaN
  // from 0 / 0.
  const scoreRate = maxScore && normalizeRate(score / maxScore)
  // A form without criteria has 0 of 0 rated, which must not pass for complete, hence the extra
  // condition on `totalCount`.
  return {
    totalScore: score,
    maxTotalScore: maxScore,
    scoreRate,
    ratedCount,
    totalCriteriaCount: totalCount,
    unratedCount: totalCount - ratedCount,
    isAllRated: totalCount > 0 && ratedCount === totalCount,
    grade: deliveryGradeOf(scoreRate, ratedCount > 0),
    groupStats: Object.fromEntries(
      groups.map(({ templateId, criteriaList }) => [templateId, sumUp(criteriaList, scores)]),
    ),
  }
}

/** What has to be put right before it is sent: a template may have changed under a score that was typed. */
export function evaluationFault(groups: EvaluationFormGroup[], scores: EvaluationScores): string {
  // Compares the score as typed, because the summary would clamp the excess away. An unrated null
  // compares as 0 and passes. Only the first criterion above its limit is reported.
  const over = criteriaOf(groups).find(({ criteriaId, maxScore }) => scores[criteriaId]!.score! > maxScore)
  if (over) return `细项「${over.criteriaName}」得分必须在 0 ~ ${formatScore(over.maxScore)} 分之间`
  // An empty text means that nothing stands in the way of sending.
  return summarizeEvaluationForm(groups, scores).ratedCount ? '' : '请至少完成 1 项细项评分后再提交'
}

/** Colleagues have written other remarks beneath those that were typed. */
export function evaluationClash(scores: EvaluationScores, seen: EvaluationForm, now: EvaluationForm) {
  // The remarks as they were when the user began are the base for the comparison. A criterion that
  // was not there then takes its present remark as base, so it shows no change of its own.
  const before = scoresOf(seen.groups)
  return clashFrom(
    ...criteriaOf(now.groups).map(({ criteriaId, criteriaName, remark }) =>
      newsOf(
        `「${criteriaName}」备注`,
        scores[criteriaId]!.remark,
        before[criteriaId]?.remark ?? remark,
        remark,
      ),
    ),
  )
}

/** All that is rated, also what was so before */
export const buildEvaluationSubmission = (
  activityId: string,
  groups: EvaluationFormGroup[],
  scores: EvaluationScores,
): EvaluationScore[] =>
  groups.flatMap(({ templateId, criteriaList }) =>
    criteriaList.flatMap(({ criteriaId }) => {
      // The score goes out as typed, without clamping, so `evaluationFault` has to be asked
      // beforehand. A remark on an unrated criterion is not sent.
      const { score, remark } = scores[criteriaId]!
      return score === null ? [] : { activityId, templateId, criteriaId, score, remark: remark.trim() }
    }),
  )

/** The form once these are submitted. A remark goes out with its score. */
export const withSubmitted = (scores: EvaluationScores, form: EvaluationForm): EvaluationForm => ({
  ...form,
  groups: form.groups.map((group) => ({
    ...group,
    criteriaList: group.criteriaList.map((one) => {
      const typed = scores[one.criteriaId]!
      // Unrated criteria keep what the form had, also where a remark was typed, since that remark
      // was not submitted.
      return typed.score === null ? one : { ...one, ...typed }
    }),
  })),
})

// ---------- The report ----------

export type EvaluationReport = ReturnType<typeof parseEvaluationReport>
export type EvaluationReportItem = EvaluationReport['itemSummaries'][number]

/**
 * The report as a whole and its single items carry the same four figures, read alike.
 */
const sumsIn = (row: Row) => ({
  totalScore: scoreOf(row.totalScore),
  maxTotalScore: scoreOf(row.maxTotalScore),
  scoreRate: normalizeRate(row.scoreRate),
  isCompleted: isOne(row.isCompleted),
})

/** Without any items where there is no report yet */
export function parseEvaluationReport(reply: Row) {
  const report = recordOf(reply.report ?? reply.data)
  const itemSummaries = rowsOf(report.itemSummaries)
    .map(recordOf)
    .map((item) => ({
      ...sumsIn(item),
      templateId: normalizeId(item.templateId ?? item.id),
      itemName: textOf(item.itemName) || '未命名大项',
      criteriaDetails: rowsOf(item.criteriaDetails)
        .map(recordOf)
        .map((row) => ({
          ...textsOf(row, 'remark', 'evaluator', 'evaluateTime'),
          criteriaId: normalizeId(row.criteriaId ?? row.id),
          criteriaName: textOf(row.criteriaName) || '未命名细项',
          maxScore: scoreOf(row.maxScore),
          score: scoreOf(row.score),
          isEvaluated: isOne(row.isEvaluated),
        })),
    }))
  // Missing sums come out as 0, so a `maxTotalScore` of 0 is how `headlineOf` tells that the
  // report has no totals to offer.
  return {
    ...sumsIn(report),
    completedItems: Math.floor(countOf(report.completedItems)),
    totalItems: Math.floor(countOf(report.totalItems, itemSummaries.length)),
    generatedAt: textOf(report.generatedAt),
    itemSummaries,
  }
}

// ---------- The headline over both ----------

interface Known {
  /** What is entered; absent until the form has loaded, or without templates */
  entered?: ReturnType<typeof summarizeEvaluationForm>
  /** It's the form that shows */
  isEntering: boolean
  form?: EvaluationForm
  report?: EvaluationReport
  /** The server's summary */
  summary?: Row
  /** Absent until the ledger has loaded, which not everybody who rates may see */
  netProfit?: number
}

/**
 * What is entered leads while the form shows. Otherwise the report leads, and then the summary,
 * laid over what is entered.
 */
export function headlineOf({ entered, isEntering, form, report, summary = {}, netProfit }: Known) {
  const isSummedUp = isOne(summary.isCompleted)
  // An unfinished summary with a total of 0 does not count as a score; a finished one may well
  // have 0.
  const hasScore =
    !!entered?.ratedCount ||
    (summary.scoreRate != null && (isSummedUp || toNumberOr(summary.totalScore, 0) > 0))
  const own = isEntering ? entered : undefined
  // In the last choice, fields of the summary replace the entered ones of the same name, even by
  // null.
  const { totalScore, maxTotalScore } = own ?? (report?.maxTotalScore ? report : { ...entered, ...summary })
  const [total, most] = [scoreOf(totalScore), scoreOf(maxTotalScore)]
  // The rate is worked out from the totals shown, so that both agree: 88 of 100 gives 0.88. The
  // server's rate serves only where the maximum is 0.
  const scoreRate = normalizeRate(most ? total / most : summary.scoreRate)
  const isCompleted = own ? own.isAllRated : isSummedUp || !!form?.isCompleted
  // Counts of the loaded form come before the server's own. The 0 given as percent is used only if
  // there are no criteria; otherwise 1 of 3 becomes 33 below.
  const { done, all, percent } = entered
    ? { done: entered.ratedCount, all: entered.totalCriteriaCount, percent: 0 }
    : (form?.progress ?? { done: undefined, all: undefined, percent: 0 })
  // `netProfit` is compared with undefined because a profit of 0 still has a quadrant.
  return {
    hasScore,
    totalScore: total,
    maxTotalScore: most,
    scoreRate,
    grade: deliveryGradeOf(scoreRate, hasScore),
    quadrant:
      netProfit === undefined ? undefined : evaluationQuadrantOf({ isCompleted, scoreRate, netProfit }),
    progress: { done, all, percent: all ? percentOf(done, all) : percent },
  }
}
