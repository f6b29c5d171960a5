/*
 * Checks how a run's events and stored messages become chat answers, and how the insight bars and
 * the daily briefing are worked out. The run tests fold events into one answer, as each event
 * yields only the fields it changes.
 */
import { expect, it } from 'vitest'
import { toBriefing } from './briefing.ts'
import { buildInsightBars, toInsightCard } from './insightBars.ts'
import { applyRunEvent, endingOf, toMessage, toStoredMessage, type CopilotRunEvent } from './runEvents.ts'

/**
 * Starts from an empty assistant message and merges each change over the answer so far, so the
 * order of the events counts.
 */
const answerTo = (...events: CopilotRunEvent[]) =>
  events.reduce(
    (answer, event) => ({ ...answer, ...applyRunEvent(answer, event) }),
    toMessage('a', 'assistant'),
  )

it('puts text and trace together as they come, blanks included', () => {
  const answer = answerTo(
    { event: 'thinking', data: { thought: '先查' } },
    { event: 'thinking', data: { thinking: ' 台账' } },
    { event: 'chunk', data: { chunk: 'KZ' } },
    { event: 'delta', data: { chunk: null, delta: ' 01' } },
    { event: 'constructor', data: null },
    { event: 'complete', data: { reply: '不再需要' } },
  )
  expect(answer).toMatchObject({ thinking: '先查 台账', content: 'KZ 01', statusText: '' })
})

// Change 8 arrives after 7 was proposed and is ignored, though its text still fills the empty
// content. The hash is found on the record around the proposal.
it('keeps the proposal that came first, and what had arrived before an error', () => {
  const proposed = answerTo(
    { event: 'proposal', data: { planHash: 'p1', proposal: { changesetId: 7, title: '改备注' } } },
    { event: 'done', data: { changesetId: 8, answer: '请确认' } },
  )
  const proposal = { changesetId: '7', planHash: 'p1', proposalSummary: '改备注', proposalState: 'PENDING' }
  expect(proposed).toMatchObject({ ...proposal, content: '请确认' })

  const broken = answerTo({ event: 'token', data: { text: '已查到' } }, { event: 'error', data: {} })
  expect(broken).toMatchObject({ content: '已查到', ending: 'AI 响应异常', failed: true })
  // An ending already set is kept, so "failed" doesn't replace the error's own words.
  expect(endingOf(broken, 'failed')).toEqual({})
})

// A completed run gets a closing line only if the answer holds nothing; failed and cancelled runs
// get one even after partial text.
it.each([
  ['failed', '', { ending: '执行失败', failed: true }],
  ['failed', '一半', { ending: '执行失败', failed: true }],
  ['cancelled', '', { ending: '已停止' }],
  ['completed', '', { ending: '已完成核查。' }],
  ['completed', '完整', {}],
])('says how a run ended: %s after "%s"', (status, content, ending) => {
  expect(endingOf(toMessage('a', 'assistant', { content }), status)).toEqual(ending)
})

// A rolled-back state belongs to the applied change only if no other change is proposed: with 7
// applied and 8 proposed it speaks of 8. Broken JSON and arrays count as no cards.
it.each([
  ['{"changesetId":"7","status":"rolled_back"}', { changesetId: '7', proposalState: 'ROLLED_BACK' }],
  [
    { changesetId: '7', status: 'odd' },
    { proposalState: 'PENDING', proposalSummary: '待确认业务变更' },
  ],
  [{ applied: { changesetId: 7 }, status: 'ROLLED_BACK' }, { appliedRolledBack: true }],
  [{ applied: { changesetId: 7 }, changesetId: 8, status: 'ROLLED_BACK' }, { appliedRolledBack: false }],
  ['{broken', { changesetId: '', insightCard: undefined }],
  [[1], { changesetId: '' }],
])('reads the stored cards %j', (cardsJson, expected) => {
  // Without a stored id the position makes one: 3 gives "h_3".
  expect(toStoredMessage({ cardsJson }, 3)).toMatchObject({ id: 'h_3', role: 'assistant', ...expected })
})

/**
 * The second column holds text, so the search for figures has to pass it by.
 */
const columns = [
  { key: 'hall', label: '会场' },
  { key: 'chair', label: '主持' },
  { key: 'seats', label: '座位' },
]
// In the second case the longest bar counts as 1, so 0 and -3 both end at the minimum of 6
// percent. The last has a label but no column for values, hence no bars.
it.each([
  [
    'the first figures',
    {
      columns,
      rows: [
        { hall: 'A', chair: '陈', seats: '40' },
        { hall: 'B', seats: 10 },
      ],
    },
    ['A 40 100', 'B 10 25'],
  ],
  [
    'only zeros, and less',
    { rows: [{ n: '一', v: 0 }, { v: -3 }], labelKey: 'n', valueKey: 'v', metricUnit: '人' },
    ['一 0 人 6', '项 2 -3 人 6'],
  ],
  ['no figures', { rows: [{ hall: 'A' }] }, []],
])('draws bars of %s', (_, card, bars) => {
  const drawn = buildInsightBars(toInsightCard(card))
  expect(drawn.map(({ label, display, percent }) => `${label} ${display} ${percent}`)).toEqual(bars)
})

it('sums the briefing up', () => {
  // Meetings 0 to 2, 10 and 11 have reminders, but the last two fall outside the ten cards, which
  // leaves 3 in the headline.
  const meetings = Array.from({ length: 12 }, (_, n) => ({
    activityId: n,
    alertCount: n < 3 || n > 9 ? 2 : 0,
    phase: '筹备',
  }))
  const { headline, cards } = toBriefing({ meetings })
  expect([headline, cards.length]).toEqual(['近期 12 场活跃会议 · 3 场有待办提醒', 10])
  expect([cards[0]!.note, cards[5]!.note]).toEqual(['筹备 · 2 项待关注提醒', '筹备 · 筹备与运行平稳'])
  // The leading line break and blank don't count as a first line; the 50 characters after them are
  // cut to 48.
  expect(toBriefing({ summaryText: `\n ${'字'.repeat(50)}\n二` }).headline).toBe(`${'字'.repeat(48)}…`)
})
