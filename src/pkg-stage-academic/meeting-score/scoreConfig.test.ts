/*
 * Checks how a score configuration is read, edited, sent and judged, all from one sample record.
 * The round trip must give back that very record, while a configuration prepared for editing loses
 * its stored order. The table of faults changes one editable copy per case and expects the first
 * message, or "" when nothing is wrong.
 */
import { expect, it } from 'vitest'
import {
  buildScoreConfigPayload,
  countEnabledItems,
  editableScoreConfig,
  normalizeScoreConfig,
  sumEnabledMaxScore,
  validateScoreConfig,
  type ScoreConfig,
} from './scoreConfig.ts'

const item = { id: '5', activityId: '7', formId: '3', itemName: '内容', minScore: 0, maxScore: 40 }
/**
 * Chosen to be awkward: the sort values 4 and 1 run against the list's order, the start has
 * seconds, the end is null, and one item and one form are archived.
 */
const sent = {
  id: '1',
  activityId: '7',
  enabled: 1,
  needApply: 0,
  needVerifyCode: 1,
  verifyCode: '268416',
  removeHighestLowest: 1,
  startTime: '2026-05-01 08:30:15',
  endTime: null,
  title: '演讲赛',
  description: '',
  successTips: '谢谢',
  forms: [
    {
      id: '3',
      activityId: '7',
      formName: '青年组',
      description: '',
      sort: 4,
      status: 1,
      items: [
        { ...item, required: 1, sort: 2, status: 1 },
        { ...item, id: '6', maxScore: 7.5, required: 0, sort: 9, status: 0 },
      ],
    },
    {
      id: '2',
      activityId: '7',
      formName: '旧表',
      description: '',
      sort: 1,
      status: 0,
      items: [{ ...item, id: '8', formId: '2', required: 1, sort: 1, status: 1 }],
    },
  ],
}

it('sends a configuration back as it came, its seconds and its order too', () => {
  expect(buildScoreConfigPayload(normalizeScoreConfig(sent), '7')).toEqual(sent)
})

it('numbers forms and items by their place once they were edited', () => {
  // Editing clears the stored 4 and 1, so the places in the list give 1 and 2; the items' 2 and 9
  // become 1 and 2 likewise.
  const { forms } = buildScoreConfigPayload(editableScoreConfig(sent), '7')
  expect(forms.map(({ sort }) => sort)).toEqual([1, 2])
  expect(forms[0]!.items.map(({ sort }) => sort)).toEqual([1, 2])
})

it('begins a new configuration with one form, and keeps what one without forms says', () => {
  const fresh = buildScoreConfigPayload(editableScoreConfig({}), '7')
  expect(fresh).toMatchObject({ enabled: 0, title: '现场演讲评分', startTime: null, verifyCode: '' })
  expect(fresh).not.toHaveProperty('id')
  expect(fresh.forms).toMatchObject([
    { formName: '现场演讲评分', items: [{ itemName: '整体表现', maxScore: 10 }] },
  ])
  // Only the missing form is made up, without an id; the title and passcode remain those of the
  // record.
  const emptied = editableScoreConfig({ ...sent, forms: [] })
  expect(emptied).toMatchObject({ id: '1', title: '演讲赛', verifyCode: '268416', forms: [{ id: '' }] })
})

it('counts what judges see, and sends no passcode that is off', () => {
  const config = normalizeScoreConfig({ ...sent, needVerifyCode: 0 })
  // Of three items one counts: its neighbour is archived, and the last belongs to an archived
  // form. Hence 40, not 87.5.
  expect([countEnabledItems(config.forms), sumEnabledMaxScore(config.forms)]).toEqual([1, 40])
  expect(buildScoreConfigPayload(config, '7').verifyCode).toBe('')
})

// The case with both a blank name and an empty highest score shows the order: the unreadable
// number is told first. The lowest score of 41 against 40 sits in an archived form and is refused
// all the same.
it.each<[string, (config: ScoreConfig) => unknown]>([
  ['', () => {}],
  ['', ({ forms }) => (forms[0]!.items[0]!.maxScore = '7.')],
  [
    '「青年组 - 第 1 个评分项」请填写有效的最高分',
    ({ forms }) => Object.assign(forms[0]!.items[0]!, { itemName: ' ', maxScore: '' }),
  ],
  ['开启固定口令验证码时，请填写验证码', (config) => (config.verifyCode = ' ')],
  ['评分结束时间必须晚于开始时间', (config) => (config.endTime = config.startTime)],
  ['第 2 张评分表名称不能为空', ({ forms }) => (forms[1]!.formName = '')],
  [
    '评分项「内容」分值范围不正确（需满足 0 ≤ 最低分 ≤ 最高分且最高分 > 0）',
    ({ forms }) => (forms[1]!.items[0]!.minScore = '41'),
  ],
  [
    '评分项「内容」分值范围不正确（需满足 0 ≤ 最低分 ≤ 最高分且最高分 > 0）',
    ({ forms }) => (forms[0]!.items[0]!.maxScore = '0'),
  ],
  ['开启评分时至少需保留 1 个启用状态的评分表与评分项', ({ forms }) => (forms[0]!.status = 0)],
  ['', (config) => Object.assign(config, { enabled: 0 }).forms.forEach((form) => (form.status = 0))],
])('says what is wrong: %s', (words, change) => {
  // Built anew each time, since the change writes into it.
  const config = editableScoreConfig(sent)
  change(config)
  expect(validateScoreConfig(config)).toBe(words)
})
