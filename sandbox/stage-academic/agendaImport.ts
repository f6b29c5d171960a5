/*
 * Turns an agenda, given as text, file or link, into topics and talks in steps that the browser
 * drives. A create route stores a task, parse starts it, and repeated status requests end with a
 * preview that readAgenda and match have built. The browser may send an edited preview back to be
 * matched again. Confirm then writes the preview it is sent, not the stored one, into the records
 * of agenda.ts and the expert list. Until then, reading and matching leave the agenda as it is.
 */
import {
  inPlace,
  newTalk,
  newTopic,
  ofTalks,
  placeName,
  posterRead,
  talks,
  topics,
  type Ids,
  type Talk,
} from './agenda.ts'
import { on, records, Refusal, stamp, type Call } from '../core.ts'
import { archive, expertOf, experts, newExpert, type Expert } from './experts.ts'
import { cellsOf, newId } from '../keep.ts'
import { addPlace } from '../places.ts'
import { activityOf, daysOf, placesOf } from '../world.ts'

/** The AI that reads agendas: a text as it stands, all pictures alike. What it finds here already is computed. */
interface Task {
  id: string
  activityId: string
  /** The hall that was chosen for it */
  placeId: string
  sourceFileName: string
  sourceType: string
  /**
   * Empty for files and links; readAgenda then takes the picture's lines instead.
   */
  text: string
  status: 'PENDING' | 'PARSING' | 'AWAITING_CONFIRM' | 'COMPLETED' | 'PARSE_FAILED'
  /** How often somebody has asked how far it is */
  polls: number
  /**
   * Settled when the task is created, and decides whether reading ends in a preview or in
   * PARSE_FAILED.
   */
  errorMessage: string
  createTime: string
  preview?: Preview
}

interface Person {
  name: string
  unit?: string
  duties?: string
  personKey?: string
}

interface Item {
  speechTopic: string
  /**
   * Written as 2027/01/03 09:00, with slashes and no seconds. timeOf turns it into the agenda's
   * form on import.
   */
  scheduleStartTime: string
  scheduleEndTime: string
  speakers: Person[]
  moderators: Person[]
  discussants: Person[]
  matchedScheduleId: number | null
  /**
   * SKIP leaves the talk that is there untouched. With another value, the talk in
   * matchedScheduleId is overwritten, or a new one is made if there is none.
   */
  mergePolicy: string
  [field: string]: unknown
}

interface PreviewTopic {
  topicName: string
  topicDate: string
  detectedPlaceName: string
  /**
   * Either this names a hall or createNewPlace asks for one. If neither does, the topic is
   * imported without a hall.
   */
  targetPlaceId: string | number | null
  createNewPlace: boolean
  chairpersons: Person[]
  moderators: Person[]
  discussants: Person[]
  schedules: Item[]
  [field: string]: unknown
}

interface Resolution extends Person {
  /**
   * Ties the decision to the people in the preview who carry the same key.
   */
  personKey: string
  resolvedAction: string
  targetActivityGuestId: string | number | null
  targetArchiveGuestId: string | number | null
  [field: string]: unknown
}

interface Preview {
  topics: PreviewTopic[]
  personResolutions: Resolution[]
  [field: string]: unknown
}

const family = `${ofTalks}/aiImport`
const tasks = records<Task[]>(() => [])
let lastId = 260_400

function find(id?: string): Task {
  const task = tasks.value.find((one) => one.id === id)
  if (!task) throw new Refusal('导入任务不存在或已删除')
  return task
}

// ---------- A new task ----------

function create(sourceType: string, nameOf: (call: Call) => string) {
  return (call: Call) => {
    // Fields may come in the query or in the body, and the body wins. The default covers only a
    // missing placeId, so null is caught again below, where String would make it 'null'.
    const { activityId, placeId = '', text = '' } = { ...call.query, ...call.body }
    // A text that contains 失败 is bound to fail, which lets that path be tried on purpose.
    const task: Task = {
      id: `AI${++lastId}`,
      activityId: String(activityId),
      placeId: String(placeId ?? ''),
      sourceFileName: nameOf(call),
      sourceType,
      text,
      status: 'PENDING',
      polls: 0,
      createTime: stamp(),
      errorMessage: text.includes('失败') ? '文本中没有可识别的日期与时段，请补充后重试' : '',
    }
    // The newest goes first; recentTasks relies on that when it cuts the list.
    tasks.value.unshift(task)
    return { result: { taskId: task.id } }
  }
}

