/*
 * Fixes the limits at which rates, grades and quadrants change, with values on and just below each
 * one.
 */
import { expect, it } from 'vitest'
import { deliveryGradeOf, evaluationQuadrantOf, formatRatePercent, normalizeRate } from './deliveryGrades.ts'

// Only what is above 1 is divided by 100: 1 is the full rate, 1.5 is one and a half percent.
it.each([
  [0.8, 0.8],
  ['85', 0.85],
  [1, 1],
  [1.5, 0.015],
  [250, 1],
  [-3, 0],
  ['', 0],
  [0.853749, 0.8537],
])('the rate %s is %d', (sent, rate) => expect(normalizeRate(sent)).toBe(rate))

it('writes a rate with its decimals', () => expect(formatRatePercent(0.88)).toBe('88.0%'))

// 0.9499 must stay an A, so the percentage may not be rounded to one decimal before it is graded.
it.each([
  [0.95, 1, 'A+'],
  [0.9499, 1, 'A'],
  [85, 1, 'A'],
  [0.8499, true, 'B'],
  [0.75, undefined, 'B'],
  [0.7499, 1, 'C'],
  [undefined, 1, 'C'],
  [1, 0, 'PENDING'],
  [1, false, 'PENDING'],
])('%s, complete: %s, is %s', (rate, done, code) => expect(deliveryGradeOf(rate, done).code).toBe(code))

// A profit of exactly 0, or none at all, counts as not profitable.
it.each([
  [{ isCompleted: 1, scoreRate: 80, netProfit: 0.01 }, 'benchmark'],
  [{ isCompleted: '1', scoreRate: 0.8, netProfit: 0 }, 'thin_profit'],
  [{ isCompleted: true, scoreRate: 0.7999, netProfit: 0.01 }, 'quality_risk'],
  [{ isCompleted: 1, scoreRate: 0.7999 }, 'low_loss'],
  [{ isCompleted: 0, scoreRate: 1, netProfit: 9 }, 'pending'],
  [null, 'pending'],
])('%o is %s', (summary, key) => expect(evaluationQuadrantOf(summary).key).toBe(key))
