import { addDays, formatClock, formatDay, parseTime } from '@/services/format/date.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import {
  clockIn,
  clocksIn,
  namesIn,
  normalizeAiPreview,
  personsIn,
  slashDay,
  speakerUnitsIn,
  timeSlotOf,
  topicDateIn,
  type AiAgendaPreview,
  type AiPerson,
  type AiPreviewScheduleItem,
  type AiPreviewTopic,
} from './aiPreview.ts'

/** The reviewed agenda as the server takes it back: what nobody edited goes as it came. */
export const serializeAiPreview = ({ topics, personResolutions, sent }: AiAgendaPreview) => ({
  ...kept(sent, { sourceDocumentLines: [], matchSummary: null, existingPlaces: [] }),
  topics: topics.map(topicToSend),
  personResolutions: personResolutions.map((person) => ({
    ...person.sent,
    duties: person.duties,
    resolvedAction: person.resolvedAction,
    targetActivityGuestId: person.targetActivityGuestId || null,
    targetArchiveGuestId: person.targetArchiveGuestId || null,
    preserveExistingUnit: person.preserveExistingUnit,
    syncToPublicArchive: person.syncToPublicArchive,
  })),
  errors: [],
  warnings: [],
})

/** Fields that nobody can edit, each with what stands for an absent one */
const kept = (sent: Row, fields: Row) =>
  Object.fromEntries(Object.entries(fields).map(([name, absent]) => [name, sent[name] ?? absent]))
const ofSource = { confidence: null, sourceRows: [], sourceText: '', matchStatus: '' }

function topicToSend(topic: AiPreviewTopic) {
  const { topicName, topicDate, targetPlaceId, createNewPlace, sent } = topic
  return {
    ...kept(sent, { ...ofSource, rowStart: null, rowEnd: null, detectedPlaceName: '' }),
    ...kept(sent, { matchedTopicId: null, existingTopicName: '', mergePolicy: 'CREATE' }),
    topicName,
    topicDate,
    targetPlaceId: targetPlaceId || null,
    createNewPlace,
    topicStartTime: moveWith(topic, sent.topicStartTime),
    topicEndTime: moveWith(topic, sent.topicEndTime),
    chairpersons: personsToSend(sent, 'chairpersons', topic.chairpersonsText),
    moderators: personsToSend(sent, 'moderators', topic.moderatorsText),
    discussants: personsToSend(sent, 'discussants', topic.discussantsText),
    schedules: topic.schedules.map((item) => talkToSend(item, topic)),
  }
}

function talkToSend(item: AiPreviewScheduleItem, topic: AiPreviewTopic) {
  const { speechTopic, mergePolicy, sent } = item
  const isSame = rowsOf(sent.speakers).length > 0 && item.speakerUnitsText === speakerUnitsIn(sent)
  const units = isSame ? undefined : item.speakerUnitsText
  const speakers = personsToSend(sent, 'speakers', item.speakersText, units)
  const [start, end] = [aiScheduleStart(item, topic), inferAiScheduleEnd(item, topic)]
  return {
    ...kept(sent, { ...ofSource, rowIndex: null }),
    ...kept(sent, { matchedScheduleId: null, existingSummary: '', hasLockedServiceFee: false }),
    speechTopic,
    mergePolicy,
    scheduleStartTime: start,
    scheduleEndTime: end,
    timeSlot: slotToSend(item, [start, end].map(clockIn)),
    speakers,
    speakerUnits: speakers === sent.speakers ? (sent.speakerUnits ?? []) : speakers.map(({ unit }) => unit),
    moderators: personsToSend(sent, 'moderators', item.moderatorsText),
    discussants: personsToSend(sent, 'discussants', item.discussantsText),
  }
}

// ---------- People ----------

function personsToSend(sent: Row, role: string, names: string, units?: string): AiPerson[] {
  // Names without a list beside them are all that is known of those people
  const isSame = rowsOf(sent[role]).length > 0 && names === namesIn(sent, role) && units === undefined
  return isSame ? (sent[role] as AiPerson[]) : buildAiPersons(names, personsIn(sent, role), units)
}

const piecesOf = (text: string, marks: RegExp) => text.split(marks).map((piece) => piece.trim())

/** Units hold commas ("Dept. of Cardiology, Linjiang University"): others part them where the names' mark is missing. */
function splitUnitList(text: string, people: number): string[] {
  const marks = people < 2 || text.includes('、') ? /、/ : /，|,(?!\s+[a-z])/i
  return piecesOf(text, marks).map((unit) => (['-', '无'].includes(unit) ? '' : unit))
}

/**
 * The people that a text names. Whoever is known keeps what is known of them; without `unitsText` a corrected name
 * keeps the unit of the one that stood there.
 */
