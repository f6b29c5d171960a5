/*
 * Pins down the figures made from raw backend counts: the summary, the shares, the CSV report and
 * the chat digest. Several cases share byStatus, so a changed count there shifts many expected
 * numbers.
 */
import { expect, it } from 'vitest'
import { buildPaperDigest, buildPaperStatsCsv, paperShares, summarizeSubmissionStats } from './paperStats.ts'

/**
 * Mixes aliases with real codes, a count given as text and a zero. Pending comes to 3 + 2 + 4 + 1
 * = 10 and accepted to 5 + 1 = 6; with 2 rejected that makes 18, drafts left out.
 */
const byStatus = {
  draft: 7,
  accepted: 5,
  submitted: 3,
  pending: '2',
  under_review: 4,
  reviewing: 1,
  published: 1,
  rejected: 2,
  revision: 0,
}
const statuses = (stats: object) =>
  paperShares({ ...stats }, []).status.map(({ label, percent }) => `${label} ${percent}`)

it('counts states under all their names, drafts apart', () => {
  const counted = { total: 20, draft: 7, pending: 10, accepted: 6, rejected: 2 }
  expect(summarizeSubmissionStats({ total: 20, byStatus })).toEqual(counted)
  expect(summarizeSubmissionStats({ byStatus, draftCount: 4 })).toMatchObject({ total: 18, draft: 4 })
  expect(summarizeSubmissionStats({})).toMatchObject({ total: 0, draft: 0 })
})

it('divides what is shown, in the order of the states', () => {
  // The shares do not merge aliases: pending and reviewing follow the known codes under the same
  // labels, hence 已提交 and 评审中 twice.
  const order = ['已提交 15', '评审中 20', '已录用 25', '已驳回 10', '已发布 5', '已提交 10', '评审中 5']
  expect(statuses({ total: 20, byStatus })).toEqual(order)
  // Without a total of the server's, of the one that stands above
  expect(statuses({ byStatus: { accepted: 1, rejected: 1 } })).toEqual(['已录用 50', '已驳回 50'])
})

it('names topics, the largest first', () => {
  const categories = [
    { id: '1', name: '' },
    { id: '2', name: '临床研究' },
  ]
  // 1 and 7 tie at 2 and keep the order of their keys; 8 counts nothing and drops out.
  const { category } = paperShares({ total: 9, byCategory: { 1: 2, 2: 5, 7: 2, 8: 0 } }, categories)
  expect(category.map(({ label }) => label)).toEqual(['临床研究', '分类 #1', '主题分类 7'])
})

/**
 * There is no total here, so the shares divide by 18, and 3 submitted papers give 17%.
 */
const report = { name: '=春季,征文', stats: { byStatus }, progress: {}, categories: [] }

it('writes a report that no spreadsheet runs', () => {
  const lines = buildPaperStatsCsv(report).split('\n')
  expect(lines[0]).toBe(`\uFEFF"'=春季,征文"`)
  expect(lines.slice(11, 16)).toEqual([
    '专家审稿完成率,0%',
    '',
    '投稿状态分布',
    '状态,数量,占比',
    '已提交,3,17%',
  ])
  expect(lines.slice(-4)).toEqual(['', '投稿类型分布', '类型,数量,占比', ''])
})

it('tells the types in the digest only where there are some', () => {
  expect(buildPaperDigest(report).split('\n')).toHaveLength(4)
  const stats = { total: 3, byType: { poster: 1, oral: 2 } }
  expect(buildPaperDigest({ ...report, stats })).toMatch(
    /类型分布：口头报告 2篇\(67%\) \/ 壁报交流 1篇\(33%\)$/,
  )
})
