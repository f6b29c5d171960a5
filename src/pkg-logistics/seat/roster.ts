/*
 * Carries an imported seat roster from the server's first reading of it to the request that
 * commits it. Rows are read into a preview that keeps each raw row beside the shown fields, and
 * counted; a suggested hall is read into a form whose sizes are kept within limits. Before the
 * commit the roster can be checked for the first fault, then preview, form and options are joined
 * into one request. One test of validity serves the counts, the check and the request, so the
 * numbers shown agree with the rows sent.
 */
import type { Lamp } from '@/services/format/labels.ts'
import { clamp } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

// ---------- What the server has read ----------

export interface RosterPreviewRow {
  /** Of our own: line numbers may repeat */
  key: string
  /** As it came; what the console doesn't show goes back with it */
  sent: Row
  rowIndex: number
  contact: string
  mobile: string
  unit: string
  duties: string
  seatText: string
  status: string
  parsedLabel: string
  message: string
  isNew: boolean
}

/**
 * A missing, zero or unreadable `rowIndex` falls back to the position counted from 1, so the
 * fourth row becomes 4. `job` wins over `duties` where both have text. Without a `userMatch` the
 * person counts as new, and without a status the row is queued.
 */
function toPreviewRow(sent: Row, index: number): RosterPreviewRow {
  return {
    key: String(index),
    sent,
    rowIndex: Number(sent.rowIndex) || index + 1,
    ...textsOf(sent, 'contact', 'mobile', 'unit', 'seatText', 'parsedLabel', 'message'),
    duties: textOf(sent.job) || textOf(sent.duties),
    status: textOf(sent.status).toUpperCase() || 'AUTO_QUEUE',
    isNew: textOf(sent.userMatch).toUpperCase() !== 'EXISTING_USER',
  }
}
export const toPreviewRows = (sent: unknown) => rowsOf(sent).map(toPreviewRow)

/**
 * AUTO_QUEUE has no entry here: it gets the slate lamp of `rosterState`, as does a status that
 * isn't known.
 */
const states: Record<string, Lamp> = {
  EXACT_MATCH: { label: '精确命中', tone: 'ok' },
  GROUP_MATCH: { label: '分区/桌命中', tone: 'info' },
  CONFLICT: { label: '座位冲突', tone: 'warn' },
  INVALID: { label: '无效行', tone: 'danger' },
}
export const rosterState = ({ status }: Pick<RosterPreviewRow, 'status'>): Lamp =>
  states[status] ?? { label: '待自动落座', tone: 'slate' }

export const isIssue = ({ status }: RosterPreviewRow) => ['CONFLICT', 'INVALID'].includes(status)
/**
 * A conflict is an issue and still valid, so it is sent with the rest. A row without a contact is
 * invalid whatever its status, though `isIssue` doesn't point it out.
 */
const isValid = ({ status, contact }: RosterPreviewRow) => status !== 'INVALID' && contact !== ''

/**
 * Matched, conflicts and queued add up to valid, and so do added and reused. With five rows, one
 * matched, one in conflict, one queued, one INVALID and one without a name, valid is 3, invalid 2
 * and queued 3 - 1 - 1 = 1.
 */
export function summarizeRoster(rows: readonly RosterPreviewRow[]) {
  const valid = rows.filter(isValid)
  const count = (...wanted: string[]) => valid.filter(({ status }) => wanted.includes(status)).length
  const [matched, conflicts] = [count('EXACT_MATCH', 'GROUP_MATCH'), count('CONFLICT')]
  const added = valid.filter(({ isNew }) => isNew).length
  return {
    valid: valid.length,
    invalid: rows.length - valid.length,
    matched,
    conflicts,
    queued: valid.length - matched - conflicts,
    added,
    reused: valid.length - added,
  }
}

// ---------- The hall that is made for it ----------

