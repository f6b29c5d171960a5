/*
 * Checks what a rule starts with, how typed times are read, what keeps a rule from being saved and
 * what is sent. One loaded rule serves as the base, and the cases change copies of it, so `loaded`
 * and `rule` must stay valid and unmodified. Three templates stand for a draft, a published one
 * and the published default.
 */
import { expect, it } from 'vitest'
import { toBadgeTemplate } from './badgeModel.ts'
import {
  badgeRuleFault,
  badgeRulePayload,
  newBadgePrintRule,
  normalizeRuleDateTime,
  toBadgePrintRule,
  type BadgePrintRule,
} from './badgeRule.ts'

const [draft, plain, usual] = [
  { id: 303 },
  { id: 302, publishedVersion: 1 },
  { id: 301, publishedVersion: 3, isDefault: 1 },
].map(toBadgeTemplate)

/**
 * Ids and the match value are numbers here and dates have slashes, to show that they come back
 * tidied. `tenantNote` is a field that the form doesn't know.
 */
const loaded = {
  id: 401,
  activityId: '1001',
  ruleName: '特邀嘉宾用金卡',
  matchType: 'channel',
  matchValue: 13,
  badgeType: 'vip',
  templateId: 302,
  templateVersionId: '3021',
  templateName: 'VIP 金卡',
  priority: 10,
  status: 0,
  effectiveFrom: '2026/06/01 08:00:00',
  effectiveTo: null,
  tenantNote: 'kept',
}
const rule = toBadgePrintRule(loaded)

// The default wins even as the last in the list, then the first published one. A lone draft is
// still filled in, but `badgeRuleFault` refuses it later.
it('begins with the first channel and a template that can be used', () => {
  const templateOf = (...templates: (typeof plain)[]) =>
    newBadgePrintRule(
      [],
      templates.map((one) => one!),
    ).templateId
  expect(templateOf(draft, plain, usual)).toBe('301')
  expect(templateOf(draft, plain)).toBe('302')
  expect(templateOf(draft)).toBe('303')
  expect(newBadgePrintRule([{ id: '11' }], [])).toMatchObject({
    id: '',
    matchType: 'channel',
    matchValue: '11',
    badgeType: 'attendee',
    templateId: '',
    priority: '100',
    status: 1,
    effectiveFrom: '',
    effectiveTo: '',
  })
})

// Null and undefined differ on purpose: null sends an open end, undefined is reported as a wrong
// format. Single digits and a "T" between date and time don't fit the pattern.
it.each([
  ['2026-06-01', '2026-06-01 23:59:59'],
  [' 2026/06/01 08:00 ', '2026-06-01 08:00:00'],
  ['2026-06-01 08:00:30', '2026-06-01 08:00:30'],
  ['', null],
  ['2026-06-01T08:00', undefined],
  ['2026-06-01 8:00', undefined],
  ['2026-6-1', undefined],
])('reads the time "%s"', (text, time) => {
  expect(normalizeRuleDateTime(text, '23:59:59')).toBe(time)
})

it('sends a changed rule back whole, but for what belongs to another template', () => {
  const { templateName: _, ...kept } = loaded
  // Ids and the match value become texts, while the priority goes through text in the form and
  // returns as the number 10. The template's name isn't sent.
  const same = { ...kept, id: '401', matchValue: '13', templateId: '302' }
  expect(badgeRulePayload(rule, '1001', loaded)).toEqual({
    ...same,
    effectiveFrom: '2026-06-01 08:00:00',
  })
  const moved = { ...rule, templateId: '301', effectiveFrom: '', effectiveTo: '2026-06-03' }
  // The version belongs to template 302, so it must not travel with 301.
  const { templateVersionId: __, ...others } = same
  expect(badgeRulePayload(moved, '1001', loaded)).toEqual({
    ...others,
    templateId: '301',
    effectiveFrom: null,
    effectiveTo: '2026-06-03 23:59:59',
  })
})

// The end takes 23:59:59 and the start 00:00:00, which keeps the start before the end. An empty id
// is left out altogether, as for a new rule.
it('lasts a whole day when both ends are the same date', () => {
  const day = { ...rule, id: '', effectiveFrom: '2026-06-01', effectiveTo: '2026-06-01' }
  expect(badgeRuleFault(day, plain)).toBe('')
  const payload = badgeRulePayload(day, '1001')
  expect(payload).toMatchObject({ effectiveFrom: '2026-06-01 00:00:00', effectiveTo: '2026-06-01 23:59:59' })
  expect(payload).not.toHaveProperty('id')
})

const badPriority = '优先级须为 1 ~ 999 之间的整数（数值越小越优先）'
// Each case spoils one field of a valid rule. In the last one the end equals the start at
// 08:00:00, which is refused too.
it.each<[Partial<BadgePrintRule>, string]>([
  [{ ruleName: ' ' }, '请填写规则名称'],
  [{ matchValue: '' }, '请选择要匹配的报名通道'],
  [{ matchType: 'badgeType', matchValue: '' }, '请选择要匹配的证件类型'],
  [{ templateId: '' }, '请选择命中的已发布胸卡模板'],
  [{ priority: '0' }, badPriority],
  [{ priority: '1000' }, badPriority],
  [{ priority: '1.5' }, badPriority],
  [{ priority: '' }, badPriority],
  [{ effectiveFrom: '6月1日' }, '生效开始时间格式不正确（示例：2026-06-01 08:00:00）'],
  [{ effectiveTo: '6月1日' }, '生效结束时间格式不正确（示例：2026-06-03 18:00:00）'],
  [{ effectiveTo: '2026-06-01 08:00' }, '生效开始时间必须早于结束时间'],
])('%o: %s', (change, text) => {
  expect(badgeRuleFault({ ...rule, ...change }, plain)).toBe(text)
})

it('takes no draft', () => {
  expect(badgeRuleFault(rule, draft)).toContain('所选模板尚未发布')
  // The rule names template 302 but is given 301: the ids aren't compared, so the caller has to
  // pass the matching template. 999 is still within the range.
  expect(badgeRuleFault({ ...rule, priority: '999' }, usual)).toBe('')
})
