/*
 * Holds the form from which a new hall is made and the rules that tie its fields together. The
 * setters change the form in place and adjust whatever depends on the field just set; assigning a
 * field directly skips that. From the form come an estimate of the seats and the request for the
 * server. The setters don't check numbers against sizeLimits, so callers must keep them in range.
 */
import { normalizeId } from '@/services/format/id.ts'
import { venueLayoutTemplates, type AssignmentMode } from '@/services/tables/seats.ts'

type LayoutType = (typeof venueLayoutTemplates)[number]['type']
type BanquetStyle = 'FULL' | 'CABARET'
type SectionSplitMode = 'SINGLE' | 'LEFT_RIGHT' | 'LEFT_CENTER_RIGHT'

/** What a new hall is made from. The server places the seats. */
export const newVenueForm = () => ({
  name: '开幕式主会场',
  /** "": none */
  placeId: '',
  layoutType: 'THEATER' as LayoutType,
  numberingRule: 'CENTER_OUT_ODD_EVEN' as 'CENTER_OUT_ODD_EVEN' | 'LEFT_TO_RIGHT' | 'SNAKE',
  assignmentMode: 'EXACT_SEAT' as AssignmentMode,
  exactSeatForVip: true,
  // Rows
  sectionSplitMode: 'SINGLE' as SectionSplitMode,
  rows: 10,
  cols: 16,
  vipRows: 2,
  useCustomVipCols: false,
  vipCols: 8,
  vipHasDesk: false,
  enableCrossAisle: false,
  tierStep: 0.12,
  includeStageSeats: false,
  stageSeatCount: 7,
  // Round tables
  banquetStyle: 'FULL' as BanquetStyle,
  tableCount: 12,
  seatsPerTable: 10,
  tablesPerRow: 4,
  vipTableCount: 2,
  // Desks in a U
  leftWingSeats: 8,
  rightWingSeats: 8,
  bottomSeats: 6,
  closedTop: false,
})
export type VenueWizardForm = ReturnType<typeof newVenueForm>

// ---------- Sizes ----------

/** The least and the most of each number. */
export const sizeLimits = {
  // Limits are functions because some depend on other fields: a hall of 10 rows takes 0 to 10 VIP
  // rows.
  rows: () => [1, 55],
  cols: () => [2, 48],
  vipRows: ({ rows }) => [0, rows],
  vipCols: ({ cols }) => [2, Math.max(cols, 24)],
  stageSeatCount: () => [1, 15],
  tableCount: () => [1, 60],
  seatsPerTable: ({ banquetStyle }) => (banquetStyle === 'FULL' ? [4, 16] : [3, 10]),
  tablesPerRow: () => [1, 8],
  vipTableCount: ({ tableCount }) => [0, tableCount],
  leftWingSeats: () => [2, 20],
  rightWingSeats: () => [2, 20],
  bottomSeats: () => [2, 16],
} satisfies Record<string, (form: VenueWizardForm) => [least: number, most: number]>
/**
 * `satisfies` keeps the exact keys, so this is a union of the names and not just string.
 */
export type SizeName = keyof typeof sizeLimits

/** A large hall is divided, and can be left through its middle. */
export function setSize(form: VenueWizardForm, name: SizeName, value: number) {
  // Assigned first, since the adjustments below read the new value.
  form[name] = value
  form.vipTableCount = Math.min(form.vipTableCount, form.tableCount)
  if (name !== 'rows' && name !== 'cols') return
  form.vipRows = Math.min(form.vipRows, form.rows)
  // Acts on SINGLE alone, so a hall already split in two stays that way. Going back below 20
  // columns doesn't undo the split.
  if (form.cols >= 20 && form.sectionSplitMode === 'SINGLE') form.sectionSplitMode = 'LEFT_CENTER_RIGHT'
  // Set anew at each change of rows or columns, so it replaces a choice made by hand.
  form.enableCrossAisle = form.rows >= 22
}

/**
 * The seats in the labels are rows times columns, as in 16 × 24 = 384. Narrower VIP rows or stage
 * seats make the estimate differ.
 */
export const scalePresets = [
  { label: '常规 (160座)', rows: 10, cols: 16, sectionSplitMode: 'SINGLE' },
  { label: '中型 (384座·三区)', rows: 16, cols: 24, sectionSplitMode: 'LEFT_CENTER_RIGHT' },
  { label: '千人大会 (936座)', rows: 26, cols: 36, sectionSplitMode: 'LEFT_CENTER_RIGHT' },
  { label: '大型峰会 (1512座)', rows: 36, cols: 42, sectionSplitMode: 'LEFT_CENTER_RIGHT' },
] as const

