/*
 * Serves the state of each hall's console, the speakers' consents, and the record of talks and log
 * entries. Live state is put together per hall by joining the places of an activity with the
 * stored reports, and the wall, the console switch and the exported hall lists all draw on that
 * join. Consents are tied to an activity through their place and to a speaker through an attendee
 * code. Talks and logs are picked by place id, and commands sent to a hall go into the same log
 * that the summary counts.
 */
import { FileReply, on, paged, records, stamp, switches } from '../core.ts'
import { matching } from '../keep.ts'
import { attendees, placesOf } from '../world.ts'

/** The halls' playback consoles: what they show, what they have shown, and what speakers allow. */

const guestOf = (code: string) => attendees.value.find((guest) => guest.code === code)!
const nameOf = (code: string) => guestOf(code).contact
const hallsOf = (activityId?: string) =>
  placesOf(activityId).map(({ id, name }) => {
    // A hall without a report gets the shared waiting one, so the result has one row for each
    // place of the activity. Reports for places outside the activity don't appear.
    const report = reports.value.find(({ placeId }) => placeId === id) ?? waiting
    // The copy is shallow: node is still the stored object, or the one shared by waiting halls, so
    // changing it in a row changes it at the source.
    return { ...report, placeId: id, placeName: name }
  })

// ---------- Now ----------

interface Node {
  online: boolean
  playing?: boolean
  stageMode?: string
  /**
   * Seconds past the planned time; absent counts as 0.
   */
  timerOvertimeSec?: number
  lastHeartbeatTime?: string
  [more: string]: unknown
}

interface Report {
  placeId?: number
  node: Node
  standbyNode?: object
}
/** What a console reports before its first talk */
const waiting: Report = {
  node: { online: true, stageMode: 'READY' },
  standbyNode: { online: true, standbySyncState: 'IN_SYNC', standbyLagMs: 40 },
}
/**
 * The first hall repeats figures from its running talk in the runs below: 1930 seconds taken less
 * 1800 planned gives 130 over, and slide 24 of 30 is the same there. Nothing computes one from the
 * other, so change both together.
 */
const reports = records<Report[]>(() => [
  {
    placeId: 10011,
    node: {
      online: true,
      playing: true,
      stageMode: 'PPT',
      watermarkActive: true,
      currentScheduleTitle: '心衰诊疗新进展',
      currentSpeakerName: nameOf('KZ-02'),
      nextScheduleTitle: '房颤综合管理',
      nextSpeakerName: nameOf('KZ-09'),
      nextHasCourseware: true,
      slideCurrent: 24,
      slideTotal: 30,
      timerRemainingSec: 0,
      timerOvertimeSec: 130,
      uptimeSec: 7920,
    },
    standbyNode: { online: true, standbySyncState: 'IN_SYNC', standbyLagMs: 40 },
  },
  {
    placeId: 10012,
    node: { online: false, lastHeartbeatTime: stamp(0, '09:02:30') },
    standbyNode: { online: true, standbySyncState: 'PRIMARY_LOST', standbyLagMs: 0 },
  },
  {
    placeId: 10013,
    node: {
      online: true,
      playing: false,
      stageMode: 'BREAK_TIMER',
      timerRemainingSec: 725,
      nextScheduleTitle: '专科护士培养',
      nextSpeakerName: nameOf('KZ-20'),
      nextHasCourseware: false,
      uptimeSec: 3300,
    },
  },
])

/**
 * Gives a number, while silentHalls gives the halls themselves. In the sample, hall 10011 is over
 * time and hall 10012 is silent.
 */
export const overtimeHalls = (activityId: string) =>
  hallsOf(activityId).filter(({ node }) => (node.timerOvertimeSec ?? 0) > 0).length
export const silentHalls = (activityId: string) => hallsOf(activityId).filter(({ node }) => !node.online)

on('GET /place/stage/review/liveWall', ({ query: { activityId }, origin }) => {
  const halls = hallsOf(activityId)
  // The query stands behind the #, so the browser keeps it for the page's own router and doesn't
  // send it to the server. It already opens with a question mark, which is why the place id is
  // added with an ampersand.
  const site = (route: string) => `${origin}/h5/#/stage/${route}?activityId=${activityId}`
  return {
    data: {
      totalHalls: halls.length,
      onlineHalls: halls.filter(({ node }) => node.online).length,
      playingHalls: halls.filter(({ node }) => node.playing).length,
      overtimeHalls: overtimeHalls(activityId!),
      publicSubmitUrl: halls.length ? site('submit') : undefined,
      halls: halls.map((hall) => ({ ...hall, signageUrl: `${site('signage')}&placeId=${hall.placeId}` })),
    },
  }
})

/** A console in the venue's own network: `http://localhost:8080/sandbox/console` */
switches['console/api/state'] = () => {
  // Takes the first hall of this activity, so the activity needs at least one place.
  const [hall] = hallsOf('1001')
  return { hallName: hall!.placeName, stageMode: hall!.node.stageMode }
}

// ---------- What speakers allow ----------