/**
 * The file name is the last part of the path, decoded: /files/a%20b.png gives 'a b.png'.
 */
const lastPart = (url: string) => decodeURIComponent(url.split('/').at(-1)!)
on(
  `POST ${family}/createTask`,
  create('DOCUMENT', ({ body }) => body.file.name),
)
on(
  `POST ${family}/createTextTask`,
  create('TEXT', ({ body }) => `${body.text.slice(0, 12)}…`),
)
on(
  `POST ${family}/createUrlTask`,
  create('URL', ({ query }) => lastPart(query.fileUrl!)),
)
on(
  `POST ${family}/createMultiUrlTask`,
  create('MULTI_URL', ({ body }) => `${body.fileNames[0]} 等 ${body.fileUrls.length} 份`),
)

// ---------- Reading ----------

const stages = [
  ['OCR', '正在识别文字与版面...'],
  ['MATCH', '正在匹配会场、讲题与专家档案...'],
] as const

on(`POST ${family}/capability`, () => ({ result: { modelName: '云杉多模态识图', visionSupported: true } }))
// This only marks the task, the work is done by the status requests. The polls aren't set back, so
// a task that was read before is read again at the first request.
on(`POST ${family}/parse/:id`, (_call, id) => {
  const task = find(id)
  task.status = 'PARSING'
  return { result: { status: task.status } }
})

/** Two are told how far it is; the next one, that it is read. */
on(`POST ${family}/status/:id`, (_call, id) => {
  const task = find(id)
  const { errorMessage } = task
  // The first two requests raise polls to 1 and 2, the third finds 2 and reads. The status changes
  // here, so the index into stages below stays within its two entries.
  if (task.status === 'PARSING' && task.polls === stages.length) {
    task.status = errorMessage ? 'PARSE_FAILED' : 'AWAITING_CONFIRM'
    if (!errorMessage) task.preview = match(task, readAgenda(task))
  }
  if (task.status !== 'PARSING') return { result: { status: task.status, errorMessage } }
  const [parseStage, progressMessage] = stages[task.polls++]!
  // polls has been raised already, so the log includes the stage that is being reported.
  const progressLogs = stages.slice(0, task.polls).map(([, text]) => text)
  return { result: { status: task.status, parseStage, progressMessage, progressLogs } }
})

/** What every picture says. 罗敬之 speaks where they are invited. */
function posterOf(activityId: string) {
  const isInvited = experts.value.some((one) => one.activityId === activityId && one.name === '罗敬之')
  // The second line is the heading that counts, being the last one before a talk. The last talk
  // names no speaker, which brings up a warning.
  return [
    `${activityOf(activityId).name}　分会场日程`,
    '国际厅　瓣膜病论坛',
    `09:00-09:30　介入时机　沈若谷（Dept. of Cardiology, Linjiang University）${isInvited ? '、罗敬之' : ''}`,
    '09:30-10:00　术后管理　方思齐',
    '10:00-10:30　心衰诊疗新进展',
  ]
}

/**
 * Takes 9:00 as well as 09:00 and several kinds of dash. Something has to follow the end time
 * after a blank, or the line counts as a heading.
 */
const timed = /^(\d\d?:\d\d)\s*[-–—~～至]\s*(\d\d?:\d\d)\s+(.+)$/

const gaps = [/\t/, / {2,}/]
/** A single blank parts words only beside Chinese: English titles and names have blanks of their own. */
const blank = /(?<=[\p{Script=Han}）])\s+|(?<![\s、，,])\s+(?=\p{Script=Han})/u
/** Titles have such blanks, too (「瓣膜病 TAVR 治疗进展」): the last one outside brackets parts them from the speakers. */
const titleAndNames = new RegExp(`^(.+)(?:${blank.source})(?![（(、，,]|[^（]*）)(.+)$`, 'u')

/** "讲题（讲者 单位）" instead of "讲题 讲者（单位）" */
const inBrackets = /^(\S+\s+[^\s（]+)（(\S+)\s+(.+)）$/

/** 「张 三」, as long as other names */
const spread = /(?<!\p{Script=Han})(\p{Script=Han})\s+(\p{Script=Han})(?!\p{Script=Han})/gu

/**
 * Undefined means that the line doesn't begin with a time, and readAgenda then takes it for a
 * heading.
 */