export function takePreset(form: VenueWizardForm, index: number) {
  // The index must lie within the list; any other throws here.
  const { rows, cols, sectionSplitMode } = scalePresets[index]!
  Object.assign(form, { rows, cols, sectionSplitMode, vipRows: 2, enableCrossAisle: rows >= 22 })
}

// ---------- Choices that bring others along ----------

const banquetNames = { FULL: '答谢晚宴圆桌厅', CABARET: '月牙圆桌讨论厅' }

export function chooseLayout(form: VenueWizardForm, layoutType: LayoutType) {
  form.layoutType = layoutType
  // TABLE_FREE is kept for round tables alone; the other granularities survive a change of layout.
  if (layoutType !== 'BANQUET' && form.assignmentMode === 'TABLE_FREE') form.assignmentMode = 'EXACT_SEAT'
  // Going back to a theatre doesn't restore the earlier step.
  if (layoutType === 'CLASSROOM') form.tierStep = 0
  // Replaces a name typed by the user too, unlike chooseBanquetStyle.
  form.name =
    layoutType === 'BANQUET'
      ? banquetNames[form.banquetStyle]
      : venueLayoutTemplates.find(({ type }) => type === layoutType)!.defaultName
}

export function chooseBanquetStyle(form: VenueWizardForm, style: BanquetStyle) {
  // Must run before banquetStyle changes, because it compares with the old style's default name. A
  // name of the user's own doesn't match and stays.
  if (form.name === banquetNames[form.banquetStyle]) form.name = banquetNames[style]
  form.banquetStyle = style
  // Exactly 8 seats suit both styles and are left alone; 10 become 6 here, and 6 become 10 on the
  // way back.
  if (style === 'CABARET' && form.seatsPerTable > 8) form.seatsPerTable = 6
  if (style === 'FULL' && form.seatsPerTable < 8) form.seatsPerTable = 10
}

/** Fewer seats in the VIP rows, each with more room. */
export function setWideVipRows(form: VenueWizardForm, on: boolean) {
  form.useCustomVipCols = on
  // Steps in when the VIP rows wouldn't be narrower than the rest. Half the width is taken, held
  // between 4 and 8: 16 columns give 8, and 6 give 4.
  if (on && form.vipCols >= form.cols) form.vipCols = Math.max(4, Math.min(8, Math.floor(form.cols / 2)))
  // Switching on brings desks in a theatre only; switching off removes them in every layout.
  if (!on || form.layoutType === 'THEATER') form.vipHasDesk = on
}

// ---------- What it comes to ----------

const hasRows = ({ layoutType }: VenueWizardForm) => layoutType === 'THEATER' || layoutType === 'CLASSROOM'

export function estimateTemplateSeatCount(form: VenueWizardForm): number {
  if (form.layoutType === 'BANQUET') return form.tableCount * form.seatsPerTable
  if (form.layoutType === 'USHAPE')
    return form.leftWingSeats + form.rightWingSeats + form.bottomSeats * (form.closedTop ? 2 : 1)
  const { rows, cols, vipRows, vipCols, useCustomVipCols, includeStageSeats, stageSeatCount } = form
  const vips = vipRows * (useCustomVipCols ? vipCols : cols)
  // Relies on vipRows being no more than rows, or this part would turn negative.
  return vips + (rows - vipRows) * cols + (includeStageSeats ? stageSeatCount : 0)
}

/** Near the middle, behind the VIPs; none where the rows behind it would be too few. */
function crossAisleAfterRows(form: VenueWizardForm): number[] | null {
  // Null says that the layout has no rows at all; an empty list says that it has rows but no
  // aisle.
  if (!hasRows(form)) return null
  const row = Math.max(form.vipRows + 4, Math.round(form.rows * 0.45))
  // At least two rows must remain behind the aisle.
  return form.enableCrossAisle && row < form.rows - 1 ? [row] : []
}

export function buildVenueTemplateRequest(form: VenueWizardForm, activityId: string) {
  // Both switches stay out of the request: vipCols and crossAisleAfterRows carry what they decide.
  const { useCustomVipCols, enableCrossAisle: _, ...request } = form
  return {
    ...request,
    name: form.name.trim(),
    activityId: normalizeId(activityId),
    placeId: form.placeId || null,
    vipCols: useCustomVipCols && form.vipRows ? form.vipCols : null,
    vipHasDesk: form.layoutType === 'THEATER' && form.vipRows > 0 && form.vipHasDesk,
    crossAisleAfterRows: crossAisleAfterRows(form),
  }
}