interface Consent {
  id: number
  /** The speaker's, as an attendee */
  code: string
  placeId: number
  scheduleTitle: string
  allowLive: number
  allowRecord: number
  allowDownload: number
  remark?: string
  reviewerName?: string
  /**
   * Missing as long as the speaker hasn't signed, as in the third sample.
   */
  signedAt?: string
  signatureUrl?: string
}

const consents = records<Consent[]>(() => [
  {
    id: 801,
    code: 'KZ-02',
    placeId: 10011,
    scheduleTitle: '心衰诊疗新进展',
    allowLive: 0,
    allowRecord: 0,
    allowDownload: 0,
    remark: '含未发表数据，请勿外传',
    reviewerName: '孟川',
    signedAt: stamp(0, '08:40:12'),
  },
  {
    id: 802,
    code: 'KZ-01',
    placeId: 10012,
    scheduleTitle: '磁共振进展',
    allowLive: 1,
    allowRecord: 1,
    allowDownload: 1,
    reviewerName: '孟川',
    signedAt: stamp(0, '08:52:40'),
    signatureUrl: '/wx/stage/signature/KZ-01',
  },
  {
    id: 803,
    code: 'KZ-20',
    placeId: 10013,
    scheduleTitle: '专科护士培养',
    allowLive: 1,
    allowRecord: 1,
    allowDownload: 1,
  },
])

/**
 * The attendee is looked up on each call, so a changed name or mobile shows at once. The code is
 * taken out of the row, and name and mobile go in instead.
 */
export const consentsOf = (activityId?: string) =>
  consents.value
    .filter(({ placeId }) => placesOf(activityId).some(({ id }) => id === placeId))
    .map(({ code, ...consent }) => {
      const { contact, mobile } = guestOf(code)
      return { ...consent, guestName: contact, guestMobile: mobile }
    })
on('GET /place/stage/review/consents', ({ query: { activityId, placeId } }) => ({
  data: consentsOf(activityId).filter((consent) => !placeId || String(consent.placeId) === placeId),
}))