export function talkIn(sourceText: string, row: number, day: string): Item | undefined {
  // Blanks inside names have to go first. From （王 伟 ETH） the second step would otherwise take 王 as
  // the name and 伟 ETH as the unit; so it becomes 王伟（ETH）.
  const line = sourceText.replace(spread, '$1$2').replace(inBrackets, '$1 $2（$3）')
  const [, from, until = '', what = ''] = timed.exec(line) ?? []
  if (!from) return undefined
  const cells = cellsOf(what, ...gaps)
  // Real columns win: title, speakers, unit. Without them the pattern parts title and names, and
  // if that fails, as for 'Coffee Break', the whole text is the title.
  const [speechTopic = '', who = '', itsUnit] =
    cells.length > 1 ? cells : (titleAndNames.exec(what)?.slice(1) ?? cells)
  // A comma with a closing bracket ahead of it, and no opening one in between, belongs to a unit:
  // '王伟 (ETH, Zürich), Ingeborg Müller' makes two people, not three.
  const speakers = who
    .split(/\s*[、，,](?![^（(]*[）)])\s*/)
    .filter(Boolean)
    .map((words) => {
      // Without brackets the whole text is the name, and the unit is that of the line's third
      // column, if it has one.
      const [, name = words, unit = itsUnit] = /^(.+?)\s*[（(](.+)[）)]$/.exec(words) ?? []
      return { name, unit }
    })
  // Hours are padded to two digits, because isReversed compares these times as text and '9:30'
  // would come after '10:00'.
  return {
    speechTopic,
    speakers,
    sourceText,
    moderators: [],
    discussants: [],
    speakerUnits: speakers.map(({ unit = '' }) => unit),
    timeSlot: `${from}-${until}`,
    scheduleStartTime: `${day} ${from.padStart(5, '0')}`,
    scheduleEndTime: `${day} ${until.padStart(5, '0')}`,
    sourceRows: [row],
    rowIndex: row,
    confidence: 0.96,
    matchedScheduleId: null,
    mergePolicy: 'CREATE',
  }
}

