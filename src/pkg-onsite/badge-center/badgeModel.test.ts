/*
 * Checks how raw backend rows and codes become badge records and labels. The samples carry what a
 * backend may send: numbers in place of texts, mixed case, stray spaces and missing fields. Rows
 * pass through the `to…` conversions first, and the labels, progress, actions and template choice
 * are read from the results, so a changed conversion shows up in those checks too.
 */
import { expect, it } from 'vitest'
import {
  badgeExportActions,
  badgeExportProgress,
  badgeExportStatusLabel,
  badgeLayoutLabel,
  badgeRecordModeLabel,
  badgeRecordStatusLabel,
  badgeScopeLabel,
  badgeTypeLabel,
  templateToRecord,
  toBadgePrintExport,
  toBadgePrintRecord,
  toBadgeRosterEntry,
  toBadgeTemplate,
} from './badgeModel.ts'

it('prints the order number for somebody who is no attendee yet', () => {
  const ids = { id: '7', activityUserId: '7', qrCodeValue: '7' }
  expect(toBadgeRosterEntry({ id: 7, activityUserId: null })).toMatchObject(ids)
  expect(toBadgeRosterEntry({ id: 7, activityUserId: 5 })).toMatchObject({
    ...ids,
    activityUserId: '5',
    qrCodeValue: '5',
  })
})

it('knows who has a badge', () => {
  // One sign is enough: the flag, or a count above zero, which may arrive as text.
  const rows = [{ printed: true }, { printCount: '2' }, { printed: false, printCount: 0 }, {}]
  expect(rows.map((row) => toBadgeRosterEntry(row).printed)).toEqual([true, true, false, false])
})

it('names the codes of the backend', () => {
  // This lookup trims but minds the case, so "VIP" misses the key "vip" and gets the default
  // label. The lookups below ignore case.
  expect([' vip ', 'VIP', ''].map(badgeTypeLabel)).toEqual(['VIP', '参会代表', '参会代表'])
  expect(['A4_8', '', '2X3'].map(badgeLayoutLabel)).toEqual(['A4 多拼', '单张 (1联)', '2x3'])
  expect(['Reprint', '', 'Custom'].map(badgeScopeLabel)).toEqual(['记录补打', '制证输出', 'custom'])
  expect(
    ['Confirmed', 'canceled', 'REQUESTED', ''].map((status) => badgeRecordStatusLabel(status).label),
  ).toEqual(['已确认', '已取消', '待确认', '待确认'])
  // Delivery wins over whatever the type says, but a type of "print" wins over the mode "batch".
  const modes = [
    ['Delivery', 'print'],
    ['batch', 'print'],
    ['', 'PDF'],
    ['', ''],
  ] as const
  expect(modes.map(([mode, type]) => badgeRecordModeLabel(mode, type))).toEqual([
    '印刷交付',
    '现场直打',
    'PDF 批量导出',
    '制证输出',
  ])
})

it('waits for a word about the paper only where the batch says so', () => {
  // An empty status isn't pending, although its label reads 待确认 like that of a requested one.
  const statuses = ['REQUESTED', '', 'confirmed']
  expect(statuses.map((outputStatus) => toBadgePrintRecord({ outputStatus }).pending)).toEqual([
    true,
    false,
    false,
  ])
})

// Each case holds a row, its label, its percentage and its actions. The failed rows differ in
// their retry counts: 3 of 3 leaves only a restart, while 9 with a maximum of 0 may still be
// retried.
it.each([
  [{ status: ' Queued ' }, '排队中', 0, ['cancel', 'refresh']],
  [{ status: 'running', progress: 0, successCount: 5, totalCount: 20 }, '生成中', 25, ['cancel', 'refresh']],
  [{ status: 'running', progress: 42.5 }, '生成中', 43, ['cancel', 'refresh']],
  [{ status: 'running', progress: 130 }, '生成中', 100, ['cancel', 'refresh']],
  [{ status: '2', successCount: 1, totalCount: 9 }, '已生成', 100, ['download']],
  [{ status: 3, progress: 80, totalCount: 0 }, '生成失败', 0, ['retry']],
  [{ status: 'failed', retryCount: 3, maxRetryCount: 3 }, '生成失败', 0, ['restart']],
  [{ status: 'failed', retryCount: 9, maxRetryCount: 0 }, '生成失败', 0, ['retry']],
  [{ status: 'error', maxRetryCount: 1 }, '生成失败', 0, ['retry']],
  [{ status: 'canceled' }, '已取消', 0, ['restart']],
  [{ status: 'expired' }, '已过期', 0, ['restart']],
  [{ status: 'paused' }, '排队中', 0, []],
])('a PDF job %o', (row, label, progress, actions) => {
  const job = toBadgePrintExport(row)
  expect(badgeExportStatusLabel(job).label).toBe(label)
  expect(badgeExportProgress(job)).toBe(progress)
  expect(badgeExportActions(job)).toEqual(actions)
})

it('records a print under a published template', () => {
  // Version 0 counts as published, because it is kept as the text "0", which isn't empty.
  const templates = [
    { id: 1, name: '草稿', publishedVersion: '' },
    { id: 2, name: '', publishedVersion: 0 },
    { id: 3, name: '标准', publishedVersion: 3, isDefault: 1 },
  ].map(toBadgeTemplate)
  // `known` cuts the list, so that the default template, or every published one, can be missing.
  const recorded = (templateId: number, known: number) =>
    templateToRecord(toBadgeRosterEntry({ templateId, templateName: '草稿' }), templates.slice(0, known))
  expect(recorded(2, 3)).toEqual({ templateId: '2', templateName: '胸卡模板' })
  expect(recorded(1, 3)).toEqual({ templateId: '3', templateName: '标准' })
  expect(recorded(1, 2)).toEqual({ templateId: '2', templateName: '胸卡模板' })
  // With only the draft left there is no template id to record, just the name that the entry
  // brought.
  expect(recorded(1, 1)).toEqual({ templateName: '草稿' })
  expect(templateToRecord(toBadgeRosterEntry({}), [])).toEqual({ templateName: '蓝牙热敏胸卡' })
})
