/*
 * Tests the round trip of an import preview: `normalizeAiPreview` turns what the server sent into
 * a form that can be edited, the tests change its text fields as a user would, and
 * `serializeAiPreview` turns it back. The main rule is that untouched data returns as it came,
 * while edited names, units and times are matched again with the people and days already known.
 * `review` builds a preview with a single talk, and `talkAfter` reads that talk from the result.
 */
import { expect, it } from 'vitest'
import {
  countAiPendingReview,
  isAmbiguousCreateNew,
  newAiScheduleItem,
  newAiTopic,
  normalizeAiPreview,
  setAiPersonAction,
} from './aiPreview.ts'
import { buildAiPersons, serializeAiPreview, unmatchedIn } from './aiPreviewBody.ts'

/**
 * Contains a comma followed by a space, so the tests also show that one unit isn't split in two
 * there.
 */
const unit = 'Dept. of Cardiology, Linjiang University'
const shen = { name: '沈若谷', unit, duties: '教授', personKey: 'p1' }
const luo = { name: '罗敬之', unit: '临江医科大学附属医院', duties: '', personKey: 'p2' }

const talk = {
  speechTopic: '介入时机',
  timeSlot: '09:00-09:20',
  mergePolicy: 'CREATE',
  matchStatus: 'NEW',
  scheduleStartTime: '2026/08/06 09:00',
  scheduleEndTime: '2026/08/06 09:20',
  speakers: [shen, luo],
  speakerUnits: [unit, luo.unit],
  moderators: [],
  discussants: [luo],
  rowIndex: 3,
  confidence: 0.9,
  sourceRows: [3, 4],
  sourceText: '09:00 介入时机',
  matchedScheduleId: null,
  existingSummary: '',
  hasLockedServiceFee: false,
}
/**
 * Runs over two days, and its only talk is on the second, which matters for the tests that change
 * dates.
 */
const topic = {
  topicName: '瓣膜病论坛',
  topicDate: '2026/08/05',
  matchStatus: 'NEW',
  mergePolicy: 'CREATE',
  topicStartTime: '2026/08/05 09:00',
  topicEndTime: '2026/08/06 17:00',
  detectedPlaceName: '国际厅',
  targetPlaceId: null,
  createNewPlace: true,
  matchedTopicId: null,
  existingTopicName: '',
  chairpersons: [shen],
  moderators: [],
  discussants: [],
  schedules: [talk],
  rowStart: 2,
  rowEnd: 4,
  confidence: 0.8,
  sourceRows: [2],
  sourceText: '瓣膜病论坛',
}
/**
 * The last candidate has no id, so there is nothing to bind a person to.
 */
const candidates = [
  { source: 'ACTIVITY_GUEST', id: 40011, name: '方思齐' },
  { source: 'ARCHIVE', id: 88, name: '方思齐' },
  { source: 'ARCHIVE', id: '', name: '方思齐' },
]
const fang = {
  personKey: 'p3',
  name: '方思齐',
  unit: '',
  duties: '',
  roles: ['讲者'],
  candidates,
  matchStatus: 'AMBIGUOUS_ARCHIVE_CANDIDATES',
  resolvedAction: 'CREATE_NEW',
  targetActivityGuestId: null,
  targetArchiveGuestId: null,
  preserveExistingUnit: true,
  syncToPublicArchive: false,
}
const sent = {
  topics: [topic],
  errors: [],
  warnings: [],
  personResolutions: [fang],
  sourceDocumentLines: ['2026 年 8 月'],
  matchSummary: { new: 1 },
  existingPlaces: [{ id: 7, name: '主会场' }],
}

/** Of a preview that holds only this talk */
const review = (fields: object = {}, ofTopic: object = {}) =>
  normalizeAiPreview({ ...sent, topics: [{ ...topic, ...ofTopic, schedules: [{ ...talk, ...fields }] }] })
const talkAfter = (preview: ReturnType<typeof review>) => serializeAiPreview(preview).topics[0]!.schedules[0]!

it('sends back what nobody edited as it came', () => {
  expect(serializeAiPreview(normalizeAiPreview(sent))).toEqual(sent)
  const bare = { speechTopic: '应急演练', scheduleStartTime: '2026/08/06 09:00', scheduleEndTime: '' }
  // The missing end stays empty: a talk that nobody edited isn't given a length.
  expect(talkAfter(normalizeAiPreview({ topics: [{ schedules: [bare] }] }))).toMatchObject(bare)
  expect(normalizeAiPreview(null).topics).toEqual([])
})

