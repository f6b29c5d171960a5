/*
 * Flattens a raw log record into a row for display, with fallbacks for blank texts and the old and
 * new titles already compared.
 */
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { diffChangedText } from './textDiff.ts'

/** One change of a talk's title. */
export type TopicChangeLogRow = ReturnType<typeof normalizeTopicChangeLog>

export function normalizeTopicChangeLog(row: Row) {
  const { oldTopicName, newTopicName, ...texts } = textsOf(
    row,
    'oldTopicName',
    'newTopicName',
    'placeName',
    'guestName',
    'changeTime',
    'remark',
  )
  // `operatorName` goes from the syncing user to the guest to a fixed text. Only a `taskType` that
  // begins with "admin", in upper or lower case, clears `isExpertSource`.
  return {
    ...texts,
    id: normalizeId(row.id),
    topicName: textOf(row.topicName) || textOf(row.topicTitle),
    scheduleTimeText: textOf(row.scheduleTimeText) || textOf(row.timeRange),
    operatorName: textOf(row.syncByUser) || texts.guestName || '系统操作',
    taskTypeName: textOf(row.taskTypeName) || '日程更新',
    /** By the expert, not in the back office */
    isExpertSource: !/^admin/i.test(textOf(row.taskType)),
    oldTopicName,
    newTopicName,
    diff: diffChangedText(oldTopicName, newTopicName),
  }
}
