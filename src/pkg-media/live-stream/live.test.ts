/*
 * Checks the plain functions behind the live console with small rows written out in place: halls
 * and their push addresses, audience figures, chat pages, the heat form, the sign-in gate and the
 * tabs. Most cases run a row through its reader, such as toLiveHall or toHeatNoticeForm, and then
 * through the function that uses the result, so both steps are covered together. Nothing here
 * calls a server.
 */
import { describe, expect, it, test } from 'vitest'
import { audienceOf, formatViewerCount, formatWatchTime } from './audience.ts'
import { joinNewest, joinOlder, toChatMessage } from './chat.ts'
import { heatNoticeChange, heatNoticeFault, toHeatNoticeForm } from './heatNotice.ts'
import { buildLiveShareText, toLiveHall } from './liveHalls.ts'
import { applyLiveTabPreset, liveTabsFault, liveTabsPayload, toLiveTab } from './liveTabs.ts'
import { signGateChange, toSignGateForm } from './signGate.ts'

describe('what an encoder is fed with', () => {
  const pushKey = 'push'
  test.each([
    [
      'told by the server',
      { obsPushUrl: 'rtmp://a/', obsPushSecretKey: 'k', pushUrl: 'x' },
      'rtmp://a/',
      'k',
    ],
    [
      'out of the whole address',
      { pushUrl: 'rtmp://push.a/live/push?k=1' },
      'rtmp://push.a/live/',
      'push?k=1',
    ],
    ['a key that begins it', { pushUrl: 'push?k=1' }, '', 'push?k=1'],
    ['an address without the key', { pushUrl: 'rtmp://a/other' }, '', 'push'],
    ['nothing', {}, '', 'push'],
  ])('%s', (_what, fields, obsPushServer, obsStreamKey) => {
    expect(toLiveHall({ pushKey, ...fields })).toMatchObject({ obsPushServer, obsStreamKey })
  })
  it('in one, however the server sends it', () => {
    // feedOf takes a closing slash off the server before it adds the key, so both spellings must
    // give one address, without a double slash.
    for (const obsPushUrl of ['rtmp://a/live', 'rtmp://a/live/'])
      expect(toLiveHall({ pushKey, obsPushUrl }).pushAddress).toBe('rtmp://a/live/push')
  })
})

it('invites to what can be seen now', () => {
  // Without a playStatus the hall counts as not live yet, which is what brings in the line with
  // the start time. The line breaks in the name must not reach the text, as they would split its
  // first line.
  const hall = toLiveHall({ name: '主会场\n\n', liveTime: '2026-05-01 09:00:00' })
  expect(buildLiveShareText('', hall, 'x')).toBe(
    '【学术会议】主会场 · 即将开播\n开播时间：2026-05-01 09:00\n点击链接直达直播间：x',
  )
})

it('counts the audience by the dashboard, and what that lacks by the hall', () => {
  const hall = toLiveHall({ pvCount: 120, virtualPvCount: 880, maxViewerCount: 9 })
  expect(audienceOf(hall)).toMatchObject({
    online: undefined,
    views: 1000,
    peak: 9,
    regions: [],
    average: '',
  })
  // An empty dashboard already counts as an answer: online goes from undefined to 0, while the
  // peak still comes from the hall.
  expect(audienceOf(hall, {})).toMatchObject({ online: 0, peak: 9 })
  // A total of 0 from the dashboard must win over the hall's 120 + 880 = 1000. 3725 seconds are 1
  // hour, 2 minutes and 5 seconds, and the seconds are dropped. The region with a count of 0 is
  // left out, and the blank name is shown as unknown.
  const board = {
    baseMetrics: { totalPv: 0, avgSeconds: 3725 },
    provinceDistribution: [
      { name: ' ', value: 2 },
      { province: '甲', count: 50 },
      { province: '乙', count: 0 },
    ],
  }
  expect(audienceOf(hall, board)).toMatchObject({
    views: 0,
    average: '1时2分',
    regions: [
      { name: '甲', percent: 100 },
      { name: '未知', percent: 8 },
    ],
  })
})
// 119.6 seconds have to come out as 2 minutes and 0 seconds, not as 1 minute and 60.
test.each([
  [formatViewerCount(9999), '9,999'],
  [formatViewerCount(10_000), '1万'],
  [formatViewerCount(12_345), '1.2万'],
  [formatWatchTime(119.6), '2分0秒'],
  [formatWatchTime(45), '45秒'],
])('%s', (text, wanted) => expect(text).toBe(wanted))