export const autoVenueLayoutOptions = [
  { value: 'THEATER', label: '剧院式' },
  { value: 'CLASSROOM', label: '课桌式' },
  { value: 'BANQUET', label: '圆桌宴会' },
] as const

/**
 * Both ends are allowed values. A `least` of 0 has a meaning of its own in `toAutoVenueForm`:
 * there, none is a real answer.
 */
export const autoVenueLimits = {
  rows: { least: 2, most: 65 },
  cols: { least: 4, most: 40 },
  vipRows: { least: 0, most: 10 },
  tableCount: { least: 1, most: 120 },
  seatsPerTable: { least: 4, most: 16 },
}
const usual = { rows: 10, cols: 16, vipRows: 2, tableCount: 10, seatsPerTable: 10 }

/** As the server suggests it, within what a hall may be */
export function toAutoVenueForm(sent: Row = {}) {
  // A size of 0 is taken as not given, except where `least` is 0. For `rows` the 0 gives way to
  // the usual 10; for `vipRows`, `least && …` is itself 0, so none stays none. What remains is cut
  // to a whole number and then clamped: 400 columns become 40, and 3 seats at a table become 4.
  const size = (name: keyof typeof usual) => {
    const { least, most } = autoVenueLimits[name]
    const wanted = countOf(sent[name], usual[name]) || (least && usual[name]) // only VIP rows may be none
    return clamp(Math.trunc(wanted), least, most)
  }
  // Upper case first, so "banquet" is found too; a layout that isn't in the list becomes THEATER.
  const layoutType = textOf(sent.layoutType).toUpperCase()
  return {
    name: textOf(sent.name) || '主会场排座厅',
    layoutType: autoVenueLayoutOptions.find(({ value }) => value === layoutType)?.value ?? 'THEATER',
    rows: size('rows'),
    cols: size('cols'),
    vipRows: size('vipRows'),
    tableCount: size('tableCount'),
    seatsPerTable: size('seatsPerTable'),
  }
}
export type AutoVenueForm = ReturnType<typeof toAutoVenueForm>

/** Only what its layout has is written over the suggestion. */
function toSuggestedVenue(activityId: string, sent: Row, form: AutoVenueForm) {
  // The form's values are spread after `sent` and win over it, while keys the form doesn't know,
  // such as `numberingRule`, pass through. For a banquet, rows and columns therefore stay as the
  // server suggested them.
  const { layoutType, rows, cols, vipRows, tableCount, seatsPerTable } = form
  // The form clamps each size by itself, so 2 rows with 10 VIP rows can get this far; the smaller
  // of the two is sent, here 2.
  const size =
    layoutType === 'BANQUET'
      ? { tableCount, seatsPerTable }
      : { rows, cols, vipRows: Math.min(vipRows, rows) }
  return { ...sent, activityId, name: form.name.trim(), layoutType, ...size }
}

// ---------- Taking it in ----------

export const unmatchedSeatStrategies = [
  { value: 'AUTO_ASSIGN', label: '按单位自动连坐分配' },
  { value: 'POOL_ONLY', label: '仅入待排人员池' },
] as const
export const duplicateSeatStrategies = [
  { value: 'SKIP_CONFLICT', label: '跳过冲突保留原座' },
  { value: 'OVERWRITE_UNLOCKED', label: '覆盖未锁定座位' },
] as const

export interface RosterImportOptions {
  /** Counts only without a hall to go to */
  autoCreateVenue: boolean
  createImportOrder: boolean
  /**
   * Taken from the lists above, so a strategy added there is allowed here as well.
   */
  unmatchedSeatStrategy: (typeof unmatchedSeatStrategies)[number]['value']
  duplicateSeatStrategy: (typeof duplicateSeatStrategies)[number]['value']
  autoPublishVenue: boolean
}

export const newRosterOptions = (): RosterImportOptions => ({
  autoCreateVenue: true,
  createImportOrder: true,
  unmatchedSeatStrategy: 'AUTO_ASSIGN',
  duplicateSeatStrategy: 'SKIP_CONFLICT',
  autoPublishVenue: false,
})