/** 「1月3日」, 「2027-01-03 星期日」, 「1/3（周日）」 or 「第一天」 */
const dayNames =
  /[（(]?(?:第[一二三四五六七]天|\d{4}[年/.-]\d+[月/.-]\d+日?|\d+\s*[月/]\s*\d+\s*[日号]?)(?:\s*[（(]?(?:星期|周)[一二三四五六日天])?[）)]?/g
/**
 * Only the last two numbers count, so 2027-01-03 and 1月3日 both give '1,3'. A text without numbers
 * gives undefined, which equals no day.
 */
const monthAndDate = (text: string) => text.match(/\d+/g)?.slice(-2).map(Number).join()

/**
 * Talks begin with their time; the line above them names hall and topic. A day that is named holds for all below it, if
 * the conference has it. A text without times says as little as a picture.
 */
function readAgenda({ activityId, text }: Task): Preview {
  const days = daysOf(activityOf(activityId)).map((day) => day.replaceAll('-', '/'))
  // Until a heading names another day, talks are placed on the conference's last one.
  let day = days.at(-1)!
  const typed = text.split('\n').map((line) => line.trim())
  // One line with a time is enough for the text to be read as typed. Otherwise the picture's lines
  // replace all of it.
  const lines = typed.some((line) => timed.test(line)) ? typed.filter(Boolean) : posterOf(activityId)
  const topics: PreviewTopic[] = []
  let heading = ''
  for (const [n, line] of lines.entries()) {
    const talk = talkIn(line, n + 1, day)
    // A topic begins at the first talk below a heading, or at the very first talk if nothing
    // stands above it. Further talks join the latest topic.
    if (talk && (heading || !topics.length)) {
      // The day's name is cut out first so that it doesn't end up in the topic's name.
      const words = cellsOf(heading.replace(dayNames, '').trim(), ...gaps, blank).filter(Boolean)
      const place = words.length > 1 || /[场厅室]$/.test(words[0] ?? '') ? words.shift()! : ''
      topics.push({
        topicName: words.join(' ') || '会议日程',
        topicDate: day,
        detectedPlaceName: place,
        targetPlaceId: null,
        createNewPlace: false,
        sourceRows: [n],
        sourceText: heading,
        chairpersons: [],
        moderators: [],
        discussants: [],
        schedules: [],
      })
    }
    if (talk) topics.at(-1)!.schedules.push(talk)
    // Of several headings in a row, only the last names hall and topic; a day in an earlier one
    // still counts. A talk clears the heading, so the next talk opens no new topic.
    heading = talk ? '' : line
    const [named = ''] = heading.match(dayNames) ?? []
    // Either the count fits, as 第二天 does for index 1, or month and date do.
    const isNamed = (one: string, index: number) =>
      named.includes(`第${'一二三四五六七'[index]}天`) || monthAndDate(one) === monthAndDate(named)
    // A day the conference doesn't have changes nothing, and the one before goes on.
    day = days.find(isNamed) ?? day
  }
  return { topics, personResolutions: [], sourceDocumentLines: lines }
}

// ---------- What the conference has of it ----------

const rolesOf = (record: PreviewTopic | Item): Person[][] =>
  [record.chairpersons, record.speakers, record.moderators, record.discussants].filter(Array.isArray)

function match({ activityId, placeId }: Task, preview: Preview): Preview {
  for (const topic of preview.topics) {
    const place = placesOf(activityId).find(({ name }) => name === topic.detectedPlaceName)
    // A hall that was chosen earlier stays. Next comes the one whose name was read, then the one
    // chosen for the task. If a new hall is wanted, no other is put in.
    if (!topic.createNewPlace) topic.targetPlaceId ||= place?.id ?? (placeId || null)
    // A new hall is proposed only where a name was read and nothing else fits; without a name the
    // target stays null.
    topic.createNewPlace = !topic.targetPlaceId && !!topic.detectedPlaceName
    for (const item of topic.schedules) matchItem(activityId, item)
  }
  const personResolutions = resolve(activityId, preview)
  const existingPlaces = placesOf(activityId).map(({ id, name }) => ({ id, name }))
  // The new findings are spread last, so they replace those that an edited preview brings back
  // from the round before.
  return { ...preview, ...flagsOf(preview.topics), personResolutions, existingPlaces }
}

function matchItem(activityId: string, item: Item) {
  // Only the exact title counts, and only talks whose hall still exists are searched.
  const there = inPlace(talks.value, { activityId }).find(({ name }) => name === item.speechTopic)
  const speakers = there?.scheduleGuestIds.flatMap((id) => expertOf(id) ?? []) ?? []
  // A talk that is there already is kept unless somebody chose to overwrite it. Once the title
  // fits none, the item can only be created, whatever was chosen before.
  if (there && item.mergePolicy === 'CREATE') item.mergePolicy = 'SKIP'
  if (!there) item.mergePolicy = 'CREATE'
  // Speakers outside the expert list have no ids, so their names come from the talk's own text.
  const names = speakers.map(({ name }) => name).join('、') || there?.speakerNames
  Object.assign(item, {
    matchStatus: there ? 'MATCHED' : 'NEW',
    matchedScheduleId: there?.id ?? null,
    existingSummary: there
      ? [there.startTime?.slice(5, 16), names, placeName(activityId, there.placeId)]
          .filter(Boolean)
          .join(' · ')
      : '',
    hasLockedServiceFee: speakers.some(({ payStatus }) => payStatus === 1),
  })
}

/** One entry a person; what was decided before stays. */
function resolve(activityId: string, { topics, personResolutions }: Preview): Resolution[] {
  const found = new Map<string, Resolution>()
  // Topics and their talks go through together. They don't have the same lists of people, and
  // rolesOf leaves out those that are missing.
  const records = topics.flatMap((topic) => [topic, ...topic.schedules])
  for (const person of records.flatMap(rolesOf).flat()) {
    const { name, unit = '', duties = '' } = person
    // A key that is there is kept, so a decision survives when the name is corrected afterwards.
    // 王伟 with two different units makes two keys and two entries.
    person.personKey ||= `${name}|${unit}`
    const { personKey } = person
    const decided = personResolutions.find((one) => one.personKey === personKey)
    found.set(
      personKey,
      decided ?? { personKey, name, unit, duties, roles: ['讲者'], ...whoIs(activityId, person) },
    )
  }
  return [...found.values()]
}

function whoIs(activityId: string, { name, unit }: Person) {
  const here = experts.value.filter((expert) => expert.activityId === activityId && expert.name === name)
  const earlier = archive.value.filter((expert) => expert.name === name)
  // The middle of the mobile number is hidden: after the first three digits, four become stars.
  const toCandidate =
    (source: string) =>
    ({ id, name, mobile, unit, duties }: Pick<Expert, 'id' | 'name' | 'mobile' | 'unit' | 'duties'>) => ({
      source,
      id,
      name,
      unit,
      duties,
      mobileMask: mobile.replace(/^(\d{3})\d{4}/, '$1****'),
    })
  const candidates = [...here.map(toCandidate('ACTIVITY_GUEST')), ...earlier.map(toCandidate('ARCHIVE'))]
  // Namesakes are told apart by their unit, and an empty unit proves nothing. Without that,
  // somebody is sure only as the single candidate of all and at this conference; one namesake from
  // the archive is enough to leave it open.
  const sure =
    here.find((expert) => unit && expert.unit === unit) ?? (candidates.length === 1 ? here[0] : undefined)
  // Where it isn't sure, a new expert is the preset, and the candidates are sent along so that
  // somebody can choose another.
  const [matchStatus, resolvedAction, matchReason] = sure
    ? ['MATCHED_ACTIVITY_EXACT', 'BIND_ACTIVITY_GUEST', '']
    : candidates.length
      ? ['AMBIGUOUS_ARCHIVE_CANDIDATES', 'CREATE_NEW', '本会与往期专家库中有同名专家']
      : ['NEW_GUEST', 'CREATE_NEW', '']
  const targetActivityGuestId = sure?.id ?? null
  return {
    matchStatus,
    resolvedAction,
    matchReason,
    candidates,
    targetActivityGuestId,
    targetArchiveGuestId: null,
    preserveExistingUnit: true,
    syncToPublicArchive: false,
    lockedServiceFee: sure?.payStatus === 1,
  }
}

const flags: [code: string, level: string, message: string, is: (item: Item) => boolean][] = [
  ['SCHEDULE_TITLE_EMPTY', 'error', '讲题名称为空', (item) => !item.speechTopic],
  ['SCHEDULE_TIME_REVERSED', 'error', '结束时间早于开始时间', isReversed],
  ['SCHEDULE_TIME_EMPTY', 'warn', '未识别到开始时间', (item) => !item.scheduleStartTime],
  ['SCHEDULE_SPEAKER_MISSING', 'warn', '未识别到讲者', (item) => !item.speakers.length],
]
/**
 * Comparing text works because both begin with the year and have the same width. Equal times
 * aren't reversed, nor is a missing end.
 */
function isReversed({ scheduleStartTime, scheduleEndTime }: Item) {
  return !!scheduleEndTime && scheduleEndTime < scheduleStartTime
}

/**
 * The two indexes lead back to the item in the preview. One item may turn up several times, once
 * for each flag that applies.
 */
function flagsOf(topics: PreviewTopic[]) {
  const found = topics.flatMap(({ schedules }, topicIndex) =>
    schedules.flatMap((item, scheduleIndex) =>
      flags.flatMap(([code, level, text, is]) =>
        is(item)
          ? [{ code, level, message: `「${item.speechTopic}」${text}`, topicIndex, scheduleIndex }]
          : [],
      ),
    ),
  )
  const ofLevel = (wanted: string) => found.filter(({ level }) => level === wanted)
  return { errors: ofLevel('error'), warnings: ofLevel('warn') }
}

on(`POST ${family}/task/:id`, (_call, id) => {
  const { sourceFileName, preview } = find(id)
  return { result: { sourceFileName, preview } }
})
// Both requests do the same. The edited preview replaces the stored one and is matched again, so
// halls, people and flags fit the edits.
for (const call of ['matchPreview', 'revalidate'])
  on(`POST ${family}/${call}/:id`, ({ body }, id) => {
    const task = find(id)
    return { result: (task.preview = match(task, body as Preview)) }
  })

// ---------- Into the agenda ----------

/** Whoever confirms twice imports twice. */
on(`POST ${family}/confirm/:id`, ({ body }, id) => {
  const task = find(id)
  const { topics: read, personResolutions } = body.preview as Preview
  const count = { topicCount: 0, scheduleCount: 0, skippedScheduleCount: 0, createdPlaceCount: 0 }
  const people = { reusedActivityGuestCount: 0, importedFromArchiveCount: 0, createdNewGuestCount: 0 }
  // One decision for each person: whoever speaks three times is added and counted once, and the
  // same id goes into all three talks.
  const known = new Map<string, number | string>()

  function add({ name, unit = '', duties = '' }: Person, mobile = '') {
    const expert = { id: newId(), name, unit, duties, mobile }
    experts.value.push(newExpert({ ...expert, activityId: task.activityId }))
    return expert.id
  }
  function decide(person: Person) {
    const decided = personResolutions.find(({ personKey }) => personKey === person.personKey)
    if (decided?.resolvedAction === 'BIND_ACTIVITY_GUEST') {
      people.reusedActivityGuestCount++
      return decided.targetActivityGuestId!
    }
    // Compared as text, since the id may come back as a string. Without a choice this looks for
    // 'null' or 'undefined' and finds nobody, so a new expert is made.
    const earlier = archive.value.find((one) => String(one.id) === String(decided?.targetArchiveGuestId))
    people[earlier ? 'importedFromArchiveCount' : 'createdNewGuestCount']++
    // An archived expert brings their own unit, duties and mobile number; otherwise the preview's
    // details are used.
    return add(earlier ?? { ...person, duties: decided?.duties }, earlier?.mobile)
  }
  const idsOf = (persons: Person[]): Ids =>
    persons.map((person) => {
      const key = person.personKey ?? `${person.name}|${person.unit}`
      if (!known.has(key)) known.set(key, decide(person))
      return known.get(key)!
    })

  /** Topics that name the same new hall share it. */
  function hallOf({ createNewPlace, detectedPlaceName: name, targetPlaceId }: PreviewTopic) {
    if (!createNewPlace) return targetPlaceId ?? ''
    // The hall may have been added for an earlier topic a moment ago, so it is looked up before
    // another is made.
    const there = placesOf(task.activityId).find((place) => place.name === name)
    if (there) return there.id
    count.createdPlaceCount++
    return addPlace({ activityId: task.activityId, name }).id
  }

  for (const one of read) {
    const where = { activityId: task.activityId, placeId: hallOf(one) }
    // The topic lasts from its first item's start to its last item's end, skipped ones included.
    // Without items both times are ''.
    const topic = newTopic({
      ...where,
      name: one.topicName,
      startTime: timeOf(one.schedules[0]?.scheduleStartTime) ?? '',
      endTime: timeOf(one.schedules.at(-1)?.scheduleEndTime) ?? '',
      topicSpeakerIds: idsOf(one.chairpersons),
      topicGuestIds: idsOf(one.moderators),
      topicDiscussIds: idsOf(one.discussants),
    })
    topics.value.push(topic)
    count.topicCount++
    for (const [n, item] of one.schedules.entries()) {
      // Skipping comes before idsOf, so nobody is added as an expert for a talk that isn't
      // imported.
      if (item.mergePolicy === 'SKIP') {
        count.skippedScheduleCount++
        continue
      }
      // The order counts skipped items, too: if the second of three is skipped, the others get 1
      // and 3.
      const fields: Partial<Talk> = {
        name: item.speechTopic,
        orderBy: n + 1,
        startTime: timeOf(item.scheduleStartTime),
        endTime: timeOf(item.scheduleEndTime),
        scheduleGuestIds: idsOf(item.speakers),
        scheduleSpeakerIds: idsOf(item.moderators),
        scheduleDiscussIds: idsOf(item.discussants),
      }
      // No match means null, which becomes 0, and no talk made here has that id. A talk that is
      // found takes the new fields but stays in its own topic and hall, since those go only to new
      // talks.
      const there = talks.value.find((talk) => talk.id === Number(item.matchedScheduleId))
      if (there) Object.assign(there, fields)
      else talks.value.push(newTalk({ ...where, placeActivityTopicId: topic.id, ...fields }))
      count.scheduleCount++
    }
  }
  task.status = 'COMPLETED'
  // From here on the browser is no longer told to remind anybody of this conference's poster.
  posterRead(task.activityId)
  return { result: { ...count, ...people, touchedGuestCount: known.size } }
})

/**
 * 2027/01/03 09:00 becomes 2027-01-03 09:00:00. Seconds that are there already are cut off first,
 * and an empty time gives null.
 */
const timeOf = (time?: string) => (time ? `${time.replaceAll('/', '-').slice(0, 16)}:00` : null)

// ---------- Earlier ones ----------

on(`POST ${family}/recentTasks`, ({ query }) => {
  const found = tasks.value.filter(({ activityId }) => activityId === query.activityId)
  // The preview is only counted, not sent; a task that hasn't been read yet shows 0 for both.
  const list = found.slice(0, Number(query.limit)).map(({ preview, id, ...task }) => ({
    ...task,
    taskId: id,
    topicCount: preview?.topics.length ?? 0,
    scheduleCount: preview?.topics.reduce((sum, { schedules }) => sum + schedules.length, 0) ?? 0,
  }))
  return { list }
})
on(`POST ${family}/delete/:id`, (_call, id) => {
  // The shorter list is assigned only when the filter has finished, so find still sees the full
  // one at each step.
  tasks.value = tasks.value.filter((task) => task !== find(id))
})
