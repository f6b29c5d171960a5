/*
 * Shapes the server's task rows for the history list, puts their states into words and sums up a
 * finished import in one sentence. Nothing here keeps state: `toImportTask` makes a fresh record
 * from each row, and the status helpers work on the plain code.
 */
import { normalizeId } from '@/services/format/id.ts'
import { jobStates, type Lamp } from '@/services/format/labels.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Import tasks as the server keeps them, and what came of one. */
const states: Record<string, Lamp> = {
  PENDING: jobStates.queued,
  PARSING: jobStates.parsing,
  AWAITING_CONFIRM: { label: '待核对', tone: 'info' },
  COMPLETED: { label: '已入库', tone: 'ok' },
  PARSE_FAILED: jobStates.failed,
}
export const importStatusLabel = (status: string): Lamp =>
  states[status] ?? { label: status || '未知', tone: 'warn' }

/**
 * An absent status is neither parsing nor parsed, and so is PARSE_FAILED or a code that isn't
 * known here.
 */
export const isParsing = (status?: string) => status === 'PENDING' || status === 'PARSING'
export const isParsed = (status?: string) => status === 'AWAITING_CONFIRM' || status === 'COMPLETED'

export type AiImportTaskSummary = ReturnType<typeof toImportTask>

export function toImportTask(row: Row) {
  const taskId = textOf(row.taskId)
  // The last six characters name a task without a file: "task-20481632" becomes "任务 481632".
  return {
    ...textsOf(row, 'status', 'sourceFileName', 'createTime'),
    taskId,
    placeId: normalizeId(row.placeId),
    name: textOf(row.sourceFileName) || `任务 ${taskId.slice(-6)}`,
    scheduleCount: countOf(row.scheduleCount),
  }
}

const counted = [
  ['skippedScheduleCount', '跳过重复', '条'],
  ['reusedActivityGuestCount', '复用本会专家', '位'],
  ['importedFromArchiveCount', '引入往期库', '位'],
  ['createdNewGuestCount', '新建专家', '位'],
  ['createdPlaceCount', '新建会场', '个'],
  ['lockedFeeSkippedCount', '保护已签字劳务', '处'],
] as const

/** What an import has changed. Without a result, nobody has told. */
export function importSummary(result?: Row): string {
  const done = '微官网日程与 AI 问答知识库已同步刷新！'
  if (!result) return done
  const [topics, talks] = [result.topicCount, result.scheduleCount].map((count) => countOf(count))
  // Counts of zero drop out. 2 topics, 15 talks and 3 new experts give "入库专题 2 个、讲题 15 条，新建专家 3
  // 位。", then the closing words.
  const others = counted.flatMap(([name, what, unit]) =>
    countOf(result[name]) ? [`${what} ${countOf(result[name])} ${unit}`] : [],
  )
  return `${[`入库专题 ${topics} 个、讲题 ${talks} 条`, ...others].join('，')}。${done}`
}
