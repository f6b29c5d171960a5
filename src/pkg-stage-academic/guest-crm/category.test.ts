/*
 * Pins down how category rows are cleaned on the way in, how sort weights are repaired on the way
 * out, and how the agenda summary counts.
 */
import { expect, it } from 'vitest'
import { categoriesOf, categoryBody, syncSummary, toCategoryForm } from './category.ts'

it('keeps what the server has of a category, and sends weights that sort', () => {
  const rows = [
    { id: 1, posterCols: 5, isShowPoster: '0', orderBy: 0 },
    { id: 'null' },
    { id: 2, posterCols: 6 },
  ]
  // The row whose id is the text "null" is dropped, so `second` is the row with id 2.
  const [first, second] = categoriesOf({ list: rows })
  expect(first).toMatchObject({ name: '未命名分类', posterCols: 5, isShowPoster: 0 })
  expect(second).toMatchObject({ id: '2', posterCols: 3, isShowPoster: 1 })
  expect(categoryBody(toCategoryForm(first))).toMatchObject({ posterCols: 5, orderBy: 10 })
  const form = toCategoryForm(undefined, 3)
  expect(
    ['40', '', '0', '-5', 'x', '12.9'].map((orderBy) => categoryBody({ ...form, orderBy }).orderBy),
  ).toEqual([40, 10, 10, 10, 10, 12])
  expect(form.orderBy).toBe('40')
})

it('sums up whom the agenda has put where', () => {
  // The parts add up to 2 + 3 + 0 = 5, which beats the stated total of 4.
  expect(syncSummary({ hostAssigned: 2, speakerAssigned: '3', totalAssigned: 4 })).toContain('5 位专家')
  expect(syncSummary({})).toContain('暂无可新归类专家')
})