export function buildAiPersons(namesText: string, known: AiPerson[], unitsText?: string): AiPerson[] {
  const names = piecesOf(namesText, /[,，、/]/).filter(Boolean)
  const units = unitsText === undefined ? [] : splitUnitList(unitsText, names.length)
  return names.map((name, n) => {
    const there = known[n]
    const same = there?.name === name ? there : known.find((person) => person.name === name)
    const corrected = there && !names.includes(there.name) ? there : undefined
    const unit = units[n] ?? (same ?? corrected)?.unit ?? ''
    const personKey = same?.unit === unit ? same.personKey : undefined
    return { name, unit, duties: same?.duties ?? '', ...(personKey && { personKey }) }
  })
}

const roles = ['chairpersons', 'speakers', 'moderators', 'discussants']
const namesWithoutKey = (preview: AiAgendaPreview) =>
  serializeAiPreview(preview)
    .topics.flatMap((topic): Row[] => [topic, ...topic.schedules])
    .flatMap((record) => roles.flatMap((role) => rowsOf(record[role])))
    .flatMap(({ name, personKey }) => (personKey ? [] : [textOf(name)]))

/** Whoever was written since the last match: the import makes new experts of them, known or not. */
export function unmatchedIn(preview: AiAgendaPreview): string[] {
  const before = namesWithoutKey(normalizeAiPreview(preview.sent))
  return [...new Set(namesWithoutKey(preview))].filter((name) => !before.includes(name))
}

// ---------- Times ----------

const momentOf = (day: string, clock: string) => (day && clock ? `${day} ${clock}` : '')

/** The topic was put on another day: all that is in it comes along. */
const isMoved = ({ topicDate, sent }: AiPreviewTopic) =>
  !!slashDay(topicDate) && topicDate !== topicDateIn(sent)

/** A topic may last several days. */
function moveWith(topic: AiPreviewTopic, time: unknown): string {
  const [from, to] = [topicDateIn(topic.sent), topic.topicDate].map(parseTime)
  if (!isMoved(topic) || from == null || to == null) return textOf(time)
  const day = addDays(textOf(time), Math.round((to - from) / 86_400_000))
  return momentOf(slashDay(day), clockIn(time))
}

const dayOf = ({ sent }: AiPreviewScheduleItem, topic: AiPreviewTopic) =>
  (!isMoved(topic) && slashDay(sent.scheduleStartTime)) || slashDay(topic.topicDate)

/** Without a day, nothing else holds the times that were typed. */
function slotToSend(item: AiPreviewScheduleItem, clocks: string[]): string {
  if (clocks.every(Boolean)) return clocks.join('-')
  const isSame = timeSlotOf(item) === timeSlotOf(clocksIn(item.sent))
  return isSame ? textOf(item.sent.timeSlot) : timeSlotOf(item)
}

function aiScheduleStart(item: AiPreviewScheduleItem, topic: AiPreviewTopic): string {
  const { startTimeOnly, sent } = item
  const isSame = !isMoved(topic) && startTimeOnly === clockIn(sent.scheduleStartTime)
  return isSame ? textOf(sent.scheduleStartTime) : momentOf(dayOf(item, topic), startTimeOnly)
}

/** Without an end time it follows from how long the talk lasts. */
function inferAiScheduleEnd(item: AiPreviewScheduleItem, topic: AiPreviewTopic): string {
  const { startTimeOnly, endTimeOnly, sent } = item
  const start = aiScheduleStart(item, topic)
  const sentEnd = textOf(sent.scheduleEndTime)
  if (!isMoved(topic) && endTimeOnly && endTimeOnly === clockIn(sentEnd)) return sentEnd
  if (endTimeOnly) {
    const day = dayOf(item, topic)
    const sentDay = slashDay(sent.scheduleStartTime)
    const ranOver = sentDay && slashDay(sentEnd) > sentDay
    return momentOf(ranOver && endTimeOnly < startTimeOnly ? slashDay(addDays(day, 1)) : day, endTimeOnly)
  }
  const isUntouched = start === textOf(sent.scheduleStartTime) && !clockIn(sentEnd)
  const from = parseTime(start)
  const minutes = countOf(sent.duration) || (isUntouched ? 0 : durationOf(sent))
  if (from === null || !minutes) return isUntouched ? sentEnd : ''
  const end = from + minutes * 60_000
  return momentOf(formatDay(end, '/'), formatClock(end).slice(0, 5))
}

/** In minutes. What seems to end before it starts runs past midnight. */
function durationOf({ scheduleStartTime, scheduleEndTime }: Row): number {
  const [start, end] = [scheduleStartTime, scheduleEndTime].map(parseTime)
  if (start == null || end == null) return 20
  const minutes = Math.round((end - start) / 60_000)
  return minutes > 0 ? minutes : minutes + 1440
}
