/*
 * Prepares what a hall's run is shown with after the event: summary figures, lecture rows, log
 * rows and the consent table. Server rows go through `toStageReviewSummary`,
 * `normalizeReviewSchedule` and `normalizeStageAuditLog`, which settle fallbacks and labels once,
 * so that filters and views work on finished records. The time helpers at the top are shared by
 * them and by the texts about a hall's console. These functions keep no state, and missing fields
 * end in a dash, an empty text or a default label.
 */
import { figure } from '@/components/kit/tone.ts'
import { toCsv } from '@/services/format/csv.ts'
import { formatClock, formatDateTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { limits, limitsOf, type StageConsentRecord } from '../experts/consents.ts'
import type { LiveWallHall } from './liveWall.ts'

/** How a hall's run went: its figures, its lectures, and the log of its console. */

const whole = (value: unknown) => Math.floor(countOf(value))

// ---------- Lengths of time ----------

/** "40秒", "1分30秒", "2分" */
export function formatSecondsLabel(seconds: number): string {
  // Fractions are cut before the split, so 40.9 gives "40秒"; 90 gives 1 and 30, "1分30秒".
  const [minutes, rest] = [Math.floor(whole(seconds) / 60), whole(seconds) % 60]
  if (!minutes) return `${rest}秒`
  return rest ? `${minutes}分${rest}秒` : `${minutes}分`
}

/** "2小时5分", "45分钟", "30秒"; "0分钟" for none */
export function formatHoursMinutes(seconds: number): string {
  const all = whole(seconds)
  // 7500 splits into 2 hours and 300 s, hence 5 minutes. Seconds are dropped from a full minute
  // on: 2759 still reads "45分钟".
  const [hours, minutes] = [Math.floor(all / 3600), Math.floor((all % 3600) / 60)]
  if (hours) return `${hours}小时${minutes}分`
  // `!all` sends 0 to the minutes; without it, nothing at all would read "0秒". 30 has no minutes
  // but isn't 0, so it stays in seconds.
  return minutes || !all ? `${minutes}分钟` : `${all}秒`
}

/** "09:30:15" out of a time or a text that holds one; "-" for none */
export function formatClockTime(value: unknown): string {
  // A number that makes no valid date goes on as text, so the formatter isn't handed an invalid
  // time.
  if (typeof value === 'number' && !Number.isNaN(new Date(value).getTime())) return formatClock(value)
  const text = textOf(value)
  // Takes the first two-digit pair around a colon, which skips the date in "2026-03-05 09:30:15".
  // Missing seconds become ":00". Text without a match is returned unchanged.
  const [, minutes, seconds = ':00'] = /(\d{2}:\d{2})(:\d{2})?/.exec(text) ?? []
  return minutes ? minutes + seconds : text || '-'
}

// ---------- Figures ----------

export type StageReviewSummary = ReturnType<typeof toStageReviewSummary>

/**
 * Some figures go by several names; the first that isn't null or undefined wins, even when it is
 * 0.
 */
export const toStageReviewSummary = (row: Row) => ({
  totalSchedules: countOf(row.totalSchedules ?? row.scheduleCount),
  doneCount: countOf(row.doneCount ?? row.completedSchedules ?? row.finishedCount),
  skippedCount: countOf(row.skippedCount),
  overtimeCount: countOf(row.overtimeCount),
  totalOvertimeSec: countOf(row.totalOvertimeSec),
  totalActualSec: countOf(row.totalActualSec),
  pdfFallbackCount: countOf(row.pdfFallbackCount),
  /** Absent: as many as there are records */
  consentCount: toNumberOr(row.consentCount, undefined),
  uptimeSec: countOf(row.uptimeSec),
  lastSyncTime: textOf(row.lastSyncTime),
  totalOperationLogs: countOf(row.totalOperationLogs),
  alertCount: countOf(row.alertCount),
  warnCount: countOf(row.warnCount),
})

type Consents = readonly StageConsentRecord[]

/** Whoever named no hall has said it for all of them. */
export const consentsOfHall = (consents: Consents, hall: string) =>
  consents.filter(({ placeId }) => !placeId || placeId === hall)

/** Without the consents there are dashes: that nobody knows doesn't mean that nobody forbids anything. */
export function consentFigures({ consentCount }: StageReviewSummary, consents?: Consents) {
  // Without a list the count is undefined, not 0, and `figure` gets to show that as unknown.
  const count = (is: (consent: StageConsentRecord) => boolean) => figure(consents?.filter(is).length)
  const signed = (how: string) => count(({ signature }) => signature === how)
  // One entry for each limit; its `flag` names the field of the consent that is counted.
  const forbidden = limits.map(({ flag, label }) => `${label} ${count((consent) => consent[flag])}`)
  // The server's count goes before the length of the list, and a 0 from it stands. The tone stays
  // undefined while the list is unknown; an empty list is good, a single limit makes it bad.
  return {
    signed: `${figure(consentCount ?? consents?.length)} 份（手写 ${signed('handwritten')} · 电子 ${signed('electronic')}）`,
    forbidden: joined(...forbidden),
    tone: consents && (consents.some((consent) => limitsOf(consent).length) ? 'bad' : 'good'),
  }
}

/**
 * Lag has no wording of its own here: a healthy pair at 3500 ms reads "双机健康 · 3500ms". The label
 * is reached with a standby that is online but unhealthy, where `standbyOf` has filled it.
 */
export function standbyText(hall: LiveWallHall): string {
  const { standbyOnline, standbyHealthy, standbyIssueLabel, standbyLagMs, online } = hall
  if (!standbyOnline) return online ? '热备离线（单机）' : '热备未在线'
  return standbyHealthy ? `双机健康 · ${standbyLagMs}ms` : standbyIssueLabel
}

/** How long the console has been there, and when it was last heard */
export function uptimeFacts(hall: LiveWallHall, summary: StageReviewSummary): string[] {
  // An uptime of 0 counts as unreported and gives way to the summary's. For the time it is the
  // other way round: the summary's sync goes before the hall's heartbeat.
  const seconds = hall.uptimeSec || summary.uptimeSec
  const time = summary.lastSyncTime || hall.lastHeartbeatTime
  const synced = time && formatDateTime(time)
  // With an uptime the time is an extra line without a caption; alone it gets one. If both are
  // missing, a single line says whether the hall is online, so the list isn't empty.
  if (seconds) return [`连续在线 ${formatHoursMinutes(seconds)}`, ...(synced ? [synced] : [])]
  if (synced) return [`最后同步 ${synced}`]
  return [hall.online ? '主控心跳正常' : '暂无上线同步记录']
}

// ---------- Lectures ----------

const kinds: Record<string, Lamp> = {
  host: { label: '串场', tone: 'ok' },
  discussion: { label: '讨论', tone: 'warn' },
  summary: { label: '总结', tone: 'slate' },
}
/**
 * PENDING is left out on purpose of the lookup: it and any unknown status get the default 待播 in
 * `normalizeReviewSchedule`.
 */
const statuses: Record<string, Lamp> = {
  DONE: { label: '已播', tone: 'ok' },
  SKIPPED: { label: '已跳过', tone: 'slate' },
  LIVE: { label: '放映中', tone: 'danger' },
  DISCUSSING: { label: '讨论中', tone: 'warn' },
  STANDBY: { label: '预备', tone: 'info' },
}

/** Planned against actual seconds. Up to half a minute early is on time. */
function durationDelta(planned: number, actual: number, overtime: number, status: string): Lamp {
  // Reported overtime goes before the difference. Otherwise actual minus planned, negative when
  // early, or 0 without a plan.
  const late = overtime || (planned && actual - planned)
  // Has to come first: a lecture that hasn't run, with 1200 s planned, would otherwise be 1200 s
  // early and read "提前 20分".
  if (!overtime && !actual && ['PENDING', 'STANDBY', 'SKIPPED'].includes(status))
    return { label: status === 'SKIPPED' ? '已跳过' : '未执行', tone: 'slate' }
  // Stands before the test for running lectures, so one that is on air and already over its time
  // shows as late.
  if (late > 0) return { label: `超时 +${formatSecondsLabel(late)}`, tone: 'danger' }
  if (['LIVE', 'DISCUSSING'].includes(status)) return { label: '进行中', tone: 'info' } // not early: it goes on
  if (!planned) return actual ? { label: '正常执行', tone: 'ok' } : { label: '未执行', tone: 'slate' }
  // 1160 of 1200 gives -40 and reads "提前 40秒"; exactly -30 is still on time.
  return late < -30
    ? { label: `提前 ${formatSecondsLabel(-late)}`, tone: 'info' }
    : { label: '按时完成', tone: 'ok' }
}

export type ReviewScheduleRow = ReturnType<typeof normalizeReviewSchedule>

export function normalizeReviewSchedule(row: Row) {
  // A missing status becomes PENDING, which `durationDelta` needs to tell a lecture that hasn't
  // run.
  const status = textOf(row.finalStatus).toUpperCase() || 'PENDING'
  const [planned, actual, overtimeSec] = [
    whole(row.plannedDurationSec),
    whole(row.actualDurationSec),
    whole(row.overtimeSec),
  ]
  const [start, end] = [formatClockTime(row.actualStartTime), formatClockTime(row.actualEndTime)]
  // undefined marks a version that can't be read and leaves the label empty, while 0 still gives
  // "v0".
  const version = toNumberOr(row.coursewareVersion, undefined)
  // The id takes the first of three keys that isn't empty; the list of lectures is keyed by it.
  // The range says "not started" just when both ends are missing, so a lecture with a start and no
  // end shows "09:30:15 ~ -".
  return {
    ...textsOf(row, 'topicName', 'coursewareName', 'operatorName'),
    id: normalizeId(row.id) || normalizeId(row.scheduleId) || normalizeId(row.scheduleKey),
    title: textOf(row.title) || '未命名讲题',
    speakerNames: textOf(row.speakerNames) || '-',
    kind: kinds[textOf(row.itemKind).toLowerCase()] ?? { label: '授课', tone: 'info' as const },
    status: statuses[status] ?? { label: '待播', tone: 'slate' as const },
    /** Inserted on site */
    isLocalAdded: isOne(row.isLocalAdded),
    usedPdfFallback: isOne(row.usedPdfFallback),
    overtimeSec,
    duration: durationDelta(planned, actual, overtimeSec, status),
    plannedLabel: formatSecondsLabel(planned),
    actualLabel: formatSecondsLabel(actual),
    /** In how many pieces it was shown */
    segmentCount: whole(row.segmentCount),
    coursewareVersionLabel: version === undefined ? '' : `v${version}`,
    actualRangeLabel: start === '-' && end === '-' ? '尚未开始放映' : `${start} ~ ${end}`,
    maxSlideReached: whole(row.maxSlideReached),
    totalSlides: whole(row.totalSlides),
  }
}

type LectureFilter = 'all' | 'overtime' | 'pdf' | 'localAdded'

/**
 * The predicates read the normalized row, where flags are booleans and overtime is a whole number,
 * so raw server rows don't fit here.
 */
export const lectureFilters: {
  value: LectureFilter
  label: string
  fits: (row: ReviewScheduleRow) => boolean
}[] = [
  { value: 'all', label: '全部', fits: () => true },
  { value: 'overtime', label: '超时', fits: ({ overtimeSec }) => overtimeSec > 0 },
  { value: 'pdf', label: 'PDF兜底', fits: ({ usedPdfFallback }) => usedPdfFallback },
  { value: 'localAdded', label: '现场加插', fits: ({ isLocalAdded }) => isLocalAdded },
]

// ---------- The console's log ----------

const levels: Record<string, Lamp> = {
  ALERT: { label: '告警', tone: 'danger' },
  WARN: { label: '警告', tone: 'warn' },
}
/**
 * INFO has no entry in `levels`; a row of that level gets 普通 by default, which matches the label
 * here.
 */
export const stageLogLevelOptions = [
  { value: '', label: '全部级别' },
  { value: 'ALERT', label: '异常告警' },
  { value: 'WARN', label: '警告' },
  { value: 'INFO', label: '普通' },
]

/**
 * Serves twice, as the choices of the filter and as the names that log rows show, so a new
 * category needs to be entered just here.
 */
export const stageLogCategoryOptions = [
  { value: '', label: '全部分类' },
  { value: 'STAGE', label: '上屏切换' },
  { value: 'PPT', label: '课件/翻页' },
  { value: 'TIMER', label: '计时控制' },
  { value: 'ASSET', label: '素材复用' },
  { value: 'SYNC', label: '日程同步' },
  { value: 'DEVICE', label: '设备/屏幕' },
  { value: 'AUTH', label: '授权安全' },
]
function stageLogCategoryLabel(value: unknown): string {
  const code = textOf(value).toUpperCase()
  // Without this an empty code would match the first option, and the row would be named "全部分类".
  if (!code) return '其他'
  return stageLogCategoryOptions.find((option) => option.value === code)?.label ?? code
}

const sources: Record<string, string> = {
  '': '导播',
  operator: '导播',
  clicker: '翻页笔',
  lectern: '讲台屏',
  chair: '主持屏',
  system: '系统',
}
function stageLogSourceLabel(value: unknown): string {
  const code = textOf(value).toLowerCase()
  // An entry without a source counts as the director's. An unknown source shows as its code in
  // lower case.
  return sources[code] ?? code
}

export type StageAuditLogRow = ReturnType<typeof normalizeStageAuditLog>

export function normalizeStageAuditLog(row: Row) {
  const { eventTime, action, scheduleTitle, summary } = textsOf(
    row,
    'eventTime',
    'action',
    'scheduleTitle',
    'summary',
  )
  // Entries without either id are keyed by time and text, so two with the same time and wording
  // share a key. The action stands for a missing summary in the key and on screen.
  return {
    id: normalizeId(row.id) || normalizeId(row.clientEventId) || `${eventTime} ${summary || action}`,
    eventTime,
    scheduleTitle,
    summary: summary || action || '-',
    level: levels[textOf(row.level).toUpperCase()] ?? { label: '普通', tone: 'slate' as const },
    categoryLabel: stageLogCategoryLabel(row.category),
    sourceLabel: stageLogSourceLabel(row.source),
  }
}

// ---------- What speakers allow, as a table ----------

const allowed = (is: boolean) => (is ? '允许' : '禁止')

/**
 * The order of the pairs is the order of the columns. Stage showing is a constant yes. Live and
 * replay are stored as bans and turned round here, while sharing slides is stored as a permission.
 * A lecture without a title but with id 7 reads "讲题 #7"; with neither, the cell stays empty.
 */
export const buildConsentCsv = (consents: Consents) =>
  toCsv(
    [
      ['专家姓名', ({ guestName }) => guestName],
      ['手机号', ({ guestMobile }) => guestMobile],
      ['关联讲题', ({ scheduleTitle, scheduleId }) => scheduleTitle || (scheduleId && `讲题 #${scheduleId}`)],
      ['现场放映', () => allowed(true)],
      ['网络直播', ({ noLive }) => allowed(!noLive)],
      ['录播回放', ({ noRecord }) => allowed(!noRecord)],
      ['分享课件PDF', ({ sharesSlides }) => allowed(sharesSlides)],
      ['隐私/补充说明', ({ remark }) => remark],
      ['签字来源/核验员', ({ reviewerName }) => reviewerName],
      ['签署时间', ({ signedAt }) => signedAt],
      ['电子签名图片URL', ({ signatureUrl }) => signatureUrl],
    ],
    consents,
  )
