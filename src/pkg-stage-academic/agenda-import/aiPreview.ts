import { extractHourMinute, splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/**
 * An agenda as the AI has read it, while the organiser looks through it. What the server sent stays beside each record
 * as `sent`, so that `serializeAiPreview` can tell what was edited.
 */

/** "2026/08/05"; empty for a text that begins with no day */
export const slashDay = (text: unknown) => splitDateTime(textOf(text)).date.replaceAll('-', '/')

export const clockIn = (text: unknown) => extractHourMinute(textOf(text))

// ---------- People ----------

export interface AiPerson {
  name: string
  unit: string
  duties: string
  /** Leads to the decision about this person */
  personKey?: string
}

const toPerson = (row: Row): AiPerson => ({
  ...textsOf(row, 'name', 'unit', 'duties'),
  ...(row.personKey != null && { personKey: textOf(row.personKey) }),
})

/** The people in a role, such as `speakers`; their units may stand in a list of their own. */
export function personsIn(sent: Row, role: string): AiPerson[] {
  const units = rowsOf(role === 'speakers' && sent.speakerUnits)
  return rowsOf(sent[role])
    .map((row, n) => ({ ...toPerson(row), unit: textOf(row.unit) || textOf(units[n]) }))
    .filter(({ name }) => name)
}

/** People are edited as a text of names: `speakersText`. */
export const namesIn = (sent: Row, role: string) =>
  textOf(
    sent[`${role}Text`] ??
      personsIn(sent, role)
        .map(({ name }) => name)
        .join('、'),
  )

/** In the order of the names, with a gap for whoever has none */
export function speakerUnitsIn(sent: Row): string {
  const units = personsIn(sent, 'speakers').map(({ unit }) => unit)
  return textOf(sent.speakerUnitsText ?? (units.some(Boolean) ? units.join('、') : ''))
}

// ---------- Topics and their talks ----------

export type AiPreviewScheduleItem = ReturnType<typeof normalizeAiScheduleItem>

const normalizeAiScheduleItem = (sent: Row) => ({
  ...textsOf(sent, 'speechTopic', 'existingSummary', 'sourceText'),
  speakersText: namesIn(sent, 'speakers'),
  speakerUnitsText: speakerUnitsIn(sent),
  moderatorsText: namesIn(sent, 'moderators'),
  discussantsText: namesIn(sent, 'discussants'),
  ...clocksIn(sent),
  /** What becomes of it where the conference has such a talk: see `mergePolicies` */
  mergePolicy: textOf(sent.mergePolicy) || 'CREATE',
  /** That talk's fee is signed or paid: it can't be written over */
  hasLockedServiceFee: sent.hasLockedServiceFee === true,
  /** Lines of the source, from 1 */
  sourceRows: rowsOf(sent.sourceRows).map(Number),
  sent,
})

/** A talk without a day has its times in `timeSlot` alone. */
export function clocksIn({ startTimeOnly, endTimeOnly, scheduleStartTime, scheduleEndTime, timeSlot }: Row) {
  const [from, until] = (!scheduleStartTime && textOf(timeSlot).match(/\d{1,2}:\d{2}/g)) || []
  return {
    startTimeOnly: clockIn(startTimeOnly) || clockIn(scheduleStartTime) || clockIn(from),
    endTimeOnly: clockIn(endTimeOnly) || clockIn(scheduleEndTime) || clockIn(until),
  }
}
export const timeSlotOf = ({ startTimeOnly, endTimeOnly }: ReturnType<typeof clocksIn>) =>
  [startTimeOnly, endTimeOnly].filter(Boolean).join('-')

/** A new one begins where the last one ends. */
export const newAiScheduleItem = ({ schedules }: AiPreviewTopic): AiPreviewScheduleItem => ({
  ...normalizeAiScheduleItem({}),
  startTimeOnly: schedules.at(-1)?.endTimeOnly || '09:00',
})

/** "2026/08/05", or the words in which the source puts it */
export const topicDateIn = ({ topicDate, topicStartTime }: Row) =>
  slashDay(topicDate) || textOf(topicDate) || slashDay(topicStartTime)

export type AiPreviewTopic = ReturnType<typeof normalizeAiTopic>

const normalizeAiTopic = (sent: Row, index = 0) => ({
  /** As the source calls its hall */
  ...textsOf(sent, 'topicName', 'detectedPlaceName'),
  chairpersonsText: namesIn(sent, 'chairpersons'),
  moderatorsText: namesIn(sent, 'moderators'),
  discussantsText: namesIn(sent, 'discussants'),
  topicDate: topicDateIn(sent),
  /** The hall that takes it; empty for none yet */
  targetPlaceId: normalizeId(sent.targetPlaceId),
  /** The detected hall is made with the import */
  createNewPlace: sent.createNewPlace === true,
  collapsed: index > 1,
  schedules: rowsOf(sent.schedules).map(normalizeAiScheduleItem),
  sent,
})

/** A new one has the day and the hall of the last one, be that hall there or yet to be made; else it's in `placeId`. */
export function newAiTopic({ topics }: AiAgendaPreview, placeId = ''): AiPreviewTopic {
  const { topicDate, detectedPlaceName, createNewPlace, targetPlaceId } = topics.at(-1) ?? {}
  return normalizeAiTopic({
    topicName: `专题 ${topics.length + 1}`,
    topicDate,
    detectedPlaceName,
    createNewPlace,
    targetPlaceId: targetPlaceId || (detectedPlaceName ? '' : placeId),
  })
}

// ---------- Who the people are ----------

const toCandidate = (row: Row) => ({
  ...textsOf(row, 'name', 'unit', 'duties', 'mobileMask'),
  id: normalizeId(row.id),
  /** Belongs to this conference; others come from the archive of earlier ones */
  isHere: row.source === 'ACTIVITY_GUEST',
})
type AiPersonCandidate = ReturnType<typeof toCandidate>

export type AiPersonResolution = ReturnType<typeof normalizeAiPersonResolution>

const normalizeAiPersonResolution = (sent: Row) => ({
  ...textsOf(sent, 'personKey', 'name', 'unit', 'duties', 'matchReason'),
  roles: rowsOf(sent.roles).map(textOf),
  matchStatus: textOf(sent.matchStatus) || 'NEW_GUEST',
  /** BIND_ACTIVITY_GUEST, IMPORT_FROM_ARCHIVE or CREATE_NEW, and whom the first two mean */
  resolvedAction: textOf(sent.resolvedAction) || 'CREATE_NEW',
  targetActivityGuestId: normalizeId(sent.targetActivityGuestId),
  targetArchiveGuestId: normalizeId(sent.targetArchiveGuestId),
  /** Whoever is here already keeps their unit */
  preserveExistingUnit: sent.preserveExistingUnit !== false,
  syncToPublicArchive: sent.syncToPublicArchive === true,
  lockedServiceFee: sent.lockedServiceFee === true,
  candidates: rowsOf(sent.candidates).map(toCandidate),
  sent,
})

/** Decides who somebody is: one of the candidates, or without one a new expert. */
export function setAiPersonAction(person: AiPersonResolution, candidate?: AiPersonCandidate) {
  const { id = '', isHere = false } = candidate ?? {}
  person.targetActivityGuestId = isHere ? id : ''
  person.targetArchiveGuestId = isHere ? '' : id
  person.resolvedAction = !id ? 'CREATE_NEW' : isHere ? 'BIND_ACTIVITY_GUEST' : 'IMPORT_FROM_ARCHIVE'
}

/** The candidate that was decided for */
export const chosenCandidate = (person: AiPersonResolution) =>
  person.candidates.find(({ id, isHere }) =>
    isHere
      ? person.resolvedAction === 'BIND_ACTIVITY_GUEST' && id === person.targetActivityGuestId
      : person.resolvedAction === 'IMPORT_FROM_ARCHIVE' && id === person.targetArchiveGuestId,
  )

export const isAmbiguous = ({ matchStatus }: AiPersonResolution) => matchStatus.startsWith('AMBIGUOUS_')
export const isCreatedNew = ({ resolvedAction }: AiPersonResolution) => resolvedAction === 'CREATE_NEW'
/** Somebody of that name is known, and yet a new expert would be made. */
export const isAmbiguousCreateNew = (person: AiPersonResolution) =>
  isAmbiguous(person) && isCreatedNew(person)

// ---------- The whole ----------

export type AiAgendaPreview = ReturnType<typeof normalizeAiPreview>

export function normalizeAiPreview(raw: unknown) {
  const sent = Object(raw) as Row
  const topics = rowsOf(sent.topics).map(normalizeAiTopic)
  /** Positions hold only until something is deleted */
  const toIssue = (row: Row) => {
    const topic = topics[toNumberOr(row.topicIndex, -1)]
    return {
      ...textsOf(row, 'code', 'level', 'message'),
      topic,
      item: topic?.schedules[toNumberOr(row.scheduleIndex, -1)],
    }
  }
  return {
    topics,
    /** As long as there are any, nothing is imported */
    errors: rowsOf(sent.errors).map(toIssue),
    warnings: rowsOf(sent.warnings).map(toIssue),
    /** The text that the AI has read */
    sourceDocumentLines: rowsOf(sent.sourceDocumentLines).map((line) => String(line ?? '')),
    personResolutions: rowsOf(sent.personResolutions).map(normalizeAiPersonResolution),
    existingPlaces: rowsOf(sent.existingPlaces).map((row) => ({
      id: normalizeId(row.id),
      name: textOf(row.name) || '会场',
    })),
    sent,
  }
}
export type AiPreviewIssue = AiAgendaPreview['errors'][number]

export const countTalks = ({ topics }: AiAgendaPreview) =>
  topics.reduce((sum, { schedules }) => sum + schedules.length, 0)

/** Without those that the organiser leaves out */
export const countImported = ({ topics }: AiAgendaPreview) =>
  topics.flatMap(({ schedules }) => schedules).filter(({ mergePolicy }) => mergePolicy !== 'SKIP').length

/** What the organiser has to decide, or to put right. */
export function countAiPendingReview({ errors, topics, personResolutions }: AiAgendaPreview) {
  const ambiguousPersons = personResolutions.filter(isAmbiguous)
  const conflictSchedules = topics.flatMap(({ schedules }) => schedules.filter(isThereAlready))
  const venueMappings = topics.filter(
    ({ detectedPlaceName, createNewPlace, targetPlaceId }) =>
      detectedPlaceName && (createNewPlace || !targetPlaceId),
  )
  const lists = [errors, ambiguousPersons, conflictSchedules, venueMappings]
  const totalCount = lists.reduce((sum, { length }) => sum + length, 0)
  return { blockingErrors: errors, ambiguousPersons, conflictSchedules, venueMappings, totalCount }
}

const isThereAlready = ({ sent, existingSummary }: AiPreviewScheduleItem) =>
  !!normalizeId(sent.matchedScheduleId) ||
  !!existingSummary ||
  !['', 'NEW', 'CREATE'].includes(textOf(sent.matchStatus))

// ---------- What the codes are called ----------

const aiMatchStatusLabels: Record<string, Lamp> = {
  MATCHED_ACTIVITY_EXACT: { label: '本会已有 · 精确命中', tone: 'ok' },
  MATCHED_ARCHIVE_EXACT: { label: '往期专家库 · 自动命中', tone: 'info' },
  AMBIGUOUS_ACTIVITY_MULTI: { label: '本会同名 · 请拍板', tone: 'warn' },
  AMBIGUOUS_ARCHIVE_CANDIDATES: { label: '往期同名 · 请点选', tone: 'warn' },
  NEW_GUEST: { label: '系统未收录 · 将新建', tone: 'slate' },
}
export const aiMatchStatusLabel = (matchStatus: string): Lamp =>
  aiMatchStatusLabels[matchStatus] ?? { label: '待核对', tone: 'slate' }

const aiQualityFlagLabels: Record<string, string> = {
  POSSIBLE_MOD_IN_SPEAKER: '疑似主持串列',
  SCHEDULE_TIME_REVERSED: '时间倒挂',
  SCHEDULE_SPEAKER_MISSING: '缺讲者',
  SCHEDULE_END_TIME_INFERRED: '推算结束时间',
  SCHEDULE_TIME_EMPTY: '缺时间',
  OVERSIZED_SINGLE_TOPIC: '建议拆专题',
  TOPIC_ROLE_EMPTY: '缺专题角色',
  IMAGE_QUALITY_LOW: '原图清晰度偏低',
  IMAGE_QUALITY_MEDIUM: '建议复核原图',
}
export const aiQualityFlagLabel = (code: string, level: string) =>
  aiQualityFlagLabels[code] ?? (level === 'error' ? '阻断错误' : '核对提示')

/** What can become of a talk that the conference has already. */
export const mergePolicies = [
  { value: 'MERGE_SAFE', label: '安全增量合并', short: '增量合并' },
  { value: 'SKIP', label: '跳过不导入', short: '跳过' },
  { value: 'OVERWRITE', label: '覆盖已有', short: '覆盖' },
]
export const mergePolicyLabel = (policy: string) =>
  mergePolicies.find(({ value }) => value === policy)?.short ?? (policy === 'CREATE' ? '' : policy)
