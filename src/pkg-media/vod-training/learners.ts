import type { Tone } from '@/components/kit/tone.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { percentOf, round, toNumberOr } from '@/services/format/number.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Who learns from the recorded courses, and how far they are: credits are given by these figures. */

const isYes = (flag: unknown) => Number(flag) === 1 // 1, "1" or true
const shown = (text: unknown) => (textOf(text) === '-' ? '' : textOf(text))

export type Learner = ReturnType<typeof toLearner>

/** `place`: where it stands in the ledger, for entries without an id */
export const toLearner = (row: Row, place: string) => {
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
    bothQualified: isYes(row.bothQualified),
    percent: Math.min(100, countOf(row.overallPercent)),
    done: countOf(row.completedCount),
    all: countOf(row.totalVideoCount),
    examCode: textOf(row.examStatusCode).toLowerCase(),
    bestPoints: toNumberOr(row.bestPoints, undefined),
    /** Absent where there is none */
    certificate: textOf(row.certificateUnlocked) ? isYes(row.certificateUnlocked) : undefined,
  }
}

const studyStates: Record<string, readonly [string, Tone]> = {
  completed: ['已完课', 'info'],
  learning: ['学习中', 'warn'],
}
export const learnerStatusPill = ({ bothQualified, studyStatus }: Learner): readonly [string, Tone] =>
  bothQualified ? ['学考双达标', 'ok'] : (studyStates[studyStatus] ?? ['未开始', 'slate'])

const examStates: Record<string, readonly [string, Tone]> = {
  pass: ['已通过', 'ok'],
  passed: ['已通过', 'ok'],
  nopass: ['未通过', 'danger'],
  fail: ['未通过', 'danger'],
  failed: ['未通过', 'danger'],
  ready: ['待考试', 'warn'],
  locked: ['未解锁', 'slate'],
  none: ['无考卷', 'slate'],
}
/** The server's own words count before the code's. */
export const examStatusPill = ({ examCode, examStatusText }: Learner): readonly [string, Tone] => {
  const [label, tone] = examStates[examCode] ?? ['未参考', 'slate']
  return [examStatusText || label, tone]
}

export function learnerProgressCaption(learner: Learner, required = 0): string {
  const { qualifyMode, qualifyTargetText, done, all } = learner
  if (qualifyMode === 'duration_pool' && qualifyTargetText) return qualifyTargetText
  const total = all || required
  return total ? `已完课 ${done}/${total} 节` : qualifyTargetText || '学习进度'
}

// ---------- The whole training ----------

export type TrainingFigures = ReturnType<typeof toTrainingFigures>

export function toTrainingFigures(kpi: Row) {
  const [people, completed] = [countOf(kpi.totalAppliedCount), countOf(kpi.allCompletedUsers)]
  const both = countOf(kpi.bothQualifiedUsers)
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

export const toLearnerVideo = (row: Row) => ({
  ...textsOf(row, 'filename', 'categoryName', 'completedOn', 'lastWatchOn'),
  id: normalizeId(row.videoId) || normalizeId(row.id),
  completed: isYes(row.isCompleted),
  required: isYes(row.isRequired),
  categoryId: normalizeId(row.categoryId) || '0',
  placeName: shown(row.placeName),
  watched: countOf(row.watchedSec),
  duration: countOf(row.durationSec),
  percent: Math.min(100, countOf(row.progressPercent)),
})

/** "0秒", "1分1秒", "2分钟", "1时2分" */
export function formatStudyDuration(value: number): string {
  const seconds = Math.round(value)
  const [hours, minutes, rest] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  if (seconds < 60) return `${seconds}秒`
  if (hours) return `${hours}时${minutes}分`
  return rest ? `${minutes}分${rest}秒` : `${minutes}分钟`
}
