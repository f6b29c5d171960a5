/*
 * Checks the rating form from the server's reply to the headline, with one small set of templates
 * that has gaps in it: a blank name, a blank score, a score above its limit and an empty row. The
 * parsed groups and their scores are made once and shared by the later cases, which spread them
 * into new objects instead of changing them.
 */
import { describe, expect, it } from 'vitest'
import {
  buildEvaluationSubmission,
  evaluationFault,
  headlineOf,
  parseEvaluationForm,
  scoresOf,
  summarizeEvaluationForm,
} from './evaluation.ts'

const templates = [
  { id: 2, itemName: '接待', orderBy: 2, criteriaList: [{ id: 21, criteriaName: '餐饮', maxScore: 10 }] },
  {
    templateId: 1,
    itemName: '',
    orderBy: 1,
    criteriaList: [
      { criteriaId: 12, maxScore: 5, orderBy: 2, score: '' },
      { criteriaId: 11, criteriaName: '签到', maxScore: 5, orderBy: 1, score: '9', remark: ' 快 ' },
      null,
    ],
  },
]

describe('the form', () => {
  // The same templates lie bare, under `list`, or one `formData` deeper; the result may not depend
  // on the wrapping.
  it.each([
    { formData: templates },
    { formData: { formData: templates } },
    { data: { list: templates } },
    { data: { formData: { formData: templates } } },
  ])('is read from %o', (reply) => {
    const { groups } = parseEvaluationForm(reply)
    expect(groups.map(({ itemName }) => itemName)).toEqual(['未命名评估大项', '接待'])
    // `orderBy` puts 11 before 12, the 9 is cut to the limit of 5, and a blank score becomes null,
    // not 0. The null row has no id and is gone.
    expect(groups[0]!.criteriaList).toMatchObject([
      { criteriaId: '11', score: 5, remark: '快' },
      { criteriaId: '12', criteriaName: '未命名细项', score: null },
    ])
  })

  const { groups } = parseEvaluationForm({ formData: templates })
  const scores = scoresOf(groups)

  // Limits of unrated criteria count too: 5 / (5 + 5 + 10) = 0.25.
  it('counts what is rated against all that could be had', () =>
    expect(summarizeEvaluationForm(groups, scores)).toMatchObject({
      totalScore: 5,
      maxTotalScore: 20,
      scoreRate: 0.25,
      unratedCount: 2,
      isAllRated: false,
      groupStats: { 2: { score: 0, maxScore: 10, ratedCount: 0, totalCount: 1 } },
    }))

  it('sends what is rated, and names what no longer fits', () => {
    expect(buildEvaluationSubmission('7', groups, scores)).toEqual([
      { activityId: '7', templateId: '1', criteriaId: '11', score: 5, remark: '快' },
    ])
    // 12 is above the limit of 10; the sum alone would hide this, as it clamps.
    expect(evaluationFault(groups, { ...scores, 21: { score: 12, remark: '' } })).toBe(
      '细项「餐饮」得分必须在 0 ~ 10 分之间',
    )
    expect(evaluationFault(groups, { ...scores, 11: { score: null, remark: '' } })).toBe(
      '请至少完成 1 项细项评分后再提交',
    )
  })

  it('decides the headline while it shows, else the server does', () => {
    const summary = { scoreRate: 88, isCompleted: 1, totalScore: 88, maxTotalScore: 100 }
    const known = { entered: summarizeEvaluationForm(groups, scores), summary, netProfit: 1 }
    expect(headlineOf({ ...known, isEntering: true })).toMatchObject({
      scoreRate: 0.25,
      grade: { code: 'C' },
      quadrant: { key: 'pending' },
      progress: { done: 1, all: 3, percent: 33 },
    })
    // The same data with the form hidden: 88 / 100 from the summary replaces 5 / 20.
    expect(headlineOf({ ...known, isEntering: false })).toMatchObject({
      scoreRate: 0.88,
      grade: { code: 'A' },
      quadrant: { key: 'benchmark' },
    })
    expect(headlineOf({ isEntering: true })).toMatchObject({ hasScore: false, grade: { code: 'PENDING' } })
    // Without any count to divide, the server's own rate is used, 66.6 rounded to 67.
    const form = parseEvaluationForm({ formData: { progress: { completionRate: '66.6' } } })
    expect(headlineOf({ isEntering: true, form })).toMatchObject({ progress: { all: 0, percent: 67 } })
  })
})
