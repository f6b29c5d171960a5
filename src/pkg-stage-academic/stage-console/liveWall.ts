/*
 * Turns the loosely shaped rows of the server's wall answer into uniform hall records, and derives
 * from those what a screen shows. `toLiveWall` is the way in: each row goes through
 * `normalizeLiveWallHall`, which has `standbyOf` name one standby issue, and then the counters are
 * taken from the finished halls. Sorting, alerts, badges and tones read just the finished record,
 * so a change to the issue types reaches them all. Nothing is kept between calls.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { normalizeId } from '@/services/format/id.ts'
import { twoDigits } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { buildSiteLink } from '@/services/siteLinks.ts'

/** The halls as their playback consoles report them, and what has to be looked at first. */

const LAG = 3000 // ms that the standby may trail behind

/** "SINGLE_ONLINE": nothing takes over if this console fails */
type StandbyIssue = '' | 'FAULT' | 'LAG' | 'SINGLE_ONLINE' | 'OFFLINE'

export type LiveWallHall = ReturnType<typeof normalizeLiveWallHall>

/**
 * Whatever isn't an object becomes an empty one, so the fields of a missing node read as undefined
 * and the `??` chains below move on to the row.
 */
const nodeOf = (value: unknown) => (value && typeof value === 'object' ? value : {}) as Row

/**
 * For titles, slides and timer the console's node goes before the row; for `online` and `playing`
 * the row goes first. As `??` skips just null and undefined, a 0 or an empty text from the
 * preferred side stands and isn't replaced.
 */
export function normalizeLiveWallHall(row: Row) {
  const node = nodeOf(row.node)
  const placeId = normalizeId(row.placeId)
  const online = !!(row.online ?? node.online)
  return {
    placeId,
    name: textOf(row.placeName) || `会场#${placeId}`,
    signageUrl: textOf(row.signageUrl),
    online,
    playing: !!(row.playing ?? node.playing),
    stageMode: textOf(node.stageMode ?? row.stageMode),
    currentTitle: textOf(node.currentScheduleTitle ?? row.currentTitle) || '待机垫片中',
    currentSpeaker: textOf(node.currentSpeakerName ?? row.currentSpeaker) || '-',
    nextTitle: textOf(node.nextScheduleTitle ?? row.nextScheduleTitle),
    nextSpeaker: textOf(node.nextSpeakerName ?? row.nextSpeakerName),
    nextMissingCourseware: node.nextHasCourseware === false || !!row.nextMissingCourseware,
    slideIndex: countOf(node.slideCurrent ?? row.slideIndex),
    slideTotal: countOf(node.slideTotal ?? row.slideTotal),
    overtimeSec: countOf(node.timerOvertimeSec ?? row.overtimeSec),
    /** 0 while no timer runs: a console that says "none" is believed */
    remainingSec: countOf('timerRemainingSec' in node ? node.timerRemainingSec : row.remainingSec),
    watermarkActive: !!(node.watermarkActive ?? row.watermarkActive),
    uptimeSec: countOf(node.uptimeSec),
    lastHeartbeatTime: textOf(node.lastHeartbeatTime),
    ...standbyOf(row, online),
  }
}

/**
 * Settles presence, then health, then lag; the first that fails names the issue. A hall therefore
 * carries one issue at a time, or '' for none.
 */
function standbyOf(row: Row, online: boolean) {
  const node = nodeOf(row.standbyNode)
  // One sign is enough: the row's flag, the node's flag or a count above 0. A missing count
  // becomes NaN, which isn't above 0.
  const standbyOnline = !!row.standbyOnline || !!node.online || Number(row.standbyCount) > 0
  const syncState = textOf(node.standbySyncState ?? row.standbySyncState).toUpperCase()
  const standbyLagMs = countOf(node.standbyLagMs ?? row.standbyLagMs)
  // Just these states break the pair. An empty or unknown state counts as in step, so a console
  // that reports no sync state isn't taken for a fault.
  const inStep = !['PRIMARY_LOST', 'ERROR', 'DISCONNECTED', 'OFFLINE'].includes(syncState)
  // The server's verdict wins as soon as the key is there, even if its value is null, which reads
  // as unhealthy. Without the key, health is worked out from presence and sync state.
  const standbyHealthy = 'standbyHealthy' in row ? !!row.standbyHealthy : standbyOnline && inStep

  const issue = (standbyIssueType: StandbyIssue, standbyIssueLabel = '') => ({
    standbyOnline,
    standbyHealthy,
    standbyLagMs,
    standbyIssueType,
    standbyIssueLabel,
  })
  // Has to come before the health test: an absent standby is mostly unhealthy as well and would be
  // reported as a fault.
  if (!standbyOnline)
    return online ? issue('SINGLE_ONLINE', '热备离线(单机)') : issue('OFFLINE', '热备未在线')
  if (!standbyHealthy) return issue('FAULT', syncState === 'PRIMARY_LOST' ? '主备失联' : '热备同步异常')
  // Exactly 3000 ms still passes; 3500 gives LAG with "热备高延迟 3500ms". `standbyHealthy` stays true
  // for a lagging standby.
  return standbyLagMs > LAG ? issue('LAG', `热备高延迟 ${standbyLagMs}ms`) : issue('')
}

/** All halls of a conference, and the figures above them */
export function toLiveWall(wall: Row) {
  const halls = rowsOf(wall.halls).map(normalizeLiveWallHall)
  return { halls, counters: computeWallCounters(halls, wall), publicSubmitUrl: textOf(wall.publicSubmitUrl) }
}

