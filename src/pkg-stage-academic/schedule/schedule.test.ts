/*
 * Pins down how raw agenda records, form times and pasted texts turn into what is shown or sent.
 * Records go in as plain objects with mixed id types, date spellings and gaps, and the expected
 * values hold the normalized result. The filter, shift and overlap cases build their rows through
 * the same normalizers, so a change there can break them too.
 */
import { expect, it } from 'vitest'
import {
  normalizeExpertTasks,
  normalizeScheduleItem,
  normalizeTopic,
  roleIdsOf,
  toScheduleDays,
} from './agenda.ts'
import { parseMeetingInvitation } from './meetingInvitation.ts'
import { shownTopics } from './agendaFilter.ts'
import { computeSameHallOverlaps } from './overlaps.ts'
import { diffChangedText } from './textDiff.ts'
import { itemsFrom } from './useItemActions.ts'
import { moveToDay, setLength, slotFault, slotOf, slotText, timesOf } from './timeSlot.ts'

// ---------- Records ----------

it('reads a topic: its items in order, what they lack from the topic, what it lacks from them', () => {
  // The empty `activitySpeakers` is present, so `??` never reaches `topicSpeakers` and that role
  // disappears.
  const topic = normalizeTopic({
    id: 7,
    placeActivityId: 3,
    placeName: '主会场',
    activityDate: '2025/5/1',
    activitySpeakers: [],
    topicSpeakers: ['陈一诺'],
    activityGuests: [' 袁若琳 ', '袁若琳', { id: 4 }, { guestId: 5, guestName: '林知远' }],
    schedules: [
      { id: 12, title: '甲', orderBy: 1 },
      { id: 9, name: '乙', orderBy: 1, startTime: null },
      { id: 4, startTime: '2025-05-01 10:00:00', endTime: '2025-05-01 10:30:00' },
      { id: 5, name: '丙', startTime: '2025/5/1 9:05', activityDate: '' },
    ],
  })
  expect(topic).toMatchObject({ id: '7', placeId: '3', name: '未命名专题', dateStr: '2025-05-01' })
  // Without ids, people are told apart by trimmed name, so the repeated one counts once; the entry
  // with an id but no name is dropped.
  expect(topic.roles).toEqual([{ label: '主持', names: ['袁若琳', '林知远'] }])
  expect(topic.timeRange).toBe('09:05') // the last item has no end
  const placed = { placeId: '3', placeName: '主会场', topicId: '7', dateStr: '2025-05-01' }
  // The last two tie on day, start and `orderBy`, so their ids decide, compared as texts: "12"
  // comes before "9".
  expect(topic.schedules).toMatchObject([
    { ...placed, name: '丙', startHHmm: '09:05', endHHmm: '' },
    { ...placed, name: '未命名讲题', startHHmm: '10:00', endHHmm: '10:30' },
    { ...placed, name: '甲', startHHmm: '99:99' },
    { ...placed, name: '乙', startHHmm: '99:99' },
  ])
})

it('says on which day a topic ends, where it lasts several', () => {
  const [startTime, endTime] = ['2025-05-01 09:00:00', '2025-05-03 17:00:00']
  // The end falls on another day than the start, so "05-03" is put before its clock.
  expect(normalizeTopic({ startTime, endTime }).timeRange).toBe('09:00-05-03 17:00')
})

it('marks who has said yes, no, or nothing yet', () => {
  // Distinct ids keep six people of the same name apart. A number without a mark of its own, here
  // 5, counts as 0; '' and null mean that nobody was asked.
  const people = [1, '2', 0, 5, '', null].map((confirmStatus, id) => ({
    id: id + 1,
    name: 'A',
    confirmStatus,
  }))
  // People are merged within one role only, so the first one appears again as "主".
  const item = normalizeScheduleItem({ activityGuests: people, activitySpeakers: [{ ...people[0] }] })
  expect(item.people.map(({ as, statusText }) => as + statusText)).toEqual([
    '讲✓',
    '讲✕',
    '讲待',
    '讲待',
    '讲',
    '讲',
    '主✓',
  ])
})

it('dismisses nobody whom a stored record only leaves out', () => {
  const stored = {
    id: 1,
    scheduleGuestIds: [5, 5],
    activitySpeakers: [{ guestId: 6 }],
    scheduleDiscussIds: null,
  }
  // `JSON.stringify` drops undefined keys, which is how the null discussion list stays out of what
  // is sent.
  const sent = JSON.stringify(roleIdsOf(stored, 'schedule'))
  expect(JSON.parse(sent)).toEqual({ scheduleGuestIds: ['5'], scheduleSpeakerIds: ['6'] })
  // A record without an id has nobody to dismiss yet, so its lists are empty instead of absent.
  expect(roleIdsOf({}, 'topic')).toEqual({ topicSpeakerIds: [], topicGuestIds: [], topicDiscussIds: [] })
})

