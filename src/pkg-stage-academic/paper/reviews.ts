import { normalizeId } from '@/services/format/id.ts'
import { firstText, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { paperStatusLabel, paperStatusPill } from './papers.ts'

/** What reviewers and staff have made of one paper. */

export type Assignment = ReturnType<typeof toAssignment>

export const toAssignment = (row: Row) => ({
  ...textsOf(row, 'reviewerName', 'reviewerOrg', 'status'),
  ...textsOf(row, 'completeTime', 'deadline', 'assignTime', 'createOn'),
  id: normalizeId(row.id),
  reviewerId: normalizeId(row.reviewerId),
  completed: textOf(row.status).toLowerCase() === 'completed',
})

/** An entry of the time line */
export const toStatusLog = (row: Row) => ({
  time: textOf(row.createOn),
  text: [row.fromStatus, row.toStatus].filter(textOf).map(paperStatusLabel).join(' → '),
  tone: paperStatusPill(row.toStatus),
  operator: textOf(row.operatorName),
  remark: textOf(row.remark),
})

const toMark = (row: Row) => textsOf(row, 'criteriaName', 'weight', 'score', 'maxScore')

/** Marks come a line for each dimension: here they stand together, review by review. */
export function groupScores(rows: readonly Row[]) {
  const keyOf = (row: Row) =>
    normalizeId(row.assignmentId) || normalizeId(row.reviewerId) || textOf(row.reviewerName)
  return [...new Set(rows.map(keyOf))].map((key) => {
    const own = rows.filter((row) => keyOf(row) === key)
    const first = (field: string) => firstText(...own.map((row) => row[field]))
    return {
      key,
      name: textOf(own[0]!.reviewerName) || '评审专家',
      recommendation: first('recommendation'),
      comment: first('comment'),
      marks: own.filter(({ criteriaId }) => normalizeId(criteriaId)).map(toMark),
    }
  })
}

export type ReviewerMarks = ReturnType<typeof toReviewerMarks>

/** Where nobody names a full mark, it's 10, unless the same review gives more somewhere */
function toWholeMarks(rows: readonly Row[]) {
  const marks = rows.map(toMark)
  const usual = marks.some(({ score, maxScore }) => !maxScore && Number(score) > 10) ? '' : '10'
  return marks.map((mark) => ({ ...mark, maxScore: mark.maxScore || usual }))
}

/** One reviewer's whole review */
export function toReviewerMarks(row: Row) {
  const [assignment, overall] = [row.assignment ?? {}, row.overall ?? {}] as Row[]
  return {
    name: textOf(row.reviewerName),
    submitted: !!row.submitted,
    completeTime: textOf(assignment!.completeTime),
    ...textsOf(overall!, 'recommendation', 'comment'),
    marks: toWholeMarks(rowsOf(row.dimensionScores)),
  }
}
