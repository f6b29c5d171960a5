/*
 * Offers the choices for a PDF of many badges, fills in a starting form, and turns the form into a
 * request or an error to show. toBadgeExportForm picks the scope from ticks and filters and the
 * layout from the template. buildBadgeExportPayload then checks everything before it builds
 * anything, and names people either by ids or by the list's filters. A reprint takes the place of
 * the ticked people and of the chosen scope.
 */
import { firstProblem } from '@/services/format/words.ts'
import type { BadgePrintTemplate, BadgeReprintContext, BadgeRosterFilters } from './badgeModel.ts'

/** A PDF of many badges: what can be chosen for it, and the request that comes of it. */

export const badgeExportScopeOptions = [
  { value: 'selected', label: '已选人员', desc: '仅导出当前勾选的参会人' },
  { value: 'unprinted', label: '全部未打印', desc: '导出当前筛选条件下所有未打印人员' },
  { value: 'filtered', label: '当前筛选全量', desc: '导出当前筛选条件下全部人员（含已打印）' },
] as const

export const badgePrintSideOptions = [
  { value: 'front', label: '单面打印', desc: '仅输出胸卡正面' },
  { value: 'double', label: '双面打印', desc: '正反两面交替成页' },
] as const

export const badgeLayoutOptions = [
  { value: '1', label: '单张 (1联/连续纸)', desc: '按卡纸尺寸 1:1 逐张输出' },
  { value: '4', label: 'A4 四联 (4拼)', desc: 'A4 纸每页 4 张胸卡' },
  { value: '6', label: 'A4 六联 (6拼)', desc: 'A4 纸每页 6 张紧凑排版' },
] as const

export const badgePrintModeOptions = [
  { value: 'onsite', label: '现场打印' },
  { value: 'delivery', label: '印刷交付' },
] as const

/**
 * The union of the values in an option list, which needs its 'as const'. A new option thereby
 * becomes valid in the form as well.
 */
type Choice<Options extends readonly { value: string }[]> = Options[number]['value']

interface BadgeExportForm {
  printScope: Choice<typeof badgeExportScopeOptions>
  printSide: Choice<typeof badgePrintSideOptions>
  layoutMode: Choice<typeof badgeLayoutOptions>
  templateId: string
}

/** Kept from one export to the next */
export interface BadgeExportHabits {
  printMode: Choice<typeof badgePrintModeOptions>
  /** Everybody gets the template that the rules say */
  autoTemplate: boolean
}

/** Whose badges: those of the list as it was when the export began. */
export interface BadgeExportPeople {
  activityId: string
  selectedIds: string[]
  filters: BadgeRosterFilters
  /** Set: those of an earlier batch instead */
  reprint?: BadgeReprintContext
}

/**
 * Stored templates may use either spelling, the bare number or the one with a4_; the keys are
 * lower case, as normalizeBadgeLayoutMode lowers its input.
 */
const layouts: Record<string, BadgeExportForm['layoutMode']> = {
  4: '4',
  a4_4: '4',
  6: '6',
  a4_6: '6',
  8: '6', // no longer offered
  a4_8: '6',
}
export const normalizeBadgeLayoutMode = (layout = '') => layouts[layout.trim().toLowerCase()] ?? '1'

/** What an export begins with. */
export const toBadgeExportForm = (
  { selectedIds, filters }: BadgeExportPeople,
  template?: BadgePrintTemplate,
): BadgeExportForm => ({
  printScope: selectedIds.length
    ? 'selected'
    : filters.printStatus === 'unprinted'
      ? 'unprinted'
      : 'filtered',
  printSide: template?.printSide === 'double' ? 'double' : 'front',
  layoutMode: normalizeBadgeLayoutMode(template?.layoutMode),
  templateId: template?.id ?? '',
})

/** Only those that are set */
function queryOf({ printStatus, ...filters }: BadgeRosterFilters, scope: BadgeExportForm['printScope']) {
  // For the unprinted the scope replaces the list's own print filter; otherwise that filter holds,
  // with 'all' turned into no condition.
  const state = scope === 'unprinted' ? scope : printStatus
  const query = { ...filters, printStatus: state === 'all' ? '' : state }
  // Drops empty strings and undefined. The string '0' stays, so a status of '0' is still asked
  // for.
  return Object.fromEntries(Object.entries(query).filter(([, value]) => value))
}

/** Throws what has to be put right first. */
export function buildBadgeExportPayload(
  form: BadgeExportForm & BadgeExportHabits,
  { activityId, selectedIds, filters, reprint }: BadgeExportPeople,
  template?: BadgePrintTemplate,
) {
  const { printScope, autoTemplate } = form
  // An empty reprint list stays empty here, as ?? passes over only null and undefined. It is then
  // refused below instead of printing those who happen to be ticked.
  const ids = reprint?.applyOrderIds ?? selectedIds
  // Pairs of a condition and its message, the condition being truthy when something is wrong. A
  // template matters only while the rules don't choose one: an unpublished one is named in its
  // message, a missing one has its own.
  const problems: [unknown, string][] = [
    [
      !autoTemplate && template && !template.publishedVersion,
      `模板「${template?.name || '当前模板'}」尚未发布，请先在模板页发布`,
    ],
    [!activityId, '缺少会议 ID'],
    [reprint && !ids.length, '请至少选择 1 位补打人员'],
    [reprint && !reprint.reprintReason, '请填写补打原因（如：胸卡遗失补打）'],
    [printScope === 'selected' && !ids.length, '请先勾选要导出的参会人员'],
    [!autoTemplate && !template, '未开启规则自动匹配时，请选择一个已发布胸卡模板'],
  ]
  const problem = firstProblem(problems)
  if (problem) throw new Error(problem)

  // People known one by one go as a comma-separated list, like '7001,7002', and the filters are
  // then left out.
  const named = reprint || printScope === 'selected'
  // The form is spread first so that the later fields replace its own. With automatic choice
  // templateId becomes undefined even if the form holds one; otherwise the id comes from the
  // template that was checked above.
  return {
    ...form,
    activityId,
    printScope: reprint ? 'reprint' : printScope,
    query: { activityId, ...(named ? { ids: ids.join(',') } : queryOf(filters, printScope)) },
    templateId: autoTemplate ? undefined : template?.id,
    templateName: autoTemplate ? '按规则自动匹配' : template?.name || '胸卡模板',
    sourceRecordId: reprint?.sourceRecordId,
    reprintReason: reprint?.reprintReason,
  }
}
