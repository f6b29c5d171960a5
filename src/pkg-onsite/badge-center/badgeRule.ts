import { parseTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, toNumberOr } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import type { BadgePrintTemplate } from './badgeModel.ts'

/** Rules that say who gets which template: as they are shown, typed and sent. */

export const badgeRuleMatchOptions = [
  { value: 'channel', label: '按报名通道' },
  { value: 'badgeType', label: '按证件类型' },
] as const

/** Also what the form holds: texts as they are typed, "" for none. */
export type BadgePrintRule = ReturnType<typeof toBadgePrintRule>

export const toBadgePrintRule = (row: Row) => ({
  ...textsOf(row, 'ruleName', 'matchValue', 'templateName'),
  id: normalizeId(row.id),
  matchType: row.matchType === 'badgeType' ? ('badgeType' as const) : ('channel' as const),
  /** What the matched people get */
  badgeType: textOf(row.badgeType) || 'attendee',
  templateId: normalizeId(row.templateId),
  /** The smallest wins */
  priority: textOf(row.priority) || '100',
  status: toNumberOr(row.status, 1) === 0 ? 0 : 1,
  effectiveFrom: textOf(row.effectiveFrom).replaceAll('/', '-'),
  effectiveTo: textOf(row.effectiveTo).replaceAll('/', '-'),
})

/** What a new one begins with. */
export function newBadgePrintRule(
  channels: readonly { id: string }[],
  templates: readonly BadgePrintTemplate[],
): BadgePrintRule {
  const published = templates.filter(({ publishedVersion }) => publishedVersion)
  const template = published.find(({ isDefault }) => isDefault) ?? published[0] ?? templates[0]
  return toBadgePrintRule({ matchValue: channels[0]?.id, templateId: template?.id })
}

const shape = /^(\d{4}-\d{2}-\d{2})(?:(\s+\d{2}:\d{2})(:\d{2})?)?$/

/** A typed time as the backend wants it. Null when empty, undefined when unreadable; a date alone takes `clock`. */
export function normalizeRuleDateTime(text: string, clock = '00:00:00'): string | null | undefined {
  const typed = text.trim()
  if (!typed) return null
  const [, date, time, seconds = ':00'] = shape.exec(typed.replaceAll('/', '-')) ?? []
  return date && (time ? date + time + seconds : `${date} ${clock}`)
}

const windowOf = ({ effectiveFrom, effectiveTo }: BadgePrintRule) => ({
  effectiveFrom: normalizeRuleDateTime(effectiveFrom),
  effectiveTo: normalizeRuleDateTime(effectiveTo, '23:59:59'),
})
const priorityOf = (rule: BadgePrintRule) => readNumber(rule.priority, { whole: true }) ?? 0

/** What has to be put right first; empty when nothing has to. `template`: the one that the rule names */
export function badgeRuleFault(rule: BadgePrintRule, template?: BadgePrintTemplate): string {
  const { effectiveFrom, effectiveTo } = windowOf(rule)
  const [from, to] = [parseTime(effectiveFrom), parseTime(effectiveTo)]
  const priority = priorityOf(rule)
  const problems: [unknown, string][] = [
    [template && !template.publishedVersion, '所选模板尚未发布，请先在模板页发布后再配置规则'],
    [!rule.ruleName.trim(), '请填写规则名称'],
    [
      !rule.matchValue.trim(),
      rule.matchType === 'channel' ? '请选择要匹配的报名通道' : '请选择要匹配的证件类型',
    ],
    [!rule.templateId, '请选择命中的已发布胸卡模板'],
    [!(priority >= 1 && priority <= 999), '优先级须为 1 ~ 999 之间的整数（数值越小越优先）'],
    [effectiveFrom === undefined, '生效开始时间格式不正确（示例：2026-06-01 08:00:00）'],
    [effectiveTo === undefined, '生效结束时间格式不正确（示例：2026-06-03 18:00:00）'],
    [from !== null && to !== null && from >= to, '生效开始时间必须早于结束时间'],
  ]
  return firstProblem(problems)
}

/** `loaded`: the rule as the backend sent it; unknown fields go back unchanged. */
export function badgeRulePayload(rule: BadgePrintRule, activityId: string, loaded?: Row) {
  const { id, matchType, badgeType, templateId, status } = rule
  const { templateName: _, templateVersionId, ...others } = loaded ?? {}
  return {
    ...others,
    ...(normalizeId(others.templateId) === templateId && { templateVersionId }),
    ...(id && { id }),
    activityId,
    ruleName: rule.ruleName.trim(),
    matchType,
    matchValue: rule.matchValue.trim(),
    badgeType,
    templateId,
    priority: priorityOf(rule),
    status,
    ...windowOf(rule),
  }
}

// ---------- Which template somebody would get ----------

export type BadgeRuleMatchResult = ReturnType<typeof toBadgeRuleMatchResult>

export function toBadgeRuleMatchResult(row: Row) {
  const part = (name: string) => (row[name] ?? {}) as Row
  return {
    ...textsOf(row, 'matchedBy', 'badgeType'),
    ...textsOf(part('rule'), 'ruleName', 'priority'),
    templateName: textOf(part('template').name),
    versionNo: textOf(part('templateVersion').versionNo),
  }
}

const matches: Record<string, string> = { channel: '按报名通道命中', badgeType: '按证件类型命中' }
export const badgeRuleMatchLabel = (matchedBy: string) => matches[matchedBy] ?? '兜底默认模板'
