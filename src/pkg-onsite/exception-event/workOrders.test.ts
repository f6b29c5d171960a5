/*
 * Pins down how work orders are read, compared, counted and sent back. Rows go in as a backend
 * might write them, with blanks, numbers as ids or unknown codes, and the expected values show
 * what is tidied and what stays. No backend is called: the functions under test only turn values
 * into values.
 */
import { expect, it } from 'vitest'
import {
  buildWorkOrderUpdate,
  exceptionLevelLabel,
  exceptionStatusLabel,
  exceptionStatusTone,
  isExceptionClosed,
  isReported,
  normalizeExceptionStats,
  parseAttachmentUrls,
  reportBody,
  toReport,
  toWorkOrder,
  workOrderSteps,
} from './workOrders.ts'

// An unknown state keeps its own text as label but borrows the tone of a pending one, and counts
// as open. The closed check gets the raw text, so it has to trim by itself.
it.each([
  ['', '待处理', 'warn', false],
  ['processing', '处理中', 'info', false],
  [' resolved ', '已解决', 'ok', true],
  ['ignored', '已忽略', 'slate', true],
  ['转交酒店', '转交酒店', 'warn', false],
])('a work order that is "%s"', (text, label, tone, closed) => {
  const { status } = toWorkOrder({ status: text })
  expect([exceptionStatusLabel(status), exceptionStatusTone(status), isExceptionClosed(text)]).toEqual([
    label,
    tone,
    closed,
  ])
})

it('takes an unknown level for an ordinary one', () => {
  expect(['urgent', 'P0', ''].map(exceptionLevelLabel)).toEqual(['紧急', '普通', '普通'])
})

// Entries of a list are kept whatever they look like, only blanks go. In plain text a piece must
// begin with http(s):// or a slash, so "word" is dropped; broken JSON is read as such text.
it.each([
  ['["a.png", " b.png ", ""]', ['a.png', 'b.png']],
  [[' https://x/a.png', null], ['https://x/a.png']],
  ['HTTPS://x/a.png, word\n/wx/oss/b.png', ['HTTPS://x/a.png', '/wx/oss/b.png']],
  ['[broken https://x/a.png', ['https://x/a.png']],
  [null, []],
])('finds the photos in %j', (value, photos) => {
  expect(parseAttachmentUrls(value)).toEqual(photos)
})

it('knows a report again whose photos are signed anew, and no other', () => {
  const report = { ...toReport(), title: '玻璃破裂', photos: ['https://x/a.png?sign=1'] }
  const stored = (photo: string, more = {}) => ({
    ...reportBody({ ...report, photos: [photo] }, '1001'),
    status: 'pending',
    ...more,
  })
  // The first differs only in its signature, the second in the file itself, and the third is equal
  // but already closed.
  const rows = [
    stored('https://x/a.png?sign=2'),
    stored('https://x/b.png?sign=1'),
    stored('https://x/a.png', { status: 'closed' }),
  ]
  expect(rows.map((row) => isReported(row, report, '1001'))).toEqual([true, false, false])
})

// One known counter is enough, and the missing ones become 0. Without any, the result is undefined
// rather than zeros, so that a caller can turn to another source with `??`.
it('counts only what the backend has counted', () => {
  const none = { totalCount: 0, pendingCount: 0, processingCount: 0, resolvedCount: 0, urgentCount: 0 }
  expect(normalizeExceptionStats({ stats: { urgentCount: '2' } })).toEqual({ ...none, urgentCount: 2 })
  for (const stats of [undefined, null, 7, {}, { rows: 7 }])
    expect(normalizeExceptionStats({ stats })).toBeUndefined()
})

it('sends a record back whole, and reopened without the time at which it was closed', () => {
  const record = {
    id: 7,
    activityId: 1001,
    status: 'closed',
    closedOn: '2026-04-17 10:00:00',
    tenantNote: 'x',
  }
  const change = { status: 'resolved', level: '', handleResult: ' 已更换 ' }
  // The empty level falls back to the record's, and as that is missing too, to "normal".
  const sent = { ...record, id: '7', activityId: '1001', level: 'normal', handleResult: '已更换' }
  expect(buildWorkOrderUpdate(record, change)).toEqual({ ...sent, status: 'resolved' })
  const { closedOn: _, ...reopened } = sent
  for (const status of ['pending', 'processing'])
    expect(buildWorkOrderUpdate(record, { ...change, status })).toEqual({ ...reopened, status })
})

it('tells what happened to a work order', () => {
  const tell = (row: object) =>
    workOrderSteps(toWorkOrder({ createOn: '1', ...row })).map(({ time, text, note, result }) =>
      [time, text, note, result].filter(Boolean).join('|'),
    )
  expect(tell({ status: 'pending' })).toEqual(['1|现场上报创建|上报人：现场人员'])
  expect(
    tell({ status: 'processing', updateOn: '2', placeName: '主会场', reportUserName: '林知远' }),
  ).toEqual(['1|现场上报创建|上报人：林知远 · 会场：主会场', '2|现场处置跟进|处置人：值班管理员'])
  // Without `updateOn` the handling step takes the closing time, so both show 3.
  expect(tell({ status: 'closed', closedOn: '3', handlerUserName: '孟川', handleResult: '已更换' })).toEqual([
    '1|现场上报创建|上报人：现场人员',
    '3|现场处置跟进|处置人：孟川|已更换',
    '3|工单完结 · 已关闭',
  ])
})