/** Counted from what shows; the server's own figures stand in where it lists no hall. */
export function computeWallCounters(halls: readonly LiveWallHall[], wall: Row) {
  // The name picks the server's figure, which is read just when the list of halls is empty.
  const count = (name: string, is: (hall: LiveWallHall) => boolean) =>
    halls.length ? halls.filter(is).length : countOf(wall[name])
  // The total works the other way round: the server's number goes first, and the length of the
  // list serves when that is 0. A hall in PPT mode counts as playing even if its flag says no.
  return {
    totalHalls: countOf(wall.totalHalls) || halls.length,
    onlineHalls: count('onlineHalls', ({ online }) => online),
    playingHalls: count('playingHalls', ({ playing, stageMode }) => playing || stageMode === 'PPT'),
    overtimeHalls: count('overtimeHalls', ({ overtimeSec }) => overtimeSec > 0),
  }
}

// ---------- What is urgent ----------

/** The show may break off at any moment */
export const isAtRisk = ({ standbyIssueType: issue }: LiveWallHall) =>
  issue === 'FAULT' || issue === 'SINGLE_ONLINE'

/**
 * Longest overtime first, then halls at risk, then those online; a difference of 0 is falsy and
 * hands over to the next rule. With overtimes 90, 0 and 0 the first leads, and risk decides
 * between the other two. Full ties keep the given order, and the given array isn't changed.
 */
export const sortWallHalls = (halls: readonly LiveWallHall[]) =>
  halls.toSorted(
    (a, b) =>
      b.overtimeSec - a.overtimeSec ||
      Number(isAtRisk(b)) - Number(isAtRisk(a)) ||
      Number(b.online) - Number(a.online),
  )

/**
 * The order in which alerts are listed. '' isn't among them, which is what drops halls without an
 * issue.
 */
const alertOrder: StandbyIssue[] = ['FAULT', 'SINGLE_ONLINE', 'LAG', 'OFFLINE']

export const standbyAlertHalls = (halls: readonly LiveWallHall[]) =>
  alertOrder.flatMap((issue) => halls.filter(({ standbyIssueType }) => standbyIssueType === issue))

/** Those where a director sits who can do something about it */
export const standbyActionHalls = (halls: readonly LiveWallHall[]) =>
  halls.filter(({ standbyIssueType }) => standbyIssueType && standbyIssueType !== 'OFFLINE')

/**
 * The gravest group speaks alone: one FAULT, two LAG and four SINGLE_ONLINE give a title about 3
 * halls. An empty list ends at the last sentence with a count of 0.
 */
export function standbyAlertTitle(halls: readonly LiveWallHall[]): string {
  const count = (...issues: StandbyIssue[]) =>
    halls.filter(({ standbyIssueType }) => issues.includes(standbyIssueType)).length
  const [faults, single] = [count('FAULT', 'LAG'), count('SINGLE_ONLINE')]
  if (faults) return `${faults} 个会场热备流/同步异常，请立即核查主备链路！`
  if (single) return `${single} 个在线会场热备离线，当前单机无冗余运行！`
  return `${count('OFFLINE')} 个会场热备设备未在线，建议开场前检查双机心跳`
}

// ---------- How a hall shows ----------

/** "「心衰诊疗新进展」（林知远）" */
export const talkOf = ({ currentTitle, currentSpeaker }: LiveWallHall) =>
  `「${currentTitle}」${currentSpeaker === '-' ? '' : `（${currentSpeaker}）`}`

/**
 * Tests in the same order as `standbyOf`, so the label is used just where a fault has filled it. A
 * lag of 3500 reads "热备延迟 3500ms", one of 120 "双机热备 · 120ms".
 */
export function standbyBadge(hall: LiveWallHall): { text: string; tone: Tone } {
  const { standbyOnline, standbyHealthy, standbyIssueType, standbyIssueLabel, standbyLagMs, online } = hall
  if (!standbyOnline)
    return online ? { text: '热备离线 · 单机运行', tone: 'danger' } : { text: '热备未在线', tone: 'slate' }
  if (!standbyHealthy) return { text: standbyIssueLabel, tone: 'danger' }
  if (standbyIssueType === 'LAG') return { text: `热备延迟 ${standbyLagMs}ms`, tone: 'danger' }
  return { text: `双机热备 · ${standbyLagMs}ms`, tone: 'info' }
}

const modeTones: Record<string, Tone> = {
  BLACK: 'danger',
  BREAK_TIMER: 'warn',
  PRE_SHOW: 'warn',
  PPT: 'ok',
  LIVE_SOURCE: 'ok',
  COMPOSITE: 'ok',
}
/**
 * An offline hall is slate whatever mode it last reported; a mode without an entry, the empty one
 * included, gets info.
 */
export const stageModeTone = ({ online, stageMode }: LiveWallHall): Tone =>
  online ? (modeTones[stageMode.toUpperCase()] ?? 'info') : 'slate'

/** "2分05秒" */
export function formatMinuteSeconds(seconds: number): string {
  // The sign is dropped, so a countdown below zero reads as a plain length. Rounding down comes
  // first: -65.2 becomes -66 and shows 1 minute 6 seconds.
  const whole = Math.abs(Math.floor(seconds))
  return `${Math.floor(whole / 60)}分${twoDigits(whole % 60)}秒`
}

/** A link that the server built on another host leads to this tenant's attendee site. */
export function rebaseOnSiteBase(url: string, siteBase: string): string {
  // Keeps what follows the first "#/": "host/#/live/3" leaves "live/3". Without that mark the
  // whole trimmed text is taken as the route.
  const route = url.includes('#/') ? url.slice(url.indexOf('#/') + 2) : url.trim()
  // An empty route is returned as it is, so no link to the bare site comes of a missing url.
  return route && buildSiteLink(siteBase, route)
}