it('older messages stay only where the newest page meets them', () => {
  const page = (...indexes: number[]) => indexes.map((index) => toChatMessage({ index }))
  const indexes = (joined: ReturnType<typeof joinNewest>) => joined.map(({ index }) => Number(index))
  expect(indexes(joinNewest(page(6, 5, 4), page(5, 4, 3, 2)))).toEqual([6, 5, 4, 3, 2])
  // The two lists share no message, so something may be missing between 7 and 5; the held ones go
  // rather than hide a gap.
  expect(indexes(joinNewest(page(9, 8, 7), page(5, 4, 3)))).toEqual([9, 8, 7])
  expect(indexes(joinNewest([], page(5, 4)))).toEqual([])
  // The next page: two new messages have moved it down
  expect(indexes(joinOlder(page(6, 5, 4), page(5, 4, 3)))).toEqual([6, 5, 4, 3])
  // joinOlder asks for no overlap: a page that begins right after the last held message is simply
  // added.
  expect(indexes(joinOlder(page(6, 5, 4), page(3, 2, 1)))).toEqual([6, 5, 4, 3, 2, 1])
})

it('keeps the heat that has gathered, unless a base is typed', () => {
  const row = { virtualPvCount: 880, notifyTime: '2026/12/01 14:30:10' }
  const form = toHeatNoticeForm(row)
  // The form goes back as it was filled, so the base is not manual. showWatchTime is 1 although
  // the row lacks it, and showEnterNotify is 0.
  expect(heatNoticeChange(form, row)).toMatchObject({
    virtualPvCount: 880,
    virtualPvCountManual: false,
    showWatchTime: 1,
    showEnterNotify: 0,
    mulity: 1,
    notifyTime: '2026/12/01 14:30:10',
  })
  // Rounding takes 12.6 to 13, and the upper bound takes 99 to 50.
  const typed = { ...form, virtualPvCount: '12.6', notifyTime: '', mulity: '99' }
  expect(heatNoticeChange(typed, row)).toMatchObject({
    virtualPvCount: 13,
    virtualPvCountManual: true,
    notifyTime: null,
    mulity: 50,
  })
  expect(heatNoticeChange({ ...form, virtualPvCount: '' }, row).virtualPvCountManual).toBe(false)
  expect(heatNoticeFault({ ...form, virtualPvCount: '-1' })).toBe('虚拟热度基准值必须为大于等于 0 的整数')
  // A time of day without its date can't be parsed and is a fault.
  expect(heatNoticeFault({ ...form, notifyTime: '14:30' })).toContain('格式无效')
})

// The default of 60 replaces null before clampInt sees it. 301 is already cut to 300 in the form,
// and the change applies the same bounds to whatever is typed later.
test.each([
  [null, 60],
  ['', 0],
  [301, 300],
])('a gate spreads its popups over %s: %s s', (signPopupGraceSeconds, seconds) => {
  expect(signGateChange(toSignGateForm({ signPopupGraceSeconds })).signPopupGraceSeconds).toBe(seconds)
})

it('a preset keeps what is written, and no tab goes without a word', () => {
  // The ids run from 1 to 4. Types 2, 8 and 5 are not among the tabs, so new ones appear, listed
  // by name for want of an id. Of the two tabs of type 4 the first is kept, which is id 2.
  const tabs = [0, 4, 4, 1].map((type, n) => toLiveTab({ id: n + 1, type, name: `旧${n}` }))
  expect(applyLiveTabPreset(tabs, [2, 8, 5, 4]).map(({ id, name }) => id || name)).toEqual([
    '会议日程',
    '直播签到',
    '考核问卷',
    '2',
  ])
  // The first tab has no name, id or content, so it is no fault and just falls out of the payload.
  // Places are counted after that, which gives the remaining tab orderBy 10.
  const unnamed = [toLiveTab({ type: 2 }), toLiveTab({ id: 5, type: 4, name: '讨论' })]
  expect([liveTabsFault(unnamed), liveTabsPayload(unnamed)]).toEqual([
    '',
    [{ id: '5', name: '讨论', type: 4, orderBy: 10, content: '' }],
  ])
  // This one has an id, so leaving it out of the payload would lose a stored tab; it has to be
  // reported instead.
  expect(liveTabsFault([toLiveTab({ id: 5, type: 4 })])).toBe('请填写标签名称')
})