export interface RosterImport {
  activityId: string
  /** "" for a new one */
  venueId: string
  /**
   * All preview rows, the invalid ones too: they are dropped only when the request is built.
   */
  rows: readonly RosterPreviewRow[]
  /**
   * The raw suggestion is kept beside the form made from it, since the form holds only some of its
   * keys.
   */
  suggested: Row
  venue: AutoVenueForm
  options: RosterImportOptions
}

/** The first thing that has to be put right */
export function rosterFault({ venueId, rows, venue, options }: RosterImport): string {
  // The order matters: without valid rows nothing else is worth fixing, and once a hall is chosen,
  // neither the switch nor the name of a new one plays a part.
  if (!rows.some(isValid)) return '没有可导入的有效名单行'
  if (venueId) return ''
  if (!options.autoCreateVenue) return '当前未选择排座厅，请开启「按名单自动创建排座厅」或先新建排座厅'
  return venue.name.trim() ? '' : '请填写自动创建排座厅的名称'
}

/**
 * Texts are taken from the raw row, not from the preview, which has merged `job` into `duties` and
 * has no `office` or `groupTag`. `autoCreateVenue` must come after the spread options to override
 * them: with a hall chosen it is false, whatever the switch says.
 */
export function buildRosterCommitRequest(roster: RosterImport) {
  const { activityId, venueId, rows, suggested, venue, options } = roster
  return {
    activityId,
    venueId: venueId || null,
    ...options,
    autoCreateVenue: !venueId && options.autoCreateVenue,
    suggestedVenue: venueId ? null : toSuggestedVenue(activityId, suggested, venue),
    rows: rows.filter(isValid).map(({ rowIndex, sent }) => ({
      rowIndex,
      ...textsOf(sent, 'contact', 'mobile', 'unit', 'office', 'job', 'duties', 'groupTag', 'seatText'),
      locked: Boolean(sent.locked),
      hideFromNeighbors: Boolean(sent.hideFromNeighbors),
    })),
  }
}

export function toCommitResult(sent: Row) {
  // `as const` keeps the names literal, so the cast below can give back the keys that
  // `Object.fromEntries` loses.
  const counts = [
    'createdUsers',
    'reusedUsers',
    'createdOrders',
    'totalAssigned',
    'skippedConflicts',
  ] as const
  return {
    ...textsOf(sent, 'msg', 'venueId', 'venueName'),
    venueCreated: Boolean(sent.venueCreated),
    ...(Object.fromEntries(counts.map((name) => [name, countOf(sent[name])])) as Record<
      (typeof counts)[number],
      number
    >),
    skipped: rowsOf(sent.skippedDetails).map((row, n) => ({
      key: n,
      ...textsOf(row, 'rowIndex', 'contact', 'seatText', 'reason'),
    })),
  }
}

/**
 * Cells are joined by tabs and rows by line breaks, headings first. The rows show what may be left
 * empty (mobile, seat) and that two people can share a name.
 */
export const sampleSeatRoster = [
  ['姓名', '手机号', '单位/医院', '职务', '身份', '座位号', '是否锁定'],
  ['郑守拙', '13911110001', '云杉市第一人民医院', '院长', 'VIP', 'VIP区 1排01座', '是'],
  ['冯静姝', '', '临江医科大学附属医院', '主任', 'VIP', 'VIP区 1排02座', '是'],
  ['高远', '13911110003', '青禾县人民医院', '主治医师', '正式代表', '2排01座', '否'],
  ['高远', '13911110004', '云杉市中医院', '主治医师', '正式代表', '2排02座', '否'],
  ['谭雅', '', '松岭区社区卫生服务中心', '护士长', '正式代表', '', '否'],
]
  .map((cells) => cells.join('\t'))
  .join('\n')
