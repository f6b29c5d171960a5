/*
 * Turns the raw counts of the backend into a summary, shares with labels and tones, a CSV report
 * and a short text for a chat. The shares, the report and the digest all rest on
 * summarizeSubmissionStats, whose total is the divisor of the shares, so their figures agree for
 * the same row. Review progress is worked out separately, from a row of its own.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { csvQuoted, guardFormula } from '@/services/format/csv.ts'
import { normalizeId } from '@/services/format/id.ts'
import { percentOf } from '@/services/format/number.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import {
  normalizePaperStatus,
  paperStatuses,
  paperStatusLabel,
  paperStatusPill,
  paperTypeLabel,
  submissionTypeOptions,
} from './papers.ts'

/** The figures of a call for papers, as the backend counts them, and what is made of them. */

type PaperStats = ReturnType<typeof summarizeSubmissionStats>

/**
 * Entries that count nothing vanish here, so no table shows a row of zero; a missing object gives
 * an empty list.
 */
const countsOf = (value: unknown) =>
  Object.entries((value ?? {}) as Row).flatMap(([key, count]) =>
    countOf(count) > 0 ? [{ key, count: countOf(count) }] : [],
  )

/** Drafts count in none of the figures but their own. */
export function summarizeSubmissionStats(stats: Row) {
  const byStatus = countsOf(stats.byStatus)
  // Adds up the keys that normalize to one of the codes, so pending counts as submitted and
  // reviewing as under_review.
  const of = (...codes: string[]) =>
    byStatus.reduce((sum, { key, count }) => sum + (codes.includes(normalizePaperStatus(key)) ? count : 0), 0)
  const pending = of('submitted', 'initial_review', 'under_review', 'revision', 'resubmitted')
  const accepted = of('accepted', 'published')
  const rejected = of('rejected')
  // ?? lets a draftCount of 0 stand, while the || below takes a total of 0 for none and adds up
  // the three groups, for example 10 + 6 + 2 = 18.
  const draft = countOf(stats.draftCount ?? of('draft'))
  return { total: countOf(stats.total) || pending + accepted + rejected, draft, pending, accepted, rejected }
}

/**
 * pending is the backend's own figure, not total minus completed.
 */
export const reviewProgressOf = (progress: Row) => {
  const [total, completed] = [countOf(progress.totalAssignments), countOf(progress.completedAssignments)]
  return {
    total,
    completed,
    pending: countOf(progress.pendingAssignments),
    percent: percentOf(completed, total),
  }
}

interface Share {
  key: string
  label: string
  count: number
  percent: number
  tone: Tone
}

/** The known ones in their order, then whatever else the backend counts */
function sharesOf(counted: unknown, order: readonly string[], { total }: PaperStats) {
  const counts = countsOf(counted)
  // Compares the raw key, not the normalized one, so an alias such as pending lands among the
  // others with a row of its own.
  const known = order.flatMap((code) => counts.filter(({ key }) => key === code))
  const others = counts.filter(({ key }) => !order.includes(key))
  return [...known, ...others].map((one) => ({ ...one, percent: percentOf(one.count, total) }))
}

export function paperShares(stats: Row, categories: readonly { id: string; name: string }[]) {
  // One total divides all three lists, so the percentages within a list need not add up to 100.
  const summary = summarizeSubmissionStats(stats)
  const codes = paperStatuses.map(({ code }) => code)
  const types = submissionTypeOptions.map(({ value }) => value)
  // An id that is not in the list still gets a name, 7 becoming 主题分类 7; a listed category without
  // a name becomes 分类 #1.
  const nameOf = (id: string) => {
    const category = categories.find((one) => one.id === id)
    return category ? category.name || `分类 #${id}` : `主题分类 ${id}`
  }
  return {
    status: sharesOf(stats.byStatus, codes, summary)
      .filter(({ key }) => key !== 'draft')
      .map((one): Share => ({ ...one, label: paperStatusLabel(one.key), tone: paperStatusPill(one.key) })),
    type: sharesOf(stats.byType, types, summary).map((one): Share => ({
      ...one,
      label: paperTypeLabel(one.key),
      tone: 'warn',
    })),
    category: sharesOf(stats.byCategory, [], summary)
      .map((one): Share => ({ ...one, label: nameOf(normalizeId(one.key)), tone: 'info' }))
      .toSorted((a, b) => b.count - a.count),
  }
}

interface Report {
  /** Of the call, or else of the conference */
  name: string
  stats: Row
  progress: Row
  categories: readonly { id: string; name: string }[]
}

/** Several tables in one text, for a spreadsheet. */
export function buildPaperStatsCsv({ name, stats, progress, categories }: Report): string {
  const { total, draft, pending, accepted, rejected } = summarizeSubmissionStats(stats)
  const reviews = reviewProgressOf(progress)
  const shares = paperShares(stats, categories)
  // The empty row in front parts the table from what stands above it.
  const table = (title: string, head: string, rows: Share[]) => [
    [],
    [title],
    [head, '数量', '占比'],
    ...rows.map(({ label, count, percent }) => [label, count, `${percent}%`]),
  ]
  const lines = [
    [name || '征文统计报表'],
    [],
    ['指标', '数值'],
    ['有效投稿总数', total],
    [`${paperStatusLabel('draft')}数`, draft],
    ['待审中总数', pending],
    [`${paperStatusLabel('accepted')}(含${paperStatusLabel('published')})`, accepted],
    [paperStatusLabel('rejected'), rejected],
    ['总评审任务数', reviews.total],
    ['已完成评审任务', reviews.completed],
    ['待完成评审任务', reviews.pending],
    ['专家审稿完成率', `${reviews.percent}%`],
    ...table('投稿状态分布', '状态', shares.status),
    ...table('投稿类型分布', '类型', shares.type),
    ...(shares.category.length ? table('主题分类分布', '主题分类', shares.category) : []),
  ]
  // The guard has to run before the quoting, since a quoted text begins with a quote and would
  // hide its real first character. =春季,征文 gets an apostrophe in front, then quotes because of its
  // comma.
  const cell = (value: string | number) => {
    const text = guardFormula(String(value))
    return /[",\r\n]/.test(text) ? csvQuoted(text) : text
  }
  // The byte order mark lets spreadsheets such as Excel recognise UTF-8. An empty row joins to an
  // empty line.
  return `\uFEFF${lines.map((line) => line.map(cell).join()).join('\n')}\n`
}

/** A few lines for the organisers' chat group. */
export function buildPaperDigest({ name, stats, progress, categories }: Report): string {
  const { total, draft, pending, accepted, rejected } = summarizeSubmissionStats(stats)
  const reviews = reviewProgressOf(progress)
  // Of the shares only the types are told; where there are none, the digest ends after its fourth
  // line.
  const types = paperShares(stats, categories).type
  return [
    `【${name || '学术征文'} · 征文审稿进度简报】`,
    `有效投稿：${total} 篇（草稿 ${draft} 篇）`,
    `在审/待处理：${pending} 篇 | 已录用：${accepted} 篇 | 已驳回：${rejected} 篇`,
    `盲审任务进度：${reviews.completed}/${reviews.total}（完成率 ${reviews.percent}%）`,
    ...(types.length
      ? [
          `类型分布：${types.map(({ label, count, percent }) => `${label} ${count}篇(${percent}%)`).join(' / ')}`,
        ]
      : []),
  ].join('\n')
}
