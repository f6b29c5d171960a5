/*
 * Pins the texts that the run's figures, lectures, log entries and consents are shown with, by
 * feeding literal rows to the normalizers and comparing labels. Halls and consents pass through
 * their own normalizers first, so these cases also notice when `liveWall.ts` or `consents.ts`
 * changes its reading of a field. Nothing is mocked and no case depends on another.
 */
import { expect, it, test } from 'vitest'
import { limitsOf, signatureLamps, toStageConsent } from '../experts/consents.ts'
import { normalizeLiveWallHall } from './liveWall.ts'
import {
  buildConsentCsv,
  formatClockTime,
  formatHoursMinutes,
  formatSecondsLabel,
  normalizeReviewSchedule,
  normalizeStageAuditLog,
  standbyText,
  toStageReviewSummary,
  uptimeFacts,
} from './runReview.ts'

// Planned, actual, reported overtime, status, label. 1180 of 1200 is 20 s early and within the
// half minute, 1160 is 40 s early and beyond it. In the fourth row the reported 90 s beat both the
// short actual time and the skipped status.
test.each([
  [1200, 1180, 0, 'DONE', '按时完成'],
  [1200, 1160, 0, 'done', '提前 40秒'],
  [1200, 1201, 0, 'DONE', '超时 +1秒'],
  [1200, 60, 90, 'SKIPPED', '超时 +1分30秒'],
  [1200, 0, 0, '', '未执行'],
  [1200, 0, 0, 'SKIPPED', '已跳过'],
  [1200, 600, 0, 'LIVE', '进行中'],
  [0, 600, 0, 'DONE', '正常执行'],
  [0, 0, 0, 'DONE', '未执行'],
])('a lecture of %i s that took %i s, %i s over, %s', (planned, actual, overtimeSec, finalStatus, label) => {
  const times = { plannedDurationSec: planned, actualDurationSec: actual, overtimeSec }
  expect(normalizeReviewSchedule({ ...times, finalStatus }).duration.label).toBe(label)
})

it('reads what a console reports of a lecture', () => {
  const times = { actualStartTime: '2026-03-05 09:30:15', actualEndTime: '10:00' }
  // No status is given, so the lecture is still to come; the end time lacks seconds and gets
  // ":00".
  expect(normalizeReviewSchedule({ ...times, coursewareVersion: '3', itemKind: 'HOST' })).toMatchObject({
    title: '未命名讲题',
    actualRangeLabel: '09:30:15 ~ 10:00:00',
    coursewareVersionLabel: 'v3',
    kind: { label: '串场' },
    status: { label: '待播' },
  })
  const versions = ['', 'x', null, 0].map((coursewareVersion) =>
    normalizeReviewSchedule({ coursewareVersion }),
  )
  // Version 0 is a real version and has to show, unlike an empty, unreadable or null one.
  expect(versions.map((row) => row.coursewareVersionLabel)).toEqual(['', '', '', 'v0'])
  // "9:30" has a one-digit hour, which the pattern doesn't match, so it comes back as written. The
  // timestamp is built from local parts to hold in any time zone.
  expect(['9:30', '', new Date(2026, 0, 1, 8, 5).getTime()].map(formatClockTime)).toEqual([
    '9:30',
    '-',
    '08:05:00',
  ])
})

it('writes lengths of time', () => {
  expect([0, 61, 120, 40.9].map(formatSecondsLabel)).toEqual(['0秒', '1分1秒', '2分', '40秒'])
  expect([0, 30, 2700, 7500].map(formatHoursMinutes)).toEqual(['0分钟', '30秒', '45分钟', '2小时5分'])
})

it('names the entries of the log', () => {
  const entry = normalizeStageAuditLog({
    level: 'alert',
    category: 'laser',
    clientEventId: 7,
    action: '黑屏',
  })
  // "laser" is no known category and shows as its code in capitals; the summary falls back to the
  // action.
  expect(entry).toMatchObject({
    id: '7',
    level: { label: '告警' },
    categoryLabel: 'LASER',
    sourceLabel: '导播',
    summary: '黑屏',
  })
  expect(normalizeStageAuditLog({ source: 'Chair' })).toMatchObject({
    level: { label: '普通' },
    categoryLabel: '其他',
    sourceLabel: '主持屏',
    summary: '-',
  })
})

it('says how the consoles are', () => {
  // 3500 ms is a LAG on the wall, yet the pair counts as healthy here, because `standbyText` looks
  // at health and not at the issue.
  const lagging = normalizeLiveWallHall({ online: 1, standbyOnline: 1, standbyLagMs: 3500 })
  const alone = normalizeLiveWallHall({ online: 1, node: { uptimeSec: 7500 } })
  const none = toStageReviewSummary({})
  const synced = toStageReviewSummary({ lastSyncTime: '2026-03-05T09:30:15', uptimeSec: 30 })
  expect([standbyText(lagging), standbyText(alone)]).toEqual(['双机健康 · 3500ms', '热备离线（单机）'])
  // The hall's own 7500 s go before the summary's 30 s, which serve the hall that reports none.
  expect(uptimeFacts(alone, synced)).toEqual(['连续在线 2小时5分', '2026-03-05 09:30'])
  expect(uptimeFacts(lagging, synced)).toEqual(['连续在线 30秒', '2026-03-05 09:30'])
  expect(uptimeFacts(lagging, none)).toEqual(['主控心跳正常'])
})

it('tells what speakers forbid, on screen and in the table', () => {
  const consents = [
    { guestName: '甲', allowLive: 0, allowRecord: '', allowDownload: null, signatureUrl: 'a.png' },
    { guestName: '乙', scheduleId: 7, allowLive: 1, signedAt: '2026-03-05 09:30:00', remark: '=1' },
    { guestName: '丙', allowDownload: '1', signedAt: ' ' },
  ].map(toStageConsent)
  // A field that is there but 0, empty or null forbids; a field that is absent forbids nothing
  // here.
  expect(consents.map((one) => limitsOf(one).map(({ label }) => label))).toEqual([
    ['禁直播', '禁录播', '禁外传'],
    [],
    [],
  ])
  expect(consents.map((one) => signatureLamps[one.signature].label)).toEqual([
    '已手写签字',
    '已电子确认',
    '待签字',
  ])
  // The header row is cut off. An absent download answer isn't listed as a ban above, but the
  // table says 禁止 for it, as slides are shared just on a yes. The remark "=1" gets an apostrophe
  // so that a spreadsheet doesn't run it as a formula.
  expect(buildConsentCsv(consents).split('\r\n').slice(1)).toEqual([
    '"甲","","","允许","禁止","禁止","禁止","","","","a.png"',
    `"乙","","讲题 #7","允许","允许","允许","禁止","'=1","","2026-03-05 09:30:00",""`,
    '"丙","","","允许","允许","允许","允许","","","",""',
  ])
})