// A name that is still known keeps its full record, key included. A different name at the same
// place, as in the third row, inherits the unit but neither duties nor key. A changed unit drops
// the key and keeps the duties, and a dash empties the unit. One unit for two speakers changes
// nothing, and an empty text removes everybody.
it.each([
  // What was typed, and who that is
  [{ speakersText: '沈若谷、罗敬之、王小明' }, [shen, luo, { name: '王小明', unit: '', duties: '' }]],
  [{ speakersText: '罗敬之' }, [luo]],
  [{ speakersText: '沈若合/罗敬之' }, [{ name: '沈若合', unit, duties: '' }, luo]],
  [
    { speakerUnitsText: `${unit}、云杉市中医院` },
    [shen, { name: '罗敬之', unit: '云杉市中医院', duties: '' }],
  ],
  [
    { speakerUnitsText: '-，云杉市中医院' },
    [{ name: '沈若谷', unit: '', duties: '教授' }, expect.anything()],
  ],
  [{ speakerUnitsText: unit }, [shen, luo]],
  [{ speakersText: '' }, []],
])('knows the speakers after %o', (typed, speakers) => {
  const preview = review()
  Object.assign(preview.topics[0]!.schedules[0]!, typed)
  expect(talkAfter(preview)).toMatchObject({ speakers, moderators: [], discussants: [luo] })
})

it('knows people of whom only the names were sent', () => {
  const texts = {
    speakersText: '沈若谷、罗敬之',
    speakerUnitsText: '云杉市中医院、',
    moderatorsText: '方思齐',
  }
  const preview = normalizeAiPreview({ topics: [{ schedules: [{ speechTopic: '介入时机', ...texts }] }] })
  expect(talkAfter(preview)).toMatchObject({
    speakers: [{ name: '沈若谷', unit: '云杉市中医院' }, { name: '罗敬之' }],
    moderators: [{ name: '方思齐' }],
  })
})

it('names those whom nobody has matched since they were written', () => {
  // This moderator has no key but came with the preview, so he or she isn't reported; only names
  // typed later are.
  const preview = review({ moderators: [{ name: '袁若琳' }] })
  expect(unmatchedIn(preview)).toEqual([])
  preview.topics[0]!.chairpersonsText = '沈若谷、陈一诺'
  preview.topics[0]!.schedules[0]!.speakersText = '陈一诺、罗敬之'
  // Typed in two places, named once.
  expect(unmatchedIn(preview)).toEqual(['陈一诺'])
})

it('tells two people of one name apart by where they stand', () => {
  const other = { ...shen, unit: '青禾县人民医院', personKey: 'p9' }
  // The first of the name goes with the first record and the second with the second, so the result
  // keeps both units and keys.
  expect(buildAiPersons('沈若谷、沈若谷', [shen, other])).toEqual([shen, other])
})

const overnight = { scheduleStartTime: '2026/08/06 23:30', scheduleEndTime: '2026/08/07 00:10' }
/**
 * Neither an end nor a length, for which the tests expect 20 minutes.
 */
const open = { scheduleEndTime: null, duration: 0 }

// A new start leaves the end alone, and a cleared end is worked out again: 10:00 plus 20 minutes.
// A new topic date is taken over as it is, not as a shift: the talk moves from the 6th to the 9th
// although the topic moved by four days. An end earlier than the start belongs to the next day, so
// 23:30 to 00:10 ends on the 10th, while 23:50 stays on the same day.
it.each([
  // The talk as sent, what was typed in it and in its topic, start and end
  [{}, { startTimeOnly: '08:50' }, {}, '06 08:50', '06 09:20'],
  [{}, { startTimeOnly: '10:00', endTimeOnly: '' }, {}, '06 10:00', '06 10:20'],
  [{}, {}, { topicDate: '2026/08/09' }, '09 09:00', '09 09:20'],
  [overnight, {}, { topicDate: '2026/08/09' }, '09 23:30', '10 00:10'],
  [overnight, { endTimeOnly: '23:50' }, {}, '06 23:30', '06 23:50'],
  [{ ...open, duration: 40 }, {}, {}, '06 09:00', '06 09:40'],
  [open, { startTimeOnly: '10:00' }, {}, '06 10:00', '06 10:20'],
])('puts %o with %o and %o on its day', (fields, typed, ofTopic, start, end) => {
  const preview = review(fields)
  Object.assign(preview.topics[0]!, ofTopic)
  Object.assign(preview.topics[0]!.schedules[0]!, typed)
  // `start` and `end` are written as day and time, and `slice(3)` cuts off the day: `06 08:50`
  // leaves `08:50`.
  expect(talkAfter(preview)).toMatchObject({
    scheduleStartTime: `2026/08/${start}`,
    scheduleEndTime: `2026/08/${end}`,
    timeSlot: `${start.slice(3)}-${end.slice(3)}`,
  })
})

