/*
 * Pins down how rows of the live wall are read into halls, how the standby is judged, and how
 * halls are counted, sorted and worded. Most cases start from partial rows that a helper completes
 * and normalizes, so each row shows just what matters to it. Orders are compared as a string of
 * hall numbers.
 */
import { expect, it, test } from 'vitest'
import type { Row } from '@/services/format/record.ts'
import {
  computeWallCounters,
  formatMinuteSeconds,
  normalizeLiveWallHall,
  rebaseOnSiteBase,
  sortWallHalls,
  stageModeTone,
  standbyActionHalls,
  standbyAlertHalls,
  standbyAlertTitle,
  standbyBadge,
} from './liveWall.ts'

const standby = { online: true }
/**
 * Halls are numbered from 1 and have an online standby unless the row says otherwise. The row is
 * spread last, so standbyNode: {} or null replaces that default.
 */
const halls = (...rows: Row[]) =>
  rows.map((row, n) => normalizeLiveWallHall({ placeId: n + 1, standbyNode: standby, ...row }))
/**
 * Joined without a separator, which stays readable as long as a case has at most nine halls.
 */
const ids = (list: readonly { placeId: string }[]) => list.map(({ placeId }) => placeId).join('')

// The delay limit is pinned on both sides: 3000 ms is still fine, 3001 is not, even when it comes
// as text. Sync states are accepted in lower case and with spaces around them. Issue and badge are
// given apart because their wording differs for a delay and for a hall running alone.
test.each<[Row, issue: string, badge: string]>([
  [{ online: true }, '', '双机热备 · 0ms'],
  [{ standbyHealthy: null }, '热备同步异常', '热备同步异常'],
  [{ standbyNode: null, standbyCount: 1 }, '', '双机热备 · 0ms'],
  [{ standbyNode: { online: 1, standbySyncState: ' primary_lost ' } }, '主备失联', '主备失联'],
  [{ standbySyncState: 'DISCONNECTED' }, '热备同步异常', '热备同步异常'],
  [{ standbyLagMs: 3000 }, '', '双机热备 · 3000ms'],
  [{ standbyLagMs: '3001' }, '热备高延迟 3001ms', '热备延迟 3001ms'],
  [
    { node: { online: true }, standbyNode: {}, standbyHealthy: true },
    '热备离线(单机)',
    '热备离线 · 单机运行',
  ],
  [{ standbyNode: {} }, '热备未在线', '热备未在线'],
])('the standby of %j', (row, issue, badge) => {
  const [hall] = halls(row)
  expect([hall!.standbyIssueLabel, standbyBadge(hall!).text]).toEqual([issue, badge])
})

it('believes the console before the hall, also when it says "none"', () => {
  // The first node has the keys with empty values, and these win: null beats 120 and becomes 0.
  // The second node lacks them, so the hall's 120 and title are used. For courseware, null isn't
  // reported as missing but false is.
  const [hall, other] = halls(
    {
      node: { timerRemainingSec: null, currentScheduleTitle: '', nextHasCourseware: null, slideCurrent: 0 },
      remainingSec: 120,
      currentTitle: '开幕',
      slideIndex: 9,
      placeName: '主会场',
    },
    { node: { nextHasCourseware: false }, remainingSec: 120, currentTitle: '开幕' },
  )
  expect(hall).toMatchObject({
    name: '主会场',
    remainingSec: 0,
    currentTitle: '待机垫片中',
    slideIndex: 0,
    nextMissingCourseware: false,
  })
  expect(other).toMatchObject({
    name: '会场#2',
    remainingSec: 120,
    currentTitle: '开幕',
    currentSpeaker: '-',
    nextMissingCourseware: true,
  })
})

it('counts what shows, and the server where nothing does', () => {
  const server = { totalHalls: 0, onlineHalls: '4' }
  // Without halls the server's count is used, and its text '4' comes out as a number.
  expect(Object.values(computeWallCounters([], server))).toEqual([0, 4, 0, 0])
  const wall = halls({ online: true, stageMode: 'PPT', overtimeSec: 5 }, { stageMode: 'ppt' }, { playing: 1 })
  // The same server figures no longer matter for those online: one hall is, so it says 1 and not
  // 4.
  expect(Object.values(computeWallCounters(wall, server))).toEqual([3, 1, 2, 1])
  // A server total of 8 wins over the three halls at hand, whereas the 0 above did not.
  expect(computeWallCounters(wall, { totalHalls: 8 }).totalHalls).toBe(8)
})

it('shows first what is most urgent', () => {
  const lost = { standbySyncState: 'ERROR' }
  const wall = halls({}, { online: true }, lost, { overtimeSec: 120, ...lost }, { overtimeSec: 300 })
  // Hall 5 with 300 seconds over comes before hall 4, which has 120 and a sync error as well. Then
  // follow the sync error alone, the hall online and the idle one.
  expect(ids(sortWallHalls(wall))).toBe('54321')

  const single = { online: true, standbyNode: {} }
  const alerts = halls({ standbyNode: {} }, { standbyLagMs: 9000 }, {}, single, lost, { standbyNode: {} })
  // Hall 3 is in order and appears in neither list. Alerts are sorted by urgency, with halls 1 and
  // 6 keeping their given order; the action list keeps the order of the wall and leaves those two
  // out, as they aren't online.
  expect([ids(standbyAlertHalls(alerts)), ids(standbyActionHalls(alerts))]).toEqual(['54216', '245'])
  // The gravest kind present sets the title and only its halls are counted: among all six, the
  // delay and the sync error make 2.
  expect([alerts, alerts.slice(2, 4), alerts.slice(0, 1)].map(standbyAlertTitle)).toEqual([
    '2 个会场热备流/同步异常，请立即核查主备链路！',
    '1 个在线会场热备离线，当前单机无冗余运行！',
    '1 个会场热备设备未在线，建议开场前检查双机心跳',
  ])
})

it('names modes and times', () => {
  const modes = halls({ online: true, stageMode: ' black ' }, { stageMode: 'BLACK' }, { online: true })
  // Black is a danger only while the hall is online; the same mode offline is slate.
  expect(modes.map(stageModeTone)).toEqual(['danger', 'slate', 'info'])
  // The sign is dropped and half a second goes up, so -61.5 becomes 62 seconds, or 1分02秒.
  expect([125, 59, -61.5].map(formatMinuteSeconds)).toEqual(['2分05秒', '0分59秒', '1分02秒'])
})

// A stage link moves to the given base with everything after its first #, even a second one in the
// query. A bare path is trimmed and put behind the base, a foreign address stays as it is, also
// with HTTPS in capitals, and an empty link stays empty.
test.each([
  ['https://old.example/h5/#/stage/sign?a=#/b', 'https://site.example/h5/#/stage/sign?a=#/b'],
  [' stage/sign ', 'https://site.example/h5/#/stage/sign'],
  ['HTTPS://other.example/a', 'HTTPS://other.example/a'],
  ['', ''],
])('the link %j leads to the tenant’s own site', (url, link) => {
  expect(rebaseOnSiteBase(url, 'https://site.example/h5/')).toBe(link)
})
