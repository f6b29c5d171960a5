/*
 * One table of summaries runs through badge, tab suffix and acceptance text, so that each case
 * pins down all three at once.
 */
import { expect, it } from 'vitest'
import { evaluationBadge, evaluationTabSuffix, qualityAcceptanceText } from './quality.ts'

// 0.7999 reads as 80.0% but earns no acceptance text: the limit is held against the unrounded
// rate.
it.each([
  [undefined, '质量待评', 'slate', '', false],
  [{ scoreRate: 0, isCompleted: 0 }, '质量待评', 'slate', '', false],
  [{ scoreRate: 0.875, isCompleted: 0 }, '质量 87.5%', 'warn', ' (88%)', true],
  [{ scoreRate: 96, isCompleted: 1 }, '质量 96.0%', 'ok', ' (96%)', true],
  [{ scoreRate: 0.7999, isCompleted: '1' }, '质量 80.0%', 'warn', ' (80%)', false],
])('a quality of %o', (rated, text, tone, suffix, accepted) => {
  expect(evaluationBadge(rated)).toEqual({ text, tone })
  expect(evaluationTabSuffix(rated)).toBe(suffix)
  expect(qualityAcceptanceText(rated) !== '').toBe(accepted)
})
