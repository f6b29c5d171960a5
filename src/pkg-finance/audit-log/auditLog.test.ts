/*
 * Checks how audit log records are turned into words, partly with tables of inputs and expected
 * texts. Changes go in as JSON text, the form that parseDiffContent takes, and its rows are
 * flattened into one line for comparison. Operations, evidence and durations are checked on what
 * the mappers return for bare rows, so no page or server call is involved.
 */
import { expect, it } from 'vitest'
import { parseDiffContent, prettyJson } from './changeRows.ts'
import { bizTypeLabel, evidenceOf, toOperation } from './operations.ts'
import { durationTone, formatDurationMs, shortMethodName, toSystemCall } from './systemCalls.ts'

/**
 * Reads the parts as local time, although it borrows the parameter types of Date.UTC, because the
 * expected texts are written in local time too. Months count from 0, so 8 is September.
 */
const local = (...time: Parameters<typeof Date.UTC>) => new Date(...(time as [number, number])).getTime()
const autumn = local(2026, 8, 1, 9, 5, 3)
/**
 * Lies above 1_999_999_999_999 but below 2_500_000_000_000 milliseconds, so only a field named
 * like a time, such as endTime, may show it as one.
 */
const late = local(2040, 0, 1)

// Status 4 under HOTEL has a name, while 7 under GUEST, which has no list of names, stays 7. The
// key constructor proves that labels aren't looked up among an object's inherited members.
it.each([
  ['APPLY', { status: { old: 0, new: 1 } }, '状态：待付款 → 已付款'],
  ['HOTEL', { status: { before: null, after: 4 } }, '状态：— → 已退款'],
  ['GUEST', { status: 7, playStatus: 1, isLive: true }, '状态：7 | 直播状态：直播中 | 开启直播：是'],
  ['', { roleIds: [1, null, 3], tags: [], constructor: 'null' }, '角色：1、3 | tags：— | constructor：—'],
  // Which numbers are times is told by their fields' names
  ['', { payTime: autumn, total: autumn }, '支付时间：2026-09-01 09:05:03 | total：2026-09-01 09:05:03'],
  [
    '',
    { orderId: autumn, expireTime: `${autumn / 1000}` },
    `orderId：${autumn} | 过期时间：2026-09-01 09:05:03`,
  ],
  [
    '',
    { total: late, endTime: late, count: autumn / 1000 },
    `total：${late} | 结束时间：2040-01-01 00:00:00 | 涉及条数：${autumn / 1000}`,
  ],
  ['', { amount: 39.9, node: { id: 7 } }, '金额：39.9 | 节点：{"id":7}'],
  ['', 12, '变更内容：12'],
  ['', {}, ''],
])('shows what has changed: %s %j', (bizType, changes, shown) => {
  const rows = parseDiffContent(JSON.stringify(changes), bizType).map((row) =>
    'value' in row ? `${row.label}：${row.value}` : `${row.label}：${row.before} → ${row.after}`,
  )
  expect(rows.join(' | ')).toBe(shown)
})

// A plain JSON.parse would round the 19 digits of tradeNo. Within an object, the long number must
// come back without quotes, while sn, a text from the start, keeps its own.
it('keeps all digits of a long number, and whatever is no JSON', () => {
  const content =
    '{"tradeNo":4200001234567890123,"all":{"sn":"12345678901234567890","no":-12345678901234567890}}'
  expect(parseDiffContent(content, '')).toEqual([
    { label: 'tradeNo', value: '4200001234567890123' },
    { label: 'all', value: '{"sn":"12345678901234567890","no":-12345678901234567890}' },
  ])
  expect(prettyJson(content).replace(/\s/g, '')).toBe(content)
  expect(prettyJson('共 3 条')).toBe('共 3 条')
  expect(parseDiffContent('备注：null', '')).toEqual([{ label: '变更记录', value: '备注：—' }])
})

// The word "nullable" must survive the cleaning, which the word boundaries in the patterns see to.
it.each([
  [
    { changeSummary: '房号从 null 改为null，备注:NULL', remark: ' null ' },
    { summary: '房号从 — 改为 —，备注: —', remark: '' },
  ],
  [
    { changeSummary: 'null → 已付款，nullable', remark: '原因' },
    { summary: '— → 已付款，nullable', remark: '原因' },
  ],
  [
    { changeSummary: '已退款', remark: '已退款' },
    { summary: '已退款', remark: '' },
  ],
  [{ bizType: 'sign', fromStatus: 1 }, { transition: '已签到 → —' }],
  [{ bizType: 'SIGN', fromStatus: '', toStatus: null }, { transition: '' }],
  [
    { username: 'admin', bizId: '0' },
    { operator: 'admin', bizId: '' },
  ],
  [
    { operatorRealName: '孟川', username: 'admin', bizId: 7, operatorRoleNames: ['会议主控', null] },
    { operator: '孟川', bizId: '7', roles: ['会议主控'] },
  ],
  [{}, { operator: '系统', time: '' }],
])('reads an operation: %j', (row, read) => expect(toOperation(row)).toMatchObject(read))

it('hands on evidence without the names that are missing', () => {
  // JSON.stringify drops keys whose value is undefined, hence the check for an absent actionName,
  // while the empty diffContent stays in.
  const evidence = JSON.parse(evidenceOf(toOperation({ id: 9, bizType: 'MALL' })))
  expect(evidence).toMatchObject({ id: '9', bizType: 'MALL', time: '-', diffContent: '' })
  expect(evidence).not.toHaveProperty('actionName')
  expect(['settle', 'other', null].map(bizTypeLabel)).toEqual(['结算', 'OTHER', '系统'])
})

// A missing time counts as 0, whereas an unreadable one becomes NaN: it shows as a dash, and its
// tone is ok because NaN fails both comparisons.
it.each([
  [999, '999ms', 'warn'],
  [249.6, '250ms', 'ok'],
  ['1500', '1.50s', 'danger'],
  [undefined, '0ms', 'ok'],
  ['bald', '-', 'ok'],
])('tells how long a call took: %s', (time, text, tone) => {
  const call = toSystemCall({ time })
  expect([formatDurationMs(call.time), durationTone(call.time)]).toEqual([text, tone])
})

it('names a method by its class', () => {
  expect(['a.b.Orders.refund', 'refund', ' '].map(shortMethodName)).toEqual(['Orders.refund', 'refund', '-'])
})
