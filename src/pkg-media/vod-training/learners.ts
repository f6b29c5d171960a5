/*
 * Turns the server's rows about recorded training into learners, videos and totals, and puts these
 * into words and coloured pills. Rows go through toLearner, toLearnerVideo or toTrainingFigures
 * first; the pills and the caption take a finished Learner, so they needn't deal with missing
 * fields or odd spelling. The lamp tables serve both the pills and the filter choices, which keeps
 * their labels alike. Nothing here holds state.
 */
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { stateChoices, type Lamp } from '@/services/format/labels.ts'
import { percentOf, round, toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Who learns from the recorded courses, and how far they are: credits are given by these figures. */

const shown = (text: unknown) => (textOf(text) === '-' ? '' : textOf(text))

/**
 * Derived from what toLearner returns, so a field added there is at once part of the type.
 */
export type Learner = ReturnType<typeof toLearner>

/** `place`: where it stands in the ledger, for entries without an id */
export const toLearner = (row: Row, place: string) => {
  // The id of the enrolment comes first, the row's own id second. With neither, the key is made
  // from the place: '1_0' gives 'row_1_0', and a '-' for the mobile becomes empty.
  const id = normalizeId(row.activityUserId) || normalizeId(row.id)
  return {
    ...textsOf(row, 'contact', 'qualifyMode', 'qualifyTargetText', 'watchedTimeFormat', 'examStatusText'),
    /** Empty: nothing can be asked or changed about them */
    id,
    key: id || `row_${place}`,
    mobile: shown(row.mobile),
    org: joined(shown(row.unit), shown(row.duties)),
    channelName: shown(row.channelName),
    studyStatus: textOf(row.studyStatus),
    bothQualified: isOne(row.bothQualified),
    percent: Math.min(100, countOf(row.overallPercent)),
    done: countOf(row.completedCount),
    all: countOf(row.totalVideoCount),
    examCode: textOf(row.examStatusCode).toLowerCase(),
    bestPoints: toNumberOr(row.bestPoints, undefined),
    /** Absent where there is none */
    certificate: textOf(row.certificateUnlocked) ? isOne(row.certificateUnlocked) : undefined,
  }
}

/** Of a single video; who has finished them all may still have to pass the exam */
export const completed: Lamp = { label: '已完课', tone: 'ok' }
const notStarted: Lamp = { label: '未开始', tone: 'slate' }
/**
 * Finishing all videos is 'info' here, since the 'ok' tone belongs to those who also passed the
 * exam.
 */
const studyStates: Record<string, Lamp> = {
  completed: { ...completed, tone: 'info' },
  learning: { label: '学习中', tone: 'warn' },
  not_started: notStarted,
}
export const learnerStatusPill = ({ bothQualified, studyStatus }: Learner): Lamp =>
  bothQualified ? { label: '学考双达标', tone: 'ok' } : (studyStates[studyStatus] ?? notStarted)

const passed: Lamp = { label: '已通过', tone: 'ok' }
const failed: Lamp = { label: '未通过', tone: 'danger' }
/**
 * Several spellings of one outcome share a lamp. The keys are lower case because toLearner lowers
 * the code.
 */
const examStates: Record<string, Lamp> = {
  pass: passed,
  passed,
  nopass: failed,
  fail: failed,
  failed,
  ready: { label: '待考试', tone: 'warn' },
  locked: { label: '未解锁', tone: 'slate' },
  none: { label: '无考卷', tone: 'slate' },
}
/** The server's own words count before the code's. */
export const examStatusPill = ({ examCode, examStatusText }: Learner): Lamp => {
  const { label, tone } = examStates[examCode] ?? { label: '未参考', tone: 'slate' }
  return { label: examStatusText || label, tone }
}

/**
 * The codes listed here need an entry in studyStates: the ! hides a missing one from the type
 * check, and reading its label would throw.
 */
export const studyFilters = [
  { value: '', label: '全部学习' },
  ...stateChoices((state) => studyStates[state]!.label, ['completed', 'learning', 'not_started']),
]
export const examFilters = [
  { value: '', label: '全部考试' },
  ...stateChoices((state) => examStates[state]!.label, ['pass', 'nopass', 'ready', 'locked']),
]

export function learnerProgressCaption(learner: Learner, required = 0): string {
  const { qualifyMode, qualifyTargetText, done, all } = learner
  // Where watched time counts rather than the number of videos, the server's target text says more
  // than a tally.
  if (qualifyMode === 'duration_pool' && qualifyTargetText) return qualifyTargetText
  // The learner's own total wins over the course-wide one. With 2 done, no own total and 8
  // required, it reads 2/8; with neither total there is no fraction to show.
  const total = all || required
  return total ? `${completed.label} ${done}/${total} 节` : qualifyTargetText || '学习进度'
}

// ---------- The whole training ----------

export function toTrainingFigures(kpi: Row) {
  const [people, completed] = [countOf(kpi.totalAppliedCount), countOf(kpi.allCompletedUsers)]
  const both = countOf(kpi.bothQualifiedUsers)
  // -1 stands for a rate that wasn't sent. A real 0 from the server is kept, while a missing or
  // negative rate is worked out from the counts: 1 of 2 gives 50.
  const sent = toNumberOr(kpi.passRate, -1)
  return {
    people,
    completed,
    both,
    required: countOf(kpi.totalVideoCount),
    passed: countOf(kpi.examPassedUsers),
    completedRate: percentOf(completed, people, 1),
    bothRate: sent >= 0 ? Math.min(100, round(sent, 1)) : percentOf(both, people, 1),
  }
}

// ---------- Video by video ----------

export type LearnerVideo = ReturnType<typeof toLearnerVideo>

/**
 * A video without a category gets '0', the same value that useLearner gives a category without an
 * id, so filtering by it finds these videos.
 */
export const toLearnerVideo = (row: Row) => ({
  ...textsOf(row, 'filename', 'categoryName', 'completedOn', 'lastWatchOn'),
  id: normalizeId(row.videoId) || normalizeId(row.id),
  completed: isOne(row.isCompleted),
  required: isOne(row.isRequired),
  categoryId: normalizeId(row.categoryId) || '0',
  placeName: shown(row.placeName),
  watched: countOf(row.watchedSec),
  duration: countOf(row.durationSec),
  percent: Math.min(100, countOf(row.progressPercent)),
})

/** "0秒", "1分1秒", "2分钟", "1时2分" */
export function formatStudyDuration(value: number): string {
  // Rounded before it is split, so 59.6 becomes 60 and reads 1分钟, not 60秒. From an hour on the
  // seconds are dropped: 3725 is 1 hour, 2 minutes and 5 seconds, shown as 1时2分.
  const seconds = Math.round(value)
  const [hours, minutes, rest] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  if (seconds < 60) return `${seconds}秒`
  if (hours) return `${hours}时${minutes}分`
  return rest ? `${minutes}分${rest}秒` : `${minutes}分钟`
}
