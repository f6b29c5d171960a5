/*
 * Seeds a conference agenda in memory, answers the requests that read and edit it, and keeps a log
 * of changed titles. A talk points to its topic by placeActivityTopicId, and both carry their
 * conference and hall, so lists filter flat records and look names up at reply time. Edits fetch a
 * talk with find and write to the record itself; change logs a new title before it replaces the
 * old one. Lists, exports and the log's rows are computed from the live records on each request,
 * so they follow later edits.
 */
import { userOf } from '../account.ts'
import { daysBetween, FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { expertOf, experts, hasDeclined, type Expert } from './experts.ts'
import { copyRecords, finds, idsOf, keep, matching } from '../keep.ts'
import { agendaPosters } from '../ops-biz/microsite.ts'
import { activityOf, daysOf, placesOf } from '../world.ts'

/** The agendas: topics in the halls, and the talks in them. Other families compute from these records. */
export type Ids = (string | number)[]

/**
 * Times are texts such as 2027-01-03 09:00:00. Sorted as text they are in order of time, and their
 * first ten characters are the day.
 */
export interface Topic {
  id: number
  activityId: string
  placeId: string | number
  name: string
  startTime: string
  endTime: string
  orderBy: number
  /** They chair it */
  topicSpeakerIds: Ids
  /** They host it */
  topicGuestIds: Ids
  topicDiscussIds: Ids
}

/**
 * A talk has its own placeId, so it can be filtered by hall without its topic. One without a start
 * sorts as '9', behind years that begin with 2.
 */
export interface Talk {
  id: number
  activityId: string
  placeId: string | number
  placeActivityTopicId: string | number
  name: string
  /** Null: not yet decided */
  startTime: string | null
  endTime: string | null
  orderBy: number
  scheduleGuestIds: Ids
  /** They host it */
  scheduleSpeakerIds: Ids
  scheduleDiscussIds: Ids
  /** Speakers who aren't invited experts */
  speakerNames: string
}

/**
 * Topics, talks and title changes draw from this one counter, so no two of them get the same
 * number from it.
 */
let lastId = 620_000

/**
 * The fields come last and win over the defaults, an id among them. A field that is passed as
 * undefined also wipes out its default.
 */
export const newTopic = (fields: Partial<Topic>): Topic => ({
  id: ++lastId,
  activityId: '',
  placeId: '',
  name: '',
  startTime: '',
  endTime: '',
  orderBy: 0,
  topicSpeakerIds: [],
  topicGuestIds: [],
  topicDiscussIds: [],
  ...fields,
})
export const newTalk = (fields: Partial<Talk>): Talk => ({
  id: ++lastId,
  activityId: '',
  placeId: '',
  placeActivityTopicId: '',
  name: '',
  orderBy: 0,
  startTime: null,
  endTime: null,
  speakerNames: '',
  scheduleGuestIds: [],
  scheduleSpeakerIds: [],
  scheduleDiscussIds: [],
  ...fields,
})

// ---------- The demo's ----------

const ANNUAL = '1001'
/**
 * Days count from today: [-1, '09:00', '17:00', 1] starts yesterday and ends tomorrow. Without
 * untilDay it ends on the day it starts.
 */
type Clock = [day: number, from: string, until: string, untilDay?: number]

const timesOf = ([day, from, until, untilDay = day]: Clock) => ({
  startTime: stamp(day, `${from}:00`),
  endTime: stamp(untilDay, `${until}:00`),
})

/**
 * An undefined time leaves start and end null. A plain text for who is a speaker outside the
 * expert list; an object is merged into the talk as it is.
 */
type Part = [name: string, time: [from: string, until: string] | undefined, who?: string | Partial<Talk>]

/**
 * The conference is the hall's id without its last digit: 10012 / 10, rounded down, gives '1001'.
 * A seeded hall needs an id built that way.
 */
function topicWith(placeId: number, name: string, clock: Clock, parts: Part[], people: Partial<Topic> = {}) {
  const activityId = String(Math.floor(placeId / 10))
  const topic = newTopic({ activityId, placeId, name, ...timesOf(clock), ...people })
  // Talks are numbered from 1 in the order given and take place on the topic's first day, even if
  // the topic lasts longer.
  const talks = parts.map(([name, time, who = ''], n) =>
    newTalk({
      activityId,
      placeId,
      placeActivityTopicId: topic.id,
      name,
      orderBy: n + 1,
      ...(time && timesOf([clock[0], ...time])),
      ...(typeof who === 'string' ? { speakerNames: who } : who),
    }),
  )
  return { topic, talks }
}

/**
 * The name has to be among the seeded experts: a missing one throws here, while the agenda is
 * being built.
 */
const called = (name: string) => [experts.value.find((expert) => expert.name === name)!.id]

/**
 * The odd cases are useful ones: two talks that overlap (09:00-09:40 and 09:30-10:00), a topic
 * over three days without talks, and a talk without a time. titleChanges finds three of these
 * talks by their exact title, so rename them in both places.
 */
const annual = () => [
  topicWith(
    10011,
    '开幕式与主旨报告',
    [0, '09:00', '10:30'],
    [
      ['大会致辞', ['09:00', '09:20'], '唐嘉木'],
      ['心衰诊疗新进展', ['09:20', '09:50'], { scheduleGuestIds: called('林知远') }],
      ['房颤综合管理', ['09:50', '10:30'], '沈星河'],
    ],
    { topicSpeakerIds: called('陈一诺') },
  ),
  topicWith(
    10011,
    '青年医师论坛',
    [-1, '14:00', '15:30'],
    [
      ['病例擂台', ['14:00', '14:30'], '许文博'],
      ['临床研究从哪里开始', ['14:30', '15:00'], '何景行'],
      ['基层随访一年记', ['15:00', '15:30'], '宋时雨'],
    ],
  ),
  topicWith(10011, '闭幕与表彰', [1, '16:00', '17:00'], [['优秀论文颁奖', ['16:00', '16:40'], '温如玉']]),
  topicWith(
    10012,
    '心脏影像论坛',
    [0, '09:00', '10:30'],
    [
      ['超声读片', ['09:00', '09:40'], '陆清扬'],
      ['负荷试验', ['09:30', '10:00'], { scheduleSpeakerIds: called('袁若琳') }],
      ['磁共振进展', ['10:00', '10:30'], { scheduleGuestIds: called('陈一诺') }],
    ],
  ),
  topicWith(10012, '壁报交流', [-1, '09:00', '17:00', 1], []),
  topicWith(
    10013,
    '护理质量论坛',
    [0, '14:00', '14:40'],
    [
      ['专科护士培养', ['14:00', '14:40'], { scheduleGuestIds: called('孟子涵') }],
      ['应急演练', undefined],
    ],
  ),
]

/** 120 topics of ten talks: 8 halls, 3 days, 5 a day */
function congress() {
  const { id, startTime, places } = activityOf('1003')
  // topicWith wants days counted from today, so the conference's start is turned into such a
  // number first.
  const first = daysBetween(stamp(), startTime)
  const speakers = experts.value.filter(({ activityId }) => activityId === id)
  // Minutes since midnight become a time of day: 590 gives 9 and 50, so '09:50'.
  const clock = (minutes: number) =>
    [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':')
  return Array.from({ length: 120 }, (_, n) => {
    // All eight halls are filled before the next slot begins. Topic n = 47 is in hall 7, slot 5,
    // which is the first slot of the second day.
    const [hall, slot] = [n % 8, Math.floor(n / 8)]
    // Slots start 110 minutes apart from 08:00 and last 100, which leaves ten minutes between
    // them. The fifth runs from 15:20 to 17:00.
    const start = 480 + (slot % 5) * 110
    const parts = Array.from({ length: 10 }, (_, talk): Part => {
      // The list starts over when it runs out, so a few experts are enough, but there has to be at
      // least one.
      const speaker = speakers[(n * 10 + talk) % speakers.length]!
      const time = [clock(start + talk * 10), clock(start + talk * 10 + 10)] as [string, string]
      return [`病例讨论 ${n + 1}-${talk + 1}`, time, { scheduleGuestIds: [speaker.id] }]
    })
    const day = first + Math.floor(slot / 5)
    return topicWith(places[hall]!.id, `多学科专场 ${n + 1}`, [day, clock(start), clock(start + 100)], parts)
  })
}

/**
 * Topics and talks are taken from one build. Built separately, they would draw different ids, and
 * the talks would point to topics that don't exist.
 */
const seeded = records(() => [...annual(), ...congress()])
export const topics = records(() => seeded.value.map(({ topic }) => topic))
export const talks = records(() => seeded.value.flatMap(({ talks }) => talks))

// ---------- In the copy of a conference ----------

type NewIds = Map<string, string | number>

/** In its own halls, and with those experts who came along */
export function copyAgenda(from: string, to: string, halls: NewIds, guests: NewIds) {
  // Halls are looked up by their old id as text. One without a counterpart leaves ''.
  const placeOf = ({ placeId }: Topic | Talk) => halls.get(String(placeId)) ?? ''
  // Experts who have no new id drop out of the list instead of leaving a gap.
  const invited = (ids: Ids) => ids.flatMap((id) => guests.get(String(id)) ?? [])
  // Topics have to be copied first: the map from old to new ids that comes back is what ties the
  // copied talks to the copied topics.
  const copied = copyRecords(topics, from, to, (topic) => ({
    ...topic,
    placeId: placeOf(topic),
    topicSpeakerIds: invited(topic.topicSpeakerIds),
    topicGuestIds: invited(topic.topicGuestIds),
    topicDiscussIds: invited(topic.topicDiscussIds),
  }))
  copyRecords(talks, from, to, (talk) => ({
    ...talk,
    placeId: placeOf(talk),
    placeActivityTopicId: copied.get(String(talk.placeActivityTopicId)) ?? '',
    scheduleGuestIds: invited(talk.scheduleGuestIds),
    scheduleSpeakerIds: invited(talk.scheduleSpeakerIds),
    scheduleDiscussIds: invited(talk.scheduleDiscussIds),
  }))
}

export function moveAgenda(of: string, later: (time: string) => string) {
  // This changes the records in place. Times that are null or '' stay so, because &&= doesn't call
  // later for them.
  for (const one of [...topics.value, ...talks.value].filter(({ activityId }) => activityId === of)) {
    one.startTime &&= later(one.startTime)
    one.endTime &&= later(one.endTime)
  }
}

// ---------- As replies show them ----------

export const sameId = (a: unknown, b: unknown) => String(a) === String(b)
/**
 * An empty name also means that the hall no longer exists, and inPlace drops rows by that sign.
 */
export const placeName = (activityId: string, placeId: unknown) =>
  placesOf(activityId).find(({ id }) => sameId(id, placeId))?.name ?? ''

/** 1 has said yes, 2 no, 0 nothing yet */
const confirmed = (expert: Expert) => (hasDeclined(expert) ? 2 : Number(expert.isAttend))
/**
 * Ids whose expert can't be found are left out, so the list may be shorter than the ids beside it
 * in the reply.
 */
const people = (ids: Ids) =>
  ids.flatMap((id) => {
    const expert = expertOf(id)
    if (!expert) return []
    const { id: activityGuestId, name, unit } = expert
    return [{ activityGuestId, name, unit, confirmStatus: confirmed(expert) }]
  })

export const topicOf = (talk: Talk) => topics.value.find(({ id }) => sameId(id, talk.placeActivityTopicId))
/**
 * The reply's names don't mean the same as in topicRow: here activityGuests come from the guest
 * ids and activitySpeakers are the hosts, while for a topic activitySpeakers chair and
 * activityGuests host.
 */
const talkRow = (talk: Talk) => ({
  ...talk,
  placeName: placeName(talk.activityId, talk.placeId),
  topicName: topicOf(talk)?.name,
  activityGuests: people(talk.scheduleGuestIds),
  activitySpeakers: people(talk.scheduleSpeakerIds),
  activityDiscuss: people(talk.scheduleDiscussIds),
})

/** As the topic counts them; a move and a shift go by this order */
const talksOf = (topic: unknown) =>
  talks.value
    .filter(({ placeActivityTopicId }) => sameId(placeActivityTopicId, topic))
    .sort((a, b) => a.orderBy - b.orderBy || (a.startTime ?? '9').localeCompare(b.startTime ?? '9'))

const topicRow = (topic: Topic) => ({
  ...topic,
  placeName: placeName(topic.activityId, topic.placeId),
  activitySpeakers: people(topic.topicSpeakerIds),
  activityGuests: people(topic.topicGuestIds),
  activityDiscuss: people(topic.topicDiscussIds),
})

/** What is in a hall that was deleted is gone with it. */
export const inPlace = <Row extends Topic | Talk>(rows: Row[], query: Call['query']) =>
  matching(
    rows.filter(({ activityId }) => activityId === query.activityId),
    query,
  )
    .filter(({ activityId, placeId }) => placeName(activityId, placeId))
    .sort((a, b) => (a.startTime ?? '9').localeCompare(b.startTime ?? '9'))

// ---------- Topics ----------

const ofTopics = '/place/placeactivitytopic'

/** What others choose from: of its time, a topic tells no more than the day */
const topicBrief = ({ id, name, placeId, startTime }: Topic) => ({
  id,
  name,
  placeId,
  activityDate: startTime.slice(0, 10),
})
/** Read alone, a topic doesn't say when it takes place */
const topicAlone = (topic: Topic) => ({
  ...topic,
  activityId: undefined,
  startTime: undefined,
  endTime: undefined,
  orderBy: undefined,
})

keep(
  ofTopics,
  topics,
  { one: 'placeActivityTopic', check: newTopic, show: topicAlone },
  {
    'GET /findByActivityId/:id': (_call, activityId = '') => ({
      result: inPlace(topics.value, { activityId }).map(topicBrief),
    }),
    'POST /delete': (call) => {
      // Compared as text, since a talk may hold its topic's id as a number or as a string.
      const gone = idsOf(call)
      topics.value = topics.value.filter(({ id }) => !gone.includes(String(id)))
      // The talks go with their topic; otherwise they would stay in the lists without a topic
      // name.
      talks.value = talks.value.filter((talk) => !gone.includes(String(talk.placeActivityTopicId)))
    },
  },
)

// ---------- Talks ----------

export const ofTalks = '/place/placeactivitytopicschedule'

/** Read alone, a talk doesn't say which place it has in its topic */
const talkAlone = (talk: Talk) => ({
  ...talk,
  activityId: undefined,
  orderBy: undefined,
  speakerNames: undefined,
})

/**
 * Callers can rely on getting the record itself, so assigning to it changes the agenda. An unknown
 * id ends the request with a refusal.
 */
function find(id: unknown): Talk {
  const talk = talks.value.find((one) => sameId(one.id, id))
  if (!talk) throw new Refusal('讲题不存在或已删除')
  return talk
}

function change(call: Call) {
  const talk = find(call.body.id)
  // A body without a name counts as unchanged, so an update that only moves the times logs
  // nothing.
  const { name = talk.name } = call.body
  // This has to come before the assignment, because noteTitle reads the old title from the talk.
  if (name !== talk.name) noteTitle(talk, name, userOf(call).username)
  // The id is put back from the record. The body may bring it as text, and titleRow compares ids
  // strictly, so the log would lose its talk.
  Object.assign(talk, call.body, { id: talk.id })
}

/**
 * The T makes the text a form that Date.parse reads as local time. 09:50 and 15 minutes give
 * 10:05, negative minutes go back, and a missing time stays missing.
 */
const later = (time: string | null, minutes: number) =>
  time && stamp(0, undefined, new Date(Date.parse(time.replace(' ', 'T')) + minutes * 60_000))

keep(
  ofTalks,
  talks,
  { one: 'placeActivityTopicSchedule', check: newTalk, show: talkAlone },
  {
    'GET /list': ({ query }) => {
      // Paging comes first, so halls, topics and experts are looked up only for the rows of this
      // page.
      const { page } = paged(inPlace(talks.value, query), query)
      return { page: { ...page, list: page.list.map(talkRow) } }
    },
    'GET /listByTopic': ({ query }) => {
      // The page counts topics; each brings all its talks, however many.
      const { page } = paged(inPlace(topics.value, query), query)
      const list = page.list.map((topic) => ({
        ...topicRow(topic),
        placeActivityTopicScheduleEntities: talksOf(topic.id).map(talkRow),
      }))
      return { page: { ...page, list } }
    },
    'POST /update': change,
    'POST /quickUpdate': change,
    'POST /shiftTimes': ({ body }) => {
      const talk = find(body.scheduleId)
      const all = talksOf(talk.placeActivityTopicId)
      // The talk itself and those behind it move, the earlier ones stay: from the third of ten,
      // eight are shifted. Talks without a time are counted, too, though they stay without one.
      const moved = all.slice(all.indexOf(talk))
      for (const one of moved) {
        one.startTime = later(one.startTime, body.shiftMinutes)
        one.endTime = later(one.endTime, body.shiftMinutes)
      }
      return { updatedCount: moved.length }
    },
    'POST /move': ({ body }) => {
      const talk = find(body.scheduleId)
      const all = talksOf(body.topicId)
      // The first one up asks for index -1 and the last one down for an index past the end. Both
      // give undefined, hence the refusal.
      const other = all[all.indexOf(talk) + (body.direction === 'up' ? -1 : 1)]
      if (!other) throw new Refusal('已经到头了')
      // Two neighbours trade start, end and order, so the slots stay where they are and only their
      // talks change.
      const slotOf = ({ startTime, endTime, orderBy }: Talk) => ({ startTime, endTime, orderBy })
      // Both slots are copied before either is written. Otherwise the second assignment would hand
      // back what the first had just overwritten.
      const [mine, theirs] = [slotOf(talk), slotOf(other)]
      Object.assign(talk, theirs)
      Object.assign(other, mine)
    },
  },
)

// ---------- Changed titles ----------

interface TitleChange {
  id: number
  activityId: string
  placeId: string | number
  scheduleId: number
  sourceType: 'EXPERT' | 'ADMIN'
  /** The expert, where one changed it */
  guestName?: string
  syncByUser?: string
  /**
   * Despite the name, this is the talk's title, not its topic's. It is empty where there was none.
   */
  oldTopicName: string
  newTopicName: string
  changeTime: string
  remark?: string
}

const titleChanges = records<TitleChange[]>(() => {
  const of = (name: string) => {
    const { id: scheduleId, activityId, placeId } = talks.value.find((talk) => talk.name === name)!
    // The talk's present title is the new one, so the seeded log agrees with the agenda.
    return { id: ++lastId, activityId, placeId, scheduleId, newTopicName: name }
  }
  return [
    {
      ...of('心衰诊疗新进展'),
      sourceType: 'EXPERT',
      guestName: '林知远',
      oldTopicName: '心衰诊疗进展',
      changeTime: stamp(-2, '21:14:00'),
    },
    {
      ...of('磁共振进展'),
      sourceType: 'ADMIN',
      syncByUser: 'admin',
      oldTopicName: '心脏磁共振新进展',
      changeTime: stamp(-3, '10:05:00'),
      remark: '与手册统一',
    },
    {
      ...of('应急演练'),
      sourceType: 'ADMIN',
      syncByUser: 'admin',
      oldTopicName: '',
      changeTime: stamp(-5, '16:40:00'),
    },
  ]
})

function noteTitle({ id: scheduleId, activityId, placeId, name }: Talk, newTopicName: string, by: string) {
  const titles = { oldTopicName: name, newTopicName, changeTime: stamp() }
  const what = { id: ++lastId, activityId, placeId, scheduleId }
  // The newest goes first, the order the seeded entries have as well.
  titleChanges.value.unshift({ ...what, sourceType: 'ADMIN', syncByUser: by, ...titles })
}

/**
 * Hall, topic and time are those of today, not of the moment of the change. Once the talk is
 * deleted, topic and time are undefined, but the entry stays.
 */
function titleRow(change: TitleChange) {
  const talk = talks.value.find(({ id }) => id === change.scheduleId)
  // The end shows only its time of day: 2027-01-03 from 09:20 to 09:50 becomes '01-03
  // 09:20-09:50'.
  const [from, until] = [talk?.startTime, talk?.endTime]
  return {
    ...change,
    placeName: placeName(change.activityId, change.placeId),
    topicName: talk && topicOf(talk)?.name,
    scheduleTimeText: from && until && `${from.slice(5, 16)}-${until.slice(11, 16)}`,
    taskType: change.sourceType === 'EXPERT' ? 'EXPERT_TOPIC' : 'ADMIN_UPDATE',
    taskTypeName: change.sourceType === 'EXPERT' ? '专家改题' : '日程更新',
  }
}

const ledger = '/activity/activitytopicchangelog'
const titlesOf = (query: Call['query']) => matching(titleChanges.value.map(titleRow), query)

// It counts what the list would find for the same query, across all pages.
on(`GET ${ledger}/summary`, ({ query }) => {
  const found = titlesOf(query)
  const count = (type: string) => found.filter(({ sourceType }) => sourceType === type).length
  return { total: found.length, expertCount: count('EXPERT'), adminCount: count('ADMIN') }
})
on(`GET ${ledger}/list`, ({ query }) => paged(titlesOf(query), query))

// ---------- Documents ----------

export const csv = (rows: unknown[][]) =>
  new FileReply('agenda.csv', `\uFEFF${rows.map((row) => row.join()).join('\n')}`, 'text/csv')

/**
 * The name is taken out of the query so that inPlace doesn't hold it against the title. It is
 * looked for in the whole row instead, so a speaker or hall is found as well. With a date, talks
 * without a start drop out.
 */
const named = ({ name, ...query }: Call['query']) =>
  inPlace(talks.value, query)
    .map(talkRow)
    .filter(({ startTime }) => !query.date || startTime?.startsWith(query.date))
    .filter((talk) => finds(name, JSON.stringify(talk)))

// All three addresses answer with the same table. A missing time or topic becomes an empty cell.
for (const document of ['exportScheduleWord', 'exportScheduleWordWithPageBreak', 'exportScheduleExcel'])
  on(`GET ${ofTalks}/${document}`, ({ query }) =>
    csv(named(query).map((talk) => [talk.startTime, talk.placeName, talk.topicName, talk.name])),
  )
on(`GET ${ledger}/export`, ({ query }) =>
  csv(titlesOf(query).map((row) => [row.changeTime, row.oldTopicName, row.newTopicName])),
)

// ---------- The attendees' site ----------

const styles = records<Record<string, string>>(() => ({ [ANNUAL]: 'modern' }))
on(`GET ${ofTalks}/getScheduleTemplate/:id`, (_call, id = '') => ({
  scheduleTemplate: styles.value[id] ?? 'new',
}))
on(`POST ${ofTalks}/updateScheduleTemplate`, ({ body }) => {
  styles.value[body.activityId] = body.scheduleTemplate
})

const dismissed = records<string[]>(() => [])
/**
 * The mark depends on the conference alone, so one dismissal holds for all its posters, later ones
 * included.
 */
const posterOf = (activityId?: string) => `poster-${activityId}`
/** Nobody is reminded of a poster that has been read into the agenda. */
export const posterRead = (activityId: string) => void dismissed.value.push(posterOf(activityId))
on(`GET ${ofTalks}/aiImport/cmsAgendaHint`, ({ query, origin }) => {
  const fingerprint = posterOf(query.activityId)
  const posters = agendaPosters(query.activityId)
  if (!posters.length) return { data: { shouldRemind: false } }
  return {
    data: {
      fingerprint,
      shouldRemind: !dismissed.value.includes(fingerprint),
      reasonText: '微官网的日程长图尚未入库，可交给 AI 拆分专题、时段与讲者',
      agendaCandidates: posters.map(({ id, title, url }) => ({
        cmsId: id,
        title,
        fileType: 'image',
        updatedAt: stamp(-3),
        fileUrl: url.startsWith('/') ? origin + url : url,
      })),
    },
  }
})
on(
  `POST ${ofTalks}/aiImport/cmsAgendaHint/dismiss`,
  ({ body }) => void dismissed.value.push(body.fingerprint),
)

on('GET /activity/activity/dateBetween/:id', (_call, id) => ({ result: daysOf(activityOf(id)) }))