it('shifts an item with those that follow in its topic, whatever else is loaded', () => {
  const item = (id: number, placeActivityTopicId?: number) =>
    normalizeScheduleItem({ id, placeActivityTopicId, orderBy: id })
  const agenda = [item(4, 1), item(3, 2), item(2, 1), item(1, 1), item(5), item(6)]
  const idsFrom = (n: number) => itemsFrom(agenda[n]!, agenda).map(({ id }) => id)
  // In topic 1 the order is 1, 2, 4, so starting at 2 gives 2 and 4. Item 5 has no topic and goes
  // alone, although 6 has none either.
  expect([idsFrom(2), idsFrom(4)]).toEqual([['2', '4'], ['5']])
})

it('lists each day of the conference once, by its own name if it has one', () => {
  // "2025/5/2" and "2025-05-02" are one day, labelled by the entry that comes first. An entry
  // without a date is skipped.
  const days = [
    '2025-05-01',
    { realDate: '2025/5/2', textDate: ' 第二天 ' },
    { date: '2025-05-02' },
    '待定',
    '会后 2025-05-03',
  ]
  expect(toScheduleDays(days)).toEqual([
    { dateStr: '2025-05-01', label: '5月1日' },
    { dateStr: '2025-05-02', label: '第二天' },
    { dateStr: '2025-05-03', label: '5月3日' },
  ])
})

// A speech topic equal to the role doesn't count as a title until the schedule and topic names
// have been tried.
it.each([
  [{ speechTopic: '讲者', role: '讲者', scheduleName: '甲' }, '甲'],
  [{ speechTopic: '讲者', role: '讲者', topicName: '论坛' }, '论坛'],
  [{ role: '讲者' }, '讲者'],
  [{}, '排期任务'],
])('calls the task %o "%s"', (task, title) => {
  expect(normalizeExpertTasks({ taskList: [task] })).toMatchObject({ taskCount: 1, taskList: [{ title }] })
})

it.each([
  ['', '', '甲：A B 乙：'],
  ['2025-05-01', '', '甲：A'],
  ['2025-05-02', '', '甲：B 乙：'],
  ['', 'b', '甲：B'],
  ['', '乙', '乙：'],
  ['2025-05-01', '甲', '甲：A'],
  ['2025-05-03', '甲', ''],
])('on day "%s" a search for "%s" shows "%s"', (day, search, shown) => {
  // A takes 05-01 from its topic while B has its own day, so on 05-02 the first topic stands only
  // for B. The second has no items and is shown by its own name and day.
  const topics = [
    {
      name: '甲',
      startTime: '2025-05-01',
      schedules: [{ name: 'A' }, { name: 'B', startTime: '2025-05-02' }],
    },
    { name: '乙', startTime: '2025-05-02' },
  ].map(normalizeTopic)
  const wordsOf = ({ name }: { name: string }) => name.toLowerCase()
  const found = shownTopics(topics, { day, search, wordsOf })
  const text = found.map(({ topic, items }) => `${topic.name}：${items.map(({ name }) => name).join(' ')}`)
  expect(text.join(' ')).toBe(shown)
})

// ---------- Times in forms ----------

const poster = { startTime: '2025-05-01 09:00:30', endTime: '2025/05/03 17:00' }

it('sends start and end as they came, each until it is changed', () => {
  const slot = slotOf(poster)
  expect(slot).toEqual({ dateStr: '2025-05-01', endDate: '2025-05-03', startTime: '09:00', endTime: '17:00' })
  // An untouched slot returns the original strings, with their seconds and slashes.
  expect(timesOf(slot, poster)).toEqual(poster)
  expect(timesOf({ ...slot, endTime: '16:00' }, poster)).toEqual({
    startTime: poster.startTime,
    endTime: '2025-05-03 16:00:00',
  })
  // Moving the start one day back takes the end along, from 05-03 to 05-02. Both now differ from
  // the source, so both are written anew and the 30 seconds are gone.
  moveToDay(slot, '2025-04-30')
  expect(timesOf(slot, poster)).toEqual({ startTime: '2025-04-30 09:00:00', endTime: '2025-05-02 17:00:00' })
  // 960 minutes from 09:00 would reach 01:00 of the next day; the end stops at 23:59 instead.
  setLength(slot, 60 * 16)
  expect(slotText(slot)).toBe('04-30 09:00-23:59')
})

