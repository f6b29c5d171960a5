/*
 * Pins down how typed or sent figures are read, rounded and written, mostly through tables of
 * input and expected result. Formatting turns unreadable input into 0, while `readNumber` keeps
 * NaN for it and null for an empty field. The cases sit at the edges: halves, minus zero, unit
 * limits.
 */
import { expect, it } from 'vitest'
import {
  formatCompactNumber,
  formatMoney,
  percentOf,
  readCount,
  readNumber,
  round2,
  toNumberOr,
  yuan,
} from './number.ts'

it.each([
  [1234.5, '1,234.50', '1,234.5'],
  ['-1234.5', '-1,234.50', '-1,234.5'],
  [1.005, '1.01', '1.01'],
  [-0.001, '0.00', '0'],
  ['word', '0.00', '0'],
  [null, '0.00', '0'],
  [9999.5, '9,999.50', '9,999.5'],
  [10000, '10,000.00', '1万'],
  [99999, '99,999.00', '10万'],
  [99999999, '99,999,999.00', '10000万'],
  [1.5e8, '150,000,000.00', '1.5亿'],
  [234567890, '234,567,890.00', '2.35亿'],
  [-25000, '-25,000.00', '-2.5万'],
])('writes %s', (value, money, compact) => {
  expect(formatMoney(value)).toBe(money)
  expect(formatCompactNumber(value)).toBe(compact)
})

it('writes the sign of an amount first', () => {
  expect([1234.5, -50, -0].map(yuan)).toEqual(['¥1,234.50', '-¥50.00', '¥0.00'])
})

it('rounds to the cent as one would on paper', () => {
  // With cents = 1 the value is 0.015 and must give 0.02, though binary fractions may hold
  // slightly less than the half.
  for (let cents = 1; cents < 20_000; cents += 7)
    expect(round2(Number(`${cents}.5`) / 100)).toBe((cents + 1) / 100)
  expect(round2(1.00499)).toBe(1)
})

it('reads numbers out of texts', () => {
  expect([' 7.5 ', 0, '', null, 'x', Infinity].map((value) => toNumberOr(value, '-'))).toEqual([
    7.5,
    0,
    '-',
    '-',
    '-',
    '-',
  ])
})

// Commas count only between full groups of three behind a first digit from 1 to 9, so "1,2" and
// "0,125" are NaN.
it.each<[string, number | null]>([
  ['12', 12],
  [' 1.5', 1.5],
  ['.5', 0.5],
  ['－１．５', -1.5],
  ['¥68.00', 68],
  ['￥ 68', 68],
  ['-¥3,600.00', -3600],
  ['1,234,567.5', 1_234_567.5],
  ['３，６００', 3600],
  ...['1e3', '0x10', '1,2', '0,125', '1,2345', '1234,567', '1,234,56', '35元', '35。5', '¥', '-'].map(
    (text): [string, number] => [text, NaN],
  ),
  ['', null],
])('reads %j as %s', (text, number) => expect(readNumber(text)).toBe(number))

it('reads whole numbers, and counts with what stands behind them', () => {
  expect(['2,000', '1.5'].map((text) => readNumber(text, { whole: true }))).toEqual([2000, NaN])
  expect(['2，000', '12 家', '1.9', '-3', '两千', ''].map(readCount)).toEqual([2000, 12, 1, 0, 0, 0])
})

// An incomplete part stays below 100: 199 of 200 rounds to 100, then is capped at 99. 0.3 of 0.1 +
// 0.2 lacks less than a cent, so it's complete.
it.each([
  [3, 0, 0, 0],
  [150, 100, 0, 100],
  [-1, 3, 0, 0],
  ['1', '3', 0, 33],
  [1, 3, 2, 33.33],
  [199, 200, 0, 99],
  [1999, 2000, 1, 99.9],
  [0.3, 0.1 + 0.2, 0, 100],
])('%s of %s', (part, whole, decimals, percent) => {
  expect(percentOf(part, whole, decimals)).toBe(percent)
})
