/*
 * Turns raw backend rows into records for the roster, the templates, the print batches and the PDF
 * jobs, and turns their codes into labels. The record types are inferred from the `to…` functions,
 * so a field changed there changes the type wherever it is used. Ids and texts become strings and
 * counts become numbers at that point, and the template and export helpers rely on it: they take
 * converted records, not rows. Nothing here keeps state or calls the backend.
 */
import { normalizeId } from '@/services/format/id.ts'
import {
  APPROVED,
  CANCELLED,
  PAID,
  REFUND_ASKED,
  REFUNDED,
  REJECTED,
  UNPAID,
  UNVERIFIED,
  jobStates,
  payStatusLabel,
  stateChoices,
  verifyStatusLabel,
  type Lamp,
} from '@/services/format/labels.ts'
import { percentOf } from '@/services/format/number.ts'
import { countOf, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Badge records, tidied where they arrive, and what their codes are called. Of texts, "" means none. */

const code = (value: unknown) => textOf(value).toLowerCase()

// ---------- Who gets a badge ----------

export const badgeTypeOptions = [
  { value: 'attendee', label: '参会代表' },
  { value: 'guest', label: '嘉宾' },
  { value: 'speaker', label: '讲者' },
  { value: 'staff', label: '工作人员' },
  { value: 'media', label: '媒体' },
  { value: 'vip', label: 'VIP' },
  { value: 'custom', label: '自定义' },
]
/**
 * Only exact lower-case codes match, after trimming; any other value, even "VIP", is called 参会代表.
 * A new type therefore needs an entry above, or it is shown as an ordinary attendee.
 */
export const badgeTypeLabel = (type: unknown) =>
  badgeTypeOptions.find(({ value }) => value === textOf(type))?.label ?? '参会代表'

export const applyOrderStatusOptions = [
  { value: '', label: '全部订单状态' },
  ...stateChoices(payStatusLabel, [PAID, UNPAID, CANCELLED, REFUND_ASKED, REFUNDED].map(String)),
]
/**
 * The values are texts, as the filter holds them, so the code is turned back into a number to find
 * its label.
 */
export const auditStatusOptions = [
  { value: '', label: '全部审核状态' },
  ...stateChoices(
    (status) => verifyStatusLabel(Number(status), 'badges'),
    [`${APPROVED}`, `${UNVERIFIED}`, `${REJECTED}`],
  ),
]

/** "" is any. */
export interface BadgeRosterFilters {
  keyword: string
  /**
   * Has no "": here "all" stands for any.
   */
  printStatus: 'unprinted' | 'printed' | 'all'
  applyActivityChannelConfigId: string
  badgeType: string
  status: string
  verifyStatus: string
}

/** One order, and how far its badge is. `id` is the order's. */
export type BadgeRosterEntry = ReturnType<typeof toBadgeRosterEntry>

export function toBadgeRosterEntry(row: Row) {
  const id = normalizeId(row.id)
  // The ids fall back in a chain: the QR value to the attendee, the attendee to the order. Order 7
  // without an attendee gets "7" for all three; with attendee 5 the latter two become "5". So
  // `activityUserId` isn't proof that an attendee exists.
  const activityUserId = normalizeId(row.activityUserId) || id
  const printCount = countOf(row.printCount)
  // `printed` also holds when only the count says so: a row with printCount "2" and no flag counts
  // as printed. A missing contact is replaced by the username.
  return {
    ...textsOf(
      row,
      'mobile',
      'unit',
      'orderSn',
      'applyActivityChannelConfigName',
      'badgeType',
      'badgeTypeName',
    ),
    ...textsOf(row, 'badgeNo', 'signNo', 'templateName', 'lastPrintTime'),
    id,
    activityUserId,
    qrCodeValue: normalizeId(row.qrCodeValue) || activityUserId,
    contact: textOf(row.contact) || textOf(row.username),
    templateId: normalizeId(row.templateId),
    printed: isOne(row.printed) || printCount > 0,
    printCount,
  }
}

// ---------- Templates ----------

export type BadgePrintTemplate = ReturnType<typeof toBadgeTemplate>

/**
 * Width and height fall back to the page size separately, so a row that lacks only the badge
 * height mixes the two.
 */
export const toBadgeTemplate = (row: Row) => ({
  ...textsOf(row, 'name', 'version', 'printSide', 'layoutMode'),
  id: normalizeId(row.id),
  isDefault: isOne(row.isDefault),
  /** "" for a draft: only published ones are printed, exported or named by rules */
  publishedVersion: textOf(row.publishedVersion),
  /** Millimetres */
  width: textOf(row.badgeWidth) || textOf(row.pageWidth),
  height: textOf(row.badgeHeight) || textOf(row.pageHeight),
})

/** Which layout a print on the spot is recorded under: the label itself has one of its own. */
export function templateToRecord(entry: BadgeRosterEntry, templates: readonly BadgePrintTemplate[]) {
  // Drafts drop out before the choice, so an entry that names a draft is recorded under another
  // template. The entry's own template comes first, then the default, then the first in the list:
  // an entry naming draft 1 goes to default 3, or to 2 if there is no default.
  const published = templates.filter(({ publishedVersion }) => publishedVersion)
  const template =
    published.find(({ id }) => id === entry.templateId) ??
    published.find(({ isDefault }) => isDefault) ??
    published[0]
  // No `templateId` is given here, since no published template stands behind the print; the name
  // alone is recorded.
  if (!template) return { templateName: entry.templateName || '蓝牙热敏胸卡' }
  return { templateId: template.id, templateName: template.name || '胸卡模板' }
}

export const badgeSideLabel = (side: string) => (code(side) === 'double' ? '双面' : '单面')

/**
 * Codes come as a bare number or as a word, so both spellings are keys; "" is read as a single
 * label. The keys must be lower case, because the lookup lowers the code first.
 */
const layouts: Record<string, string> = {
  '': '单张 (1联)',
  1: '单张 (1联)',
  single: '单张 (1联)',
  4: 'A4 四联',
  a4_4: 'A4 四联',
  6: 'A4 六联',
  a4_6: 'A4 六联',
  8: 'A4 多拼',
  a4_8: 'A4 多拼',
}
/**
 * An unlisted layout is shown as its lower-cased code, "2X3" as "2x3", rather than as nothing.
 */
export const badgeLayoutLabel = (layout: string) => layouts[code(layout)] ?? code(layout)

// ---------- What was printed ----------

const scopes: Record<string, string> = {
  '': '制证输出',
  selected: '已选人员',
  filtered: '筛选全量',
  unprinted: '未打印',
  printed: '已打印',
  reprint: '记录补打',
  single: '单人直打',
}
export const badgeScopeLabel = (scope: string) => scopes[code(scope)] ?? code(scope)

/**
 * The order of the checks decides mixed cases. Delivery is settled by the mode alone; then the
 * type "print" beats the mode "batch", so batch with print is 现场直打, and batch with an empty type
 * is a PDF export.
 */
export function badgeRecordModeLabel(printMode: string, printType: string): string {
  const [mode, type] = [code(printMode), code(printType)]
  if (mode === 'delivery') return '印刷交付'
  if (mode === 'onsite' || type === 'print') return '现场直打'
  return type === 'pdf' || mode === 'batch' ? 'PDF 批量导出' : '制证输出'
}

/**
 * One lamp for both spellings of the status, and for cancelled PDF jobs further down.
 */
const cancelled: Lamp = { label: '已取消', tone: 'slate' }
const outputStatuses: Record<string, Lamp> = {
  confirmed: { label: '已确认', tone: 'ok' },
  generated: jobStates.generated,
  cancelled,
  canceled: cancelled,
}
/**
 * Unknown and empty statuses read 待确认 as well, so this label can't tell whether a batch waits for
 * an answer; `pending` is set for "requested" alone.
 */
export const badgeRecordStatusLabel = (status: string): Lamp =>
  outputStatuses[code(status)] ?? { label: '待确认', tone: 'warn' }

/** A batch of badges that were printed or put out together. A list's rows have no items. */
export type BadgePrintRecord = ReturnType<typeof toBadgePrintRecord>

/**
 * `time` takes the latest step that is known: confirmed, else requested, else created. Without
 * items in the row, `items` should be read as not given, not as an empty batch.
 */
export const toBadgePrintRecord = (row: Row) => ({
  ...textsOf(row, 'templateName', 'printType', 'printScope', 'printMode', 'printSide', 'layoutMode'),
  ...textsOf(row, 'outputStatus', 'operatorName', 'reprintReason'),
  id: normalizeId(row.id),
  isReprint: isOne(row.isReprint),
  /** Staff have yet to say whether the paper came out */
  pending: code(row.outputStatus) === 'requested',
  totalCount: countOf(row.totalCount),
  time: textOf(row.confirmedOn) || textOf(row.requestedOn) || textOf(row.createOn),
  items: rowsOf(row.items).map(toBadgePrintItem),
})

/** One person's badge in a batch. */
export type BadgePrintItem = ReturnType<typeof toBadgePrintItem>

/**
 * A badge listed in a batch counts as printed at least once, so a count of 0 or none becomes 1.
 */
const toBadgePrintItem = (row: Row) => ({
  ...textsOf(row, 'contact', 'unit', 'mobile', 'badgeType', 'badgeNo', 'lastPrintTime', 'voidReason'),
  id: normalizeId(row.id),
  applyOrderId: normalizeId(row.applyOrderId),
  printCount: countOf(row.printCount) || 1,
  voided: isOne(row.voidStatus),
})

/** Whose badges of which batch are printed again, and why. */
export interface BadgeReprintContext {
  sourceRecordId: string
  reprintReason: string
  applyOrderIds: string[]
}

// ---------- PDF jobs ----------

type ExportState = 'queued' | 'running' | 'finished' | 'failed' | 'cancelled' | 'expired' | 'unknown'

/**
 * Gathers the backend's words and numbers into the few states that the rest works with. Keys are
 * lower case and trimmed, so " Queued " and the number 2 both match. A missing status means
 * queued; one that isn't listed becomes "unknown" in `toBadgePrintExport`.
 */
const exportStates: Record<string, ExportState> = {
  '': 'queued',
  pending: 'queued',
  queued: 'queued',
  processing: 'running',
  running: 'running',
  generated: 'finished',
  success: 'finished',
  completed: 'finished',
  2: 'finished',
  failed: 'failed',
  error: 'failed',
  3: 'failed',
  cancelled: 'cancelled',
  canceled: 'cancelled',
  expired: 'expired',
}

type BadgeExportAction = 'refresh' | 'cancel' | 'retry' | 'restart' | 'download'

/**
 * An unknown state looks queued but offers no action, since nobody can tell what the job would
 * accept. The actions of "failed" apply only once its retries are used up; before that
 * `badgeExportActions` answers instead.
 */
const exportTable: Record<ExportState, { lamp: Lamp; actions: BadgeExportAction[] }> = {
  queued: { lamp: jobStates.queued, actions: ['cancel', 'refresh'] },
  running: { lamp: jobStates.generating, actions: ['cancel', 'refresh'] },
  finished: { lamp: jobStates.generated, actions: ['download'] },
  failed: { lamp: { label: '生成失败', tone: 'danger' }, actions: ['restart'] },
  cancelled: { lamp: cancelled, actions: ['restart'] },
  expired: { lamp: jobStates.expired, actions: ['restart'] },
  unknown: { lamp: jobStates.queued, actions: [] },
}

/** A PDF that the backend makes in the background. */
export type BadgePrintExport = ReturnType<typeof toBadgePrintExport>

export const toBadgePrintExport = (row: Row) => ({
  ...textsOf(
    row,
    'templateName',
    'printSide',
    'layoutMode',
    'printScope',
    'errorMsg',
    'createOn',
    'finishedOn',
  ),
  id: normalizeId(row.id),
  state: exportStates[code(row.status)] ?? 'unknown',
  successCount: countOf(row.successCount),
  totalCount: countOf(row.totalCount),
  progress: countOf(row.progress),
  retryCount: countOf(row.retryCount),
  /** 0: as often as one likes */
  maxRetryCount: countOf(row.maxRetryCount),
})

export const badgeExportStatusLabel = ({ state }: BadgePrintExport) => exportTable[state].lamp

/**
 * A maximum of 0 sets no limit: 9 retries with maximum 0 may go on, 3 with maximum 3 may not.
 */
const canRetryBadgeExport = ({ state, retryCount, maxRetryCount }: BadgePrintExport) =>
  state === 'failed' && !(maxRetryCount > 0 && retryCount >= maxRetryCount)

/**
 * May hand out the table's own array, so callers must not change it.
 */
export const badgeExportActions = (job: BadgePrintExport): BadgeExportAction[] =>
  canRetryBadgeExport(job) ? ['retry'] : exportTable[job.state].actions

/** Percent */
export function badgeExportProgress({ state, progress, successCount, totalCount }: BadgePrintExport): number {
  if (state === 'finished') return 100
  // A reported progress is rounded and capped: 42.5 gives 43 and 130 gives 100. A failed job skips
  // it and shows what share was really made.
  if (state !== 'failed' && progress > 0) return Math.min(100, Math.round(progress))
  // Also serves jobs that report 0 so far: 5 of 20 gives 25.
  return percentOf(successCount, totalCount)
}