// Stored times that nobody touched pass even if the end precedes the start; a changed slot is
// judged. Equal start and end are allowed, and an end on the next day counts as later.
it.each([
  [{}, {}, ''],
  [{}, { dateStr: '2025-05-01' }, '请选择开始时间'],
  [{}, { startTime: '09:00' }, '请选择有效日期'],
  [{ startTime: '2025-05-01' }, {}, ''],
  [{ startTime: '2025-05-01 10:00', endTime: '2025-05-01 09:00' }, {}, ''],
  [{ startTime: '2025-05-01 10:00' }, { endTime: '09:30' }, '结束时间不能早于开始时间'],
  [{ startTime: '2025-05-01 10:00' }, { endTime: '10:00' }, ''],
  [{ startTime: '2025-05-01 23:00', endTime: '2025-05-02 00:30' }, { startTime: '23:30' }, ''],
])('of %o, changed by %o, says "%s"', (sent, change, fault) => {
  expect(slotFault({ ...slotOf(sent), ...change }, sent)).toBe(fault)
})

// ---------- Overlaps ----------

const talk = (name: string, time: string, placeId = 1, day = '2025-05-01') => {
  const [from, until] = time.split('-')
  // Spreading '' or undefined adds no key, so a missing start or end is truly absent from the
  // record.
  return normalizeScheduleItem({
    id: name,
    name,
    placeId,
    activityDate: day,
    ...(from && { startTime: `${day} ${from}` }),
    ...(until && { endTime: `${day} ${until}` }),
  })
}

it('finds what runs at the same time in one hall', () => {
  const items = [
    talk('丙', '09:50-10:30'),
    talk('甲', '09:00-10:00'),
    talk('乙', '09:10-09:20'),
    talk('丁', '10:30-11:00'),
    talk('别厅', '09:00-10:00', 2),
    talk('次日', '09:00-10:00', 1, '2025-05-02'),
    talk('次日续', '09:30-10:00', 1, '2025-05-02'),
    talk('无终', '09:00'),
    talk('无时', ''),
  ]
  const pairsOn = (day?: string) =>
    computeSameHallOverlaps(items, day).pairs.map(({ items: [a, b] }) => a.name + b.name)
  // 乙 ends at 09:20, before 丙 begins, so only 甲 meets both. 丁 begins at 10:30, just as 丙 ends, and
  // touching is no overlap.
  expect(pairsOn()).toEqual(['甲乙', '甲丙', '次日次日续'])
  expect(pairsOn('2025-05-02')).toEqual(['次日次日续'])
  const { byId } = computeSameHallOverlaps(items)
  // 甲 overlaps two talks, and the note keeps the one that starts first.
  expect(byId.get('甲')).toBe('与「乙」(09:10-09:20) 时段重叠')
  expect([byId.has('丁'), byId.has('无终')]).toEqual([false, false])
})

// ---------- Texts ----------

it.each([
  ['心衰进展', '心衰诊疗进展', ['心衰', '', '诊疗', '进展']],
  ['哈哈', '哈哈哈', ['哈哈', '', '哈', '']],
  ['', '新题', ['', '', '新题', '']],
  [' 原题', '原题 ', ['原题', '', '', '']],
  ['看😀片', '看😁片', ['看', '😀', '😁', '片']],
])('compares "%s" and "%s"', (before, after, parts) => {
  // The shared start is taken first, and the shared end can't claim the same characters again:
  // "哈哈" to "哈哈哈" adds one. Emoji that share half of their code units must stay whole.
  const { prefix, removed, added, suffix } = diffChangedText(before, after)
  expect([prefix, removed, added, suffix]).toEqual(parts)
})

// A number stops at its line end, so "2025" isn't joined to it. Labelled numbers need 8 to 13
// digits, bare unbroken ones 8 to 12. A link of a known platform wins over an earlier one.
it.each([
  ['会议号：123-456-789\n2025 年会', ['腾讯会议', '123-456-789', '', '']],
  ['#腾讯会议：１２３-４５６-７８９', ['腾讯会议', '123-456-789', '', '']],
  ['Meeting ID: 812 3456 7890\nPasscode: a1*b\nZoom', ['Zoom', '812 3456 7890', 'a1*b', '']],
  ['会议号 12345678901234', undefined],
  ['123456789', ['腾讯会议', '123456789', '', '']],
  ['1234567890123', undefined],
  ['飞书或钉钉，会议密码：\nhttps://a.example/x', ['飞书会议', '', '', 'https://a.example/x']],
  [
    '报名 https://a.example 入会 https://meeting.dingtalk.com/j/1.',
    ['钉钉会议', '', '', 'https://meeting.dingtalk.com/j/1'],
  ],
  ['入会：https://a.example/j?p=1,2，请准时', ['腾讯会议', '', '', 'https://a.example/j?p=1,2']],
  ['明天见', undefined],
])('reads the invitation "%s"', (text, expected) => {
  const entry = parseMeetingInvitation(text)
  // The expected arrays follow the key order of the returned object: platform, number, password,
  // link.
  expect(entry && Object.values(entry)).toEqual(expected)
})