// A picture's address is open to everybody, as on an object storage
on(
  'GET /stage/signature/:code',
  (_call, code) => {
    // The signature is the attendee's name in italics, centred by its anchor at 150 in a picture
    // 300 wide.
    const name = `<text x="150" y="124" font-size="72" font-style="italic" text-anchor="middle">${nameOf(code!)}</text>`
    const drawn = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><rect width="300" height="200" fill="#fff"/>${name}</svg>`
    return new FileReply('签名.svg', drawn, 'image/svg+xml')
  },
  { open: true },
)

// ---------- What the consoles have shown ----------

interface Run {
  placeId: number
  title: string
  itemKind?: string
  /**
   * DONE, LIVE or PENDING in the sample; the summary also counts SKIPPED.
   */
  finalStatus: string
  /** Seconds */
  plannedDurationSec: number
  /**
   * Missing until the talk has started. For a finished one it is the end less the start: 09:00:20
   * to 09:20:05 makes 1185.
   */
  actualDurationSec?: number
  overtimeSec?: number
  [more: string]: unknown
}

const runs = records<Run[]>(() => {
  const opening = { placeId: 10011, topicName: '开幕式与主旨报告', operatorName: '孟川' }
  return [
    {
      ...opening,
      title: '大会致辞',
      speakerNames: nameOf('KZ-08'),
      itemKind: 'host',
      finalStatus: 'DONE',
      plannedDurationSec: 1200,
      actualDurationSec: 1185,
      segmentCount: 1,
      actualStartTime: stamp(0, '09:00:20'),
      actualEndTime: stamp(0, '09:20:05'),
    },
    {
      ...opening,
      title: '赞助单位致谢',
      finalStatus: 'DONE',
      isLocalAdded: 1,
      usedPdfFallback: 1,
      plannedDurationSec: 120,
      actualDurationSec: 80,
      segmentCount: 2,
      coursewareName: '致谢.pptx',
      coursewareVersion: 1,
      maxSlideReached: 2,
      totalSlides: 2,
      actualStartTime: stamp(0, '09:20:05'),
      actualEndTime: stamp(0, '09:21:25'),
    },
    {
      ...opening,
      title: '心衰诊疗新进展',
      speakerNames: nameOf('KZ-02'),
      finalStatus: 'LIVE',
      plannedDurationSec: 1800,
      actualDurationSec: 1930,
      overtimeSec: 130,
      segmentCount: 1,
      coursewareName: '心衰诊疗新进展.pptx',
      coursewareVersion: 3,
      maxSlideReached: 24,
      totalSlides: 30,
      actualStartTime: stamp(0, '09:21:25'),
    },
    {
      ...opening,
      title: '房颤综合管理',
      speakerNames: nameOf('KZ-09'),
      finalStatus: 'PENDING',
      plannedDurationSec: 2400,
      coursewareName: '房颤综合管理.pptx',
      coursewareVersion: 2,
      totalSlides: 42,
    },
  ]
})

const steps = [
  ['PPT', 'INFO', 'clicker', '翻到下一页'],
  ['TIMER', 'INFO', 'operator', '开始计时'],
  ['STAGE', 'INFO', 'operator', '大屏切换为 PPT 放映'],
  ['PPT', 'INFO', 'lectern', '讲者返回上一页'],
  ['SYNC', 'INFO', 'system', '日程已同步'],
  ['TIMER', 'WARN', 'system', '讲题剩余不足 2 分钟'],
  ['DEVICE', 'INFO', 'system', '热备同步正常'],
  ['PPT', 'INFO', 'clicker', '翻到下一页'],
  ['AUTH', 'INFO', 'chair', '主持人确认讲者到场'],
  ['DEVICE', 'ALERT', 'system', '放映信号中断 2 秒，已自动恢复'],
] as const

/**
 * The id is built from hall, time and summary, so it tells rows apart as long as a hall doesn't
 * log the same summary twice at the same time.
 */
const logRow = (
  placeId: number,
  eventTime: string,
  [category, level, source, summary]: readonly string[],
) => ({
  placeId,
  eventTime,
  category,
  level,
  source,
  summary,
  scheduleTitle: '',
  id: `${placeId}-${eventTime}-${summary}`,
})

/** The newest first */
const logs = records(() =>
  Array.from({ length: 60 }, (_, n) => ({
    ...logRow(10011, stamp(0, `09:${String(59 - n).padStart(2, '0')}:10`), steps[n % steps.length]!),
    scheduleTitle: n < 38 ? '心衰诊疗新进展' : '大会致辞',
  })),
)

const LABELS: Record<string, string> = { LECTERN_PROMPTER: '讲台提词', DIRECTOR_ALERT: '导播提醒' }

on('POST /place/stage/review/sendCommand', ({ body: { placeId, commandType, level, text } }) => {
  // Any level but INFO is logged as WARN, so a command can raise the summary's warnCount but not
  // its alertCount.
  const urgency = level === 'INFO' ? 'INFO' : 'WARN'
  const said = ['DEVICE', urgency, 'operator', `${LABELS[commandType]}：${text}`]
  // Put at the front to keep the newest first, since the summary reads its last time from the
  // first row.
  logs.value.unshift(logRow(Number(placeId), stamp(), said))
})

/**
 * Place ids are numbers in the rows but text in a query, hence the conversion. Without a place id
 * no row matches, and the result is empty.
 */
const ofHall = <Row extends { placeId: number }>(rows: Row[], placeId?: string) =>
  rows.filter((row) => String(row.placeId) === placeId)
const sum = (numbers: (number | undefined)[]) => numbers.reduce<number>((all, one) => all + (one ?? 0), 0)

on('GET /place/stage/review/schedules', ({ query }) => ({
  data: ofHall(runs.value, query.placeId).map((run, n) => ({ ...run, id: `${run.placeId}${n}` })),
}))
on('GET /place/stage/review/logs', ({ query }) => paged(matching(logs.value, query), query))
on('GET /place/stage/review/summary', ({ query: { placeId } }) => {
  const [shown, log] = [ofHall(runs.value, placeId), ofHall(logs.value, placeId)]
  // Goes by truthiness, so an overtime that is missing or 0 isn't counted. Hall 10011 has four
  // talks: two done, one over time by 130 seconds, one with the PDF fallback, and 1185 + 80 + 1930
  // = 3195 seconds in all.
  const count = (is: (run: Run) => unknown) => shown.filter(is).length
  return {
    data: {
      totalSchedules: shown.length,
      doneCount: count(({ finalStatus }) => finalStatus === 'DONE'),
      skippedCount: count(({ finalStatus }) => finalStatus === 'SKIPPED'),
      overtimeCount: count(({ overtimeSec }) => overtimeSec),
      totalOvertimeSec: sum(shown.map(({ overtimeSec }) => overtimeSec)),
      totalActualSec: sum(shown.map(({ actualDurationSec }) => actualDurationSec)),
      pdfFallbackCount: count(({ usedPdfFallback }) => usedPdfFallback),
      lastSyncTime: log[0]?.eventTime,
      totalOperationLogs: log.length,
      alertCount: log.filter(({ level }) => level === 'ALERT').length,
      warnCount: log.filter(({ level }) => level === 'WARN').length,
    },
  }
})

on('GET /place/stage/review/exportCsv', ({ query }) => {
  const lines = ofHall(runs.value, query.placeId).map(({ title, finalStatus }) => `${title},${finalStatus}`)
  return new FileReply('播控复盘.csv', `\uFEFF讲题,状态\r\n${lines.join('\r\n')}`, 'text/csv')
})
/** An archive without files: its end alone */
on('GET /place/stage/review/exportCompliancePack', () => {
  // A ZIP file ends with a record of at least 22 bytes: the four of its signature, then 18 for
  // counts, sizes, offset and comment length. With all of these zero it is a valid archive with no
  // entries.
  const archive = Buffer.concat([Buffer.from('PK\x05\x06'), Buffer.alloc(18)])
  return new FileReply('播控合规结案包.zip', archive, 'application/zip')
})
