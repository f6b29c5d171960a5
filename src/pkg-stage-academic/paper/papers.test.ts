/*
 * Checks how codes in odd case, empty or unknown become labels and tones, and how the packed
 * reviewer text is taken apart.
 */
import { expect, it } from 'vitest'
import {
  assignmentStatusLabel,
  isPaperAccepted,
  paperStatusLabel,
  paperStatusPill,
  paperTypeLabel,
  parseReviewerInfo,
  recommendationLabel,
  recommendationPill,
} from './papers.ts'

// An empty state reads 已提交 but has the fallback tone warn, while PENDING resolves to submitted and
// takes its info.
it.each([
  ['', '已提交', 'warn'],
  [' PENDING ', '已提交', 'info'],
  ['Reviewing', '评审中', 'warn'],
  ['archived', 'archived', 'warn'],
  ['published', '已发布', 'ok'],
])('knows the state %o', (code, label, tone) => {
  expect([paperStatusLabel(code), paperStatusPill(code)]).toEqual([label, tone])
})

it('reads codes in any case, and shows what it does not know', () => {
  expect([' Accepted ', 'published', 'rejected'].map(isPaperAccepted)).toEqual([true, true, false])
  expect(['Poster', '', 'video'].map(paperTypeLabel)).toEqual(['壁报交流', '学术投稿', 'video'])
  expect(['DECLINED', 'pending', ''].map(assignmentStatusLabel)).toEqual(['已拒审', '待评审', '待评审'])
  expect(['oral', 'poster', ''].map(recommendationLabel)).toEqual(['建议录用', '建议壁报', '暂无建议'])
  expect(['oral', 'poster', 'later'].map(recommendationPill)).toEqual(['ok', 'ok', 'warn'])
})

// A name may contain the separator itself; pieces without id or name fall away, a repeated id
// keeps its first name, and the word null counts as no id.
it.each([
  ['', []],
  ['7::罗敬之 || 8::A::B', ['7 罗敬之', '8 A::B']],
  ['7::罗敬之||7::又一位||孤行||::无编号||9::', ['7 罗敬之']],
  ['::甲::乙||null::丙', []],
])('finds the reviewers in %o', (text, found) => {
  expect(parseReviewerInfo(text).map(({ id, name }) => `${id} ${name}`)).toEqual(found)
})