it('keeps the times of a talk whose day nobody knows yet', () => {
  const sentWithoutDay = { speechTopic: '术后管理', timeSlot: '09:30~10:00' }
  const preview = normalizeAiPreview({ topics: [{ schedules: [sentWithoutDay] }] })
  // Untouched, the slot keeps its `~`; once a time is edited it is written anew with `-`.
  expect(talkAfter(preview)).toMatchObject(sentWithoutDay)
  preview.topics[0]!.schedules[0]!.endTimeOnly = '10:10'
  // Sends the preview through a second round while the day is still unknown, so the edited end
  // must survive in what is serialized.
  const again = normalizeAiPreview(serializeAiPreview(preview))
  again.topics[0]!.topicDate = '2026/08/05'
  expect(talkAfter(again)).toMatchObject({
    timeSlot: '09:30-10:10',
    scheduleStartTime: '2026/08/05 09:30',
    scheduleEndTime: '2026/08/05 10:10',
  })
})

it('moves a topic of several days as a whole', () => {
  const preview = review()
  // The end lies one day after the start and must stay so across the end of the month: August 31
  // leads to September 1.
  preview.topics[0]!.topicDate = '2026/08/31'
  expect(serializeAiPreview(preview).topics[0]).toMatchObject({
    topicDate: '2026/08/31',
    topicStartTime: '2026/08/31 09:00',
    topicEndTime: '2026/09/01 17:00',
  })
})

it('begins new topics and talks where the last ones are', () => {
  const preview = review({}, { targetPlaceId: 7 })
  const added = newAiTopic(preview)
  expect(added).toMatchObject({ topicName: '专题 2', topicDate: '2026/08/05', targetPlaceId: '7' })
  // Both talks are made before the list is assigned, so the second doesn't see the first. One
  // starts at 09:20, where the last talk of the first topic ends, the other at 09:00. Both take
  // the day of the topic they are put in.
  added.schedules = [newAiScheduleItem(preview.topics[0]!), newAiScheduleItem(added)]
  preview.topics.push(added)
  expect(serializeAiPreview(preview).topics[1]!.schedules).toMatchObject([
    { scheduleStartTime: '2026/08/05 09:20', scheduleEndTime: '2026/08/05 09:40', mergePolicy: 'CREATE' },
    { scheduleStartTime: '2026/08/05 09:00' },
  ])
})

// A hall still to be created is carried on by name, and an existing one by its id, as text. Where
// the last topic has neither, the second argument of `newAiTopic` decides, here 9.
it.each([
  [{ createNewPlace: true }, { detectedPlaceName: '国际厅', createNewPlace: true, targetPlaceId: null }],
  [
    { createNewPlace: false, targetPlaceId: 7 },
    { createNewPlace: false, targetPlaceId: '7' },
  ],
  [
    { createNewPlace: false, detectedPlaceName: '' },
    { createNewPlace: false, targetPlaceId: '9' },
  ],
])('a new topic is in a hall: after %j', (last, sent) => {
  const preview = review({}, last)
  preview.topics.push(newAiTopic(preview, '9'))
  expect(serializeAiPreview(preview).topics[1]).toMatchObject(sent)
})

it('counts what is to be decided: a hall drops out once it is mapped, a person stays', () => {
  const preview = review({ matchedScheduleId: 5 })
  const [person] = preview.personResolutions
  const count = () => countAiPendingReview(preview).totalCount
  // One of the three is the hall, since mapping it at the end leaves two. Settling the person
  // changes only the second value.
  expect([count(), isAmbiguousCreateNew(person!)]).toEqual([3, true])
  // Works on the same person each time, so every step also shows that the target of the choice
  // before it was cleared.
  const after = (choice: number) => {
    setAiPersonAction(person!, person!.candidates[choice])
    return serializeAiPreview(preview).personResolutions[0]
  }
  expect(after(0)).toMatchObject({ resolvedAction: 'BIND_ACTIVITY_GUEST', targetActivityGuestId: '40011' })
  expect(after(1)).toMatchObject({
    resolvedAction: 'IMPORT_FROM_ARCHIVE',
    targetActivityGuestId: null,
    targetArchiveGuestId: '88',
  })
  expect([count(), isAmbiguousCreateNew(person!)]).toEqual([3, false])
  // The candidate without an id can't be bound, so the person goes back to being created.
  expect(after(2)).toMatchObject({ resolvedAction: 'CREATE_NEW', targetArchiveGuestId: null })
  Object.assign(preview.topics[0]!, { createNewPlace: false, targetPlaceId: '7' })
  expect(count()).toBe(2)
})

it('leads from a problem to its place, whatever was deleted before it', () => {
  // The index may come as text, and null must not be read as 0, which would point to the first
  // topic.
  const errors = [{ topicIndex: '1', scheduleIndex: 0 }, { topicIndex: 1 }, { topicIndex: null }]
  const preview = normalizeAiPreview({ topics: [topic, { ...topic, topicName: '第二场' }], errors })
  // Problems hold the topic and talk themselves, not their indexes, so they still lead to the
  // right place after the first topic is gone.
  preview.topics.shift()
  const [second] = preview.topics
  expect(preview.errors).toMatchObject([{ topic: second, item: second!.schedules[0] }, { topic: second }, {}])
  // Needed besides the line above, where `{}` would match a problem that had a topic as well.
  expect(preview.errors[2]!.topic).toBeUndefined()
})
